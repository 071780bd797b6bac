/*
 * Turns the format of a report item into one for the workbook, and writes a number as text in such
 * a format. For the text, the format is cut into sections of tokens, the value picks a section,
 * and one of two writers goes through its tokens in order. A calendar code in the first section
 * sends the number to the date writer, whatever the other sections hold.
 */
#include "xls/export/numberformats.h"

#include <QDateTime>
#include <QLocale>
#include <QRegularExpression>

namespace xlsexport {
namespace {

// The sign and the decimals are the locale's. The file format wants a comma and a point in every country.
QString of_getnumberformat()
{
    // The amount 1 shows how many decimals the currency has: "1,00" holds two zeros and gives
    // "#,##0.00", while "1" gives "#,##0". A sign with letters is quoted, or its letters could be
    // read as codes.
    const QLocale locale;
    const QString sign = locale.currencySymbol();
    const bool isWord = std::ranges::any_of(sign, [](QChar letter) { return letter.isLetter(); });
    const qsizetype decimals = locale.toCurrencyString(1.0, sign).count(locale.zeroDigit());
    return (isWord ? '"' + sign + '"' : sign) + "#,##0" + (decimals > 0 ? '.' + QString(decimals, '0') : QString());
}

QString generalFormat(PageItem::ValueType type)
{
    using enum PageItem::ValueType;
    return type == Date ? "dd.mm.yyyy" : type == Moment ? "dd.mm.yyyy hh:mm" : type == Time ? "hh:mm" : "General";
}

// A format is a sequence of codes, which stand for a part of the value, and of texts that are shown as they are.
struct Token {
    enum Type { Literal, General, Digits, Calendar };
    Type type;
    QString text;
};
using Section = QList<Token>;

// Splits a format into its sections for positive numbers, negative numbers and zero.
QList<Section> sectionsOf(const QString &format)
{
    // The order of the alternatives matters. Quoted and escaped texts come first, so that a d or a
    // semicolon inside them is no code. What stands in square brackets or after _ or * leaves an
    // empty literal.
    static const QRegularExpression token(
        QStringLiteral("\"(?<quoted>[^\"]*)\"|\\\\(?<escaped>.)|(?<unseen>\\[[^]]*]|[_*].)|(?<general>general)|"
                       "(?<calendar>am/pm|y+|m+|d+|h+|s+)|(?<digits>[#0?][#0?,]*(\\.[#0?]+)?|\\.[#0?]+)|(?<other>.)"),
        QRegularExpression::CaseInsensitiveOption);
    QList<Section> sections(1);
    for (const QRegularExpressionMatch &match : token.globalMatch(format)) {
        if (match.captured() == ";")
            sections << Section();
        else if (match.hasCaptured(u"general"))
            sections.last() << Token{Token::General, {}};
        else if (match.hasCaptured(u"calendar"))
            sections.last() << Token{Token::Calendar, match.captured().toLower()};
        else if (match.hasCaptured(u"digits"))
            sections.last() << Token{Token::Digits, match.captured()};
        else
            sections.last() << Token{Token::Literal,
                                     match.captured(u"quoted") + match.captured(u"escaped") + match.captured(u"other")};
    }
    return sections;
}

// Writes a number without its sign in a pattern such as "#,##0.0#".
QString inDigits(Decimal number, const QString &pattern)
{
    const QString wholePattern = pattern.section('.', 0, 0), decimalPattern = pattern.section('.', 1);
    const QString digits = number.abs().text(qMin<int>(decimalPattern.size(), 6));

    // A lone 0 is dropped and comes back only through a zero in the pattern, so 0.5 is "0.5" in
    // "0.0" but ".5" in "#.0". The commas go in from the right: 1234567, 1234,567, 1,234,567.
    QString whole = digits.section('.', 0, 0);
    whole = (whole == "0" ? QString() : whole).rightJustified(wholePattern.count('0'), '0');
    for (qsizetype at = whole.size() - 3; at > 0 && wholePattern.contains(','); at -= 3)
        whole.insert(at, ',');

    QString decimals = digits.section('.', 1);
    // Only the zeros of the pattern are filled up again: in "0.0#", 2.50 becomes 2.5 and 2.00
    // becomes 2.0.
    while (decimals.endsWith('0'))
        decimals.chop(1);
    decimals = decimals.leftJustified(decimalPattern.count('0'), '0');
    return decimals.isEmpty() ? whole : whole + '.' + decimals;
}

QString asNumber(Decimal number, const Section &section)
{
    if (std::ranges::any_of(section, [](const Token &token) { return token.text == "%"; }))
        number = number * 100;
    QString text;
    bool written = false; // A format such as "000-000" must not show the number twice.
    for (const Token &token : section) {
        if (token.type == Token::Literal)
            text += token.text;
        else if (!std::exchange(written, true))
            text += token.type == Token::Digits ? inDigits(number, token.text) : number.abs().text();
    }
    return text;
}

// The letter m means the month, except after the hours or before the seconds.
QString asMoment(double days, const Section &section)
{
    // Day 0 is 30 December 1899 and the fraction is the time, so 1.75 is 18:00 on the 31st.
    // Rounding to whole seconds keeps 08:00 from turning into 07:59:59.
    const QDateTime moment = QDateTime(QDate(1899, 12, 30), QTime(0, 0), Qt::UTC).addSecs(qRound64(days * 86400));
    QStringList codes;
    for (const Token &token : section) {
        if (token.type == Token::Calendar)
            codes << token.text;
    }
    QString text;
    qsizetype i = 0;
    for (const Token &token : section) {
        if (token.type != Token::Calendar) {
            text += token.text;
            continue;
        }
        QString code = token.text == "am/pm" ? "AP" : token.text;
        // The neighbours are looked up among the codes alone, without the texts between them. In
        // "hh:mm" the m follows hh and stays, while in "dd.mm.yyyy" it becomes M. Beyond either
        // end, value() returns an empty string.
        if (!codes.value(i - 1).startsWith('h') && !codes.value(i + 1).startsWith('s'))
            code.replace('m', 'M');
        // Qt counts the hours to twelve only if AP stands in the same pattern. Each code is
        // formatted alone, so AP is added and cut off again: 15:00 gives "3 PM" and then "3".
        const bool twelveHours = code.startsWith('h') && codes.contains("am/pm");
        text += twelveHours ? moment.toString(code + " AP").section(' ', 0, 0) : moment.toString(code);
        ++i;
    }
    return text;
}

} // namespace

QString of_convertformat(QString format, PageItem::ValueType type)
{
    if (format.contains('@'))
        return generalFormat(type);
    if (format.contains("[currency]", Qt::CaseInsensitive))
        format.replace("[currency]", of_getnumberformat(), Qt::CaseInsensitive);
    return format.replace("[general]", generalFormat(type), Qt::CaseInsensitive)
        .replace("[shortdate]", "dd.mm.yyyy", Qt::CaseInsensitive)
        .replace("[date]", "dd.mm.yyyy", Qt::CaseInsensitive)
        .replace("[time]", "hh:mm", Qt::CaseInsensitive)
        .replace('\'', '"')
        .trimmed();
}

QString shownInFormat(double number, const QString &format)
{
    const QList<Section> sections = sectionsOf(format.isEmpty() ? "General" : format);
    if (std::ranges::any_of(sections[0], [](const Token &token) { return token.type == Token::Calendar; }))
        return asMoment(number, sections[0]);

    // The shortest digits that lead back to the same double are used, so 0.1 is taken as 0.1 and
    // not as its long binary expansion.
    const Decimal exact = Decimal::parse(QString::number(number, 'f', QLocale::FloatingPointShortest));
    // A negative section brings its own sign: -5 is "(5)" in "0;(0)", but "-5" in "0".
    if (number < 0)
        return sections.size() > 1 ? asNumber(exact, sections[1]) : '-' + asNumber(exact, sections[0]);
    return asNumber(exact, sections[number == 0 && sections.size() > 2 ? 2 : 0]);
}

} // namespace xlsexport
