/*
 * Fills an account set with goods, parties and warehouses, then plays numbered steps of trade over
 * it. open() comes first, since it stores the lists and sets the globals that later steps read.
 * work() turns a step into a new document, or amends or deletes a recent one. Kind, time and
 * number follow from the step, so an earlier document is found again without a list of what was
 * made. The contents come from dice seeded with the step.
 */
#pragma once

#include "books/names.h"
#include "books/numbers.h"
#include "books/posting.h"
#include "books/repairs.h"
#include "books/sets.h"
#include "books/tables.h"
#include "books/vouchers.h"

#include <QRandomGenerator>
#include <numeric>

// A wholesaler's books, filled by the code that the windows save with. Every step of the work
// depends on its number and on what is stored, so the same steps always make the same books.
class Shop
{
public:
    // These stay as they are once open() has run, because headers and lines draw from these ranges
    // and count on lists of that size. A customer needs at least two parties, as party 0 is a
    // supplier.
    int goods = 5000, parties = 1000, warehouses = 5;
    // This enters the date and number of a step. With another value, the numbers of stored
    // documents can't be worked out again.
    int documentsADay = 90;
    int changes = 10; // of a hundred steps, those that amend or delete an earlier document

    // A new account set with its lists.
    void open() const
    {
        // The globals come before the lists, because fill() writes gs_cac_name into each row.
        gstr_user = {AdministratorId, AdministratorName};
        gs_cac_name = QStringLiteral("批发部");
        gstr_right = fullRights();
        database().transaction([this] {
            createAccountSet(QStringLiteral("批发公司"));
            fill("commod", goods, [this](int i) { return catalogueRow(i); });
            fill("clientml", parties, [this](int i) {
                return Record{{"khmc", party(i)}, {"flag", flagOf(i)}, {"tel", QString::number(13000000000 + i)}};
            });
            fill("mdmc_list", warehouses, [this](int i) { return Record{{"mdmc", warehouse(i)}}; });
        });
    }

    // A step that changes an earlier document leaves its own number unused, so the numbers have
    // gaps.
    void work(int step) const
    {
        // Odd seeds are for the contents and even ones for kindOf(), so the two never share a
        // sequence. Step 3 has 7 here and 6 there.
        QRandomGenerator dice(quint32(step) * 2 + 1);
        if (dice.bounded(100) < changes) {
            // With 90 documents a day, step 200 picks one of the steps 110 to 199. If that one has
            // no document, the step makes a new one of its own.
            const int earlier = qMax(0, step - 1 - dice.bounded(documentsADay));
            if (isNumberTaken(number(earlier))) {
                if (dice.bounded(3) == 0)
                    remove(earlier);
                else
                    save(earlier, overStored(kindOf(earlier), number(earlier)), dice);
                return;
            }
        }
        save(step, Saving::New, dice);
    }

    QDateTime moment(int step) const
    {
        // The first document of a day is made at 8:00 and the next ones 5 minutes apart. With 90 a
        // day, step 100 is one day and 10 documents on, which gives 2 January 2023, 8:50.
        return QDate(2023, 1, 1).addDays(step / documentsADay).startOfDay().addSecs(28800 + step % documentsADay * 300);
    }
    QString number(int step) const
    {
        // The count starts at 1 each day, so step 100 has the number 20230102-0011.
        return moment(step).toString("yyyyMMdd-") + QString::number(step % documentsADay + 1).rightJustified(4, '0');
    }
    // Most repairs are settled.
    static bool settles(int step) { return kindOf(step).name == RepairKind && step % 8 != 0; }
    // Returns the first step whose document is of this kind and can be amended in its window.
    static int firstStep(const DocumentKind &kind)
    {
        // The kinds are compared by address. A copy of a kind would never match, and the loop
        // wouldn't end.
        int step = 0;
        while (&kindOf(step) != &kind || settles(step))
            ++step;
        return step;
    }
    static const DocumentKind &kindOf(int step)
    {
        QRandomGenerator dice(quint32(step) * 2);
        // Mostly sales, then purchases, and something of everything else.
        const int percent = dice.bounded(100);
        // Draws from 0 to 44 are sales and those from 45 to 59 purchases. From 60 on, a second
        // draw picks evenly from the whole list.
        if (percent < 45)
            return documentKind(QStringLiteral("销售"));
        if (percent < 60)
            return documentKind(QStringLiteral("进货"));
        return documentKinds()[dice.bounded(int(documentKinds().size()))];
    }

