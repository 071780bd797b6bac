#include "xls/register.h"

#include "runtime/paper/pages.h"
#include "xls/export/n_cst_xlsexport.h"
#include "xls/w_timer.h"
#include "xls/w_tipsabc.h"
#include "xls/w_xls.h"

// Exports the argument "layout" to "path" for the windows of any library. Returns a record if the file was stored.
static std::optional<Record> exportLayout(const Record &arguments)
{
    const QVariant given = arguments.value("layout");
    n_cst_xlsexport exporter;
    exporter.of_setoption3(false, {}, {});
    exporter.of_setoption2(false, {});
    exporter.of_setoption1(0);
    exporter.of_setprogress("w_tipsabc", QStringLiteral("正在生成Excel文件,请稍候....."));
    const PageLayout layout = given.value<PageLayout>();
    if (exporter.of_export(given.canConvert<PageLayout>() ? &layout : nullptr, arguments.value("path").toString()) < 0)
        return {};
    return Record();
}

void registerXlsWindows()
{
    registerWindow<w_tipsabc>("w_tipsabc");
    registerChooser("n_cst_xlsexport", exportLayout);
    registerWindow<w_timer>("w_timer");
    registerQuery("w_xls", w_xls());
}
