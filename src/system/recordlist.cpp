#include "system/recordlist.h"

#include "frames/lists/find.h"
#include "frames/paper/printing.h"
#include "runtime/controls/questions.h"

#include <QHeaderView>
#include <QMouseEvent>

static ListFrame listFrame(ListFrame frame)
{
    frame.add = frame.remove = QString(); // among the others, in the order of their use
    frame.closesWhenSaved = false;
    return frame;
}

RecordList::RecordList(const RecordListFrame &frame) : ListEditor(listFrame(frame.list)), m_frame(frame)
{
    addButton(frame.enter, QStringLiteral("增加(&A)"), [this] { edit({}); });
    addButton(frame.change, QStringLiteral("修改(&E)"), [this] { change(); });
    addButton(frame.remove, QStringLiteral("删除(&D)"), [this] { removeRow(); });
    addButton(frame.find, QStringLiteral("查找(&F)"), [this] { findRow(grid(), m_frame.name); });
    addButton(frame.print, QStringLiteral("打印(&P)"), [this] { print(); });
    connect(&grid(), &Grid::cellDoubleClicked, this, [this] { change(); });
    connect(grid().horizontalHeader(), &QHeaderView::sectionDoubleClicked, this, [this] { change(); });
    grid().viewport()->installEventFilter(this);
}

// A double-click below the rows is meant for the current one.
bool RecordList::eventFilter(QObject *viewport, QEvent *event)
{
    if (event->type() != QEvent::MouseButtonDblClick ||
        grid().indexAt(static_cast<QMouseEvent *>(event)->position().toPoint()).isValid())
        return ListEditor::eventFilter(viewport, event);
    change();
    return true;
}

// What is pending here is stored together with the editor's record, or stays pending.
void RecordList::edit(Record arguments)
{
    grid().acceptEdit();
    if (rows().hasChanges())
        arguments.set("alongside", QVariant::fromValue(std::function<void()>([this] { write(); })));
    if (const auto record = choose(m_frame.editor, arguments))
        showRecord(*record);
}

void RecordList::change()
{
    grid().acceptEdit();
    const int row = grid().currentRow();
    if (row < 0)
        return;
    Record arguments = rows().changes(row); // The editor reads the rest as it is stored now.
    arguments.set("id", rows().id(row));
    edit(arguments);
}

void RecordList::print()
{
    if (ask(QStringLiteral("是否按当前选定的单据打印?")) && grid().currentRow() >= 0)
        printList(grid(), m_frame.list.title);
}
