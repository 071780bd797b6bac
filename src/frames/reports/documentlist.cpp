/*
 * Extends the query window to lists of documents, with lower grids for the lines of the current
 * one and buttons to reopen and delete it. rowChanged() empties the panes and lets fill() read
 * them again for the current row. Reopening and deleting both pass through kindToChange(), which
 * checks the row, the rights and whether the voucher belongs to a repair, and gives null when the
 * action must stop. After a deletion the row is dropped from the loaded rows, and the list is
 * queried again only if the frame says so.
 */
#include "frames/reports/documentlist.h"

#include "books/repairs.h"
#include "books/tables.h"
#include "frames/paper/printing.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"
#include "runtime/data/select.h"

#include <QHeaderView>
#include <QMouseEvent>

namespace {

const QString NoDocument = QStringLiteral("选中单据后，这里显示明细");

// A settled repair leaves a receipt voucher under its own number, and stock movements besides.
bool isRepairSettlement(const DocumentKind &kind, const QString &number)
{
    return kind.header == "income_outlay" && isStored(documentKind(RepairKind), number);
}

// An editor left open on a deleted document would bring it back with its next save. A mode may follow the
// number in its parameter.
bool closeEditor(const DocumentKind &kind, const QString &number)
{
    Window *editor = liveWindow(kind.amendWindow);
    // Only the first word of the parameter is the number: "1024 x" counts as 1024. The result is
    // false only when an editor of this document refuses to close.
    return !editor || editor->parameter().section(' ', 0, 0) != number || editor->close();
}

} // namespace

DocumentList::DocumentList(const DocumentListFrame &frame) : QueryWindow(frame.query), m_frame(frame)
{
    for (const QString &control : frame.summaries)
        grid(control); // A wrong name throws.
    // Side by side, the panes share one splitter that is added as a single pane; otherwise each is
    // added by itself.
    QSplitter *beside = frame.panesSideBySide ? new QSplitter : nullptr;
    for (const Pane &pane : frame.panes) {
        m_panes << new Grid(listColumns(pane.columns));
        m_panes.last()->setObjectName(pane.control);
        m_panes.last()->setPlaceholder(NoDocument);
        beside ? beside->addWidget(m_panes.last()) : addPane(m_panes.last());
    }
    if (beside) {
        beside->setChildrenCollapsible(false);
        beside->setSizes({2400, 1000}); // Only the proportion counts.
        addPane(beside);
    }
    for (const Grid *list : grids()) {
        // Mouse events of a table go to its viewport, so the filter has to sit there. The heading
        // is a widget of its own and reports through its signal.
        list->viewport()->installEventFilter(this);
        connect(list->horizontalHeader(), &QHeaderView::sectionDoubleClicked, this,
                [this] { doubleClickedBesideRows(); });
    }
    addButton(frame.reopen, QStringLiteral("修改(&M)"), [this] { reopen(); });
    addButton(frame.remove, QStringLiteral("删除(&D)"), [this] { remove(); });
}

bool DocumentList::eventFilter(QObject *, QEvent *event)
{
    // An invalid index means the empty space beside the rows. A double-click on a row is passed
    // on, so that the grid handles it as usual.
    if (event->type() != QEvent::MouseButtonDblClick ||
        grid()->indexAt(static_cast<QMouseEvent *>(event)->position().toPoint()).isValid())
        return false;
    doubleClickedBesideRows();
    return true;
}

void DocumentList::doubleClickedBesideRows()
{
    reopen();
}

void DocumentList::activate()
{
    // A view with a detail leaves Enter and double-click on a row to the base class.
    view().detail.isEmpty() ? reopen() : QueryWindow::activate();
}

QString DocumentList::number() const
{
    const Rows &rows = grid()->rows();
    return listsDocuments() ? rows.text(grid()->currentRow(), rows.has("djbh") ? "djbh" : "bh") : QString();
}

const DocumentKind *DocumentList::kind() const
{
    if (!listsDocuments())
        return nullptr;
    // A frame without types takes the type from the row, so the kind can change with the current
    // row.
    const QString types = m_frame.types.isEmpty() ? grid()->rows().text(grid()->currentRow(), "types") : m_frame.types;
    for (const DocumentKind &kind : documentKinds()) {
        if (kind.types.contains(types))
            return &kind;
    }
    return nullptr;
}

