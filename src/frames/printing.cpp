/*
 * Builds printable pages from grids and from documents stored in the database. For a document,
 * storedDocument loads header and lines by its kind, takeLines picks the columns worth printing,
 * addLines appends further lines to them, and Form lays the result out for a given paper. For a
 * list, the grid's visible content is copied and laid out directly. Both end as a Printable, which
 * holds copies of its data and does the layout only when it is given a PageSetup. The preview and
 * the printer both work from that.
 */
#include "frames/printing.h"

#include "books/kinds.h"
#include "books/tables.h"
#include "books/words.h"
#include "runtime/grid.h"
#include "runtime/questions.h"
#include "runtime/window.h"

#include <QFileInfo>
#include <QRegularExpression>

namespace {

// Quantities and amounts add up; prices, discounts and the like don't.
QStringList summed(const QList<Column> &columns)
{
    // Amounts are known by their two decimal places and quantities by their names. Any column with
    // two places therefore gets a sum, so a price must be declared with a different number of
    // places to stay out.
    QStringList result;
    for (const Column &column : columns) {
        if (column.places == 2 || QStringList{"xssl", "jhsl", "dbsl", "tzsl", "sl"}.contains(column.name))
            result << column.name;
    }
    return result;
}

PageItem text(const QRect &place, const QString &value, double size = 9, int align = Qt::AlignLeft, bool bold = false)
{
    // The QVariant makes this a fixed value. The same field can also hold a function of the row,
    // as in pageNumber.
    return {.place = place, .value = QVariant(value), .size = size, .bold = bold, .align = align};
}

PageItem pageNumber(const QRect &place)
{
    // Number and visibility are functions because the page and the count of pages are known only
    // when the pages exist. A single page shows no number.
    return {.type = PageItem::Computed,
            .name = "page",
            .place = place,
            .value =
                [](const PageRow &row) {
                    return QVariant(QStringLiteral("第%1页（共%2页）").arg(row.page).arg(row.pages));
                },
            .visible = [](const PageRow &row) { return row.pages > 1; },
            .align = int(Qt::AlignRight)};
}

// Each row holds its values in the order of the columns. Whoever removes or adds a column later
// must do the same in every row, as Form::dropDetails does.
QList<QVariantList> valuesOf(const Rows &rows, const QList<Column> &columns)
{
    QList<QVariantList> result;
    result.reserve(rows.count());
    for (int row = 0; row < rows.count(); ++row) {
        QVariantList values;
        values.reserve(columns.size());
        for (const Column &column : columns)
            values << rows.cell(row, column.name);
        result << values;
    }
    return result;
}

// A stored document as paper shows it.
struct Document {
    QString title;
    QString company;
    QImage logo;
    QString number;
    QString party;     // with its caption
    QString partyNote; // the client's details, for those who may print them
    QString day;
    QStringList boxes; // other values of the header, with their captions
    QList<Column> columns;
    QList<QVariantList> rows;
    QStringList sums;
    Decimal total;
    QStringList money; // what else is said about the total
    QString remark;
    QStringList people;
};

// What a line shows, in this order; of a sale only what concerns the client. Columns without a value
// on any line are left out.
const QString LineColumns = "idbh flag splb spmc spbh sptm ggxh spys ggdw mdmc mdmc1 mdmc2 xssl jhsl dbsl "
                            "tzsl sl spsj spjj spjj1 spjj2 "
                            "xsje ysje dbje tzje je je1 je2 zk zkje zkje1 zkje2 spdemo";
// These are left out of every sale, whatever the operator may see.
const QStringList NotForClients = {"splb", "sptm", "mdmc"};
// These are left out of other documents while costs are hidden. The column zkje is missing here
// because it depends on the table, so storedDocument decides about it.
const QStringList Costs = {"spjj", "spjj1", "spjj2", "ysje", "dbje", "tzje", "je1", "je2", "zkje1", "zkje2"};

// These have a place of their own on the form, or are none of the reader's business.
const QStringList NoBox =
    QString("rq rq_in bh djbh idbh khmc kh_info demo bz empname ywy emp1 emp2 money_char je_sum xsje").split(' ');

// Looks only at row 0 and returns the first value whose shown text isn't empty. The order of the
// names is thus their priority. The value comes back raw, not as its shown text, and is invalid if
// all the columns are empty.
QVariant first(const Rows &rows, const QStringList &columns)
{
    for (const QString &name : columns) {
        if (const QVariant value = rows.cell(0, name); !Rows::shown(column(name), value).isEmpty())
            return value;
    }
    return {};
}

// The rows belong to `owner` and are deleted with it, so callers must copy what they want to keep.
Rows *stored(const QString &name, const QString &number, QObject *owner)
{
    const Table &from = table(name);
    auto *rows = new Rows(columns(from.columns.join(' ')), owner);
    const QString order = from.columns.contains("idbh") ? " order by idbh,id" : " order by id";
    // Placeholders can stand only for values, so the names of table and column are joined into the
    // text. The name therefore has to be one that a DocumentKind supplies, never something typed
    // in.
    rows->load(database().rows("select * from " + name + " where cac_name=? and " + from.numberColumn() + "=?" + order,
                               {gs_cac_name, number}));
    return rows;
}

void takeLines(Document &document, const Rows &rows, const QStringList &without)
{
    // A column tells something if at least one line shows a text in it other than "--".
    const auto tells = [&](const QString &name) {
        const Column shown = column(name);
        for (int row = 0; row < rows.count(); ++row) {
            const QString value = Rows::shown(shown, rows.cell(row, name));
            if (!value.isEmpty() && value != "--")
                return true;
        }
        return false;
    };
    // One line with a discount other than 1 is enough to keep the discount columns for the whole
    // document. A missing discount counts as none.
    bool discounted = false;
    for (int row = 0; row < rows.count(); ++row)
        discounted = discounted || (!rows.number(row, "zk").isNull() && rows.number(row, "zk") != 1);
    for (const QString &name : LineColumns.split(' ')) {
        if (without.contains(name) || rows.column(name) < 0 || !tells(name))
            continue;
        // Without a discount the amounts before and after it are the same.
        if (!discounted && (name == "zk" || name == "zkje1" || name == "zkje2"))
            continue;
        // Without a discount only zkje remains of the amounts, under the plain caption for an
        // amount. If each line has a zk of 1, an xsje of 100 and a zkje of 100, the paper shows
        // 100 once.
        if (!discounted && rows.column("zkje") >= 0 && QStringList{"xsje", "ysje", "dbje", "tzje", "je"}.contains(name))
            continue;
        Column shown = column(name);
        if (!discounted && name == "zkje")
            shown.caption = QStringLiteral("金额");
        document.columns << shown;
    }
    // The values are taken only now, when the choice of columns is final, so that both have the
    // same order.
    document.rows = valuesOf(rows, document.columns);
    // A column may stay because of one line while other lines hold "--" in it. Those cells are
    // printed empty.
    for (QVariantList &row : document.rows) {
        for (QVariant &value : row)
            value = value.toString() == "--" ? QVariant() : value;
    }
    // The sums are kept as names of columns, so lines that addLines appends later are included in
    // them.
    document.sums = summed(document.columns);
}

// Work comes below the material, with nothing but a name and an amount.
void addLines(Document &document, const Rows &rows)
{
    // The columns are already fixed by takeLines, which must run first. Every new row gets one
    // value for each of them. The line numbers go on from the lines so far: after three lines of
    // material the first line of work is number 4. Its amount je goes into the column zkje.
    for (int row = 0; row < rows.count(); ++row) {
        QVariantList values;
        for (const Column &column : document.columns) {
            values << (column.name == "idbh"   ? QVariant(document.rows.size() + 1)
                       : column.name == "zkje" ? rows.cell(row, "je")
                                               : rows.cell(row, column.name));
        }
        document.rows << values;
    }
}

QString captioned(const QString &name, const QVariant &value)
{
    const Column shown = column(name);
    return shown.caption + QStringLiteral("：") + Rows::shown(shown, value);
}

std::optional<Document> storedDocument(const QString &types, const QString &number)
{
    const DocumentKind &kind = documentKind(types);
    const bool sale = kind.name == QStringLiteral("销售");
    // Owns all the rows loaded below. They are deleted when this function returns, and the
    // document keeps only copies of their values.
    QObject owner;
    const Rows *lines = kind.lines.isEmpty() ? nullptr : stored(kind.lines, number, &owner);
    // A kind without a header table uses its lines as the header. The comparisons of `header` with
    // `lines` below detect this case. With neither table, or with no row found, there is no
    // document.
    const Rows *header = kind.header.isEmpty() ? lines : stored(kind.header, number, &owner);
    if (!header || header->count() == 0)
        return {};

    Document document;
    // The kind's name gets the ending only if it doesn't have it yet, so 销售 becomes 销售单.
    document.title = types.endsWith(QStringLiteral("单")) ? types : types + QStringLiteral("单");
    document.number = number;
    // Ten characters hold a date such as 2024-05-01, and a time after it is cut off. The date
    // rq_in steps in where rq is empty.
    document.day = Rows::shown(column("rq"), first(*header, {"rq", "rq_in"})).left(10);
    if (const auto set = database().row("select dwmc,logopath from cac_set where cac_name=?", {gs_cac_name})) {
        document.company = set->text("dwmc");
        // Without a file at that path the logo stays null, and Form::head then gives the company
        // the full width.
        if (QFileInfo(set->text("logopath")).isFile())
            document.logo.load(set->text("logopath"));
    }
    const QString party = header->text(0, "khmc");
    if (!party.isEmpty())
        document.party = (kind.party.isEmpty() ? column("khmc").caption : kind.party) + QStringLiteral("：") + party;
    if (sale && gstr_right[rt_print_note] == "N") {
        if (const auto details =
                database().row("select tel,address from clientml where cac_name=? and khmc=?", {gs_cac_name, party}))
            document.partyNote = (details->text("tel") + "  " + details->text("address")).trimmed();
    }
    // Only a document with a header table of its own gets boxes, and a sale gets none. Where the
    // lines serve as the header, their columns belong in the table. A value equal to the kind's
    // name is skipped because the title already says it.
    for (const Column &box : header->columns()) {
        const QString value = Rows::shown(box, header->cell(0, box.name));
        if (!sale && header != lines && !NoBox.contains(box.name) && !value.isEmpty() && value != "--" &&
            value != types)
            document.boxes << captioned(box.name, header->cell(0, box.name));
    }
    if (lines) {
        // A sale hides what doesn't concern the client, even if the operator may see costs. Other
        // kinds hide only the costs, and only from operators who may not see them.
        QStringList without = sale ? NotForClients : costsHidden() ? Costs : QStringList();
        if (costsHidden() && lines->column("spsj") < 0)
            without << "zkje"; // made of purchase prices
        takeLines(document, *lines, without);
        // Further lines fit themselves to the columns that takeLines has chosen, so they are
        // loaded after it. They have the same owner as the rest.
        for (const QString &more : kind.moreLines)
            addLines(document, *stored(more, number, &owner));
    }

    // Where the lines serve as the header, row 0 is just the first line, and its amount would not
    // be the total of the document.
    if (header != lines)
        document.total = first(*header, {"je_sum", "xsje", "money_je", "ready_money"}).value<Decimal>();
    if (sale) {
        // The amounts before discount are added up from the lines, with missing ones as 0. Lines
        // of 60 and 40 with a total of 90 give 100.00 before discount and 10.00 off. If the sum
        // equals the total, neither text is printed.
        Decimal before = 0;
        for (int row = 0; row < lines->count(); ++row)
            before += lines->number(row, "xsje").orZero();
        // The sum is rounded to two places first, so that a fraction of a cent doesn't appear as a
        // discount.
        if (!document.total.isNull() && before.rounded(2) != document.total)
            document.money << QStringLiteral("折前金额：%1").arg(before.text(2))
                           << QStringLiteral("折扣优惠：%1").arg((before - document.total).text(2));
        document.money << QStringLiteral("实收金额：%1").arg(header->number(0, "ready_money").orZero().text(2));
    }
    // What the books add to an empty remark begins with its comma.
    static const QRegularExpression comma(QStringLiteral("^[\\s,，]+"));
    // The remark comes from demo, or from bz if demo is empty. Leading blanks and commas go, so
    // "，加急" becomes "加急".
    document.remark = first(*header, {"demo", "bz"}).toString().remove(comma);
    for (const char *name : {"empname", "ywy", "emp1", "emp2"}) {
        if (!header->text(0, name).isEmpty())
            document.people << captioned(name, header->cell(0, name));
    }
    return document;
}

// Writes a form from the top down.
class Form
{
public:
    // The columns and rows are copied into the layout, where dropDetails may shorten them for a
    // roll before anything is drawn.
    Form(const Document &document, const PageSetup &setup)
        : m_document(document), m_width(setup.printable().width()), m_low(setup.isLow()), m_line(m_low ? 470 : 600)
    {
        m_layout.title = document.title + ' ' + document.number;
        m_layout.setup = setup;
        m_layout.columns = document.columns;
        m_layout.rows = document.rows;
        if (isRoll())
            dropDetails();
    }

