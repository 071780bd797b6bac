#pragma once

#include "runtime/controls/window.h"

// Empties the current account set, so that its books can start again.
class w_system : public Window
{
public:
    w_system();

private:
    void initialise();
};
