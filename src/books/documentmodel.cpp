/*
 * Fills and recalculates the lines of a goods document while it is typed in. Values come from the
 * catalogue, from proposals and from the user, and m_typed remembers which cells the user has set,
 * so that propose passes over them. After an edit, settleEdit notes and converts the value, and
 * follow may then refill the line through fill or proposeWarehouse. A row whose id is 0 isn't
 * stored yet, and several steps treat only such rows as open to proposals. Before posting,
 * linesToSave works on copies of the rows and adds the attributes and costs that are known by
 * then.
 */
#include "books/documentmodel.h"

#include "books/firstpurchase.h"
#include "books/names.h"
#include "books/session.h"
#include "books/tables.h"

int DocumentModel::addLine()
{
    // The first line has nothing to copy, so it gets the defaults even if the kind repeats lines.
    const bool copies = m_rules.repeatsLine && m_rows.count() > 0;
    Record line;
    if (copies) {
        line = m_rows.record(m_rows.count() - 1);
    } else {
        const QString warehouse = defaultWarehouse();
        // These defaults serve several kinds at once: mdmc1 is the source of a transfer, for
        // example, and flag matters where it decides the sign.
        line = {{"ggdw", "个"}, {"mdmc", warehouse}, {"mdmc1", warehouse}, {"flag", Gain}, {"xscb", Decimal(0)}};
        for (const char *attribute : {"spbh", "ggxh", "spys", "splb", "sptm"})
            line.set(attribute, NoValue);
        for (const LineAmount &amount : m_rules.amounts)
            line.set(amount.price, Decimal(0));
    }
    // A copy keeps neither the quantity nor the discount of the line above. countLine must come
    // after both, or the copy would show the old amounts.
    line.set(m_rules.quantity, Decimal(m_rules.firstQuantity));
    line.set("zk", Decimal(1));
    countLine(m_rules, line);
    const int row = m_rows.add();
    m_rows.setShared(row, line);
    if (copies)
        m_typed.noteCopy(row - 1, row);
    return row;
}

// The last line if that still waits for its goods, or a new one.
int DocumentModel::freeLine()
{
    // Without lines this is -1, and addLine makes the first one.
    const int last = m_rows.count() - 1;
    return last >= 0 && m_rows.text(last, "spmc").isEmpty() ? last : addLine();
}

void DocumentModel::append(const Records &lines)
{
    for (const Record &line : lines) {
        const int row = freeLine();
        // The row may be a copy of the one above or have been edited before. Notes about its
        // former content would hold back proposeWarehouse.
        m_typed.forget(row);
        m_rows.setShared(row, line);
        proposeWarehouse(row);
    }
    recompute();
}

int DocumentModel::addGoods(const Record &goods, const QString &party)
{
    const int row = freeLine();
    fill(row, goods, party);
    // fill doesn't set every column, so a new line that copied the one above could otherwise keep
    // texts that belong to other goods.
    m_typed.dropCopiedTexts(row);
    return row;
}

bool DocumentModel::isAgreed(int row, const QString &price) const
{
    if (m_typed.isTypedHere(row, price))
        return true;
    // In a transfer or a count, for example, the price only says what such goods cost.
    const bool isForThese = m_rules.price == GoodsRules::Production || (!m_kind.party.isEmpty() && !m_rules.reprices);
    return isForThese && m_rows.id(row) != 0 && !m_rows.changes(row).has(price);
}

void DocumentModel::fill(int row, const Record &goods, const QString &party)
{
    const QString price = m_rules.amounts.first().price;
    // This has to come before forget and before the new values, because both the note that the
    // price was typed and the price itself may be gone afterwards.
    const Record agreed = isAgreed(row, price) ? m_rows.record(row) : Record();
    m_typed.forget(row, !m_rules.sells());
    const QString spmc = goods.text("spmc");
    const Record described = withAttributes(goods);
    for (const QString &attribute : Attributes)
        m_rows.set(row, attribute, described.value(attribute));
    // Goods that bring a barcode, such as scanned ones, keep it. Otherwise the first known one is
    // taken. The catalogue calls the unit spdw, but the line calls it ggdw.
    m_rows.set(row, {{"spmc", spmc},
                     {"sptm", goods.has("sptm") ? goods.text("sptm") : firstBarcode(spmc)},
                     {"ggdw", described.value("spdw")}});

    // The discount of the former goods ends here. It comes before propose, so a proposal can still
    // bring its own.
    if (m_rules.percentages && m_rows.has("zk"))
        m_rows.set(row, "zk", Decimal(1));
    propose(row, proposalFor(m_rules, goods, contextOf(row, party)));
    // A line with the typed price 12 and the factor 0.9 keeps both if its new goods have no price.
    // If a price was proposed, that one stands.
    if (!agreed.isEmpty() && m_rows.number(row, price).isZero()) { // The books know no better price.
        m_rows.set(row, price, agreed.value(price));
        if (agreed.has("zk"))
            m_rows.set(row, "zk", agreed.value("zk"));
        m_typed.noteEdit(row, price); // It stays with another party, too.
    }
    if (!m_rules.sells())
        proposeWarehouse(row);
    recompute();
}