    PageLayout written()
    {
        head();
        // A kind without lines has no columns, and then the foot follows the header directly.
        if (!m_layout.columns.isEmpty())
            addTable(m_layout, m_document.sums);
        foot();
        return m_layout;
    }

private:
    bool isRoll() const { return m_width < 9000; }

    // A till roll has room for goods, quantity, price and amount.
    void dropDetails()
    {
        QStringList details = QString("idbh flag splb spbh sptm ggxh spys ggdw mdmc mdmc1 mdmc2 zk spdemo").split(' ');
        // If the amount after discount is there, the roll has no room for the amounts before it.
        if (m_layout.column("zkje") >= 0)
            details << "xsje"
                    << "ysje";
        // Going from the last column to the first keeps the indexes of the columns still to be
        // checked valid after a removal.
        for (qsizetype c = m_layout.columns.size() - 1; c >= 0; --c) {
            if (!details.contains(m_layout.columns[c].name))
                continue;
            m_layout.columns.removeAt(c);
            for (QVariantList &row : m_layout.rows)
                row.removeAt(c);
        }
    }

    void head()
    {
        PageBand &band = m_layout.header;
        const int name = m_low ? 640 : 850;
        const int title = m_low ? 560 : 800;
        // The company stands in the middle also beside its logo.
        const int side = m_document.logo.isNull() ? 0 : m_width / 5;
        // The title leaves a quarter of the width free on both sides, so it stays centred although
        // the page number uses only the right one.
        const int corner = m_width / 4;
        if (!m_document.logo.isNull())
            band.items << PageItem{.type = PageItem::Picture,
                                   .name = "logo",
                                   .place = QRect(0, 0, side, name + title - 60),
                                   .picture = m_document.logo};
        band.items << text(QRect(side, 0, m_width - 2 * side, name), m_document.company, m_low ? 14 : 17,
                           Qt::AlignHCenter, true)
                   << text(QRect(corner, name, m_width - 2 * corner, title), m_document.title, m_low ? 11.5 : 14,
                           Qt::AlignHCenter)
                   << pageNumber(QRect(m_width - corner, name, corner, title));
        // This sets the height, while row() adds to it. The rows must therefore follow this line.
        band.height = name + title + (m_low ? 40 : 150);
        const QString day = QStringLiteral("日期：") + m_document.day;
        const QString number = QStringLiteral("单据编号：") + m_document.number;
        if (m_document.party.isEmpty())
            row(band, {{number, 41}, {day, 59}});
        else
            row(band, {{m_document.party, 41}, {day, 24}, {number, 35}});
        if (!m_document.partyNote.isEmpty()) {
            row(band, {{m_document.partyNote, 100}});
            // The name goes to the item that row() has just added. That holds only because the
            // text isn't empty, since row() adds no item for an empty one.
            band.items.last().name = "t_19";
        }
        // Three boxes make a row, with the same shares as party, day and number above, so they
        // line up beneath them. Past the end, value() gives an empty text: four boxes make two
        // rows, the second with one text.
        for (qsizetype i = 0; i < m_document.boxes.size(); i += 3)
            row(band, {{m_document.boxes.value(i), 41},
                       {m_document.boxes.value(i + 1), 24},
                       {m_document.boxes.value(i + 2), 35}});
        band.height += m_low ? 30 : 80;
    }

