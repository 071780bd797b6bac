#pragma once

#include "runtime/controls/window.h"

class EditBox;

// The details of the current account set: company name and logo.
class w_cac_set_dw : public Window
{
    Q_OBJECT

public:
    w_cac_set_dw();

protected:
    bool open(const QString &parameter) override;
    bool mayClose() override;

private:
    bool hasChanges() const;
    bool save();
    void chooseLogo();
    void showLogo();

    EditBox *m_company;
    EditBox *m_logo;
    QLabel *m_picture;
    QString m_storedCompany, m_storedLogo;
};
