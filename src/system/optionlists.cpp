/*
 * Builds one editor window for each entry of a table of texts and roles. The grid takes new names,
 * and the box above it changes a stored one. Whether that box is enabled is the state that the
 * methods share: chooseRow enables it for a stored row, startTyping disables it, and maySave
 * refuses while it is enabled. A rename has its own path, which asks how far the change should
 * reach, then writes the pending rows and the new name in one transaction and closes the window.
 */
#include "system/optionlists.h"

#include "books/names.h"
#include "books/renaming.h"
#include "books/session.h"
#include "frames/lists/heldnames.h"
#include "frames/lists/listeditor.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"
#include "runtime/controls/unsaved.h"

#include <QHBoxLayout>

namespace {

// The entries below name their fields, and C++ wants those in the order of declaration, so moving
// a field here means moving it in each entry that sets it.
struct OptionList {
    const char *window;
    Role role;
    QString title;
    QString missing; // after "第3"
    QString saveButton;
    QString openHint;
    QString addHint;    // after the add button
    QString newRowHint; // on a row that isn't stored yet
    QString storedRowHint;
    QString deleteHint = {};
    QString closeQuestion;
    QString renameQuestion;
    QString questionTitle = {};
    QString failureTitle = QStringLiteral("错误信息");
};

// This has to stand before the lists, which copy it while the program's static objects are being
// set up in order.
const QString unsaved = QStringLiteral("您所修改的信息尚未保存数据，是否保存?");

const OptionList lists[] = {
    {.window = "w_mdmc_modify",
     .role = Role::Warehouse,
     .title = "仓库",
     .missing = "行仓库不能空缺!",
     .saveButton = "新增保存(&S)",
     .openHint = "新增仓库名称，使用【新增保存】按钮保存；\r修改仓库名称，使用【修改更新】按钮保存。",
     .addHint = "在新增行填写仓库名称，请保持仓库名称唯一。\r新增仓库名称，使用【新增保存】按钮保存。",
     .newRowHint = "在新增行填写仓库名称，请保持仓库名称唯一。\r新增仓库名称，使用【新增保存】按钮保存。",
     .storedRowHint = "在编辑栏修改仓库名称。\r修改仓库名称，使用【修改更新】按钮保存。",
     .closeQuestion = unsaved,
     .renameQuestion = "仓库名称被修改，是否更新全部单据中的仓库名称?\r选‘是’更新所有单据；选‘否’仅更新仓库目录。"},
    {.window = "w_ggdw_modify",
     .role = Role::Unit,
     .title = "单位",
     .missing = "行单位不能空缺!",
     .saveButton = "新增保存(&S)",
     .openHint = "新增单位名称，使用【新增保存】按钮保存；\r修改单位名称，使用【修改更新】按钮保存。",
     .addHint = "在新增行填写单位。\r新增单位名称，使用【新增保存】按钮保存。",
     .newRowHint = "在新增行填写单位。\r新增单位名称，使用【新增保存】按钮保存。",
     .storedRowHint = "在编辑栏修改单位。\r修改单位名称，使用【修改更新】按钮保存。",
     .closeQuestion = unsaved,
     .renameQuestion = "单位名称被修改，是否更新全部单据中的单位名称?\r选‘是’更新所有单据；选‘否’仅更新单位目录。"},
    {.window = "w_splb_modify",
     .role = Role::Category,
     .title = "分类",
     .missing = "行分类名称不能空缺!",
     .saveButton = "保存(&S)",
     .openHint = "新增分类，使用【保存】按钮保存；\r修改分类，使用【修改更新】按钮保存。",
     .addHint = "在新增行填写分类。\r新增分类，使用【保存】按钮保存。",
     .newRowHint = "在新增行填写分类。\r新增分类，使用【保存】按钮保存。",
     .storedRowHint = "在编辑栏修改分类。\r修改分类，使用【修改更新】按钮保存。",
     .deleteHint = "删除分类，使用【保存】按钮保存。",
     .closeQuestion = "正在编辑的单据尚未保存，是否保存?",
     .renameQuestion = "分类名称被修改，是否更新全部单据中的分类名称?\r选‘是’更新全部单据；选‘否’仅更新分类目录。",
     .questionTitle = "提示",
     .failureTitle = "错误"},
    {.window = "w_itemmode_modify",
     .role = Role::Account,
     .title = "银行帐户",
     .missing = "行帐户不能空缺!",
     .saveButton = "保存(&S)",
     .openHint = "新增帐户名称，使用【保存】按钮保存；\r修改帐户名称，使用【修改更新】按钮保存。",
     .addHint = "在新增行填写帐户名称，请保持帐户名称唯一。\r新增帐户名称，使用【新增保存】按钮保存。",
     .newRowHint = "在新增行填写帐户名称，请保持帐户名称唯一。\r新增帐户名称，使用【保存】按钮保存。",
     .storedRowHint = "在编辑栏修改帐户名称。\r修改帐户名称，使用【修改更新】按钮保存。",
     .closeQuestion = unsaved,
     .renameQuestion = "帐户名称被修改，是否更新全部单据中的帐户名称?\r选‘是’更新所有单据；选‘否’仅更新帐户目录。"},
    {.window = "w_ggxh_modify",
     .role = Role::Specification,
     .title = "规格",
     .missing = "行规格不能空缺!",
     .saveButton = "新增保存(&S)",
     .openHint = "新增规格，使用【新增保存】按钮保存；\r修改规格，使用【修改更新】按钮保存。",
     .addHint = "在新增行填写规格。\r新增规格，使用【新增保存】按钮保存。",
     .newRowHint = "在新增行填写规格。\r新增规格，使用【新增保存】按钮保存。",
     .storedRowHint = "在编辑栏修改规格。\r修改规格，使用【修改更新】按钮保存。",
     .closeQuestion = unsaved,
     .renameQuestion = "规格被修改，是否更新全部单据中的规格?\r选‘是’更新所有单据；选‘否’仅更新规格目录。"},
};

class OptionListEditor : public ListEditor
{
public:
    explicit OptionListEditor(const OptionList &list)
        : ListEditor({.title = list.title,
                      .table = listOf(list.role).table,
                      .columns = columns(listOf(list.role).column),
                      .hint = list.openHint,
                      .required = {{listOf(list.role).column, list.missing}},
                      .closeQuestion = list.closeQuestion,
                      .closeTitle = list.questionTitle,
                      .failureTitle = list.failureTitle,
                      .saveCaption = list.saveButton,
                      .close = "cb_5"}),
          m_list(list), m_column(listOf(list.role).column), m_name(new EditBox)
    {
        // The box is enabled only while a stored name may be changed in it.
        m_name->setObjectName("sle_1");
        tidyNames(*m_name, list.role);
        auto *rename = button("cb_4", QStringLiteral("修改更新(&U)"));
        boxes()->addWidget(caption(QStringLiteral("编辑栏(&E)"), m_name));
        boxes()->addWidget(m_name, 1);
        boxes()->addWidget(rename);
        connect(rename, &QPushButton::clicked, this, [this] { this->rename(); });
        // Enter in the box and the button take the same path, so the checks in rename() hold for
        // both.
        connect(m_name, &EditBox::enterPressed, this, [this] { this->rename(); });

        // A stored name is only changed in the box, where the documents are asked about.
        grid().setRowsEditable([this](int row) { return rows().id(row) == 0; });
        connect(&grid(), &Grid::cellClicked, this, [this](int row) { chooseRow(row); });
        // Walking through the list with names still unsaved is no wish to change a stored one.
        connect(&grid(), &Grid::currentRowChanged, this, [this](int row) {
            if (rows().hasChanges())
                startTyping(m_list.newRowHint);
            else
                chooseRow(row);
        });
    }

protected:
    // The base class opens first, because currentName() reads the grid's current row. The box
    // shows that name but stays disabled until a row is chosen, so new names can be saved right
    // away.
    bool open(const QString &parameter) override
    {
        const bool opened = ListEditor::open(parameter);
        m_name->setText(currentName());
        m_name->setEnabled(false);
        setHint(m_list.openHint);
        return opened;
    }

