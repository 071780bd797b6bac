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
    w_print_preview();

    // Takes a print job. The window shows a waiting text first and then lays out the pages.
    void ue_setup(const Printable &printable);

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QWidget *bar();
    QWidget *zoomArrows();
    void setWaiting(bool waiting);
    void load();
    bool layOut();
    void ue_scale();
    void ue_setpage();
    void zoomTyped();
    void zoomTo(int percent);
    void setUp();
    void print();

    Printable m_printable;
    PageSetup m_setup;
    PageChoice m_choice;
    std::shared_ptr<const Pages> m_pages;
    bool m_fits = true;     // until a person chooses a zoom
    bool m_loadDue = false; // The pages are to be laid out after the next painting.

    QWidget *m_bar = nullptr;
    QLabel *m_message = new QLabel;
    PageView *m_view = new PageView;
    EditBox *m_zoom = new EditBox;
    QLabel *m_place = new QLabel;
    QPushButton *m_print = nullptr;
    QPushButton *m_rulers = nullptr;
};

// Sends each chosen page as a job of its own, after asking for its paper. Cancel ends all passes.
void printPageByPage(const Pages &pages, const PageChoice &choice, int current);
