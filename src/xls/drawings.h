#pragma once

#include <QByteArray>
#include <QList>

// A place on a sheet: a cell, counted from 0, and how far inside it, in 1024ths of its width and 256ths of
// its height.
struct PicturePlace {
    quint16 column, x;
    quint16 row, y;
};

struct Picture {
    QByteArray bitmap; // without the header of its file
    PicturePlace from;
    PicturePlace to;
};

// Makes pictures visible: a sheet's records say where they are, the workbook's hold the bitmaps.
class Drawings
{
public:
    void addSheet(QByteArray &stream, const QList<Picture> &pictures);
    void store(QByteArray &stream) const;

private:
    QByteArray bitmaps;
    quint16 bitmapCount = 0;
    QList<quint32> shapeCounts; // of each sheet that has pictures
};
