#pragma once

#include "runtime/controls/window.h"

class uo_choose;

// The function desktop: a sheet that keeps its panel in the middle.
class w_main_choose : public Window
{
    Q_OBJECT

public:
    w_main_choose();

protected:
    bool mayClose() override;
    void resizeEvent(QResizeEvent *event) override;

private:
    uo_choose *m_panel;
};
