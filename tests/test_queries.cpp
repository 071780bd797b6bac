// uses: report system opsbench docbench
#include "books.h"
#include "books/posting.h"
#include "books/sets.h"
#include "books/tables.h"
#include "docbench/register.h"
#include "frames/query.h"
#include "opsbench/register.h"
#include "postgres.h"
#include "report/register.h"
#include "runtime/questions.h"
#include "system/register.h"
#include "test_person.h"

namespace {

struct Stored {
    QString types, number, rq, khmc = "张三", spmc = "红富士苹果";
    int money = 0;
};

// Goods documents are saved as their windows save them; vouchers have a row in each of their tables.
void keep(const Stored &document)
{
    const DocumentKind &kind = documentKind(document.types);
    if (!kind.lines.isEmpty()) {
        const Record header = {{"bh", document.number},
                               {"rq", document.rq},
                               {"khmc", document.khmc},
                               {"itemmc", "现金"},
                               {"ready_money", Decimal(document.money)}};
        const Record line = {{"spmc", document.spmc}, {"ggdw", "个"},        {"mdmc", "仓库"},
                             {"mdmc1", "仓库"},       {"mdmc2", "仓库"},     {"zk", Decimal(1)},
                             {"xscb", Decimal(2)},    {"spjj1", Decimal(2)}, {"spjj2", Decimal(3)},
                             {"spjj", Decimal(2)},    {"spsj", Decimal(4)},  {kind.goods.quantity, Decimal(1)}};
        saveDocument(kind, header, {line}, Saving::New);
        return;
    }
    Record row = {{"bh", document.number},
                  {"rq", document.rq},
                  {"types", document.types},
                  {"khmc", document.khmc},
                  {"bank", "现金"},
                  {"account_rec", Decimal(document.money)},
                  {"ready_money", Decimal(document.money)},
                  {"money_je", Decimal(document.money)}};
    for (const char *name : {"in_ex_log", "report_cred"}) {
        if (kind.header == "income_outlay")
            store(name, row);
    }
    store(kind.header, row);
}

// What every table holds, as one text for each.
QStringList everything()
{
    QStringList result;
    for (const Table &table : tables()) {
        QStringList rows = {table.name};
        for (const Record &row : database().rows("select * from " + table.name + " order by id")) {
            for (const QVariant &value : row.values())
                rows << value.toString();
        }
        result << rows.join('|');
    }
    return result;
}

// Stands in for the window that a document is reopened in.
class Editor : public Window
{
};

} // namespace

class QueriesTest : public QObject
{
    Q_OBJECT

    static QueryWindow *openList(const QString &name)
    {
        auto *window = static_cast<QueryWindow *>(openWindow(name));
        for (const char *day : {"uo_1", "uo_2"})
            f_setdate(window->findChild<DateBox *>(day), "2026-03-31");
        return window;
    }
    static QStringList numbers(const QueryWindow *window)
    {
        const Rows &rows = window->grid()->rows();
        QStringList result;
        for (int row = 0; row < rows.count(); ++row)
            result << rows.text(row, rows.column("bh") < 0 ? "djbh" : "bh");
        return result;
    }
    static void choose(QueryWindow *window, const QString &box, const QString &text)
    {
        window->findChild<ChoiceBox *>(box)->setText(text);
        emit window->findChild<ChoiceBox *>(box)->edited(false);
    }

private slots:
    void initTestCase()
    {
        for (const DocumentKind &kind : documentKinds())
            registerWindow<Editor>(kind.amendWindow);
        registerReportWindows();
        registerSystemWindows();
        registerOpsbenchWindows();
        registerDocbenchWindows();
    }
    void init()
    {
        database().open(freshBooks());
        prepareBooks();
        gstr_user = {AdministratorId, AdministratorName};
        for (const char *set : {"乙", "甲"}) {
            gs_cac_name = set;
            createAccountSet(set);
        }
        gstr_right = fullRights();
    }
    void cleanup()
    {
        PreparedAnswers nothingToSave;
        QApplication::closeAllWindows();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        database().close();
    }

