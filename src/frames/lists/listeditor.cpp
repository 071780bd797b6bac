/*
 * Loads one table's rows of the current account set into a grid, lets the user change them, and
 * stores them together. Data comes in through read and reload, and goes out through save and
 * store, which end in write. Subclasses steer this by overriding the virtual steps. The grid's
 * rows are the only copy of the data in between, so anything that reads them first accepts the
 * edit still open in a cell.
 */
#include "frames/lists/listeditor.h"

#include "books/columns.h"
#include "books/session.h"
#include "frames/checks.h"
#include "frames/lists/heldnames.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"
#include "runtime/controls/unsaved.h"

#include <QHeaderView>
#include <QVBoxLayout>

// More than these take a noticeable time to store.
static const int ManyRows = 500;

// The column is hidden but has to be among the grid's columns, since addRow fills it and read
// selects rows by it.
static QList<Column> withAccountSet(QList<Column> columns)
{
    columns << column("cac_name");
    columns.last().hidden = true;
    return columns;
}

ListEditor::ListEditor(const ListFrame &frame)
    : m_frame(frame), m_grid(new Grid(withAccountSet(frame.columns))), m_hint(new HintLine), m_boxes(new QHBoxLayout),
      m_buttons(new QHBoxLayout)
{
    setWindowTitle(frame.title);
    m_grid->setObjectName("dw_1");
    m_grid->setEditable(true);
    m_grid->setColumnsHidden(frame.hidden);
    for (const RequiredField &field : frame.required)
        rows().column(field.column); // checks the name
    holdNames(*m_grid, frame.table);
    m_hint->setObjectName(frame.hintLine);
    setHint(frame.hint);
    m_hint->setVisible(!frame.hint.isEmpty());

    auto *layout = new QVBoxLayout(this);
    layout->addLayout(m_boxes);
    layout->addWidget(m_grid, 1);
    layout->addWidget(m_hint);
    layout->addLayout(m_buttons);
    m_buttons->addStretch(1);
    if (!frame.add.isEmpty())
        addButton(frame.add, QStringLiteral("增加(&A)"), [this] { addRow(); });
    if (!frame.remove.isEmpty())
        addButton(frame.remove, QStringLiteral("删除(&D)"), [this] { removeRow(); });
    QPushButton *save = button(frame.save, frame.saveCaption);
    QPushButton *close = button(frame.close, QStringLiteral("关闭(&C)"));
    save->setDefault(true);
    m_buttons->addWidget(save);
    m_buttons->addWidget(close);

    connect(save, &QPushButton::clicked, this, [this] { this->save(); });
    connect(close, &QPushButton::clicked, this, [this] { this->close(); });
    connect(m_grid, &Grid::cellEdited, this, [this](int row, const QString &column) { cellEdited(row, column); });
    connect(m_grid, &Grid::enterPressed, this, [this](int row, const QString &column) { enterPressed(row, column); });
}

QPushButton *ListEditor::addButton(const QString &name, const QString &text, const std::function<void()> &clicked)
{
    QPushButton *added = button(name, text);
    // Own buttons stay left of the stretch, in the order they were added. The usual add and remove
    // buttons take places 0 and 1, so a subclass's first button gets place 2 and pushes the
    // stretch, save and close to the right.
    m_buttons->insertWidget(m_ownButtons++, added);
    connect(added, &QPushButton::clicked, this, clicked);
    return added;
}

void ListEditor::setHint(const QString &text)
{
    m_hint->setText(QString(text).replace('\r', '\n'));
    m_hint->setMinimumHeight(qMax(m_hint->minimumHeight(), m_hint->sizeHint().height())); // so that nothing jumps
}

Records ListEditor::read()
{
    // The frame's condition is joined with "and", which binds tighter than "or" in SQL. A
    // condition with an "or" therefore needs its own parentheses to stay within the account set.
    QString condition = "cac_name=?";
    if (!m_frame.where.isEmpty())
        condition += " and " + m_frame.where;
    return database().rows("select * from " + m_frame.table + " where " + condition + " order by " + m_frame.order,
                           {gs_cac_name});
}

