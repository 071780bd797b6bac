/*
 * Runs the dialog for one goods item on top of RecordEditor, which gets the boxes, hints and
 * messages as data from a static frame. GoodsEditor adds what is special to goods: a grid of
 * barcodes, a name list narrowed by category, and overrides that fill in descriptions, settle
 * merges and store the extra rows. Whatever goes into the boxes passes through describe(), so it
 * is brought into the same form whether it was typed, chosen or found. Stored barcodes are loaded
 * when the dialog is built and written back in storeMore().
 */
#include "temp/w_spmc_temp.h"

#include "books/catalogue.h"
#include "books/names.h"
#include "books/session.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "temp/recordeditor.h"

#include <QGroupBox>
#include <QVBoxLayout>

namespace {

const EditorFrame &editorFrame()
{
    // Built on the first call and then shared by all editors, so nothing that depends on one item
    // may go in here.
    static const EditorFrame frame = {
        .name = "w_spmc_temp",
        .hintLine = "st_14",
        .newTitle = QStringLiteral("商品名称新增"),
        .changeTitle = QStringLiteral("商品名称修改"),
        .role = Role::Goods,
        .finder = "w_ware_stock_spmc_find",
        .groups =
            {{"gb_1",
              QStringLiteral("商品资料"),
              {{"ddlb_3", "spmc",
                "提示：建议商品名称由品名+规格或货号组成，规格、进货价、销售价有差异的同名商品应区分开商品名称。输入商品名称关键字可快速查询，新商品名称直接填写，保存后更新下拉选项表。",
                true},
               {"ddlb_1", "splb", "提示：选择分类可以筛选过滤商品名称选择列表，新分类名称直接填写。"},
               {"sle_7", "spbh", "提示：如果使用货号开单功能，请保持唯一对应原则，即：一个货号仅对应一个商品名称。"},
               {"sle_8", "ggxh"},
               {"ddlb_5", "spdw", "提示：此栏填写单品计量单位，例如：个、只、盒。新计量单位直接填写。"},
               {"sle_9", "spys"},
               {.box = "ddlb_6", .column = "cbjflag", .choices = "加权平均"},
               {"sle_10", "hsjj",
                "提示：含税成本价可以作为最低零售价使用，可以通过用户操作权限设置是否允许查询含税成本价。"},
               {"sle_1", "demo"}}},
             {"gb_2",
              QStringLiteral("价格与库存"),
              {{"sle_2", "spjj",
                "提示：此栏填写商品最新进货价格，可由进货单自动更新。\r销售单中成本价一栏就是指最新进货价，可以通过用户操作权限设置是否允许查询成本价。"},
               {"sle_3", "spsj1", "提示：此栏填写商品零售价格，销售开单时可以选择预先设定的销售价格。"},
               {"sle_4", "spsj2", "提示：此栏填写商品批发价格，销售开单时可以选择预先设定的销售价格。"},
               {"sle_5", "spsj3", "提示：此栏填写商品促销价格，销售开单时可以选择预先设定的销售价格。"},
               {"sle_6", "kcslmin", "提示：此栏填写商品最低库存警示下限。"}}}},
        .missing = QStringLiteral("商品名称不能空缺!"),
        .taken = QStringLiteral("商品目录已经存在相同商品名称，请勿重复添加！"),
        .renamed =
            QStringLiteral("商品名称被修改，是否更新全部单据中的商品信息?\r选‘是’更新所有单据；选‘否’仅更新商品目录。"),
        .changed = QStringLiteral("商品信息修改请选择更新方式：\r选‘是’更新所有单据；选‘否’仅更新商品目录。"),
    };
    return frame;
}

class GoodsEditor : public RecordEditor
{
public:
    // The grid starts without a parent. addBarcodes() puts it into a group's layout, and from then
    // on Qt deletes it with the dialog.
    explicit GoodsEditor(const Record &arguments)
        : RecordEditor(editorFrame(), arguments),
          m_barcodes(new Grid(columns("sptm -spmc -spbh -spdw -ggxh -splb -spjj -spys -idbh -cac_name")))
    {
        // Two separate switches: costsHidden() governs the box of "spjj", the right
        // rt_hide_tax_cost that of "hsjj". One can be hidden while the other shows.
        if (costsHidden())
            hide("sle_2", "st_9");
        if (may(rt_hide_tax_cost))
            hide("sle_10", "st_15");
        choiceBox("ddlb_1")->setChoices(namesOf(Role::Category));
        choiceBox("ddlb_5")->setChoices(namesOf(Role::Unit));
        describe(typed());
        // Connected after the first describe(), so filling the boxes there cannot narrow the list
        // of names.
        connect(choiceBox("ddlb_1"), &ChoiceBox::edited, this, &GoodsEditor::narrowNames);
        addBarcodes();
    }

protected:
    void nameChosen(const Record &goods) override
    {
        // The chosen goods replace what the boxes show, except for "demo", where the text typed so
        // far is kept.
        Record shown = goods;
        shown.set("demo", typed().text("demo"));
        describe(shown);
        findChild<QWidget *>("sle_8")->setFocus(Qt::TabFocusReason);
    }

