/*
 * Collects sheets, formats, texts and colours and writes them as one workbook stream when
 * of_close() is called. The worksheets hold a reference to the workbook and call back into it for
 * format indexes, shared texts, notes of lost content and drawings. So of_storeworkbook() closes
 * the sheets first, then writes the common records with what they brought, and at last fills in
 * where each sheet begins. A workbook goes through of_openfile() and of_close() once; ib_stored
 * bars a second round.
 */
#include "n_xls_workbook.h"

#include "biff.h"
#include "compoundfile.h"
#include "runtime/data/files.h"

#include <QRegularExpression>

using namespace biff;

static constexpr int longestName = 31;
static constexpr qsizetype longestText = 32767;

static const QString hint = QStringLiteral("提示");

n_xls_workbook::n_xls_workbook(Message message) : message(std::move(message))
{
    of_setdefaultpalette();
    urlFormat.of_setcolor(QStringLiteral("blue"));
    urlFormat.of_setunderline(1);
    // The link format takes its place in the table here, before any cell can fill it.
    of_registerformat(urlFormat);
}

n_xls_workbook::~n_xls_workbook() = default;

// The fixed result lets a method report a failure and return it in one statement.
bool n_xls_workbook::refuse(const QString &text, const QString &title) const
{
    message(text, title);
    return false;
}

void n_xls_workbook::noteLoss(const QString &text)
{
    if (!losses.contains(text))
        losses.append(text);
}

// Nothing is written yet: the path is kept for of_close(). The palette starts afresh, so custom
// colours must be set after this call.
bool n_xls_workbook::of_openfile(const QString &path)
{
    if (path.isEmpty())
        return refuse(QStringLiteral("必须指定文件名称!"), hint);
    if (!file.isEmpty())
        return refuse(QStringLiteral("当前文件还没有被保存!"), hint);
    // of_close() sets this even when storing fails, because the sheets may have given up their
    // cells by then.
    if (ib_stored)
        return refuse(QStringLiteral("工作簿已经保存过了!"), hint);
    if (!canWriteFile(path))
        return refuse(QStringLiteral("可能其它程序正在打开该文件!\r\n打开文件失败!"), hint);
    file = path;
    of_setdefaultpalette();
    return true;
}

n_xls_worksheet *n_xls_workbook::of_addworksheet(const QString &name)
{
    static const QRegularExpression forbidden(QStringLiteral("[:*?/\\\\]"));
    // The place in the list serves as the sheet's number from 0, while default names count from 1:
    // the third sheet is "Sheet3".
    const int index = int(worksheets.size());
    const QString given = name.trimmed().isEmpty() ? QStringLiteral("Sheet%1").arg(index + 1) : name;
    const bool known = std::any_of(worksheets.begin(), worksheets.end(),
                                   [&](const auto &sheet) { return sheet->of_get_name() == given; });

    QString fault;
    if (name.size() > longestName)
        fault = QStringLiteral("Length of Worksheet name must be less then 31 symbols");
    else if (name.contains(forbidden))
        fault = QStringLiteral("Invalid worksheet name");
    else if (known)
        fault = QStringLiteral("Duplicate worksheet name");
    if (!fault.isEmpty()) {
        refuse(fault);
        return nullptr;
    }
    // The list holds pointers to the sheets, so the returned one stays valid when more sheets are
    // added.
    return worksheets.emplace_back(std::make_unique<n_xls_worksheet>(*this, given, index)).get();
}

quint16 n_xls_workbook::of_registerformat(const n_xls_format &format)
{
    // When the table is full, the cell keeps its content and gets the standard look, and the user
    // is told at the end.
    if (const std::optional<quint16> xf = formats.of_addformat(format))
        return *xf;
    noteLoss(QStringLiteral("不同的单元格格式太多，有的单元格只保存了内容，没有保存格式!"));
    return n_xls_formats::standardXf;
}

quint16 n_xls_workbook::of_findformat(const n_xls_format &format) const
{
    const std::optional<quint16> xf = formats.of_findxf(format);
    // Index 15 becomes position 1, index 16 position 2.
    return xf ? *xf - n_xls_formats::standardXf + 1 : 65535;
}

quint16 n_xls_workbook::of_getxfindex(const n_xls_format &format) const
{
    return formats.of_findxf(format).value_or(n_xls_formats::standardXf);
}

quint32 n_xls_workbook::of_addsharedstring(const QString &text)
{
    if (text.size() <= longestText)
        return sharedStrings.of_addstring(text);
    noteLoss(QStringLiteral("有的文字超过32767个字符，只保存了前面的部分!"));
    return sharedStrings.of_addstring(wholeCharacters(text, longestText).toString());
}

// Storing

