/*
 * Carries the finished plan over to the settings of the sheet: column widths first, then the title
 * rows, then paper and margins. It only reads the plan, whose rows and columns count from 1, while
 * the sheet's column and row settings count from 0.
 */
#include "xls/export/pagesetup.h"

#include "runtime/paper/printer.h"
#include "xls/n_xls_worksheet.h"

namespace xlsexport {
namespace {

int titleRowCount(const Plan &plan)
{
    if (plan.options.titleRows == 0)
        return 0;
    int count = plan.main.header.rowCount();
    if (plan.options.titleRows == 1) {
        for (const Band &header : plan.main.groupHeaders)
            count += header.rowCount();
    }
    return count;
}

} // namespace

void setUpSheet(const Plan &plan, n_xls_worksheet &sheet)
{
    for (int number = 1; number <= plan.lastcol(); ++number) {
        // A column without a positive width is passed over and keeps the sheet's own default.
        if (const double width = plan.scale.characters(plan.column(number).width); width > 0)
            sheet.of_set_column(number - 1, {.size = width});
    }
    if (const int count = titleRowCount(plan)) {
        // The repeated rows include both ends, so three title rows are 0 to 2, while the freeze
        // takes their number.
        sheet.of_set_repeat_rows(0, count - 1);
        sheet.of_freeze_panes(count, 0);
    }

    const PageSetup &setup = plan.main.layout->setup;
    sheet.of_set_paper(paperCode(setup.paper));
    sheet.of_set_orientation(!setup.landscape);
    sheet.of_set_print_scale(plan.main.layout->zoom);
    if (plan.main.layout->onePageAcross)
        sheet.of_fit_to_pages(1, 0);
    sheet.of_set_margin_left(plan.scale.inches(setup.margins.left()));
    sheet.of_set_margin_right(plan.scale.inches(setup.margins.right()));
    sheet.of_set_margin_top(plan.scale.inches(setup.margins.top()));
    sheet.of_set_margin_bottom(plan.scale.inches(setup.margins.bottom()));
}

} // namespace xlsexport