void DocumentModel::follow(int row, const QString &column, const QString &party)
{
    std::optional<Record> goods;
    if (column == "spmc")
        goods = goodsNamed(m_rows.text(row, column));
    else if (column == "spbh" && !isNoName(m_rows.text(row, column)))
        goods = goodsNumbered(m_rows.text(row, column));

    // Goods that are found refill the whole line. Otherwise a new name in a purchase or a new
    // target of a transfer only renews the warehouse, and a quantity does so only where the
    // client's price applies and the goods are known.
    if (goods)
        fill(row, *goods, party);
    else if ((column == "spmc" && !m_rules.sells()) || column == "mdmc2")
        proposeWarehouse(row);
    else if (column == m_rules.quantity && m_rules.price == GoodsRules::Client &&
             isName(Role::Goods, m_rows.text(row, "spmc")))
        proposeWarehouse(row, party);
}

void DocumentModel::changeParty(const QString &party)
{
    if (m_rules.price == GoodsRules::Catalogue) // That price is the same for everybody.
        return;
    for (int row = 0; row < m_rows.count(); ++row) {
        if (m_rows.id(row) != 0)
            continue;
        // A line whose goods aren't in the catalogue stays as it is.
        if (const auto goods = goodsNamed(m_rows.text(row, "spmc")))
            propose(row, proposalFor(m_rules, *goods, contextOf(row, party)));
    }
    recompute();
}

LineContext DocumentModel::contextOf(int row, const QString &party) const
{
    LineContext result = {party, m_rows.number(row, m_rules.quantity)};
    if (m_rows.has("mdmc2"))
        result.target = m_rows.text(row, "mdmc2");
    // The lines of a purchase copy one another, so only the first says where the delivery goes.
    const int above = m_rules.repeatsLine && !m_rules.sells() ? 0 : row - 1;
    // In a purchase, row 3 looks at row 0, and in a sale at row 2. The first row finds nothing
    // above in either case, and a row without goods doesn't count.
    if (above >= 0 && above < row && !m_rules.movements.isEmpty() && !m_rows.text(above, "spmc").isEmpty())
        result.warehouseAbove = m_rows.text(above, m_rules.movements.first().warehouse);
    return result;
}

void DocumentModel::propose(int row, const Record &proposal)
{
    for (const QString &column : proposal.columns()) {
        // A proposal may name columns that these rows don't have. They are skipped, as are typed
        // cells.
        if (m_rows.has(column) && !m_typed.isTyped(row, column))
            m_rows.set(row, column, proposal.value(column));
    }
}

void DocumentModel::proposeWarehouse(int row, const QString &party)
{
    if (!m_rules.movements.isEmpty() && m_rows.id(row) == 0)
        propose(row, {{m_rules.movements.first().warehouse,
                       warehouseFor(m_kind, m_rows.text(row, "spmc"), contextOf(row, party))}});
}

void DocumentModel::settleEdit(int row, const QString &column)
{
    m_typed.noteEdit(row, column);
    if (column == "zk" && m_rules.percentages) {
        const Decimal typed = m_rows.number(row, "zk");
        // A value up to 1 is already a factor. Below 10 it counts in tenths and from 10 on in
        // hundredths, so 9.5 gives 0.95, 85 gives 0.85 and 10 gives 0.1.
        m_rows.set(row, "zk", typed > 1 ? typed / (typed < 10 ? 10 : 100) : typed);
    } else if (column == "flag") {
        // The user has now set the flag directly, so a later plus must not turn it back.
        m_turned.removeOne(m_rows.index(row, m_rows.column("flag")));
    } else if (column == m_rules.quantity && m_rules.sign == GoodsRules::ByFlag) {
        followSign(row);
    }
}

