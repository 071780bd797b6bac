#pragma once

#include <QFont>

// Returns the font for printing.
//
// The Chinese font uses one glyph for both the character 用 and the radical ⽤, so copying or searching text in a
// PDF would give the radical. This is the same font without such duplicate mappings.
QFont printedLetters(bool bold, bool italic = false);

// Returns the width of a text in multiples of the font size. It is fast enough to measure a long list before the
// first page is shown.
double textWidth(QStringView text, bool bold);