void ListEditor::reload(qint64 id)
{
    int row = qMax(0, m_grid->currentRow());
    const QString column = m_grid->currentColumn();
    // Without an id, the current row's own id is looked up again, so the cursor follows its row
    // even if the new order moves it. If the id is no longer found, the old row index is kept.
    if (!id && row < rows().count())
        id = rows().id(row);
    rows().load(read());
    for (int i = 0; id && i < rows().count(); ++i) {
        if (rows().id(i) == id)
            row = i;
    }
    m_grid->go(row, column);
}

bool ListEditor::open(const QString &)
{
    m_grid->inviteToAdd(QStringLiteral("增加"));
    reload();
    int width = m_grid->verticalHeader()->sizeHint().width() + 60;
    for (int c = 0; c < rows().columns().size(); ++c)
        width += m_grid->isColumnHidden(c) ? 0 : m_grid->columnWidth(c);
    resize(qMax(minimumSizeHint().width(), width), fontMetrics().height() * 30);
    m_grid->setFocus();
    return true;
}

void ListEditor::addRow()
{
    m_grid->acceptEdit();
    Record values = newRow();
    // Set after newRow, so the account set wins over whatever a subclass returns.
    values.set("cac_name", gs_cac_name);
    m_grid->go(rows().add(values));
    rowAdded();
}

void ListEditor::removeRow()
{
    const int row = m_grid->currentRow();
    const QString column = m_grid->currentColumn();
    rows().remove(row);
    // The same index now belongs to the row that followed the removed one.
    m_grid->go(row, column);
    rowRemoved();
}

bool ListEditor::check()
{
    m_grid->acceptEdit();
    return f_save_text(rows(), m_frame.required);
}

bool ListEditor::save()
{
    // Everything below happens only after a successful store. mayClose calls store directly
    // instead, because the window is already closing then and must not call close again.
    if (!store())
        return false;
    markStored(this);
    if (m_frame.closesWhenSaved)
        close();
    return true;
}

bool ListEditor::store()
{
    m_grid->acceptEdit();
    // The steps run from left to right and the first refusal ends the save: the subclass's veto,
    // then the question to the user, then the required cells.
    if (!maySave() || (m_frame.confirmsSave && !confirmSave([this] { return givenNames(); })) || !check())
        return false;
    prepare();
    // Numbering comes after prepare, so it also covers what prepare did to the rows. The first row
    // gets 1, and gaps left by removed rows close.
    for (int row = 0; m_frame.numbered && rows().has("idbh") && row < rows().count(); ++row)
        rows().set(row, "idbh", row + 1);
    // The waiting text appears from 501 rows on; for 500 or fewer it is empty.
    const QString waiting = rows().count() > ManyRows ? QStringLiteral("正在保存,请稍候.....") : QString();
    return trySave([this] { write(); }, QStringLiteral("保存失败!"), m_frame.failureTitle, waiting);
}

void ListEditor::write()
{
    rows().save(m_frame.table);
}

void ListEditor::pointOutRepeated(const QString &column, const QString &message)
{
    // Counting all rows first lets the second loop stop at the first of the equal rows, not at its
    // repetition: with A, B, B it goes to row 1. Empty texts don't count as duplicates, and
    // without any duplicate nothing happens.
    QHash<QString, int> times;
    for (int row = 0; row < rows().count(); ++row)
        ++times[rows().text(row, column)];
    for (int row = 0; row < rows().count(); ++row) {
        const QString text = rows().text(row, column);
        if (!text.isEmpty() && times[text] > 1) {
            m_grid->go(row, column);
            return tell(message.arg(text), QStringLiteral("提示"));
        }
    }
}

bool ListEditor::mayClose()
{
    // Without changes the window closes unasked. Otherwise the answer decides, and choosing to
    // save runs the same checks as the save button.
    return !hasChanges() || saveOrDiscard(m_frame.closeQuestion, m_frame.closeTitle, [this] { return store(); });
}
