// uses: system temp
// runs once: the place of a window doesn't depend on the database.
#include "desk.h"
#include "frames/lists/find.h"
#include "system/register.h"
#include "temp/register.h"
#include "test_person.h"

#include <QScreen>

class CentringTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        registerSystemWindows();
        registerTempWindows();
        openFruitShop();
    }
    void cleanupTestCase() { database().close(); }

    void aDialogStandsInTheMiddleOfTheScreen_data()
    {
        QTest::addColumn<QString>("name");
        for (const QString name : {"w_ware_stock_spmc_find", "w_query_khmc", "w_spmc_temp", "w_khmc_temp",
                                   "w_sptm_query", "w_query_struct", "w_printchoose"})
            QTest::newRow(qPrintable(name)) << name;
    }
    void aDialogStandsInTheMiddleOfTheScreen()
    {
        QFETCH(QString, name);
        // The opener is small and sits in a corner, so a dialog centred on it, and not on the
        // screen, would land far from the middle and fail.
        Grid opener(columns("spmc"));
        opener.setGeometry(0, 0, 200, 100);
        opener.show();
        QVERIFY(QTest::qWaitForWindowActive(&opener));
        QRect place;
        // The geometry is taken while the dialog is up. If none appears, the rectangle stays empty
        // near the origin and the check below fails on an ordinary screen.
        const Person person(name, [&](QWidget &dialog) { place = dialog.geometry(); });
        if (name == "w_query_khmc")
            findRow(opener, "spmc");
        else
            choose(name, {{"spmc", "%"}, {"khmc", ""}, {"bh", ""}});
        const QPoint off = place.center() - opener.screen()->geometry().center();
        // manhattanLength() adds both offsets, so 3 across and 5 down still pass, while 5 and 5
        // don't.
        QVERIFY2(off.manhattanLength() <= 8, QTest::toString(place)); // The frame comes after the centring.
    }
};

QTEST_MAIN(CentringTest)
#include "test_centring.moc"
