// uses: kestrin system temp docbench opsbench print report xls
// A tea shop goes through March 2026, in the real windows and by the real menu. Its closing figures were worked out
// by hand, and every report must tell them. When a figure differs, do the sum again before you change the table.
#include "desk.h"
#include "exported.h"
#include "frames/lists/form.h"
#include "frames/reports/query.h"
#include "kestrin/kestrin.h"
#include "kestrin/menus.h"
#include "windows.h"

#include <QAction>
#include <QFileInfo>
#include <QProcess>
#include <QXmlStreamReader>
#include <algorithm>
#include <atomic>
#include <sys/syscall.h>
#include <sys/time.h>
#include <unistd.h>

namespace {

// Says what a figure belongs to. An item is goods in a warehouse, and a heading is a row of the cash summary.
enum By { Goods, Item, Warehouse, Party, Account, Type, Heading, Day, Month, Total };

// Each line gives figures of one subject. A figure that isn't given is 0.
// clang-format off
const struct {
    By by;
    const char *subject;
    const char *figures;
} Closing[] = {
    // The stock is valued at the newest receipts, after their discount.
    // Tea:   20 + 30 − 10 − 6 − 4 − 1 = 29, worth 10 × 31 + 19 × 35. Its transfer and re-pricing go both in and out.
    // Pots:  10 + 10 − 4 + 1 − 2 − 2 + 1 = 14, worth 1 × 50 + 1 × 42.5 + 8 × 45 + 4 × 40, as two of ten went back.
    {Goods, "茶叶", "opening=20 in=52 out=43 stock=29 value=975 issued=4 counted=-1 moved=12 repriced=10"},
    {Goods, "茶壶", "opening=10 in=12 out=8  stock=14 value=612.5 issued=2 counted=1"},
    {Goods, "壶盖", "opening=5        out=2  stock=3  value=12  fitted=2"},
    {Goods, "礼盒", "           in=2  out=1  stock=1  value=120 made=2"},
    {Item, "茶叶 仓库", "stock=24 value=800"}, // 10 × 31 + 14 × 35
    {Item, "茶叶 门店", "stock=5  value=155"}, // It came by transfer at 31.
    {Item, "茶壶 仓库", "stock=14 value=612.5"},
    {Item, "壶盖 仓库", "stock=3  value=12"},
    {Item, "礼盒 门店", "stock=1  value=120"},

    // A sale costs the average of the stock. That is (20 × 30 + 30 × 35) / 50 = 33 for the first tea,
    // (10 × 31 + 20 × 35 + 10 × 30) / 40 = 32.75 for the second, and (10 × 40 + 10 × 45) / 20 = 42.5 for a pot.
    // Stock that lasts for more than six weeks is slow: 29 of tea at 4 a week, and 14 pots at no more than 1.
    {Goods, "茶叶", "bought=30 purchases=1050 sold=16 revenue=918     cost=526.5 profit=391.5 left=29 slow=29"},
    {Goods, "茶壶", "bought=8  purchases=360  sold=3  revenue=240     cost=127.5 profit=112.5 left=14 slow=14"},
    {Goods, "礼盒", "                         sold=1  revenue=169.915 cost=120   profit=49.915 left=1"},
    {Warehouse, "仓库", "sold=13 revenue=810     cost=457.5 profit=352.5"},
    {Warehouse, "门店", "sold=7  revenue=517.915 cost=316.5 profit=201.415"},

    // The sales are the documents' totals, which are rounded to the cent. The revenue is that of their lines.
    {Party, "老王", "sold=13 sales=810    revenue=810     cost=457.5 profit=352.5"},
    {Party, "小李", "sold=7  sales=517.92 revenue=517.915 cost=316.5 profit=201.415"},
    {Party, "老王", "received=900 paid=30 owes=240 lent=-60 collected=400"},  // 300 + 390 − 50 − 400
    {Party, "小李", "received=479.92      owes=58  lent=58"},                 // 348 − 290
    {Party, "茶场", "purchases=1050            paid=950 owed=260 borrowed=60"},  // 200 + 450 − 40 − 350
    {Party, "瓷厂", "purchases=360 received=40 paid=450 owed=-50 borrowed=-50"}, // 40 − 90
    {Party, "房东", "                          paid=250 owed=150 borrowed=150"}, // 400 − 250
    // The repair is money in the till, and it is no sale, no gross profit and no debt.
    {Party, "维修单20260323-0001", "received=75"},

    // Cash receives 500 + 40 + 290 + 75 + 20 + 169.92 and pays 450 + 30 + 300.
    // The bank receives 400 + 300 and pays 600 + 350 + 250.
    {Account, "现金", "opening=1000 received=1094.92 paid=780  funds=1314.92"},
    {Account, "工行", "opening=5000 received=700     paid=1200 funds=4500"},

    {Type, "销售",     "amount=1407.92 received=959.92"},
    {Type, "销售退货", "amount=-80     paid=30"},
    {Type, "进货",     "amount=1500    paid=1050"},
    {Type, "库存退货", "amount=-90     received=40"},
    {Type, "营业收入", "amount=75      received=75"},
    {Type, "其他收入", "amount=20      received=20"},
    {Type, "收回欠款", "amount=400     received=400"},
    {Type, "支付欠款", "amount=350     paid=350"},
    {Type, "营业费用", "amount=400     paid=250"},

    {Heading, "销售",     "march=929.92  ever=929.92"},
    {Heading, "营业收入", "march=75      ever=75"},
    {Heading, "其他收入", "march=20      ever=20"},
    {Heading, "收回欠款", "march=400     ever=400"},
    {Heading, "收入合计", "march=1424.92 ever=1424.92"},
    {Heading, "进货",     "march=1010    ever=1010"},
    {Heading, "营业费用", "march=250     ever=250"},
    {Heading, "其他费用", "              ever=7       april=7"},
    {Heading, "支付欠款", "march=350     ever=350"},
    {Heading, "支出合计", "march=1610    ever=1617    april=7"},
    {Heading, "资金余额", "march=5814.92 ever=5807.92 april=5807.92"},
    {Heading, "应收款增减", "march=-2    ever=298"},
    {Heading, "应付款增减", "march=160   ever=360"},

    // A day's profit is the margin of its sales less the cost of the parts that went into repairs.
    {Day, "2026-03-03", "funds=5400    purchases=1050 borrowed=450"},
    {Day, "2026-03-04", "funds=4950    purchases=450"},
    {Day, "2026-03-06", "funds=5450    sold=14 sales=890 takings=500 margin=390 profit=390 earned=390 lent=390"},
    {Day, "2026-03-09", "funds=5420    sold=-1 sales=-80 takings=-30 margin=-37.5 profit=-37.5 earned=-37.5 lent=-50"},
    {Day, "2026-03-10", "funds=5460    purchases=-90 borrowed=-50"},
    {Day, "2026-03-12", "funds=5460    borrowed=-40"},
    {Day, "2026-03-16", "funds=5750    sold=6 sales=348 takings=290 margin=151.5 profit=151.5 earned=151.5 lent=58"},
    {Day, "2026-03-24", "funds=6150    receipts=400 lent=-400"},
    {Day, "2026-03-25", "funds=6225    receipts=75 income=75 profit=-8 earned=67"}, // The two lids cost 4 each.
    {Day, "2026-03-26", "funds=5875    payments=350 borrowed=-350"},
    {Day, "2026-03-27", "funds=5645    receipts=20 income=20 payments=400 expenses=400 earned=-380 borrowed=150"},
    {Day, "2026-03-31", "funds=5814.92 sold=1 sales=169.92 takings=169.92 margin=49.915 profit=49.915 earned=49.915"},

    {Month, "202602", "             funds=6000    lent=300 borrowed=200"},
    {Month, "202603", "opening=6000 funds=5814.92 lent=-2  borrowed=160 purchases=1410 expenses=400"},
    {Month, "202603", "sales=1327.92 profit=553.915 income=95"},
    {Month, "202604", "opening=5814.92 funds=5807.92 expenses=7"},

    {Total, "", "sold=20 revenue=1327.915 cost=774 profit=553.915"},
    {Total, "", "saleTotals=1407.92 saleLines=1407.915 takings=959.92 returnedToUs=-80 refunded=-30"},
    {Total, "", "purchaseTotals=1500 purchasesPaid=1050 returnedByUs=-90 refundedToUs=-40"},
    {Total, "", "quoted=600 ordered=1050 moved=12 banked=300 parts=30 labour=45 repairs=75"},
    {Total, "", "teaStock=29 potsIntoStock=4 repairDay=75 wangLent=-60 wangOwes=240 farmOwed=260"},
};

// Says where a report tells figures of the table. Rows of the same subject are added up.
struct Reading {
    const char *report;     // This is a menu item, or the name of a window that the menu lacks.
    By by;
    const char *columns;    // They are written as "column=figure".
    const char *boxes = ""; // They are filled in before the query, and are written as "control=text".
    const char *into = "";  // The figures are those of the detail of this row, which is written as "column=text".
    const char *pane = "";  // The figures are those of this lower grid.
};

const char *const Earnings = "xssl=sold xsje=revenue xscb=cost gro_pro=profit";
const Reading Readings[] = {
    {"m_503", Goods, "sl=stock je=value"},
    {"m_503", Item, "sl=stock je=value", "ddlb_1=按商品明细查询"},
    {"m_503", Total, "sl=teaStock", "", "spmc=茶叶"},
    {"m_505", Item, "kcsl=stock kcje=value"},
    {"m_5171", Item, "sl=stock je=value"},
    {"m_分类查询", Item, "sl=stock je=value"},
    {"m_521", Goods, "qcsl=opening insl=in outsl=out qmsl=stock qmje=value"},
    {"m_511", Total, "jhsl=potsIntoStock", "", "spmc=茶壶"},
    {"m_511", Goods, "jhsl=bought jhje=purchases xssl=sold xsje=revenue qmsl=left"},

    {"m_509", Goods, Earnings, "ddlb_1=按销售金额查询"},
    {"m_509", Total, Earnings, "ddlb_1=按业务员查询"},
    {"m_509", Warehouse, Earnings, "ddlb_1=按仓库查询"},
    {"m_509", Goods, Earnings, "ddlb_1=按销售数量查询"},
    {"m_509", Party, Earnings, "ddlb_1=按客户查询"},
    {"m_509", Goods, Earnings, "ddlb_1=按供货商查询"},
    {"m_509", Goods, Earnings, "ddlb_1=按分类查询"},
    {"m_509", Goods, Earnings, "ddlb_1=按ABCZ法分析"},
    {"m_509", Goods, "xssl=slow", "ddlb_1=按周转率分析滞销商品"},
    {"m_518", Day, "xssl=sold je_sum=sales je_income=takings je_cha=margin"},
    {"w_ware_sales_khmc", Goods, "xssl=sold xsje=revenue", "ddlb_1=按分类查询"},
    {"w_ware_sales_khmc", Party, "xssl=sold xsje=revenue", "ddlb_1=按往来单位查询"},
    {"w_ware_sales_khmc", Warehouse, "xssl=sold xsje=revenue", "ddlb_1=按仓位查询"},

    {"m_501", Party, "ready_money=owes"},
    {"m_501", Total, "ready_money=wangOwes", "", "khmc=老王"},
    {"m_债务一览表（应付款）", Party, "ready_money=owed"},
    {"m_债务一览表（应付款）", Total, "ready_money=farmOwed", "", "khmc=茶场"},
    {"m_帐户资金汇总表", Account, "money_account=opening money_income=received money_outlay=paid money_sum=funds"},
    {"m_417", Type, "money_sum=amount money_income=received money_outlay=paid"},
    {"m_417", Party, "money_income=received money_outlay=paid", "ddlb_1=按客户名称显示"},
    {"m_417", Type, "compute_2=received", "ddlb_1=按收入项目显示"},
    {"m_417", Type, "compute_3=paid", "ddlb_1=按费用项目显示"},
    {"m_现金收支查询", Party, "compute_2=received", "ddlb_1=收入项目"},
    {"m_现金收支查询", Party, "compute_3=paid", "ddlb_1=支出项目"},
    {"w_report_in_ex_emp", Party, "ready_money=collected"},
    {"m_515", Heading, "money_this=april money_prev=march money_all=ever"},
    {"m_519", Day, "je_cha=funds xsje=sales djsl=profit jhje=purchases income=receipts outlay=payments "
                   "je_qtsr=income je_fy=expenses je_day=earned je_cred=lent je_debt=borrowed"},
    {"m_519", Total, "money_sum=repairDay money_income=repairDay", "", "rq=2026-03-25"},
    {"m_514", Month, "money_account=opening money_sum=funds money_xsje=sales money_ml=profit money_qtsr=income "
                     "money_jhje=purchases money_qtzc=expenses money_cred=lent money_debt=borrowed"},
    {"m_516", Party, "je_sales=sales je_stock=purchases money_income=received money_outlay=paid cred_money=lent "
                     "debt_money=borrowed money_cha=profit"},
    {"m_516", Total, "cred_money=wangLent", "", "khmc=老王"},

    {"m_4201", Total, "je_sum=purchaseTotals ready_money=purchasesPaid"},
    {"m_4202", Total, "jhje=purchaseTotals"},
    {"m_4204", Total, "je_sum=returnedByUs ready_money=refundedToUs"},
    {"m_4205", Total, "jhje=returnedByUs"},
    {"m_4211", Total, "je_sum=saleTotals ready_money=takings"},
    {"m_4212", Total, "zkje=saleLines"},
    {"m_4214", Total, "je_sum=returnedToUs ready_money=refunded"},
    {"m_4215", Total, "zkje=returnedToUs"},
    {"m_账户转存明细表", Total, "money_je=banked"},
    {"m_4111", Total, "dbsl=moved"},
    {"m_4112", Goods, "dbsl=moved"},
    {"m_422", Goods, "sl=repriced", "", "", "dw_2"},
    {"m_412", Goods, "tzsl=counted", "", "", "dw_2"},
    {"m_生产加工明细表（按批次）", Goods, "jhsl=issued", "", "", "dw_2"},
    {"m_生产加工明细表（按时间）", Goods, "jhsl=made", "", "", "dw_3"},
    {"m_409", Total, "je_sum=ordered"},
    {"m_410", Total, "xsje=quoted"},
    {"w_repair_title_h", Total, "je_stuff=parts je_man=labour je_sum=repairs"},
    {"w_repair_title_h", Goods, "sl=fitted", "", "", "dw_2"},
};
// clang-format on

const Period March = {QDate(2026, 3, 1), QDate(2026, 3, 31)};

std::atomic<time_t> storyTime = 0; // While it is 0, the real time holds.

// Stops the clock at a moment of 2026, such as "03-02" or "03-31 23:59:59".
void on(const QString &moment)
{
    const QDateTime time =
        QDateTime::fromString("2026-" + moment + (moment.contains(':') ? "" : " 10:00:00"), "yyyy-MM-dd hh:mm:ss");
    storyTime = time.toSecsSinceEpoch();
    QCOMPARE(QDateTime::currentDateTime(), time);
}

// Splits a text such as "spmc=茶叶 jhsl=10".
QList<std::pair<QString, QString>> pairs(const QString &text)
{
    QList<std::pair<QString, QString>> result;
    for (const QString &pair : text.split(' ', Qt::SkipEmptyParts))
        result.emplace_back(pair.section('=', 0, 0), pair.section('=', 1));
    return result;
}

// Returns a figure of the table for each subject that has it.
QMap<QString, Decimal> byHand(By by, const QString &figure)
{
    QMap<QString, Decimal> result;
    for (const auto &line : Closing) {
        for (const auto &[name, value] : pairs(line.figures)) {
            if (line.by == by && name == figure)
                result.insert(line.subject, Decimal::parse(value));
        }
    }
    if (result.isEmpty())
        throw WrongName("figure", figure);
    return result;
}

QString subjectOf(const Record &row, By by)
{
    static const char *const keys[] = {"spmc", "spmc mdmc", "mdmc", "khmc", "itemmc", "types", "item", "rq", "rq", ""};
    QStringList parts;
    for (const QString &key : QString(keys[by]).split(' ', Qt::SkipEmptyParts))
        parts << (by == Day ? row.text(key).left(10) : row.text(key));
    return parts.join(' ');
}

// Adds a column up for each subject.
QMap<QString, Decimal> told(const Rows &rows, By by, const QString &column)
{
    QMap<QString, Decimal> result;
    for (int row = 0; row < rows.count(); ++row) {
        const QString subject = subjectOf(rows.record(row), by);
        result.insert(subject, result.value(subject, 0) + rows.number(row, column));
    }
    return result;
}

// Writes the figures that aren't 0 as one text, so that a failure shows them all.
QString written(const QString &column, const QMap<QString, Decimal> &figures)
{
    QStringList parts;
    for (const auto &[subject, figure] : figures.asKeyValueRange()) {
        if (figure.isNull() || !figure.isZero())
            parts << subject + '=' + figure.text();
    }
    return column + ": " + parts.join(", ");
}

Window *opened(const QString &name)
{
    if (!liveWindow(name))
        qFatal("The window %s didn't open", qPrintable(name));
    return liveWindow(name);
}

// Sits down at a window that the program has opened.
Desk deskAt(const QString &name)
{
    return Desk(name, opened(name)->parameter());
}

// Chooses an item of the main window's menu, and returns the name of its window.
QString fromMenu(const QString &item)
{
    const auto found = std::ranges::find_if(m_main(), [&](const MenuItem &entry) { return item == entry.name; });
    if (found == m_main().end())
        throw WrongName("menu item", item);
    opened("w_main")->findChild<QAction *>(item)->trigger();
    return found->target.window;
}

// Presses a button, says Yes to the first question if it asks one, and expects the window to close.
void save(const Desk &desk, const char *button, bool asks = true)
{
    PreparedAnswers answers({asks ? Answer::Yes : Answer::No});
    const QString name = desk.window->name();
    desk.press(button);
    QVERIFY2(!liveWindow(name), qPrintable(name + ": " + answers.said().join('|')));
}

void addLine(const Desk &desk, const QString &cells, const char *button = "cb_1", const char *grid = "dw_1")
{
    desk.press(button);
    auto *lines = desk.find<Grid>(grid);
    for (const auto &[column, text] : pairs(cells))
        desk.type(lines, lines->rows().count() - 1, column, text);
}

void enter(const char *item, const QStringList &lines, const char *party = "", const char *money = nullptr,
           const char *account = nullptr)
{
    const PreparedAnswers no;
    const Desk desk = deskAt(fromMenu(item));
    desk.party(party);
    for (const QString &line : lines)
        addLine(desk, line);
    if (money)
        desk.find<AmountBox>("sle_1")->setAmount(Decimal::parse(money));
    if (account)
        desk.find<ChoiceBox>("ddlb_4")->setText(account);
    save(desk, "cb_3");
}

void fillIn(const char *item, const Record &values)
{
    const Desk desk = deskAt(fromMenu(item));
    desk.find<Form>("dw_1")->rows().set(0, values);
    save(desk, "cb_1");
}

void voucher(const char *item, const char *types, const char *party, const char *account, int due, int paid)
{
    fillIn(item, {{"types", types},
                  {"khmc", party},
                  {"bank", account},
                  {"account_rec", Decimal(due)},
                  {"ready_money", Decimal(paid)}});
}

// Opens a report. One that opens empty is then asked for March. Every question is answered with No.
QueryWindow *report(const QString &item, const QString &boxes = {})
{
    PreparedAnswers no;
    auto *window = static_cast<QueryWindow *>(item.startsWith("w_") ? openWindow(item) : opened(fromMenu(item)));
    auto *bar = window->findChild<CriteriaBar *>();
    if (!window->frame().showsAllAtOpen) {
        bar->setPeriod(March);
        for (const auto &[control, text] : pairs(boxes))
            bar->setText(control, text);
        window->findChild<QPushButton *>(window->frame().controls.query)->click();
    }
    for (const QString &text : no.said()) {
        if (!text.startsWith("是否"))
            QTest::qFail(qPrintable(item + " says: " + text), __FILE__, __LINE__);
    }
    return window;
}

// Goes to the row that is written as "column=text".
void goTo(QueryWindow *window, const QString &cell)
{
    const auto [column, text] = pairs(cell).first();
    const int row = window->grid()->rows().find({{column, Condition::Equals, text}});
    QVERIFY2(row >= 0, qPrintable(cell));
    window->grid()->go(row);
}

// Presses Enter on a row, and returns the window that shows its detail.
QueryWindow *drill(QueryWindow *window, const QString &cell)
{
    const QString name = window->grid()->view().detail.section('.', 0, 0);
    goTo(window, cell);
    QTest::keyClick(window->grid(), Qt::Key_Return);
    return name.isEmpty() ? window : static_cast<QueryWindow *>(opened(name));
}

QStringList shown(const QueryWindow *window, const QString &names)
{
    QStringList result;
    const Rows &rows = window->grid()->rows();
    for (int row = 0; row < rows.count(); ++row) {
        QStringList cells;
        for (const Column &column : columns(names))
            cells << (column.kind == Kind::Number ? rows.number(row, column.name).text() : rows.text(row, column.name));
        result << cells.join(' ');
    }
    return result;
}

// Returns the cells that LibreOffice Calc finds filled. What it takes for a number has a "#" in front.
QStringList cellsInCalc(const QString &workbook)
{
    const QTemporaryDir folder;
    QProcess::execute("soffice", {"--headless", "-env:UserInstallation=file://" + folder.filePath("profile"),
                                  "--convert-to", "fods", "--outdir", folder.path(), workbook});
    QFile file(folder.filePath(QFileInfo(workbook).baseName() + ".fods"));
    if (!file.open(QIODevice::ReadOnly))
        return {};
    QStringList cells;
    for (QXmlStreamReader xml(&file); !xml.atEnd();) {
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != u"table-cell")
            continue;
        const QXmlStreamAttributes cell = xml.attributes();
        if (cell.value("office:value-type") == u"float")
            cells << '#' + cell.value("office:value").toString();
        else if (cell.hasAttribute("office:value-type"))
            cells << xml.readElementText(QXmlStreamReader::IncludeChildElements).trimmed();
    }
    return cells;
}

