/*
 * Turns passwords into salted PBKDF2 hashes with OpenSSL and checks typed passwords against them.
 * The stored text carries its own cost and salt, which of_verify feeds to the same hashed function
 * that of_encode used. It decodes them strictly, so a damaged text is refused, whereas the lenient
 * of_decode has no part in this.
 */
#include "books/passwords.h"

#include <QStringList>

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <stdexcept>

namespace {

constexpr char Function[] = "pbkdf2-sha512-";
// A change applies to new texts alone, since of_verify takes the cost from the stored one.
constexpr int Cost = 210000;
constexpr int MostCost = 10'000'000; // a damaged text must not hold up the login for hours
// With another value here, of_verify would refuse the hashes stored before, because it compares
// their length with this.
constexpr int Bytes = 32;            // of the salt and of the hash

QByteArray hashed(const QString &password, const QByteArray &salt, int cost)
{
    const QByteArray secret = password.toUtf8();
    QByteArray hash(Bytes, 0);
    if (PKCS5_PBKDF2_HMAC(secret.data(), int(secret.size()), reinterpret_cast<const uchar *>(salt.data()),
                          int(salt.size()), cost, EVP_sha512(), Bytes, reinterpret_cast<uchar *>(hash.data())) != 1)
        throw std::runtime_error("no password hash");
    return hash;
}

} // namespace

QString nvo_encrypt::of_encode(const QString &password)
{
    if (password.isEmpty())
        return {};
    QByteArray salt(Bytes, 0);
    if (RAND_bytes(reinterpret_cast<uchar *>(salt.data()), Bytes) != 1)
        throw std::runtime_error("no random bytes");
    // Base64 has no '$', so the text splits into exactly three fields again.
    return Function + QString::number(Cost) + '$' + of_base64_encode(salt) + '$' +
           of_base64_encode(hashed(password, salt, Cost));
}

bool nvo_encrypt::of_verify(const QString &password, const QString &stored)
{
    // Without a set password only the empty one matches, and an empty one matches nothing else.
    if (password.isEmpty() || stored.isEmpty())
        return password.isEmpty() && stored.isEmpty();
    const QStringList fields = stored.split('$');
    if (fields.size() != 3 || !fields[0].startsWith(QLatin1String(Function)))
        return false;
    // A cost that is no number or too large for an int becomes 0 and is refused below.
    const int cost = fields[0].mid(int(qstrlen(Function))).toInt();
    const auto salt = QByteArray::fromBase64Encoding(fields[1].toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
    const auto hash = QByteArray::fromBase64Encoding(fields[2].toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
    if (cost < 1 || cost > MostCost || !salt || !hash || (*hash).size() != Bytes)
        return false;
    // The comparison reads this many bytes from both sides, hence the check of the length above.
    // Its time doesn't tell where they differ.
    return CRYPTO_memcmp(hashed(password, *salt, cost).data(), (*hash).data(), Bytes) == 0;
}

QString nvo_encrypt::of_base64_encode(const QByteArray &bytes)
{
    return QString::fromLatin1(bytes.toBase64());
}

QByteArray nvo_encrypt::of_decode(const QString &text)
{
    static const QByteArray alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    qsizetype length = text.size();
    while (length > 0 && text[length - 1] == '=')
        --length;
    QByteArray bytes;
    // Older bits are shifted out at the top, which is well defined for an unsigned type.
    uint bits = 0;
    for (qsizetype i = 0; i < length; ++i) {
        // For "TW" the values 19 and 22 make 1238. Shifted right by 4 that is 77, the letter "M".
        bits = bits << 6 | uint(qMax(0, alphabet.indexOf(text[i].toLatin1())));
        const qsizetype place = i % 4;
        // Six bits are left over after the first letter of a group, and none after its last.
        if (place > 0)
            bytes += char(bits >> (6 - 2 * place));
        else if (i == length - 1)
            bytes += char(bits << 2);
    }
    return bytes.replace('\0', QByteArray());
}