    QString goodsName(int i) const { return catalogueRow(i).text("spmc"); }
    QString party(int i) const
    {
        // Town and trade repeat after 40 parties, and the number at the end keeps the names apart:
        // party 9 is 义乌日用百货10.
        static const QStringList towns = {"宁波", "义乌", "温州", "杭州", "台州", "绍兴", "金华", "嘉兴"};
        static const QStringList trades = {"五金商行", "日用百货", "建材经营部", "电器商店", "便利店"};
        return towns[i % 8] + trades[i / 8 % 5] + QString::number(i + 1);
    }
    static QString flagOf(int party) { return party % 5 == 0 ? QStringLiteral("供货商") : QStringLiteral("客户"); }
    static QString warehouse(int i) { return QStringLiteral("%1号库").arg(i + 1); }

    // So many lines for a document of the kind.
    Records lines(const DocumentKind &kind, int count, QRandomGenerator &dice) const
    {
        // The first movement decides the quantities: 10 to 99 for goods that come in, 1 to 12 for
        // others and for kinds without movements.
        const bool comesIn = !kind.goods.movements.isEmpty() && kind.goods.movements.first().factor > 0;
        Records result;
        // The inner draw limits the outer one, so low indexes come up more often. The same goods
        // can stand in several lines.
        for (int i = 0; i < count; ++i) {
            // A few goods sell best.
            Record line = catalogueRow(dice.bounded(dice.bounded(goods) + 1));
            const Decimal cost = line.number("spjj"), price = line.number("spsj1");
            for (const char *column : {"spjj", "spjj1", "xscb"})
                line.set(column, cost);
            line.set("spjj2", cost * Decimal::parse("1.05"));
            line.set("spsj", price);
            line.set("zk", Decimal::parse(dice.bounded(10) ? "1" : "0.95"));
            line.set("ggdw", line.value("spdw"));
            line.set("flag", dice.bounded(2) ? QStringLiteral("增加库存") : QStringLiteral("减少库存"));
            line.set("mdmc", warehouse(dice.bounded(warehouses)));
            line.set("mdmc1", warehouse(dice.bounded(warehouses)));
            line.set("mdmc2", warehouse(dice.bounded(warehouses)));
            line.set(kind.goods.quantity, Decimal(comesIn ? 10 + dice.bounded(90) : 1 + dice.bounded(12)));
            result << line;
        }
        return result;
    }
    Record header(const DocumentKind &kind, int step, QRandomGenerator &dice) const
    {
        int who = dice.bounded(parties);
        // Goes on to the next party with the right flag, and from the last one back to 0. If a
        // supplier is wanted and 7 is drawn, 10 is taken.
        while (!kind.party.isEmpty() && flagOf(who) != kind.party)
            who = (who + 1) % parties;
        return {{"bh", number(step)},
                {"rq", moment(step)},
                {"khmc", kind.party.isEmpty() ? QString() : party(who)},
                {"empname", gstr_user.empname},
                {"ywy", gstr_user.empname},
                {"itemmc", QStringLiteral("现金")},
                {"bank", QStringLiteral("现金")},
                {"demo", QStringLiteral("第 %1 笔").arg(step)}};
    }

    // The document of a step.
    void save(int step, Saving saving, QRandomGenerator &dice) const
    {
        const DocumentKind &kind = kindOf(step);
        Record document = header(kind, step, dice);
        if (kind.name == RepairKind) {
            repair(step, document, saving, dice);
        } else if (!kind.goods.quantity.isEmpty()) {
            // The lines pass through countLine() before totalOf() reads them, and the payment
            // follows from that total. Of 200, either 200 or 60 is paid.
            Records goods = lines(kind, 1 + dice.bounded(9), dice);
            for (Record &line : goods)
                countLine(kind.goods, line);
            // Half of them are paid at once, the others in part.
            const Decimal total = totalOf(kind.goods, goods).rounded(2);
            document.set("ready_money", dice.bounded(2) ? total : (total * Decimal::parse("0.3")).rounded(2));
            saveDocument(kind, document, goods, saving);
        } else if (kind.header == "income_outlay") {
            document.set("types", kind.types[dice.bounded(int(kind.types.size()))]);
            document.set("account_rec", Decimal(100 + dice.bounded(900)));
            document.set("ready_money", Decimal(100 + dice.bounded(900)));
            saveVoucher(document, saving);
        } else {
            document.set("types", kind.name);
            document.set("account_out", QStringLiteral("现金"));
            document.set("account_in", QStringLiteral("银行"));
            document.set("money_je", Decimal(100 + dice.bounded(900)));
            saveAccountTransfer(document, saving);
        }
    }