void startTheProgram()
{
    const PreparedAnswers answers({Answer::Yes});
    database().open(freshBooks());
    prepareBooks();
    openWindow("w_login")->findChild<QPushButton *>("cb_3")->click();
    opened("w_cac_set")->findChild<QLineEdit *>("sle_2")->setText("茶庄");
    opened("w_cac_set")->findChild<QPushButton *>("cb_4")->click();
    opened("w_main_choose");
}

void takeOverTheOldBooks()
{
    on("02-28");
    enter("m_301", {"spmc=茶叶 jhsl=20 spjj=30 splb=茶", "spmc=茶壶 jhsl=10 spjj=40 splb=茶具",
                    "spmc=壶盖 jhsl=5 spjj=4 splb=茶具"});
    enter("m_309", {"bank=现金 account_rec=1000", "bank=工行 account_rec=5000"});
    enter("m_305", {"khmc=老王 ready_money=300"});
    enter("m_3030", {"khmc=茶场 ready_money=200"});
}

// A price, a cost or a warehouse that isn't typed is the one that the program finds.
void buyAndSell()
{
    on("03-02"); // An order and a quotation book nothing.
    enter("m_405", {"spmc=茶叶 jhsl=30 spjj=35"}, "茶场");
    enter("m_406", {"spmc=茶叶 xssl=10 spsj=60"}, "老王");
    on("03-03"); // Two purchases come to 1050 and 450.
    enter("m_4131", {"spmc=茶叶 jhsl=30 spjj=35"}, "茶场", "600", "工行");
    on("03-04");
    enter("m_4131", {"spmc=茶壶 jhsl=10 spjj=50 zk=90"}, "瓷厂", "450");
    on("03-06"); // The sale comes to 570 + 320.
    enter("m_4141", {"spmc=茶叶 xssl=10 spsj=60 zk=95", "spmc=茶壶 xssl=4 spsj=80"}, "老王", "500");
    on("03-09"); // The client returns a pot at the 80 that he paid, and we return two for 90.
    enter("m_4142", {"spmc=茶壶 xssl=1"}, "老王", "30");
    on("03-10");
    enter("m_4132", {"spmc=茶壶 jhsl=2 zk=90"}, "瓷厂", "40");
    on("03-12"); // The farm lowers the price of ten teas from 35 to 31.
    enter("m_403", {"spmc=茶叶 sl=10 spjj2=31"}, "茶场");
    on("03-13"); // Twelve teas go to the shop floor.
    enter("m_401", {"spmc=茶叶 dbsl=12 mdmc2=门店"});
}

