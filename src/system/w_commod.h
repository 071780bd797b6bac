/*
 * Adds duplicate merging and its own write to the record list.
 */
#pragma once

#include "system/recordlist.h"

// The goods catalogue.
class w_commod : public RecordList
{
public:
    w_commod();

protected:
    void write() override;

private:
    void mergeDuplicates();
};
