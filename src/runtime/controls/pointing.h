#pragma once

#include <QObject>
#include <QPoint>

class QLineEdit;

// Decides what a click into a box selects.
//
// Whoever clicks into a box and types means to replace what it holds, so the click selects the whole text. In a name
// the next click sets the cursor, as in a browser's address bar, and a double click selects the whole text again. In a
// figure every click selects it. Where something is half typed, and in free words such as a remark, a click only sets
// the cursor.
//
// Other places have a say in what a click does, too: a date box selects one field (datebox.cpp), a grid hands the click
// to a figure that lies below a long text (grid.cpp) and keeps its columns still for it (columnfitter.cpp), and the
// click that leaves a refused value does nothing else (typing.cpp).
class Pointing : public QObject
{
public:
    enum Contents { Words, Name, Figure };

    explicit Pointing(QLineEdit *box, Contents contents = Name);

    void begin(Contents contents); // Call this when the box turns to something else.
    void forgetClicks() { m_wasClicked = false; }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool isToBeReplaced() const;

    QLineEdit *m_box;
    Contents m_contents;
    bool m_wasClicked = false;
    QPoint m_pressed; // The mouse button went down here on the screen.
};
