// uses: docbench opsbench system temp
// What the question before a save tells: exactly the new names that the save then adds to the lists, and what perhaps
// nobody meant.
#include "books/names.h"
#include "books/renaming.h"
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
            // A line such as 新客户：张三 loses its first character 新 and is cut at the colon, and
            // several names in one line are separated by 、. The line 新仓库：前库、后库 thus gives 仓库：前库
            // and 仓库：后库, the form that listedNames() uses.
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

void startWithApples(const Desk &desk, const QString &party)
{
    desk.party(party);
    desk.press("cb_1");
    desk.type(0, "spmc", "苹果");
}

// Types a new name or a 2 into each cell of a line.
void fillLine(const Desk &desk, const QString &grid, const QString &tableName)
{
    auto *lines = desk.find<Grid>(grid);
    for (const Column &column : lines->visibleColumns()) {
        if (column.readOnly || column.name == "zk" || column.name == "flag" || column.kind == Kind::Moment)
            continue;
        // The table of the lines tells which columns hold names of a list. Other text columns stay
        // as they are. The column spmc gets 新spmc, so each column brings a name of its own.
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
    // Qt Test also runs init() and cleanup() around every data row. Each row thus starts in new
    // books, where the names added by the row before are not yet listed.
    void init() { openFruitShop(); }
    void cleanup() { closeWindowsAndBooks(); }

    void theQuestionTellsWhatTheSaveAdds_data()
    {
        QTest::addColumn<QString>("window");
        QTest::addColumn<QString>("boxes"); // These get a new name.
        QTest::addColumn<QString>("lines"); // The name of the grid, the button that adds a line, and the table
        QTest::addColumn<int>("added");
        // The last number counts the names from the boxes and the line together. w_ware_stock has
        // two boxes and five names in its line, which makes 7; w_ware_stock_income_temp has no
        // box, which leaves 5. With 0, the typed names stay out of the lists and the question must
        // not tell any.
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
        // The windows without lines get 5 in whichever of these amount boxes they have. find()
        // gives null for a name that the window lacks.
        for (const char *amount : {"ready_money", "money_je"}) {
            if (auto *box = lines.isEmpty() ? desk.find<AmountBox>(amount) : nullptr) {
                box->setFocus();
                box->selectAll();
                box->insert("5");
                box->settle();
            }
        }
        // setCurrentIndex() does not emit activated(), which Qt keeps for choices made by the
        // person, so the test emits it. The paying account is one that exists already, so only
        // account_in adds a name.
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
        // For the rows that expect 0, a save that failed would look right too, so 失败, a failure,
        // must not appear in the messages.
        QVERIFY2(!said.join('\n').contains("失败"), qPrintable(said.join('\n')));
        const QSet<QString> fresh = listedNames() - before;
        // Told and added names must match both ways: a name told but not added fails here as well
        // as one added in silence.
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
            startWithApples(desk, "张三");
            desk.type(0, "mdmc", "后库");
            desk.press("cb_3");
        }
        QCOMPARE(person.said().first(),
                 Question + "\n新客户：张三\n新仓库：后库\n新分类：水果\n新规格：大\n新单位：箱");
        // The goods and the warehouse vanish from the lists while the saved sale still uses both.
        // The customer stays listed, so the amendment must not tell him again.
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
        // Four new goods are cut to three and a total. 苹果 on the first line was already in the
        // document, so it is neither told nor put back, and the list holds 4 goods afterwards. The
        // warehouse does come back.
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

    void anUntouchedCopyIsTold_data()
    {
        QTest::addColumn<QString>("lines"); // "+" adds a copy of the last line, "-0" removes the first
        QTest::addColumn<QString>("told");
        const std::pair<const char *, const char *> cases[] = {
            {"", ""},
            {"+", "最后一行：苹果"},
            {"+ 0.quantity=3 0.price=7", "最后一行：苹果"},
            {"+ 0.spmc=梨", "最后一行：苹果"},
            {"0.price=7 + + -1", "最后一行：苹果"},
            {"+ + -0", "最后一行：苹果"},
            {"+ -1", ""},
            {"+ -0", ""},
            {"+ 1.spmc=梨 + -1", ""},
            {"+ 1.quantity=2", ""},
            {"+ 1.spdemo=急", ""},
            {"+ 1.spmc=梨", ""},
            {"+ 1.spmc=苹果", ""}, // The second piece is typed like the first.
            {"+ 1.quantity=1", ""},
            {"+ 1.quantity=2 + 2.quantity=3", ""},
            {"+ + 2.spmc=梨", "第2行：苹果"}, // Somebody has pressed the button twice.
            {"+ 1.spmc=梨 + + + 4.spmc=桃", "第3行：梨 第4行：梨"},
            {"+ +", "第2行：苹果 最后一行：苹果"},
            {"+ + + + + + + + + +",
             "第2行：苹果 第3行：苹果 第4行：苹果 第5行：苹果 第6行：苹果 第7行：苹果 第8行：苹果 "
             "第9行：苹果 第10行：苹果 ……共 10 行重复"},
            {"0.spmc= +", ""}, // These lines have no goods yet.
            {"+ scan", "第2行：苹果"},
            {"scan", ""},
        };
        for (const auto &[lines, told] : cases)
            QTest::newRow(lines) << lines << told;
    }
    void anUntouchedCopyIsTold()
    {
        QFETCH(QString, lines);
        QFETCH(QString, told);
        int scans = 0;
        // The count makes odd calls find the goods and even calls return nothing, so that a press
        // of cb_5 that asks again after a find comes to an end.
        registerChooser("w_sptm_query", [&](const Record &) { // It finds the goods once.
            return ++scans % 2 ? goodsWithBarcode("690") : std::nullopt;
        });
        const QHash<QString, QString> sale = {{"quantity", "xssl"}, {"price", "spsj"}};
        const QHash<QString, QString> purchase = {{"quantity", "jhsl"}, {"price", "spjj"}};
        for (const auto &[window, names] : {std::pair("w_ware_sales", sale), {"w_ware_stock", purchase}}) {
            if (lines.contains("scan") && names == purchase)
                continue;
            PreparedAnswers person;
            const Desk desk(window);
            startWithApples(desk, "零售客户");
            for (const QString &step : lines.split(' ', Qt::SkipEmptyParts)) {
                const QString column = step.section('.', 1).section('=', 0, 0);
                if (step == "+" || step == "scan")
                    desk.press(step == "+" ? "cb_1" : "cb_5");
                else if (step.startsWith('-'))
                    desk.rows().remove(step.mid(1).toInt());
                else
                    desk.type(step.section('.', 0, 0).toInt(), names.value(column, column), step.section('=', 1));
            }
            desk.press("cb_3");
            // Only the lines that contain 重复 concern repeats. The fixed wording 只是上一行的重复 is then
            // cut out, so a case holds just 最后一行：苹果 or 第2行：苹果.
            const QStringList notes = person.said().first().split('\n').filter("重复");
            QCOMPARE(notes.join(' ').remove("只是上一行的重复"), told);
        }
    }

    // One payment by phone, one sale for a colleague or one late slip mustn't move all that follow.
    void whatHasStayedIsTold()
    {
        for (const char *account : {"现金", "微信"})
            learnName(Role::Account, account);
        for (const char *seller : {"小张", "小李"})
            store("emp_czy", {{"empname", seller}, {"idbh", 100}});
        const QString today = QDate::currentDate().toString("yyyyMMdd");
        const QDate late = QDate::currentDate().addDays(-1);
        // All rows run in one open window, so each depends on the ones before. 微信 is chosen in the
        // second document and not told there. In the third it has only stayed, so it is told, and
        // in the fourth it is told no more. 小赵 is told even when just chosen; he is not among the
        // sellers stored above. A date that has stayed is told each time, until today is typed.
        const std::pair<QString, QString> documents[] = {
            // What is chosen in the document, and what its question adds.
            {"", ""},
            {"ddlb_4=微信", ""},
            {"", "帐户：微信"},
            {"", ""}, // It is no longer rare.
            {"ddlb_4=现金 ddlb_3=小张", ""},
            {"", "业务员：小张"},
            {"ddlb_3=小赵", "业务员：小赵"},
            {"ddlb_4=微信", "业务员：小赵"},
            {"ddlb_4=现金 ddlb_3=小李 uo_1=" + late.toString("yyyyMMdd"), ""},
            {"ddlb_3=系统管理员", "日期：" + late.toString(Qt::ISODate)},
            {"", "日期：" + late.toString(Qt::ISODate)},
            {"uo_1=" + today, ""},
            {"rename", ""},
        };
        PreparedAnswers person;
        const Desk desk("w_ware_sales");
        // keyClicks() below types into the focus widget, and the application has none until a
        // window is active.
        QVERIFY(QTest::qWaitForWindowActive(desk.window));
        for (const auto &[chosen, told] : documents) {
            for (const QString &box : chosen.split(' ', Qt::SkipEmptyParts)) {
                if (box == "rename") {
                    // The account is renamed while the document is open. The box must follow
                    // without the new name being told as one that nobody meant.
                    renameEverywhere({Role::Account, "现金", "店内现金"});
                } else if (box.startsWith("uo_1")) {
                    desk.find<QWidget>("uo_1")->setFocus(Qt::TabFocusReason);
                    QTest::keyClicks(QApplication::focusWidget(), box.section('=', 1));
                } else {
                    typeInto(desk, box.section('=', 0, 0), box.section('=', 1));
                }
            }
            startWithApples(desk, "零售客户");
            person.said();
            person.next({Answer::Yes, Answer::No, Answer::Yes}); // Save it, don't print it, and go on.
            desk.press("cb_3");
            QStringList note = person.said().first().split('\n');
            // The question itself and the lines of new names are checked in other tests. What is
            // left are the notes on account, salesman and date.
            note.removeIf([](const QString &line) { return line == Question || line.startsWith("新"); });
            QCOMPARE(note.join('\n'), told);
        }
    }

    void anAmendmentTellsOnlyASalesmanWhoIsNewInIt()
    {
        PreparedAnswers person({Answer::Yes});
        QString number;
        {
            const Desk desk("w_ware_sales");
            number = desk.number();
            startWithApples(desk, "零售客户");
            desk.press("cb_3");
        }
        // The sale now has another salesman and an old date. Saved again unchanged, it must tell
        // neither, because both came with the document.
        database().run("update ware_sales_title set ywy='老周', rq=?", {QDateTime(QDate(2026, 3, 2), QTime(9, 0))});
        const Desk desk("w_ware_sales_modify", number);
        person.said();
        desk.press("cb_3");
        QCOMPARE(person.said().first(), Question);
        typeInto(desk, "ddlb_3", "小赵");
        desk.press("cb_3");
        QCOMPARE(person.said().first(), Question + "\n业务员：小赵");
    }

    void theNamesStandBelowTheQuestionAsPlainText()
    {
        const Desk desk("w_ware_sales");
        startWithApples(desk, "<b>张三</b>");
        QString question, names;
        // There is no PreparedAnswers yet, so a real message box opens and blocks inside press().
        // The timer fires in its event loop, reads the box and rejects it, which lets press()
        // return.
        QTimer::singleShot(0, [&] {
            auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
            question = box->text();
            for (const QLabel *label : box->findChildren<QLabel *>()) {
                // Only a label that is set to plain text and shows the informative text counts.
                // Otherwise names stays empty and the check below fails, so the tags in the
                // party's name have to appear as typed.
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
