#pragma once

#include <QBasicTimer>
#include <QObject>
#include <QPointer>
#include <QRect>
#include <QWidget>

class Balloon;

// This object gives controls a tip, which appears when the mouse has come to rest on one. A control has to relay its
// mouse moves. A tool is the area of a control with a text, and it ends with its control.
class uo_tooltip : public QObject
{
public:
    enum Style { PlainTip, BalloonTip };

    explicit uo_tooltip(Style ii_style) : m_style(ii_style) {}
    ~uo_tooltip() override;

    // Adds a tool that covers the control at its present size, and returns its id, or -1 for a null control. The text
    // is cut to 79 bytes. Where tools overlap, the newest is shown.
    int of_addtool(QWidget *control, const QString &text);
    void of_relaymsg(QWidget *control);

protected:
    void timerEvent(QTimerEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    struct Tool {
        QPointer<QWidget> control;
        QRect area;
        QString text;
    };

    void withdraw();

    const Style m_style;
    QList<Tool> m_tools; // The newest comes first.
    int m_nextId = 0;
    QPointer<QWidget> m_pointedAt;
    QBasicTimer m_rest;
    QPointer<Balloon> m_balloon;
};
