/*
 * Converts texts through Qt's decoder and encoder for the page that nameOf names. The shorter
 * functions only fill in page 0 or the substitute "?" and hand on to of_tounicodecp or
 * of_fromunicodecpdef, which do the work. inPage936 goes by way of UTF-16 bytes, so it treats
 * missing characters in the same way.
 */
#include "xls/support/n_cst_unicode.h"

#include <QList>
#include <QStringDecoder>
#include <QStringEncoder>
#include <QtEndian>

static QByteArray nameOf(quint32 codePage)
{
    return "windows-" + QByteArray::number(codePage == 0 ? 936 : codePage);
}

QByteArray n_cst_unicode::of_tounicodecp(const QByteArray &text, quint32 codePage)
{
    QStringDecoder decoder(nameOf(codePage).constData());
    return decoder.isValid() ? inUtf16(decoder.decode(text)) : QByteArray();
}

QByteArray n_cst_unicode::of_tounicode(const QByteArray &text)
{
    return of_tounicodecp(text, 0);
}

// Each converter has its own substitute for a missing character, so a character counts as missing when it does not
// survive the way back.
QByteArray n_cst_unicode::of_fromunicodecpdef(const QByteArray &utf16, quint32 codePage, char defaultCharacter)
{
    QStringEncoder encoder(nameOf(codePage).constData());
    QStringDecoder decoder(nameOf(codePage).constData());
    if (!encoder.isValid())
        return {};
    // Halving the size drops an odd last byte, so the copy stays within the input.
    QString text(utf16.size() / 2, Qt::Uninitialized);
    qFromLittleEndian<char16_t>(utf16.constData(), text.size(), text.data());

    QByteArray result;
    // Going by code points keeps a surrogate pair together, so a missing character beyond the
    // first 65,536 becomes one default character, not two.
    for (const char32_t code : text.toUcs4()) {
        const QString character = QString::fromUcs4(&code, 1);
        const QByteArray bytes = encoder.encode(character);
        result += QString(decoder.decode(bytes)) == character ? bytes : QByteArray(1, defaultCharacter);
    }
    return result;
}

QByteArray n_cst_unicode::of_fromunicodecp(const QByteArray &utf16, quint32 codePage)
{
    return of_fromunicodecpdef(utf16, codePage, '?');
}

QByteArray n_cst_unicode::of_fromunicode(const QByteArray &utf16)
{
    return of_fromunicodecp(utf16, 0);
}

QByteArray n_cst_unicode::inUtf16(const QString &text)
{
    QByteArray bytes(2 * text.size(), Qt::Uninitialized);
    qToLittleEndian<char16_t>(text.utf16(), text.size(), bytes.data());
    return bytes;
}

QByteArray n_cst_unicode::inPage936(const QString &text)
{
    return of_fromunicode(inUtf16(text));
}
