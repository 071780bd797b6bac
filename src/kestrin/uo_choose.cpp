#include "kestrin/uo_choose.h"

#include "kestrin/help.h"
#include "runtime/controls/window.h"

#include <QButtonGroup>
#include <QKeyEvent>
#include <QListWidget>
#include <QPainter>
#include <QShortcut>
#include <QStackedWidget>

namespace {

const QColor Blue(0x2f, 0x6f, 0x9f);
constexpr int PictureSize = 40;
constexpr int Gap = 10;

// What a shop does, from the first day on. Pointing at a step explains it.
struct Step {
    const char *picture;
    const char *name;
    const char *explanation;
};
const Step road[] = {
    {"117.bmp", "期初建账", "第一次使用：在【系统设置】里录入期初库存、资金、应收款和应付款。"},
    {"63.gif", "采购进货", "货到了：在【进货管理】里录入进货单，库存和应付款自动增加。"},
    {"84.gif", "商品销售", "卖货了：在【销售管理】里录入销售单，库存自动减少，未收的钱记入应收款。"},
    {"110.bmp", "收款付款", "收回欠款、支付货款和其他收支，都在【现金银行】里登记。"},
    {"120.bmp", "查看报表", "库存、往来、毛利和每天的营业情况，都在【报表统计】里。"},
};

// A picture or a text of the road.
class RoadLabel : public QLabel
{
public:
    RoadLabel(const QString &name, const Step &step, QLabel *explanation) : m_step(step), m_explanation(explanation)
    {
        setObjectName(name);
        setAlignment(Qt::AlignCenter);
        setContentsMargins(6, 3, 6, 3);
    }

protected:
    void enterEvent(QEnterEvent *) override
    {
        highlight(true);
        m_explanation->setText(m_step.explanation);
        playHoverSound();
    }
    void leaveEvent(QEvent *) override { highlight(false); }

private:
    void highlight(bool on)
    {
        setStyleSheet(on ? "background: #f4f9fc; border: 1px solid #b9c3cd; border-radius: 4px;" : "");
    }

    const Step &m_step;
    QLabel *m_explanation;
};

} // namespace

Tile::Tile(const MenuItem &item, QWidget *parent)
    : QAbstractButton(parent), m_item(item), m_picture(desktopPicture(item.picture))
{
    setObjectName(item.name);
    setText(item.text);
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_Hover);
    setMouseTracking(true);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    connect(this, &QAbstractButton::clicked, this, [this] { menu_open(m_item); });
}

QSize Tile::sizeHint() const
{
    const int letter = fontMetrics().horizontalAdvance(QStringLiteral("国"));
    return {PictureSize + 3 * Gap + 26 * letter, qMax(PictureSize, fontMetrics().height() * 5 / 2) + 2 * Gap};
}

QRect Tile::nameRect() const
{
    const int left = PictureSize + 2 * Gap;
    return {left, Gap, width() - left - Gap, fontMetrics().height() + 2};
}

QRect Tile::noteRect() const
{
    const QRect line(nameRect().left(), nameRect().bottom() + 2, nameRect().width(), fontMetrics().height());
    return fontMetrics().boundingRect(line, Qt::AlignLeft | Qt::AlignVCenter, m_item.note) & line;
}

// The words of the note only explain.
bool Tile::hitButton(const QPoint &point) const
{
    return m_item.enabled && rect().contains(point) && !noteRect().contains(point);
}

bool Tile::event(QEvent *event)
{
    if (event->type() == QEvent::HoverEnter)
        playHoverSound();
    else if (event->type() == QEvent::HoverMove)
        setCursor(hitButton(static_cast<QHoverEvent *>(event)->position().toPoint()) ? Qt::PointingHandCursor
                                                                                     : Qt::ArrowCursor);
    return QAbstractButton::event(event);
}

void Tile::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
        click();
    else
        QAbstractButton::keyPressEvent(event);
}

void Tile::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    if (underMouse() || hasFocus()) {
        const QRectF frame = QRectF(rect()).adjusted(1, 1, -3, -3);
        painter.setPen(Qt::NoPen);
        painter.setBrush(QColor(0, 0, 0, 28));
        painter.drawRoundedRect(frame.translated(2, 2), 5, 5);
        painter.setPen(QPen(hasFocus() ? Blue : QColor(0xb9, 0xc3, 0xcd), 1));
        painter.setBrush(QColor(0xf4, 0xf9, 0xfc));
        painter.drawRoundedRect(frame, 5, 5);
    }
    const int top = (height() - PictureSize) / 2;
    m_picture.paint(&painter, Gap, top, PictureSize, PictureSize);
    QFont bold = font();
    bold.setBold(true);
    painter.setFont(bold);
    painter.setPen(underMouse() ? Blue : palette().color(QPalette::WindowText));
    painter.drawText(nameRect(), Qt::AlignLeft | Qt::AlignVCenter, text());
    painter.setFont(font());
    painter.setPen(QColor(0x6b, 0x78, 0x83));
    painter.drawText(noteRect(), Qt::AlignLeft | Qt::AlignVCenter | Qt::TextDontClip,
                     fontMetrics().elidedText(m_item.note, Qt::ElideRight, nameRect().width()));
}

