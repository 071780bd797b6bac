#pragma once

#include "system/recordlist.h"

class ChoiceBox;

// The parties: clients, suppliers, income and expense items.
class w_gysml_modify : public RecordList
{
public:
    w_gysml_modify();

protected:
    void showRecord(const Record &party) override;

private:
    ChoiceBox *m_kind;
};
