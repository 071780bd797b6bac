/*
 * Gathers conditions, grouping and named values, and turns them into one select statement with
 * positional placeholders. Conditions given as a Condition are translated to SQL, with their
 * values stored under generated names beside those from let(). The loading functions all pass
 * through statement(), so each named value must be set before one of them is called.
 */
#include "runtime/data/select.h"

#include <QRegularExpression>

// Escapes the letters that "like" would take for wildcards.
static QString literally(QString text)
{
    // The escape sign must come first, or it would double the signs put before % and _. The text
    // "5%!" becomes "5!%!!".
    for (const char *sign : {"!", "%", "_"})
        text.replace(sign, QString("!") + sign);
    return text;
}

void Select::let(const Record &values)
{
    for (const QString &name : values.columns())
        m_values.set(name, values.value(name));
}

void Select::where(const QString &condition)
{
    // The brackets keep an "or" inside one condition from taking in its neighbours.
    if (!condition.isEmpty())
        m_conditions << '(' + condition + ')';
}

void Select::where(const Condition &condition)
{
    static const QString like = "lower(%1) like lower(:%2) escape '!'";
    static const QHash<Condition::Test, QString> forms = {
        {Condition::Equals, "%1=:%2"}, {Condition::Differs, "%1<>:%2"}, {Condition::Contains, like},
        {Condition::EndsWith, like},   {Condition::AtLeast, "%1>=:%2"}, {Condition::Below, "%1<:%2"}};
    const bool isText = condition.value.typeId() == QMetaType::QString;
    // Rows in memory hold a null text as an empty one, so both must be found by it.
    if (condition.test == Condition::Equals && isText && condition.value.toString().isEmpty())
        return where(QStringLiteral("%1='' or %1 is null").arg(condition.column));
    // Contains turns "50%" into "%50!%%" and EndsWith turns it into "%50!%", so only the outer %
    // are wildcards.
    QVariant value = condition.value;
    if (forms.value(condition.test) == like)
        value = '%' + literally(value.toString()) + (condition.test == Condition::Contains ? "%" : "");
    // The list of conditions only grows, and the call below adds one to it, so the number in the
    // name is never used twice.
    const QString name = "condition" + QString::number(m_conditions.size());
    m_values.set(name, value);
    where(forms.value(condition.test).arg(condition.column, name));
}

void Select::load(Rows &rows, const QString &order) const
{
    QStringList names;
    for (const Column &column : rows.columns())
        names << column.name;
    const auto [sql, values] = statement(names.join(','), order);
    rows.load(sql, values);
}

Records Select::rows(const QString &columns, const QString &order) const
{
    const auto [sql, values] = statement(columns, order);
    return database().rows(sql, values);
}

void Select::read(const QString &columns, const std::function<void(const QSqlQuery &row)> &take) const
{
    const auto [sql, values] = statement(columns, {});
    database().read(sql, values, [&](const QStringList &, const QSqlQuery &row) { take(row); });
}

std::pair<QString, QVariantList> Select::statement(const QString &columns, const QString &order) const
{
    QString sql = "select " + columns + " from " + m_from + " q";
    if (!m_conditions.isEmpty())
        sql += " where " + m_conditions.join(" and ");
    if (!m_groups.isEmpty())
        sql += " group by " + m_groups;
    if (!order.isEmpty())
        sql += " order by " + order;

    // A name must begin with a small letter, so the colon in 12:30 is left alone. A name that
    // occurs twice gives two question marks and is bound twice, in the order of the text.
    static const QRegularExpression name(":([a-z]\\w*)");
    QVariantList values;
    for (const QRegularExpressionMatch &match : name.globalMatch(sql)) {
        if (!m_values.has(match.captured(1))) // or it would quietly select nothing
            throw DatabaseError("no value " + match.captured());
        values << m_values.value(match.captured(1));
    }
    return {sql.replace(name, "?"), values};
}
