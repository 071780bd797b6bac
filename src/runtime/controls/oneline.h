#pragma once

#include <QString>

class QKeyEvent;
class QLineEdit;

// Drops the line breaks and tabs at the ends of a text, and makes one blank of each run of them inside. Other blanks
// stay, but one that forbids a break becomes a plain one. Signs that nobody can see are dropped. The two joiners stay,
// because other scripts and emoji need them.
QString oneLine(const QString &text);

// Makes a box pass pasted and dropped text through oneLine, or a name with an invisible sign would become a second
// name. It also keeps out letters that are pressed with Alt. The application calls this for every one-line box and
// cell.
void watchOneLineBox(QLineEdit *box);

// Alt is meant for a button or a menu, which may be missing. Qt would type the letter.
bool isLetterWithAlt(const QKeyEvent &key);
