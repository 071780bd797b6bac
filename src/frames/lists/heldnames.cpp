/*
 * Keeps open controls in step with a name that is changed elsewhere, and tidies names as they are
 * typed. Each whenRenamed handler gets the old and the new name and the role they play. It
 * rewrites row cells, drop-down lists or a box's text. A table's role columns decide which cells a
 * renaming touches.
 */
#include "frames/lists/heldnames.h"

#include "books/names.h"
#include "books/renaming.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/unsaved.h"

// Merges as well as replaces: if the new name is already in the list, both become one entry, so A,
// B with A renamed to B gives just B.
static QStringList renamed(QStringList names, const Renaming &renaming)
{
    std::replace(names.begin(), names.end(), renaming.from, renaming.to);
    names.removeDuplicates();
    return names;
}

void followRenames(Rows &rows, const QString &tableName, QWidget *view)
{
    // One table can have several columns of the same role, so each is rewritten, but only where
    // these rows hold it.
    whenRenamed(&rows, [&rows, &table = table(tableName), view](const Renaming &renaming) {
        changeStored(view, [&] {
            for (const QString &column : table.columnsOf(renaming.role)) {
                if (rows.has(column))
                    rows.rewrite({column, Condition::Equals, renaming.from}, renaming.changes(table, column));
            }
        });
    });
}

void holdNames(Grid &grid, const QString &tableName)
{
    grid.setTidying([&table = table(tableName)](const QString &column, const QString &text) {
        return typedName(table.roleOf(column), text);
    });
    whenRenamed(&grid, [&grid, &table = table(tableName)](const Renaming &renaming) {
        // The open cell's text must be in the rows before names are replaced.
        grid.acceptEdit();
        for (const QString &column : table.columnsOf(renaming.role)) {
            if (grid.choices(column).contains(renaming.from))
                grid.setChoices(column, renamed(grid.choices(column), renaming));
        }
    });
    followRenames(grid.rows(), tableName, &grid);
}

void holdNames(ChoiceBox &box, Role role)
{
    tidyNames(box, role);
    whenRenamed(&box, [&box, role](const Renaming &renaming) {
        if (renaming.role != role)
            return;
        // The pending text is settled and read before the list is replaced, then set again, so the
        // outcome doesn't depend on what setChoices does to the text.
        box.settle();
        const QString text = box.text();
        changeStored(&box, [&] {
            box.setChoices(renamed(box.choices(), renaming));
            box.setText(text == renaming.from ? renaming.to : text);
        });
    });
}

void tidyNames(TypedInto &box, Role role)
{
    box.setTidying([role](const QString &text) { return typedName(role, text); });
}
