#include "frames/reports/documentlist.h"

#include "books/tables.h"
#include "frames/paper/printing.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"

#include <QMouseEvent>
#include <QShortcut>

namespace {

// A settled repair leaves a receipt voucher under its own number, and stock movements besides.
bool isRepairSettlement(const DocumentKind &kind, const QString &number)
{
    return kind.header == "income_outlay" && isStored(documentKind(QStringLiteral("维修")), number);
}

// An editor left open on a deleted document would bring it back with its next save.
bool closeEditor(const DocumentKind &kind, const QString &number)
{
    Window *editor = liveWindow(kind.amendWindow);
    return !editor || editor->parameter() != number || editor->close();
}

} // namespace

DocumentList::DocumentList(const DocumentListFrame &frame) : QueryWindow(frame.query), m_frame(frame)
{
    auto *sought = new EditBox;
    sought->setObjectName("find");
    sought->setPlaceholderText(QStringLiteral("查找单号、单位或商品"));
    sought->setMinimumWidth(fontMetrics().horizontalAdvance('0') * 26);
    sought->setToolTip("Ctrl+F");
    connect(sought, &EditBox::enterPressed, this, [this, sought] { find(sought->text().trimmed()); });
    connect(new QShortcut(QKeySequence::Find, this), &QShortcut::activated, sought, [sought] {
        sought->setFocus();
        sought->selectAll();
    });
    addToBar(sought);

    for (const Pane &pane : frame.panes) {
        m_panes << new Grid(listColumns(pane.columns));
        m_panes.last()->setObjectName(pane.control);
        addPane(m_panes.last());
    }
    for (const Grid *list : grids())
        list->viewport()->installEventFilter(this);
    addButton(frame.reopen, QStringLiteral("修改(&M)"), [this] { reopen(); });
    addButton(frame.remove, QStringLiteral("删除(&D)"), [this] { remove(); });
}

// A double-click below the rows reopens the current one, too.
bool DocumentList::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::MouseButtonDblClick ||
        grid()->indexAt(static_cast<QMouseEvent *>(event)->position().toPoint()).isValid())
        return false;
    activate();
    return true;
}

QString DocumentList::numberColumn() const
{
    return grid()->rows().column("djbh") < 0 ? "bh" : "djbh";
}

QString DocumentList::number() const
{
    return grid()->rows().text(grid()->currentRow(), numberColumn());
}

const DocumentKind *DocumentList::kindAt(int row) const
{
    const QString types = m_frame.types.isEmpty() ? grid()->rows().text(row, "types") : m_frame.types;
    for (const DocumentKind &kind : documentKinds()) {
        if (kind.types.contains(types))
            return &kind;
    }
    return nullptr;
}

void DocumentList::rowChanged()
{
    const DocumentKind *kind = number().isEmpty() ? nullptr : this->kind();
    for (int i = 0; i < m_panes.size(); ++i) {
        Rows &rows = m_panes[i]->rows();
        if (!kind || kind->lines.isEmpty()) {
            rows.clear();
            continue;
        }
        const Table &lines = table(m_frame.panes[i].table.isEmpty() ? kind->lines : m_frame.panes[i].table);
        rows.load("select * from " + lines.name + " where cac_name=? and " + lines.numberColumn() +
                      "=? order by idbh, id",
                  {gs_cac_name, number()});
    }
}

bool DocumentList::mayDo(Action action, const DocumentKind &kind)
{
    const DeleteWording wording =
        action == Delete ? m_frame.deleting.value(kind.name) : DeleteWording{.refusalTitle = m_frame.reopenTitle};
    if (kind.needsModifyRight && !may(rt_doc_modify))
        warn(ModifyRefusal, wording.refusalTitle);
    else if (!may(kind.right))
        warn(wording.refusal.isEmpty() ? kind.refusal : wording.refusal, wording.refusalTitle);
    else
        return true;
    return false;
}

