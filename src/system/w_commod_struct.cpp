/*
 * Edits the lines of commod_struct for the finished good named in the box above the grid. m_shown
 * is the good that the lines will be saved for, m_read the one whose stored lines were loaded. A
 * known name loads its own lines, while an unknown one keeps those in the grid as a starting
 * point. When saving, maySave settles the name, prepare turns the lines into copies if the two
 * names differ, and write stores them and completes the catalogue.
 */
#include "system/w_commod_struct.h"

#include "books/materials.h"
#include "books/names.h"
#include "books/renaming.h"
#include "books/session.h"
#include "frames/lists/heldnames.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/unsaved.h"
#include "system/goodscopies.h"

#include <QHBoxLayout>

namespace {

const QString nothingChosen = QStringLiteral("请先选择成品名称再添加原材料。");

// Leaves goods alone that are found by name, so an existing entry keeps its prices and attributes.
// Otherwise a missing or empty attribute is stored as "--", the listed prices and kcslmin start at
// 0, and an spjj without a value counts as 0.
void addToCatalogue(const Record &goods)
{
    if (goodsNamed(goods.text("spmc")))
        return;
    Record row = {{"cac_name", gs_cac_name}, {"cbjflag", "加权平均"}};
    for (const char *attribute : {"splb", "spbh", "ggxh", "spys", "spdw"})
        row.set(attribute, goods.has(attribute) && !goods.text(attribute).isEmpty() ? goods.text(attribute)
                                                                                    : QStringLiteral("--"));
    for (const char *price : {"spsj1", "spsj2", "spsj3", "kcslmin", "hsjj"})
        row.set(price, Decimal(0));
    row.set("spmc", goods.text("spmc"));
    row.set("spjj", goods.number("spjj").orZero());
    database().insert("commod", row);
}

// A good can have a bill without being among the goods names, so stored materials count as well.
// The quantity 1 has no weight here, since only an empty result matters.
bool isKnown(const QString &finished)
{
    return isName(Role::Goods, finished) || !materialsFor(finished, 1).isEmpty();
}

} // namespace

w_commod_struct::w_commod_struct()
    : ListEditor({.title = QStringLiteral("生产加工配料表"),
                  .table = "commod_struct",
                  .columns = columns("spmc sl spbh splb ggxh spys spdw spjj sptm -spmcfl -idbh"),
                  .hint = QStringLiteral("选择或填写成品名称，再添加每件成品所用的原材料及数量。输入商品名称"
                                         "关键字后按回车键可快速查询。"),
                  .hidden = costsHidden() ? QStringList("spjj") : QStringList(),
                  .failureTitle = QStringLiteral("错误"),
                  .add = "cb_2",
                  .remove = "cb_3",
                  .save = "cb_1",
                  .close = "cb_4",
                  .hintLine = "st_2"}),
      m_finished(new ChoiceBox)
{
    const QStringList goods = namesOf(Role::Goods);
    grid().setChoices("spmc", goods);
    grid().setChoices("spdw", namesOf(Role::Unit));
    grid().setChoices("splb", namesOf(Role::Category));
    m_finished->setObjectName("ddlb_2");
    m_finished->setChoices(goods);
    m_finished->setText({});
    boxes()->addWidget(caption(QStringLiteral("成品名称(&N)"), m_finished));
    boxes()->addWidget(m_finished, 1);
    boxes()->addStretch(1);
    holdNames(*m_finished, Role::Goods);
    // If m_read kept the old name, it would differ from m_shown and prepare would copy the lines
    // as if they were for another good.
    whenRenamed(this, [this](const Renaming &renaming) {
        m_shown = m_finished->text();
        if (renaming.role == Role::Goods && m_read == renaming.from)
            m_read = renaming.to;
    });
    // Enter starts the search in look; other edits take the text as it was typed.
    connect(m_finished, &ChoiceBox::edited, this, [this](bool byEnter) { byEnter ? look() : showBill(); });
    connect(m_finished, &ChoiceBox::enterPressed, this, &w_commod_struct::goToLines);
    connect(m_finished, &QComboBox::activated, this, [this] {
        if (rows().count() == 0)
            tell(QStringLiteral("生产加工配料表不存在，点击添加按钮填写原材料信息。"));
    });
}

bool w_commod_struct::open(const QString &parameter)
{
    ListEditor::open(parameter);
    m_finished->setFocus();
    return true;
}

// Selects by m_read, not m_shown, so showBill has to set m_read before it calls reload.
Records w_commod_struct::read()
{
    return database().rows("select * from commod_struct where cac_name=? and spmcfl=? order by idbh, id",
                           {gs_cac_name, m_read});
}

