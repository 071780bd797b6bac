/*
 * Keeps the database schema as data and brings the database into line with it. Short texts are
 * split into a list of tables, which is built at the first call and shared by lookups, inserts and
 * schema creation. Creation compares a hash of the tables and views with the one stored in
 * books_stamp. If they differ, one transaction drops retired indexes, adds missing tables, columns
 * and indexes, renews the views, fills the list of money kinds and stores the new hash last.
 * Inserts use the same list to decide which values of a record a table takes.
 */
#include "books/tables.h"

#include "books/costing.h"
#include "books/firstpurchase.h"
#include "books/money.h"
#include "books/session.h"
#include "runtime/data/wrongname.h"

#include <QCryptographicHash>

namespace {

// Goods attributes that every line of a document copies from the catalogue.
const QString G = " spmc spbh sptm splb ggxh ggdw spys ";

// Splits the compact definitions into the lists that a Table holds. It must not call tables() or
// table(), since it runs while their static list is still being built.
QList<Table> registerOfTables()
{
    // Holds the lists as text: columns and other names are parted by spaces, indexes by semicolons
    // and the columns of an index by commas. The condition of an index may therefore contain
    // spaces and commas, but no semicolon.
    struct Definition {
        QString name;
        QString columns;
        QString indexes = {};
        bool perSet = true;
        QString otherNames = {};
    };
    const Definition definitions[] = {
        // account sets, operators, rights
        {.name = "cac_set", .columns = "dwmc logopath idbh", .indexes = "!cac_name"},
        {.name = "emp_user", .columns = "empid empname emppass", .indexes = "!empname", .perSet = false},
        {.name = "emp_czy", .columns = "empid empname idbh", .indexes = "empname"},
        {.name = "emp_right", .columns = "empid empname " + rightColumns().join(' '), .indexes = "!empname"},
        // goods and parties
        {.name = "commod",
         .columns =
             "spmc splb spbh ggxh spys spdw cbjflag demo spjj spsj1 spsj2 spsj3 kcslmin hsjj je_sl je_cha je_je idbh",
         .indexes = "spmc;spbh"},
        {.name = "commod_sptm", .columns = "sptm spmc spbh spdw spys ggxh splb spjj idbh", .indexes = "sptm;spmc"},
        {.name = "commod_struct",
         .columns = "spmcfl spmc spbh sptm spdw spys ggxh splb spjj sl idbh",
         .indexes = "spmcfl"},
        {.name = "clientml",
         .columns = "khmc flag address tel fax linkman bank tax demo",
         .indexes = "khmc",
         .otherNames = "bank"},
        // option lists
        {.name = "mdmc_list", .columns = "mdmc", .indexes = "mdmc"},
        {.name = "ggdw_list", .columns = "ggdw", .indexes = "ggdw"},
        {.name = "splb_list", .columns = "splb", .indexes = "splb"},
        {.name = "itemmc_list", .columns = "itemmc", .indexes = "itemmc"},
        {.name = "ggxh_list", .columns = "ggxh", .indexes = "ggxh"},
        {.name = "repair_man_list", .columns = "spmc spsj idbh", .otherNames = "spmc"},
        {.name = "types_list", .columns = "types in_ex_flag", .perSet = false},
        {.name = "fph_counter", .columns = "fph_date fph_seq", .indexes = "!cac_name"},
        {.name = "income_bh_counter", .columns = "last_bh", .indexes = "!cac_name"},
        {.name = "demolog", .columns = "rq demo idbh"},
        {.name = "renamings", .columns = "name_column old_name new_name attributes", .indexes = "id"},
        // ledgers; the indexes hold what a balance adds up
        {.name = "stock_log",
         .columns = "bh idbh rq types khmc" + G + "mdmc jhsl spjj zk jhje empname bz waits",
         .indexes = "bh;spmc,rq,jhsl,mdmc,types;spmc,bh;khmc,spmc,bh;rq;"
                    "spmc,splb,spbh,ggxh,spys,mdmc,rq,zk,jhsl,types,spjj,bh,idbh;"
                    "spmc,spjj where waits>=0;spmc,bh where " +
                    CostGivers},
        {.name = "in_ex_log",
         .columns = "rq bh types khmc money_char ywy empname bank bz in_ex_flag account_rec ready_money",
         .indexes = "bh;rq;bank,types,rq,ready_money"},
        {.name = "report_cred",
         .columns = "rq bh types khmc empname ywy bz ready_money",
         .indexes = "bh;khmc,rq,ready_money"},
        {.name = "report_debt",
         .columns = "rq bh types khmc empname ywy bz ready_money",
         .indexes = "bh;khmc,rq,ready_money"},
        {.name = "income_outlay",
         .columns = "rq bh types khmc money_char ywy empname bank account_rec ready_money",
         .indexes = "bh"},
        {.name = "account_inout",
         .columns = "rq bh account_out account_in types empname money_je",
         .indexes = "!bh;rq"},
        // documents
        {.name = "ware_sales_title",
         .columns = "rq khmc empname demo bh kh_info ywy money_char itemmc je_sum ready_money",
         .indexes = "!bh;rq;khmc,rq"},
        {.name = "ware_sales_mx",
         .columns = "bh idbh" + G + "mdmc spdemo spsj xssl xsje zk zkje xscb",
         .indexes = "bh,idbh;spmc"},
        {.name = "ware_sales_reback_title",
         .columns = "rq khmc empname demo bh kh_info ywy money_char itemmc je_sum ready_money",
         .indexes = "!bh;rq"},
        {.name = "ware_sales_reback_mx",
         .columns = "bh idbh" + G + "mdmc spdemo spsj xssl xsje zk zkje xscb",
         .indexes = "bh,idbh"},
        {.name = "ware_stock_title",
         .columns = "rq khmc empname demo bh ywy money_char itemmc je_sum ready_money",
         .indexes = "!bh;rq;khmc,rq"},
        {.name = "ware_stock_mx",
         .columns = "bh idbh" + G + "mdmc spdemo spjj jhsl ysje zk zkje",
         .indexes = "bh,idbh;spmc"},
        {.name = "ware_stock_reback_title",
         .columns = "rq khmc empname demo bh ywy money_char itemmc je_sum ready_money",
         .indexes = "!bh;rq"},
        {.name = "ware_stock_reback_mx",
         .columns = "bh idbh" + G + "mdmc spdemo spjj jhsl ysje zk zkje",
         .indexes = "bh,idbh"},
        {.name = "ware_stock_remove_mx",
         .columns = "bh idbh rq types empname" + G + "mdmc1 mdmc2 spjj dbsl dbje zk zkje",
         .indexes = "bh;rq"},
        {.name = "ware_stock_income_title", .columns = "rq djbh empname types", .indexes = "!djbh;rq"},
        {.name = "ware_stock_income_mx",
         .columns = "djbh idbh rq types flag" + G + "mdmc spjj tzsl tzje zk zkje",
         .indexes = "djbh"},
        {.name = "ware_stock_modifyvalue_title", .columns = "rq djbh khmc empname demo je_sum", .indexes = "!djbh;rq"},
        {.name = "ware_stock_modifyvalue_mx",
         .columns = "bh idbh rq types" + G + "mdmc spjj1 spjj2 sl je1 je2 zk zkje1 zkje2",
         .indexes = "bh,idbh"},
        {.name = "ware_sales_temp_title", .columns = "rq khmc empname demo bh xsje", .indexes = "!bh;rq"},
        {.name = "ware_sales_temp_mx", .columns = "bh idbh" + G + "spsj xssl xsje", .indexes = "bh,idbh"},
        {.name = "ware_stock_temp_title", .columns = "rq khmc empname demo bh je_sum", .indexes = "!bh;rq"},
        {.name = "ware_stock_temp_mx", .columns = "bh idbh" + G + "spjj jhsl ysje", .indexes = "bh,idbh"},
        {.name = "ware_stock_struct_ck_title", .columns = "rq djbh empname demo", .indexes = "!djbh;rq"},
        {.name = "ware_stock_struct_ck_mx",
         .columns = "bh idbh rq flag empname" + G + "mdmc spjj jhsl ysje zk zkje",
         .indexes = "bh,idbh"},
        {.name = "ware_stock_struct_rk_title", .columns = "rq djbh empname demo", .indexes = "!djbh;rq"},
        {.name = "ware_stock_struct_rk_mx",
         .columns = "bh idbh rq flag empname" + G + "mdmc spjj jhsl ysje zk zkje",
         .indexes = "bh,idbh;spmc,bh"},
        {.name = "ware_stock_setvalue", .columns = "idbh rq types" + G + "mdmc spjj jhsl ysje zk zkje"},
        // repairs
        {.name = "repair_title",
         .columns =
             "djbh emp1 emp2 khmc linkman spmc spbh spys ggxh splb spflag djflag mdmc money_char rq_in rq_out je_dep je_stuff "
             "je_man je_sum je_fc idbh",
         .indexes = "!djbh;rq_in;djflag,rq_in;djflag,spmc"},
        {.name = "repair_mx", .columns = "djbh idbh mdmc" + G + "spsj sl je zk zkje xscb", .indexes = "djbh"},
        {.name = "repair_man", .columns = "djbh idbh spmc je", .indexes = "djbh", .otherNames = "spmc"},
    };
    QList<Table> result;
    for (const Definition &definition : definitions) {
        // SkipEmptyParts drops the gaps that the spaces around G may leave. It also turns an empty
        // text into an empty list, where a plain split would give one nameless column or index.
        result << Table{.name = definition.name,
                        .columns = definition.columns.split(' ', Qt::SkipEmptyParts),
                        .indexes = definition.indexes.split(';', Qt::SkipEmptyParts),
                        .perSet = definition.perSet,
                        .otherNames = definition.otherNames.split(' ', Qt::SkipEmptyParts)};
    }
    return result;
}

// Earlier versions made these indexes, which others have replaced. Left in place, they would slow every save down.
const char *const retiredIndexes[] = {"stock_log_cac_name_spmc_rq_jhsl_mdmc",
                                      "stock_log_cac_name_spmc_splb_spbh_ggxh_spys_mdmc_rq_jhsl_types_spjj_bh_idbh"};

// The lines of these documents with the values of their header.
const char *const journals[] = {"ware_sales", "ware_sales_reback", "ware_stock", "ware_stock_reback"};

// Gives the SQL for one column, with its kind taken from the dictionary. Both numeric kinds become
// bigint and all others text. New tables and added columns both use it, so their types agree.
QString definition(const QString &name)
{
    const Kind kind = column(name).kind;
    return name + (kind == Kind::Number || kind == Kind::Integer ? " bigint" : " text");
}

// Turns each index entry into a statement. For ware_sales_title, "!bh" gives the unique index
// ware_sales_title_cac_name_bh on (cac_name,bh), so two account sets may use the same document
// number.
void createIndexes(const Table &table)
{
    for (const QString &index : table.indexes) {
        QStringList columns = index.section(' ', 0, 0).remove('!').split(',');
        // The account set comes first unless the entry names it itself, as "!cac_name" does to
        // allow just one row for each set.
        if (table.perSet && !columns.contains("cac_name"))
            columns.prepend("cac_name");
        const QString condition = index.section(' ', 1); // It begins with "where".
        // An existing index is recognized by its name alone. The suffix keeps the "spmc,bh where"
        // entry of stock_log apart from its plain "spmc,bh", which would otherwise block it. Two
        // conditions on the same columns would still share a name, and so would a changed
        // condition.
        database().run(QString(index.startsWith('!') ? "create unique index" : "create index") + " if not exists " +
                       table.name + "_" + columns.join('_') + (condition.isEmpty() ? "" : "_partial") + " on " +
                       table.name + " (" + columns.join(',') + ") " + condition);
    }
}

// Works for new and existing tables alike: the first statement does nothing if the table is there,
// and the comparison with its present columns then finds those to add. Existing rows hold null in
// an added column. A column that the register doesn't list stays in the database.
void createTable(const Table &table)
{
    QStringList definitions = {database().keyColumn()};
    if (table.perSet)
        definitions << "cac_name text";
    for (const QString &column : table.columns)
        definitions << definition(column);
    database().run("create table if not exists " + table.name + " (" + definitions.join(", ") + ")");
    const QStringList present = database().columnsOf(table.name);
    for (const QString &column : table.columns) {
        if (!present.contains(column))
            database().run("alter table " + table.name + " add column " + definition(column));
    }
    // The indexes come last because they may use a column that was just added.
    createIndexes(table);
}

// Builds the query that puts the header's values beside each line, such as ware_sales_title beside
// ware_sales_mx. The id is that of the line, and a line without a header gives no row. je_sum and
// ready_money repeat on each line, so adding them up over the lines would count a document several
// times.
QString journal(const QString &stem)
{
    QStringList values = {"m.id", "m.cac_name"};
    for (const QString &column : table(stem + "_mx").columns)
        values << "m." + column;
    // These names must be in all four headers and in none of the line tables, or the view would
    // fail or have two columns of one name.
    for (const char *column : {"rq", "khmc", "je_sum", "ready_money", "empname", "ywy", "demo", "itemmc"})
        values << QString("t.") + column;
    return "select " + values.join(',') + " from " + stem + "_mx m join " + stem +
           "_title t on t.cac_name=m.cac_name and t.bh=m.bh";
}

// What the program reads besides the tables: name and definition.
QList<std::pair<QString, QString>> views()
{
    // A view that reads another must stand after it in this list, because they are created in this
    // order.
    QList<std::pair<QString, QString>> result;
    for (const QString stem : journals)
        result << std::pair(stem + "_log", journal(stem));
    result << std::pair("money_log", "select id, cac_name, rq, bh, types, khmc, empname, ywy, bank, bz, " +
                                         moneyReceived("ready_money") + " as money_income, " +
                                         moneyPaid("ready_money") + " as money_outlay from in_ex_log");
    return result;
}

// The kinds of money documents and their class.
void fillKinds()
{
    // A single row is enough to leave the table alone, so a kind added below reaches only a
    // database whose list is still empty.
    if (database().integer("select count(*) from types_list") > 0)
        return;
    // storeVoucherRows copies the flag into the money journal: 是 stands for money that comes in
    // and 否 for money that goes out. 购 and 销 mark purchases and sales.
    const std::pair<const char *, const char *> classes[] = {
        {"借入款项 其他收入 营业收入 收回欠款 预收货款", "是"},
        {"借出款项 其他费用 营业费用 支付欠款 预付货款", "否"},
        {"进货", "购"},
        {"销售", "销"},
    };
    for (const auto &[kinds, flag] : classes) {
        // All account sets share this table, so it has no cac_name column, which store() would try
        // to fill.
        for (const QString &kind : QString(kinds).split(' '))
            database().insert("types_list", {{"types", kind}, {"in_ex_flag", flag}});
    }
}

// Covers the names, columns and indexes of the tables and the text of the views, so a change to
// one of these makes createTables do its work. An entry in retiredIndexes doesn't count and takes
// effect together with the next such change.
QString stamp()
{
    QCryptographicHash hash(QCryptographicHash::Sha1);
    for (const Table &table : tables()) {
        for (const QStringList &part : {QStringList(table.name), table.columns, table.indexes})
            hash.addData(part.join(' ').toUtf8() + '\n');
    }
    for (const auto &[name, definition] : views())
        hash.addData(definition.toUtf8());
    return hash.result().toHex();
}

} // namespace

