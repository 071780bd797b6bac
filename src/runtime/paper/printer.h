#pragma once

#include "runtime/paper/pages.h"

#include <memory>

class QPrinter;

// Copies, tray, both sides: what a person set in the system's own dialog. Null is the printer as it is.
using PrinterOptions = std::shared_ptr<QPrinter>;

// The printers that the system knows, and what this program remembers as its own defaults: the
// printer chosen last and the paper in it.
struct uo_printer {
    QStringList of_getprinterlist() const;
    QString of_getdefaultprinter() const; // empty, after a message, when there is none
    QString of_getdriver(const QString &printer) const;
    QString of_getport(const QString &printer) const; // where it stands
    void of_setdefaultprinter(const QString &printer) const;
    // The system's own dialog, starting with a printer; null when it was cancelled.
    PrinterOptions of_printerproperties(const QString &printer) const;

    // Makes a paper the default: one that is known by name, or without a name a size in centimetres.
    // False, after a message, when there can be no such paper.
    bool of_setdefaultform(const QString &form, Decimal width = {}, Decimal height = {}) const;
    QString of_getdefaultform() const; // its name, empty when it has none
};

// Papers with a name, and their size upright.
const QList<std::pair<QString, QSize>> &papers();
PageSetup defaultSetup(bool landscape = false);

// Something to print. It is laid out anew when another paper is chosen.
struct Printable {
    QString title;
    std::function<PageLayout(const PageSetup &)> layOut;
    bool landscape = false; // suits it better
};
Q_DECLARE_METATYPE(Printable)

// Sends pages to the default printer as one job. False, after a message, when that failed.
bool printPages(const Pages &pages, const QList<int> &which, const PrinterOptions &options = {});

bool writePdf(const Pages &pages, const QList<int> &which, const QString &file);

// While it lives there is one printer, and each job becomes a PDF file in a folder; without a folder
// there is no printer. For tests.
class PrintedFiles
{
public:
    explicit PrintedFiles(const QString &folder);
    ~PrintedFiles();
    PrintedFiles(const PrintedFiles &) = delete;
    PrintedFiles &operator=(const PrintedFiles &) = delete;

    QStringList printers() const;
    bool take(const Pages &pages, const QList<int> &which);
    QStringList files() const { return m_files; }

private:
    QString m_folder;
    QStringList m_files;
    PrintedFiles *m_outer;
};
