#include "runtime/controls/columnfitter.h"

#include "runtime/controls/grid.h"

#include <QApplication>
#include <QHeaderView>
#include <QPainter>
#include <QScreen>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <array>

namespace {

constexpr int SampleSize = 60;
constexpr int LongText = 20; // A text column of this many characters is meant for names or remarks.

// Measures texts letter by letter, which is many times quicker than laying them out.
class Ruler
{
public:
    explicit Ruler(const QFontMetricsF &font) : m_chinese(font.horizontalAdvance(QChar(u'中')))
    {
        for (size_t letter = ' '; letter < m_latin.size(); ++letter)
            m_latin[letter] = font.horizontalAdvance(QChar(char16_t(letter)));
    }

    int width(const QString &text) const
    {
        double sum = 0;
        for (const QChar letter : text)
            sum += letter.unicode() < m_latin.size() ? m_latin[letter.unicode()] : m_chinese;
        return int(sum) + 2;
    }

private:
    std::array<double, 127> m_latin = {};
    double m_chinese;
};

class CellPainter : public QStyledItemDelegate
{
public:
    CellPainter(ColumnFitter *fitter, const Rows &rows) : QStyledItemDelegate(fitter), m_fitter(fitter), m_rows(rows) {}

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &cell) const override
    {
        if (option.state & QStyle::State_HasFocus) // The style marks the current cell. It is too slow for all.
            option.widget->style()->drawControl(QStyle::CE_ItemViewItem, &option, painter, option.widget);
        else if (option.state & QStyle::State_Selected)
            painter->fillRect(option.rect, option.palette.highlight());
        const QString text = cell.data().toString();
        if (text.isEmpty())
            return;
        const QRect room = option.rect.adjusted(ColumnFitter::Margin, 0, -ColumnFitter::Margin, 0);
        // Without its first digits, a figure would read as a smaller one.
        const bool isFigure = m_rows.columns()[cell.column()].kind != Kind::Text;
        const QString shown =
            option.fontMetrics.elidedText(text, isFigure ? Qt::ElideLeft : Qt::ElideRight, room.width());
        painter->setPen(option.palette.color(QPalette::Text));
        painter->drawText(room, cell.data(Qt::TextAlignmentRole).toInt() | Qt::TextSingleLine, shown);
        if (isFigure && shown != text)
            m_fitter->makeRoom(cell.column(), option.fontMetrics.horizontalAdvance(text));
    }

private:
    ColumnFitter *m_fitter;
    const Rows &m_rows;
};

// The widths that a visible column asks for, in pixels.
struct Wish {
    int column;
    int natural; // This leaves room for typing as well.
    int whole;   // Nothing is cut off at this width.
    int least;
    bool isFigure;
    bool takesSlack;

    int within(int limit) const { return qMax(least, qMin(natural, limit)); }
};

int together(const QList<Wish> &wishes, int limit)
{
    int sum = 0;
    for (const Wish &wish : wishes)
        sum += wish.within(limit);
    return sum;
}

// The widest texts give way until all fit, and what is left goes to the columns that take the slack. Each gets
// a third of the room at most, or the figures would stand too far from their names. All columns share the rest.
QList<int> shareOut(const QList<Wish> &wishes, int room)
{
    int limit = 0;
    for (int step = 2048; step > 0; step /= 2) {
        if (together(wishes, limit + step) <= room)
            limit += step;
    }
    QList<int> widths;
    for (const Wish &wish : wishes)
        widths << wish.within(limit);
    int slack = qMax(0, room - together(wishes, limit));
    int takers = int(std::ranges::count_if(wishes, &Wish::takesSlack));
    for (int i = 0; i < wishes.size(); ++i) {
        const int share = wishes[i].takesSlack ? qMin(slack / takers--, room / 3) : 0;
        widths[i] += share;
        slack -= share;
    }
    for (int i = 0; i < wishes.size(); ++i) {
        const int share = slack / int(wishes.size() - i);
        widths[i] += share;
        slack -= share;
    }
    return widths;
}

// Room for typing gives way before a text is cut off, as far as the least widths allow. When not all columns fit, those
// up to the last figure get the room, and the others are scrolled to.
QList<int> widthsFor(QList<Wish> wishes, int room)
{
    QList<Wish> uncut = wishes;
    for (Wish &wish : uncut)
        wish.least = qMax(wish.least, wish.whole);
    if (together(uncut, 0) <= room)
        return shareOut(uncut, room);
    for (Wish &wish : wishes)
        wish.natural = wish.whole;
    if (together(wishes, 0) <= room)
        return shareOut(wishes, room);
    qsizetype inSight = wishes.size();
    while (inSight > 0 && !wishes[inSight - 1].isFigure)
        --inSight;
    const QList<Wish> leading = wishes.first(inSight);
    QList<int> widths = shareOut(leading, qMin(room, together(leading, room)));
    for (const Wish &wish : wishes.sliced(inSight))
        widths << wish.within(room / 4);
    return widths;
}

} // namespace