uo_choose::uo_choose(const QList<MenuItem> &menu, QWidget *parent)
    : QFrame(parent), m_groups(new QListWidget), m_tiles(new QStackedWidget)
{
    setStyleSheet("uo_choose { background: white; border: 1px solid #cfd7de; border-radius: 8px; }");
    m_groups->setObjectName("dw_4");
    m_tiles->setObjectName("dw_3");
    auto *help = button("cb_2", QStringLiteral("操作帮助(&H)"));
    auto *leave = button("cb_1", QStringLiteral("退出系统(&X)"));
    auto *picture = new QLabel;
    picture->setObjectName("p_1");
    picture->setPixmap(QIcon(":/kestrin/images/logo.svg").pixmap(QSize(56, 56), devicePixelRatio()));

    makeTiles(menu);
    m_groups->setFixedWidth(fontMetrics().horizontalAdvance(QStringLiteral("国")) * 10);

    auto *layout = new QGridLayout(this);
    layout->setContentsMargins(20, 20, 20, 16);
    layout->setSpacing(14);
    layout->addWidget(picture, 0, 0, Qt::AlignCenter);
    layout->addWidget(makeRoad(), 0, 1, 1, 3);
    layout->addWidget(m_groups, 1, 0);
    layout->addWidget(m_tiles, 1, 1, 1, 3);
    layout->addWidget(help, 2, 2);
    layout->addWidget(leave, 2, 3);
    layout->setColumnStretch(1, 1);
    layout->setRowStretch(1, 1);
    setFocusProxy(m_groups);

    connect(m_groups, &QListWidget::currentRowChanged, m_tiles, &QStackedWidget::setCurrentIndex);
    connect(m_groups, &QListWidget::clicked, this,
            [this](const QModelIndex &group) { menu_open(m_groupItems[group.row()]); });
    connect(m_groups, &QListWidget::itemActivated, this, &uo_choose::toTiles);
    new QShortcut(
        Qt::Key_Right, m_groups, [this] { toTiles(); }, Qt::WidgetShortcut);
    new QShortcut(
        Qt::Key_Escape, m_tiles, [this] { m_groups->setFocus(); }, Qt::WidgetWithChildrenShortcut);
    connect(help, &QPushButton::clicked, this, [] {
        showHelp();
        openHelpAddress();
    });
    connect(leave, &QPushButton::clicked, this, [] { closeWindow("w_main"); });
    m_groups->setCurrentRow(0);
}

QWidget *uo_choose::makeRoad()
{
    auto *form = new QWidget;
    form->setObjectName("dw_2");
    auto *layout = new QGridLayout(form);
    layout->setContentsMargins({});
    layout->setHorizontalSpacing(4);
    layout->setVerticalSpacing(0);
    auto *explanation = new QLabel(road[0].explanation);
    explanation->setObjectName("st");
    int column = 0;
    for (const Step &step : road) {
        if (column > 0)
            layout->addWidget(new QLabel(QStringLiteral("→")), 0, column++, Qt::AlignCenter);
        const QString number = QString::number(column / 2 + 1);
        auto *picture = new RoadLabel("p_" + number, step, explanation);
        picture->setPixmap(desktopPicture(step.picture).pixmap(QSize(32, 32), devicePixelRatio()));
        auto *name = new RoadLabel("t_" + number, step, explanation);
        name->setText(step.name);
        layout->addWidget(picture, 0, column, Qt::AlignCenter);
        layout->addWidget(name, 1, column, Qt::AlignCenter);
        layout->setColumnStretch(column++, 1);
    }
    layout->addWidget(explanation, 2, 0, 1, column, Qt::AlignCenter);
    return form;
}

void uo_choose::toTiles()
{
    const QWidget *page = m_tiles->currentWidget();
    if (Tile *first = page ? page->findChild<Tile *>() : nullptr)
        first->setFocus();
}

// Each visible group gets a row and a page with the tiles of its visible functions.
void uo_choose::makeTiles(const QList<MenuItem> &menu)
{
    QGridLayout *page = nullptr;
    QButtonGroup *buttons = nullptr;
    for (const MenuItem &item : menu) {
        if (item.level == 1)
            page = nullptr;
        if (!item.visible)
            continue;
        if (item.level == 1) {
            m_groupItems << item;
            m_groups->addItem(item.text);
            page = new QGridLayout;
            page->setContentsMargins({});
            page->setSpacing(6);
            page->setRowStretch(10, 1);
            page->setColumnStretch(0, 1); // A single tile keeps to the left half.
            page->setColumnStretch(1, 1);
            buttons = new QButtonGroup(this); // lets the arrow keys walk from tile to tile
            buttons->setExclusive(false);
            auto *widget = new QWidget;
            widget->setLayout(page);
            m_tiles->addWidget(widget);
            continue;
        }
        if (!page)
            continue;
        auto *tile = new Tile(item);
        const int place = page->count();
        page->addWidget(tile, place / 2, place % 2);
        buttons->addButton(tile);
    }
}
