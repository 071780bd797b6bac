#pragma once

#include "frames/reports/documentlist.h"

// This is the hub of the repair service. It lists the orders that are in repair, and its buttons lead to
// everything else.
class w_repair_find : public DocumentList
{
public:
    w_repair_find();

    // The other repair windows call this when they may have changed an order. They name the one that they have saved
    // as in repair, which then becomes the current one.
    static void refreshIfOpen(const QString &saved = {});

    void reopen() override;

protected:
    bool open(const QString &parameter) override;
    void finish(const QueryView &view, const QueryRun &run, Rows &rows) override;
    QString listNote() const override;
    void removed() override { refresh(); }
    bool eventFilter(QObject *viewport, QEvent *event) override;

private:
    void addSideLists();
    void openOrder(const QString &parameter);
    void refresh(const QString &saved = {});
    QString status() const { return m_statuses->rows().text(m_statuses->currentRow(), "djflag"); }
    void readStatuses();
    void readMachines();
    void chooseMachine(int row);

    Grid *m_statuses, *m_machines;
    std::optional<QString> m_machine; // The list shows only the orders for this machine.
};

// Returns what the hub and the list of picked-up orders have in common.
DocumentListFrame repairList(const QueryFrame &query);