bool n_xls_workbook::of_close()
{
    // A workbook that was not opened, or is closed already, has nothing to store, and that counts
    // as success.
    if (file.isEmpty())
        return true;
    // The path is taken away before anything can fail, so a second call ends at the check above.
    const QString path = std::exchange(file, {});
    ib_stored = true;

    // One place outside the limits in one sheet is enough to refuse the whole file, and this is
    // found out before the target is touched.
    for (const auto &sheet : worksheets) {
        if (!sheet->of_fits())
            return refuse(QStringLiteral("工作表最多只能有65536行、256列，文件没有保存!"), hint);
    }
    const auto write = [this](QIODevice &target) {
        return writeCompoundFile(target, QStringLiteral("Workbook"), of_storeworkbook());
    };
    if (const auto fault = writeFile(path, write))
        return refuse(QStringLiteral("写入文件失败!\r\n") + *fault, hint);
    // Storing the sheets can itself add losses, so they are told after the writing.
    if (!losses.isEmpty())
        message(losses.join(QStringLiteral("\r\n")), hint);
    return true;
}

// Lists a sheet. The result is the place where its position is to be filled in.
static qsizetype of_storeboundsheet(QByteArray &stream, QStringView name)
{
    // The position is the first field of the record, behind two bytes of type and two of length.
    const qsizetype place = stream.size() + 4;
    addRecord(stream, Record::Sheet, u32(0), u16(0), u8(name.size()), u8(1), name);
    return place;
}

// The sheets follow the workbook's own records, with nothing between them.
static void of_calcsheetoffsets(QByteArray &stream, const QList<qsizetype> &places, const QList<QByteArray> &sheets)
{
    // The stream must be complete here, since its size is where the first sheet begins. With 5000
    // bytes and sheets of 300 and 700 bytes the positions are 5000 and 5300. The zeros are
    // overwritten in place, so no size changes.
    qsizetype position = stream.size();
    for (qsizetype i = 0; i < sheets.size(); ++i) {
        qToLittleEndian(u32(position), stream.data() + places[i]);
        position += sheets[i].size();
    }
}

// The parts of the workbook stream: what concerns all sheets, then each sheet.
QList<QByteArray> n_xls_workbook::of_storeworkbook()
{
    // A workbook needs at least one sheet.
    if (worksheets.empty())
        of_addworksheet();
    // of_activate() selects its sheet itself; the first sheet is active without that call and is
    // selected here. It must happen before the sheets are closed, because their window records
    // hold the selection.
    if (ii_activesheet == 0)
        worksheets.front()->of_select();

    // The sheets come first, because their cells bring the texts and formats.
    QList<QByteArray> sheets;
    for (const auto &sheet : worksheets)
        sheets.append(sheet->of_close());

    QByteArray stream;
    addBegin(stream, Part::Workbook);
    addRecord(stream, Record::CodePage, u16(1200)); // UTF-16
    of_storewindow1(stream);
    addRecord(stream, Record::DateMode, u16(0)); // dates begin with 1900
    formats.of_storeallfonts(stream);
    formats.of_storeallnumformats(stream);
    formats.of_storeallxfs(stream);
    addRecord(stream, Record::Style, u16(0x8000), u8(0), u8(0xFF)); // "Normal"
    of_storepalette(stream);
    // The table is told at which byte of the stream it begins, so nothing may be inserted before
    // it later on.
    stream += sharedStrings.of_getsst(u32(stream.size()));
    stream += sharedStrings.of_getextsst();
    QList<qsizetype> places;
    for (const auto &sheet : worksheets)
        places.append(of_storeboundsheet(stream, sheet->of_get_name()));
    of_storeexterns(stream);
    of_storenames(stream);
    drawings.store(stream);
    addEnd(stream);

    of_calcsheetoffsets(stream, places, sheets);
    return QList<QByteArray>{stream} + sheets;
}

void n_xls_workbook::of_storewindow1(QByteArray &stream) const
{
    const quint16 width = 9660, height = 5490, bars = 0x0038, tabs = 600;
    const auto selected = std::ranges::count_if(worksheets, &n_xls_worksheet::of_is_selected);
    addRecord(stream, Record::WorkbookWindow, u32(0), width, height, bars, u16(ii_activesheet), u16(ii_firstsheet),
              u16(selected), tabs);
}

void n_xls_workbook::of_storepalette(QByteArray &stream) const
{
    QByteArray colors;
    for (quint32 color : palette)
        pack(colors, color);
    addRecord(stream, Record::Palette, u16(palette.size()), colors);
}

// References to the workbook's own sheets, the last one first
void n_xls_workbook::of_storeexterns(QByteArray &stream) const
{
    const quint16 count = u16(worksheets.size());
    addRecord(stream, Record::OwnSheets, count, u16(0x0401));
    QByteArray references;
    // With three sheets, reference 0 means sheet 2 and reference 2 means sheet 0. addName()
    // reckons with this order, so the two must change together.
    for (int sheet = count - 1; sheet >= 0; --sheet)
        pack(references, u16(0), u16(sheet), u16(sheet));
    addRecord(stream, Record::SheetReferences, count, references);
}

QByteArray n_xls_workbook::of_storeexterncount(quint16 count)
{
    return record(Record::ReferenceCount, count);
}

