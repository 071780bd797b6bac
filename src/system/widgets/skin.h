#pragma once

#include <QImage>
#include <QList>

class QPainter;
class QPalette;

// A skin is a bitmap that holds the looks of a button side by side, one cell for each state.
struct Skin {
    QString name;          // A skin without a name has no bitmap.
    QSize cell;            // It is wider than its two margins.
    int margin = 0;        // This border of a cell keeps its size, whatever the size of the button.
    int scaledToCells = 0; // The bitmap is scaled to so many cells. With 0 it keeps its size.
    QList<QPoint> corners; // These pixels of each cell take the colour behind the button, which rounds the corners.
};

inline constexpr int ToolbarSkin = 11;

// Returns the skin with this number, from 0 to 11. Another number returns the previous skin, and a skin that lists no
// corners keeps the previous corners.
Skin skinNumbered(int number, const Skin &previous);

// Reads the bitmap from the folder and paints its corners. Returns a null image when it can't be read.
QImage of_loadskin(const Skin &skin, const QString &folder, const QColor &background, const QPalette &palette);

// Covers a button of this size with one cell. The inside is repeated sideways, and is stretched only in height.
void drawCell(QPainter &painter, QSize size, const Skin &skin, const QImage &bitmap, int cell);

// Reads a picture for a button from an ".ico" or a ".bmp" file. In a bitmap, the colour of the top left pixel becomes
// transparent. Returns a null image for any other name, and for a file that can't be read.
QImage of_loadpicture(const QString &name, int size);
