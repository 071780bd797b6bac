// uses: docbench opsbench system temp
// What the question before a save says of new names. It must tell exactly those that the save then adds to the lists.
#include "books/names.h"
#include "books/tables.h"
#include "desk.h"
#include "docbench/register.h"
#include "opsbench/register.h"
#include "system/register.h"
#include "temp/register.h"

#include <QMessageBox>
#include <QTimer>

namespace {

const QString Question = "是否确认保存单据?";

// Returns every name in the lists, as "客户：张三".
QSet<QString> listedNames()
{
    QSet<QString> result;
    const std::pair<Role, QString> lists[] = {{Role::Goods, "商品"},     {Role::Account, "帐户"},
                                              {Role::Warehouse, "仓库"}, {Role::Category, "分类"},
                                              {Role::Unit, "单位"},      {Role::Specification, "规格"}};
    for (const auto &[role, caption] : lists) {
        for (const QString &name : namesOf(role))
            result << caption + "：" + name;
    }
    for (const char *flag : {"客户", "供货商"}) {
        for (const QString &name : namesOf(Role::Party, flag))
            result << QString(flag) + "：" + name;
    }
    return result;
}

// Returns the names that the questions told, in the same form.
QSet<QString> toldNames(const QStringList &said)
{
    QSet<QString> result;
    for (const QString &text : said) {
        if (!text.startsWith(Question + '\n'))
            continue;
        for (const QString &line : text.split('\n').sliced(1)) {
            for (const QString &name : line.section("：", 1).split("、"))
                result << line.section("：", 0, 0).mid(1) + "：" + name;
        }
    }
    return result;
}

void typeInto(const Desk &desk, const QString &box, const QString &text)
{
    auto *line = desk.find<QWidget>(box)->findChild<QLineEdit *>();
    line->selectAll();
    line->insert(text);
    desk.find<ChoiceBox>(box)->settle();
}

// Types a new name or a 2 into each cell of a line.
void fillLine(const Desk &desk, const QString &grid, const QString &tableName)
{
    auto *lines = desk.find<Grid>(grid);
    for (const Column &column : lines->visibleColumns()) {
        if (column.readOnly || column.name == "zk" || column.name == "flag" || column.kind == Kind::Moment)
            continue;
        const Role role = table(tableName).roleOf(column.name);
        if (column.kind == Kind::Number || role != Role::None)
            desk.type(lines, 0, column.name, column.kind == Kind::Number ? "2" : "新" + column.name);
    }
}

} // namespace

class NewNamesTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        registerDocbenchWindows();
        registerOpsbenchWindows();
        registerSystemWindows();
        registerTempWindows();
    }
    void init() { openFruitShop(); }
    void cleanup() { closeWindowsAndBooks(); }

    void theQuestionTellsWhatTheSaveAdds_data()
    {
        QTest::addColumn<QString>("window");
        QTest::addColumn<QString>("boxes"); // These get a new name.
        QTest::addColumn<QString>("lines"); // The name of the grid, the button that adds a line, and the table
        QTest::addColumn<int>("added");
        const std::tuple<const char *, const char *, const char *, int> cases[] = {
            {"w_ware_stock", "ddlb_1 ddlb_4", "dw_1 cb_1 ware_stock_mx", 7},
            {"w_ware_stock_reback", "ddlb_1 ddlb_4", "dw_1 cb_1 ware_stock_reback_mx", 7},
            {"w_ware_sales", "ddlb_1 ddlb_4", "dw_1 cb_1 ware_sales_mx", 7},
            {"w_ware_sales_reback", "ddlb_1 ddlb_4", "dw_1 cb_1 ware_sales_reback_mx", 7},
            {"w_ware_stock_remove", "", "dw_1 cb_1 ware_stock_remove_mx", 6},
            {"w_ware_stock_income_temp", "", "dw_1 cb_1 ware_stock_income_mx", 5},
            {"w_ware_stock_modifyvalue_temp", "ddlb_1", "dw_1 cb_1 ware_stock_modifyvalue_mx", 6},
            {"w_ware_stock_strcuct_ck", "", "dw_1 cb_1 ware_stock_struct_ck_mx", 5},
            {"w_ware_stock_strcuct_rk", "", "dw_1 cb_1 ware_stock_struct_rk_mx", 5},
            {"w_ware_sales_temp", "ddlb_1", "dw_1 cb_1 ware_sales_temp_mx", 0},
            {"w_ware_stock_temp", "ddlb_1", "dw_1 cb_1 ware_stock_temp_mx", 0},
            {"w_repair_temp", "khmc mdmc", "dw_2 cb_2 repair_mx", 0},
            {"w_kestrin_income", "khmc bank", "", 2},
            {"w_kestrin_outlay", "khmc bank", "", 2},
            {"w_account_inout", "account_in", "", 1},
            {"w_ware_stock_setvalue", "", "dw_1 cb_1 ware_stock_setvalue", 5},
            {"w_kestrin_income_setvalue", "", "dw_1 cb_1 income_outlay", 1},
            {"w_report_cred_temp", "", "dw_1 cb_1 report_cred", 1},
            {"w_report_debt_temp", "", "dw_1 cb_1 report_debt", 1},
        };
        for (const auto &[window, boxes, lines, added] : cases)
            QTest::newRow(window) << window << boxes << lines << added;
    }
    void theQuestionTellsWhatTheSaveAdds()
    {
        QFETCH(QString, window);
        QFETCH(QString, boxes);
        QFETCH(QString, lines);
        QFETCH(int, added);
        PreparedAnswers person;
        const Desk desk(window);
        for (const QString &box : boxes.split(' ', Qt::SkipEmptyParts))
            typeInto(desk, box, "新" + box);
        if (!lines.isEmpty()) {
            desk.press(lines.section(' ', 1, 1));
            fillLine(desk, lines.section(' ', 0, 0), lines.section(' ', 2));
        }
        for (const char *amount : {"ready_money", "money_je"}) {
            if (auto *box = lines.isEmpty() ? desk.find<AmountBox>(amount) : nullptr) {
                box->setFocus();
                box->selectAll();
                box->insert("5");
                box->settle();
            }
        }
        if (auto *paying = desk.find<ChoiceBox>("account_out")) {
            paying->setCurrentIndex(0);
            emit paying->activated(0);
        }
        const QSet<QString> before = listedNames();
        person.said();
        if (window != "w_repair_temp") // It asks only whether to print.
            person.next({Answer::Yes});
        desk.press(lines.isEmpty() ? "cb_1" : window == "w_repair_temp" ? "cb_6" : "cb_3");
        const QStringList said = person.said();
        QVERIFY2(!said.join('\n').contains("失败"), qPrintable(said.join('\n')));
        const QSet<QString> fresh = listedNames() - before;
        QCOMPARE(toldNames(said), fresh);
        QVERIFY2(fresh.size() == added, qPrintable(QStringList(fresh.values()).join(' ') + said.join('\n')));
    }

    void anAmendmentBringsOnlyItsNewGoodsBack()
    {
        PreparedAnswers person({Answer::Yes});
        QString number;
        {
            const Desk desk("w_ware_sales");
            number = desk.number();
            desk.party("张三");
            desk.press("cb_1");
            desk.type(0, "spmc", "苹果");
            desk.type(0, "mdmc", "后库");
            desk.press("cb_3");
        }
        QCOMPARE(person.said().first(),
                 Question + "\n新客户：张三\n新仓库：后库\n新分类：水果\n新规格：大\n新单位：箱");
        database().run("delete from commod");
        database().run("delete from mdmc_list where mdmc='后库'");
        const Desk desk("w_ware_sales_modify", number);
        desk.press("cb_1");
        for (const char *goods : {"梨", "桃", "杏", "李"}) {
            desk.type(desk.rows().count() - 1, "spmc", goods);
            desk.press("cb_1");
        }
        desk.rows().remove(desk.rows().count() - 1);
        person.next({Answer::Yes});
        desk.press("cb_3");
        QCOMPARE(person.said().first(), Question + "\n新商品：梨、桃、杏……共 4 个\n新仓库：后库");
        QCOMPARE(namesOf(Role::Goods).size(), 4);
        person.next({Answer::Yes});
        const Desk again("w_ware_sales");
        again.party("张三");
        again.press("cb_1");
        again.type(0, "spmc", "梨");
        again.press("cb_3");
        QCOMPARE(person.said().first(), Question);
    }

    void theNamesStandBelowTheQuestionAsPlainText()
    {
        const Desk desk("w_ware_sales");
        desk.party("<b>张三</b>");
        desk.press("cb_1");
        desk.type(0, "spmc", "苹果");
        QString question, names;
        QTimer::singleShot(0, [&] {
            auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
            question = box->text();
            for (const QLabel *label : box->findChildren<QLabel *>()) {
                if (label->textFormat() == Qt::PlainText && label->text() == box->informativeText())
                    names = label->text();
            }
            box->reject();
        });
        desk.press("cb_3");
        QCOMPARE(question, Question);
        QVERIFY2(names.startsWith("新客户：<b>张三</b>\n"), qPrintable(names));
        const PreparedAnswers no;
        desk.window->close();
    }
};

QTEST_MAIN(NewNamesTest)
#include "test_newnames.moc"
