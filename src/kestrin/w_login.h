#pragma once

#include "runtime/controls/boxes.h"
#include "runtime/controls/window.h"

// An operator logs in once, for all account sets.
class w_login : public Window
{
    Q_OBJECT

public:
    w_login();

protected:
    bool open(const QString &parameter) override;

private:
    void login();

    ChoiceBox *m_name;
    EditBox *m_password;
};