// A built-in name of one sheet, which stands for one area or for two together.
static void addName(QByteArray &stream, quint8 name, int sheet, int sheetCount, const QList<n_xls_area> &areas)
{
    const quint8 areaToken = 0x3B, unionToken = 0x10, groupToken = 0x29;
    QByteArray formula;
    for (const n_xls_area &area : areas)
        pack(formula, areaToken, u16(sheetCount - 1 - sheet), area.firstrow, area.lastrow, area.firstcol, area.lastcol);
    // Two areas are followed by the token that unites them, and the whole is put behind a token
    // that gives its length: 11 + 11 + 1 = 23 bytes. A single area needs neither.
    if (areas.size() > 1) {
        pack(formula, unionToken);
        const QByteArray group = std::exchange(formula, {});
        pack(formula, groupToken, u16(group.size()), group);
    }
    const quint16 builtIn = 0x0020;
    // The name is one byte of code, hence the length 1. The sheet it belongs to is counted from 1
    // in this record, unlike the references in the formula.
    addRecord(stream, Record::Name, builtIn, u8(0), u8(1), u16(formula.size()), u16(sheet), u16(sheet + 1), u32(0),
              u8(0), name, formula);
}

void n_xls_workbook::of_storenames(QByteArray &stream) const
{
    const quint8 printArea = 6, printTitles = 7;
    const int count = int(worksheets.size());
    for (int i = 0; i < count; ++i) {
        if (const auto &area = worksheets[i]->of_get_print_area())
            addName(stream, printArea, i, count, {*area});
    }
    for (int i = 0; i < count; ++i) {
        const QList<n_xls_area> titles = worksheets[i]->of_get_print_titles();
        if (!titles.isEmpty())
            addName(stream, printTitles, i, count, titles);
    }
}

// Colours

void n_xls_workbook::of_setdefaultpalette()
{
    // The first entry has index 8, so 0x0000FF in third place is red with index 10. Some colours
    // are there twice.
    palette = {
        0x000000, 0xFFFFFF, 0x0000FF, 0x00FF00, 0xFF0000, 0x00FFFF, 0xFF00FF, 0xFFFF00, //
        0x000080, 0x008000, 0x800000, 0x008080, 0x800080, 0x808000, 0xC0C0C0, 0x808080, //
        0xFF9999, 0x663399, 0xCCFFFF, 0xFFFFCC, 0x660066, 0x8080FF, 0xCC6600, 0xFFCCCC, //
        0x800000, 0xFF00FF, 0x00FFFF, 0xFFFF00, 0x800080, 0x000080, 0x808000, 0xFF0000, //
        0xFFCC00, 0xFFFFCC, 0xCCFFCC, 0x99FFFF, 0xFFCC99, 0xCC99FF, 0xFF99CC, 0x99CCFF, //
        0xFF6633, 0xCCCC33, 0x00CC99, 0x00CCFF, 0x0099FF, 0x0066FF, 0x996666, 0x969696, //
        0x663300, 0x669933, 0x003300, 0x003333, 0x003399, 0x663399, 0x993333, 0x333333, //
    };
}

// Both checks come before the change, so a refused call leaves the palette as it was. Red 255,
// green 128 and blue 0 are kept as 0x0080FF.
bool n_xls_workbook::of_setcustomcolor(int index, int red, int green, int blue)
{
    const auto outside = [](int component) { return component < 0 || component > 255; };
    if (index < firstColor || index > lastColor)
        return refuse(QStringLiteral("Color index outside range: 8 <= index <= 63"));
    if (outside(red) || outside(green) || outside(blue))
        return refuse(QStringLiteral("Color component outside range: 0 <= color <= 255"));
    palette[index - firstColor] = red | green << 8 | blue << 16;
    return true;
}

// Compares by the sum of the squared differences of the three components, at most 3 * 255 * 255,
// which an int holds. Among equals the lowest index wins: 0xFF0000 gives 12, though 39 is the same
// blue.
int n_xls_workbook::of_nearestcolor(quint32 color) const
{
    const auto distance = [color](quint32 other) {
        int sum = 0;
        for (int shift = 0; shift < 24; shift += 8) {
            const int difference = int(color >> shift & 0xFF) - int(other >> shift & 0xFF);
            sum += difference * difference;
        }
        return sum;
    };
    const auto nearest = std::min_element(palette.begin(), palette.end(),
                                          [&](quint32 a, quint32 b) { return distance(a) < distance(b); });
    return firstColor + int(nearest - palette.begin());
}

// Texts

bool n_xls_workbook::of_isdigits(const QString &text)
{
    // Spaces may stand around the digits but not between them, and an empty text does not match.
    static const QRegularExpression digits(QStringLiteral("\\A *[0-9]+ *\\z"));
    return text.contains(digits);
}

bool n_xls_workbook::of_iszerodigits(const QString &text)
{
    // At least one digit must follow the zero: "007" and "00" match, "0" and "70" do not.
    static const QRegularExpression zeroAndDigits(QStringLiteral("\\A *0[0-9]+ *\\z"));
    return text.contains(zeroAndDigits);
}