void makeAndMendMistakes()
{
    on("03-16");
    enter("m_4141", {"spmc=茶叶 xssl=5 spsj=58 mdmc=门店"}, "小李", "290");
    on("03-17");
    enter("m_4141", {"spmc=茶壶 xssl=3 spsj=80"}, "小李", "100");

    on("03-18"); // The first of these sales was one of six teas, and the second never took place.
    QueryWindow *ledger = report("m_417");
    goTo(ledger, "bh=20260316-0001");
    ledger->findChild<QPushButton *>("cb_6")->click();
    const Desk sale = deskAt("w_ware_sales_modify");
    sale.type(0, "xssl", "6");
    save(sale, "cb_3");

    const PreparedAnswers yes({Answer::Yes});
    goTo(ledger, "bh=20260317-0001");
    ledger->findChild<QPushButton *>("cb_3")->click();
    ledger->close();
}

void produceAndRepair()
{
    on("03-20"); // Teas and pots become two gift boxes.
    enter("m_领料出库", {"spmc=茶叶 jhsl=4", "spmc=茶壶 jhsl=2"});
    enter("m_成品入库", {"spmc=礼盒 jhsl=2 spjj=120 mdmc=门店"});

    on("03-23"); // An old pot gets two lids at 15 and work for 45, and is fetched two days later.
    const Desk hub = deskAt(fromMenu("m_419"));
    {
        hub.press("cb_3");
        const Desk order = deskAt("w_repair_temp");
        order.find<Form>("dw_1")->rows().set(0, {{"khmc", "老王"}, {"spmc", "旧壶"}});
        addLine(order, "spmc=壶盖 sl=2 spsj=15", "cb_2", "dw_2");
        addLine(order, "spmc=修补 je=45", "cb_4", "dw_3");
        save(order, "cb_6", false);
    }
    on("03-25");
    hub.press("cb_6");
    save(deskAt("w_repair_temp"), "cb_6", false);
}

