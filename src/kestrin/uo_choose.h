#pragma once

#include "kestrin/menus.h"

#include <QAbstractButton>
#include <QFrame>
#include <QIcon>

class QListWidget;
class QStackedWidget;

// A function of the desktop: a picture, a name, and a note that only explains.
class Tile : public QAbstractButton
{
    Q_OBJECT

public:
    explicit Tile(const MenuItem &item, QWidget *parent = nullptr);
    QSize sizeHint() const override;

protected:
    bool hitButton(const QPoint &point) const override;
    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QRect nameRect() const;
    QRect noteRect() const;

    MenuItem m_item;
    QIcon m_picture;
};

// The panel of the desktop: the road of the business on top, the groups on the left, and the
// functions of the current group as tiles.
class uo_choose : public QFrame
{
    Q_OBJECT

public:
    explicit uo_choose(const QList<MenuItem> &menu, QWidget *parent = nullptr);

private:
    QWidget *makeRoad();
    void makeTiles(const QList<MenuItem> &menu);
    void toTiles();

    QList<MenuItem> m_groupItems; // Each belongs to one row of m_groups.
    QListWidget *m_groups;
    QStackedWidget *m_tiles;
};
