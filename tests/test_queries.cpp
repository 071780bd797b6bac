// uses: report system opsbench docbench
#include "books.h"
#include "books/money.h"
#include "books/posting.h"
#include "books/sets.h"
#include "books/tables.h"
#include "books/vouchers.h"
#include "docbench/register.h"
#include "frames/lists/form.h"
#include "frames/paper/printing.h"
#include "frames/reports/documentlist.h"
#include "opsbench/register.h"
#include "report/register.h"
#include "runtime/controls/datebox.h"
#include "runtime/controls/questions.h"
#include "shop.h"
#include "system/register.h"
#include "test_person.h"

namespace {

// Drives the query windows of documents and money through their real widgets and checks what they
// list, reopen, delete, print and add up. A test saves documents with keep, opens a window with
// openList, sets its boxes with choose, queries, and reads the result back through numbers,
// readable or everything. The tests share global state: the open database, the current account set
// in gs_cac_name and the operator's rights in gstr_right. Fresh books are therefore opened before
// a test or data row, and the windows are closed before the database afterwards.
constexpr int Cost = 4173, Price = 9000;

// Filled by position, so a test that gives only the money must also pass the client and the goods;
// an empty goods name is enough for money documents.
struct Stored {
    QString types, number, rq, khmc = "张三", spmc = "红富士苹果";
    int money = 0;
};

// Documents are saved as their windows save them.
void keep(const Stored &document)
{
    // A kind that names a lines table is a goods document and is saved as a header with one line.
    // A kind without one is a single row of money. Both go into the account set that gs_cac_name
    // holds at the time of the call.
    const DocumentKind &kind = documentKind(document.types);
    if (!kind.lines.isEmpty()) {
        const Record header = {{"bh", document.number},
                               {"rq", document.rq},
                               {"khmc", document.khmc},
                               {"itemmc", "现金"},
                               {"ready_money", Decimal(document.money)}};
        // One line serves all kinds of goods documents, so it carries the warehouse, price and
        // flag columns of all of them; only the name of the quantity column comes from the kind.
        // With a quantity of 1 and a factor of 1, an amount equals its price. The second cost is
        // 8346, twice the first, so that either can be recognised on screen.
        const Record line = {{"spmc", document.spmc},
                             {"ggdw", "个"},
                             {"mdmc", "仓库"},
                             {"mdmc1", "仓库"},
                             {"mdmc2", "门店"},
                             {"zk", Decimal(1)},
                             {"flag", "增加库存"},
                             {"xscb", Decimal(Cost)},
                             {"spjj1", Decimal(Cost)},
                             {"spjj2", Decimal(2 * Cost)},
                             {"spjj", Decimal(Cost)},
                             {"spsj", Decimal(Price)},
                             {kind.goods.quantity, Decimal(1)}};
        saveDocument(kind, header, {line}, Saving::New);
        return;
    }
    // The sum due is kept 10 above the money that changed hands: a document of 7 has 17 in
    // account_rec. A total taken from the wrong column then cannot come out right by chance.
    const Record row = {{"bh", document.number},
                        {"rq", document.rq},
                        {"types", document.types},
                        {"khmc", document.khmc},
                        {"empname", AdministratorName},
                        {"bank", "现金"},
                        {"account_out", "现金"},
                        {"account_in", "银行"},
                        {"account_rec", Decimal(document.money + 10)},
                        {"ready_money", Decimal(document.money)},
                        {"money_je", Decimal(document.money)}};
    // Vouchers go through their own saving routine, while other money rows, such as transfers
    // between accounts, are stored directly in the table of their kind.
    if (kind.header == "income_outlay")
        saveVoucher(row, Saving::New);
    else
        store(kind.header, row);
}

// What the tables of documents and ledgers hold, as one text for each.
QStringList everything()
{
    // Two snapshots are equal only if the tables hold the same rows in the same order, ids
    // included. The select has no condition on the account set, so a change to the books of
    // another set shows as well. A table without rows still contributes its name, which keeps the
    // entries of two snapshots aligned.
    QStringList result;
    for (const Table &table : tables()) {
        // Tables without a number column hold no documents or ledger entries, so changes to them
        // do not count.
        if (table.numberColumn().isEmpty())
            continue;
        QStringList rows = {table.name};
        for (const Record &row : database().rows("select * from " + table.name + " order by id")) {
            for (const QVariant &value : row.values())
                rows << value.toString();
        }
        result << rows.join('|');
    }
    return result;
}

// All that a person can read in the window's grids and labels.
QString readable(const QWidget &window)
{
    // Cells are taken as formatted for display, with thousands separators, so a caller that looks
    // for a bare number has to remove the commas first. Hidden columns are left out because nobody
    // can read them.
    QStringList texts;
    for (const Grid *grid : window.findChildren<Grid *>()) {
        for (const Column &column : grid->visibleColumns()) {
            for (int row = 0; row < grid->rows().count(); ++row)
                texts << Rows::shown(column, grid->rows().cell(row, column.name));
        }
    }
    for (const QLabel *label : window.findChildren<QLabel *>())
        texts << label->text();
    return texts.join(' ');
}

// Changes a figure of the document in its window and saves it.
void amend(Window &editor, const QString &column, Decimal value)
{
    // Goods windows edit their lines in the grid dw_1; windows without that grid edit a single
    // form. In both cases the figure is changed in the first row.
    auto *lines = editor.findChild<Grid *>("dw_1");
    Rows &rows = lines ? lines->rows() : editor.findChild<Form *>()->rows();
    rows.set(0, column, value);
    for (QPushButton *save : editor.findChildren<QPushButton *>()) {
        // Matched by the start of its text, since the caption may go on after the word. The first
        // match is clicked and ends the search.
        if (save->text().startsWith("保存"))
            return save->click();
    }
}

} // namespace

