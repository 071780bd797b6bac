#pragma once

#include "print/w_print_setup.h"
#include "runtime/boxes.h"
#include "runtime/printer.h"

#include <QAbstractScrollArea>
#include <QDialog>
#include <QLabel>
#include <QPushButton>
#include <memory>

// One page of a document, as large as the zoom says.
class PageView : public QAbstractScrollArea
{
    Q_OBJECT

public:
    explicit PageView(QWidget *parent = nullptr);

    void setPages(const std::shared_ptr<const Pages> &pages);
    int page() const { return m_page; }
    void setPage(int page); // the nearest one there is
    int zoom() const { return m_zoom; }
    void setZoom(int percent);
    int fittingZoom() const; // the largest at which the whole page shows
    bool hasRulers() const { return m_rulers; }
    void setRulers(bool shown);

signals:
    void pageChanged();
    void resized();

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

private:
    double scale() const; // screen points per hundredth of a millimetre at 100 %
    QSize room(int zoom) const;
    void arrange();
    void drawRulers(QPainter &painter, const QPoint &corner) const;

    std::shared_ptr<const Pages> m_pages;
    int m_page = 1;
    int m_zoom = 100;
    bool m_rulers = false;
};

// Shows what will be printed, and prints it.
class w_print_preview : public QDialog
{
    Q_OBJECT

public:
    explicit w_print_preview(const Printable &printable);

private:
    void layOut();
    void ue_scale();
    void ue_setpage();
    void zoomTyped();
    void zoomBy(int step);
    void setUp();
    void print();
    void printPageByPage();

    Printable m_printable;
    PageSetup m_setup;
    PageChoice m_choice;
    std::shared_ptr<const Pages> m_pages;
    bool m_fits = true; // until a person chooses a zoom

    PageView *m_view = new PageView;
    EditBox *m_zoom = new EditBox;
    QLabel *m_place = new QLabel;
    QPushButton *m_rulers;
};
