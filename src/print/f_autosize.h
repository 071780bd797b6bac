#pragma once

class QWidget;

// Gives the controls of a window the places and sizes that they had, in proportion, when the window
// was so wide and so high. For windows whose controls stand free of a layout.
void f_autosize(QWidget *window, int width, int height);
