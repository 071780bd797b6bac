#include "runtime/paper/printer.h"

#include "runtime/controls/questions.h"
#include "runtime/data/files.h"
#include "runtime/data/settings.h"

#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLibrary>
#include <QMetaProperty>
#include <QPainter>
#include <QPdfWriter>
#include <QPrintDialog>
#include <QPrinterInfo>
#include <QPushButton>
#include <QTimer>

static PrintedFiles *printed = nullptr;
static const QString Hint = QStringLiteral("提示");

PrintedFiles::PrintedFiles(const QString &folder) : m_folder(folder), m_outer(printed)
{
    printed = this;
}

PrintedFiles::~PrintedFiles()
{
    printed = m_outer;
}

QStringList PrintedFiles::printers() const
{
    return m_folder.isEmpty() ? QStringList() : QStringList(QStringLiteral("文件"));
}

bool PrintedFiles::take(const Pages &pages, const QList<int> &which)
{
    const QString file = QStringLiteral("%1/%2.pdf").arg(m_folder).arg(m_files.size() + 1);
    if (!writePdf(pages, which, file))
        return false;
    m_files << file;
    return true;
}

// Qt doesn't listen to the answers of the print service, but the service's library, which Qt has loaded, remembers the
// last one. Returns its code in the Internet Printing Protocol if it was an error, or else 0.
static int serviceError()
{
    constexpr int FirstError = 0x400;
    const auto lastAnswer = reinterpret_cast<int (*)()>(QLibrary::resolve("cups", 2, "cupsLastError"));
    return lastAnswer && lastAnswer() >= FirstError ? lastAnswer() : 0;
}

// Shows a message and returns nothing if the printers can't be listed.
static std::optional<QStringList> listedPrinters()
{
    constexpr int NotFound = 0x406; // A running service says this if it has no printers.
    if (printed)
        return printed->printers();
    const QStringList all = QPrinterInfo::availablePrinterNames();
    if (!all.isEmpty() || serviceError() == 0 || serviceError() == NotFound)
        return all;
    tell(QStringLiteral("取得打印机列表时出错！ "), Hint);
    return {};
}

QStringList uo_printer::of_getprinterlist() const
{
    return listedPrinters().value_or(QStringList());
}

// Returns the printer that was chosen last while it is still there, or else the system's own. If there is none, it
// returns "" after one message, which is the caller's unless the listing has failed.
static QString defaultPrinter(void (*say)(const QString &, const QString &), const QString &ifNone)
{
    const std::optional<QStringList> all = listedPrinters();
    if (!all)
        return {};
    if (all->isEmpty())
        say(ifNone, Hint);
    if (const QString chosen = setting("print/printer"); all->contains(chosen))
        return chosen;
    const QString usual = QPrinterInfo::defaultPrinterName();
    return all->contains(usual) ? usual : all->value(0);
}