    void foot()
    {
        PageBand &band = m_layout.summary;
        const double size = m_low ? 9.5 : 10.5;
        const int line = m_line + (m_low ? 60 : 150);
        if (!m_document.total.isNull()) {
            const int top = band.height;
            // The figures get a fixed share, a third on a roll and a quarter elsewhere. With a
            // width of 20000 the words span 100 to 14900 and the figures 15000 to 19900.
            const int figures = m_width / (isRoll() ? 3 : 4);
            band.items << text(QRect(100, top, m_width - figures - 200, line),
                               QStringLiteral("合计金额（大写）：") + f_numberchange(m_document.total), size,
                               Qt::AlignLeft, true)
                       << text(QRect(m_width - figures, top, figures - 100, line),
                               QStringLiteral("¥") + m_document.total.text(2), size + 1, Qt::AlignRight, true);
            band.height += line;
            // Each edge of the frame is a rectangle without width or without height: left, right,
            // top and bottom. They need `top` from before the band's height grew.
            for (const QRect &edge : {QRect(0, top, 0, line), QRect(m_width, top, 0, line), QRect(0, top, m_width, 0),
                                      QRect(0, top + line, m_width, 0)})
                band.items << PageItem{.type = PageItem::Line, .place = edge};
        }
        band.height += m_low ? 30 : 100;
        if (!m_document.money.isEmpty())
            row(band, {{m_document.money.join(QStringLiteral("　　")), 100}});
        if (!m_document.remark.isEmpty())
            row(band, {{QStringLiteral("备注：") + m_document.remark, 100}});
        // On a sheet this row takes up its height even if both texts are empty. The place to sign
        // appears only if the document names a party.
        row(band, {{m_document.people.join(QStringLiteral("　　")), 64},
                   {m_document.party.isEmpty() ? QString() : QStringLiteral("签收：＿＿＿＿＿＿＿＿"), 36}});
    }