ColumnFitter::ColumnFitter(Grid *grid) : QObject(grid), m_grid(grid), m_contents(grid->rows().columns().size())
{
    grid->setItemDelegate(new CellPainter(this, grid->rows()));
    grid->horizontalHeader()->setMinimumSectionSize(2 * Margin); // The usual minimum would widen narrow columns.
    m_later.setSingleShot(true);
    m_later.callOnTimeout(this, [this] { isMouseAtWork() ? fitSoon() : fit(); });
    connect(&grid->rows(), &Rows::modelReset, this, &ColumnFitter::contentsChanged);
    connect(&grid->rows(), &Rows::dataChanged, this, [this](const QModelIndex &cell) {
        if (!m_isMeasured)
            return;
        const int width = m_grid->fontMetrics().horizontalAdvance(cell.data().toString()) + 2;
        m_contents[cell.column()] = qMax(m_contents[cell.column()], width);
        // The columns stand still while somebody types, unless a text has no room.
        if (!m_grid->isColumnHidden(cell.column()) && width + 2 * Margin >= m_grid->columnWidth(cell.column()))
            fitSoon();
    });
    grid->viewport()->installEventFilter(this);
    connect(grid->horizontalHeader(), &QHeaderView::sectionResized, this, [this] {
        if (m_grid->horizontalHeader()->underMouse() && QGuiApplication::mouseButtons())
            m_setByHand = true;
    });
}

void ColumnFitter::contentsChanged()
{
    m_isMeasured = false;
    fit();
}

// The first rows are measured because they are in sight, and then some from all over the list.
void ColumnFitter::measure()
{
    const Rows &rows = m_grid->rows();
    const Ruler ruler(m_grid->fontMetrics());
    const int stride = rows.count() / SampleSize + 1;
    m_isMeasured = true;
    if (!m_grid->takesEdits()) // Otherwise the columns keep their room from one document to the next.
        m_contents.fill(0);
    for (int c = 0; c < m_contents.size(); ++c) {
        for (int row = 0; row < rows.count() && !m_grid->isColumnHidden(c); row += row < SampleSize / 2 ? 1 : stride)
            m_contents[c] = qMax(m_contents[c], ruler.width(rows.index(row, c).data().toString()));
    }
}

void ColumnFitter::makeRoom(int column, int pixels)
{
    m_contents[column] = qMax(m_contents[column], pixels + 2);
    fitSoon();
}

void ColumnFitter::fitSoon()
{
    constexpr int Glance = 50; // After so many milliseconds, the fitter looks again what the mouse does.
    m_later.start(isMouseAtWork() ? Glance : 0);
}

// While somebody clicks from cell to cell, the next click or the second half of a double click must not miss its
// column. Whoever drags the scroll bar only reads.
bool ColumnFitter::isMouseAtWork() const
{
    return !m_mouseRests.hasExpired() ||
           (QGuiApplication::mouseButtons() && !m_grid->verticalScrollBar()->isSliderDown());
}

bool ColumnFitter::eventFilter(QObject *, QEvent *event)
{
    if (event->type() >= QEvent::MouseButtonPress && event->type() <= QEvent::MouseMove) // a press, release or move
        m_mouseRests.setRemainingTime(QApplication::doubleClickInterval());
    return false;
}

void ColumnFitter::fit()
{
    if (!m_grid->isVisible())
        return;
    if (!m_isMeasured)
        measure();
    const QFontMetrics font = m_grid->fontMetrics();
    const int letter = font.horizontalAdvance('0');
    QList<Wish> wishes;
    for (const Column &column : m_grid->visibleColumns()) {
        const int c = m_grid->rows().column(column.name);
        const int caption = font.horizontalAdvance(column.caption);
        const bool isText = column.kind == Kind::Text, isLong = isText && column.width >= LongText;
        // A cell that is typed in needs room before it has any contents, and an empty list expects the usual ones.
        const int usual = letter * (column.width ? column.width : column.kind == Kind::Moment ? 15 : 9);
        const int typing = m_grid->takesEdits() ? usual : 0;
        const int natural = std::max({caption, m_contents[c], m_grid->rows().count() > 0 ? typing : usual});
        const int used = qMax(m_contents[c], isText ? typing / 2 : typing * 2 / 3);
        const int readable = isText ? qMin(used, letter * (isLong ? 18 : 8)) : used;
        int least = qMax(caption, column.isCode ? qMax(m_contents[c], typing) : readable);
        for (const QString &choice : column.only)
            least = qMax(least, font.horizontalAdvance(choice) + Arrow);
        wishes << Wish{.column = c,
                       .natural = natural + 2 * Margin + 1,
                       .whole = m_contents[c] + 2 * Margin + 1,
                       .least = least + 2 * Margin + 1,
                       .isFigure = column.kind == Kind::Number,
                       .takesSlack = isLong};
    }
    const QList<int> widths = widthsFor(wishes, m_grid->viewport()->width());
    for (int i = 0; i < wishes.size(); ++i) {
        const Wish &wish = wishes[i];
        const int byHand = qMax(m_grid->columnWidth(wish.column), wish.isFigure ? wish.least : 0);
        m_grid->setColumnWidth(wish.column, m_setByHand ? byHand : widths[i]);
    }
}

int widthOfChoices(const QAbstractItemView &list)
{
    const Ruler ruler(list.fontMetrics());
    int widest = 0;
    for (int row = 0, rows = list.model()->rowCount(); row < rows; ++row)
        widest = qMax(widest, ruler.width(list.model()->index(row, 0).data().toString()));
    const int scrollBar = list.style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    return qMin(widest + 2 * ColumnFitter::Margin + scrollBar, list.screen()->availableSize().width() / 2);
}
