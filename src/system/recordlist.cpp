#include "system/recordlist.h"

#include "frames/find.h"
#include "frames/printing.h"
#include "runtime/questions.h"

static ListFrame listFrame(ListFrame frame)
{
    frame.add = frame.remove = QString(); // among the others, in the order of their use
    frame.closesWhenSaved = false;
    return frame;
}

RecordList::RecordList(const RecordListFrame &frame) : ListEditor(listFrame(frame.list)), m_frame(frame)
{
    addButton(frame.enter, QStringLiteral("新增(&N)"), [this] { edit({}); });
    addButton(frame.change, QStringLiteral("修改(&E)"), [this] { change(); });
    addButton(frame.remove, QStringLiteral("删除(&D)"), [this] { removeRow(); });
    addButton(frame.find, QStringLiteral("查找(&F)"), [this] { findRow(grid(), m_frame.name); });
    addButton(frame.print, QStringLiteral("打印(&P)"), [this] { print(); });
    connect(&grid(), &Grid::cellDoubleClicked, this, [this] { change(); });
}

void RecordList::edit(const Record &arguments)
{
    // The editor reads what is stored, and the list is read again after it.
    grid().acceptEdit();
    if (rows().hasChanges() && !save())
        return;
    if (const auto record = choose(m_frame.editor, arguments))
        showRecord(*record);
}

void RecordList::change()
{
    if (grid().currentRow() >= 0)
        edit({{"id", rows().id(grid().currentRow())}});
}

void RecordList::print()
{
    if (ask(QStringLiteral("是否按当前选定的单据打印?")) && grid().currentRow() >= 0)
        printList(grid(), m_frame.list.title);
}
