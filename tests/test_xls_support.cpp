// uses: xls
// runs once: it opens no database.

// The small tools beside the workbook writer: hash tables, a list of numbers, code pages and bit operations.

#include "xls/support/n_associated_ulong_srv.h"
#include "xls/support/n_cst_hash.h"
#include "xls/support/n_cst_unicode.h"
#include "xls/support/uf_bits.h"

#include <QTest>

// The value is the negative of the number in the key, so a value found under the wrong key shows
// at once.
static void addKeys(n_cst_hash_long &table, int first, int last)
{
    for (int key = first; key <= last; ++key)
        table.of_setvalue(QByteArray::number(key), -key);
}

static n_associated_ulong_srv listOf(const QList<quint32> &values)
{
    n_associated_ulong_srv list;
    for (const quint32 value : values)
        list.of_append(value);
    return list;
}

class TestXlsSupport : public QObject
{
    Q_OBJECT

private slots:
    void hashes()
    {
        // A null and an empty key share the hash 0, so telling them apart, as a later test
        // demands, needs more than the hash. The result for "abcdefgh" is above 2147483647 and
        // needs all 32 bits.
        const std::pair<QByteArray, quint32> cases[] = {
            {{}, 0}, {"", 0}, {"abc", 112371}, {"abcdefgh", 4065200209}, {"\xFF", 262}};
        for (const auto &[key, hash] : cases)
            QCOMPARE(n_cst_hash_long::of_hash(key), hash);
    }

    void keysAreListedByBucket()
    {
        n_cst_hash_long table;
        for (const char *key : {"a", "b", "p", "a"})
            table.of_add(key);
        // The order follows the buckets, not the order of adding, and the second "a" makes no
        // second entry.
        QCOMPARE(table.of_getkeys().join(), "pab");
        QVERIFY(table.of_resize(1)); // The hashes 100, 101 and 115 now fall into the buckets 7, 8 and 22.
        QCOMPARE(table.of_getkeys().join(), "abp");
        table.of_remove("b");
        table.of_remove("absent");
        QCOMPARE(table.of_getkeys().join(), "ap");
    }

    void valuesAreKeptUnderExactKeys()
    {
        n_cst_unicode_hash_long table;
        table.of_setvalue("a", 7);
        table.of_setvalue("a", -1);
        // The second call replaces the 7, and -1 comes back as the unsigned 4294967295.
        QCOMPARE(table.of_getvalue("a"), 4294967295u);
        QVERIFY(!table.of_getvalue(QByteArray("a\0", 2)));
        QVERIFY(!table.of_find("A"));

        // Equal addresses show that adding a present key returns its entry. The null key is a
        // different one, so removing it leaves the empty key alone.
        QCOMPARE(&table.of_add(""), &table.of_add(""));
        table.of_remove({});
        QVERIFY(table.of_exists(""));
        QVERIFY(!table.of_exists({}));
    }

    void aFullTableDoubles()
    {
        // A limit of -1 lets the 17th key double the table, while 16 and 10 hold it at 16, where
        // it still takes 300 keys. The entry for "1" must keep its address, even when the table
        // grows.
        for (const auto &[limit, size] : {std::pair(-1, 32), {16, 16}, {10, 16}}) {
            n_cst_hash_long table;
            table.of_setmaxsize(limit);
            const auto *first = &table.of_add("1");
            addKeys(table, 1, 16);
            table.of_remove("16"); // This makes room for one key.
            addKeys(table, 16, 16);
            QCOMPARE(table.of_getsize(), 16);
            addKeys(table, 17, 17);
            QCOMPARE(table.of_getsize(), size);
            addKeys(table, 18, 300);
            for (int key = 1; key <= 300; ++key)
                QCOMPARE(table.of_getvalue(QByteArray::number(key)), -key);
            QCOMPARE(table.of_getkeys().size(), 300);
            QCOMPARE(table.of_find("1"), first);
        }
    }