    void documentsAreFoundReopenedAndDeleted_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<QString>("list");
        QTest::addColumn<QString>("party"); // its box
        QTest::addColumn<QString>("side");  // chosen first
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
        for (const char *types : {"借入款项", "收回欠款", "其他收入", "营业收入", "销售", "库存退货", "预收货款"})
            row(types, "w_report_in_out_query", "", "收入项目");
        for (const char *types : {"营业费用", "其他费用", "支付欠款", "借出款项", "进货", "销售退货", "预付货款"})
            row(types, "w_report_in_out_query", "", "支出项目");
    }
    void documentsAreFoundReopenedAndDeleted()
    {
        QFETCH(QString, types);
        QFETCH(QString, list);
        QFETCH(QString, party);
        QFETCH(QString, side);
        const DocumentKind &kind = documentKind(types);
        PreparedAnswers answers;

        keep({types, "20260330-0009", "2026-03-30 23:59:59"});
        keep({types, "20260401-0001", "2026-04-01 00:00:00"});
        keep({types, "20260331-0001", "2026-03-31 00:00:00", "李四's 100%", "香蕉_大"});
        gs_cac_name = "乙";
        keep({types, "20260331-0002", "2026-03-31 12:00:00"});
        gs_cac_name = "甲";
        const QStringList before = everything();
        keep({types, "20260331-0002", "2026-03-31 23:59:59"});
        const QStringList whole = everything();

        QueryWindow *window = openList(list);
        QCOMPARE(window->grid()->rows().count(), 0);
        if (!side.isEmpty())
            choose(window, "ddlb_1", side);
        window->query();
        QCOMPARE(numbers(window), (QStringList{"20260331-0001", "20260331-0002"}));
        if (!party.isEmpty()) {
            choose(window, party, "李四's 100%");
            window->query();
            QCOMPARE(numbers(window), QStringList("20260331-0001"));
            choose(window, party, {});
            window->query();
        }
        QVERIFY(window->find("20260331-0002"));
        QCOMPARE(window->grid()->currentRow(), 1);
        if (!kind.lines.isEmpty()) {
            QVERIFY(window->find("蕉_"));
            QCOMPARE(window->grid()->currentRow(), 0);
            QVERIFY(!window->find("蕉%大")); // not a pattern
            if (auto *lines = window->findChild<Grid *>(list.endsWith("_rk") ? "dw_3" : "dw_2"))
                QCOMPARE(lines->rows().text(0, "spmc"), "香蕉_大");
        }
        window->find("20260331-0002");
        QVERIFY(!window->find("20260331"));

        window->reopen();
        QVERIFY(liveWindow(kind.amendWindow));
        QCOMPARE(liveWindow(kind.amendWindow)->parameter(), "20260331-0002");
        if (const auto *lines = liveWindow(kind.amendWindow)->findChild<Grid *>("dw_1"))
            QCOMPARE(lines->rows().text(0, "spmc"), "红富士苹果");
        closeWindow(kind.amendWindow);

        answers.said();
        window->remove(); // answered No
        QCOMPARE(answers.said(), QStringList("您确定要删除" + kind.paper + " 20260331-0002 ？"));
        for (int statement = 1; statement <= 6; ++statement) {
            database().failAfter(statement);
            answers.next({Answer::Yes});
            window->remove();
            QVERIFY(answers.said().value(1).startsWith("删除失败!"));
        }
        QCOMPARE(everything(), whole);

        gstr_right[kind.right] = "N";
        window->remove();
        window->reopen();
        QCOMPARE(answers.said(), QStringList({kind.refusal, kind.refusal}));
        gstr_right[kind.right] = "Y";
        answers.next({Answer::Yes});
        window->remove();
        QCOMPARE(everything(), before);
        QCOMPARE(numbers(window), QStringList("20260331-0001"));
    }

    void aMonthIsAskedForByKeys()
    {
        keep({"销售", "20260301-0001", "2026-03-01 08:00:00", "张三", "苹果"});
        keep({"销售", "20260302-0001", "2026-03-02 08:00:00", "李四", "5号电池 AA"});
        keep({"销售", "20260331-0001", "2026-03-31 08:00:00", "张三", "电池aa"});
        keep({"销售", "20260401-0001", "2026-04-01 08:00:00", "张三", "苹果"});
        QWidget *window = openWindow("w_ware_sales_query_dj");
        QVERIFY(QTest::qWaitForWindowActive(window));
        const QueryWindow *list = static_cast<QueryWindow *>(window);
        press(Qt::Key_Backtab);
        press(Qt::Key_Backtab);
        type("20260301\t2026-3-31\r"); // goes on to the client
        QCOMPARE(numbers(list), QStringList());
        type("\r");
        QCOMPARE(numbers(list), (QStringList{"20260301-0001", "20260302-0001", "20260331-0001"}));

        // Each search for the same goes on from the last.
        for (const int row : {1, 2, 1}) {
            QTest::keyClick(window, Qt::Key_F, Qt::ControlModifier);
            type("Aa\r");
            QCOMPARE(list->grid()->currentRow(), row);
        }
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
        QFETCH(QString, types);
        QFETCH(int, refusals);
        PreparedAnswers answers;
        QueryWindow *window = openList(QTest::currentDataTag());
        const auto tryAll = [&] {
            window->query();
            window->remove();
            window->reopen();
            window->print();
            window->find("红");
        };
        tryAll();
        QCOMPARE(answers.said(), QStringList());
        gstr_right[documentKind(types).right] = "N";
        tryAll();
        QCOMPARE(answers.said(), QStringList(refusals, documentKind(types).refusal));
    }

    void linesAreFoundByGoods_data()
    {
        QTest::addColumn<QString>("types");
        QTest::addColumn<QString>("party");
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
        QueryWindow *window = openList(QTest::currentDataTag());
        window->query();
        QCOMPARE(numbers(window).size(), 3);
        choose(window, "ddlb_1", "苹果");
        window->query();
        QCOMPARE(numbers(window).size(), whole ? 1 : 2);
        if (!party.isEmpty()) {
            choose(window, party, "李四");
            window->query();
            QCOMPARE(numbers(window), QStringList("20260331-0002"));
        }
        choose(window, "ddlb_1", "%");
        window->query();
        QCOMPARE(numbers(window), QStringList());
    }

    void costsAreHidden_data()
    {
        QTest::addColumn<QString>("grid");
        QTest::addColumn<QString>("columns");
        QTest::newRow("w_ware_stock_query_dj") << "dw_2"
                                               << "spjj ysje";
        QTest::newRow("w_ware_sales_query_dj") << "dw_2"
                                               << "xscb";
        QTest::newRow("w_ware_stock_reback_dj") << "dw_2"
                                                << "spjj ysje";
        QTest::newRow("w_ware_sales_reback_dj") << "dw_2"
                                                << "xscb";
        QTest::newRow("w_ware_stock_remove_dj") << "dw_2"
                                                << "spjj dbje";
        QTest::newRow("w_ware_stock_income_dj") << "dw_2"
                                                << "spjj tzje";
        QTest::newRow("w_ware_stock_modifyvalue_dj") << "dw_2"
                                                     << "spjj1 spjj2";
        QTest::newRow("w_ware_stock_struct_dj") << "dw_2"
                                                << "spjj ysje";
        QTest::newRow("w_ware_stock_struct_dj_rk") << "dw_3"
                                                   << "spjj ysje";
        QTest::newRow("w_ware_stock_query") << "dw_1"
                                            << "spjj jhje";
        QTest::newRow("w_ware_stock_reback_h") << "dw_1"
                                               << "spjj jhje";
        QTest::newRow("w_ware_stock_remove_h") << "dw_1"
                                               << "spjj dbje";
    }
    void costsAreHidden()
    {
        QFETCH(QString, grid);
        QFETCH(QString, columns);
        for (const char *hidden : {"N", "Y"}) {
            gstr_right[rt_hide_cost] = hidden;
            const QueryWindow *window = openList(QTest::currentDataTag());
            const Grid *shown = window->findChild<Grid *>(grid);
            for (const QString &column : columns.split(' ')) {
                QVERIFY(shown->rows().column(column) >= 0);
                QCOMPARE(shown->isColumnHidden(shown->rows().column(column)), costsHidden());
            }
            delete window;
        }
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

        QueryWindow *money = openList("w_report_in_out_query");
        PreparedAnswers answers;
        money->query();
        QCOMPARE(answers.said(), QStringList("请选择查询单据类型"));
        choose(money, "ddlb_1", "收入项目");
        money->query();
        QCOMPARE(money->grid()->rows().sum("compute_2"), Decimal(27));
        choose(money, "ddlb_2", "库存退货");
        QCOMPARE(numbers(money), QStringList("2"));
        choose(money, "ddlb_1", "支出项目");
        money->query();
        QCOMPARE(money->grid()->rows().sum("compute_3"), Decimal(35));

        QueryWindow *balances = openList("w_report_day_bank_query");
        const auto row = [&](int row) {
            QStringList result;
            for (const char *column : {"itemmc", "money_account", "money_income", "money_outlay", "money_sum"})
                result << Rows::shown(::column(column), balances->grid()->rows().cell(row, column));
            return result.join(' ');
        };
        balances->query();
        QCOMPARE(row(0), "现金 150.00 27.00 75.00 102.00");
        QCOMPARE(row(1), "银行 0.00 40.00 0.00 40.00");
        f_setdate(balances->findChild<DateBox *>("uo_2"), "2026-03-01");
        balances->query();
        QCOMPARE(row(0), "现金 150.00 0.00 0.00 150.00");
    }

    void aServerAnswersToo()
    {
        Postgres server;
        if (!server.missing().isEmpty())
            QSKIP(qPrintable(server.missing()));
        database().open(server.freshBooks());
        prepareBooks();
        createAccountSet("甲");
        const QList<std::pair<QString, QString>> lists = {
            {"进货", "w_ware_stock_query_dj w_ware_stock_query"},
            {"销售", "w_ware_sales_query_dj w_ware_sales_query w_report_in_out_query"},
            {"库存退货", "w_ware_stock_reback_dj w_ware_stock_reback_h"},
            {"销售退货", "w_ware_sales_reback_dj w_ware_sales_reback_h"},
            {"库存调拨", "w_ware_stock_remove_dj w_ware_stock_remove_h"},
            {"库存损益", "w_ware_stock_income_dj"},
            {"存款取款", "w_account_inout_query w_report_day_bank_query"},
        };
        for (int i = 0; i < lists.size(); ++i)
            keep({lists[i].first, QString("20260331-%1").arg(i), "2026-03-31 10:00:00"});
        PreparedAnswers answers;
        for (const auto &[types, windows] : lists) {
            for (const QString &name : windows.split(' ')) {
                QueryWindow *window = openList(name);
                if (name == "w_report_in_out_query")
                    choose(window, "ddlb_1", "收入项目");
                else if (auto *goods = window->findChild<ChoiceBox *>("ddlb_1"); goods && !name.endsWith("_dj"))
                    goods->setText("红富士苹果");
                window->query();
                QVERIFY2(window->grid()->rows().count() > 0, qPrintable(name));
                window->find("苹果");
            }
        }
        QCOMPARE(answers.said(), QStringList());
    }

    void aRepairIsNoVoucher()
    {
        keep({"营业收入", "20260331-0001", "2026-03-31 10:00:00"});
        store("repair_title", {{"djbh", "20260331-0001"}});
        PreparedAnswers answers({Answer::Yes});
        QueryWindow *money = openList("w_report_in_out_query");
        choose(money, "ddlb_1", "收入项目");
        money->query();
        const QStringList before = everything();
        money->remove();
        money->reopen();
        QCOMPARE(answers.said().size(), 2);
        QCOMPARE(everything(), before);
        QVERIFY(!liveWindow("w_kestrin_income"));
    }
};

QTEST_MAIN(QueriesTest)
#include "test_queries.moc"
