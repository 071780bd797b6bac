/*
 * Finds rows by name, for the find pop-up and for lists that open on a given text. An exact match
 * wins over one that differs only in case, and findRow tries a partial match last. completeParty
 * hands a partial name to the party finder and writes the choice back into the row.
 */
#include "frames/lists/find.h"

#include "books/names.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/window.h"

#include <QDialog>
#include <QHBoxLayout>

static QString prompt(const QString &column)
{
    if (column == "spmc")
        return QStringLiteral("请输入商品名称查询关键字");
    return column == "khmc" ? QStringLiteral("请输入客户名称查询关键字") : QStringLiteral("输入查询单据编号");
}

int rowNamed(const Rows &rows, const QString &column, const QString &name)
{
    // The first row that differs only in case is kept as a fallback while the search for an exact
    // match goes on. With "abc" in row 0 and "ABC" in row 1, "ABC" gives 1 and "Abc" gives 0.
    int similar = -1;
    for (int row = 0; !name.isEmpty() && row < rows.count(); ++row) {
        const QString text = rows.text(row, column);
        if (text == name)
            return row;
        if (similar < 0 && text.compare(name, Qt::CaseInsensitive) == 0)
            similar = row;
    }
    return similar;
}

void findRow(Grid &grid, const QString &column)
{
    // The pop-up lives until the function returns and owns the box through its layout, so the text
    // can still be read after exec.
    QDialog popup(&grid);
    popup.setObjectName("w_query_khmc");
    popup.setWindowTitle(QStringLiteral("查找"));
    auto *text = new EditBox;
    text->setObjectName("sle_1");
    text->setPlaceholderText(prompt(column));
    text->setMinimumWidth(text->fontMetrics().averageCharWidth() * 44);
    QPushButton *search = button("cb_1", QStringLiteral("查找(&F)"));
    auto *layout = new QHBoxLayout(&popup);
    layout->addWidget(text);
    layout->addWidget(search);
    QObject::connect(text, &EditBox::enterPressed, &popup, &QDialog::accept);
    QObject::connect(search, &QPushButton::clicked, &popup, &QDialog::accept);
    placeOnScreen(&popup);
    if (popup.exec() != QDialog::Accepted)
        return;
    int row = rowNamed(grid.rows(), column, text->text());
    if (row < 0 && column != "bh")
        row = grid.rows().find({{column, Condition::Contains, text->text()}});
    if (row >= 0)
        grid.go(row, column);
}

bool completeParty(Rows &rows, int row)
{
    const QString typed = rows.text(row, "khmc");
    if (typed.isEmpty() || !isPartOfName(Role::Party, typed))
        return false;
    const auto party = choose("w_gysml_find", {{"khmc", '%' + typed + '%'}});
    // Only the name is taken over. Cancelling leaves the typed text in the row.
    if (party)
        rows.set(row, "khmc", party->text("khmc"));
    return party.has_value();
}
