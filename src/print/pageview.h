#pragma once

#include "runtime/paper/pages.h"

#include <QAbstractScrollArea>
#include <memory>

// One page of a document, as large as the zoom says.
class PageView : public QAbstractScrollArea
{
    Q_OBJECT

public:
    static constexpr int SmallestZoom = 10, LargestZoom = 400;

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
    void wheelEvent(QWheelEvent *event) override;

private:
    double scale() const; // screen points per hundredth of a millimetre at 100 %
    QSize room(int zoom) const;
    void arrange();
    void drawRuler(QPainter &painter, Qt::Orientation along, const QPoint &corner) const;

    std::shared_ptr<const Pages> m_pages;
    int m_page = 1;
    int m_zoom = 100;
    bool m_rulers = false;
    int m_turned = 0; // of the wheel, since it last turned a page
};
