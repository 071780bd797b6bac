#pragma once

#include "runtime/paper/pages.h"

#include <QPrinter>
#include <memory>
#include <optional>

// Holds what the user set in the system's print dialog, such as copies, tray and duplex.
struct PrinterSetting {
    QPrinter printer;
    QVariantMap boxes = {}; // The dialog's boxes showed these values.
};
using PrinterOptions = std::shared_ptr<PrinterSetting>; // Null means the printer's defaults.

// Lists the system's printers and keeps this program's own defaults, which are the last chosen printer and its
// paper.
struct uo_printer {
    QStringList of_getprinterlist() const; // Shows a message if the print service doesn't answer.
    QString of_getdefaultprinter() const;  // Shows a message and returns "" if there is no printer.
    QString of_getdriver(const QString &printer) const;
    QString of_getport(const QString &printer) const; // Returns the printer's location.
    void of_setdefaultprinter(const QString &printer) const;
    // Opens the system's print dialog with this printer selected and with the options that were set for it before.
    // Returns new options, or null if the user cancels.
    PrinterOptions of_printerproperties(const QString &printer, const PrinterOptions &before) const;

    // Stores a paper under a name, in place of any other of that name. The size is in centimetres. Shows a message
    // and returns false if there is no printer, the size is invalid or the settings can't be written.
    bool of_addform(const QString &form, Decimal width, Decimal height) const;
    // Sets the default paper by its name or, if the name is empty, by its size in centimetres. Shows a message
    // and returns false if the paper is invalid.
    bool of_setdefaultform(const QString &form, Decimal width = {}, Decimal height = {}) const;
    QString of_getdefaultform() const; // Returns the default paper's name, or "" for a custom size.
};

struct Paper {
    QString name;
    QSize size;   // This is the size in portrait orientation.
    int code = 0; // A workbook names a built-in paper by this number.
};

QList<Paper> papers();             // Returns the built-in papers and then those that of_addform has stored.
int paperCode(const QSize &paper); // Returns 0 unless this is the size of a built-in paper.
PageSetup defaultSetup(bool landscape = false);

// Names the paper and the margins that a print job asks for. All sizes are in centimetres.
struct str_printparm {
    bool custom_paper = false; // If it is set, the width and the height count instead of paper_size.
    int paper_size = 0;        // This is a Windows paper code. 0 or an unknown code means the default paper.
    Decimal paper_width = {};
    Decimal paper_height = {};
    Decimal margin_left = {};
    Decimal margin_top = {};
    Decimal margin_right = {};
    Decimal margin_bottom = {};
};

// Describes a print job. It is laid out again whenever the user chooses another paper.
struct Printable {
    QString title;
    std::function<PageLayout(const PageSetup &)> layOut;
    bool landscape = false; // The content fits better in landscape orientation.
    std::optional<str_printparm> apply_page = {};

    PageSetup wishedSetup() const; // Returns a set-up for the job's own paper, or else for the default paper.
    // Puts in the job's own margins, unless it has none or they would leave nothing of the paper.
    PageSetup withMargins(PageSetup setup) const;
};
Q_DECLARE_METATYPE(Printable)

bool hasPrinter(); // Shows a message if there is none.

// Sends pages to the default printer as one job. Shows a message and returns false if that fails.
bool printPages(const Pages &pages, const QList<int> &which, const PrinterOptions &options = {});

bool writePdf(const Pages &pages, const QList<int> &which, const QString &file);

// Replaces the printers in tests. While it exists there is one printer, which writes each job as a PDF file into
// the folder. With an empty folder name there is no printer at all.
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
