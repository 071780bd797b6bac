#pragma once

#include <QByteArray>

// These scramble a text of code page 936 under a key, and unscramble it. This protects nothing: a key comes down to
// one of 256 shifts, so never use it for a secret. A null text or a null key gives an empty text, while an empty key
// is a key like any other.
QByteArray f_encrypt(const QByteArray &text, const QByteArray &key);

// A byte 255, which no text of code page 936 holds, is usually lost on the way back.
QByteArray f_decrypt(const QByteArray &text, const QByteArray &key);
