/*
 * Loads the bitmaps that give buttons their looks, and paints a button from one cell of them.
 * skinNumbered picks the skin, of_loadskin turns it into an image with fitted colours or size, and
 * drawCell spreads one cell over the button. drawCell works out its source positions from the
 * skin, so it needs the same skin that the image was loaded with. of_loadpicture is separate and
 * prepares the picture for a button.
 */
#include "system/widgets/skin.h"

#include <QDir>
#include <QIcon>
#include <QPainter>
#include <QPalette>
#include <algorithm>

static QList<QPoint> cornersOf(int width, int height)
{
    // Pixels count from 0, so a cell of 18 by 21 has its last corner at (17, 20).
    return {{0, 0}, {width - 1, 0}, {0, height - 1}, {width - 1, height - 1}};
}

static const QList<QPoint> WideCorners = {{0, 0},  {0, 1},  {1, 0},  {88, 0},  {89, 0},  {89, 1},
                                          {0, 23}, {0, 24}, {1, 24}, {88, 24}, {89, 24}, {89, 23}};

// A skin's number is its place here. The columns are the name, the cell, the margin, the cells and the corners.
static const QList<Skin> Skins = {
    {"RESOURCE_XP_Corona", {90, 25}, 5, 0, WideCorners},
    {"RESOURCE_XP_Platinum", {18, 21}, 5, 0, cornersOf(18, 21)},
    {"RESOURCE_XP_homested", {18, 21}, 5, 0, cornersOf(18, 21)},
    {"RESOURCE_XP_darkred", {18, 21}, 5, 0, cornersOf(18, 21)},
    {"RESOURCE_XP_blue", {18, 21}, 5, 0, cornersOf(18, 21)},
    {"xp_button", {40, 29}, 3, 5, cornersOf(40, 29)},
    {"xp_button1", {90, 24}, 4, 5, cornersOf(90, 24)},
    {"xp_buttonmsn", {36, 27}, 4, 5, {}},
    {"xp_buttonDevoir", {33, 24}, 9, 5, cornersOf(33, 24)},
    {}, // Skin 9 is the flat look.
    {"xp_Cotabbtn", {99, 22}, 5, 5, {}},
    {"xp_toolbar", {39, 37}, 5, 3, cornersOf(39, 37)},
};

Skin skinNumbered(int number, const Skin &previous)
{
    // Numbers such as -1 or 12 lie outside the list and give the previous skin. Number 9 is in the
    // list but empty, so it comes back without a name and with the previous corners.
    Skin skin = Skins.value(number, previous);
    if (skin.corners.isEmpty())
        skin.corners = previous.corners;
    return skin;
}

// In a bitmap with a colour table, the standard greys and the colour of the first pixel stand for the window's own.
static void takeWindowColours(QImage &bitmap, const QPalette &palette)
{
    if (bitmap.colorCount() == 0)
        return;
    // The changes go into a copy, so pixel(0, 0) below keeps returning the bitmap's original
    // colour throughout the loop.
    QList<QRgb> colours = bitmap.colorTable();
    for (QRgb &colour : colours) {
        if (colour == qRgb(128, 128, 128))
            colour = palette.dark().color().rgb();
        else if (colour == qRgb(223, 223, 223))
            colour = palette.midlight().color().rgb();
        else if (colour == qRgb(192, 192, 192) || colour == bitmap.pixel(0, 0))
            colour = palette.button().color().rgb();
    }
    bitmap.setColorTable(colours);
}

static void of_maketransparent(QImage &bitmap, const Skin &skin, const QColor &background)
{
    // Corners are given within a cell and are moved along by its width: 0, 18, 36 and so on for a
    // cell 18 wide. The valid test skips those beyond the edge of the bitmap.
    for (int left = 0; left < bitmap.width(); left += skin.cell.width()) {
        for (const QPoint corner : skin.corners) {
            if (const QPoint pixel = corner + QPoint(left, 0); bitmap.valid(pixel))
                bitmap.setPixelColor(pixel, background);
        }
    }
}

QImage of_loadskin(const Skin &skin, const QString &folder, const QColor &background, const QPalette &palette)
{
    QImage bitmap;
    if (skin.name.isEmpty() || !bitmap.load(QDir(folder).filePath(skin.name + ".bmp"), "BMP"))
        return {};
    // With 5 cells of 40 by 29 the bitmap becomes 200 by 29, so cell 4 starts at 160, where
    // drawCell looks for it.
    if (skin.scaledToCells > 0)
        bitmap = bitmap.scaled(skin.scaledToCells * skin.cell.width(), skin.cell.height());
    else
        takeWindowColours(bitmap, palette);
    // An image with a colour table holds only the colours in that table. The conversion therefore
    // comes after takeWindowColours, which needs the table, and before the corners take their
    // colour.
    bitmap.convertTo(QImage::Format_RGB32);
    // A black background leaves the corners as they are in the bitmap.
    if (background != Qt::black)
        of_maketransparent(bitmap, skin, background);
    return bitmap;
}

void drawCell(QPainter &painter, QSize size, const Skin &skin, const QImage &bitmap, int cell)
{
    const int margin = skin.margin;
    const QSize inside = size.shrunkBy({margin, margin, margin, margin});
    const QSize cellInside = skin.cell.shrunkBy({margin, margin, margin, margin});

    // A strip runs from top to bottom. Its middle is made of so many rows of the cell.
    const auto drawStrip = [&](int x, int xInCell, int width, int rows) {
        const int from = cell * skin.cell.width() + xInCell;
        // A button no higher than its two margins has no middle, and only the top and bottom edges
        // are drawn.
        if (inside.height() > 0)
            painter.drawImage(QRect(x, margin, width, inside.height()), bitmap, QRect(from, margin, width, rows));
        painter.drawImage(x, 0, bitmap, from, 0, width, margin);
        painter.drawImage(x, size.height() - margin, bitmap, from, skin.cell.height() - margin, width, margin);
    };

    drawStrip(0, 0, margin, cellInside.height());
    // A button of 100 by 30 with a cell of 18 by 21 and a margin of 5 has an inside of 90 by 20
    // and tiles 8 wide. They start at 5, 13 and so on up to 93, and the last one runs past 95,
    // where the right edge begins.
    const QSize tile = inside.boundedTo(cellInside);
    for (int x = margin; x < size.width() - margin; x += tile.width())
        drawStrip(x, margin, tile.width(), tile.height());
    // The right edge covers what the last tile has drawn too much.
    drawStrip(size.width() - margin, skin.cell.width() - margin, margin, cellInside.height());
}

QImage of_loadpicture(const QString &name, int size)
{
    const bool isIcon = name.contains(".ico", Qt::CaseInsensitive);
    QImage picture;
    if (isIcon)
        picture = QIcon(name).pixmap(size).toImage();
    else if (name.contains(".bmp", Qt::CaseInsensitive))
        picture.load(name, "BMP");
    // This comes before the scaling and before pixel(0, 0), which need a picture with at least one
    // pixel.
    if (picture.isNull() || size <= 0)
        return {};

    // This format takes four bytes for each pixel, so the lines have no padding and the
    // replacement below can run over size * size pixels in one go.
    picture = picture.scaled(size, size).convertToFormat(QImage::Format_ARGB32);
    if (!isIcon) {
        const QRgb maskColour = picture.pixel(0, 0);
        auto *pixels = reinterpret_cast<QRgb *>(picture.bits());
        std::replace(pixels, pixels + qsizetype(size) * size, maskColour, qRgba(0, 0, 0, 0));
    }
    return picture;
}
