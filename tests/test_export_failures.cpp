// uses: xls
// runs once: it opens no database.

// Checks what an export says, and that one that fails leaves an existing file as it was.

#include "exportedlayouts.h"
#include "fulldisk.h"
#include "runtime/controls/window.h"
#include "wrongnames.h"
#include "xls/register.h"

#include <QApplication>
#include <QDesktopServices>
#include <QMessageBox>
#include <QTimer>

#include <unistd.h>

static const QString NotWritable = "指定的文件路径不能写入数据,请检查!";

static PageLayout table(int rows, int columns = 1)
{
    PageLayout layout = layoutOf(QList<QVariantList>(rows, {"东", "甲", Decimal(1)}));
    layout.detail.height = RowHeight;
    for (int column = 0; column < columns; ++column)
        layout.detail.items << field("amount", spot(100 * column, 90));
    return layout;
}

class ExportFailuresTest : public QObject
{
    Q_OBJECT

    std::optional<QTemporaryDir> m_folder;
    QString m_path;
    QList<QUrl> m_opened;

    QString question() const { return "文件 " + m_path + " 已经存在,是否继续?"; }

    // Exports over the old file. Returns what was said after the question, and complains if anything has changed.
    QStringList failureOf(const PageLayout &layout, Answer answer = Answer::Yes)
    {
        PreparedAnswers answers({answer});
        const int result = n_cst_xlsexport().of_export(&layout, m_path);
        QStringList said = answers.said();
        QFile file(m_path);
        if (!said.removeOne(question()))
            said << "It did not ask.";
        if (result != -1 || QApplication::overrideCursor())
            said << "It did not end as a failure.";
        if (!file.open(QIODevice::ReadOnly) || file.readAll() != "old" ||
            QDir(m_folder->path()).entryList(QDir::Files | QDir::Hidden).size() != 1)
            said << "The folder has changed.";
        return said;
    }

public slots:
    void openUrl(const QUrl &url) { m_opened << url; }

private slots:
    void initTestCase() { registerXlsWindows(); }

