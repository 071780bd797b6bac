#pragma once

#include <QString>

class QLineEdit;

// Drops the line breaks and tabs at the ends of a text, and makes one blank of each run of them inside. Blanks stay.
QString oneLine(const QString &text);

// Makes a box pass pasted and dropped text through oneLine, or a name with an invisible line end would become a second
// name. It also keeps out letters that are pressed with Alt. The application calls this for every one-line box and
// cell.
void watchOneLineBox(QLineEdit *box);
