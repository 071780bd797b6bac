#pragma once

#include "runtime/controls/application.h"

// The application object.
class kestrin : public Application
{
    Q_OBJECT

public:
    kestrin(int &argc, char **argv);

    // Connects the database, makes the books ready and shows the login. Returns false after a message if that
    // fails, or if the books are missing and the user wants no empty ones.
    bool open();

protected:
    bool event(QEvent *event) override;

private:
    void askBeforeLogout(QSessionManager &session);

    bool m_loggingOut = false; // It stays true if the desktop calls the logout off, since Qt doesn't tell that.
};
