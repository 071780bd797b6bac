#pragma once

#include "runtime/controls/application.h"

// The application object.
class kestrin : public Application
{
    Q_OBJECT

public:
    kestrin(int &argc, char **argv);

    // Connects the database, makes the books ready and shows the login. False, after a message,
    // when that fails.
    bool open();
};
