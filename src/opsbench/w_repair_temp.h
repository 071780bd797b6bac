#pragma once

#include "frames/documents/entry.h"
#include "frames/documents/goodslines.h"
#include "frames/lists/form.h"
#include "runtime/controls/datebox.h"

// Edits a repair order. Without a parameter it takes a machine in, and with an order's number it amends that
// order. With the parameter that pickUp() returns, its save also settles the order.
class w_repair_temp : public EntryWindow
{
public:
    w_repair_temp();

    static QString pickUp(const QString &number);

protected:
    bool open(const QString &parameter) override;
    bool mayClose() override;

    void showNewHeader() override;
    void showHeader(const Record &stored) override;
    bool isHeaderChanged() const override { return order().hasChanges(); }

    GivenNames givenNames() const override;
    bool isComplete() override;
    void write(Saving saving) override;
    QString failureTitle() const override;
    void saved() override;
    QString printQuestion() const override;

private:
    Rows &order() const { return m_form->rows(); }
    bool isPickingUp() const;
    QLayout *makeTopLine();
    QWidget *makeLinesBox(const QString &title, Grid *grid, QPushButton *add, QPushButton *remove);
    QLayout *makeBottomLine();
    void connectHeader();
    void connectLabour();

    void takeMachine(const std::optional<Record> &goods);
    void addPart();
    void addLabour();
    void removeLine(Grid *grid);
    void priceLabour(int row);
    void linesChanged(); // Recalculates the parts and shows the three totals.

    QString m_saved; // The order has this number once the window has saved it as in repair.
    Form *m_form;
    Grid *m_parts, *m_labour;
    DocumentModel m_model;
    GoodsLines m_goods;
    DateBox *m_date = named("uo_1", new DateBox);
    QLabel *m_received = caption({});
    QLabel *m_partsTotal = named("je_stuff", new QLabel);
    QLabel *m_labourTotal = named("je_man", new QLabel);
    QLabel *m_total = named("je_sum", new QLabel);
    QPushButton *m_save = button("cb_6", QStringLiteral("保存(&S)"));
};
