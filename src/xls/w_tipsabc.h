#pragma once

#include "runtime/controls/window.h"

// The waiting text of a long step. Its opener closes it.
class w_tipsabc : public Window
{
public:
    w_tipsabc();

protected:
    bool open(const QString &text) override;
    bool event(QEvent *event) override;

private:
    QLabel *m_text;
};
