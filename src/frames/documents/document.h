#pragma once

#include "frames/documents/entry.h"
#include "frames/documents/goodslines.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/datebox.h"

inline const QString NewNamesHint =
    QStringLiteral("提示：新客户名称、新商品名称、新颜色名称、新仓库名称等信息在栏目中直接填写，保存后可以自动更新"
                   "至选项列表。输入关键字可快速查询。");

// Names a chooser that offers values for one column of the clicked line's goods.
struct DocumentPicker {
    QString column;
    QString window;
    QString answer; // This field of the chooser's result holds the value.
};

// Describes the columns and texts of the entry window for one kind of goods document. The kind's header table
// decides which boxes the window has.
struct DocumentForm {
    QString types; // This names the document kind.
    QString title;
    // Lists the columns of the lines in typing order. A text typed in "spbh" or "spmc" prices the line, so these two
    // must come before the figures.
    QString columns;
    QString costs; // These columns are hidden from operators with rt_hide_cost.
    QList<RequiredField> required;
    QString missingLines = QStringLiteral("请添加商品信息!");
    QString missingParty = {};
    QString missingPartyForLine = {}; // These two replace missingParty when adding a line or saving.
    QString missingPartyForSave = {};
    QString partyHint = NewNamesHint;
    QString lineHint = NewNamesHint; // This hint shows after a line is added.
    QString partyCaption = {};
    QString amountCaption = {};
    QString amountHint = {};
    QString debtGrew = {}; // These two are shown after a save that changed the party's balance.
    QString debtShrank = {};
    QString notice = {}; // This is shown after any other save.
    QString noticeTitle = {};
    QString printQuestion = {}; // If it is empty, the window never offers to print.
    QString reprintQuestion = {};
    QString closeQuestion = UnsavedDocumentQuestion;
    QHash<QString, QString> hints = {}; // These add to or override the usual hints of columns.
    QList<DocumentPicker> pickers = {};
    bool scansBarcodes = false;
    bool continues = false; // After a save the window offers to enter the next document.
    bool tabAddsLine = true;
    bool hintsAtEveryLine = true; // If false, only the first line gets the hint.
    bool tipTellsPrice = false;   // The stock tip also shows the latest purchase price.
    bool showsWait = true;        // A wait pop-up shows during the save.
    bool dated = true;            // If false, the date is always today.
    bool keepsUnchanged = false;  // Saving an unchanged stored document writes nothing.
    QString hintName = QStringLiteral("st_2");
    QString numberName = QStringLiteral("st_4");
};

// Requires each line to have a goods name and the listed figures, as in "spsj xssl! zk". A figure marked with "!"
// must not be 0. Calculated amounts don't belong here: one that overflows is empty, and the poster explains that.
QList<RequiredField> requiredFigures(const QString &columns, const QString &fault, const QString &zeroFault = {});

// Enters a new goods document, or amends the stored one whose number it is opened with.
class DocumentWindow : public EntryWindow
{
    Q_OBJECT

public:
    explicit DocumentWindow(const DocumentForm &form);

    const DocumentForm &form() const { return m_form; }

protected:
    bool open(const QString &number) override;

    void showNewHeader() override;
    void showHeader(const Record &header) override;
    bool isHeaderChanged() const override;

    bool mayBeginSave() override { return hasParty(m_form.missingPartyForSave); }
    GivenNames givenNames() const override;
    QStringList doubts() const override;
    bool isComplete() override;
    void write(Saving saving) override;
    void saved() override;
    QString printQuestion() const override { return isAmending() ? m_form.reprintQuestion : m_form.printQuestion; }
    bool goesOn() override;

    // Subclasses use these to add buttons.
    QHBoxLayout *lineButtons() const { return m_buttons; }
    DocumentModel &model() { return m_model; }
    Grid &grid() { return *m_grid; }
    void linesChanged(); // Recalculates the lines and shows the total.

private:
    // A box of the header that holds the text of one column. makeBoxes lists them, and whatever loads, clears,
    // compares, stores or renames the header's texts walks that list.
    struct HeaderText {
        QString column;
        QWidget *box;       // It is a ChoiceBox or an EditBox.
        QString start = {}; // A new window begins with this text, and the next document keeps what was chosen.

        ChoiceBox *list() const { return qobject_cast<ChoiceBox *>(box); }
        QString get() const { return list() ? list()->text() : static_cast<EditBox *>(box)->text(); }
        void set(const QString &text) const
        {
            list() ? list()->setText(text) : static_cast<EditBox *>(box)->setText(text);
        }
    };

    void build();
    QLayout *makeTopLine();
    QLayout *makeBoxes();
    QLayout *makeBottomLine();
    void makeAmounts();
    void connectBoxes();
    void connectGrid();
    void offerStockTips();
    void followNames();
    void fillLists();
    Decimal shown(Decimal amount) const;

    void partyChanged(bool byEnter);
    void partyEntered();
    bool findParty();
    void noteEarlierDebt();
    void goToLines();
    void goToLine(int row);
    void addLine();
    void deleteLine();
    void scan();
    bool hasParty(const QString &complaint = {});
    void pick(int row, const QString &column);
    void say(const QString &hint);
    QString stockTip(const QString &spmc) const;

    QString remark() const;
    Record header() const;

    const DocumentForm m_form;
    const DocumentKind &m_kind;
    Grid *m_grid;
    DocumentModel m_model;
    GoodsLines m_lines;
    Decimal m_debtChange;     // The last save changed the party's balance by this much.
    Records m_headers;        // The first is as the window proposed or loaded it, and each save adds one.
    QString m_debtNote;       // Choosing the client put this sentence into the remark.
    QString m_balanceNote;    // The stored remark ends with this.
    bool m_partyOpen = false; // The user cancelled the party finder.

    HintLine *m_hint;
    QHBoxLayout *m_buttons;
    QList<HeaderText> m_texts;
    DateBox *m_date;
    QPushButton *m_save;
    // These stay null if the kind has no such field.
    ChoiceBox *m_party = nullptr;
    EditBox *m_remark = nullptr;
    AmountBox *m_paid = nullptr;
    QLabel *m_total = nullptr;
};

// Registers the windows of a kind, for new and for stored documents.
template<class W = DocumentWindow>
void registerDocument(const DocumentForm &form, const DocumentForm &amendment)
{
    const DocumentKind &kind = documentKind(form.types);
    registerWindow(kind.amendWindow, [amendment] { return new W(amendment); });
    registerWindow(kind.window, [form] { return new W(form); });
}

template<class W = DocumentWindow>
void registerDocument(const DocumentForm &form)
{
    registerDocument<W>(form, form);
}
