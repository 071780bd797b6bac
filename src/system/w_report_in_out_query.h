#pragma once

#include "frames/query.h"

// The money documents of one side, in or out.
class w_report_in_out_query : public QueryWindow
{
public:
    w_report_in_out_query();

    void reopen() override;
    void remove() override;

protected:
    bool mayQuery() override;
    void load(Rows &rows) override;

private:
    bool mayTouch() const;
};