// That of the current document; null when there is none or it may not be changed.
const DocumentKind *DocumentList::kindToChange(Action action)
{
    const DocumentKind *kind = this->kind();
    if (!kind)
        return nullptr;
    if (number().isEmpty()) {
        if (m_frame.refusesWithoutRow >= (action == Delete ? DocumentListFrame::ToDelete : DocumentListFrame::Always))
            mayDo(action, *kind);
        return nullptr;
    }
    if (!mayDo(action, *kind))
        return nullptr;
    if (isRepairSettlement(*kind, number())) {
        tell(QStringLiteral("这是维修单 %1 的结算收款，请在取机单据中撤销取机。").arg(number()));
        return nullptr;
    }
    return kind;
}

void DocumentList::reopen()
{
    const DocumentKind *kind = kindToChange(Reopen);
    if (kind && isStored(*kind, number())) // another window may have deleted it
        openWindow(kind->amendWindow, number());
}

void DocumentList::remove()
{
    const DocumentKind *kind = kindToChange(Delete);
    if (!kind)
        return;
    const QString number = this->number();
    const QString question = QStringLiteral("您确定要删除%1 %2 ？").arg(kind->paper, number);
    if (!ask(question, m_frame.deleting.value(kind->name).questionTitle) || !closeEditor(*kind, number) ||
        !trySave([&] { deleteDocument(*kind, number); }, QStringLiteral("删除失败!")))
        return;
    if (!kind->deleted.isEmpty())
        tell(kind->deleted);
    grid()->rows().remove(grid()->currentRow()); // its neighbour is the current one now
    showSums();
    if (m_frame.queriesAfterDelete)
        query();
}

void DocumentList::print()
{
    if (m_panes.isEmpty())
        QueryWindow::print();
    else if (mayPrint() && kind() && !number().isEmpty())
        printDocument(kind()->name, number(), true);
}

bool DocumentList::find(const QString &text)
{
    if (text.isEmpty())
        return false;
    int row = rowNumbered(text);
    if (row < 0)
        row = nextRowNaming(text);
    m_sought = text;
    if (row < 0) {
        say(QStringLiteral("没有找到“%1”").arg(text));
        return false;
    }
    grid()->go(row);
    showSums();
    return true;
}

// When it isn't listed, the list turns to its day.
int DocumentList::rowNumbered(const QString &number)
{
    const Condition numbered = {numberColumn(), Condition::Equals, number};
    if (const int row = grid()->rows().find({numbered}); row >= 0)
        return row;
    Select stored = select(Period());
    stored.where(numbered);
    const QDate day = QDate::fromString(stored.texts("rq").value(0).left(10), Qt::ISODate);
    if (!day.isValid())
        return -1;
    criteria().setPeriod({day, day});
    criteria().clearConditions();
    query();
    return grid()->rows().find({numbered});
}

int DocumentList::nextRowNaming(const QString &text) const
{
    const Rows &rows = grid()->rows();
    const QSet<QString> documents = documentsWith(text);
    const int first = text == m_sought ? grid()->currentRow() + 1 : 0;
    for (int i = 0; i < rows.count(); ++i) {
        const int row = (first + i) % rows.count();
        if (rows.text(row, "khmc").contains(text, Qt::CaseInsensitive) ||
            documents.contains(rows.text(row, numberColumn())))
            return row;
    }
    return -1;
}

// The numbers of the documents listed that have such goods in their lines, and perhaps of others.
QSet<QString> DocumentList::documentsWith(const QString &goods) const
{
    const Rows &rows = grid()->rows();
    QStringList numbers;
    QSet<QString> tables;
    for (int row = 0; row < rows.count(); ++row) {
        const DocumentKind *kind = kindAt(row);
        if (kind && !kind->lines.isEmpty()) {
            numbers << rows.text(row, numberColumn());
            tables << kind->lines;
        }
    }
    QSet<QString> result;
    for (const QString &name : std::as_const(tables)) {
        const auto [first, last] = std::ranges::minmax(numbers);
        const QString number = table(name).numberColumn();
        Select lines(name);
        lines.let({{"set", gs_cac_name}, {"first", first}, {"last", last}});
        lines.where("cac_name=:set and " + number + " between :first and :last");
        lines.where({"spmc", Condition::Contains, goods});
        for (const QString &found : lines.texts(number))
            result << found;
    }
    return result;
}

void registerDocumentList(const QString &name, const DocumentListFrame &frame)
{
    registerWindow(name, [frame] { return new DocumentList(frame); });
}
