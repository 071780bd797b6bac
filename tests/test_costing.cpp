/*
 * Checks what stock is worth when the newest receipts are taken to be the ones still there.
 * Movements reach a real database by two ways: move() writes rows straight into stock_log, while
 * save() and some tests go through saveDocument(), so that amending and re-pricing are covered
 * too. The cost functions then read the rows back and are compared with figures worked out by hand
 * or with a simple pile of single apples. Every test and data row starts from fresh books with one
 * article, whose catalogue price of 7 shows up where no receipt decides.
 */
#include "books.h"
#include "books/costing.h"
#include "books/layers.h"
#include "books/names.h"
#include "books/posting.h"
#include "books/sets.h"
#include "books/stock.h"

#include <QRandomGenerator>
#include <QTest>

class CostingTest : public QObject
{
    Q_OBJECT

    // "6@2.5" moves six at 2.50, "-4" sends four away, "t5@9" moves five from one warehouse to another.
    static void move(const QString &movements)
    {
        // Each movement gets the next day and the next number, so the order in the string is the
        // order in time by either measure.
        int day = 0;
        for (QString movement : movements.split(' ', Qt::SkipEmptyParts)) {
            const bool transfer = movement.startsWith('t');
            const QStringList parts = movement.remove('t').split('@');
            const QString bh = QString("20260101-%1").arg(++day, 4, 10, QChar('0'));
            // Writes one row of the log. A movement without a price, such as "-4", gets the price
            // 0.
            const auto add = [&](Decimal jhsl, const QString &mdmc) {
                database().insert("stock_log", {{"cac_name", gs_cac_name},
                                                {"bh", bh},
                                                {"idbh", 1},
                                                {"rq", QString("2026-01-%1 10:00:00").arg(day, 2, 10, QChar('0'))},
                                                {"types", transfer ? "库存调拨" : "进货"},
                                                {"spmc", "苹果"},
                                                {"mdmc", mdmc},
                                                {"jhsl", jhsl},
                                                {"spjj", Decimal::parse(parts.value(1, "0"))}});
            };
            const Decimal quantity = Decimal::parse(parts[0]);
            // A transfer is two rows under one number: "t5@9" takes 5 from 仓库 and adds 5 to 分店, so
            // the total on hand stays the same.
            if (transfer)
                add(-quantity, "仓库");
            add(quantity, transfer ? "分店" : "仓库");
        }
    }

    // Saves a document of apples, given as "KIND NUMBER DAY HOUR QUANTITY@PRICE...". A known number is amended.
    // A re-pricing's line ends in "@OLDPRICE".
    static void save(const QString &document)
    {
        // For example "进货 2 5 10 10@8" is number 20260101-0002 on 5 January at 10:00, with ten at
        // 8. Everything from the fifth word on is one line each.
        const QStringList words = document.split(' ');
        const DocumentKind &kind = documentKind(words[0]);
        const QString bh = "20260101-" + words[1].rightJustified(4, '0');
        const Records stored = storedRows(kind.lines, bh);
        Records lines;
        for (const QString &figures : words.mid(4)) {
            Record line = {
                {"spmc", "苹果"}, {"mdmc", "仓库"}, {"mdmc1", "仓库"}, {"mdmc2", "分店"}, {"zk", Decimal(1)}};
            line.set(kind.goods.quantity, Decimal::parse(figures.section('@', 0, 0)));
            // The kinds keep their price in different fields, so all of them get the same figure
            // and each kind finds its own.
            for (const char *price : {"spjj", "spsj", "xscb", "spjj2"})
                line.set(price, Decimal::parse(figures.section('@', 1, 1)));
            line.set("spjj1", Decimal::parse(figures.section('@', 2, 2)));
            // When a known number is saved again, its lines take over the stored ids in order and
            // so replace the old lines. Lines beyond the stored ones carry no id and are new.
            if (lines.size() < stored.size())
                line.set("id", stored[lines.size()].value("id"));
            lines << line;
        }
        const QDateTime moment(QDate(2026, 1, words[2].toInt()), QTime(words[3].toInt(), 0));
        saveDocument(kind, {{"bh", bh}, {"rq", moment}}, lines, overStored(kind, bh));
    }

private slots:
    void init()
    {
        openFreshSet();
        database().insert("commod", {{"cac_name", gs_cac_name}, {"spmc", "苹果"}, {"spjj", Decimal(7)}});
    }
    void cleanup() { database().close(); }

