#pragma once

#include "books/required.h"
#include "frames/documents/goodslines.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/window.h"

inline const QString NewNamesHint =
    QStringLiteral("提示：新客户名称、新商品名称、新颜色名称、新仓库名称等信息在栏目中直接填写，保存后可以自动更新"
                   "至选项列表。输入关键字可快速查询。");

// A window that offers values for a column of the clicked line's goods.
struct DocumentPicker {
    QString column;
    QString window;
    QString answer; // the column of its answer
};

// What the window of one kind of goods document shows and says. Which boxes it has follows from the
// kind's header table.
struct DocumentForm {
    QString types; // the kind
    QString title;
    // Of the lines, in the order in which they are typed. Enter in "spbh" or "spmc" prices the line anew,
    // so they stand before its figures.
    QString columns;
    QString costs; // those of them that not every operator may see
    QList<RequiredField> required;
    QString missingLines = QStringLiteral("请添加商品信息!");
    QString missingParty = {};
    QString missingPartyForLine = {}; // where adding a line or saving says it otherwise
    QString missingPartyForSave = {};
    QString partyHint = NewNamesHint;
    QString lineHint = NewNamesHint; // after adding a line
    QString partyCaption = {};
    QString amountCaption = {};
    QString amountHint = {};
    QString debtGrew = {}; // notices after a save that changed the party's balance
    QString debtShrank = {};
    QString notice = {}; // after every other save
    QString noticeTitle = {};
    QString printQuestion = {}; // empty: never printed from here
    QString reprintQuestion = {};
    QString closeQuestion = QStringLiteral("正在编辑的单据尚未保存，是否保存?");
    QHash<QString, QString> hints = {}; // of columns that others have no hint for, or another
    QList<DocumentPicker> pickers = {};
    bool scansBarcodes = false;
    bool continues = false; // offers to enter the next one
    bool tabAddsLine = true;
    bool hintsAtEveryLine = true; // false: at the first only
    bool tipTellsPrice = false;   // the stock tip adds the latest purchase price
    bool showsWait = true;        // while it is saved
    bool dated = true;            // false: always today
    bool keepsUnchanged = false;  // saving a stored one that nobody changed leaves it as it is
    QString hintName = QStringLiteral("st_2");
    QString numberName = QStringLiteral("st_4");
};

// "spsj xssl! zk": lines must name their goods and have these figures; one with "!" must not be 0.
QList<RequiredField> requiredFigures(const QString &columns, const QString &fault, const QString &zeroFault = {});

// Enters a new goods document, or amends the stored one whose number it is opened with.
class DocumentWindow : public Window
{
    Q_OBJECT

public:
    explicit DocumentWindow(const DocumentForm &form);

protected:
    bool open(const QString &number) override;
    bool mayClose() override;
    void keyPressEvent(QKeyEvent *event) override;

    // For kinds that have more to ask or to offer.
    virtual bool mayStore() { return true; } // the last question before the save
    QHBoxLayout *lineButtons() const { return m_buttons; }
    DocumentModel &model() { return m_model; }
    Grid &grid() { return *m_grid; }
    void linesChanged(); // recomputes and shows the total

private:
    bool isAmending() const { return !parameter().isEmpty(); }
    void build();
    QLayout *makeTopLine();
    QLayout *makeBoxes();
    QLayout *makeBottomLine();
    void makeAmounts();
    void connectBoxes();
    void connectGrid();
    void followNames();
    void fillLists();
    void showNumber(const QString &number);
    bool startNew();
    bool load();
    void showHeader(const Record &header);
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

    Record header() const;
    bool isChanged() const;
    void takeEdits();
    bool save(bool closing = false);
    bool isComplete();
    bool store();
    void offerPrint();
    bool goesOn();

    const DocumentForm m_form;
    const DocumentKind &m_kind;
    Grid *m_grid;
    DocumentModel m_model;
    GoodsLines m_lines;
    QString m_number;
    Record m_loaded;          // the header as it was loaded
    QString m_debtNote;       // the sentence that choosing the client left in the remark
    bool m_partyOpen = false; // the finder was left without a choice

    HintLine *m_hint;
    QLabel *m_numberText;
    QHBoxLayout *m_buttons;
    DateBox *m_date;
    QPushButton *m_save;
    // Only where the kind has them.
    ChoiceBox *m_party = nullptr;
    ChoiceBox *m_employee = nullptr;
    ChoiceBox *m_operator = nullptr;
    ChoiceBox *m_account = nullptr;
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