// The list lives until the program ends, so the references that table() hands out stay valid.
const QList<Table> &tables()
{
    static const QList<Table> result = registerOfTables();
    return result;
}

// Compares names exactly and throws for an unknown one, so callers needn't check the result.
const Table &table(const QString &name)
{
    for (const Table &table : tables()) {
        if (table.name == name)
            return table;
    }
    throw WrongName("table", name);
}

// A voucher stored in report_cred, for instance, keeps ready_money but loses account_rec. An id or
// cac_name among the values is not copied, since the register doesn't list these columns. The row
// thus belongs to the current set even if the values were read from another row.
void store(const QString &tableName, const Record &values)
{
    Record row = {{"cac_name", gs_cac_name}};
    const QStringList &own = table(tableName).columns;
    for (const QString &column : values.columns()) {
        const Kind kind = kindOfColumn(column); // throws for a name that no table has
        if (own.contains(column))
            row.set(column, kind == Kind::Number ? QVariant(values.number(column)) : values.value(column));
    }
    database().insert(tableName, row);
}

// The tables of one document may differ here: ware_stock_struct_ck_title has djbh, while its lines
// have bh.
QString Table::numberColumn() const
{
    return columns.contains("bh") ? "bh" : columns.contains("djbh") ? "djbh" : QString();
}

