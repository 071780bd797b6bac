#pragma once

#include <QBasicTimer>
#include <QPainterPath>
#include <QWidget>
#include <optional>

// A balloon is a small window with a text, whose tail points at a place on the screen.
class Balloon : public QWidget
{
public:
    enum Icon { NoIcon, Information, Warning, Error };
    struct Look {
        QString title = {};
        Icon icon = NoIcon; // The icon stands before the title, and only if there is one.
        QColor background = QColor(255, 255, 225), text = Qt::black;
        std::optional<QFont> font = {};
        int maxWidth = 0; // Lines are wrapped at this many pixels. With 0, they are not wrapped.
    };
    // A passing balloon hides at the next key or click, or after a few seconds.
    enum Stay { Passing, Lasting };

    explicit Balloon(QWidget *over);

    void point(const QPoint &target, const QString &text, const Look &look, Stay stay = Passing);

protected:
    void paintEvent(QPaintEvent *event) override;
    void timerEvent(QTimerEvent *event) override;
    void hideEvent(QHideEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QFont titleFont() const;
    int iconWidth() const;
    QSize titleSize() const;
    int textFlags() const;
    QRect body() const;
    QPainterPath outline() const;

    QString m_text;
    Look m_look;
    bool m_above = true; // The balloon stands above its target.
    int m_tailX = 0;
    QBasicTimer m_expiry;
};
