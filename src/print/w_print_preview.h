#pragma once

#include "print/pageview.h"
#include "print/w_print_setup.h"
#include "runtime/controls/boxes.h"
#include "runtime/paper/printer.h"

#include <QDialog>
#include <QLabel>
#include <QPushButton>
#include <memory>

// Shows what will be printed, and prints it.
class w_print_preview : public QDialog
{
    Q_OBJECT

public:
    explicit w_print_preview(const Printable &printable);

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    QLayout *bar();
    QWidget *zoomArrows();
    void layOut();
    void ue_scale();
    void ue_setpage();
    void zoomTyped();
    void zoomTo(int percent);
    void setUp();
    void print();
    void printPageByPage(const QList<int> &pages);

    Printable m_printable;
    PageSetup m_setup;
    PageChoice m_choice;
    std::shared_ptr<const Pages> m_pages;
    bool m_fits = true; // until a person chooses a zoom

    PageView *m_view = new PageView;
    EditBox *m_zoom = new EditBox;
    QLabel *m_place = new QLabel;
    QPushButton *m_print = nullptr;
    QPushButton *m_rulers = nullptr;
};