void w_commod_struct::look()
{
    // If the search gives nothing, the typed text stays and may name a new good.
    if (const auto goods = findGoods(m_finished->text()))
        m_finished->setText(goods->text("spmc"));
    showBill();
}

// A new finished good starts with the lines that are shown.
void w_commod_struct::showBill()
{
    const QString name = m_finished->text();
    // With "A" both read and shown, typing a known "B" makes this true and B's lines are loaded.
    // An unknown "C" makes it false: m_shown becomes "C", m_read stays "A", and A's lines remain
    // in the grid.
    const bool hasOwnBill = name != m_read && name != m_shown && isKnown(name);
    // Loading replaces the lines, so mayClose can refuse it; the box then returns to the name that
    // the lines are shown for.
    if (hasOwnBill && !mayClose())
        return m_finished->setText(m_shown);
    m_shown = name;
    if (hasOwnBill) {
        m_read = name;
        reload();
        markStored(m_finished);
    }
}

// A bill without materials gets its first line, or what is typed next would be lost.
void w_commod_struct::goToLines()
{
    if (rows().count() == 0 && !m_shown.isEmpty())
        return addRow();
    grid().setFocus();
    grid().go(0);
}

Record w_commod_struct::newRow()
{
    return {{"spbh", "--"}, {"ggxh", "--"}, {"spys", "--"},     {"splb", "--"},
            {"sptm", "--"}, {"spdw", "--"}, {"sl", Decimal(1)}, {"spjj", Decimal(0)}};
}

void w_commod_struct::addRow()
{
    // Comes before the test, because settling the box can still change m_shown.
    m_finished->settle();
    if (m_shown.isEmpty())
        return tell(nothingChosen);
    ListEditor::addRow();
}

// Takes over the goods' data, their first barcode and a quantity of 1, whatever quantity the line
// had before.
void w_commod_struct::fill(int row, const Record &goods)
{
    m_typed.forget(row);
    copyGoods(rows(), row, goods);
    rows().set(row, {{"sptm", firstBarcode(goods.text("spmc"))}, {"sl", Decimal(1)}});
}

void w_commod_struct::cellEdited(int row, const QString &column)
{
    // Noted before the lookup, because fill makes m_typed forget the row again.
    m_typed.noteEdit(row, column);
    const QString text = rows().text(row, column);
    std::optional<Record> goods;
    if (column == "spmc")
        goods = goodsNamed(text);
    else if (column == "spbh" && !isNoName(text))
        goods = goodsNumbered(text);
    else if (column == "splb")
        grid().setChoices("spmc", goodsOfCategory(text));
    if (goods)
        fill(row, *goods);
}

void w_commod_struct::enterPressed(int row, const QString &column)
{
    const QString spmc = rows().text(row, "spmc");
    // Goods found by their name were filled in by cellEdited. Filling the line again would set a
    // quantity entered since then back to 1.
    if (column != "spmc" || goodsNamed(spmc))
        return;
    if (const auto goods = findGoods(spmc))
        fill(row, *goods);
}

bool w_commod_struct::maySave()
{
    m_finished->settle();
    if (m_shown.trimmed().isEmpty())
        tell(nothingChosen);
    return !m_shown.trimmed().isEmpty();
}

void w_commod_struct::prepare()
{
    // exchange sets m_read to m_shown and returns the old value. For lines read from "A" and shown
    // for "B" it returns "A", so they are copied. m_read is "B" from then on, and the next save of
    // "B" copies nothing.
    if (std::exchange(m_read, m_shown) != m_shown)
        copyLines();
    // Runs from the last row to the first, so that a removal doesn't shift rows still to be
    // visited.
    for (int row = rows().count() - 1; row >= 0; --row) {
        if (rows().text(row, "spmc").isEmpty())
            rows().remove(row);
        else
            rows().set(row, "spmcfl", m_shown);
    }
}

// The lines become new ones, so that the bill they came from stays as it is.
void w_commod_struct::copyLines()
{
    Records lines;
    for (int row = 0; row < rows().count(); ++row)
        lines << rows().record(row);
    rows().clear();
    for (const Record &line : std::as_const(lines))
        rows().add(line);
}

// Goods that the catalogue lacks enter it: materials as their line describes them, the finished good
// at the cost of its materials.
void w_commod_struct::write()
{
    ListEditor::write();
    for (int row = 0; row < rows().count(); ++row)
        addToCatalogue(rows().record(row));
    // materialsFor is given just the name, so the bill has to be stored before its cost can be
    // worked out.
    addToCatalogue({{"spmc", m_shown}, {"spjj", costOf(materialsFor(m_shown, 1))}});
}
