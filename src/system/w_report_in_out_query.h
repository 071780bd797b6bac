#pragma once

#include "frames/reports/documentlist.h"

// The money documents of one side, in or out.
class w_report_in_out_query : public DocumentList
{
public:
    w_report_in_out_query();

protected:
    bool mayQuery() override;
    bool mayDo(Action action, const DocumentKind &kind) override;

private:
    const QStringList &kindsOfSide() const; // that the box names
};
