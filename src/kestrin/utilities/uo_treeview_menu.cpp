#include "kestrin/utilities/uo_treeview_menu.h"

#include <QStyle>
#include <QTreeWidget>
#include <QVBoxLayout>

namespace {

struct Group {
    QString label;
    QStringList topics;
};

const Group Groups[] = {
    {.label = "商品结构", .topics = {"经营方式", "管理方式", "商品单位"}},
    {.label = "大中小类", .topics = {"大类", "中类", "小类"}},
    {.label = "税率", .topics = {"合同税率表"}},
    {.label = "分公司设置", .topics = {"分公司管理"}},
    {.label = "系统导航", .topics = {"系统导航"}},
};

QTreeWidgetItem *addNode(QTreeWidgetItem *parent, const QString &label, const QIcon &picture)
{
    auto *node = new QTreeWidgetItem(parent, {label});
    node->setIcon(0, picture);
    return node;
}

} // namespace

uo_treeview_menu::uo_treeview_menu(QWidget *parent) : QWidget(parent), tv_1(new QTreeWidget(this))
{
    tv_1->setObjectName("tv_1");
    tv_1->setHeaderHidden(true);
    setFocusProxy(tv_1);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(tv_1);

    const int size = style()->pixelMetric(QStyle::PM_SmallIconSize);
    QIcon topicPicture(style()->standardIcon(QStyle::SP_FileIcon).pixmap(size));
    topicPicture.addPixmap(style()->standardIcon(QStyle::SP_ArrowRight).pixmap(size), QIcon::Selected);

    QTreeWidgetItem *root =
        addNode(tv_1->invisibleRootItem(), "菜单选项", style()->standardIcon(QStyle::SP_ComputerIcon));
    for (const Group &group : Groups) {
        QTreeWidgetItem *node = addNode(root, group.label, style()->standardIcon(QStyle::SP_DirIcon));
        for (const QString &topic : group.topics)
            addNode(node, topic, topicPicture);
    }
    root->setExpanded(true);

    connect(tv_1, &QTreeWidget::itemSelectionChanged, this, &uo_treeview_menu::ue_selectionchangend);
}
