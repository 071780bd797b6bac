#pragma once

#include "runtime/controls/window.h"

class w_about : public Window
{
    Q_OBJECT

public:
    w_about();
};
