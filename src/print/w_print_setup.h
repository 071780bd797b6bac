#pragma once

#include "runtime/paper/printer.h"

// Which pages are printed, and how.
struct PageChoice {
    enum Scope { All, Current, Listed };
    enum Parity { Every, Even, Odd };
    Scope scope = All;
    QString list = {};       // such as 2-5,8
    bool pageByPage = false; // each page a job of its own, after a question
    PrinterOptions options = {};
    Parity parity = Every; // Only page-by-page printing obeys this and passes.
    int passes = 1;

    QList<int> among(const QList<int> &pages, int current) const; // each once, in their own order
};

// Asks for printer, paper, orientation and pages. False when it was left without OK: then nothing
// has changed.
bool w_print_setup(PageSetup &setup, PageChoice &choice);
