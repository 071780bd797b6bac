/*
 * Keeps the default printer and paper in the settings, turns them into a page set-up and paints
 * pages onto a printer or into PDF files. A job goes from printPages to send, or to
 * PrintedFiles::take while such an object exists, and both paint through writePages. device keeps
 * one QPrinter, so what was set in its dialog reaches the next job. Set-ups measure paper in
 * hundredths of a millimetre, but a custom size is stored in centimetres.
 */
#include "runtime/printer.h"

#include "runtime/questions.h"
#include "runtime/settings.h"

#include <QApplication>
#include <QPainter>
#include <QPdfWriter>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>
#include <memory>
#include <numeric>

static PrintedFiles *printed = nullptr;
static const QString Hint = QStringLiteral("提示");

// The objects form a stack through m_outer, so they must be destroyed in the reverse order of
// their creation, or printed would point to one that is gone.
PrintedFiles::PrintedFiles(const QString &folder) : m_folder(folder), m_outer(printed)
{
    printed = this;
}

PrintedFiles::~PrintedFiles()
{
    printed = m_outer;
}

QStringList uo_printer::of_getprinterlist() const
{
    if (printed)
        return printed->m_folder.isEmpty() ? QStringList() : QStringList(QStringLiteral("文件"));
    return QPrinterInfo::availablePrinterNames();
}

static QString defaultPrinter()
{
    const QStringList all = uo_printer().of_getprinterlist();
    // A remembered name counts only while that printer is listed. Otherwise the system's default
    // is tried, then the first in the list, and an empty list gives an empty name.
    for (const QString &name : {setting("print/printer"), QPrinterInfo::defaultPrinterName()}) {
        if (all.contains(name))
            return name;
    }
    return all.value(0);
}

QString uo_printer::of_getdefaultprinter() const
{
    const QString name = defaultPrinter();
    if (name.isEmpty())
        warn(QStringLiteral("取得默认打印机时出错！ "), Hint);
    return name;
}

QString uo_printer::of_getdriver(const QString &printer) const
{
    return QPrinterInfo::printerInfo(printer).makeAndModel();
}

QString uo_printer::of_getport(const QString &printer) const
{
    return QPrinterInfo::printerInfo(printer).location();
}

void uo_printer::of_setdefaultprinter(const QString &printer) const
{
    setSetting("print/printer", printer);
}

// Keeps what was set in the printer's dialog. It has to go before the application does.
static QPrinter &device(const QString &name)
{
    static std::unique_ptr<QPrinter> printer;
    if (!printer)
        qAddPostRoutine([] { printer.reset(); });
    // Another name replaces the QPrinter, and what was set in the old one's dialog is lost.
    if (!printer || printer->printerName() != name)
        printer = std::make_unique<QPrinter>(QPrinterInfo::printerInfo(name), QPrinter::HighResolution);
    return *printer;
}

QString uo_printer::of_printerproperties(const QString &name) const
{
    if (printed || name.isEmpty())
        return name;
    QPrinter &printer = device(name);
    QPrintDialog dialog(&printer, QApplication::activeWindow());
    dialog.setOptions({});
    dialog.exec();
    return printer.printerName();
}

const QList<std::pair<QString, QSize>> &papers()
{
    static const QList<std::pair<QString, QSize>> known = {
        {"A4", {21000, 29700}}, {"A5", {14800, 21000}}, {"B5", {17600, 25000}}};
    return known;
}

bool uo_printer::of_setdefaultform(const QString &form, Decimal width, Decimal height) const
{
    const auto within = [](Decimal size, int least, int most) {
        return size >= Decimal(least) / 100 && size <= Decimal(most) / 100;
    };
    if (form.isEmpty() && !within(width, 127, 4191)) {
        tell(QStringLiteral("自定义纸张的宽度尺寸不对，应在『1.27cm-41.91cm』之间！ "), Hint);
        return false;
    }
    if (form.isEmpty() && !within(height, 127, 23119)) {
        tell(QStringLiteral("自定义纸张的高度尺寸不对，应在『1.27cm-231.19cm』之间！ "), Hint);
        return false;
    }
    // One setting holds either a name or a custom size. The 'x' tells them apart, so a paper's
    // name must not contain a small x.
    setSetting("print/paper", form.isEmpty() ? width.text() + 'x' + height.text() : form);
    return true;
}