// A plus takes back only what a minus has set, and not what the user chose.
void DocumentModel::followSign(int row)
{
    // The index is persistent so that it still points to the same line after rows were inserted or
    // removed above it.
    const QPersistentModelIndex flag = m_rows.index(row, m_rows.column("flag"));
    const Decimal quantity = m_rows.number(row, m_rules.quantity);
    // Typing -3 over 5 turns a gain into a loss and notes the cell, and typing 4 then turns it
    // back. A loss that the user chose isn't noted and stays. Zero changes nothing.
    if (quantity < 0 && m_rows.text(row, "flag") == Gain) {
        m_rows.set(row, "flag", Loss);
        m_turned << flag;
    } else if (quantity > 0 && m_turned.removeOne(flag)) {
        m_rows.set(row, "flag", Gain);
    }
}

void DocumentModel::choose(int row, const QString &column, const QVariant &value)
{
    m_rows.set(row, column, value);
    m_typed.noteChoice(row, column);
}

void DocumentModel::confirm(int row, const QString &column)
{
    if (roleOf(column) == Role::Warehouse)
        m_typed.noteEdit(row, column);
    else
        m_typed.noteChoice(row, column);
}

std::optional<Record> DocumentModel::knownCost(int row, const QString &party) const
{
    // This record has no xscb, so the typed cost stays in the line, and only the mark is added.
    if (m_typed.isTyped(row, "xscb"))
        return Record{{"waits", TypedCost}};
    const QString spmc = m_rows.text(row, "spmc");
    // A new line knows a cost only if it is a client's return, which looks to the sale.
    if (m_rows.id(row) == 0)
        return m_rules.price == GoodsRules::ClientReturn ? costOfReturn(spmc, party) : std::nullopt;
    if (m_rows.changes(row).has("xscb")) // The line has got other goods.
        return {};
    // The left join still gives the cost if the stock ledger has no such row, and "waits" is null
    // then. The condition on spmc gives no row if the line was stored for goods of another name.
    static const QString sql = "select m.xscb, s.waits from %1 m left join stock_log s on s.cac_name=m.cac_name and "
                               "s.bh=m.%2 and s.idbh=m.idbh where m.id=? and m.spmc=?";
    return database().row(sql.arg(m_kind.lines, table(m_kind.lines).numberColumn()), {m_rows.id(row), spmc});
}

Records DocumentModel::linesToSave(bool catchingUp, const QString &party) const
{
    // lines() keeps the order of m_rows, so one row number serves for both below.
    Records result = lines();
    for (int row = 0; row < result.size(); ++row) {
        result[row] = withAttributes(result[row]);
        QStringList blanks = m_typed.untypedBlanks(row);
        // In an amendment, only a blank cost may be filled from the catalogue. The other blanks
        // stay as they were stored.
        if (!catchingUp)
            blanks = blanks.filter("xscb");
        if (const auto known = m_rows.has("xscb") ? knownCost(row, party) : std::nullopt) {
            for (const QString &column : known->columns())
                result[row].set(column, known->value(column));
            // A known cost settles the matter even if it is zero, so the catalogue must not fill
            // it again.
            blanks.removeOne("xscb");
        }
        catchUpWithCatalogue(result[row], blanks);
    }
    return result;
}

void DocumentModel::teachCatalogue() const
{
    for (int row = 0; row < m_rows.count(); ++row) {
        Record typed;
        for (const QString &attribute : Attributes) {
            // Only typed attributes go back, so what the line merely got from the catalogue or a
            // proposal isn't taught.
            if (m_rows.has(attribute) && m_typed.isTyped(row, attribute))
                typed.set(attribute, m_rows.text(row, attribute));
        }
        describeGoods(m_rows.text(row, "spmc"), typed);
    }
}

QList<int> DocumentModel::untouchedCopies() const
{
    QList<int> result;
    for (int row = 0; row < m_rows.count(); ++row) {
        // A row without goods isn't reported, even if it is a copy.
        if (m_typed.isUntouchedCopy(row) && !m_rows.text(row, "spmc").isEmpty())
            result << row;
    }
    return result;
}

void DocumentModel::recompute()
{
    for (int row = 0; row < m_rows.count(); ++row) {
        // countLine works on a copy that is then written back whole. It also settles the signs of
        // quantities, so more than the amounts can change.
        Record line = m_rows.record(row);
        countLine(m_rules, line);
        m_rows.set(row, line);
    }
}

Records recordsOf(const Rows &rows)
{
    Records result;
    for (int row = 0; row < rows.count(); ++row) {
        result << rows.record(row);
        // The key isn't taken from the row's own columns but from the id that Rows keeps for it.
        result.last().set("id", rows.id(row));
    }
    return result;
}