    void costs_data()
    {
        QTest::addColumn<QString>("movements"); // oldest first
        QTest::addColumn<QString>("info");      // f_cbj_info
        QTest::addColumn<QString>("layer");     // f_cbj_jh
        QTest::addColumn<QString>("average");   // f_cbj_ydjqpj after 10 at 4.00
        QTest::newRow("never moved") << ""
                                     << "7"
                                     << "0"
                                     << "4";
        // With nothing on hand, or less than nothing as in the next row, the cost falls back to
        // the catalogue's 7, the layer is 0, and only the new goods count in the average: 40 / 10
        // = 4.
        QTest::newRow("sold out") << "5@3 -5"
                                  << "7"
                                  << "0"
                                  << "4";
        QTest::newRow("oversold") << "5@3 -8"
                                  << "7"
                                  << "0"
                                  << "4";
        // Ten are left: the six at 5 and four of those at 4, so 46 / 10 = 4.6. The layer is the
        // price of the oldest receipt reached, 4. With ten more at 4 the average is 86 / 20 = 4.3.
        QTest::newRow("part of the older row") << "8@4 6@5 -4"
                                               << "4.6"
                                               << "4"
                                               << "4.3";
        QTest::newRow("exactly the newest row") << "9@9 10@3.5 -9"
                                                << "3.5"
                                                << "3.5"
                                                << "3.75";
        // Three are left at 2, worth 6, and ten at 4 join them: 46 / 13 = 3.538462, rounded to six
        // places.
        QTest::newRow("part of the newest row") << "5@2 -2"
                                                << "2"
                                                << "2"
                                                << "3.538462";
        // The 9 of the transfer appears nowhere, as goods that only change their warehouse form no
        // layer. Here and in the last case the stock uses up all receipts, and then the layer is
        // the catalogue's 7.
        QTest::newRow("a transfer is no receipt") << "10@4 t5@9"
                                                  << "4"
                                                  << "7"
                                                  << "4";
        QTest::newRow("many rows") << QString("1@2 ").repeated(80) << "2"
                                   << "7"
                                   << "2.222222";
    }
    void costs()
    {
        QFETCH(QString, movements);
        move(movements);
        QTEST(f_cbj_info("苹果").text(), "info");
        QTEST(f_cbj_jh("苹果").text(), "layer");
        QTEST(f_cbj_ydjqpj("苹果", 10, 4).text(), "average");
    }

    // Ten bought at 5, then ten at 7.
    void repricing_data()
    {
        QTest::addColumn<QString>("repricings"); // "quantity old new", oldest first
        QTest::addColumn<int>("value");
        // The twenty apples are worth 50 + 70 = 120 at first. Ten go from 7 to 6, which leaves
        // 110. In the case "twice" five of those then go from 6 to 2, which takes off another 20
        // and leaves 90.
        QTest::newRow("the newer goods") << "10 7 6" << 110;
        QTest::newRow("the older goods") << "10 5 4" << 110;
        QTest::newRow("some of the newer") << "4 7 6" << 116;
        QTest::newRow("twice") << "10 7 6,5 6 2" << 90;
        QTest::newRow("to the same price") << "10 7 7" << 120;
        // The old price 6 belongs to neither receipt but is the average of both, 120 / 20. All
        // twenty then cost 5, which makes 100.
        QTest::newRow("all, from their average") << "20 6 5" << 100;
    }
    void repricing()
    {
        QFETCH(QString, repricings);
        QFETCH(int, value);
        move("10@5 10@7");
        int count = 0;
        for (const QString &repricing : repricings.split(',')) {
            const QStringList figures = repricing.split(' ');
            saveDocument(documentKind("库存调价"),
                         {{"bh", QString("20260201-000%1").arg(++count)}, {"rq", "2026-02-01 10:00:00"}},
                         {{{"spmc", "苹果"},
                           {"mdmc", "仓库"},
                           {"zk", Decimal(1)},
                           {"sl", Decimal::parse(figures[0])},
                           {"spjj1", Decimal::parse(figures[1])},
                           {"spjj2", Decimal::parse(figures[2])}}},
                         Saving::New);
        }
        // The cost is per apple, so the expected value is divided by the twenty on hand: 110 gives
        // 5.5.
        QCOMPARE(f_cbj_info("苹果"), Decimal(value) / 20);
    }

