#pragma once

class QApplication;

// One look for the whole program: font, colours, spacing, Chinese texts of the standard dialogs.
void applyStyle(QApplication &application);
