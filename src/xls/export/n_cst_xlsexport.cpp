/*
 * Takes an export from the first questions to the closing message. The setters fill m_options,
 * which stay the same from one export to the next. With them of_export checks the layout and the
 * path, and storeWorkbook plans the sheet, writes it and closes the workbook. What there is to
 * tell the user meanwhile is collected in a list, which of_export shows afterwards.
 */
#include "xls/export/n_cst_xlsexport.h"

#include "runtime/controls/questions.h"
#include "runtime/controls/window.h"
#include "runtime/data/files.h"
#include "xls/export/grid.h"
#include "xls/export/pagesetup.h"
#include "xls/export/placing.h"
#include "xls/export/reportwriter.h"
#include "xls/export/scan.h"
#include "xls/export/spans.h"
#include "xls/n_dwr_colors.h"
#include "xls/n_xls_workbook.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QGuiApplication>
#include <QScopeGuard>
#include <QUrl>

using namespace xlsexport;

namespace {

const QString Hint = QStringLiteral("提示");

// Messages wait here until the hourglass and the pop-up are gone.
struct Message {
    QString text;
    QString title;
};
using Messages = QList<Message>;

// Returns false if the export failed. The last message then says why.
bool storeWorkbook(const PageLayout &layout, const Options &options, const QString &path, Messages &messages)
{
    QGuiApplication::setOverrideCursor(Qt::WaitCursor);
    // The guard takes the hourglass away on every return below. The pop-up is declared later and
    // therefore goes first.
    const auto arrow = qScopeGuard(QGuiApplication::restoreOverrideCursor);
    const WaitPopup popup(options.progressText, options.progressWindow.trimmed());

    // The workbook keeps a reference to the list through this function, so the list must outlive
    // it.
    n_xls_workbook workbook([&](const QString &text, const QString &title) { messages << Message{text, title}; });
    if (!workbook.of_openfile(path))
        return false;

    Plan plan(layout, options);
    of_scanlayout(plan);
    // Notices do not stop the export.
    for (const QString &notice : plan.notices)
        messages << Message{notice, QStringLiteral("错误提示")};
    of_buildcolumns(plan);
    // The count includes the margin column that of_buildcolumns may put in front. Too many columns
    // end the export before a sheet is added.
    if (plan.columns.size() > n_xls_worksheet::mostColumns)
        return workbook.refuse(QStringLiteral("报表的列数不能大于256列,生成文件失败!"), Hint);
    of_buildcells(plan);
    // The heights are worked out from the rows that objects and lines stand in, so of_buildcells
    // has to run before this.
    of_buildrows(plan);
    placeCaptions(plan);
    placeNestedReports(plan);
    orderObjects(plan);

    n_xls_worksheet &sheet = *workbook.of_addworksheet();
    n_dwr_colors colours(workbook);
    writeReport(plan, sheet, colours);
    setUpSheet(plan, sheet);
    return workbook.of_close();
}

void offerToOpen(const QString &path)
{
    const QString offer = QStringLiteral("\r\n报表已成功导出到< %1 >!\r\n你是否需要现在就打开这个Excel文件?\r\n\r\n");
    // Only a user who agrees gets the file opened, and the message below appears only if that
    // fails.
    if (ask(offer.arg(path), Hint) &&
        !QDesktopServices::openUrl(QUrl::fromLocalFile(QFileInfo(path).absoluteFilePath())))
        tell(QStringLiteral("不能运行Excel程序,请检查是否已安装Microsoft Excel软件!"), Hint);
}

int refuse(const QString &text, const QString &title = Hint)
{
    warn(text, title);
    return -1;
}

} // namespace

int n_cst_xlsexport::of_export(const PageLayout *layout, const QString &path) const
{
    if (!layout)
        return refuse(QStringLiteral("数据窗口未指定或数据窗口已被关闭!"));
    // The question comes before the write test, so a user who declines sees no further message.
    if (QFileInfo(path).isFile() && !ask(QStringLiteral("文件 %1 已经存在,是否继续?").arg(path), Hint, Answer::Yes))
        return -1;
    if (!canWriteFile(path))
        return refuse(QStringLiteral("指定的文件路径不能写入数据,请检查!"));

    Messages messages;
    // The function last() needs a list with entries, so any new way to fail in storeWorkbook must
    // leave a message. Earlier notices are not shown after a failure.
    if (!storeWorkbook(*layout, m_options, path, messages))
        return refuse(messages.last().text, messages.last().title);
    for (const Message &message : messages)
        warn(message.text, message.title);
    if (m_options.openAfter)
        offerToOpen(path);
    else
        tell(QStringLiteral("报表已成功导出!文件路径为：") + path, Hint);
    return 1;
}

void n_cst_xlsexport::of_setoption2(bool stretchCaptions, const QString &firstCaption)
{
    m_options.stretchCaptions = stretchCaptions;
    m_options.firstCaption = firstCaption;
}

void n_cst_xlsexport::of_setoption3(bool frame, const QString &firstFramed, const QString &lastFramed)
{
    // This replaces the two names as well, whereas of_settableframe switches the frame and keeps
    // them.
    m_options.frame = frame;
    m_options.firstFramed = firstFramed;
    m_options.lastFramed = lastFramed;
}

void n_cst_xlsexport::of_settolerance(int x, int y)
{
    // Edges that lie within toleranceX of a column's start share that column. With 10, an edge at
    // 110 joins the column at 100, and one at 111 opens a new one.
    if (x > 0)
        m_options.toleranceX = x;
    if (y > 0)
        m_options.toleranceY = y;
}

void n_cst_xlsexport::of_setprogress(const QString &window, const QString &text)
{
    m_options.progressWindow = window;
    m_options.progressText = text;
}
