#include "frames/reports/criteria.h"

#include "books/names.h"
#include "runtime/controls/window.h"

#include <QCompleter>

Criterion partyBox(const QString &control, const QString &flag)
{
    return {control, flag, "khmc", Condition::Equals, [flag] { return namesOf(Role::Party, flag); }};
}

Criterion goodsBox(const QString &control, Condition::Test test)
{
    return {control, QStringLiteral("商品名称"), "spmc", test, [] { return namesOf(Role::Goods); }};
}

Record Period::bounds() const
{
    const auto midnight = [](QDate day) { return day.toString(Qt::ISODate) + " 00:00:00"; };
    return {{"from", midnight(first)}, {"to", midnight(last.addDays(1))}};
}

QString Period::text() const
{
    if (*this == Period())
        return {};
    return QStringLiteral("%1 至 %2").arg(first.toString(Qt::ISODate), last.toString(Qt::ISODate));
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
        m_first->hide();
        m_last->hide();
    }
    for (const Criterion &criterion : criteria)
        add(criterion.control, criterion.caption, makeBox(criterion));
}

QWidget *CriteriaBar::makeBox(const Criterion &criterion)
{
    const bool typed = criterion.box == Criterion::Typed;
    if (typed && !criterion.names) {
        auto *box = new EditBox;
        connect(box, &EditBox::enterPressed, this, &CriteriaBar::entered);
        return box;
    }
    auto *box = new ChoiceBox(nullptr, typed);
    if (criterion.names)
        box->setChoices(criterion.names());
    if (typed) {
        box->setMinimumContentsLength(16);
        // What is typed narrows the names offered, and stays what is asked for.
        auto *offered = new QCompleter(box->model(), box);
        offered->setFilterMode(Qt::MatchContains);
        offered->setCaseSensitivity(Qt::CaseInsensitive);
        box->setCompleter(offered);
    }
    if (criterion.box == Criterion::Filter)
        connect(box, &QComboBox::activated, this, &CriteriaBar::filtered);
    else
        connect(box, &ChoiceBox::enterPressed, this, &CriteriaBar::entered);
    return box;
}

void CriteriaBar::setPeriod(const Period &period)
{
    m_first->setDate(period.first);
    m_last->setDate(period.last);
}

QString CriteriaBar::text(const QString &control) const
{
    const ChoiceBox *box = choiceBox(control);
    return box ? box->text() : findChild<EditBox *>(control)->text();
}

void CriteriaBar::clearConditions()
{
    for (const Criterion &criterion : m_criteria) {
        if (criterion.column.isEmpty())
            continue;
        if (ChoiceBox *box = choiceBox(criterion.control))
            box->setText({});
        else
            findChild<EditBox *>(criterion.control)->clear();
    }
}

void CriteriaBar::focus()
{
    QWidget *start = m_first;
    for (const Criterion &criterion : m_criteria) {
        if (criterion.box != Criterion::Filter)
            start = findChild<QWidget *>(criterion.control);
    }
    start->setFocus(Qt::TabFocusReason);
}

Record CriteriaBar::texts() const
{
    Record result;
    for (const Criterion &criterion : m_criteria)
        result.set(criterion.control, text(criterion.control));
    return result;
}

QList<Criterion> CriteriaBar::filledIn(bool filters) const
{
    QList<Criterion> result;
    for (const Criterion &criterion : m_criteria) {
        if ((criterion.box == Criterion::Filter) == filters && !text(criterion.control).isEmpty())
            result << criterion;
    }
    return result;
}

Conditions CriteriaBar::conditions(bool filters) const
{
    Conditions result;
    for (const Criterion &criterion : filledIn(filters)) {
        if (!criterion.column.isEmpty())
            result << Condition{criterion.column, criterion.test, text(criterion.control)};
    }
    return result;
}

QStringList CriteriaBar::description(bool filters) const
{
    QStringList result;
    for (const Criterion &criterion : filledIn(filters))
        result << criterion.caption + QStringLiteral("：") + text(criterion.control);
    return result;
}
