#pragma once

#include <QFont>

// Letters for paper.
//
// The Chinese font draws 用 and the radical ⽤ with one and the same shape, and whoever copies or
// searches text in a PDF then gets the radical. These fonts are the same ones without such doubles.
QFont printedLetters(bool bold, bool italic = false);

// The width of a text in sizes of its letters. Quick enough to measure a long list before its first
// page shows.
double textWidth(QStringView text, bool bold);
