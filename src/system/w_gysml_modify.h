#pragma once

#include "system/recordlist.h"

// The parties: clients, suppliers, income and expense items.
class w_gysml_modify : public RecordList
{
public:
    w_gysml_modify();
};
