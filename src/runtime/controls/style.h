#pragma once

class QApplication;

// Sets the font, colours and spacing of the whole program, and loads the Chinese texts of Qt's standard dialogs.
void applyStyle(QApplication &application);
