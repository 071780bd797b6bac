#pragma once

#include <QByteArray>
#include <QString>

// These functions convert between texts in a Windows code page and texts in UTF-16, which has the low byte first and
// neither a mark in front nor a zero behind. Code page 0 means 936, simplified Chinese. An unknown page gives nothing.
namespace n_cst_unicode {

QByteArray of_tounicodecp(const QByteArray &text, quint32 codePage);
QByteArray of_tounicode(const QByteArray &text);

// An odd last byte is ignored. A character that the page lacks becomes the default character, or else "?".
QByteArray of_fromunicodecpdef(const QByteArray &utf16, quint32 codePage, char defaultCharacter);
QByteArray of_fromunicodecp(const QByteArray &utf16, quint32 codePage);
QByteArray of_fromunicode(const QByteArray &utf16);

// These give the bytes of one of the program's own texts.
QByteArray inUtf16(const QString &text);
QByteArray inPage936(const QString &text);

} // namespace n_cst_unicode
