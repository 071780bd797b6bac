/*
 * Takes a document with lines from opening to saving. startNew or load fills in the number, the
 * grids that addGrid registered and, through the subclass's hooks, the header. isChanged asks both
 * grids and header whether they differ from that state, and save runs the checks, hands the
 * writing to store and then offers to print. Grids must be added before a document is opened,
 * because clearing, loading, checking and storing all walk m_grids.
 */
#include "frames/documents/entry.h"

#include "books/documentmodel.h"
#include "frames/checks.h"
#include "frames/lists/heldnames.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"
#include "runtime/controls/typing.h"
#include "runtime/controls/unsaved.h"

#include <algorithm>

EntryWindow::EntryWindow(const DocumentKind &kind, const EntrySteps &steps) : m_kind(kind), m_steps(steps)
{
    m_numberLabel->setTextInteractionFlags(Qt::TextSelectableByMouse);
}

void EntryWindow::addGrid(Grid &grid, const QString &table, const QList<RequiredField> &required)
{
    for (const RequiredField &field : required)
        grid.rows().column(field.column); // A wrong name throws now, not at the first save.
    grid.setEditable(true);
    holdNames(grid, table);
    m_grids << Lines{&grid, table, required};
}

void EntryWindow::showNumber(const QString &number)
{
    m_number = number;
    m_numberLabel->setText(QStringLiteral("单据编号： ") + number);
}

bool EntryWindow::startNew()
{
    // Nothing in the window is touched until there is a number, so a failure leaves the shown
    // number, lines and header as they were.
    const QString number = newDocumentNumber();
    if (number.isEmpty())
        return false;
    showNumber(number);
    for (const Lines &lines : std::as_const(m_grids))
        lines.grid->rows().clear();
    showNewHeader();
    markStored(this);
    return true;
}

bool EntryWindow::load(const QString &number)
{
    // A kind without a header table is looked up by its lines. The first line then stands in for
    // the header, both for the version and in showHeader.
    const Records found = storedRows(m_kind.header.isEmpty() ? m_kind.lines : m_kind.header, number);
    if (found.isEmpty()) {
        tell(QStringLiteral("没有找到单据 %1 ，可能已经删除。").arg(number));
        return false;
    }
    showNumber(number);
    m_version = found.first().integer("id");
    for (const Lines &lines : std::as_const(m_grids))
        lines.grid->rows().load(storedRows(lines.table, number));
    showHeader(found.first());
    return true;
}

bool EntryWindow::isChanged() const
{
    return std::ranges::any_of(m_grids, [](const Lines &lines) { return lines.grid->rows().hasChanges(); }) ||
           isHeaderChanged();
}

bool EntryWindow::mayClose()
{
    // Passing true keeps save from calling goesOn or close, since the window is already closing.
    return !isChanged() || saveOrDiscard(m_steps.closeQuestion, {}, [this] { return save(true); });
}

bool EntryWindow::save(bool closing)
{
    if (!takeTypingIn(this) || !mayBeginSave())
        return false;
    if (!confirmSave([this] { return givenNames(); }, m_steps.confirmsSave, [this] { return doubts(); }))
        return false;
    // While closing, true lets the close go on. Otherwise the window closes itself here, without
    // writing or offering to print.
    if (m_steps.keepsUnchanged && isAmending() && !isChanged())
        return closing || close();
    // The first step that fails stops the rest, so nothing is written until both checks have
    // passed.
    if (!isComplete() || !mayStore() || !store())
        return false;
    if (!printQuestion().isEmpty() && ask(printQuestion()))
        choose("w_printchoose", {{"types", m_kind.name}, {"bh", m_number}});
    if (!closing && !goesOn())
        close();
    return true;
}

bool EntryWindow::isComplete()
{
    return std::ranges::all_of(m_grids,
                               [](const Lines &lines) { return f_save_text(lines.grid->rows(), lines.required); });
}

bool EntryWindow::store()
{
    const QString waiting = m_steps.showsWait ? QStringLiteral("正在保存,请稍候.....") : QString();
    if (!trySave([this] { write({m_version}); }, QStringLiteral("保存失败!"), failureTitle(), waiting))
        return false;
    // This is reached only if the write succeeded. After a failure the lines keep their changes,
    // and closing asks again.
    for (const Lines &lines : std::as_const(m_grids))
        lines.grid->rows().load(recordsOf(lines.grid->rows())); // They count as stored from here on.
    saved();
    return true;
}

void makeTotalLabel(QLabel *label)
{
    QFont large = label->font();
    large.setPointSizeF(large.pointSizeF() * 1.7);
    large.setBold(true);
    label->setFont(large);
    label->setMinimumWidth(QFontMetrics(large).horizontalAdvance("000,000.00"));
    label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
}
