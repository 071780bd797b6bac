/*
 * Turns keys typed one by one into a date and time in a given format. The keys since the last move
 * are kept raw in m_keys, and layout spreads them over the sections from m_start on whenever
 * somebody asks, while m_fields holds what was there before. goTo fixes the result in m_fields and
 * starts afresh. The text and the selection come from the same layout, so they agree.
 */
#include "runtime/controls/typeddate.h"

#include <QHash>
#include <QRegularExpression>
#include <utility>

namespace {

bool isSeparator(QChar key)
{
    return QStringLiteral("-/.: ").contains(key);
}

bool isFull(const QString &field, QChar letter)
{
    static const QHash<QChar, int> greatest = {{'y', 9999}, {'M', 12}, {'d', 31}, {'H', 23}, {'m', 59}, {'s', 59}};
    // A field is also full when one more digit would exceed the greatest value: 4 as a day is
    // full, since 40 is more than 31, but 3 still waits for another.
    return field.size() >= (letter == 'y' ? 4 : 2) || field.toInt() * 10 > greatest[letter];
}

} // namespace

TypedDate::TypedDate(const QString &format, const QDateTime &before) : m_before(before)
{
    static const QRegularExpression token(R"(([yMdHms])\1*)");
    qsizetype end = 0;
    for (const QRegularExpressionMatch &match : token.globalMatch(format)) {
        m_gaps << format.mid(end, match.capturedStart() - end);
        m_letters += match.captured(1);
        m_fields << before.toString(m_letters.back() == 'y' ? QStringLiteral("yyyy") : match.captured());
        end = match.capturedEnd();
    }
    m_gaps << format.mid(end);
}

// Spreads the keys over the sections.
TypedDate::Layout TypedDate::spread(int start, QStringList fields) const
{
    int section = start;
    bool isWaiting = true;
    for (const QChar key : m_keys) {
        const bool isLast = section == fields.size() - 1;
        // A separator ends a section that has begun, but skips none that still waits: after the
        // month 5, which is full at once, a "-" changes nothing. Once the last section has begun,
        // it is kept there as text.
        if (isSeparator(key) && (isWaiting || !isLast)) {
            section += !isWaiting;
            isWaiting = true;
            continue;
        }
        fields[section] = isWaiting ? QString(key) : fields[section] + key;
        isWaiting = !isLast && isFull(fields[section], m_letters[section]);
        section += isWaiting;
    }
    return {fields, section, isWaiting};
}

TypedDate::Layout TypedDate::layout() const
{
    Layout result = spread(m_start, m_fields);
    if (m_start > 0 && result.fields.last().trimmed().size() > 2) // That is no day, but a whole date.
        return spread(0, QStringList(m_fields.size(), QString()));
    // A day that wasn't typed just now gives way to a shorter month.
    const qsizetype day = m_letters.indexOf('d');
    // A day typed just now stays even if the month is too short for it, and then read gives an
    // invalid date.
    if (day < 0 || (day >= m_start && day < result.section + !result.isWaiting))
        return result;
    // With day 31 in February the date would be invalid and have no month length, so it is asked
    // for the first.
    QStringList first = result.fields;
    first[day] = '1';
    const int length = read(first).date().daysInMonth();
    if (length > 0 && result.fields[day].toInt() > length)
        result.fields[day] = QString::number(length);
    return result;
}

QDateTime TypedDate::read(const QStringList &fields) const
{
    // What the format doesn't show keeps its value from m_before.
    QStringList numbers = m_before.toString("yyyy/M/d/H/m/s").split('/');
    for (qsizetype i = 0; i < fields.size(); ++i)
        numbers[QStringLiteral("yMdHms").indexOf(m_letters[i])] = fields[i].trimmed();
    return QDateTime(QDate::fromString(numbers.first(3).join('/'), "yyyy/M/d"),
                     QTime::fromString(numbers.last(3).join('/'), "H/m/s"), Qt::UTC);
}

// More digits than a year and fewer than a date are a date cut short: 260105 would be May 2601.
bool TypedDate::isCutShort() const
{
    static const QRegularExpression tooFewDigits("(?<![0-9])[0-9]{5,7}(?![0-9])");
    return m_letters.startsWith('y') && tooFewDigits.match(m_keys).hasMatch();
}

QDateTime TypedDate::value() const
{
    return isCutShort() ? QDateTime() : read(layout().fields);
}

void TypedDate::goTo(int section)
{
    QStringList fields = layout().fields;
    if (isCutShort())
        fields.first() = m_keys; // It stays wrong until somebody types the year again.
    m_fields = fields;
    m_hasMoved |= !m_keys.isEmpty();
    m_keys.clear();
    m_start = qBound(0, section, int(m_fields.size()) - 1);
}

void TypedDate::goBackInto(int section)
{
    goTo(section);
    m_keys = std::exchange(m_fields[m_start], QString());
}

void TypedDate::type(QChar key)
{
    // If this key is erased again, the section stays empty and its old value doesn't return.
    if (!isSeparator(key))
        m_fields[m_start].clear();
    m_keys += key;
}

void TypedDate::clearSection()
{
    if (m_keys.isEmpty())
        m_fields[m_start].clear();
}

void TypedDate::erase()
{
    static const QRegularExpression wholeDate("^[0-9]{8,}$");
    if (m_keys.isEmpty() && !m_fields[m_start].isEmpty())
        return clearSection();
    // In an empty section, the last character of the one before goes. In yyyy-MM-dd, 20260105
    // becomes the fields 2026 and 01 and the keys 05, of which 0 stays; seven digits left in
    // m_keys would count as cut short.
    if (m_keys.isEmpty())
        goBackInto(m_start - 1);
    else if (wholeDate.match(m_keys).hasMatch())
        goBackInto(int(m_fields.size()) - 1); // One digit may now be enough for the day.
    m_keys.chop(1);
}

void TypedDate::replaceAll(const QString &typed)
{
    m_fields.fill({});
    m_start = 0;
    m_keys = typed;
}

QString TypedDate::textBefore(int section, const QStringList &fields) const
{
    QString text;
    for (int i = 0; i < section; ++i)
        text += m_gaps[i] + fields[i];
    return text + m_gaps[section];
}

QString TypedDate::text() const
{
    return textBefore(int(m_letters.size()), layout().fields);
}

int TypedDate::sectionAt(int position) const
{
    int section = int(m_letters.size()) - 1;
    // A position in a gap belongs to the section before it: in 2026-01-05, 4 is the year and 5 the
    // month.
    while (section > 0 && textBefore(section, layout().fields).size() > position)
        --section;
    return section;
}

std::pair<int, int> TypedDate::selection() const
{
    const Layout now = layout();
    const int start = int(textBefore(now.section, now.fields).size()), length = int(now.fields[now.section].size());
    // A waiting section is selected whole, since the next key replaces it; otherwise the cursor
    // stands behind what was typed.
    return now.isWaiting ? std::pair(start, length) : std::pair(start + length, 0);
}

QString TypedDate::typed() const
{
    return m_hasMoved || m_keys.isEmpty() ? text() : m_keys;
}
