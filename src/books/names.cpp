/*
 * Looks up goods, parties and options of the current account set and adds names that their lists
 * lack. The functions that take a role get table and column from listOf and write them into the
 * SQL, while the names themselves are bound as values. What a document brings along goes through
 * learnNames, which lets newNames drop the known ones with a lookup per role before it inserts the
 * rest. Goods are found by name, number or barcode, and these differ in how they treat several
 * matches.
 */
#include "books/names.h"

#include "books/session.h"
#include "runtime/data/pinyin.h"

#include <algorithm>

namespace {

// A role that is missing here, such as Role::Colour, has no list, and listOf throws for it.
const NameList lists[] = {
    {Role::Goods, "commod", "spmc"},
    {Role::Party, "clientml", "khmc"},
    {Role::Warehouse, "mdmc_list", "mdmc"},
    {Role::Unit, "ggdw_list", "ggdw"},
    {Role::Category, "splb_list", "splb"},
    {Role::Account, "itemmc_list", "itemmc"},
    {Role::Specification, "ggxh_list", "ggxh"},
};

// Two are enough to know that there are several.
Records goodsWith(const QString &column, const QString &value)
{
    // The column becomes part of the SQL text, so it must be a fixed name from the code. The order
    // by id makes the first row a settled choice when several match.
    return database().rows("select * from commod where cac_name=? and " + column + "=? order by id limit 2",
                           {gs_cac_name, value});
}

} // namespace

const NameList &listOf(Role role)
{
    for (const NameList &list : lists) {
        if (list.role == role)
            return list;
    }
    throw DatabaseError("no list of these names");
}

QStringList namesOf(Role role, const QString &flag)
{
    const NameList &list = listOf(role);
    // The condition <>'' drops nulls as well as empty texts, since a comparison with null is never
    // true in SQL.
    QString sql = QString("select distinct %2 from %1 where cac_name=? and %2<>''").arg(list.table, list.column);
    QVariantList values = {gs_cac_name};
    if (!flag.isEmpty()) {
        sql += " and flag=?";
        values << flag;
    }
    return sortedByPinyin(database().texts(sql, values));
}

QStringList operatorNames()
{
    return sortedByPinyin(
        database().texts("select empname from emp_czy where cac_name=? and idbh=100 and empname<>''", {gs_cac_name}));
}

bool isName(Role role, const QString &text)
{
    const NameList &list = listOf(role);
    return database().integer(QString("select count(*) from %1 where cac_name=? and %2=?").arg(list.table, list.column),
                              {gs_cac_name, text}) > 0;
}

QSet<QString> listedNames(Role role, QStringList names)
{
    static const int AtOnce = 500; // A statement takes only so many values.
    const NameList &list = listOf(role);
    names.removeDuplicates();
    QSet<QString> result;
    // With 1200 different names this asks three times, for 500, 500 and 200 of them. An empty list
    // asks nothing, so no statement gets an empty "in ()".
    for (qsizetype start = 0; start < names.size(); start += AtOnce) {
        const QStringList some = names.mid(start, AtOnce);
        QVariantList values = {gs_cac_name};
        for (const QString &name : some)
            values << name;
        const QString places = QStringList(some.size(), "?").join(',');
        for (const QString &name :
             database().texts(QString("select distinct %2 from %1 where cac_name=? and %2 in (%3)")
                                  .arg(list.table, list.column, places),
                              values))
            result << name;
    }
    return result;
}

bool isPartOfName(Role role, const QString &text)
{
    const NameList &list = listOf(role);
    // One match answers the question, so the search stops there.
    return database().integer(QString("select 1 from %1 where cac_name=? and %2 limit 1")
                                  .arg(list.table, database().contains(list.column)),
                              {gs_cac_name, '%' + text + '%'}) > 0;
}

QString typedName(Role role, const QString &text)
{
    const QString name = text.trimmed();
    // This must be known before isName is called, because listOf would throw for a colour.
    const bool isListed = std::ranges::any_of(lists, [role](const NameList &list) { return list.role == role; });
    // The database is asked last, and only if trimming would change the text. "Bolt " becomes
    // "Bolt" unless "Bolt " itself is listed. Colours are trimmed without a lookup, and other
    // roles without a list keep their text.
    if (name == text || name.isEmpty() || (!isListed && role != Role::Colour) || (isListed && isName(role, text)))
        return text;
    return name;
}

