#pragma once

#include <QByteArray>
#include <QString>

// Operators' passwords as they are stored: the hash function with its cost, the salt and the
// hash, "pbkdf2-sha512-210000$salt$hash". An empty text means that no password is set.
namespace nvo_encrypt {

QString of_encode(const QString &password); // a new salt each time
bool of_verify(const QString &password, const QString &stored);

QString of_base64_encode(const QByteArray &bytes);
// Takes any text: what is no letter of the alphabet counts as "A", and zero bytes are left out.
QByteArray of_decode(const QString &text);

} // namespace nvo_encrypt