// Qt Test runs init and cleanup around each data row, so rows do not see one another's documents.
// In several tests the tag of a data row is also the name of the window to open, so those tags
// cannot be reworded freely.
class QueriesTest : public QObject
{
    Q_OBJECT

    template<class List = DocumentList>
    static List *openList(const QString &name)
    {
        // The cast has to fit the window registered under the name: DocumentList for lists that
        // reopen and delete, plain QueryWindow for the others.
        auto *window = dynamic_cast<List *>(openWindow(name));
        // Both ends of the range are set to the same day, so a test sees only documents of
        // 2026-03-31 until it moves a date itself.
        for (const char *day : {"uo_1", "uo_2"})
            f_setdate(window->template findChild<DateBox *>(day), "2026-03-31");
        return window;
    }
    static QStringList numbers(const QueryWindow *window)
    {
        const Rows &rows = window->grid()->rows();
        QStringList result;
        // Lists differ in what they call the number column; djbh is read only where there is no
        // bh.
        for (int row = 0; row < rows.count(); ++row)
            result << rows.text(row, !rows.has("bh") ? "djbh" : "bh");
        return result;
    }
    static void choose(QueryWindow *window, const QString &box, const QString &text)
    {
        // Setting the text of an editable box announces no choice, so the caller has to query
        // afterwards. In a fixed box the text must be one of its entries, or the selection stays
        // as it was.
        auto *choice = window->findChild<ChoiceBox *>(box);
        if (choice->isEditable())
            return choice->setEditText(text);
        choice->setCurrentText(text);
        // A combo box emits activated only for a choice made by the user, so it is emitted here by
        // hand; without it the window would not react to the new entry.
        emit choice->activated(choice->currentIndex());
    }

private slots:
    void initTestCase()
    {
        // Windows are opened by name, so their names have to be registered once before the first
        // test asks for one.
        registerReportWindows();
        registerSystemWindows();
        registerOpsbenchWindows();
        registerDocbenchWindows();
    }
    void init()
    {
        openFreshBooks();
        // The set 甲 comes last on purpose: gs_cac_name keeps the last value, and the tests work in
        // that set. The set 乙 exists so that a test can put documents beside it.
        for (const char *set : {"乙", "甲"}) {
            gs_cac_name = set;
            createAccountSet(set);
        }
    }
    void cleanup()
    {
        // With no answer prepared a question gets No, so closing an editor with unsaved changes
        // neither waits for a person nor saves.
        PreparedAnswers nothingToSave;
        QApplication::closeAllWindows();
        // Windows marked for deletion are destroyed here, while the database is still open, and
        // not during the next test.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        database().close();
    }

