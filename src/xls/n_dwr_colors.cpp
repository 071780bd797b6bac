#include "n_dwr_colors.h"

#include "n_xls_workbook.h"

// The system's colours are fixed, so that a workbook looks the same whatever theme it was made under.
static qint32 systemColor(quint32 index)
{
    static constexpr qint32 colors[] = {
        0xC8C8C8, 0x000000, 0xD1B499, 0xDBCDBF, 0xF0F0F0, 0xFFFFFF, 0x646464, 0x000000, // up to menu text
        0x000000, 0x000000, 0xB4B4B4, 0xFCF7F4, 0xABABAB, 0xFF9933, 0xFFFFFF, 0xF0F0F0, // up to button face
        0xA0A0A0, 0x6D6D6D, 0x000000, 0x544E43, 0xFFFFFF, 0x696969, 0xE3E3E3, 0x000000, // up to hint text
        0xE1FFFF, 0x000000, 0xCC6600, 0xEAD1B9, 0xF2E4D7, 0xFF9933, 0xF0F0F0,           // up to menu bar
    };
    return index < std::size(colors) ? colors[index] : 0;
}

qint32 n_dwr_colors::of_getrgb(qint32 color)
{
    constexpr qint32 buttonFace = 0x04000000, workspace = 0x10000000, firstOfSystem = 0x08000000;
    if (color <= 0xFFFFFF || color == transparent)
        return color;
    if (color == buttonFace)
        return systemColor(15);
    if (color == workspace)
        return systemColor(12);
    return systemColor(quint32(color) - firstOfSystem);
}

int n_dwr_colors::of_getcolorindex(qint32 color)
{
    // The first five places of the palette keep their colours; the others are filled from the end.
    constexpr int firstFree = 13, background = 65;
    switch (color) {
    case 0x000000:
        return 8;
    case 0xFFFFFF:
        return 9;
    case 0x0000FF:
        return 10;
    case 0x00FF00:
        return 11;
    case 0xFF0000:
        return 12;
    }
    if (color < 0 || color > 0xFFFFFF)
        return background;

    const auto known = indexes.constFind(color);
    if (known != indexes.constEnd())
        return *known;
    const int free = n_xls_workbook::lastColor - int(indexes.size());
    if (free < firstFree)
        return inv_workbook.of_nearestcolor(color);
    inv_workbook.of_setcustomcolor(free, color & 0xFF, color >> 8 & 0xFF, color >> 16);
    indexes.insert(color, free);
    return free;
}