void DocumentList::rowChanged()
{
    for (Grid *pane : std::as_const(m_panes)) {
        pane->setHidden(!listsDocuments());
        // Should fill() throw below, the panes not yet reached keep this text instead of claiming
        // that the document has no such lines.
        pane->setPlaceholder(NotRead);
        pane->rows().clear(); // Should reading fail, the lines of another document must not stay.
    }
    for (int i = 0; i < m_panes.size(); ++i) {
        // The panes were created in the order of m_frame.panes, so one index serves both.
        if (!number().isEmpty())
            fill(m_panes[i]->rows(), m_frame.panes[i]);
        m_panes[i]->setPlaceholder(number().isEmpty() ? NoDocument : QStringLiteral("这张单据没有此类明细"));
    }
}

void DocumentList::fill(Rows &rows, const Pane &pane) const
{
    if (!pane.from.isEmpty()) {
        Select lines(pane.from);
        // The select gets the values of the current row by column name. No condition is added
        // here, so it must narrow itself to the document, unlike the table below.
        lines.let(grid()->rows().record(grid()->currentRow()));
        lines.let({{"set", gs_cac_name}});
        return lines.load(rows, pane.order);
    }
    if (!kind() || kind()->lines.isEmpty())
        return;
    const Table &stored = table(pane.table.isEmpty() ? kind()->lines : pane.table);
    Select lines(stored.name);
    lines.where({"cac_name", Condition::Equals, gs_cac_name});
    lines.where({stored.numberColumn(), Condition::Equals, number()});
    lines.load(rows, pane.order);
}

bool DocumentList::mayDo(Action action, const DocumentKind &kind)
{
    const DeleteWording wording =
        action == Delete ? deleteWording(kind) : DeleteWording{.refusalTitle = m_frame.reopenTitle};
    // The general right to modify is checked before that of the kind, so a user who lacks both
    // sees one message.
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
        // The setting is compared as a rank, so the order of its enumerators counts. mayDo() is
        // called here only for its warning; without a row the result is null even if the right is
        // there.
        if (m_frame.refusesWithoutRow >= (action == Delete ? DocumentListFrame::ToDelete : DocumentListFrame::Always))
            mayDo(action, *kind);
        return nullptr;
    }
    if (!mayDo(action, *kind))
        return nullptr;
    // This stops reopening as well as deleting, because the voucher is only one part of the
    // settlement and has to be undone together with the rest.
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
    // The question, the editor and the deletion all use this one value, even if the current row
    // moves meanwhile.
    const QString number = this->number();
    const QString question = QStringLiteral("您确定要删除%1 %2 ？").arg(kind->paper, number);
    // Each step runs only if the one before succeeded: the editor is closed after the user agrees,
    // and nothing is deleted while it stays open.
    if (!ask(question, deleteWording(*kind).questionTitle) || !closeEditor(*kind, number) ||
        !trySave([&] { deleteDocument(*kind, number); }, QStringLiteral("删除失败!")))
        return;
    if (!kind->deleted.isEmpty())
        tell(kind->deleted);
    dropCurrentRow();
    removed();
}

void DocumentList::dropCurrentRow()
{
    // The database isn't read for the list here, so the panes and the sums are brought up to date
    // by hand.
    grid()->rows().remove(grid()->currentRow());
    rowChanged();
    showSums();
}

void DocumentList::removed()
{
    if (m_frame.queriesAfterDelete)
        query();
}

void DocumentList::print()
{
    // The base class prints the list. A single document is printed only when there are panes and
    // the frame doesn't ask for the list.
    if (m_panes.isEmpty() || m_frame.printsList || !listsDocuments())
        QueryWindow::print();
    else if (mayPrint() && kind() && !number().isEmpty())
        printDocument(kind()->name, number(), true);
}

void registerDocumentList(const QString &name, const DocumentListFrame &frame)
{
    // The frame is copied into the lambda, so it outlives the call and serves each later opening.
    registerWindow(name, [frame] { return new DocumentList(frame); });
}