QString uo_printer::of_getdefaultform() const
{
    const QString paper = setting("print/paper");
    return paper.contains('x') ? QString() : paper;
}

PageSetup defaultSetup(bool landscape)
{
    PageSetup setup;
    const QString paper = setting("print/paper");
    for (const auto &[name, size] : papers()) {
        if (name == paper)
            setup.paper = size;
    }
    // Centimetres times 1000 are hundredths of a millimetre, so 21 becomes 21000. Unless both
    // parts are positive, the paper found by name or PageSetup's initial one stays.
    const Decimal width = Decimal::parse(paper.section('x', 0, 0)) * 1000;
    const Decimal height = Decimal::parse(paper.section('x', 1, 1)) * 1000;
    if (width > 0 && height > 0)
        setup.paper = {int(width.units() / Decimal::One), int(height.units() / Decimal::One)};
    // A sheet that is wide already isn't turned unless a person says so.
    setup.landscape = landscape && setup.paper.width() < setup.paper.height();
    const int side = qMin(setup.paper.width(), setup.paper.height());
    // A sheet with a side under 12 cm gets narrower margins. A4 has 1000 at top and bottom and
    // 1200 at the sides, while a shorter side of 4000 gives 400 and 480.
    const int margin = side < 12000 ? qMin(500, side / 10) : 1000;
    setup.margins = {margin + margin / 5, margin, margin + margin / 5, margin};
    return setup;
}

bool writePages(const Pages &pages, const QList<int> &which, QPagedPaintDevice &device)
{
    const PageSetup &setup = pages.layout().setup;
    const QPageSize size(QSizeF(setup.paper) / 100, QPageSize::Millimeter, {}, QPageSize::FuzzyMatch);
    // The layout is set before the painter begins, because the first page is opened with it.
    device.setPageLayout({size, setup.landscape ? QPageLayout::Landscape : QPageLayout::Portrait, {}});
    QPainter painter;
    if (!painter.begin(&device))
        return false;
    for (int i = 0; i < which.size(); ++i) {
        if (i > 0 && !device.newPage())
            return false;
        painter.save();
        // An inch has 2540 hundredths of a millimetre, so pages are painted in that unit at any
        // resolution. Without save and restore the scale would multiply with each page.
        painter.scale(device.logicalDpiX() / 2540.0, device.logicalDpiY() / 2540.0);
        pages.paint(painter, which[i]);
        painter.restore();
    }
    return painter.end();
}

static bool send(const Pages &pages, const QList<int> &which, QPrinter &printer)
{
    printer.setFullPage(true);
    printer.setDocName(pages.layout().title);
    QApplication::setOverrideCursor(Qt::WaitCursor);
    const bool done = writePages(pages, which, printer) && printer.printerState() != QPrinter::Error;
    QApplication::restoreOverrideCursor();
    // The QPrinter outlives the job, so a count of 3 from the dialog would otherwise apply to the
    // next job too.
    printer.setCopyCount(1);
    return done;
}

bool PrintedFiles::take(const Pages &pages, const QList<int> &which)
{
    // A job that fails adds no name, so the next one gets the same number and file.
    const QString file = QStringLiteral("%1/%2.pdf").arg(m_folder).arg(m_files.size() + 1);
    QPdfWriter writer(file);
    const bool done = writePages(pages, which, writer);
    if (done)
        m_files << file;
    return done;
}

bool printPages(const Pages &pages, const QList<int> &which)
{
    const QString name = defaultPrinter();
    if (name.isEmpty()) {
        warn(QStringLiteral("没有找到打印机，请先在电脑上安装打印机。"), Hint);
        return false;
    }
    if (printed ? printed->take(pages, which) : send(pages, which, device(name)))
        return true;
    warn(QStringLiteral("打印失败！请检查打印机后再试。"), Hint);
    return false;
}

bool printPages(const Pages &pages)
{
    QList<int> all(pages.count());
    std::iota(all.begin(), all.end(), 1);
    return printPages(pages, all);
}