    void remove(int step) const
    {
        // The pick-up is undone before the document is deleted, and both belong to one
        // transaction.
        database().transaction([&] {
            takeBack(step);
            deleteDocument(kindOf(step), number(step));
        });
    }

private:
    void takeBack(int step) const
    {
        // settles() spares the query for other steps. What is stored still decides, since a new
        // repair has no pick-up to undo yet.
        if (settles(step) && isPickedUp(number(step)))
            undoPickUp(number(step));
    }

    // The machine comes in and, in most steps, is picked up at once. The step is still one transaction.
    void repair(int step, Record order, Saving saving, QRandomGenerator &dice) const
    {
        const DocumentKind &kind = kindOf(step);
        const Records parts = lines(kind, 1 + dice.bounded(4), dice);
        const Records labour = {{{"spmc", QStringLiteral("检修")}, {"je", Decimal(20 + dice.bounded(80))}}};
        order.setDefaults({{"rq_in", moment(step)},
                           {"spmc", goodsName(dice.bounded(qMin(goods, 40)))},
                           {"mdmc", warehouse(0)},
                           {"emp1", gstr_user.empname},
                           {"emp2", gstr_user.empname}});
        database().transaction([&] {
            takeBack(step);
            saveRepair(order, parts, labour, saving);
            if (!settles(step))
                return;
            // This save goes over the one above, so overStored() is called only now that the order
            // is there.
            order.setDefaults({{"djflag", PickedUp}, {"rq_out", moment(step)}});
            saveRepair(order, parts, labour, overStored(kind, number(step)));
        });
    }

    // Depends on i alone, so lines drawn later have the names and prices that open() stored. Row
    // 10 is 玻璃饭盒11 with the code K00011.
    static Record catalogueRow(int i)
    {
        static const QStringList materials = {"不锈钢", "塑料", "陶瓷", "玻璃", "竹制", "铝合金", "硅胶"};
        static const QStringList things = {"水杯", "饭盒", "汤锅", "挂钩", "置物架", "花瓶",
                                           "漏勺", "砧板", "托盘", "衣架", "水壶"};
        // The factor runs from 150 to 9149 and repeats after 9000 goods. For row 244, 244 * 37 %
        // 9000 is 28, which makes it 178.
        const Decimal cost = Decimal::fromUnits(qint64(150 + i * 37 % 9000) * 10'000);
        return {{"spmc", materials[i % 7] + things[i / 7 % 11] + QString::number(i + 1)},
                {"spbh", QStringLiteral("K%1").arg(i + 1, 5, 10, QChar('0'))},
                {"sptm", QString::number(6900000000000 + i)},
                {"splb", things[i / 7 % 11]},
                {"ggxh", QStringLiteral("%1cm").arg(10 + i % 30)},
                {"spdw", QStringLiteral("个")},
                {"spys", "--"},
                {"spjj", cost},
                {"spsj1", (cost * Decimal::parse("1.4")).rounded(2)},
                {"spsj2", (cost * Decimal::parse("1.2")).rounded(2)},
                {"spsj3", (cost * Decimal::parse("1.3")).rounded(2)},
                {"kcslmin", Decimal(10)}};
    }

    template<class Row>
    static void fill(const QString &name, int count, const Row &row)
    {
        // cac_name joins the table's own columns, because each row is given the current account
        // set below.
        Rows rows(columns(table(name).columns.join(' ') + " cac_name"));
        for (int i = 0; i < count; ++i) {
            Record values = row(i);
            values.set("cac_name", gs_cac_name);
            rows.setShared(rows.add(), values);
        }
        rows.save(name);
    }
};
