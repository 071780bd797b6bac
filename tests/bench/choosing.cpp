/*
 * Times how long the sales window takes to fill a line after goods are chosen, beside bare queries
 * and a plain table that shows the same texts. measureChoice runs our side once untimed to learn
 * those texts, then hands both sides to measure. Each pass needs startAfresh before it, because
 * our side looks for a cell editor in a cleared grid and the bare table must start empty.
 */
#include "measuring.h"

#include "books/session.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/window.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QStandardItemModel>

#include <memory>

namespace {

// Returns the first of the goods in stock, in an order over their movements.
QString goodsInStock(const QString &order)
{
    // The order is spliced in as SQL, and the name breaks ties so that each run picks the same
    // goods. With nothing in stock the result is an empty string.
    return bareRun("select spmc from stock_log where cac_name=? group by spmc having sum(jhsl)>0 order by " + order +
                       ", spmc limit 1",
                   {gs_cac_name})
        .value(0);
}

const QString Receipts =
    "select jhsl, spjj, zk, rq, bh, idbh from stock_log where cac_name=? and spmc=? and jhsl>0 and "
    "types<>'库存调拨' order by rq desc limit ?";

// Counts the newest receipts that cover the stock. The bare side reads no more than these.
int receiptsInStock(const QString &spmc)
{
    // A sum without "group by" gives one row even when nothing matches, so [0] exists, and a null
    // sum counts as 0.
    qint64 left =
        bareRun("select sum(jhsl) from stock_log where cac_name=? and spmc=?", {gs_cac_name, spmc})[0].toLongLong();
    // SQLite takes a negative limit as no limit.
    const QStringList quantities = bareRun(Receipts, {gs_cac_name, spmc, -1});
    int count = 0;
    // With 10 in stock and receipts of 6, 3 and 5, newest first, left goes to 4, 1 and -4, so the
    // count is 3.
    while (left > 0 && count < quantities.size())
        left -= quantities[count++].toLongLong();
    return count;
}

void bareQueries(const QString &spmc, const QString &khmc, int receipts)
{
    const QVariantList goods = {gs_cac_name, spmc};
    bareRun("select * from commod where cac_name=? and spmc=?", goods);
    bareRun("select sptm from commod_sptm where cac_name=? and spmc=? limit 1", goods);
    bareRun("select bh from stock_log where cac_name=? and spmc=? and khmc=? and types='销售' order by bh desc limit 1",
            goods + QVariantList{khmc});
    bareRun("select sum(jhsl) from stock_log where cac_name=? and spmc=?", goods);
    bareRun(Receipts, goods + QVariantList{receipts});
    bareRun("select mdmc from stock_log where cac_name=? and spmc=? order by bh desc limit 1", goods);
}

void press(QWidget *box, int key, const QString &text = {})
{
    // sendEvent delivers the key directly, so the box has handled it when press returns.
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
    QCoreApplication::sendEvent(box, &event);
}

// Times a line of the real sales window, from the name's arrival from the input method to the painted line.
void measureChoice(const QString &name, const QString &spmc)
{
    const QString khmc = busiest("khmc", "ware_sales_title");
    const std::unique_ptr<Window> window(openWindow("w_ware_sales"));
    window->resize(1240, 680); // It has this size on a common screen. The bench's own screen is much smaller.
    auto *grid = window->findChild<Grid *>("dw_1");
    window->findChild<ChoiceBox *>("ddlb_1")->setText(khmc);

    const int cells = int(grid->visibleColumns().size());
    QStandardItemModel line(1, cells);
    QTableView view;
    view.setModel(&line);
    view.resize(grid->size());
    view.show();

    const auto startAfresh = [&] {
        for (int cell = 0; cell < cells; ++cell)
            line.setData(line.index(0, cell), QString());
        grid->rows().clear();
        window->activateWindow();
        window->findChild<QPushButton *>("cb_1")->click();
        settle();
    };
    const auto ours = [&] {
        auto *editor = grid->findChild<QLineEdit *>("cellEditor");
        press(editor, Qt::Key_unknown, spmc);
        press(editor, Qt::Key_Return);
        settle();
        // A line without a cost would make the timing meaningless, so the run stops here.
        if (!(grid->rows().number(0, "xscb") > 0))
            qFatal("the line of %s has no cost", qPrintable(spmc));
    };
    startAfresh();
    ours();
    QStringList texts;
    for (const Column &column : grid->visibleColumns())
        texts << Rows::shown(column, grid->rows().cell(0, column.name));
    // The trial run has filled the line, so it is cleared again before the first timed pass.
    startAfresh();

    // The receipts are counted once, when the lambda is made, so counting them is not timed.
    const auto bare = [&, receipts = receiptsInStock(spmc)] {
        bareQueries(spmc, khmc, receipts);
        for (int cell = 0; cell < cells; ++cell)
            line.setData(line.index(0, cell), texts[cell]);
        settle();
    };
    measure({.name = name, .ours = ours, .bare = bare, .after = startAfresh});
}

} // namespace

static const Subject subject("choosing", [] {
    measureChoice("choose the busiest goods", goodsInStock("count(*) desc"));
    measureChoice("choose slow-moving goods", goodsInStock("count(*), max(rq) desc"));
    // The case gives null for rows that are not such receipts, and max skips null. What remains is
    // the date of the last receipt, and the ascending order puts the oldest date first.
    measureChoice("choose goods bought years ago",
                  goodsInStock("max(case when jhsl>0 and types<>'库存调拨' then rq end)"));
});