    void whichDocumentIsTheNewest_data()
    {
        QTest::addColumn<QString>("documents"); // in the order of saving
        QTest::addColumn<QString>("prices");    // the cost of the newest apple, and the catalogue's price
        // Two receipts of one day, at 5 and then at 8, and a sale that leaves five apples.
        const QString both = "进货 1 5 9 10@5,进货 2 5 10 10@8,销售 3 5 11 15@9,";
        QString longDay; // It has more receipts than one batch, and their times run against their numbers.
        // Number 1 is at 23 o'clock and number 70 at 6, while the price equals the number. An
        // expected 70 therefore shows that within a day the number decides and not the hour.
        for (int number = 1; number <= 70; ++number)
            longDay += QString("进货 %1 5 %2 1@%1,").arg(number).arg(23 - number / 4);
        // The two prices can differ. Moving the older receipt to the next day makes its 5 the
        // newest cost, while the catalogue keeps 8. A new receipt of an earlier day does the
        // opposite: the cost stays 8 and the catalogue takes its 6.
        const std::array<QString, 3> cases[] = {
            {"the older one amended", both + "进货 1 5 12 10@5", "8 8"},
            {"the newer one amended", both + "进货 2 5 8 10@6", "6 6"},
            {"amended to a later day", both + "进货 1 6 8 10@5", "5 8"},
            {"amended to an earlier day", both + "进货 2 4 12 10@6", "5 5"},
            {"a new one of an earlier day", both + "进货 4 4 12 10@6", "8 6"},
            {"a later transfer gave a price", both + "库存调拨 4 6 8 1@3,进货 2 5 12 10@6", "6 3"},
            {"the last line", "进货 1 5 9 1@5 1@4,进货 1 5 10 2@5 1@3", "3 3"},
            {"a long day", longDay + "进货 71 4 9 1@2", "70 2"},
        };
        for (const auto &[name, documents, prices] : cases)
            QTest::newRow(qPrintable(name)) << documents << prices;
    }
    void whichDocumentIsTheNewest()
    {
        QFETCH(QString, documents);
        for (const QString &document : documents.split(','))
            save(document);
        QTEST(stockValue("苹果", 1).text() + ' ' + goodsNamed("苹果")->number("spjj").text(), "prices");
    }

    // The reports read all layers at once, and a sale reads them in batches that end in the middle of a day.
    void bothWaysOfReadingGiveOneValue()
    {
        database().transaction([] {
            // Seven receipts a day, with hours that don't follow the numbers. As the price equals
            // the number, the newest apple is also the dearest, and the expected values can be
            // counted down from the top.
            for (int number = 1; number <= 120; ++number)
                save(QString("进货 %1 %2 %3 1@%1").arg(number).arg(1 + (number - 1) / 7).arg(number * 5 % 24));
        });
        // One apple goes from 3 to 121 on a later day. It leaves its old place near the bottom and
        // becomes the newest layer, so the loop below starts at 121 and skips 3.
        saveDocument(documentKind("库存调价"), {{"bh", "20260201-0001"}, {"rq", "2026-02-01 10:00:00"}},
                     {{{"spmc", "苹果"},
                       {"mdmc", "仓库"},
                       {"zk", Decimal(1)},
                       {"sl", Decimal(1)},
                       {"spjj1", Decimal(3)},
                       {"spjj2", Decimal(121)}}},
                     Saving::New);
        Layers layers;
        database().read("select " + LayerColumns + " from stock_log where " + LayersOfAllWarehouses, {},
                        [&](const QStringList &, const QSqlQuery &row) { layers << layerIn(row); });
        Decimal value = 0, quantity = 0;
        for (int price = 121; price > 0; --price) {
            if (price == 3)
                continue;
            value += price;
            quantity += 1;
            QCOMPARE(stockValue("苹果", quantity), value);
            QCOMPARE(walkLayers(layers, quantity).value, value);
        }
        // More than the 120 received adds nothing to the value. A negative quantity is worth 0 but
        // still reports the newest price, 121.
        QCOMPARE(stockValue("苹果", 500), value);
        QCOMPARE(walkLayers(layers, -3).value, Decimal(0));
        QCOMPARE(walkLayers(layers, -3).lastPrice, Decimal(121));
    }

    void aReturnCancelsOnlyTheReceiptsUpToItsDay()
    {
        for (const char *document : {"进货 1 4 9 10@5", "库存退货 2 5 9 4@8", "进货 3 6 9 4@8"})
            save(document);
        // On the day of the return there were only apples at 5, so the four at 8 that came a day
        // later stay whole: 4 * 8 + 6 * 5 = 62.
        QCOMPARE(stockValue("苹果", 10), Decimal(4 * 8 + 6 * 5));
    }

