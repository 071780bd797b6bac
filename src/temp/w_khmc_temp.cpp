/*
 * Describes the form for a party to RecordEditor, which does the filling, the questions and the
 * saving, and returns the stored record or nothing. An "id" among the arguments decides between
 * changing and adding.
 */
#include "temp/w_khmc_temp.h"

#include "temp/recordeditor.h"

std::optional<Record> w_khmc_temp(const Record &arguments)
{
    const bool isNew = !arguments.has("id");
    // "khmc" has to stay the first field, because RecordEditor takes the first box for the name.
    // No text is given for changed: carried() isn't overridden here, so that question never comes
    // up.
    const EditorFrame frame = {
        .name = "w_khmc_temp",
        .hintLine = "st_10",
        .newTitle = QStringLiteral("客户资料新增"),
        .changeTitle = QStringLiteral("客户资料修改"),
        .role = Role::Party,
        .finder = "w_gysml_find",
        .groups = {{"gb_1",
                    QStringLiteral("单位资料"),
                    {{"ddlb_2", "khmc",
                      QStringLiteral("提示：输入客户名称关键字可快速查询，新客户名称直接填写。") +
                          (isNew ? QStringLiteral("客户请把“类别”改为“客户”。") : QString()),
                      true},
                     {.box = "ddlb_1", .column = "flag", .choices = "客户 供货商 收支科目"},
                     {"sle_2", "linkman", "提示：此栏填写联系人。"},
                     {"sle_3", "tel", "提示：此栏填写联系电话。"},
                     {"sle_4", "fax", "提示：此栏填写传真电话。"},
                     {"sle_1", "address", "提示：此栏填写联系地址。", true},
                     {"sle_6", "bank", "提示：此栏填写开户银行。", false, "开户银行"},
                     {"sle_5", "tax", "提示：此栏填写税号。"},
                     {"sle_7", "demo", "提示：备注栏。", true}}}},
        .missing = QStringLiteral("单位名称不能空缺!"),
        .taken = QStringLiteral("客户资料目录已经存在相同单位名称，请勿重复添加！"),
        .renamed = QStringLiteral(
            "单位名称被修改，是否更新全部单据中的单位名称?\r选‘是’更新所有单据；选‘否’仅更新客户资料目录。"),
    };
    struct PartyEditor : RecordEditor {
        PartyEditor(const EditorFrame &frame, const Record &arguments) : RecordEditor(frame, arguments)
        {
            // This runs after the arguments have been filled in, so the preset replaces a "flag"
            // among them. It has to be one of the choices of "ddlb_1".
            if (isNew())
                fill({{"flag", "供货商"}});
        }
    };
    return PartyEditor(frame, arguments).run();
}
