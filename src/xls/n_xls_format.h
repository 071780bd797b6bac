#pragma once

#include <QSharedData>
#include <QString>

// A palette index from 8 to 63, given as a number or as a name such as "navy".
// Numbers below 8 mean the first eight colours; anything else unknown is no colour.
struct n_xls_color {
    static constexpr int unset = 32767;

    n_xls_color(int index);
    n_xls_color(const QString &name) : index(of_getcolor(name)) {}
    n_xls_color(const char *name) : n_xls_color(QString::fromLatin1(name)) {}

    static qint16 of_getcolor(const QString &name);

    qint16 index;
};

// Counts the cells that share a format. The count is no part of the look: it is neither copied nor compared.
struct SharedLook : QSharedData {
    SharedLook() = default;
    SharedLook(const SharedLook &) = default;
    SharedLook &operator=(const SharedLook &) { return *this; }
    bool operator==(const SharedLook &) const { return true; }
};

// How a cell looks.
struct n_xls_format : SharedLook {
    // What a new cell starts with. Cells share a format until one of them changes it.
    static const QSharedDataPointer<n_xls_format> &standard();

    QString is_fontname = QStringLiteral("宋体");
    qint16 ii_size = 10;    // points
    qint16 ii_weight = 400; // 700 is bold
    qint16 ii_color = n_xls_color::unset;
    qint16 ii_italic = 0;
    qint16 ii_underline = 0; // 1 single
    qint16 ii_strikeout = 0;
    qint16 ii_outline = 0;
    qint16 ii_shadow = 0;
    qint16 ii_script = 0; // 1 superscript, 2 subscript
    qint16 ii_family = 0;
    qint16 ii_charset = 0;

    QString is_numformat;    // empty, "?" and "!" mean General
    qint16 ii_numformat = 0; // a built-in number format, which goes before the text

    qint16 ii_locked = 1;
    qint16 ii_hidden = 0; // hides the formula

    qint16 ii_halign = 0; // general, left, centre, right, fill, justify, across the selection, distributed
    qint16 ii_valign = 2; // top, centre, bottom, justify, distributed
    qint16 ii_wrap = 0;
    qint16 ii_justlast = 0;
    qint16 ii_rotation = 0; // 1 stacked, 2 a quarter turn up, 3 a quarter turn down

    qint16 ii_pattern = 0; // 1 solid, up to 18
    qint16 ii_fgcolor = 64;
    qint16 ii_bgcolor = 65;

    // Lines: 0 none, 1 thin, 2 medium, 3 dashed, 4 dotted, 5 thick, 6 double and so on
    qint16 ii_left = 0;
    qint16 ii_right = 0;
    qint16 ii_top = 0;
    qint16 ii_bottom = 0;
    qint16 ii_leftcolor = n_xls_color::unset;
    qint16 ii_rightcolor = n_xls_color::unset;
    qint16 ii_topcolor = n_xls_color::unset;
    qint16 ii_bottomcolor = n_xls_color::unset;

    qint16 ii_keyflag = 0; // 1 keeps the format apart from others that look the same

    bool operator==(const n_xls_format &) const = default;
    void of_copy(const n_xls_format &source) { *this = source; }
    void of_setkeyflag() { ii_keyflag = 1; }

    void of_setfontname(const QString &name) { is_fontname = name; }
    void of_setsize(int points) { ii_size = points; }
    void of_setbold(bool on) { ii_weight = on ? 700 : 400; }
    void of_setitalic(bool on) { ii_italic = on; }
    void of_setunderline(int style) { ii_underline = style; }
    void of_setstrikeout(bool on) { ii_strikeout = on; }
    void of_setoutline(bool on) { ii_outline = on; }
    bool of_setscript(int script); // false outside 0 to 2
    void of_setcolor(n_xls_color color) { ii_color = color.index; }

    void of_setnumformat(int index) { ii_numformat = index; }
    void of_setnumformat(const QString &text);

    void of_setlocked(bool on) { ii_locked = on; }
    void of_sethidden(bool on) { ii_hidden = on; }

    bool of_setalign(const QString &word); // "left", "vcenter" and so on; false for any other word
    void of_sethalign(int align) { ii_halign = align; }
    void of_setvalign(int align) { ii_valign = align; }
    void of_setmerge() { ii_halign = 6; }
    void of_setwrap(bool on) { ii_wrap = on; }
    void of_setjustlast() { ii_justlast = 1; }
    bool of_setrotation(int rotation); // false outside 0 to 180 and 255; only 1 to 3 turn the text

    bool of_setpattern(int pattern); // false outside 0 to 18
    void of_setfgcolor(n_xls_color color) { ii_fgcolor = color.index; }
    void of_setbgcolor(n_xls_color color) { ii_bgcolor = color.index; }

    void of_setborder(int line) { ii_left = ii_right = ii_top = ii_bottom = line; }
    void of_setleft(int line) { ii_left = line; }
    void of_setright(int line) { ii_right = line; }
    void of_settop(int line) { ii_top = line; }
    void of_setbottom(int line) { ii_bottom = line; }
    void of_setbordercolor(n_xls_color color);
    void of_setleftcolor(n_xls_color color) { ii_leftcolor = color.index; }
    void of_setrightcolor(n_xls_color color) { ii_rightcolor = color.index; }
    void of_settopcolor(n_xls_color color) { ii_topcolor = color.index; }
    void of_setbottomcolor(n_xls_color color) { ii_bottomcolor = color.index; }

    // The finished records. The indexes are those of the workbook's fonts and number formats.
    enum Kind { Cell, Style };
    QByteArray of_getfont() const;
    QByteArray of_getxf(Kind kind, quint16 font, quint16 numberFormat) const;
};
