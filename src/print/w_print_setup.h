#pragma once

#include "runtime/pages.h"

#include <QList>

// Which pages are printed, and how.
struct PageChoice {
    enum Pages { All, Current, Listed };
    Pages pages = All;
    QString list;            // such as 2-5,8
    bool pageByPage = false; // each page a job of its own, after a question
};

// The pages of a typed list that a document of so many pages has, in ascending order.
QList<int> pagesNamed(const QString &list, int count);

// Asks for printer, paper, orientation and pages. False when it was left without OK: then nothing
// has changed.
bool w_print_setup(PageSetup &setup, PageChoice &choice);
