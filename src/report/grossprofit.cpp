/*
 * Analyses the sales of goods in a period from several angles, each described by an entry of one
 * table. views() turns the entries into views of the query window. After a run has loaded its
 * rows, finish() finds the entry again by its mode and keeps, classifies or filters rows according
 * to its verdict. queried() then works out the sums of the list and of its groups, and sums() only
 * picks those that belong to the current row.
 */
#include "report/grossprofit.h"

#include "books/salesanalysis.h"
#include "frames/reports/query.h"
#include "runtime/controls/questions.h"

#include <algorithm>

namespace {

// Describes one of the ten views.
struct Analysis {
    enum Verdict { None, Class, Slow, Short }; // This is what the view writes into "spbh".

    // The mode is the key for analysisOf() and must be unique. The control would not do, since two
    // entries share "dw_5".
    QString mode;
    QString control;
    GoodsSales rows = GoodsSales::Sold;
    QString group = {}; // This column comes first and has sums of its own. It is written as for columns().
    QString order = {}; // Equal rows stand by name.
    QString sorting = {};
    Verdict verdict = None;

    // The group "khmc=客户" gives "khmc", and an empty group gives an empty name.
    QString groupColumn() const { return group.section('=', 0, 0); }
    bool judgesTurnover() const { return rows == GoodsSales::WithStock; }
};

// clang-format off
const Analysis Analyses[] = {
    {.mode = "按销售金额查询", .control = "dw_1", .order = "-xsje", .sorting = "-gro_rate"},
    {.mode = "按业务员查询", .control = "dw_2", .rows = GoodsSales::PerSalesman, .group = "ywy"},
    {.mode = "按仓库查询", .control = "dw_3", .rows = GoodsSales::PerWarehouse, .group = "mdmc"},
    {.mode = "按销售数量查询", .control = "dw_4", .order = "-xssl -xsje", .sorting = "-gro_rate"},
    {.mode = "按客户查询", .control = "dw_5", .rows = GoodsSales::PerClient, .group = "khmc=客户"},
    {.mode = "按供货商查询", .control = "dw_5", .rows = GoodsSales::WithSupplier, .group = "khmc=供货商"},
    {.mode = "按分类查询", .control = "dw_6", .group = "splb"},
    {.mode = "按ABCZ法分析", .control = "dw_8", .rows = GoodsSales::All, .order = "-xsje", .verdict = Analysis::Class},
    {.mode = "按周转率分析滞销商品", .control = "dw_9", .rows = GoodsSales::WithStock, .sorting = "-xssl",
     .verdict = Analysis::Slow},
    {.mode = "按周转率分析短缺商品", .control = "dw_10", .rows = GoodsSales::WithStock, .order = "-xsje",
     .sorting = "-xssl", .verdict = Analysis::Short},
};
// clang-format on

const Analysis &analysisOf(const QString &mode)
{
    // An unknown mode falls back to the first entry. The reference stays valid because the table
    // is static.
    const auto found = std::ranges::find(Analyses, mode, &Analysis::mode);
    return found == std::end(Analyses) ? Analyses[0] : *found;
}

QString columnsOf(const Analysis &analysis)
{
    // The last name must remain "$gro_rate", as the turnover views append its caption directly to
    // this text.
    const QString amounts = " xsje=销售金额 $xscb.2+=销售成本 $gro_pro $gro_rate";
    if (analysis.judgesTurnover())
        return "spmc spbh=状态 -sl $xssl=库存数量" + amounts + "=成本利润率% splb ggxh spdw";
    // The category "splb" is left out at the end when it is the group, since it then already
    // stands first.
    return analysis.group + " spmc" + (analysis.verdict == Analysis::Class ? " spbh=类别" : "") + " xssl=销售数量" +
           amounts + (analysis.group == "splb" ? "" : " splb") + " ggxh spdw";
}

QList<QueryView> views()
{
    QList<QueryView> result;
    for (const Analysis &analysis : Analyses) {
        // Group and order are joined without a space, which works because no entry has both. The
        // load function may keep a reference to the entry, as the table lives as long as the
        // program.
        result << QueryView{
            .columns = columnsOf(analysis),
            .order = analysis.groupColumn() + analysis.order + " spmc",
            .load = [&analysis](Rows &rows, const QueryRun &run) { loadGoodsSales(rows, analysis.rows, run.period); },
            .mode = analysis.mode,
            .sorting = analysis.sorting.isEmpty() ? QString() : analysis.sorting + " spmc",
            .finds = "spmc",
            .control = analysis.control};
    }
    return result;
}

// Gives the sums of each group in words, by the group's name.
QHash<QString, QStringList> sumsOfGroups(const Grid &grid, const QString &group)
{
    // Only visible columns that carry a sum are added up, so a hidden figure does not appear in
    // the sums of a group either.
    QList<Column> summed = grid.visibleColumns();
    summed.removeIf([](const Column &column) { return !column.summed; });
    QHash<QString, QList<Decimal>> sums;
    for (int row = 0; row < grid.rows().count(); ++row) {
        // Groups are collected by name, so their rows need not stand together. Rows of 3 and 5 for
        // one name and 2 for another give 8 and 2. The resize fills in zeros only when a name is
        // new.
        QList<Decimal> &own = sums[grid.rows().text(row, group)];
        own.resize(summed.size(), 0);
        for (int i = 0; i < summed.size(); ++i)
            own[i] += grid.rows().number(row, summed[i].name);
    }
    QHash<QString, QStringList> result;
    for (const auto &[name, own] : sums.asKeyValueRange()) {
        QStringList &parts = result[name];
        // Only the wording replaces an empty name. The key stays empty, so that sums() still finds
        // the group from the text of the row.
        parts << "其中 " + (name.isEmpty() ? "（未填写）" : name);
        for (int i = 0; i < summed.size(); ++i)
            parts << summed[i].caption + ' ' + Rows::shown(summed[i], own[i]);
    }
    return result;
}

class GrossProfit : public QueryWindow
{
public:
    GrossProfit()
        : QueryWindow({.title = "销售统计分析",
                       .views = views(),
                       .modeCaption = "查询方式",
                       .wait = "正在统计,请稍候.....",
                       .controls = {.sort = "cb_3", .find = "cb_4"}})
    {
        criteria().choiceBox("ddlb_1")->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    }

protected:
    bool mayQuery() override
    {
        // Only the two turnover analyses need a minimum period. The 14 days in the message must
        // agree with FewestWeeks.
        if (!analysisOf(criteria().text("ddlb_1")).judgesTurnover() || wholeWeeks(criteria().period()) >= FewestWeeks)
            return true;
        tell("查询日期范围不能小于14天！");
        return false;
    }