    void nameFound(const Record &goods) override
    {
        Record shown = goods;
        shown.set("spmc", typed().text("spmc")); // the finder only helps to describe the new name
        describe(shown);
        findChild<QWidget *>("cb_1")->setFocus(Qt::TabFocusReason);
    }

    // Merged goods become the other goods. They stay a variant only by a colour, specification or unit of their own.
    Record completed(const Record &typed) const override
    {
        Record goods = withAttributes(typed);
        if (!isTaken(goods.text("spmc")))
            return goods;
        // Reached only for a name that is already taken. The dereference relies on that check.
        const Record target = withAttributes(*goodsNamed(goods.text("spmc")));
        // "spbh" and "splb" come from the target even if they were typed. Another field does so
        // only while it holds NoValue: an empty colour takes the target's, a typed one stays and
        // makes the variant.
        for (const QString &name : Description) {
            if (name == "spbh" || name == "splb" || goods.text(name) == NoValue)
                goods.set(name, target.value(name));
        }
        return goods;
    }

    // Whoever saves goods without a change wants to cure stock that is split among several descriptions.
    Record carried(const Record &goods) const override
    {
        // Normally just the fields that differ from the stored description are carried. A merge or
        // a save without changes carries the whole description, because a list of differences
        // would leave out the fields that have to be made uniform.
        Record result;
        for (const QString &name : Description)
            result.set(name, goods.value(name));
        const bool isWhole = isTaken(goods.text("spmc")) || isUntouched();
        return isWhole ? result : differences(result, withAttributes(before()));
    }

    void storeMore(const Record &goods) override
    {
        // The row is found by its name, so it must be in the table by now, and the count then
        // includes it: after 41 earlier rows of this cac_name the new one gets 42.
        if (isNew())
            database().run(
                "update commod set idbh=(select count(*) from commod where cac_name=?) where cac_name=? and spmc=?",
                {gs_cac_name, gs_cac_name, goods.text("spmc")});
        learnCatalogueNames();
        storeBarcodes(goods);
    }

private:
    // Fills the boxes with the goods, in the catalogue's normal forms.
    void describe(Record goods)
    {
        // Set on every fill, whatever the record holds.
        goods.set("cbjflag", QStringLiteral("加权平均"));
        fill(withAttributes(goods));
    }

    void storeBarcodes(const Record &goods)
    {
        // Takes in a barcode that is still being typed, before the rows are read.
        m_barcodes->acceptEdit();
        Rows &rows = m_barcodes->rows();
        // Runs backwards because a removal moves the later rows up. This also drops the blank row
        // at the end.
        for (int row = rows.count() - 1; row >= 0; --row) {
            if (rows.text(row, "sptm").isEmpty())
                rows.remove(row);
        }
        for (int row = 0; row < rows.count(); ++row) {
            // Done at saving time, so the rows get the goods as they are saved now. "idbh" is
            // numbered afresh without gaps: rows 0, 1 and 2 get 1, 2 and 3.
            rows.setShared(row, goods);
            rows.set(row, {{"idbh", row + 1}, {"cac_name", gs_cac_name}});
        }
        rows.add(); // still there to type in if the save fails
        rows.save("commod_sptm");
    }

    void addBarcodes()
    {
        auto *group = new QGroupBox(QStringLiteral("条形码(&T)"));
        (new QVBoxLayout(group))->addWidget(m_barcodes);
        addBeside(group);
        QWidget::setTabOrder(findChild<QWidget *>("sle_6"), m_barcodes);
        m_barcodes->setObjectName("dw_1");
        m_barcodes->setEditable(true);
        Rows &rows = m_barcodes->rows();
        // The barcodes are looked up by the stored name, not by what the name box holds.
        if (!isNew())
            rows.load(barcodesOf(before().text("spmc")));
        // A blank row always follows the loaded ones, and the cursor starts there, ready for a
        // scan.
        m_barcodes->setCurrentIndex(rows.index(rows.add(), 0));

        // `rows` refers to the grid's own rows, not to a local copy, so the handlers can use it
        // after this function has returned.
        connect(m_barcodes, &Grid::enterPressed, this, [this, &rows](int row) {
            if (row == rows.count() - 1)
                m_barcodes->go(rows.add());
            // The last row is the one to type in and is not counted: 3 barcodes make 4 rows and
            // show 3.
            setHint(QStringLiteral("当前共  %1  行条形码").arg(rows.count() - 1));
        });
        connect(m_barcodes, &Grid::cellClicked, this, [this, &rows] {
            setHint(QStringLiteral("提示：如果使用条形码开单功能，请保持条形码唯一，一个条形码只对应一个商品名称。\r"
                                   "按Del键删除一行条形码，当前共  %1  行条形码")
                        .arg(rows.count() - 1));
        });
    }

    // A chosen category narrows the list of names to its goods.
    void narrowNames()
    {
        // A category without goods, such as a newly typed one, would leave the list empty, so all
        // names are offered instead.
        const QStringList names = goodsOfCategory(choiceBox("ddlb_1")->text());
        choiceBox("ddlb_3")->setChoices(names.isEmpty() ? namesOf(Role::Goods) : names);
    }

    Grid *m_barcodes;
};

} // namespace

std::optional<Record> w_spmc_temp(const Record &arguments)
{
    return GoodsEditor(arguments).run();
}