QString uo_printer::of_getdefaultprinter() const
{
    return defaultPrinter(warn, QStringLiteral("取得默认打印机时出错！ "));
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

static PrinterOptions plainPrinter(const QString &name)
{
    return PrinterOptions(new PrinterSetting{QPrinter(QPrinterInfo::printerInfo(name), QPrinter::HighResolution)});
}

// Returns the boxes of the print dialog by their names. The lists that the printer's driver adds have only numbers.
static QMap<QString, QWidget *> boxesOf(const QPrintDialog &dialog)
{
    QMap<QString, QWidget *> boxes;
    int number = 0;
    for (QWidget *box : dialog.findChildren<QWidget *>()) {
        const QString name = box->objectName();
        if (name.isEmpty() && qobject_cast<QComboBox *>(box))
            boxes[QString::number(++number)] = box;
        else if (!name.isEmpty() && !name.startsWith("qt_") && box->metaObject()->userProperty().isValid())
            boxes[name] = box;
    }
    return boxes;
}

// The dialog reads neither the tray nor the pages back from a printer, so its boxes are filled as they were left.
static void refill(QPrintDialog &dialog, const QVariantMap &values)
{
    const QMap<QString, QWidget *> boxes = boxesOf(dialog);
    for (const auto &[name, box] : boxes.asKeyValueRange()) {
        if (values.contains(name))
            box->metaObject()->userProperty().write(box, values[name]);
    }
    if (auto *properties = dialog.findChild<QDialog *>())
        properties->accept(); // Cancelling it later goes back to these values.
}

// The earlier options stay untouched, because the user may still cancel the window that opened the dialog.
PrinterOptions uo_printer::of_printerproperties(const QString &printer, const PrinterOptions &before) const
{
    const PrinterOptions options = plainPrinter(printer);
    QPrintDialog dialog(&options->printer, QApplication::activeWindow());
    dialog.setOptions(QPrintDialog::PrintCollateCopies | QPrintDialog::PrintShowPageSize); // the last brings the trays
    if (const auto *buttons = dialog.findChild<QDialogButtonBox *>())
        buttons->button(QDialogButtonBox::Ok)->setText(QStringLiteral("确定")); // nothing is printed from here
    if (before && before->printer.printerName() == printer) {
        dialog.accept(); // This makes it build its window of properties.
        QTimer::singleShot(0, &dialog, [&] { refill(dialog, before->boxes); }); // Showing it resets the pages.
    }
    if (dialog.exec() != QDialog::Accepted)
        return nullptr;
    const QMap<QString, QWidget *> boxes = boxesOf(dialog);
    for (const auto &[name, box] : boxes.asKeyValueRange())
        options->boxes[name] = box->metaObject()->userProperty().read(box);
    return options;
}

// Converts centimetres to hundredths of a millimetre.
static int hundredths(Decimal centimetres)
{
    return int((centimetres * 1000).orZero().rounded(0).units() / Decimal::One);
}

static QString sizeText(Decimal width, Decimal height)
{
    return width.text() + 'x' + height.text();
}

// Reads a text such as 21x9.3. The result is empty if the text is no size.
static QSize sizeFrom(const QString &text)
{
    return {hundredths(Decimal::parse(text.section('x', 0, 0))), hundredths(Decimal::parse(text.section('x', 1)))};
}

// Returns the message for a size that no printer takes, or "" for a valid size.
static QString sizeFault(Decimal width, Decimal height)
{
    const auto within = [](Decimal size, int least, int most) {
        return size >= Decimal(least) / 100 && size <= Decimal(most) / 100;
    };
    if (!within(width, 127, 4191))
        return QStringLiteral("自定义纸张的宽度尺寸不对，应在『1.27cm-41.91cm』之间！ ");
    if (!within(height, 127, 23119))
        return QStringLiteral("自定义纸张的高度尺寸不对，应在『1.27cm-231.19cm』之间！ ");
    return {};
}

static bool refuse(const QString &message)
{
    tell(message, Hint);
    return false;
}

static QJsonObject storedForms()
{
    return QJsonDocument::fromJson(setting("print/forms").toUtf8()).object();
}

static const QList<Paper> BuiltInPapers = {
    {"A4", {21000, 29700}, 9}, {"A5", {14800, 21000}, 11}, {"B5", {17600, 25000}, 13}};

int paperCode(const QSize &paper)
{
    const auto found = std::ranges::find(BuiltInPapers, paper, &Paper::size);
    return found == BuiltInPapers.end() ? 0 : found->code;
}

QList<Paper> papers()
{
    QList<Paper> all = BuiltInPapers;
    const QJsonObject forms = storedForms();
    for (const QString &name : forms.keys()) {
        const QSize size = sizeFrom(forms[name].toString());
        if (size.isEmpty())
            continue;
        all.removeIf([&](const Paper &paper) { return paper.name == name; });
        all << Paper{name, size};
    }
    return all;
}

// The result is empty if no paper has this name.
static QSize sizeOfForm(const QString &form)
{
    const QList<Paper> all = papers();
    const auto found = std::ranges::find(all, form, &Paper::name);
    return found == all.end() ? QSize() : found->size;
}

bool uo_printer::of_addform(const QString &form, Decimal width, Decimal height) const
{
    if (defaultPrinter(tell, QStringLiteral("未找到指定的打印机！ ")).isEmpty())
        return false;
    if (const QString fault = sizeFault(width, height); !fault.isEmpty())
        return refuse(fault);
    const QString failure = QStringLiteral("增加用户自定义纸张时出错！ ");
    if (form.isEmpty())
        return refuse(failure);
    const QString before = setting("print/forms");
    QJsonObject forms = storedForms();
    forms[form] = sizeText(width, height);
    if (setSetting("print/forms", QString::fromUtf8(QJsonDocument(forms).toJson(QJsonDocument::Compact))))
        return true;
    setSetting("print/forms", before); // An unwritten value would otherwise hold until the program ends.
    return refuse(failure);
}

bool uo_printer::of_setdefaultform(const QString &form, Decimal width, Decimal height) const
{
    if (const QString fault = sizeFault(width, height); form.isEmpty() && !fault.isEmpty())
        return refuse(fault);
    if (!form.isEmpty() && sizeOfForm(form).isEmpty())
        return refuse(QStringLiteral("配置打印机时出错，请手工将『%1』设为打印机上的默认纸张！ ").arg(form));
    setSetting("print/paper", form.isEmpty() ? sizeText(width, height) : form);
    return true;
}

QString uo_printer::of_getdefaultform() const
{
    const QString paper = setting("print/paper");
    return sizeOfForm(paper).isEmpty() ? QString() : paper;
}

static PageSetup setupOn(const QSize &paper, bool landscape)
{
    const int side = qMin(paper.width(), paper.height());
    const int margin = side < 12000 ? qMin(500, side / 10) : 1000;
    // A sheet that is wide already isn't turned unless a person says so.
    return {
        paper, landscape && paper.width() < paper.height(), {margin + margin / 5, margin, margin + margin / 5, margin}};
}

PageSetup defaultSetup(bool landscape)
{
    const QString paper = setting("print/paper");
    for (const QSize size : {sizeOfForm(paper), sizeFrom(paper)}) {
        if (!size.isEmpty())
            return setupOn(size, landscape);
    }
    return setupOn(PageSetup().paper, landscape);
}

// The result is empty if the job names no valid paper.
static QSize wishedPaper(const str_printparm &page)
{
    if (page.custom_paper) {
        const bool valid = sizeFault(page.paper_width, page.paper_height).isEmpty();
        return valid ? QSize(hundredths(page.paper_width), hundredths(page.paper_height)) : QSize();
    }
    const QPageSize::PageSizeId id = QPageSize::id(page.paper_size);
    return id == QPageSize::Custom ? QSize() : (QPageSize::size(id, QPageSize::Millimeter) * 100).toSize();
}

PageSetup Printable::wishedSetup() const
{
    const QSize paper = apply_page ? wishedPaper(*apply_page) : QSize();
    return paper.isEmpty() ? defaultSetup(landscape) : setupOn(paper, landscape);
}

PageSetup Printable::withMargins(PageSetup setup) const
{
    if (!apply_page)
        return setup;
    const QMargins margins(hundredths(apply_page->margin_left), hundredths(apply_page->margin_top),
                           hundredths(apply_page->margin_right), hundredths(apply_page->margin_bottom));
    if (!setup.size().shrunkBy(margins).isEmpty())
        setup.margins = margins;
    return setup;
}

static QPageSize pageSize(const PageSetup &setup)
{
    return QPageSize(QSizeF(setup.sheet()) / 100, QPageSize::Millimeter, {}, QPageSize::FuzzyMatch);
}

// The part of its sheet that a device can print on. Which way round it turns the sheet is unknown,
// so opposite edges count alike.
static QRectF reachOf(const QPagedPaintDevice &device)
{
    QPageLayout sheet = device.pageLayout();
    sheet.setUnits(QPageLayout::Millimeter);
    const QMarginsF edges = sheet.minimumMargins() * 100;
    QSizeF edge(qMax(edges.left(), edges.right()), qMax(edges.top(), edges.bottom()));
    if (sheet.orientation() == QPageLayout::Landscape)
        edge.transpose();
    return {QPointF(edge.width(), edge.height()), sheet.fullRect().size() * 100 - edge * 2};
}

// Moves a page, and shrinks it if need be, until nothing of it is out of reach.
static QTransform brought(const PageSetup &setup, const QRectF &reach)
{
    const QRectF ink(QPointF(setup.margins.left(), setup.margins.top()), setup.printable());
    const double scale = std::min({1.0, reach.width() / ink.width(), reach.height() / ink.height()});
    const double x = qMax(reach.left(), qMin(ink.left(), reach.right() - ink.width() * scale));
    const double y = qMax(reach.top(), qMin(ink.top(), reach.bottom() - ink.height() * scale));
    return QTransform().translate(x, y).scale(scale, scale).translate(-ink.left(), -ink.top());
}

static bool writePages(const Pages &pages, const QList<int> &which, QPagedPaintDevice &device)
{
    const PageSetup &setup = pages.layout().setup;
    device.setPageOrientation(setup.landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
    QPainter painter;
    if (!painter.begin(&device))
        return false;
    painter.scale(device.logicalDpiX() / 2540.0, device.logicalDpiY() / 2540.0);
    painter.setTransform(brought(setup, reachOf(device)), true);
    for (int i = 0; i < which.size(); ++i) {
        if (i > 0 && !device.newPage())
            return false;
        pages.paint(painter, which[i]);
    }
    return painter.end();
}

bool writePdf(const Pages &pages, const QList<int> &which, const QString &file)
{
    const auto fault = writeFile(file, [&](QIODevice &target) {
        QPdfWriter writer(&target);
        writer.setPageLayout({pageSize(pages.layout().setup), QPageLayout::Portrait, {}});
        return writePages(pages, which, writer);
    });
    return !fault;
}

// Drivers name limits that their printers don't have. Only a driverless printer means them, and its service drops what
// exceeds them.
static bool takesOwnSize(const QPrinterInfo &info, const QPageSize &paper)
{
    const QString model = info.makeAndModel();
    const bool isDriverless = model.contains("IPP Everywhere") || model.contains("driverless");
    const QSize size = paper.sizePoints(), least = info.minimumPhysicalPageSize().sizePoints();
    const QSize most = info.maximumPhysicalPageSize().sizePoints() + QSize(1, 1); // Qt has cut off the fractions.
    const bool isWithin = size == size.expandedTo(least).boundedTo(most);
    return info.supportsCustomPageSizes() && (isWithin || !isDriverless);
}

// Returns what a printer that can't take the paper prints on. This is its usual sheet, but many drivers know a roll of
// receipts only as sheets of a few lengths. Then it is the shortest of them that isn't shorter than the usual one,
// takes the page in about its full size and isn't over twice as long.
static QPageSize sheetInstead(const PageSetup &setup, QPrinter &printer)
{
    constexpr int WidestRoll = 90; // in millimetres
    const QPrinterInfo info(printer);
    const QPageSize usual = info.defaultPageSize();
    const auto height = [](const QPageSize &sheet) { return sheet.size(QPageSize::Millimeter).height(); };
    if (setup.landscape || usual.size(QPageSize::Millimeter).width() > WidestRoll)
        return usual;
    QList<QPageSize> sheets = info.supportedPageSizes();
    sheets.removeIf([&](const QPageSize &sheet) {
        return sheet.sizePoints().width() != usual.sizePoints().width() || height(sheet) < height(usual) ||
               height(sheet) * 100 > 2 * setup.paper.height();
    });
    std::ranges::sort(sheets, {}, height);
    printer.setPageOrientation(QPageLayout::Portrait); // The last job may have been a turned list.
    for (const QPageSize &sheet : std::as_const(sheets)) {
        printer.setPageSize(sheet);
        if (brought(setup, reachOf(printer)).m11() > 0.9) // The edges of a sheet may cost a little.
            return sheet;
    }
    return usual;
}

static void feed(QPrinter &printer, const PageSetup &setup)
{
    const QPageSize paper = pageSize(setup);
    const QPrinterInfo info(printer);
    const QList<QPageSize> known = info.supportedPageSizes();
    const auto isPaper = [&](const QPageSize &size) { return size.isEquivalentTo(paper); };
    const bool takes = takesOwnSize(info, paper) || known.isEmpty() || std::ranges::any_of(known, isPaper);
    printer.setFullPage(true);
    printer.setPageSize(takes ? paper : sheetInstead(setup, printer));
}

static bool send(const Pages &pages, const QList<int> &which, const QString &name, PrinterOptions options)
{
    if (!options || options->printer.printerName() != name)
        options = plainPrinter(name);
    QPrinter &printer = options->printer;
    feed(printer, pages.layout().setup);
    printer.setDocName(pages.layout().title);
    QApplication::setOverrideCursor(Qt::WaitCursor);
    const bool done = writePages(pages, which, printer) && serviceError() == 0;
    QApplication::restoreOverrideCursor();
    return done;
}

static QString printerForJob()
{
    return defaultPrinter(warn, QStringLiteral("没有找到打印机，请先在电脑上安装打印机。"));
}

bool hasPrinter()
{
    return !printerForJob().isEmpty();
}

bool printPages(const Pages &pages, const QList<int> &which, const PrinterOptions &options)
{
    const QString name = printerForJob();
    if (name.isEmpty())
        return false;
    if (printed ? printed->take(pages, which) : send(pages, which, name, options))
        return true;
    warn(QStringLiteral("打印失败！请检查打印机后再试。"), Hint);
    return false;
}
