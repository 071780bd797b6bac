#pragma once

#include <QLabel>

// This label shows items that are separated by gaps. Where they don't fit on one line it breaks at a gap, so that
// a figure stays beside its caption. It never widens its window.
class GapLine : public QLabel
{
public:
    GapLine();

    QStringList lines(int width) const;
    int heightForWidth(int width) const override;

protected:
    void paintEvent(QPaintEvent *event) override;
};
