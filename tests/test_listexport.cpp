// uses: xls

// A list leaves the program as a workbook: the export button of a report, from the file dialog to the cells.

#include "books.h"
#include "books/tables.h"
#include "exported.h"
#include "frames/paper/printing.h"
#include "frames/reports/query.h"
#include "runtime/data/settings.h"
#include "test_person.h"
#include "xls/register.h"

#include <QFileDialog>

namespace {

const char *const Button = "cb_9";
// The period that openList sets, as the second row of the sheet spells it.
const QString March = "2026-03-01 至 2026-03-31";

// Registers the view under one fixed name, opens it and sets the period to March, but runs no
// query. The next call closes this window, so a test can work with only one of these lists at a
// time.
QueryWindow *openList(const QueryView &view, const QList<Criterion> &criteria = {})
{
    closeWindow("w_list");
    registerQuery("w_list",
                  {.title = "应收款", .views = {view}, .criteria = criteria, .controls = {.workbook = Button}});
    auto *window = static_cast<QueryWindow *>(openWindow("w_list"));
    window->findChild<CriteriaBar *>()->setPeriod({QDate(2026, 3, 1), QDate(2026, 3, 31)});
    return window;
}

// Opens a list that shows these rows.
QueryWindow *listOf(const QString &columns, const Records &records)
{
    // The lambda keeps its own copy of the records, so the window can load them again after the
    // arguments are gone.
    QueryWindow *window =
        openList({.columns = columns, .order = "", .load = [=](Rows &rows, const QueryRun &) { rows.load(records); }});
    window->query();
    return window;
}

// Opens the list without running it. The two boxes work differently: the goods are part of the
// query and need query(), while the warehouse filters rows that are already loaded. The amount,
// jhje, is the column that goes away when costs are hidden.
QueryWindow *stockMoves()
{
    return openList({.from = "stock_log", .columns = "rq spmc mdmc jhsl $jhje"},
                    {{"sle_1", "商品", "spmc", Condition::Contains},
                     {.control = "sle_2", .caption = "仓库", .column = "mdmc", .filter = RowFilter()}});
}

// This folder holds an earlier export, which a failed one must leave alone.
struct Folder : QTemporaryDir {
    // The base class has made the directory by the time this is initialised, so filePath() already
    // works. The name has its ending, so the export adds none and meets this very file.
    const QString file = filePath("old.XLS");

    Folder()
    {
        QFile old(file);
        old.open(QIODevice::WriteOnly);
        old.write("old");
    }

    // Counts hidden files too, so a half-written or temporary file left beside the old one also
    // fails the test.
    bool isUntouched() const
    {
        QFile old(file);
        return old.open(QIODevice::ReadOnly) && old.readAll() == "old" &&
               QDir(path()).entryList(QDir::Files | QDir::Hidden).size() == 1;
    }
    QString question() const { return "文件 " + file + " 已经存在,是否继续?"; }
};

} // namespace

// The tests share one set of stock movements, which they only read, and each opens its own window.
// They press the export button and then read the file back, or compare the messages that came up
// on the way.
class ListExportTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_settings;

