/*
 * Turns the value that an item has in one row into a cell's content: nothing, a text, or a figure
 * with a number format. A ContentReader settles the item's column and value type when it is built,
 * and read then serves row after row. It hands the raw value to typed, which tries the item's
 * codes first and then converts by type. A figure's default format gives way to the item's own, if
 * there is one.
 */
#include "xls/export/contents.h"

#include "runtime/data/values.h"
#include "xls/export/numberformats.h"

#include <QDateTime>

namespace xlsexport {
namespace {

using ValueType = PageItem::ValueType;

ValueType typeOf(Kind kind)
{
    return kind == Kind::Text ? ValueType::Text : kind == Kind::Moment ? ValueType::Moment : ValueType::Number;
}

Content textContent(const QString &text)
{
    // A text of blanks alone leaves the cell empty, but other texts keep the blanks around them.
    return QStringView(text).trimmed().isEmpty() ? Content() : Content{text};
}

// What is not a number stays a text, so that nothing is lost.
Content numberContent(const QVariant &value, const Column &column)
{
    const bool isText = value.typeId() == QMetaType::QString;
    // A text in an Integer column takes the way through Decimal::parse instead, so that it can
    // stay a text if it is no number.
    if (column.kind == Kind::Integer && !isText && !value.isNull())
        return {double(integerIn(value, column.name))};
    const Decimal number = isText ? Decimal::parse(value.toString()) : numberIn(value, column.name);
    if (number.isNull())
        return isText ? textContent(value.toString()) : Content();
    return {double(number.units()) / Decimal::One, column.places == 2                    ? QStringLiteral("0.00")
                                                   : column.places == Column::AtLeastTwo ? QStringLiteral("0.00####")
                                                                                         : QString()};
}

// Returns -1 unless there are only digits at this place.
int digitsAt(QStringView text, int at, int count)
{
    int number = 0;
    for (int i = at; i < at + count; ++i) {
        // The length is tested first, so a text that ends too early gives -1 and is not read past
        // its end.
        if (i >= text.size() || text[i] < u'0' || text[i] > u'9')
            return -1;
        number = 10 * number + text[i].unicode() - u'0';
    }
    return number;
}

// Reads "hh:mm" or "hh:mm:ss". Cutting a text by position is many times faster than parsing it with a pattern.
QTime timeIn(QStringView text)
{
    // "09:30" gives 9, 30 and 0. A part that is -1 makes the QTime invalid, which momentContent
    // tests.
    return {digitsAt(text, 0, 2), digitsAt(text, 3, 2), text.size() > 5 ? digitsAt(text, 6, 2) : 0};
}

// Reads "yyyy-mm-dd hh:mm:ss", in which the time may be missing. Qt's own dates and times convert to such texts.
// What cannot be read stays a text, and so does a day from before the spreadsheets' calendar.
Content momentContent(const QString &text, ValueType type)
{
    constexpr int DayLength = 10;
    // A long time such as "09:30:15.000" has a digit at position 4, where a day has its dash.
    const bool hasDay = text.size() >= DayLength && !text[4].isDigit();
    const QTime time = !hasDay                    ? timeIn(text)
                       : text.size() == DayLength ? QTime(0, 0)
                                                  : timeIn(QStringView(text).mid(DayLength + 1));
    if (!time.isValid())
        return textContent(text);
    if (type == ValueType::Time)
        return {cellValue(time), QStringLiteral("hh:mm")};

    static const QDate firstDay(1900, 3, 1);
    const QDate day(digitsAt(text, 0, 4), digitsAt(text, 5, 2), digitsAt(text, 8, 2));
    // An unreadable year is -1, which QDate takes for a real year, so the comparison with firstDay
    // has to catch it.
    if (!day.isValid() || day < firstDay)
        return textContent(text);
    // A moment at midnight shows its day only.
    if (type == ValueType::Date || time == QTime(0, 0))
        return {cellValue(day), QStringLiteral("yyyy-mm-dd")};
    return {std::get<double>(cellValue(day)) + std::get<double>(cellValue(time)), QStringLiteral("yyyy-mm-dd hh:mm")};
}

} // namespace

QString Content::shown() const
{
    return isEmpty()    ? QString()
           : isFigure() ? shownInFormat(std::get<double>(value), format)
                        : std::get<QString>(value);
}

ContentReader::ContentReader(const PageItem &item, const PageLayout &layout)
    : m_item(item), m_column{.name = item.name, .kind = item.kind, .places = item.places}
{
    if (item.type == PageItem::Column) {
        m_index = layout.column(item.name);
        m_column = layout.columns[m_index];
    }
    // This has to follow the lookup above, because the layout's column may be of another kind than
    // the item.
    m_type = item.valueType == ValueType::OfKind ? typeOf(m_column.kind) : item.valueType;
}

Content ContentReader::typed(const QVariant &value) const
{
    if (!m_item.codes.isEmpty()) {
        // A code's text wins over the type, so even a number then becomes a text without a format.
        // A value that has no code is converted below.
        const auto text = m_item.codes.constFind(Rows::shown({.name = {}, .kind = m_column.kind}, value));
        if (text != m_item.codes.cend())
            return textContent(*text);
    }
    switch (m_type) {
    case ValueType::Text:
        return textContent(Rows::plain(m_column, value));
    case ValueType::Number:
        return numberContent(value, m_column);
    default:
        return momentContent(value.toString(), m_type);
    }
}

Content ContentReader::read(const PageRow &shownRow, const PageRow &bandRow)
{
    // Without a row a Column item is empty, while other items still work out their value.
    const QVariantList *row = shownRow.row >= 0 ? &shownRow.layout->rows[shownRow.row] : nullptr;
    Content content = m_index < 0                    ? typed(m_item.value.of(shownRow))
                      : row && m_index < row->size() ? typed(row->at(m_index))
                                                     : Content();
    if (!content.isFigure())
        return content;
    // The format is converted only when it changes. An empty first one equals the new m_given, and
    // m_converted rightly stays empty.
    if (const QString given = m_item.format.of(bandRow); given != m_given) {
        m_given = given;
        m_converted = of_convertformat(given, m_type);
    }
    // Without a converted format the figure keeps its default, such as "0.00".
    if (!m_converted.isEmpty())
        content.format = m_converted;
    return content;
}

} // namespace xlsexport