    void rowAdded() override { startTyping(m_list.addHint); }
    void rowRemoved() override { startTyping(m_list.deleteHint); }

    // On a row that isn't stored yet Enter does nothing here. On a stored one it leads to the box,
    // as the grid's cell can't be edited.
    void enterPressed(int row, const QString &) override
    {
        if (rows().id(row) == 0)
            return;
        chooseRow(row);
        m_name->setFocus(Qt::TabFocusReason);
    }

    // Saving the grid would pass over a name that is being changed in the box, so the person is
    // sent to the rename button first.
    bool maySave() override
    {
        if (!m_name->isEnabled())
            return true;
        warn(QStringLiteral("请点击修改更新按钮保存更新！"), QStringLiteral("提示"));
        return false;
    }

    bool mayClose() override
    {
        if (m_name->text() == currentName())
            m_name->setEnabled(false); // nothing to change there, so the new names can be saved
        return ListEditor::mayClose();
    }

private:
    QString currentName() const { return rows().text(grid().currentRow(), m_column); }

    // Ends the change of a stored name: whatever stood in the box is dropped, and maySave() lets
    // the grid be saved again.
    void startTyping(const QString &hint)
    {
        m_name->clear();
        markStored(m_name);
        m_name->setEnabled(false);
        setHint(hint);
    }

