#pragma once

#include "runtime/controls/window.h"

class ChoiceBox;
class EditBox;

// Changes the password of an operator who knows the present one.
class w_password : public Window
{
    Q_OBJECT

public:
    w_password();

protected:
    bool open(const QString &parameter) override;

private:
    void change();

    ChoiceBox *m_name;
    EditBox *m_old, *m_new, *m_again;
};
