#pragma once

#include <QByteArray>
#include <QList>

class QIODevice;
class QString;

// Writes a compound file that holds one stream, made of the parts in their order.
// False when the device does not take it all, or when the stream is too long for such a file.
bool writeCompoundFile(QIODevice &device, const QString &streamName, const QList<QByteArray> &parts);