    // A negative row means that there is none, and the box stays as it is. A row with id 0 is
    // still being typed in the grid, so it goes to startTyping() instead.
    void chooseRow(int row)
    {
        if (row < 0)
            return;
        if (rows().id(row) == 0)
            return startTyping(m_list.newRowHint);
        m_name->setText(rows().text(row, m_column));
        markStored(m_name);
        m_name->setEnabled(true);
        setHint(m_list.storedRowHint);
    }

    void rename()
    {
        // The text is settled before it is read, so that the comparison and the update below use
        // its final form.
        m_name->settle();
        const QString from = currentName(), to = m_name->text();
        // Nothing is asked for an empty or unchanged name, nor while the box is disabled or the
        // grid's rows fail their check.
        if (!m_name->isEnabled() || to.isEmpty() || to == from || !check())
            return;
        const bool exists = rows().find({{m_column, Condition::Equals, to}}) >= 0 || isName(m_list.role, to);
        const Answer everywhere =
            askWhich(exists ? mergeQuestion(from, to) : m_list.renameQuestion, m_list.questionTitle);
        // If the new name exists already, the question is about merging, and only Yes goes on. No
        // would rename just this list's entry and could leave two of the same name. For a new
        // name, No is a valid choice.
        if (everywhere == Answer::Cancel || (exists && everywhere == Answer::No))
            return;
        // All of this runs inside trySave's transaction, so if the rename fails, the rows written
        // before it are taken back as well.
        const auto work = [&] {
            const QString latest = currentName(); // Another program may have renamed it meanwhile.
            write();                              // what else was typed or deleted
            if (everywhere == Answer::Yes)
                renameEverywhere({m_list.role, latest, to});
            else
                database().run(
                    QString("update %1 set %2=? where cac_name=? and %2=?").arg(listOf(m_list.role).table, m_column),
                    {to, gs_cac_name, latest});
        };
        // After a failure the window stays open with the name still in the box, so it can be tried
        // again.
        if (trySave(work, QStringLiteral("保存失败!"), m_list.failureTitle))
            close();
    }

    // Refers to an entry of the static array, which outlives each window.
    const OptionList &m_list;
    QString m_column;
    EditBox *m_name;
};

} // namespace

void registerOptionLists()
{
    // The function runs later, when the window is wanted. It may keep a reference because the
    // entries live as long as the program.
    for (const OptionList &list : lists)
        registerWindow(list.window, [&list] { return new OptionListEditor(list); });
}
