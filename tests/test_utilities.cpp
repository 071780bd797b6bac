// uses: kestrin
// runs once: it opens no database.
#include "kestrin/utilities/f_encrypt.h"
#include "kestrin/utilities/n_cst_numerical.h"
#include "kestrin/utilities/uo_treeview_menu.h"

#include <QSignalSpy>
#include <QTest>
#include <QTreeWidget>

using namespace n_cst_numerical;

class UtilitiesTest : public QObject
{
    Q_OBJECT

private slots:
    // The rows follow from a running shift: each byte is added to it, 255 is taken off while the
    // sum is above 255, and the result is added to the shift for the next byte. With 162, a is 97
    // + 162 = 259, so 4, and b is 98 + 162 + 4 = 264, so 9. \xFF gives 417 - 255 = 162, which
    // comes back as 0, and so as an empty text.
    void textsAreScrambledAndComeBack()
    {
        const struct {
            QByteArray key, text, scrambledInHex, back;
        } cases[] = {
            {"key", "abc", "040913", "abc"},
            {"\xA2", "abc", "040913", "abc"}, // This key comes to the same shift, 162.
            {"key", "\xD6\xD0", "79ec", "\xD6\xD0"},
            {"key", "\xFF", "a2", ""},
            {"key", "]]", "ffff", "]]"}, // A sum of exactly 255 doesn't wrap.
            {"", "abc", "61c388", "abc"},
            {"", "\xFF", "ff", "\xFF"},
            {"key", "", "", ""},
            {"key", QByteArray(), "", ""},
        };
        for (const auto &[key, text, scrambledInHex, back] : cases) {
            QCOMPARE(f_encrypt(text, key).toHex(), scrambledInHex);
            QCOMPARE(f_decrypt(QByteArray::fromHex(scrambledInHex), key), back);
        }
        // A null key isn't an empty one: the empty key starts with a shift of 0, the null key
        // gives nothing.
        QCOMPARE(f_encrypt("abc", QByteArray()), "");
        QCOMPARE(f_decrypt("abc", QByteArray()), "");
    }

    void digitsAreRead_data()
    {
        QTest::addColumn<int>("flag");
        QTest::addColumn<Number>("value");
        // Flag 0 reads binary and 1 hexadecimal digits, and other flags give null. Reading stops
        // at the first character that is no digit, so binary 102 is read as 10, which is 2. Only
        // the last 32 bits remain: 123456789 becomes 0x23456789.
        const std::tuple<QByteArray, int, Number> cases[] = {
            {"101", 0, 5},
            {"102", 0, 2},
            {"2", 0, 0},
            {QByteArray(33, '1'), 0, 4294967295},
            {"ff", 1, 255},
            {"FF", 1, 255},
            {"1G", 1, 1},
            {"1:2", 1, 1},
            {"0x1f", 1, 0},
            {"123456789", 1, 591751049},
            {"", 1, std::nullopt},
            {"10", 2, std::nullopt},
            {"11", -1, std::nullopt},
        };
        // The text is the name of its row as well as the input, since the test reads it back from
        // the tag.
        for (const auto &[text, flag, value] : cases)
            QTest::newRow(text) << flag << value;
    }
    void digitsAreRead()
    {
        QFETCH(int, flag);
        QFETCH(Number, value);
        QCOMPARE(of_texttoulong(QTest::currentDataTag(), flag), value);
    }

    void digitsAreWritten()
    {
        QCOMPARE(of_ulongtohex(0), "0");
        QCOMPARE(of_ulongtohex(4294967295), "ffffffff");
        QCOMPARE(of_ulongtobin(5), "101");
        // Leading zeros don't reach the result: ten binary digits give two hexadecimal ones.
        QCOMPARE(of_bintohex("0011111111"), "ff");
        QCOMPARE(of_hextobin("A"), "1010");
    }

    void allThirtyTwoBitsAreCombined()
    {
        QCOMPARE(of_bitand(12, 10), Number(8));
        QCOMPARE(of_bitor(12, 10), Number(14));
        QCOMPARE(of_bitxor(12, 10), Number(6));
        // Bit 16 is set here, so working with 16 bits would lose it.
        QCOMPARE(of_bitxor(65536, 1), Number(65537));
        QCOMPARE(of_bitnot(0), Number(4294967295));
    }

    void nullGivesNull()
    {
        // One null operand is enough, on either side.
        for (const auto combine : {of_bitand, of_bitor, of_bitxor})
            QVERIFY(!combine(1, std::nullopt) && !combine(std::nullopt, 1));
        QVERIFY(!of_bitnot(std::nullopt));
        QVERIFY(!of_texttoulong("1", std::nullopt));
        QVERIFY(of_bintohex("").isNull());
        QVERIFY(of_hextobin("").isNull());
    }

    void theTreeHoldsItsTopicsInOrder()
    {
        const uo_treeview_menu menu;
        QStringList nodes;
        // The iterator visits each node before its children, so the list shows the order, and one
        // dash for each ancestor shows the depth.
        for (QTreeWidgetItemIterator node(menu.findChild<QTreeWidget *>("tv_1")); *node; ++node) {
            QString label = (*node)->text(0);
            for (const QTreeWidgetItem *above = (*node)->parent(); above; above = above->parent())
                label.prepend('-');
            nodes << label;
        }
        QCOMPARE(nodes.join(' '), "菜单选项 -商品结构 --经营方式 --管理方式 --商品单位 -大中小类 --大类 --中类 --小类 "
                                  "-税率 --合同税率表 -分公司设置 --分公司管理 -系统导航 --系统导航");
    }

    void theTreeSignalsEachChangeOfSelectionOnce()
    {
        uo_treeview_menu menu;
        const QSignalSpy changes(&menu, &uo_treeview_menu::ue_selectionchangend);
        menu.show();
        QVERIFY(QTest::qWaitForWindowActive(&menu));
        // Nothing may be selected at first, or the key below wouldn't be the first change.
        QVERIFY(menu.tv_1->selectedItems().isEmpty());

        QTest::keyClick(menu.tv_1, Qt::Key_Down);
        QCOMPARE(changes.size(), 1);
        const QTreeWidgetItem *taxes = menu.tv_1->topLevelItem(0)->child(2);
        // The first click moves the selection and brings the count to 2. The second hits the
        // selected node and must add nothing.
        for (int click = 0; click < 2; ++click) {
            QTest::mouseClick(menu.tv_1->viewport(), Qt::LeftButton, {}, menu.tv_1->visualItemRect(taxes).center());
            QCOMPARE(changes.size(), 2);
        }
        QCOMPARE(menu.tv_1->selectedItems().first()->text(0), "税率");
    }
};

QTEST_MAIN(UtilitiesTest)
#include "test_utilities.moc"
