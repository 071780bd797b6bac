/*
 * Declares an entry window for vouchers without goods; it keeps only a reference to the kind it is
 * given, so that kind must outlive the window.
 */
#pragma once

#include "frames/lists/form.h"

struct DocumentKind;

// Cash vouchers: money received (w_kestrin_income) or paid (w_kestrin_outlay) without goods.
class w_kestrin_income : public FormWindow
{
public:
    explicit w_kestrin_income(const DocumentKind &kind) : m_kind(kind) {}

protected:
    bool open(const QString &number) override;
    void save() override;

private:
    void offerNames();
    bool startNew();
    void load(const QString &number);
    void enter(const QString &column);
    QStringList doubts();
    bool store();
    void goOn();

    const DocumentKind &m_kind;
};