private slots:
    void initTestCase()
    {
        // The settings go to a folder of the test's own, and this must come before the windows and
        // the books are opened, as they might read them. One test below stores a paper size.
        qputenv("XDG_CONFIG_HOME", m_settings.path().toUtf8());
        registerXlsWindows();
        openFreshSet();
        // The first movement lies a day before March and must not show up. The other four add up
        // to 1.5 + 2 + 3 + 4 = 10.5.
        const std::tuple<const char *, const char *, const char *, const char *> moves[] = {
            {"2026-02-28 00:00:00", "白酒", "东", "9"},
            {"2026-03-01 00:00:00", "白酒", "东", "1.5"},
            {"2026-03-02 09:30:00", "红酒", "东", "2"},
            {"2026-03-03 00:00:00", "黄酒", "西", "3"},
            {"2026-03-04 00:00:00", "大米", "东", "4"}};
        database().transaction([&] {
            for (const auto &[rq, spmc, mdmc, jhsl] : moves) {
                store("stock_log", {{"rq", rq},
                                    {"spmc", spmc},
                                    {"mdmc", mdmc},
                                    {"jhsl", Decimal::parse(jhsl)},
                                    {"jhje", Decimal(777)}});
            }
        });
    }
    // One test takes away the right to see costs, so each starts again with full rights.
    void init() { gstr_right = fullRights(); }
    void cleanupTestCase() { closeWindowsAndBooks(); }

    void aListBecomesASheet()
    {
        const ExportedSheet sheet =
            exported(listOf("khmc=客户 je=余额", {{{"khmc", "甲"}, {"je", Decimal::parse("1200.50")}},
                                                  {{"khmc", "=1+1"}, {"je", Decimal(-200)}},
                                                  {{"khmc", "007"}, {"je", Decimal()}}}),
                     Button);
        // Title, period and captions come first, then the records and the total. A # marks a cell
        // that holds a number. The null balance leaves its cell empty and adds nothing: 1200.5 -
        // 200 = 1000.5.
        QCOMPARE(sheet.rows,
                 QStringList({"应收款", March, "客户|余额", "甲|#1200.5", "=1+1|#-200", "007", "合计|#1000.5"}));
        QCOMPARE(sheet.merged, QStringList({"A1:B1", "A2:B2"}));
        // The empty cell of the third customer must still exist, or the frame would have a gap.
        // The two merged rows at the top have no frame.
        for (int row = 0; row < 7; ++row) {
            QCOMPARE(sheet.cells[row].size(), 2);
            QCOMPARE(sheet.cells[row][0].framed, row >= 2);
            QCOMPARE(sheet.cells[row][1].framed, row >= 2);
        }
        QCOMPARE(sheet.cells[4][1].format, "0.00");
        QCOMPARE(sheet.cells[6][1].format, "0.00");
    }

    void aTextStaysAText()
    {
        // Typed into a spreadsheet, many of these would turn into a formula, a number or a date,
        // or lose zeros, digits or blanks.
        const QStringList names = {"=SUM(A1:A9)", "+86", "-5", "@甲", "00123", "690123456789012345",
                                   "2026-03-01",  "1e5", "?",  "!",   "5\"管", " 甲 "};
        Records records;
        for (const QString &name : names)
            records << Record{{"spmc", name}};
        const ExportedSheet sheet = exported(listOf("spmc", records), Button);
        // The first three rows are title, period and captions. There is no total, since the only
        // column is text.
        QCOMPARE(sheet.rows.mid(3), names);
        QVERIFY(sheet.file.all(0x0006).isEmpty()); // This would be a formula.
    }

    void theSheetHasWhatTheWindowShows()
    {
        QueryWindow *window = stockMoves();
        // Before a query has run, the period stays empty although its boxes are filled, and the
        // totals are zero.
        QCOMPARE(exported(window, Button).rows.mid(1),
                 QStringList({"", "日期|商品名称|仓库|数量|金额", "合计|||#0|#0"}));

        // The query finds three wines in March, and the filter then drops the one in the other
        // warehouse. That leaves 2 and 1.5, sorted downwards, with totals of 3.5 and 2 * 777 =
        // 1554.
        auto *boxes = window->findChild<CriteriaBar *>();
        boxes->setText("sle_1", "酒");
        window->query();
        boxes->setText("sle_2", "东");
        emit boxes->filtered({});
        window->grid()->rows().sortBy({"jhsl"}, Qt::DescendingOrder);
        boxes->setText("sle_1", "米"); // This is typed but never run.
        const ExportedSheet sheet = exported(window, Button);
        // The criteria are those of the last query, not what the box says now.
        QCOMPARE(sheet.rows[1], March + Gap + "商品：酒" + Gap + "仓库：东");
        QCOMPARE(sheet.rows.mid(3), QStringList({"#2026-03-02 09:30|红酒|东|#2|#777", "#2026-03-01|白酒|东|#1.5|#777",
                                                 "合计|||#3.5|#1554"}));
        QCOMPARE(sheet.cells[4][3].format, "");
    }

    void aHiddenCostIsNowhereInTheFile()
    {
        gstr_right[rt_hide_cost] = "Y";
        QueryWindow *window = stockMoves();
        window->query();
        const ExportedSheet sheet = exported(window, Button);
        // The caption, the figures and the total of the amount must all be gone, not merely
        // invisible in a column without width.
        QCOMPARE(sheet.rows[2], "日期|商品名称|仓库|数量");
        QCOMPARE(sheet.rows.last(), "合计|||#10.5");
        QVERIFY(!sheet.rows.join('|').contains("777"));
    }

    // A spreadsheet program would show ### for a figure and cut a text that has too little room.
    void everythingHasRoom()
    {
        constexpr double Letter = 12.0 / 7; // A Chinese letter of 9 points is 12 pixels wide, and a character is 7.
        // Reads the width of each column from its record: the column's index is at offset 0 and
        // the width, in 1/256 of a character, at offset 4. The map puts them in the order of the
        // columns.
        const auto widths = [](const ExportedSheet &sheet) {
            QMap<int, double> characters;
            for (const BiffRecord &column : sheet.file.all(0x007D))
                characters[column.at<quint16>(0)] = column.at<quint16>(4) / 256.0;
            return characters.values();
        };
        // Even without rows, the only column must hold the period above it: 23 characters at half
        // a letter each take 23 * 12 / 7 / 2, about 19.7.
        QVERIFY(widths(exported(listOf("mdmc", {}), Button)).first() > March.size() * Letter / 2);

        const Record row = {{"rq", "2026-03-02 09:30:00"}, {"spmc", QString(30, u'酒')}, {"je", Decimal(-99999999)}};
        const QList<double> wide = widths(exported(listOf("rq spmc je sl=本期累计发出数量", Records(20, row)), Button));
        // The date and time have 16 characters, which is 8 letters. The amount is as wide as its
        // total, not its rows: 20 * -99999999 gives -1999999980.00, 14 characters or 7 letters.
        // The last column is as wide as its caption of 8 letters.
        const QList<double> needed = {8 * Letter, 30 * Letter, 7 * Letter, 8 * Letter}; // A digit is half as wide.
        QCOMPARE(wide.size(), needed.size());
        for (int column = 0; column < wide.size(); ++column)
            QVERIFY2(wide[column] >= needed[column] && wide[column] < 1.5 * needed[column],
                     QByteArray::number(wide[column]));
    }

    // With three names of 18 letters the printout stays upright on A4, but the roomier sheet doesn't fit.
    void theSheetIsOnePageAcross()
    {
        constexpr int A4 = 9, A5 = 11, B5 = 13;
        // Each case has the paper that is set, the letters in each of three names, the paper code
        // expected in the file and whether the page stays upright. The two sizes given as numbers
        // become A4.
        const std::tuple<const char *, int, int, bool> cases[] = {
            {"A5", 2, A5, true},        {"A5", 13, A5, false},     {"B5", 2, B5, true},  {"24.1x14", 13, A4, true},
            {"24.1x14", 18, A4, false}, {"7.6x200", 13, A4, true}, {"A4", 13, A4, true}, {"A4", 18, A4, false}};
        for (const auto &[paper, letters, code, portrait] : cases) {
            setSetting("print/paper", paper);
            const QString name(letters, u'酒');
            const QueryWindow *window = listOf("spmc khmc mdmc", {{{"spmc", name}, {"khmc", name}, {"mdmc", name}}});
            const XlsReader file = exported(window, Button).file;
            // This record holds the page setup: the paper at offset 0, the pages across and down
            // at 6 and 8, and flags at 10, where bit 2 means upright. One across and zero down
            // lets a long list run over as many pages as it needs.
            const BiffRecord setup = file.all(0x00A1).value(0);
            QCOMPARE(setup.at<quint16>(0), code);
            QCOMPARE(bool(setup.at<quint16>(10) & 2), portrait);
            QVERIFY(file.all(0x0081).value(0).at<quint16>(0) & 0x0100); // The sheet is fitted, and not scaled.
            QCOMPARE(std::pair(setup.at<quint16>(6), setup.at<quint16>(8)), (std::pair<quint16, quint16>(1, 0)));
        }
    }

    void theLastRowOfTheSheet()
    {
        const Record row = {{"khmc", "甲"}, {"je", Decimal(1)}};
        // With title, period, captions and total, 65532 records fill exactly the 65536 rows that
        // the format allows.
        QueryWindow *window = listOf("khmc je", Records(65532, row));
        const ExportedSheet full = exported(window, Button);
        QCOMPARE(full.rows.size(), 65536);
        QCOMPARE(full.rows.last(), "合计|#65532");

        // One more record makes 65537 rows. The refusal comes after the user has agreed to
        // overwrite, so the old file must survive that answer.
        window->grid()->rows().add(row);
        const Folder folder;
        QCOMPARE(pressExport(window, Button, folder.file, {Answer::Yes}),
                 QStringList({folder.question(), "工作表最多只能有65536行、256列，文件没有保存!"}));
        QVERIFY(folder.isUntouched());
    }

    void theLastColumnOfTheSheet()
    {
        QList<Column> columns;
        for (int column = 1; column <= 257; ++column)
            columns << Column{.name = 'c' + QString::number(column), .caption = QString::number(column)};
        // This grid stands alone without a report window, so it gets a button of its own, as its
        // child, for pressExport to find.
        Grid grid(columns);
        connect(button(Button, {}, &grid), &QPushButton::clicked, [&] { wf_output(grid, "宽表"); });
        const Folder folder;
        QCOMPARE(pressExport(&grid, Button, folder.file, {Answer::Yes}),
                 QStringList({folder.question(), "报表的列数不能大于256列,生成文件失败!"}));
        QVERIFY(folder.isUntouched());

        // Hidden columns don't count: 256 are left, which just fits, and the last one, at index
        // 255, has the caption 257.
        grid.setColumnsHidden({"c1"});
        QCOMPARE(exported(&grid, Button).cells.value(2).value(255).value, "257");
    }

    void theUserChoosesTheFile()
    {
        const QueryWindow *window = stockMoves();
        const Folder folder;
        // A cancelled dialog ends without a message. The name "old" is completed first and so
        // meets the existing file, and a folder that doesn't exist is reported without a question.
        QCOMPARE(pressExport(window, Button, {}), QStringList());
        QCOMPARE(pressExport(window, Button, folder.filePath("old"), {Answer::No}), QStringList(folder.question()));
        QCOMPARE(pressExport(window, Button, folder.filePath("missing/new")),
                 QStringList("指定的文件路径不能写入数据,请检查!"));
        QVERIFY(folder.isUntouched());

        QCOMPARE(pressExport(window, Button, folder.file, {Answer::Yes}),
                 QStringList({folder.question(), "报表已成功导出!文件路径为：" + folder.file}));
        QCOMPARE(ExportedSheet(folder.file).rows.value(0), "应收款");
        // Neither the window shown meanwhile nor the waiting cursor may outlast the export.
        QVERIFY(!liveWindow("w_tipsabc"));
        QVERIFY(!QApplication::overrideCursor());
    }

    void theFileGetsItsEnding()
    {
        const QueryWindow *window = stockMoves();
        const QTemporaryDir folder;
        // Only .xls, in capitals or not, counts as the ending. Others are kept as part of the
        // name, so a.xlsx becomes a.xlsx.XLS.
        const std::pair<QString, QString> cases[] = {
            {"应收款2026.12.26", ".XLS"}, {"a.xlsx", ".XLS"}, {"XLS", ".XLS"}, {"b.xls", ""}, {"c.1.XLS", ""}};
        for (const auto &[name, added] : cases) {
            const QString typed = folder.filePath(name), stored = typed + added;
            QCOMPARE(pressExport(window, Button, typed), QStringList("报表已成功导出!文件路径为：" + stored));
            // The same typed name now meets the file just written, and the question must give the
            // completed path.
            QCOMPARE(pressExport(window, Button, typed), QStringList("文件 " + stored + " 已经存在,是否继续?"));
        }
    }

    void theRealFileDialog()
    {
        const Folder folder;
        QFile::copy(folder.file, folder.filePath("small.xls"));
        QFile::copy(folder.file, folder.filePath("other.txt"));
        const auto chosen = [&](const QString &typed) {
            // The person must be ready before the dialog opens, because askWhereToSave returns
            // only when it is closed.
            const Person person("save_file", [&](QWidget &window) {
                static_cast<QFileDialog &>(window).setDirectory(folder.path());
                const auto *files = window.findChild<QAbstractItemView *>("listView");
                // The dialog reads the folder in the background, so this waits for it. It lists
                // old.XLS and small.xls, as the filter ignores case, but not other.txt.
                QTRY_COMPARE(files->model()->rowCount(files->rootIndex()), 2);
                type(typed);
            });
            return askWhereToSave("保存", "Excel Files (*.XLS)", "XLS");
        };
        QCOMPARE(chosen("new\r"), folder.filePath("new.XLS"));
        QCOMPARE(chosen("small.xls\r"), folder.filePath("small.xls"));
        // Without the Enter key, the name isn't accepted and the answer is empty.
        QCOMPARE(chosen("given up"), "");
    }

    void theWarehousesAreExported()
    {
        database().transaction([] {
            database().run("delete from mdmc_list");
            for (const QString name : {"西库", "东库"})
                store("mdmc_list", {{"mdmc", name}});
            // This row belongs to another account set and must stay out of the sheet. The other
            // two are stored in reverse, so the sheet also shows that they get sorted.
            database().run("insert into mdmc_list (mdmc, cac_name) values ('别家的库', '乙')");
        });
        const Window *window = openWindow("w_xls");
        QCOMPARE(exported(window, "cb_1").rows, QStringList({"仓库列表", "", "仓库", "东库", "西库"}));
        window->findChild<QPushButton *>("cb_2")->click();
        QVERIFY(!liveWindow("w_xls"));
    }

    void theClockRuns()
    {
        const Window *window = openWindow("w_timer");
        QVERIFY(window->windowFlags().testFlag(Qt::WindowStaysOnTopHint));
        const auto *label = window->findChild<QLabel *>("st_1");
        const QString first = label->text();
        QVERIFY(QTime::fromString(first, "hh:mm:ss").isValid());
        // The check is repeated while events are handled, so the window's clock can tick in
        // between.
        QTRY_VERIFY(label->text() != first);
    }
};

QTEST_MAIN(ListExportTest)
#include "test_listexport.moc"