    void roomIsReserved()
    {
        for (const auto &[wanted, size] : {std::pair(16, 16), {17, 32}, {32, 32}, {33, 64}, {65, 128}, {1000, 1024}}) {
            n_cst_hash_long table;
            QVERIFY(table.of_reserve(wanted));
            QCOMPARE(table.of_getsize(), size);
        }
        n_cst_hash_long table;
        table.of_setmaxsize(64);
        // Above the limit the request is refused; with a negative limit 65 is accepted. A refused
        // of_resize leaves the size as it was.
        QVERIFY(!table.of_reserve(65));
        table.of_setmaxsize(-5);
        QVERIFY(!table.of_resize(40));
        QCOMPARE(table.of_getsize(), 16);
        QVERIFY(table.of_reserve(65));
    }

    void numbersHavePositions()
    {
        n_associated_ulong_srv list = listOf({5, 3, 5});
        // Positions start at 1, and 0 stands for no position. Of the two fives of_indexof gives
        // the first; for 4 the smallest value not below it is 5, and of_findceiling names its last
        // place, 3.
        QCOMPARE(list.of_append(1), 4u);
        QCOMPARE(list.of_append({}), 0u);
        QCOMPARE(list.of_indexof(5), 1u);
        QCOMPARE(list.of_getindex(4), 0u);
        for (const auto &[value, position] : {std::pair(4u, 3u), {6, 0}, {0, 4}, {3, 2}})
            QCOMPARE(list.of_findceiling(value), position);

        list.of_append(4294967295);
        list.of_sort();
        // Sorting drops the second 5: five numbers become four, and positions 0 and 5 are empty.
        const std::optional<quint32> sorted[] = {{}, 1, 3, 5, 4294967295, {}};
        for (quint32 position = 0; position < std::size(sorted); ++position)
            QCOMPARE(list.of_getat(position), sorted[position]);
    }

    void codePages()
    {
        using namespace n_cst_unicode;
        const auto hex = QByteArray::fromHex;
        // Characters stand with their low byte first, so 2d4e is U+4E2D. An odd last byte is
        // dropped, and the page 4711 gives an empty result. A pair of surrogates becomes one
        // question mark, not two.
        const std::pair<QByteArray, const char *> cases[] = {
            {of_tounicode("abc"), "610062006300"},
            {of_tounicode(hex("d6d0")), "2d4e"},
            {of_tounicode(""), ""},
            {of_tounicodecp(hex("d6d0"), 1252), "d600d000"},
            {of_tounicodecp("abc", 4711), ""},
            {of_fromunicode(hex("2d4e")), "d6d0"},
            {of_fromunicode(hex("2d4e 6100 62")), "d6d061"},
            {of_fromunicode(hex("010e 6100")), "3f61"},      // A Thai letter
            {of_fromunicode(hex("3dd8 00de 6100")), "3f61"}, // A character of two units
            {of_fromunicode({}), ""},
            {of_fromunicodecp(hex("2d4e e900"), 1252), "3fe9"},
            {of_fromunicodecp(hex("6100"), 4711), ""},
            {of_fromunicodecpdef(hex("010e 3f00 2d4e"), 0, '_'), "5f3fd6d0"},
        };
        for (const auto &[converted, expected] : cases)
            QCOMPARE(converted.toHex(), expected);
    }

    void bits()
    {
        // Shifts by 32 or by a negative count are undefined in C++ itself; here they must give 0.
        // Shifting 3 by 31 loses its upper bit.
        const std::pair<quint32, quint32> cases[] = {
            {uf_bitand(4294967295, 2147483648), 2147483648},
            {uf_bitor(12, 10), 14},
            {uf_bitxor(12, 10), 6},
            {uf_bitxor(65536, 1), 1},
            {uf_bitshl(3, 31), 2147483648},
            {uf_bitshl(5, 32), 0},
            {uf_bitshl(5, -1), 0},
            {uf_bitshr(4294967295, 31), 1},
            {uf_bitshr(5, 32), 0},
            {uf_bitshr(5, -1), 0},
        };
        for (const auto &[result, expected] : cases)
            QCOMPARE(result, expected);
    }
};

QTEST_GUILESS_MAIN(TestXlsSupport)
#include "test_xls_support.moc"
