/*
 * Opens books with one known product and drives a program window as a person would. Desk owns the
 * window for the length of a test, finds its controls by object name, and reads or types into the
 * cells of its grids. The books must be open before a Desk is made.
 */
#pragma once

// For tests of goods documents.

#include "books.h"
#include "books/columns.h"
#include "frames/documents/document.h"

#include <QTest>

// Fresh books that know apples: bought at 6, sold at 10.
inline void openFruitShop()
{
    // This comes first because it sets gs_cac_name, under which both rows are inserted.
    openFreshSet();
    database().insert("commod", {{"cac_name", gs_cac_name},
                                 {"spmc", "苹果"},
                                 {"spbh", "A1"},
                                 {"spdw", "箱"},
                                 {"splb", "水果"},
                                 {"spys", "红"},
                                 {"ggxh", "大"},
                                 {"spjj", Decimal(6)},
                                 {"spsj1", Decimal(10)},
                                 {"kcslmin", Decimal(2)}});
    database().insert("commod_sptm", {{"cac_name", gs_cac_name}, {"spmc", "苹果"}, {"sptm", "690"}});
}

// A window of the program with a person before it.
struct Desk {
    // The pointer becomes null if the window is deleted elsewhere, and the destructor's delete
    // then does nothing.
    QPointer<Window> window;
    explicit Desk(const QString &name, const QString &number = {}) : window(openWindow(name, number)) {}
    ~Desk() { delete window; }

    template<class W>
    W *find(const QString &name) const
    {
        // The result is null when no child has this type and name. Except for party(), the helpers
        // below use it unchecked.
        return window->findChild<W *>(name);
    }
    Grid *grid() const { return find<Grid>("dw_1"); }
    Rows &rows() const { return grid()->rows(); }
    void press(const QString &buttonName) const { find<QPushButton>(buttonName)->click(); }
    QString text(const QString &labelName) const { return find<QLabel>(labelName)->text(); }
    // The cells of a line, as "苹果 10 0.95".
    QString cells(int row, const QString &names) const
    {
        QStringList result;
        for (const QString &name : names.split(' '))
            result << (column(name).kind == Kind::Number ? rows().number(row, name).text() : rows().text(row, name));
        return result.join(' ');
    }
    QString number() const
    {
        for (const QLabel *label : window->findChildren<QLabel *>()) {
            // A label "单据编号 20260302-0010" gives "20260302-0010", the text after the first space.
            if (label->text().startsWith("单据编号"))
                return label->text().section(' ', 1);
        }
        return {};
    }
    void party(const QString &name) const
    {
        if (auto *box = find<ChoiceBox>("ddlb_1"))
            box->setText(name);
    }
    // Into a cell, as a person types.
    void type(int row, const QString &column, const QString &text) const { type(grid(), row, column, text); }
    void type(Grid *lines, int row, const QString &column, const QString &text) const
    {
        window->activateWindow();
        if (!QTest::qWaitForWindowActive(window))
            qFatal("the window stays inactive");
        // The move comes before the search for the editor, so that the text lands in this cell.
        lines->go(row, column);
        auto *cell = lines->findChild<QLineEdit *>("cellEditor");
        // With the old text selected, insert() replaces it: typing 12 over 10 gives 12, not 1012.
        cell->selectAll();
        cell->insert(text);
        lines->acceptEdit();
    }
};
