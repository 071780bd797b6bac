#include "kestrin/w_about.h"

#include "kestrin/help.h"
#include "runtime/data/settings.h"

#include <QApplication>
#include <QDesktopServices>
#include <QFileInfo>
#include <QGroupBox>
#include <QUrl>

namespace {

QLabel *text(const QString &name, const QString &words)
{
    QLabel *result = caption(words);
    result->setObjectName(name);
    return result;
}

QLabel *link(const QString &name, const QString &words, const std::function<void()> &follow)
{
    QLabel *result = text(name, QStringLiteral("<a href=\"#\">%1</a>").arg(words));
    result->setTextFormat(Qt::RichText);
    QObject::connect(result, &QLabel::linkActivated, result, follow);
    result->setTextInteractionFlags(Qt::TextBrowserInteraction);
    return result;
}

} // namespace

w_about::w_about()
{
    setWindowTitle(QStringLiteral("关于"));
    auto *picture = text("p_1", {});
    picture->setPixmap(QIcon(":/kestrin/images/logo.svg").pixmap(QSize(72, 72), devicePixelRatio()));
    const bool isFile = database().isFile();
    const QString books = isFile ? QFileInfo(databaseSettings().file).absolutePath() : databaseSettings().source;

    auto *program = new QGroupBox(QStringLiteral("软件"));
    program->setObjectName("gb_1");
    auto *words = new QGridLayout(program);
    words->addWidget(text("st_1", QApplication::applicationDisplayName()), 0, 0);
    words->addWidget(text("st_4", QStringLiteral("进货、销售、库存、现金和往来账，一个小店需要的都在这里。")), 1, 0);
    words->addWidget(link("shl_1", QStringLiteral("操作帮助"), showHelp), 2, 0);

    auto *data = new QGroupBox(QStringLiteral("账簿"));
    data->setObjectName("gb_2");
    auto *places = new QGridLayout(data);
    places->addWidget(text("st_9", isFile ? QStringLiteral("保存在这台电脑的文件夹里：")
                                          : QStringLiteral("保存在服务器上，数据源：")),
                      0, 0);
    places->addWidget(text("st_11", books), 1, 0);
    const QUrl folder = QUrl::fromLocalFile(isFile ? books : QFileInfo(settingsFile()).absolutePath());
    places->addWidget(link("shl_2", isFile ? QStringLiteral("打开文件夹") : QStringLiteral("打开设置文件夹"),
                           [folder] { QDesktopServices::openUrl(folder); }),
                      2, 0);

    auto *layout = new QGridLayout(this);
    layout->setContentsMargins(20, 16, 20, 18);
    layout->setHorizontalSpacing(18);
    layout->addWidget(picture, 0, 0, 2, 1, Qt::AlignTop);
    layout->addWidget(program, 0, 1);
    layout->addWidget(data, 1, 1);
    layout->setSizeConstraint(QLayout::SetFixedSize);
}
