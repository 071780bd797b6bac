#pragma once

#include <QByteArray>
#include <QString>

// An operator's password is stored as the hash function with its cost, the salt and the hash:
// "pbkdf2-sha512-210000$salt$hash". An empty text means that no password is set.
namespace nvo_encrypt {

QString of_encode(const QString &password); // Each call uses a new salt.
bool of_verify(const QString &password, const QString &stored);

QString of_base64_encode(const QByteArray &bytes);
// Decodes Base64 leniently: a character outside the alphabet counts as "A", and zero bytes are dropped.
QByteArray of_decode(const QString &text);

} // namespace nvo_encrypt
