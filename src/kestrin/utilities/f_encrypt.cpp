#include "kestrin/utilities/f_encrypt.h"

// Sums wrap by 255 and not by 256, so that no scrambled byte is zero.
static int wrapped(qint64 sum)
{
    return int(sum > 255 ? (sum - 1) % 255 + 1 : sum);
}

static int firstShift(const QByteArray &key)
{
    int shift = 0;
    qint64 position = 0;
    for (const uchar byte : key)
        shift = wrapped(shift + byte * ++position);
    return shift;
}

QByteArray f_encrypt(const QByteArray &text, const QByteArray &key)
{
    if (key.isNull())
        return {};
    QByteArray result;
    int shift = firstShift(key);
    for (const uchar plain : text) {
        const int scrambled = wrapped(plain + shift);
        result += char(scrambled);
        shift = wrapped(shift + scrambled);
    }
    return result;
}

QByteArray f_decrypt(const QByteArray &text, const QByteArray &key)
{
    if (key.isNull())
        return {};
    QByteArray result;
    int shift = firstShift(key);
    for (const uchar scrambled : text) {
        const int plain = scrambled - shift + (scrambled < shift ? 255 : 0);
        if (plain != 0)
            result += char(plain);
        shift = wrapped(shift + scrambled);
    }
    return result;
}
