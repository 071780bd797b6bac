#pragma once

#include <QString>

class QLineEdit;

// Drops the line breaks and tabs at the ends of a text, and makes one blank of each run of them inside. Blanks stay.
QString oneLine(const QString &text);

// Gives a box what all one-line boxes and cells have in common. The application calls this for each of them.
//
// Pasted or dropped text goes through oneLine, or a name with an invisible line end would become a second name.
// A click selects "--", which stands for nothing and is there to be typed over.
void watchOneLineBox(QLineEdit *box);
