#pragma once

#include <QWidget>

class QTreeWidget;

// This control shows a fixed tree of setting topics, and tells the window that places it when the user selects another.
class uo_treeview_menu : public QWidget
{
    Q_OBJECT

public:
    explicit uo_treeview_menu(QWidget *parent = nullptr);

    // The window reads the selected node here. Its label and its level together tell the topic.
    QTreeWidget *const tv_1;

signals:
    void ue_selectionchangend();
};