void settleAndCount()
{
    on("03-26"); // This payment came two days ago.
    fillIn("m_415", {{"rq", QDate(2026, 3, 24).startOfDay()},
                     {"types", "收回欠款"},
                     {"khmc", "老王"},
                     {"bank", "工行"},
                     {"ready_money", Decimal(400)}});
    voucher("m_416", "支付欠款", "茶场", "工行", 0, 350);
    on("03-27");
    voucher("m_416", "营业费用", "房东", "工行", 400, 250);
    voucher("m_415", "其他收入", "小李", "现金", 20, 20);
    on("03-30");
    fillIn("m_内部转账", {{"account_out", "现金"}, {"account_in", "工行"}, {"money_je", Decimal(300)}});

    on("03-31 23:59:59"); // The last second of the month sees a sale of 169.915 and the stocktaking.
    enter("m_4141", {"spmc=礼盒 xssl=1 spsj=199.9 zk=85"}, "小李", "169.92");
    enter("m_402", {"spmc=茶叶 flag=减少库存 tzsl=1 mdmc=门店", "spmc=茶壶 tzsl=1"});

    // This voucher is begun in March and saved in the first second of April, to which it belongs.
    const Desk late = deskAt(fromMenu("m_416"));
    late.find<Form>("dw_1")->rows().set(0, {{"types", "其他费用"}, {"khmc", "房东"}, {"ready_money", Decimal(7)}});
    on("04-01 00:00:00");
    QTRY_VERIFY(late.find<Form>("dw_1")->rows().text(0, "rq").startsWith("2026-04-01"));
    save(late, "cb_1");
}

} // namespace