bool isNoName(const QString &text)
{
    return text.isEmpty() || text == "--";
}

GivenNames newNames(const GivenNames &names)
{
    QMap<Role, QStringList> texts;
    // Collecting the names by role first keeps a document with many lines from asking once for
    // each line.
    for (const GivenName &given : names)
        texts[given.role] << given.name;
    QMap<Role, QSet<QString>> known;
    for (const auto &[role, all] : texts.asKeyValueRange())
        known[role] = listedNames(role, all);
    GivenNames result;
    for (const GivenName &given : names) {
        // The flag plays no part in this: a party that is listed as a client isn't added again as
        // a supplier.
        if (isNoName(given.name) || known[given.role].contains(given.name))
            continue;
        // This drops repetitions within the given names too. The first one stays, and with it its
        // flag.
        known[given.role] << given.name;
        result << given;
    }
    return result;
}

void learnNames(const GivenNames &names)
{
    // The lookups are finished before the first insert, so a role without a list throws while
    // nothing has been added yet.
    for (const GivenName &given : newNames(names)) {
        const NameList &list = listOf(given.role);
        Record entry = {{"cac_name", gs_cac_name}, {list.column, given.name}};
        if (!given.flag.isEmpty())
            entry.set("flag", given.flag);
        database().insert(list.table, entry);
    }
}

void learnName(Role role, const QString &name, const QString &flag)
{
    learnNames({{role, name, flag}});
}

void learnCatalogueNames()
{
    for (const char *column : {"splb", "spdw", "ggxh"}) {
        const NameList &list = listOf(roleOf(column));
        // %2 is the list's column and %3 the catalogue's, and the two may have different names.
        // The inner %2<>'' also keeps nulls out of the subquery: a single null there would make
        // "not in" true for no row, and nothing would be added.
        database().run(
            QString("insert into %1 (cac_name, %2) select distinct cac_name, %3 from commod where cac_name=? "
                    "and %3 not in ('','--') and %3 not in (select %2 from %1 where cac_name=? and %2<>'')")
                .arg(list.table, list.column, column),
            {gs_cac_name, gs_cac_name});
    }
}

QStringList goodsOfCategory(const QString &splb)
{
    return sortedByPinyin(
        database().texts("select distinct spmc from commod where cac_name=? and splb=?", {gs_cac_name, splb}));
}

QString firstBarcode(const QString &spmc)
{
    return database().text("select sptm from commod_sptm where cac_name=? and spmc=? order by id limit 1",
                           {gs_cac_name, spmc});
}

Records barcodesOf(const QString &spmc)
{
    return database().rows("select * from commod_sptm where cac_name=? and spmc=? order by id", {gs_cac_name, spmc});
}

QString clientNote(const QString &khmc)
{
    const auto client = database().row(
        "select tel, address from clientml where cac_name=? and khmc=? order by id limit 1", {gs_cac_name, khmc});
    // Trimming removes the two blanks between the parts when one of them is empty.
    return client ? (client->text("tel") + "  " + client->text("address")).trimmed() : QString();
}

std::optional<Record> goodsNamed(const QString &spmc)
{
    // If several goods share the name, the row with the lowest id is taken, whereas goodsNumbered
    // refuses to choose.
    const Records found = goodsWith("spmc", spmc);
    return found.isEmpty() ? std::nullopt : std::optional(found.first());
}

std::optional<Record> goodsNumbered(const QString &spbh)
{
    const Records found = goodsWith("spbh", spbh);
    return found.size() == 1 ? std::optional(found.first()) : std::nullopt;
}

std::optional<Record> goodsWithBarcode(const QString &sptm)
{
    // Several barcode rows of the same goods count as one name. A second name is enough to make
    // the barcode ambiguous.
    const QStringList names = database().texts(
        "select distinct spmc from commod_sptm where cac_name=? and sptm=? limit 2", {gs_cac_name, sptm});
    if (names.size() != 1)
        return {};
    std::optional<Record> goods = goodsNamed(names.first());
    if (!goods) // no longer in the catalogue; the barcode's own row knows all but the selling prices
        return database().row("select * from commod_sptm where cac_name=? and sptm=? limit 1", {gs_cac_name, sptm});
    // Goods may have several barcodes, so the row gets the one that was asked for.
    goods->set("sptm", sptm);
    return goods;
}
