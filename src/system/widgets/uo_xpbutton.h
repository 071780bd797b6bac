#pragma once

#include "system/widgets/skin.h"
#include "system/widgets/uo_tooltip.h"

#include <QAbstractButton>
#include <QCoreApplication>
#include <optional>

// The window that places a uo_xpbutton says here how it looks.
struct ButtonLook {
    int ii_skin = 0; // The skins are listed in skin.cpp. A skin whose file is missing gives the flat look.
    QString skinFolder = QCoreApplication::applicationDirPath() + "/bmp";
    bool fifthCell = false;   // The idle button shows the skin's fifth cell, as a default button would.
    QColor il_backcolor = {}; // It fills the flat look and the skin's corners. The default is the palette's.
    QString is_picture = {};  // This ".ico" or ".bmp" file is shown beside the caption.
    int ii_picturesize = 16;
    bool ib_focusrect = false; // A dotted frame shows the focus. Skin 1 always has it.
    int ii_tipstyle = 0;       // 1 gives a plain tip, 2 a balloon, and any other value no tip.
    QString tipText = {};
};

// This push button paints itself from a skin, with a picture and a caption. It takes Enter as well as Space.
class uo_xpbutton : public QAbstractButton
{
    Q_OBJECT

public:
    explicit uo_xpbutton(const QString &caption, const ButtonLook &look = {}, QWidget *parent = nullptr);

    void of_setskin(const ButtonLook &look); // Only this function reads the skin and the picture from their files.
    void of_setdown(bool down);              // Latches the button, which only the toolbar skin shows.

    QSize sizeHint() const override;

protected:
    void mouseMoveEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    void setHot(bool hot);
    void relayToTip();

    std::optional<int> cell() const; // Returns nothing for the flat look.
    QColor captionColour() const;
    void of_drawskin(QPainter &painter) const;
    void drawPicture(QPainter &painter) const;
    void drawCaption(QPainter &painter) const;
    void of_drawfocusrect(QPainter &painter) const;

    ButtonLook m_look;
    Skin m_skin;
    QImage m_bitmap;
    QIcon m_picture;
    bool m_hot = false; // The mouse has moved over the button since the last click.
    bool m_latched = false;
    std::optional<uo_tooltip> m_tip; // The first mouse move after a change of look or size makes it.
};