    // The expected values come from a pile of single apples, which grows from the oldest day to the newest.
    void randomDaysAreWorthTheTopOfTheirPile()
    {
        // 进货 stands here three times, so that a third of the documents on average are receipts and
        // the pile grows.
        const QStringList kinds = {"进货", "进货",     "进货",     "库存退货", "库存调价",
                                   "销售", "销售退货", "库存调拨", "成品入库"};
        // The fixed seed gives the same documents in every run, so a failure can be repeated.
        QRandomGenerator dice(23);
        QList<int> pile;
        // Adds up the first apples of the pile, where the newest lie in front. A quantity beyond
        // its end gives the value of the whole pile.
        const auto top = [&](Decimal quantity) {
            Decimal value = 0;
            for (int i = 0; i < pile.size() && quantity > i; ++i)
                value += pile[i];
            return value.text();
        };
        for (int day = 1; day <= 28; ++day) {
            // Collects what returns and re-pricings take away, and it is taken off only after the
            // day's receipts are on the pile. So they can also hit goods that came later on the
            // same day.
            QList<int> sentBack;
            const int documents = day % 9 == 0 ? 90 : dice.bounded(12); // A long day fills more than one batch.
            database().transaction([&] {
                for (int i = 0; i < documents; ++i) {
                    const QString kind = kinds[dice.bounded(int(kinds.size()))];
                    const int count = 1 + dice.bounded(4), price = 1 + dice.bounded(9), oldPrice = 1 + dice.bounded(9);
                    const bool isNegative = (kind == "进货" || kind == "成品入库") && dice.bounded(5) == 0;
                    // The numbers run against the days, and the hours are at random.
                    save(QString("%1 %2 %3 %4 %5@%6@%7")
                             .arg(kind)
                             .arg((30 - day) * 100 + i)
                             .arg(day)
                             .arg(dice.bounded(24))
                             .arg(isNegative ? -count : count)
                             .arg(price)
                             .arg(oldPrice));
                    // A re-pricing appears in both steps: it takes away apples at the old price
                    // here and adds as many at the new one below. A negative 成品入库 appears in
                    // neither and leaves the pile alone.
                    if (kind == "库存退货" || kind == "库存调价" || (kind == "进货" && isNegative))
                        sentBack += QList<int>(count, kind == "库存调价" ? oldPrice : price);
                    if (!isNegative && kind != "库存退货" && kind != "销售" && kind != "库存调拨")
                        pile = QList<int>(count, price) + pile;
                }
            });
            // Removes the newest apple at that price. If there is none, nothing happens, just as a
            // return at an unknown price cancels no layer.
            for (const int price : std::as_const(sentBack))
                pile.removeOne(price);
            // The steps are random and run up to 19 beyond the pile, so quantities larger than all
            // receipts are tried as well.
            for (int quantity = 1; quantity < pile.size() + 20; quantity += 1 + dice.bounded(40))
                QCOMPARE(stockValue("苹果", quantity).text(), top(quantity));
            for (const Record &row : stockByName(QDate(2026, 1, day)))
                QCOMPARE(row.number("je").text(), top(row.number("sl")));
        }
        // Makes sure that the random documents left a large stock, and not one too small to reach
        // past a few layers.
        QVERIFY(stockOnHand("苹果") > 200);
    }

    void nothingReceivedAndNothingThereCostsNothing()
    {
        // No stock and a new quantity of 0 would mean a division by zero; the expected result is
        // simply 0. An unknown article has no catalogue price to fall back on and costs 0 too.
        QCOMPARE(f_cbj_ydjqpj("苹果", 0, 5), Decimal(0));
        QCOMPARE(f_cbj_info("没有的"), Decimal(0));
    }

    void stockIsCountedPerWarehouse()
    {
        move("10@4 t3@4");
        QCOMPARE(stockOnHand("苹果"), Decimal(10));
        QCOMPARE(stockOnHand("苹果", "分店"), Decimal(3));
        // Stock is counted only within the current set of books, so under another name the same
        // rows no longer count.
        gs_cac_name = "乙";
        QCOMPARE(stockOnHand("苹果"), Decimal(0));
    }
};

QTEST_GUILESS_MAIN(CostingTest)
#include "test_costing.moc"
