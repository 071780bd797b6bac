/*
 * Creates, enters, empties and deletes account sets, and stores who may work in them with which
 * rights. Everything here goes by gs_cac_name, and creating or entering a set also reads
 * gstr_user, so both must be filled first. A set's mark is in "idbh" of cac_set. Entering the set
 * ties later saves to that mark, and initialising it writes a new mark and moves this program's
 * guard along.
 */
#include "books/sets.h"

#include "books/names.h"
#include "books/tables.h"

#include <QRandomGenerator>

namespace {

// The 100 in "idbh" is what isAdmitted looks for. The operator must already be in emp_user,
// because saveRights takes the "empid" from there.
void admit(const str_user &user)
{
    database().insert("emp_czy",
                      {{"empid", user.empid}, {"empname", user.empname}, {"idbh", 100}, {"cac_name", gs_cac_name}});
    saveRights(user.empname, fullRights());
}

// What a set knows before its first document.
const QStringList listTables = {"clientml",  "commod",    "commod_sptm", "commod_struct", "mdmc_list",
                                "ggdw_list", "splb_list", "itemmc_list", "ggxh_list",     "repair_man_list"};

void clear(const QStringList &kept)
{
    for (const Table &table : tables()) {
        if (table.perSet && !kept.contains(table.name))
            database().run("delete from " + table.name + " where cac_name=?", {gs_cac_name});
    }
}

void writeFirstNames()
{
    const std::pair<const char *, const char *> names[] = {{"itemmc", "现金"}, {"mdmc", "仓库"}, {"ggdw", "个"}};
    // The column names its table, so "mdmc" goes into "mdmc_list".
    for (const auto &[column, name] : names)
        database().insert(QString(column) + "_list", {{"cac_name", gs_cac_name}, {column, QString(name)}});
    database().insert("clientml", {{"cac_name", gs_cac_name}, {"khmc", RetailClient}, {"flag", "客户"}});
}

// A set's mark tells it from earlier books of the same name, which were deleted or initialised.
qint64 newMark()
{
    // The generator gives 32 unsigned bits, which a qint64 holds without turning negative.
    return QRandomGenerator::global()->generate();
}

QStringList storedMark(const QString &set) // The list is empty if there is no such set.
{
    return database().texts("select idbh from cac_set where cac_name=?", {set});
}

void writeOnlyUnder(const QStringList &mark)
{
    // The name is captured by value, so the guard stays with this set even if gs_cac_name changes.
    // A deleted set gives an empty list, which differs from its mark as well.
    database().setGuard([mark, set = gs_cac_name] {
        if (storedMark(set) != mark)
            throw DatabaseError(QStringLiteral("这个帐套已被删除或初始化，请关闭软件重新登录。"));
    });
}

} // namespace

void prepareBooks()
{
    createTables();
    const auto isThere = [] {
        return database().integer("select count(*) from emp_user where empname=?", {AdministratorName}) > 0;
    };
    // This first look spares the usual start a transaction. The second one, inside it, decides.
    if (isThere())
        return;
    database().transaction([&] {
        if (!isThere()) // another program may have been quicker
            database().insert("emp_user",
                              {{"empid", AdministratorId}, {"empname", AdministratorName}, {"emppass", ""}});
    });
}

bool isAdmitted(const QString &empname)
{
    return database().integer("select count(*) from emp_czy where empname=? and cac_name=? and idbh=100",
                              {empname, gs_cac_name}) > 0;
}

str_rights loadRights(const QString &empname)
{
    str_rights rights;
    const auto row =
        database().row("select " + rightColumns().join(',') + " from emp_right where empname=? and cac_name=?",
                       {empname, gs_cac_name});
    // The values stand in the order of rightColumns, which is that of the enum. Without a stored
    // row all texts stay empty, and may() is false for each right.
    for (int i = 0; row && i < RightCount; ++i)
        rights[i] = row->values()[i].toString();
    return rights;
}

void enterAccountSet()
{
    gstr_right = loadRights(gstr_user.empname);
    writeOnlyUnder(storedMark(gs_cac_name));
}

str_rights fullRights()
{
    str_rights rights;
    rights.fill("Y");
    for (const Right restriction : {rt_hide_cost, rt_print_note, rt_hide_tax_cost})
        rights[restriction] = "N";
    return rights;
}

void saveRights(const QString &empname, const str_rights &rights)
{
    // The old row is deleted and the new one inserted in one transaction, so a failure between
    // them does not leave the operator without rights.
    database().transaction([&] {
        Record row = {{"empid", database().text("select empid from emp_user where empname=?", {empname})},
                      {"empname", empname},
                      {"cac_name", gs_cac_name}};
        for (int i = 0; i < RightCount; ++i)
            row.set(rightColumns()[i], rights[i]);
        database().run("delete from emp_right where empname=? and cac_name=?", {empname, gs_cac_name});
        database().insert("emp_right", row);
    });
}

void createAccountSet(const QString &companyName)
{
    database().transaction([&] {
        store("cac_set", {{"dwmc", companyName}, {"logopath", ""}, {"idbh", newMark()}});
        admit(gstr_user);
        // An administrator who creates the set was admitted just above, and a second call would
        // insert the same operator again.
        if (gstr_user.empname != AdministratorName)
            admit({AdministratorId, AdministratorName});
        database().insert("fph_counter", {{"cac_name", gs_cac_name}, {"fph_date", ""}, {"fph_seq", "0000"}});
        database().insert("income_bh_counter", {{"cac_name", gs_cac_name}, {"last_bh", "0000000000"}});
        writeFirstNames();
    });
}

void deleteAccountSet()
{
    database().transaction([] { clear({}); });
}

void initialiseAccountSet(bool alsoLists)
{
    // The set's own row and its two counters stay, so the numbering goes on from where it was.
    QStringList kept = {"cac_set", "fph_counter", "income_bh_counter"};
    if (!alsoLists)
        kept += listTables;
    database().transaction([&] {
        clear(kept);
        // The operators and their rights were cleared too, so the administrator has to be admitted
        // again.
        admit({AdministratorId, AdministratorName});
        // Lists that were kept still have their entries, and writing the first names again would
        // add to them.
        if (alsoLists)
            writeFirstNames();
        database().run("update cac_set set idbh=? where cac_name=?", {newMark(), gs_cac_name});
        // The new mark is read inside the transaction, but the guard takes it over only after the
        // commit. If the transaction fails, the old guard stays and still fits the old mark.
        database().afterCommit([mark = storedMark(gs_cac_name)] { writeOnlyUnder(mark); });
    });
}