// Qt reads the date and time through one of these functions, depending on its version, so the whole program follows
// the story's clock. Timers and waits use another clock and keep running.
extern "C" int clock_gettime(clockid_t clock, timespec *time) noexcept
{
    if (clock != CLOCK_REALTIME || !storyTime)
        return int(syscall(SYS_clock_gettime, clock, time));
    *time = {storyTime, 0};
    return 0;
}
extern "C" int gettimeofday(timeval *time, void *) noexcept
{
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    *time = {now.tv_sec, now.tv_nsec / 1000};
    return 0;
}

class StoryTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        for (const auto chapter : {startTheProgram, takeOverTheOldBooks, buyAndSell, makeAndMendMistakes,
                                   produceAndRepair, settleAndCount}) {
            chapter();
            if (QTest::currentTestFailed())
                return;
        }
    }
    void cleanup() { QVERIFY(closeWindowsBut(opened("w_main"))); }
    void cleanupTestCase() { closeWindowsAndBooks(); }

    void everyReportTellsTheFigures_data()
    {
        QTest::addColumn<int>("index");
        int index = 0;
        for (const Reading &reading : Readings) {
            QTest::addRow("%d %s %s%s", index, reading.report, reading.boxes, reading.into) << index;
            ++index;
        }
    }
    void everyReportTellsTheFigures()
    {
        QFETCH(int, index);
        const Reading &reading = Readings[index];
        QueryWindow *window = report(reading.report, reading.boxes);
        if (*reading.into)
            window = drill(window, reading.into);
        const Grid *grid = *reading.pane ? window->findChild<Grid *>(reading.pane) : window->grid();
        for (const auto &[column, figure] : pairs(reading.columns))
            QCOMPARE(written(column, told(grid->rows(), reading.by, column)),
                     written(column, byHand(reading.by, figure)));
    }

    void theWarehousesHoldTheItems()
    {
        for (const auto &[column, figure] : pairs("sl=stock je=value")) {
            QMap<QString, Decimal> both = told(report("m_5172", "ddlb_1=仓库")->grid()->rows(), Item, column);
            both.insert(told(report("m_5172", "ddlb_1=门店")->grid()->rows(), Item, column));
            QCOMPARE(written(column, both), written(column, byHand(Item, figure)));
        }
    }

    void theDetailsOfTheStockTellItsValue()
    {
        for (const auto values = byHand(Goods, "value"); const QString &goods : values.keys())
            QCOMPARE(drill(report("m_503"), "spmc=" + goods)->findChild<QLabel *>("t_4")->text(),
                     "库存金额：" + values[goods].text(2));
    }

    // The one gift box lasts for exactly a week, and only less than that is short.
    void nothingIsShort() { QCOMPARE(shown(report("m_509", "ddlb_1=按周转率分析短缺商品"), "spmc"), QStringList()); }

    void theStatementsRunToTheBalances()
    {
        const auto balances = [](const char *item, const QString &party) {
            QueryWindow *ledger = drill(report(item), "khmc=" + party);
            ledger->findChild<CriteriaBar *>()->setPeriod(March);
            ledger->findChild<QPushButton *>("cb_1")->click();
            return shown(ledger, "money_sum").join(' ').simplified();
        };
        QCOMPARE(balances("m_501", "老王"), "690 640 " + byHand(Party, "owes")["老王"].text());
        QCOMPARE(balances("m_501", "小李"), "58 " + byHand(Party, "owes")["小李"].text());
        QCOMPARE(balances("m_债务一览表（应付款）", "茶场"), "650 610 " + byHand(Party, "owed")["茶场"].text());
    }

    void theLastSaleStandsInItsDay()
    {
        QCOMPARE(shown(drill(report("m_518"), "rq=2026-03-31"), "khmc je_sum ready_money"),
                 QStringList("小李 169.92 169.92"));
    }

    // The closing figures count its money as other income. This test looks at its rows.
    void aSettledRepairIsIncomeAndNoSale()
    {
        const QString number = "20260323-0001", party = "维修单" + number;
        const QString names = "bh types bank money_sum money_income money_outlay";
        const QString settlement = number + " 营业收入 现金 75 75 0";
        QCOMPARE(shown(report("m_417"), names + " khmc").filter(number), QStringList(settlement + ' ' + party));
        QCOMPARE(shown(drill(report("m_519"), "rq=2026-03-25"), names + " cred_money debt_money"),
                 QStringList(settlement + " 0 0"));
        QCOMPARE(shown(drill(report("m_516"), "khmc=" + party), names), QStringList(settlement));

        QCOMPARE(shown(report("m_4212"), "spmc"), QStringList({"茶叶", "茶壶", "茶叶", "礼盒"}));
        QCOMPARE(shown(report("m_509"), "spmc"), QStringList({"茶叶", "茶壶", "礼盒"}));
        QCOMPARE(shown(report("m_518"), "rq").filter("03-25"), QStringList());
        QCOMPARE(shown(drill(report("m_501"), "khmc=老王"), "types"),
                 QStringList({"期初应收款", "销售", "销售退货", "收回欠款"}));
    }

    void calcReadsTheReceivables()
    {
        const QTemporaryDir folder;
        const QString workbook = folder.filePath("debts.xls");
        QCOMPARE(pressExport(report("m_501"), "cb_2", workbook), QStringList("报表已成功导出!文件路径为：" + workbook));
        const auto owes = byHand(Party, "owes");
        QCOMPARE(cellsInCalc(workbook).mid(2),
                 QStringList({"客户", "应收款金额", "老王", '#' + owes["老王"].text(), "小李",
                              '#' + owes["小李"].text(), "合计", '#' + byHand(Heading, "ever")["应收款增减"].text()}));
    }
};

int main(int argc, char **argv)
{
    const QTemporaryDir home;
    qputenv("XDG_CONFIG_HOME", home.path().toUtf8());
    qputenv("XDG_DATA_HOME", home.path().toUtf8());
    kestrin application(argc, argv);
    registerAllWindows();
    StoryTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "test_story.moc"
