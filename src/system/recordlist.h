#pragma once

#include "frames/lists/listeditor.h"

// A catalogue whose records others refer to by name. They are entered and renamed in an editor of
// their own; the other cells can also be changed in the list.
struct RecordListFrame {
    ListFrame list;
    QString name;   // the column of the name
    QString editor; // the window that enters a record, or changes the one whose "id" it is given
    // The names of the buttons.
    QString enter, change, remove, find, print;
};

class RecordList : public ListEditor
{
public:
    explicit RecordList(const RecordListFrame &frame);

protected:
    virtual void showRecord(const Record &record) { reload(record.integer("id")); } // just entered or changed
    bool eventFilter(QObject *viewport, QEvent *event) override;

private:
    void edit(Record arguments);
    void change();
    void print();

    RecordListFrame m_frame;
};