// Lets a table overrule the dictionary. clientml lists bank among its other names, so its bank
// column gets None whatever role the dictionary gives that name.
Role Table::roleOf(const QString &column) const
{
    return columns.contains(column) && !otherNames.contains(column) ? ::roleOf(column) : Role::None;
}

// Asks the member roleOf and not the dictionary, so that otherNames are respected. The result
// keeps the register's order.
QStringList Table::columnsOf(Role role) const
{
    QStringList result;
    for (const QString &column : columns) {
        if (roleOf(column) == role)
            result << column;
    }
    return result;
}

void createTables()
{
    const QString current = stamp();
    const auto isCurrent = [&] { return database().text("select stamp from books_stamp") == current; };
    // The check for columns comes first because reading the stamp from a table that doesn't exist
    // would fail.
    if (!database().columnsOf("books_stamp").isEmpty() && isCurrent())
        return;
    database().transaction([&] {
        database().run("create table if not exists books_stamp (stamp text)");
        if (isCurrent()) // another program was quicker
            return;
        for (const QString index : retiredIndexes)
            database().run("drop index if exists " + index);
        for (const Table &table : tables())
            createTable(table);
        markWaiting();
        // Creating a view doesn't replace an existing one, so all are dropped and made anew, even
        // those whose text is unchanged.
        const auto fresh = views();
        for (auto view = fresh.rbegin(); view != fresh.rend(); ++view) // one may read another before it
            database().run("drop view if exists " + view->first);
        for (const auto &[name, definition] : fresh)
            database().run("create view " + name + " as " + definition);
        fillKinds();
        // Removing the old stamp leaves a single row for isCurrent to read. The new one is written
        // last and in the same transaction, so it vouches for all the steps before it.
        database().run("delete from books_stamp");
        database().run("insert into books_stamp (stamp) values (?)", {current});
    });
}