    void documentsAreFoundReopenedAndDeleted_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<QString>("list");
        QTest::addColumn<QString>("party"); // its box
        QTest::addColumn<QString>("side");  // chosen first
        // The same kind can appear in its own list and in the money list, so the tag joins the
        // kind and the window to stay unique.
        const auto row = [](const char *types, const char *list, const char *party = "", const char *side = "") {
            QTest::newRow((QByteArray(types) + ' ' + list).data()) << types << list << party << side;
        };
        row("进货", "w_ware_stock_query_dj", "ddlb_1");
        row("销售", "w_ware_sales_query_dj", "ddlb_1");
        row("库存退货", "w_ware_stock_reback_dj", "ddlb_1");
        row("销售退货", "w_ware_sales_reback_dj", "ddlb_1");
        row("库存调拨", "w_ware_stock_remove_dj");
        row("库存损益", "w_ware_stock_income_dj");
        row("库存调价", "w_ware_stock_modifyvalue_dj");
        row("领料出库", "w_ware_stock_struct_dj");
        row("成品入库", "w_ware_stock_struct_dj_rk");
        row("报价单", "w_ware_sales_title_temp");
        row("采购订单", "w_ware_stock_title_temp");
        row("存款取款", "w_account_inout_query");
        // The money list shows one side at a time, so these rows name the side to choose. Sales
        // and returned purchases bring money in; purchases and returned sales, in the next loop,
        // take it out.
        for (const char *types : {"借入款项", "收回欠款", "其他收入", "营业收入", "销售", "库存退货", "预收货款"})
            row(types, "w_report_in_out_query", "", "收入项目");
        for (const char *types : {"营业费用", "其他费用", "支付欠款", "借出款项", "进货", "销售退货", "预付货款"})
            row(types, "w_report_in_out_query", "", "支出项目");
    }
    // Takes one document through its life in a list: found, reopened, amended, kept when deletion
    // is refused or fails, and finally deleted without a trace.
    void documentsAreFoundReopenedAndDeleted()
    {
        QFETCH(QString, types);
        QFETCH(QString, list);
        QFETCH(QString, party);
        QFETCH(QString, side);
        const DocumentKind &kind = documentKind(types);
        PreparedAnswers answers;

        // The first two documents miss the day by a second or less at either end, and the third
        // lies on its first second. Its client and goods contain a quote, a percent sign and an
        // underscore, which would upset a query that took them as SQL or as a pattern.
        keep({types, "20260330-0009", "2026-03-30 23:59:59"});
        keep({types, "20260401-0001", "2026-04-01 00:00:00"});
        keep({types, "20260331-0001", "2026-03-31 00:00:00", "李四's 100%", "香蕉_大"});
        // Another set gets a document with the same number. Finding, amending or deleting by
        // number alone would touch it.
        gs_cac_name = "乙";
        keep({types, "20260331-0002", "2026-03-31 12:00:00"});
        gs_cac_name = "甲";
        // Taken before the document under test is saved, so the comparison at the end demands that
        // deletion undo all that saving and amending did in these tables.
        const QStringList before = everything();
        keep({types, "20260331-0002", "2026-03-31 23:59:59", "张三", "红富士苹果", 5});

        DocumentList *window = openList(list);
        // Opening a list loads nothing; rows come only with the query.
        QCOMPARE(window->grid()->rows().count(), 0);
        if (!side.isEmpty())
            choose(window, "ddlb_1", side);
        window->query();
        QCOMPARE(numbers(window), (QStringList{"20260331-0001", "20260331-0002"}));
        if (!party.isEmpty()) {
            choose(window, party, "李四's 100%");
            window->query();
            QCOMPARE(numbers(window), QStringList("20260331-0001"));
            // An empty text lifts the condition, and the next query brings both documents back for
            // the steps below.
            choose(window, party, {});
            window->query();
        }
        // Lists without a grid of lines skip this check. Where there is one, it has to follow the
        // current row of the list.
        if (auto *lines = window->findChild<Grid *>(list.endsWith("_rk") ? "dw_3" : "dw_2")) {
            window->grid()->go(0);
            QCOMPARE(lines->rows().text(0, "spmc"), "香蕉_大");
        }
        window->grid()->go(1);

        window->reopen();
        QVERIFY(liveWindow(kind.amendWindow));
        QCOMPARE(liveWindow(kind.amendWindow)->parameter(), "20260331-0002");
        const bool isGoods = !kind.lines.isEmpty();
        const Table &changed = table(isGoods ? kind.lines : kind.header);
        // The figure to amend is the quantity for goods, the transferred sum for kinds without a
        // party, and the money paid for the rest.
        const QString figure = isGoods ? kind.goods.quantity : kind.party.isEmpty() ? "money_je" : "ready_money";
        {
            // The Yes is meant for questions while saving and closing. The block ends it, because
            // the first question about deletion further down has to be answered No.
            const PreparedAnswers saving({Answer::Yes});
            amend(*liveWindow(kind.amendWindow), figure, 3);
            closeWindow(kind.amendWindow);
        }
        // The absolute value makes one expectation fit kinds that keep the figure negated. The
        // condition on the set keeps out the document of the same number in 乙.
        QCOMPARE(database().number("select abs(" + figure + ") from " + changed.name + " where cac_name='甲' and " +
                                   changed.numberColumn() + "='20260331-0002'"),
                 Decimal(3));
        f_setdate(window->findChild<DateBox *>("uo_2"), "2999-01-01"); // Stocktaking takes the day of its save.
        window->query();
        // The wider range may list more documents and in another order, so the row is looked up by
        // its number.
        window->grid()->go(int(numbers(window).indexOf("20260331-0002")));
        const QStringList whole = everything();

        // Reading what was said also empties it, so the comparison after the next call sees only
        // the question about deletion.
        answers.said();
        window->remove(); // answered No
        QCOMPARE(answers.said(), QStringList("您确定要删除" + kind.paper + " 20260331-0002 ？"));
        // The database is made to fail at a different statement in each of six passes. The
        // question comes first and the failure is told last, and after all passes the tables must
        // equal the snapshot, so a partly done deletion has to be rolled back.
        for (int statement = 1; statement <= 6; ++statement) {
            database().failAfter(statement);
            answers.next({Answer::Yes});
            window->remove();
            QVERIFY(answers.said().last().startsWith("删除失败!"));
        }
        QCOMPARE(everything(), whole);

        // The editor is open on the document when it is deleted, and the last check of the test
        // requires that it be closed along with it.
        window->reopen(); // and left open
        answers.next({Answer::Yes});
        window->remove();
        QCOMPARE(everything(), before);
        QVERIFY(!numbers(window).contains("20260331-0002"));
        QVERIFY(!liveWindow(kind.amendWindow));
    }

    void missingRightsAreTold_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<QString>("list");
        QTest::addColumn<int>("missing");
        QTest::addColumn<QString>("toReopen"); // what the operator has no right to
        QTest::addColumn<QString>("toDelete");
        const auto row = [](const char *types, const char *list, Right missing, QString toReopen,
                            QString toDelete = {}) {
            // A toDelete left out is null and takes the text of toReopen. An empty but given text
            // means that the action is allowed, so for the row with "" both reopening and deleting
            // must succeed.
            QTest::addRow("%s %s %d", types, list, missing)
                << types << list << int(missing) << toReopen << (toDelete.isNull() ? toReopen : toDelete);
        };
        row("进货", "w_ware_stock_query_dj", rt_doc_modify, "单据修改操作");
        row("进货", "w_ware_stock_query_dj", rt_purchase, "采购进货操作", "进货管理操作");
        row("销售", "w_ware_sales_query_dj", rt_sales, "商品销售操作");
        row("库存退货", "w_ware_stock_reback_dj", rt_purchase_return, "库存退货操作");
        row("销售退货", "w_ware_sales_reback_dj", rt_sales_return, "顾客退货操作");
        row("库存调拨", "w_ware_stock_remove_dj", rt_transfer, "库存调拨操作");
        row("库存损益", "w_ware_stock_income_dj", rt_stock_adjust, "库存损益调整操作");
        row("库存调价", "w_ware_stock_modifyvalue_dj", rt_price_adjust, "库存调价操作");
        row("领料出库", "w_ware_stock_struct_dj", rt_production, "领料加工操作", "领料出库操作");
        row("成品入库", "w_ware_stock_struct_dj_rk", rt_production, "领料加工操作", "成品入库操作");
        row("报价单", "w_ware_sales_title_temp", rt_quotation, "报价单操作");
        row("采购订单", "w_ware_stock_title_temp", rt_purchase_order, "采购订单操作");
        row("存款取款", "w_account_inout_query", rt_account_transfer, "账户转存操作");
        row("借入款项", "w_report_in_out_query", rt_rpt_production, ""); // It needs no other right.
        row("借入款项", "w_report_in_out_query", rt_cash_in, "现金收入操作");
        row("借入款项", "w_report_in_out_query", rt_doc_modify, "单据修改操作");
        row("预付货款", "w_report_in_out_query", rt_doc_modify, "单据修改操作");
        row("预付货款", "w_report_in_out_query", rt_cash_out, "现金支出操作");
        row("销售", "w_report_in_out_query", rt_doc_modify, "单据修改操作"); // no way round the sales list
        row("销售退货", "w_report_in_out_query", rt_sales_return, "顾客退货操作", "商品退货操作");
    }
    void missingRightsAreTold()
    {
        QFETCH(QString, types);
        QFETCH(QString, list);
        QFETCH(int, missing);
        QFETCH(QString, toReopen);
        QFETCH(QString, toDelete);
        keep({types, "20260331-0001", "2026-03-31 10:00:00"});
        const QStringList before = everything();
        // The right is taken away only after the document is saved, so that saving it does not
        // depend on the right under test.
        gstr_right[missing] = "N";
        PreparedAnswers answers({Answer::Yes});
        DocumentList *window = openList(list);
        if (list == "w_report_in_out_query")
            choose(window, "ddlb_1", moneyKinds(true).contains(types) ? "收入项目" : "支出项目");
        window->query();
        window->reopen();
        // Reopening either says nothing and opens the editor, or gives exactly one refusal and
        // opens none. The prepared Yes is still unused afterwards and serves the deletion.
        QCOMPARE(answers.said(), toReopen.isEmpty() ? QStringList() : QStringList("您没有" + toReopen + "权限!"));
        QCOMPARE(!liveWindow(documentKind(types).amendWindow), !toReopen.isEmpty());
        window->remove();
        // The tables must be unchanged exactly when a refusal is expected; where deletion is
        // allowed they have to differ.
        QCOMPARE(everything() == before, !toDelete.isEmpty());
        if (!toDelete.isEmpty())
            QCOMPARE(answers.said(), QStringList("您没有" + toDelete + "权限!"));
    }

    void aMonthIsAskedForByKeys()
    {
        keep({"销售", "20260301-0001", "2026-03-01 08:00:00", "张三", "苹果"});
        keep({"销售", "20260302-0001", "2026-03-02 08:00:00", "李四", "5号电池 AA"});
        keep({"销售", "20260331-0001", "2026-03-31 08:00:00", "张三", "电池aa"});
        keep({"销售", "20260401-0001", "2026-04-01 08:00:00", "张三", "苹果"});
        // Opened without openList, because the dates are to be typed and not set.
        QWidget *window = openWindow("w_ware_sales_query_dj");
        QVERIFY(QTest::qWaitForWindowActive(window));
        const QueryWindow *list = static_cast<QueryWindow *>(window);
        // Two steps back lead from the field that has the focus at first to the first day.
        press(Qt::Key_Backtab);
        press(Qt::Key_Backtab);
        // The days are typed in two forms, one without separators and one with a month of a single
        // digit, and both must be understood.
        type("20260301\t2026-3-31\r"); // goes on to the client
        QCOMPARE(numbers(list), QStringList());
        // The first Return only moved on to the client, so the list was still empty; this second
        // one runs the query.
        type("\r");
        QCOMPARE(numbers(list), (QStringList{"20260301-0001", "20260302-0001", "20260331-0001"}));

        // The keys now go to the list: Down leads from the first row to the second, and Return
        // reopens it.
        press(Qt::Key_Down);
        type("\r");
        QVERIFY(liveWindow("w_ware_sales_modify"));
        QCOMPARE(liveWindow("w_ware_sales_modify")->parameter(), "20260302-0001");
    }

    void anEmptyListTellsOfMissingRights_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<int>("refusals"); // to delete, or also to reopen
        QTest::newRow("w_ware_sales_query_dj") << "销售" << 0;
        QTest::newRow("w_ware_stock_reback_dj") << "库存退货" << 0;
        QTest::newRow("w_ware_stock_remove_dj") << "库存调拨" << 1;
        QTest::newRow("w_ware_stock_income_dj") << "库存损益" << 1;
        QTest::newRow("w_ware_stock_struct_dj") << "领料出库" << 1;
        QTest::newRow("w_ware_stock_title_temp") << "采购订单" << 2;
        QTest::newRow("w_account_inout_query") << "存款取款" << 2;
    }
    void anEmptyListTellsOfMissingRights()
    {
        // No document is saved here, so the list stays empty and there is nothing to delete or
        // reopen.
        QFETCH(QString, types);
        QFETCH(int, refusals);
        PreparedAnswers answers;
        DocumentList *window = openList(QTest::currentDataTag());
        const auto tryAll = [&] {
            window->query();
            window->remove();
            window->reopen();
        };
        tryAll();
        QCOMPARE(answers.said(), QStringList());
        // The window is already open when the right goes, so the refusals depend on rights read at
        // the moment of the action. With all rights the same actions said nothing.
        gstr_right[documentKind(types).right] = "N";
        tryAll();
        QCOMPARE(answers.said().filter("权限").size(), refusals);
    }

    void linesAreFoundByGoods_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<QString>("party");
        // Tells whether the goods box must match the whole name or only a part of it.
        QTest::addColumn<bool>("whole");
        QTest::newRow("w_ware_stock_query") << "进货"
                                            << "ddlb_2" << false;
        QTest::newRow("w_ware_sales_query") << "销售"
                                            << "ddlb_2" << false;
        QTest::newRow("w_ware_stock_remove_h") << "库存调拨"
                                               << "" << true;
        QTest::newRow("w_ware_stock_reback_h") << "库存退货"
                                               << "" << false;
        QTest::newRow("w_ware_sales_reback_h") << "销售退货"
                                               << "" << false;
    }
    void linesAreFoundByGoods()
    {
        QFETCH(QString, types);
        QFETCH(QString, party);
        QFETCH(bool, whole);
        keep({types, "20260331-0001", "2026-03-31 08:00:00", "张三", "苹果"});
        keep({types, "20260331-0002", "2026-03-31 09:00:00", "李四", "红富士苹果"});
        keep({types, "20260331-0003", "2026-03-31 10:00:00", "张三", "香蕉"});
        keep({types, "20260401-0001", "2026-04-01 00:00:00", "张三", "苹果"});
        auto *window = openList<QueryWindow>(QTest::currentDataTag());
        window->query();
        QCOMPARE(numbers(window).size(), 3);
        choose(window, "ddlb_1", "苹果");
        window->query();
        // Of 苹果, 红富士苹果 and 香蕉, a partial match finds the first two and a whole match only the
        // first. The fourth document is out of range.
        QCOMPARE(numbers(window).size(), whole ? 1 : 2);
        if (!party.isEmpty()) {
            // Both conditions hold together: two documents have matching goods, but only one of
            // them belongs to 李四.
            choose(window, party, "李四");
            window->query();
            QCOMPARE(numbers(window), QStringList("20260331-0002"));
        }
        // The percent sign has to be taken literally. As a wildcard it would list rows, although
        // no goods have it in their name.
        choose(window, "ddlb_1", "%");
        window->query();
        QCOMPARE(numbers(window), QStringList());
    }

    void noFigureGivesACostAway_data()
    {
        QTest::addColumn<QString>("types");
        const std::pair<const char *, const char *> lists[] = {
            {"w_ware_stock_query_dj", "进货"},      {"w_ware_stock_query", "进货"},
            {"w_ware_sales_query_dj", "销售"},      {"w_ware_stock_reback_dj", "库存退货"},
            {"w_ware_stock_reback_h", "库存退货"},  {"w_ware_sales_reback_dj", "销售退货"},
            {"w_ware_stock_remove_dj", "库存调拨"}, {"w_ware_stock_remove_h", "库存调拨"},
            {"w_ware_stock_income_dj", "库存损益"}, {"w_ware_stock_modifyvalue_dj", "库存调价"},
            {"w_ware_stock_struct_dj", "领料出库"}, {"w_ware_stock_struct_dj_rk", "成品入库"},
            {"w_ware_stock_title_temp", "采购订单"}};
        for (const auto &[list, types] : lists)
            QTest::newRow(list) << types;
    }
    void noFigureGivesACostAway()
    {
        QFETCH(QString, types);
        // The money of a sale is its selling price, which may be seen. For other kinds it is the
        // cost, so their totals have to be hidden too.
        keep({types, "20260331-0001", "2026-03-31 10:00:00", "张三", "苹果", types.startsWith("销售") ? Price : Cost});
        for (const char *hidden : {"N", "Y"}) {
            gstr_right[rt_hide_cost] = hidden;
            // The window is destroyed at the end of each pass, so the next one is built anew under
            // the changed right.
            const std::unique_ptr<QueryWindow> window(openList<QueryWindow>(QTest::currentDataTag()));
            window->query();
            const QString shown = readable(*window).remove(',');
            QVERIFY(shown.contains("20260331-0001"));
            // Both costs are looked for, 4173 and 8346, since a window may show either the old or
            // the new price.
            for (const int cost : {Cost, 2 * Cost})
                QVERIFY2(!costsHidden() || !shown.contains(QString::number(cost)), qPrintable(shown));
            // Without this opposite check, a window that shows no cost to anyone would pass the
            // test.
            QVERIFY(costsHidden() || shown.contains(QString::number(Cost)));
        }
    }

    void theListKeepsItsPlaceAndItsLinesFollow()
    {
        for (int i = 1; i <= 4; ++i)
            keep({"销售", QString::number(i), "2026-03-31 10:00:00", "张三", QString("商品%1").arg(i)});
        DocumentList *window = openList("w_ware_sales_query_dj");
        const auto goods = [&] { return window->findChild<Grid *>("dw_2")->rows().text(0, "spmc"); };
        window->query();
        // The query makes the first row current, so one step down reaches document 2.
        QTest::keyClick(window->grid(), Qt::Key_Down);
        QCOMPARE(goods(), "商品2");
        // It is an hour earlier than the others and therefore sorts first. Document 2 moves from
        // the second row to the third and must stay current, with its lines.
        keep({"销售", "5", "2026-03-31 09:00:00"});
        window->query();
        QCOMPARE(numbers(window), (QStringList{"5", "1", "2", "3", "4"}));
        QCOMPARE(goods(), "商品2");

        const PreparedAnswers answers({Answer::Yes});
        // After a deletion the document that followed becomes current, here number 3.
        window->remove();
        QCOMPARE(goods(), "商品3");
        // The list still shows the row, but its document is gone, so reopening must not leave an
        // editor open.
        deleteDocument(documentKind("销售"), "3"); // elsewhere
        window->reopen();
        QVERIFY(!liveWindow("w_ware_sales_modify"));
        // This client has no documents, and with an empty list the grid of lines must be emptied
        // as well.
        choose(window, "ddlb_1", "李四");
        window->query();
        QCOMPARE(goods(), "");
    }

    void printingAsksAndShowsWhatIsCurrent_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<QString>("question");
        QTest::addColumn<QString>("printed");
        const QString usual = "是否按当前选定的单据打印?";
        QTest::newRow("w_ware_sales_query_dj") << "销售"
                                               << "是否打印选中单据 20260331-0002 ？"
                                               << "20260331-0002";
        QTest::newRow("w_ware_stock_query_dj") << "进货" << usual << "20260331-0002";
        QTest::newRow("w_ware_stock_query") << "进货" << usual << "进货明细表";
        QTest::newRow("w_account_inout_query") << "存款取款" << usual << "帐户转存明细表";
    }
    void printingAsksAndShowsWhatIsCurrent()
    {
        QFETCH(QString, types);
        QFETCH(QString, question);
        QFETCH(QString, printed);
        // The registered choosers outlive this call and use the list without capturing it, so it
        // has to be static; it is cleared for each data row.
        static QStringList titles;
        titles.clear();
        for (const char *name : {"w_printchoose", "w_print_preview"}) {
            // Takes the place of the print windows and notes what would be printed: the number if
            // the job names a document, otherwise the title of its pages. Returning nothing stands
            // for a window closed without a choice.
            registerChooser(name, [](const Record &job) {
                titles << (job.has("bh") ? job.text("bh") : job.value("pages").value<Printable>().title);
                return std::nullopt;
            });
        }
        keep({types, "20260331-0001", "2026-03-31 10:00:00"});
        keep({types, "20260331-0002", "2026-03-31 11:00:00"});
        auto *window = openList<QueryWindow>(QTest::currentDataTag());
        {
            // Nothing has been queried yet, so even a Yes must not lead to printing.
            const PreparedAnswers nothingListed({Answer::Yes});
            window->print();
        }
        window->query();
        window->grid()->go(1);
        PreparedAnswers answers({Answer::No, Answer::Yes});
        window->print();
        // Covers both the print of the empty list and the one answered No.
        QCOMPARE(titles, QStringList());
        window->print();
        QCOMPARE(answers.said(), QStringList(2, question));
        QCOMPARE(titles.size(), 1);
        QVERIFY2(titles.first().contains(printed), qPrintable(titles.first()));
    }

    void anotherDocumentIsReopenedAfterTheCloseQuestion()
    {
        keep({"销售", "1", "2026-03-31 10:00:00"});
        keep({"销售", "2", "2026-03-31 11:00:00"});
        DocumentList *window = openList("w_ware_sales_query_dj");
        window->query();
        QWidget *rows = window->grid()->viewport();
        // A double click on the empty space below the rows still reopens the current one. Item
        // views receive mouse events in their viewport, hence the click there.
        QTest::mouseDClick(rows, Qt::LeftButton, {}, rows->rect().bottomLeft()); // below them
        QVERIFY(liveWindow("w_ware_sales_modify"));
        // The change is not saved, which is what makes the editor ask before it gives way to
        // another document.
        liveWindow("w_ware_sales_modify")->findChild<Grid *>("dw_1")->rows().set(0, "xssl", Decimal(5));

        PreparedAnswers answers;
        window->reopen(); // the same: it only comes forward
        QCOMPARE(answers.said(), QStringList());
        window->grid()->go(1);
        // The question gets No, so the change is dropped and the same editor window goes on to
        // document 2.
        window->reopen();
        QCOMPARE(answers.said(), QStringList("正在编辑的单据尚未保存，是否保存?"));
        QCOMPARE(liveWindow("w_ware_sales_modify")->parameter(), "2");
    }

    void theMoneyListStaysNarrowedUntilItIsQueried()
    {
        keep({"销售", "1", "2026-03-31 10:00:00"});
        keep({"收回欠款", "2", "2026-03-31 10:00:00", "张三", "", 7});
        keep({"收回欠款", "3", "2026-03-31 10:00:00", "张三", "", 8});
        DocumentList *money = openList("w_report_in_out_query");
        choose(money, "ddlb_1", "收入项目");
        money->query();
        // Choosing a kind narrows the rows already loaded, without a new query, and the deletion
        // below must not bring the other kinds back.
        choose(money, "ddlb_2", "收回欠款");
        QTest::keyClick(money->findChild<ChoiceBox *>("ddlb_2"), Qt::Key_Return);
        PreparedAnswers answers({Answer::Yes});
        money->remove();
        QCOMPARE(numbers(money), QStringList("3"));
        QVERIFY(readable(*money).contains("共 1 条　　收入金额 8.00"));

        // Paper says what the rows are, not what the boxes say by now.
        f_setdate(money->findChild<DateBox *>("uo_1"), "2026-01-01");
        choose(money, "ddlb_1", "支出项目");
        QCOMPARE(money->subtitle(), "2026-03-31 至 2026-03-31　　收支方向：收入项目　　单据类型：收回欠款");
        answers.said();
        money->remove(); // a row of the other side
        QCOMPARE(answers.said(), QStringList());

        choose(money, "ddlb_1", "收入项目");
        // Only a new query takes up the changed day and the side; it also drops the narrowing, so
        // the sale is listed again.
        money->query();
        QCOMPARE(numbers(money), (QStringList{"1", "3"}));
        QCOMPARE(money->subtitle(), "2026-01-01 至 2026-03-31　　收支方向：收入项目");
    }

    void moneyIsReceivedAndPaid()
    {
        // The journal keeps the refunds of returns negated.
        keep({"销售", "1", "2026-03-30 10:00:00", "张三", "", 50});
        keep({"库存退货", "2", "2026-03-31 10:00:00", "张三", "", -20});
        keep({"收回欠款", "3", "2026-03-31 23:59:59", "张三", "", 7});
        keep({"进货", "4", "2026-03-31 00:00:00", "张三", "", 30});
        keep({"销售退货", "5", "2026-03-31 10:00:00", "张三", "", -5});
        keep({"营业费用", "6", "2026-04-01 00:00:00", "张三", "", 900});
        store("itemmc_list", {{"itemmc", "银行"}});
        // The opening balance is dated after all the days asked for and is still counted in the
        // balances below.
        store("income_outlay", {{"types", "建账金额"},
                                {"bh", "期初现金"},
                                {"bank", "现金"},
                                {"rq", "2026-12-01 00:00:00"},
                                {"ready_money", Decimal(100)}});
        store("account_inout", {{"bh", "7"},
                                {"rq", "2026-03-31 18:00:00"},
                                {"account_out", "现金"},
                                {"account_in", "银行"},
                                {"money_je", Decimal(40)}});

        DocumentList *money = openList("w_report_in_out_query");
        PreparedAnswers answers;
        money->query();
        // Without a side there is nothing to query, so the window asks for one.
        QCOMPARE(answers.said(), QStringList("请选择查询单据类型"));
        choose(money, "ddlb_1", "收入项目");
        money->query();
        // Received on the day are 20 refunded for returned purchases and 7 collected, 27 together;
        // the sale of 50 is a day too early.
        QCOMPARE(money->grid()->rows().sum("compute_2"), Decimal(27));
        choose(money, "ddlb_2", "库存退货");
        QCOMPARE(numbers(money), QStringList("2"));
        choose(money, "ddlb_1", "支出项目");
        money->query();
        // Paid on the day are 30 for purchases and 5 refunded to a client; the expense of 900
        // falls on the next day.
        QCOMPARE(money->grid()->rows().sum("compute_3"), Decimal(35));

        auto *balances = openList<QueryWindow>("w_report_day_bank_query");
        const auto row = [&](int row) {
            QStringList result;
            // The loop variable hides the function of the same name, so the call has to be
            // qualified with the global scope.
            for (const char *column : {"itemmc", "money_account", "money_income", "money_outlay", "money_sum"})
                result << Rows::shown(::column(column), balances->grid()->rows().cell(row, column));
            return result.join(' ');
        };
        balances->query();
        // Cash starts with the opening 100 and the 50 of the day before. It receives 27 and pays
        // 30, 5 and the 40 moved to the bank, so 150 + 27 - 75 leaves 102.
        QCOMPARE(row(0), "现金 150.00 27.00 75.00 102.00");
        QCOMPARE(row(1), "银行 0.00 40.00 0.00 40.00");
        f_setdate(balances->findChild<DateBox *>("uo_2"), "2026-03-30"); // The first day follows it.
        balances->query();
        // On the day before, only the opening 100 comes first, and the sale adds 50.
        QCOMPARE(row(0), "现金 100.00 50.00 0.00 150.00");
        QCOMPARE(balances->subtitle(), "2026-03-30 至 2026-03-30");
        QCOMPARE(f_getdate(balances->findChild<DateBox *>("uo_1")), "2026/03/30");
    }

    // Works out the balances a second way, from the document tables, and compares them with the
    // window over a larger set of generated documents.
    void closingBalancesAreAllThatWasReceivedAndPaid()
    {
        const Shop shop = {.goods = 10, .parties = 10, .documentsADay = 20};
        shop.open();
        database().transaction([&] {
            for (int step = 0; step < 200; ++step)
                shop.work(step);
        });
        // From the documents themselves, not from the journal.
        const auto sum = [](const QString &from, const QString &column = "abs(ready_money)") {
            return database().number("select " + total(column) + " from " + from);
        };
        const auto vouchers = [&](bool income) {
            return sum("income_outlay where types in ('" + moneyKinds(income).join("','") + "')");
        };
        const Decimal moved = sum("account_inout", "money_je");
        // Cash is what sales, returned purchases and income vouchers brought in, less what their
        // opposites paid out and what was moved to the bank. Absolute values are added because the
        // sign is given by the side.
        const Decimal cash = sum("ware_sales_title") + sum("ware_stock_reback_title") + vouchers(true) -
                             sum("ware_stock_title") - sum("ware_sales_reback_title") - vouchers(false) - moved;
        // Without transfers the bank would be zero and its comparison below would prove nothing.
        QVERIFY(moved > 0);

        auto *balances = openList<QueryWindow>("w_report_day_bank_query");
        // A later first day only shifts sums from received and paid into the opening balance, so
        // the closing balances must be the same for all three.
        for (const char *firstDay : {"2023-01-01", "2023-01-05", "2026-03-31"}) {
            f_setdate(balances->findChild<DateBox *>("uo_1"), firstDay);
            balances->query();
            const Rows &rows = balances->grid()->rows();
            QCOMPARE(rows.number(0, "money_sum"), cash);
            QCOMPARE(rows.number(1, "money_sum"), moved);
            QCOMPARE(rows.sum("money_account") + rows.sum("money_income") - rows.sum("money_outlay"), cash + moved);
        }
    }

    void aRepairIsNoVoucher()
    {
        keep({"营业收入", "20260331-0001", "2026-03-31 10:00:00"});
        // The repair bears the number of the voucher, and that alone marks the row as one this
        // list may not reopen or delete.
        store("repair_title", {{"djbh", "20260331-0001"}});
        PreparedAnswers answers({Answer::Yes});
        DocumentList *money = openList("w_report_in_out_query");
        choose(money, "ddlb_1", "收入项目");
        money->query();
        const QStringList before = everything();
        money->remove();
        money->reopen();
        // One message for each attempt, and although Yes is prepared, neither the tables nor the
        // windows change.
        QCOMPARE(answers.said().size(), 2);
        QCOMPARE(everything(), before);
        QVERIFY(!liveWindow("w_kestrin_income"));
    }
};

// The macro supplies the main function. The generated file is included after it because a class
// with Q_OBJECT that is defined in a source file needs its meta-object code in the same unit.
QTEST_MAIN(QueriesTest)
#include "test_queries.moc"