    void init()
    {
        m_path = m_folder.emplace().filePath("报表 %1.XLS");
        QFile file(m_path);
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write("old") == 3);
    }

    void theAnswerNo() { QCOMPARE(failureOf(table(1), Answer::No), QStringList()); }

    void noLayout()
    {
        PreparedAnswers answers;
        QVERIFY(!choose("n_cst_xlsexport", {{"layout", {}}, {"path", m_path}}));
        QCOMPARE(answers.said(), QStringList("数据窗口未指定或数据窗口已被关闭!"));
    }

    void pathsThatAreNoFiles()
    {
        const PageLayout layout = table(1);
        for (const QString &path :
             {QString(), m_folder->path(), m_folder->filePath("missing/a.xls"), m_path + "/a.xls"}) {
            PreparedAnswers answers;
            QCOMPARE(n_cst_xlsexport().of_export(&layout, path), -1);
            QCOMPARE(answers.said(), QStringList(NotWritable));
        }
        QCOMPARE(QDir(m_folder->path()).count(), 3); // It counts "." and ".." too.
    }

    void readOnlyFileOrFolder()
    {
        // Nothing is read-only for root, who therefore acts as the user nobody for a moment.
        const bool isRoot = getuid() == 0;
        const auto asUser = [&] {
            const auto back = qScopeGuard([&] { QVERIFY(!isRoot || setresuid(0, 0, 0) == 0); });
            return isRoot && setresuid(65534, 65534, 0) != 0 ? QStringList() : failureOf(table(1));
        };
        for (const auto &[folder, file] : {std::pair(0x7777, 0x4444), std::pair(0x5555, 0x6666)}) {
            QFile::setPermissions(m_path, QFile::Permissions(file));
            QFile::setPermissions(m_folder->path(), QFile::Permissions(folder));
            const QStringList said = asUser();
            QFile::setPermissions(m_folder->path(), QFile::Permissions(0x7700));
            QCOMPARE(said, QStringList(NotWritable));
        }
    }

    void aFullDisk()
    {
        PageLayout layout = table(1);
        layout.zoom = 1; // Its notice must give way to the failure.
        std::optional<FullDisk> full(2000);
        const QStringList said = failureOf(layout);
        full.reset();
        QCOMPARE(said.size(), 1);
        QVERIFY2(said[0].startsWith("写入文件失败!"), qPrintable(said[0]));
    }

    void tooManyColumns()
    {
        QCOMPARE(exportOf(table(1, 256)).cells.value(0).size(), 256);
        QCOMPARE(failureOf(table(1, 257)), QStringList("报表的列数不能大于256列,生成文件失败!"));
    }

    void tooManyRows()
    {
        const QStringList tooMany("工作表最多只能有65536行、256列，文件没有保存!");
        PageLayout layout = table(65535);
        layout.footer = bandOf({label("完", spot(0, 90))});
        QCOMPARE(exportOf(layout).rows.mid(65534), QStringList({"#1", "完"}));
        layout.rows << layout.rows[0];
        QCOMPARE(failureOf(layout), tooMany);

        // The export stops at the end of the sheet, in a nested report too.
        int written = 0;
        PageLayout inner = table(100000), outer = layoutOf();
        inner.detail.items[0].visible = [&](const PageRow &) { return ++written; };
        outer.detail = bandOf({nestedItem(inner, spot(0, 300))});
        QCOMPARE(failureOf(outer), tooMany);
        QCOMPARE(written, 65536);
    }

    void anUnknownColumnThrows()
    {
        PageLayout layout = table(1);
        layout.detail.items[0].name = "amuont";
        PreparedAnswers answers;
        const QString path = m_folder->filePath("new.xls");
        QVERIFY(wrongNameIn([&] { n_cst_xlsexport().of_export(&layout, path); }).contains("amuont"));
        QVERIFY(!QApplication::overrideCursor() && QDir(m_folder->path()).count() == 3);
    }

    // Real message boxes are answered with Enter here.
    void theWaitEndsBeforeAnyMessage()
    {
        const auto isWaiting = [] { return QApplication::overrideCursor() || liveWindow("w_tipsabc"); };
        QStringList seen;
        QTimer user;
        user.start(10);
        connect(&user, &QTimer::timeout, [&] {
            if (auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget())) {
                seen << box->windowTitle() + box->text().left(5) + (isWaiting() ? " too early" : "");
                QTest::keyClick(box, Qt::Key_Return);
            }
        });
        for (const int columns : {1, 257}) {
            PageLayout layout = table(1, columns);
            layout.zoom = 1;
            layout.detail.items[0].visible = [&](const PageRow &) {
                const Window *popup = liveWindow("w_tipsabc");
                seen << (popup && QApplication::overrideCursor() ? popup->findChild<QLabel *>()->text() : "no pop-up");
                return true;
            };
            QCOMPARE(choose("n_cst_xlsexport", {{"layout", QVariant::fromValue(layout)}, {"path", m_path}}).has_value(),
                     columns == 1);
        }
        const QString asked = "提示" + question().left(5);
        QCOMPARE(seen, QStringList({asked, "正在生成Excel文件,请稍候.....", "ErrorPrint", "提示报表已成功", asked,
                                    "提示报表的列数"}));
    }

    void theOfferToOpenTheFile()
    {
        const PageLayout layout = table(1);
        const QStringList said = {question(), "\r\n报表已成功导出到< " + m_path +
                                                  " >!\r\n你是否需要现在就打开这个Excel文件?\r\n\r\n"};
        n_cst_xlsexport exporter;
        exporter.of_setopenafter(true);
        QDesktopServices::setUrlHandler("file", this, "openUrl");
        for (const Answer answer : {Answer::No, Answer::Yes}) {
            PreparedAnswers answers({Answer::Yes, answer});
            QCOMPARE(exporter.of_export(&layout, m_path), 1);
            QCOMPARE(answers.said(), said);
        }
        QCOMPARE(m_opened, QList<QUrl>{QUrl::fromLocalFile(m_path)});

        // A handler that does not exist stands for a desktop without a spreadsheet program.
        QDesktopServices::setUrlHandler("file", this, "missing");
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("No such method"));
        PreparedAnswers answers({Answer::Yes, Answer::Yes});
        QCOMPARE(exporter.of_export(&layout, m_path), 1);
        QDesktopServices::unsetUrlHandler("file");
        QCOMPARE(answers.said(), said + QStringList("不能运行Excel程序,请检查是否已安装Microsoft Excel软件!"));
    }
};

QTEST_MAIN(ExportFailuresTest)
#include "test_export_failures.moc"
