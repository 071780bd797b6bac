/*
 * Builds the row of boxes above a list and turns their texts into conditions and words. makeBox()
 * picks the kind of box and connects it, so that the user's input leaves as entered() for a new
 * query or as filtered() for rows already loaded. The owner then takes texts() and passes them to
 * narrowing(), choosing by a predicate which boxes count. Boxes are found by the names of their
 * controls, which must therefore be unique within the bar.
 */
#include "frames/reports/criteria.h"

#include "books/names.h"
#include "frames/lists/heldnames.h"
#include "runtime/controls/spelling.h"
#include "runtime/controls/window.h"
#include "runtime/data/wrongname.h"

#include <QAbstractItemView>
#include <QCompleter>

Criterion partyBox(const QString &control, const QString &flag)
{
    return {control, flag, "khmc", Condition::Equals, [flag] { return namesOf(Role::Party, flag); }};
}

Criterion goodsBox(const QString &control, Condition::Test test)
{
    return {control, QStringLiteral("商品名称"), "spmc", test, [] { return namesOf(Role::Goods); }};
}

CriteriaBar::CriteriaBar(bool hasPeriod, const QList<Criterion> &criteria) : m_criteria(criteria)
{
    auto *bar = new QHBoxLayout(this);
    bar->setContentsMargins({});
    const auto add = [bar](const QString &name, const QString &text, QWidget *box) {
        box->setObjectName(name);
        bar->addWidget(caption(text, box));
        bar->addWidget(box);
    };
    if (hasPeriod) {
        add("uo_1", QStringLiteral("日期"), m_first);
        add("uo_2", QStringLiteral("至"), m_last);
    } else {
        // As children of the bar, the date boxes would otherwise appear outside its layout.
        // period() still reads them.
        m_first->hide();
        m_last->hide();
    }
    for (const Criterion &criterion : criteria) {
        add(criterion.control, criterion.caption, makeBox(criterion));
        // A filter without a named button is applied by the box itself, as connected in makeBox().
        if (!criterion.filter || criterion.filter->button.control.isEmpty())
            continue;
        QPushButton *apply = button(criterion.filter->button.control, criterion.filter->button.text);
        connect(apply, &QPushButton::clicked, this, [this, view = criterion.filter->view] { emit filtered(view); });
        bar->addWidget(apply);
    }
}

QWidget *CriteriaBar::makeBox(const Criterion &criterion)
{
    const Role role = criterion.column.isEmpty() ? Role::None : roleOf(criterion.column);
    // The lambda copies the filter, because criterion refers to the list passed to the
    // constructor, which may be gone when a signal arrives.
    const auto take = [this, filter = criterion.filter] { filter ? emit filtered(filter->view) : emit entered(); };
    const bool filtersAtOnce = criterion.filter && criterion.filter->button.control.isEmpty();
    const bool typed = criterion.box == Criterion::Typed;
    if (typed && !criterion.names) {
        auto *box = new EditBox(nullptr, Pointing::Figure); // It asks for a year or an article number.
        tidyNames(*box, role);
        connect(box, &EditBox::enterPressed, this, take);
        if (filtersAtOnce)
            connect(box, &EditBox::edited, this, take);
        return box;
    }
    auto *box = new ChoiceBox(nullptr, typed);
    tidyNames(*box, role);
    if (criterion.names)
        box->setChoices(criterion.names());
    if (typed) {
        box->setMinimumContentsLength(16);
        // What is typed narrows the names offered, and stays what is asked for.
        auto *offered = new QCompleter(box->model(), box);
        offered->setFilterMode(Qt::MatchContains);
        offered->setCaseSensitivity(Qt::CaseInsensitive);
        box->setCompleter(offered);
        allowSpelling(offered->popup());
    } else {
        box->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    }
    // activated comes only from a choice by the user, so setText() doesn't set off the filter.
    if (filtersAtOnce)
        connect(box, &QComboBox::activated, this, take);
    // Typed text may match no entry, so a Typed box also needs Enter. A Chosen box that filters at
    // once has already answered to the choice.
    if (typed || !filtersAtOnce)
        connect(box, &ChoiceBox::enterPressed, this, take);
    return box;
}

void CriteriaBar::setPeriod(const Period &period)
{
    m_first->setDate(period.first);
    m_last->setDate(period.last);
}

QWidget *CriteriaBar::box(const QString &control) const
{
    // findChild() takes a null name as any child, so an empty name is refused even when something
    // was found.
    auto *found = findChild<QWidget *>(control);
    if (control.isEmpty() || !found)
        throw WrongName("box", control);
    return found;
}

ChoiceBox *CriteriaBar::choiceBox(const QString &control) const
{
    auto *found = qobject_cast<ChoiceBox *>(box(control));
    if (!found)
        throw WrongName("box with a list", control);
    return found;
}

QString CriteriaBar::text(const QString &control) const
{
    // makeBox() creates either an EditBox or a ChoiceBox. What is not the first must be the
    // second, or choiceBox() throws.
    const auto *edit = qobject_cast<EditBox *>(box(control));
    return edit ? edit->text() : choiceBox(control)->text();
}

void CriteriaBar::setText(const QString &control, const QString &text)
{
    auto *edit = qobject_cast<EditBox *>(box(control));
    edit ? edit->setText(text) : choiceBox(control)->setText(text);
}

Record CriteriaBar::texts() const
{
    Record result;
    for (const Criterion &criterion : m_criteria)
        result.set(criterion.control, text(criterion.control));
    return result;
}

void CriteriaBar::focus()
{
    QWidget *start = m_first;
    // The last box without a filter wins, and the first date box remains if there is none.
    for (const Criterion &criterion : m_criteria) {
        if (!criterion.filter)
            start = box(criterion.control);
    }
    // With this reason a line edit selects its text, so typing replaces it.
    start->setFocus(Qt::TabFocusReason);
}

Narrowing CriteriaBar::narrowing(const Which &which, const Record &texts) const
{
    Narrowing result;
    for (const Criterion &criterion : m_criteria) {
        const QString asked = texts.text(criterion.control);
        // If all is "全部", both that text and an empty box are skipped. If all has no value, an
        // empty box still adds a condition that compares with an empty text.
        if (!which(criterion) || (criterion.all && (asked.isEmpty() || asked == *criterion.all)))
            continue;
        // Without a column the box adds only its words, and its text has to be applied elsewhere.
        if (!criterion.column.isEmpty())
            result.conditions << Condition{criterion.column, criterion.test, asked};
        result.words << criterion.caption + QStringLiteral("：") + asked;
    }
    return result;
}

void CriteriaBar::clear(const Which &which)
{
    for (const Criterion &criterion : m_criteria) {
        if (which(criterion))
            setText(criterion.control, {});
    }
}
