#pragma once

#include "runtime/controls/window.h"

// This small clock stays on top of all other windows. No menu item opens it.
class w_timer : public Window
{
public:
    w_timer();

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    QLabel *m_time = named("st_1", caption({}));
};
