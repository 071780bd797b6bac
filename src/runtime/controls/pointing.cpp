#include "runtime/controls/pointing.h"

#include <QApplication>
#include <QClipboard>
#include <QLineEdit>
#include <QMouseEvent>

Pointing::Pointing(QLineEdit *box, Contents contents) : QObject(box), m_box(box), m_contents(contents)
{
    box->installEventFilter(this);
    if (box->focusProxy())
        box->focusProxy()->installEventFilter(this);
    connect(box, &QLineEdit::textChanged, this, &Pointing::forgetClicks);
}

void Pointing::begin(Contents contents)
{
    m_contents = contents;
    m_wasClicked = QGuiApplication::mouseButtons(); // A click on a cell brings the box there.
}

// The text "--" stands for nothing and is there to be typed over.
bool Pointing::isToBeReplaced() const
{
    return !m_box->isReadOnly() &&
           (m_box->text() == u"--" ||
            (!m_box->isModified() && (m_contents == Figure || (m_contents == Name && !m_wasClicked))));
}

bool Pointing::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::FocusOut)
        forgetClicks();
    if (watched != m_box)
        return false;
    if (event->type() == QEvent::ContextMenu && isToBeReplaced() && !m_box->hasSelectedText())
        m_box->selectAll(); // The menu may paste.
    const bool isPress = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
    if (!isPress && event->type() != QEvent::MouseButtonRelease)
        return false;
    const auto *mouse = static_cast<QMouseEvent *>(event);
    const QPoint place = mouse->globalPosition().toPoint();
    if (isPress) {
        m_pressed = place;
        if (event->type() == QEvent::MouseButtonDblClick)
            m_wasClicked = false; // Qt selects a single word, and the rest of a name would stay.
        return false;
    }
    if (mouse->button() == Qt::MiddleButton && isToBeReplaced()) {
        m_box->selectAll();
        if (QGuiApplication::clipboard()->text(QClipboard::Selection).isEmpty())
            return true;
        m_box->del(); // The middle button pastes, but not over a selection.
    }
    if (mouse->button() != Qt::LeftButton)
        return false;
    // A finger slips further than a mouse.
    const int reach =
        QApplication::startDragDistance() * (mouse->pointerType() == QPointingDevice::PointerType::Finger ? 3 : 1);
    const bool isDrag = (place - m_pressed).manhattanLength() >= reach;
    const bool selects = !isDrag && isToBeReplaced();
    if (selects)
        m_box->selectAll();
    m_wasClicked = true;
    return selects; // The box would copy the selection, and the middle button could no longer paste anything else.
}