    // Texts side by side, each with its share of the width in percent.
    void row(PageBand &band, const QList<std::pair<QString, int>> &texts)
    {
        int x = 0;
        // Each text that isn't empty calls row() again as a single text with the full width, which
        // ends the recursion. Those calls raise the height themselves, so nothing is added here.
        if (isRoll() && texts.size() > 1) { // one below the other
            for (const auto &[value, share] : texts) {
                if (!value.isEmpty())
                    row(band, {{value, 100}});
            }
            return;
        }
        for (const auto &[value, share] : texts) {
            // Every text leaves a gap of 150 at its right. With a width of 20000 and shares of 41,
            // 24 and 35, they start at 0, 8200 and 13000 and are 8050, 4650 and 6850 wide.
            const int width = m_width * share / 100;
            if (!value.isEmpty())
                band.items << text(QRect(x, band.height, width - 150, m_line), value);
            // An empty text still uses up its share, so the next one stays in its place.
            x += width;
        }
        band.height += m_line;
    }

    // Only a reference is kept. The function in documentPages holds the document and uses the Form
    // just for one call.
    const Document &m_document;
    PageLayout m_layout;
    int m_width;
    // This must stay declared before m_line, which is initialised from it.
    bool m_low;
    int m_line;
};

} // namespace

Printable listPages(const Grid &grid, const QString &title, const QString &subtitle)
{
    PageLayout content;
    content.title = title;
    content.columns = grid.visibleColumns();
    content.rows = valuesOf(grid.rows(), content.columns);
    // The content is captured by value, so the pages can be laid out after the grid has changed or
    // closed.
    const auto layOut = [content, subtitle](const PageSetup &setup) {
        // Each call works on a fresh copy. Otherwise a second setup would add its header and table
        // to those of the first.
        PageLayout layout = content;
        layout.setup = setup;
        const int width = setup.printable().width();
        const int line = setup.isLow() ? 600 : 800;
        const int side = width / 4;
        layout.header.items << text(QRect(0, 0, width, line), layout.title, setup.isLow() ? 12 : 14, Qt::AlignHCenter,
                                    true)
                            << text(QRect(0, line, width - side, 550), subtitle)
                            << pageNumber(QRect(width - side, line, side, 550));
        layout.header.height = line + 600;
        addTable(layout, summed(layout.columns));
        return layout;
    };
    PageLayout sample = content;
    // The first 200 rows are enough to judge the width. The minimum matters because resize() would
    // add empty rows to a shorter list.
    sample.rows.resize(qMin<qsizetype>(sample.rows.size(), 200));
    return {title, layOut, wishedWidth(sample) > PageSetup().printable().width()};
}

std::optional<Printable> documentPages(const QString &types, const QString &number)
{
    const std::optional<Document> document = storedDocument(types, number);
    if (!document)
        return {};
    // The function keeps its own copy of the document, as the local one ends here and Form only
    // refers to it.
    return Printable{document->title + ' ' + number,
                     [document = *document](const PageSetup &setup) { return Form(document, setup).written(); }};
}

void previewPages(const Printable &printable)
{
    choose("w_print_preview", {{"pages", QVariant::fromValue(printable)}});
}

void printList(const Grid &grid, const QString &title, const QString &subtitle)
{
    previewPages(listPages(grid, title, subtitle));
}

// Returns false if the document doesn't exist, after telling the user. An opened preview counts as
// success, whether or not anything is printed from it. Otherwise the result is that of printPages.
bool printDocument(const QString &types, const QString &number, bool preview)
{
    const std::optional<Printable> printable = documentPages(types, number);
    if (!printable) {
        warn(QStringLiteral("没有找到单据 %1 ，不能打印。").arg(number));
        return false;
    }
    if (preview) {
        previewPages(*printable);
        return true;
    }
    return printPages(Pages(printable->layOut(defaultSetup(printable->landscape))));
}