    void finish(const QueryView &view, const QueryRun &run, Rows &rows) override
    {
        // The window is used for many runs, so the notes of the previous one must go first.
        m_notes.clear();
        switch (analysisOf(view.mode).verdict) {
        // The turnover views return before the question below. Their "xssl" holds the stock and
        // not the quantity sold, so the filter would drop goods that are out of stock.
        case Analysis::Slow:
            keepSlowGoods(rows, run.period);
            m_notes << "库存可销售周数＞6";
            return;
        case Analysis::Short:
            m_notes << "库存可销售周数＜1";
            // A true result means that only the best sellers were examined, which the heading must
            // then say.
            if (keepShortGoods(rows, run.period))
                m_notes << QStringLiteral("只检查销售金额最高的%1种商品").arg(BestSellers);
            return;
        case Analysis::Class:
            // The classes are given before the filter is set, thus over the rows as they were
            // loaded.
            classifyGoods(rows);
            break;
        case Analysis::None:
            break;
        }
        if (ask("是否过滤销售数量为零的商品？", "提示")) {
            rows.setFilter({{"xssl", Condition::Differs, Decimal(0)}});
            m_notes << "已过滤销售数量为零的商品";
        }
    }

    void queried() override
    {
        setHeading((grid()->description() + m_notes).join(Gap));
        // The sort button works only in views that have a sorting of their own.
        findChild<QPushButton *>(frame().controls.sort)->setEnabled(!view().sorting.isEmpty());
        // The base class is named here because the sums() of this class would only return the old
        // m_totals. Both members must be filled before showSums().
        m_totals = QueryWindow::sums();
        m_groups = group().isEmpty() ? QHash<QString, QStringList>() : sumsOfGroups(*grid(), group());
        showSums();
    }

    void rowChanged() override { showSums(); }

    QStringList sums() const override
    {
        // Without a group or a current row there are only the totals. Otherwise the sums of the
        // row's group follow on a second line of the same text.
        if (group().isEmpty() || grid()->currentRow() < 0)
            return m_totals;
        const QStringList ofGroup = m_groups.value(grid()->rows().text(grid()->currentRow(), group()));
        return {m_totals.join(Gap) + '\n' + ofGroup.join(Gap)};
    }

private:
    QString group() const override { return analysisOf(view().mode).groupColumn(); }

    QStringList m_notes; // The heading adds these to the mode and the period.
    // The sums are worked out once for each run, so that moving through a long list never waits.
    QStringList m_totals;
    // The key is the group's name as it stands in the row, which may be empty.
    QHash<QString, QStringList> m_groups;
};

} // namespace

void registerGrossProfit()
{
    registerWindow<GrossProfit>("w_stock_sales_query_gro");
}
