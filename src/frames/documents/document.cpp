/*
 * Runs the entry of goods documents: the form supplies texts and options, the kind decides which
 * boxes exist, and the model reckons the lines. Some kinds have no party, remark or amount boxes,
 * so their pointers may be null. open starts or loads a document; changes to the lines then pass
 * through linesChanged to the total; write stores header and lines, saved records the header, and
 * goesOn may start the next document. m_headers holds the header as opened and after each save,
 * and isHeaderChanged and doubts compare with its last entry.
 */
#include "frames/documents/document.h"

#include "books/costing.h"
#include "books/names.h"
#include "books/posting.h"
#include "books/renaming.h"
#include "books/session.h"
#include "books/tables.h"
#include "books/words.h"
#include "frames/lists/heldnames.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/scanbarrier.h"
#include "runtime/controls/tooltipbox.h"

namespace {

QList<Column> lineColumns(const DocumentForm &form, const GoodsRules &rules)
{
    // Narrower than in lists, so that most of a line fits a small screen.
    const QHash<QString, int> widths = {{"spbh", 9}, {rules.quantity, 8}, {"zk", 5},
                                        {"mdmc", 9}, {"ggxh", 9},         {"splb", 9}};
    QList<Column> result = columns(form.columns);
    for (Column &column : result) {
        // Columns missing from the table above keep the width they came with.
        column.width = widths.value(column.name, column.width);
        column.readOnly = std::any_of(rules.amounts.begin(), rules.amounts.end(),
                                      [&](const LineAmount &amount) { return amount.column == column.name; });
        // This replaces the whole column, so the width and the read-only state set above no longer
        // count for it.
        if (column.name == "flag") // any other text would count as a loss
            column = {.name = "flag", .caption = "调整方式", .width = 12, .only = {"增加库存", "减少库存"}};
        // Where the discount is a factor, 0.95 stays under the bound of 2, while 95, meant as a
        // percentage, goes beyond it and brings up this text.
        if (column.name == "zk" && !rules.percentages) {
            column.below = 2;
            column.tooLarge = QStringLiteral("折扣是系数，九五折请填 0.95");
        }
    }
    return result;
}

// A misspelt column throws when the window opens, not only when somebody reaches that column.
void checkColumns(const DocumentForm &form, const Rows &lines)
{
    for (const QString &column : form.hints.keys())
        lines.column(column);
    for (const DocumentPicker &picker : form.pickers)
        lines.column(picker.column);
}

// Returns the remark with a note replaced. A blank keeps digits behind the note from joining a figure before them.
QString withNote(const QString &remark, const QString &note, const QString &replacement)
{
    // indexOf finds an empty text at position 0, so an empty note is treated as absent and the
    // remark comes back unchanged.
    const qsizetype at = note.isEmpty() ? -1 : remark.indexOf(note);
    if (at < 0)
        return remark;
    const QString before = remark.left(at) + replacement, behind = remark.mid(at + note.size());
    // Looks at the last character before the seam and the first one behind it. If the replacement
    // ends in "120" and "3" follows, the pair "03" matches and the result reads "120 3" instead of
    // "1203". A point behind a digit counts too.
    const bool joins = QRegularExpression("[0-9][0-9.]").match(before.right(1) + behind.left(1)).hasMatch();
    return before + (joins ? " " : "") + behind;
}

// Tells which lines only repeat the one above, as far as the question fits the screen.
QStringList told(const QList<int> &copies, const Rows &lines)
{
    constexpr int Most = 9;
    QStringList result;
    // Rows count from 0 but are told from 1, so row 4 becomes 第5行. Of 12 copies, nine get a line
    // each and a tenth line gives the number 12.
    for (const int row : copies.first(qMin(copies.size(), Most))) {
        const bool isLast = row == lines.count() - 1;
        result << (isLast ? QStringLiteral("最后一行") : QStringLiteral("第%1行").arg(row + 1)) +
                      QStringLiteral("只是上一行的重复：") + lines.text(row, "spmc");
    }
    if (copies.size() > Most)
        result << QStringLiteral("……共 %1 行重复").arg(copies.size());
    return result;
}

} // namespace

// Builds the required fields from column names separated by single blanks, with spmc in front. "a
// b!" gives a with the ordinary fault, and b with zeroFault because its mark forbids zero as well.
// Two blanks in a row would add a field without a name.
QList<RequiredField> requiredFigures(const QString &columns, const QString &fault, const QString &zeroFault)
{
    QList<RequiredField> result = {{"spmc", QStringLiteral("行商品名称不能空缺!")}};
    for (QString column : columns.split(' ')) {
        // Must be read before the next line, where remove('!') takes the mark off the same string.
        const bool notZero = column.endsWith('!');
        result << RequiredField{column.remove('!'), notZero ? zeroFault : fault, notZero};
    }
    return result;
}

// The grid needs m_kind for its columns, m_model needs the grid's rows, and m_lines needs both.
// Members are initialised in the order of their declaration, so the class must declare them in
// this order.
DocumentWindow::DocumentWindow(const DocumentForm &form)
    : EntryWindow(
          documentKind(form.types),
          {.closeQuestion = form.closeQuestion, .showsWait = form.showsWait, .keepsUnchanged = form.keepsUnchanged}),
      m_form(form), m_kind(documentKind(form.types)), m_grid(named("dw_1", new Grid(lineColumns(form, m_kind.goods)))),
      m_model(m_kind, m_grid->rows()),
      m_lines(
          *m_grid, m_model, [this] { linesChanged(); }, [this] { return m_party ? m_party->text() : QString(); })
{
    checkColumns(form, m_grid->rows());
    addGrid(*m_grid, m_kind.lines, form.required);
    // Creates the boxes and fills m_texts, which connectBoxes and followNames then walk through,
    // so it has to run before them.
    build();
    connectBoxes();
    connectGrid();
    offerStockTips();
    followNames();
}

void DocumentWindow::build()
{
    // Without a party, entry begins in the lines, so their hint is the first to show.
    m_hint = new HintLine(m_kind.party.isEmpty() ? m_form.lineHint : m_form.partyHint);
    m_hint->setObjectName(m_form.hintName);
    m_hint->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    // A fixed height of two text lines keeps the grid from moving when say puts in a longer or
    // shorter hint.
    m_hint->setFixedHeight(m_hint->fontMetrics().lineSpacing() * 2 + 2);

    auto *layout = new QVBoxLayout(this);
    layout->addLayout(makeTopLine());
    layout->addLayout(makeBoxes());
    layout->addWidget(m_hint);
    layout->addWidget(m_grid, 1);
    layout->addLayout(makeBottomLine());

    // The tab order is set only after the layouts have taken the boxes into this window, because
    // Qt orders widgets of the same window only. It follows m_texts, that is, the order in which
    // makeBoxes placed them.
    QWidgetList chain;
    for (const HeaderText &text : std::as_const(m_texts))
        chain << text.box;
    chain << m_date << m_grid << m_paid << m_save;
    // m_paid is null for a kind without payment, and setTabOrder must not be given a null widget.
    chain.removeAll(nullptr);
    for (qsizetype i = 1; i < chain.size(); ++i)
        setTabOrder(chain[i - 1], chain[i]);
    resize(1240, 680);
}

QLayout *DocumentWindow::makeTopLine()
{
    numberLabel()->setObjectName(m_form.numberName);
    QLabel *keys = caption(m_form.tabAddsLine ? QStringLiteral("回车：下一格　Tab：增加行　F4：选项列表")
                                              : QStringLiteral("回车：下一格　F4：选项列表"));
    keys->setForegroundRole(QPalette::PlaceholderText);

    auto *line = new QHBoxLayout;
    line->addWidget(numberLabel(), 1);
    line->addWidget(keys);
    return line;
}

// Two rows of boxes; the party's and the remark's take what room there is.
QLayout *DocumentWindow::makeBoxes()
{
    auto *boxes = new QGridLayout;
    boxes->setHorizontalSpacing(8);
    // The next free grid column of each row. Each call of place takes two, one for the label and
    // one for the box.
    int places[2] = {0, 0};
    const auto place = [&](int row, const QString &text, QWidget *box) {
        QLabel *label = caption(text, box);
        label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        boxes->addWidget(label, row, places[row]++);
        boxes->addWidget(box, row, places[row]++);
    };
    const auto placeText = [&](int row, const HeaderText &text) {
        place(row, text.box == m_party ? m_form.partyCaption : column(text.column).caption, text.box);
        m_texts << text;
    };
    // The party comes first: placeText picks the caption by comparing the box with m_party, which
    // is assigned here before the call, and the row of empname below depends on whether there is a
    // party.
    if (m_kind.headerHas("khmc"))
        placeText(0, {"khmc", m_party = named("ddlb_1", new ChoiceBox)});
    if (m_kind.headerHas("demo"))
        placeText(m_party ? 0 : 1, {"empname", named("ddlb_2", new ChoiceBox), gstr_user.empname});
    if (m_kind.headerHas("ywy"))
        placeText(0, {"ywy", named("ddlb_3", new ChoiceBox), gstr_user.empname});
    if (m_kind.headerHas("demo")) {
        placeText(1, {"demo", m_remark = named("sle_2", new WordsBox)});
        // places[1] already points behind the remark, so its box is one column back. If empname
        // stands in this row too, it takes columns 0 and 1, the remark 2 and 3, and column 3
        // stretches.
        boxes->setColumnStretch(places[1] - 1, 1);
    }
    if (m_kind.headerHas("itemmc"))
        placeText(1, {"itemmc", named("ddlb_4", new ChoiceBox), QStringLiteral("现金")});
    place(m_remark ? 1 : 0, QStringLiteral("日期"), m_date = named("uo_1", new DateBox));
    m_date->setEnabled(m_form.dated);
    // places[0] is the empty column behind the date; it takes the spare room in place of the
    // remark.
    if (!m_remark)
        boxes->setColumnStretch(places[0], 1);
    return boxes;
}

QLayout *DocumentWindow::makeBottomLine()
{
    m_buttons = new QHBoxLayout;
    const auto add = [&](const char *name, const char *text, auto action) {
        QPushButton *made = button(name, QString::fromUtf8(text));
        connect(made, &QPushButton::clicked, this, action);
        m_buttons->addWidget(made);
        return made;
    };
    add("cb_1", "增加行(&A)", [this] { addLine(); });
    add("cb_2", "删除行(&D)", [this] { deleteLine(); });
    if (m_form.scansBarcodes)
        add("cb_5", "条码录入(&B)", [this] { scan(); });
    // What is added from here on, the amounts, Save and Close, stands at the right edge.
    m_buttons->addStretch();
    if (m_kind.isPaid())
        makeAmounts();
    m_save = add("cb_3", "保存(&S)", [this] { save(); });
    m_save->setDefault(true);
    add("cb_4", "关闭(&C)", [this] { close(); });
    return m_buttons;
}

// Adds to m_buttons, so makeBottomLine must have created that layout before the call.
void DocumentWindow::makeAmounts()
{
    m_total = named("st_10", new QLabel("0.00"));
    makeTotalLabel(m_total);
    m_paid = named("sle_1", new AmountBox);
    m_paid->setFixedWidth(m_paid->fontMetrics().horizontalAdvance("0,000,000.00") + 24);

    m_buttons->addWidget(caption(QStringLiteral("合计金额")));
    m_buttons->addWidget(m_total);
    m_buttons->addSpacing(16);
    m_buttons->addWidget(caption(m_form.amountCaption, m_paid));
    m_buttons->addWidget(m_paid);
    m_buttons->addSpacing(16);
}

void DocumentWindow::connectBoxes()
{
    if (m_party) {
        connect(m_party, &ChoiceBox::entered, this, [this] { say(m_form.partyHint); });
        connect(m_party, &ChoiceBox::edited, this, &DocumentWindow::partyChanged);
        connect(m_party, &ChoiceBox::enterPressed, this, &DocumentWindow::partyEntered);
    }
    for (const HeaderText &text : std::as_const(m_texts)) {
        // The party box is left out because partyEntered decides where its Enter leads.
        if (text.list() && text.list() != m_party)
            connect(text.list(), &ChoiceBox::enterPressed, this, [this] { focusNextChild(); });
    }
    if (m_remark)
        connect(m_remark, &EditBox::enterPressed, this, &DocumentWindow::goToLines);
    if (m_paid) {
        connect(m_paid, &EditBox::entered, this, [this] {
            // The cell still being edited must reach the rows first, or the total would be
            // reckoned without it.
            m_grid->acceptEdit();
            linesChanged();
            say(m_form.amountHint);
        });
        connect(m_paid, &EditBox::enterPressed, this, [this] { save(); });
    }
}

void DocumentWindow::connectGrid()
{
    m_grid->setTabAddsLine(m_form.tabAddsLine);
    m_grid->inviteToAdd(QStringLiteral("增加行"));
    m_grid->setColumnsHidden(m_form.costs.split(' ', Qt::SkipEmptyParts), costsHidden());
    connect(m_grid, &Grid::lineWanted, this, &DocumentWindow::addLine);
    connect(m_grid, &Grid::cellDoubleClicked, this, &DocumentWindow::pick);
    connect(m_grid, &Grid::columnPointedAt, this, [this](const QString &column) {
        // The form's own hint for a column goes before the general one. If both are empty, the
        // hint shown before stays.
        const QString hint = m_form.hints.value(column, GoodsLines::hint(column));
        if (!hint.isEmpty())
            say(hint);
    });
}

// A click on a line shows the balloon "库存合计：" (total stock) for its goods.
void DocumentWindow::offerStockTips()
{
    gnv_tooltipbox.of_setmaxwidth(500);
    gnv_tooltipbox.of_setbkcolor(QColor(255, 255, 240));
    gnv_tooltipbox.of_settextcolor(QColor(255, 0, 0));
    gnv_tooltipbox.of_settitle(Balloon::NoIcon, QStringLiteral("库存合计："));
    gnv_tooltipbox.of_addtool(m_grid, {});
    connect(m_grid, &Grid::cellClicked, this, [this](int row) {
        if (row < 0)
            return;
        // The text is put together at each click, so the tip tells the stock of the goods now in
        // that line, even after the line was changed.
        gnv_tooltipbox.of_addtool(m_grid, stockTip(m_grid->rows().text(row, "spmc")));
        gnv_tooltipbox.of_relaymsg(m_grid);
    });
}

void DocumentWindow::followNames()
{
    for (const HeaderText &text : std::as_const(m_texts)) {
        if (text.list())
            holdNames(*text.list(), roleOf(text.column));
    }
    // The remembered headers are renamed as well. Otherwise isHeaderChanged would take a renaming
    // made elsewhere for an edit of this document, and doubts would count the old and the new name
    // as two. Role and whole name must both match, so a person and a party of the same name aren't
    // mixed up.
    whenRenamed(this, [this](const Renaming &renaming) {
        for (Record &header : m_headers) {
            for (const QString &column : header.columns()) {
                if (roleOf(column) == renaming.role && header.text(column) == renaming.from)
                    header.set(column, renaming.to);
            }
        }
    });
}

bool DocumentWindow::open(const QString &number)
{
    setWindowTitle(number.isEmpty() ? m_form.title : m_form.title + QStringLiteral(" - 修改"));
    fillLists();
    // The start texts go in before load, as showHeader doesn't overwrite all of them: empname
    // keeps the operator's name in a kind without a salesman.
    for (const HeaderText &text : std::as_const(m_texts))
        text.set(text.start);
    if (number.isEmpty())
        m_date->followCalendar();
    if (number.isEmpty() ? !startNew() : !load(number))
        return false;
    // Taken only after the document has been started or loaded, so that it holds the values shown.
    // isHeaderChanged and doubts call last() on the list and rely on this first entry.
    m_headers << header();
    (m_texts.isEmpty() ? m_grid : m_texts.first().box)->setFocus();
    return true;
}

void DocumentWindow::fillLists()
{
    m_lines.offerNames();
    for (const HeaderText &text : std::as_const(m_texts)) {
        const Role role = roleOf(text.column);
        // Columns that belong to no list of names are offered the operators. The kind's party
        // narrows the choices of the party box only.
        if (text.list())
            text.list()->setChoices(role == Role::None ? operatorNames()
                                                       : namesOf(role, text.box == m_party ? m_kind.party : QString()));
    }
}

void DocumentWindow::showNewHeader()
{
    for (const HeaderText &text : std::as_const(m_texts)) {
        // Texts with a start value, such as the account with 现金, keep what the operator chose
        // last, so that a series of documents needs it only once. doubts asks about such values
        // when they look left over.
        if (text.start.isEmpty())
            text.set({});
    }
    m_debtNote.clear();
    if (m_paid)
        m_paid->setAmount(0);
    // Reckons the total anew, so that the amount of the document before doesn't stay on the
    // screen.
    linesChanged();
}

void DocumentWindow::showHeader(const Record &header)
{
    f_setdate(m_date, header.text("rq"));
    for (const HeaderText &text : std::as_const(m_texts)) {
        if (text.column != "empname" || m_kind.headerHas("ywy")) // Without a salesman it names whoever saves.
            text.set(header.text(text.column));
    }
    if (m_paid) {
        // Amounts come from the stored header here and pass through shown, so a return appears
        // without its minus sign.
        m_paid->setAmount(shown(header.number("ready_money")));
        m_total->setText(shown(header.number("je_sum")).amountText());
    }
    if (m_kind.goods.notesBalance) {
        // Keeps the notes exactly as they stand in the stored remark, so that remark and
        // noteEarlierDebt can later find them there. Without a match the note is empty, and
        // withNote then changes nothing.
        m_debtNote = debtNote(EarlierDebt).match(header.text("demo")).captured();
        m_balanceNote = debtNote(BalanceNote).match(header.text("demo")).captured();
    }
}

// The amounts of a return are shown without their sign.
Decimal DocumentWindow::shown(Decimal amount) const
{
    // For a return, -12.50 is shown as 12.50; in other kinds a negative amount keeps its sign.
    return (m_kind.goods.sign == GoodsRules::Returned ? amount.abs() : amount).rounded(2);
}

// Code that changes rows or the party calls this afterwards, because the total is right only once
// the model has recomputed. Kinds without amounts have no m_total.
void DocumentWindow::linesChanged()
{
    m_model.recompute();
    if (m_total)
        m_total->setText(shown(m_model.total()).amountText());
}

void DocumentWindow::partyChanged(bool byEnter)
{
    // The finder opens only after Enter, and it may replace the text of the box. The lines and the
    // debt note must therefore read the party after this step. m_partyOpen records that the finder
    // was left without a choice.
    m_partyOpen = byEnter && !findParty();
    m_model.changeParty(m_party->text());
    linesChanged();
    if (m_kind.goods.notesBalance)
        noteEarlierDebt();
    say(m_form.partyHint);
}

void DocumentWindow::partyEntered()
{
    if (!m_partyOpen && m_party->text().isEmpty())
        partyChanged(true); // all parties to choose from
    // Reads the flag and clears it in one step, so a finder left without a choice keeps the focus
    // in the box for this one Enter.
    if (!std::exchange(m_partyOpen, false))
        goToLines();
}

// False when the finder was left without a choice.
bool DocumentWindow::findParty()
{
    // A text that is part of no known name counts as a new party and needs no finder.
    if (!isPartOfName(Role::Party, m_party->text()))
        return true; // a new one
    const auto chosen = choose("w_gysml_find", {{"khmc", '%' + m_party->text() + '%'}});
    if (chosen)
        m_party->setText(chosen->text("khmc"));
    return chosen.has_value();
}

// The balances of the client before go, and what the operator wrote stays.
void DocumentWindow::noteEarlierDebt()
{
    // The old m_debtNote is needed here to cut the former client's balance out of the remark, so
    // it may be replaced only afterwards.
    const QString own = withoutBalance(remark()).remove(m_debtNote).trimmed();
    const Decimal balance = toldDebt(m_kind, m_party->text());
    m_debtNote = balance.isZero() ? QString() : EarlierDebt + balance.rounded(2).text();
    // trimmed drops the joining blank when either the note or the operator's own text is empty.
    m_remark->setText((m_debtNote + ' ' + own).trimmed());
}

void DocumentWindow::goToLines()
{
    if (m_grid->rows().count() == 0)
        addLine();
    else
        goToLine(m_grid->rows().count() - 1);
}

// Past the name if it has one.
void DocumentWindow::goToLine(int row)
{
    m_grid->go(row, m_grid->rows().text(row, "spmc").isEmpty() ? "spmc" : m_kind.goods.quantity);
}

bool DocumentWindow::hasParty(const QString &complaint)
{
    // A kind without a party box passes here, as there is nothing to fill in.
    if (!m_party || !m_party->text().isEmpty())
        return true;
    // Stays in force until the method returns, and so for as long as the message is open.
    const ScanBarrier barrier(ScanBarrier::Person);
    warn(complaint.isEmpty() ? m_form.missingParty : complaint);
    m_party->setFocus();
    return false;
}

void DocumentWindow::addLine()
{
    if (!hasParty(m_form.missingPartyForLine))
        return;
    m_grid->acceptEdit(); // the new line may be a copy
    // Names changed by others are taken over before the model adds the line, which may be copied
    // from the one above.
    catchUpWithRenamings();
    const int row = m_model.addLine();
    linesChanged();
    m_grid->go(row, "spmc");
    if (row == 0 || m_form.hintsAtEveryLine)
        say(m_form.lineHint);
}

void DocumentWindow::deleteLine()
{
    const int row = m_grid->currentRow();
    if (row < 0)
        return;
    m_grid->rows().remove(row);
    linesChanged();
    // After the removal, row already points at the line that followed. If the last of five lines
    // went, row is 4 and the count 4, so the cursor goes to row 3.
    if (m_grid->rows().count() > 0)
        goToLine(qMin(row, m_grid->rows().count() - 1));
}

void DocumentWindow::scan()
{
    if (!hasParty())
        return;
    m_grid->acceptEdit();
    catchUpWithRenamings();
    // The window comes back after each article, so several can be entered in a row; leaving it
    // without a choice ends the loop.
    while (const auto goods = choose("w_sptm_query", {{"khmc", m_party->text()}})) {
        const int row = m_model.addGoods(*goods, m_party->text());
        linesChanged();
        m_grid->setCurrentIndex(m_grid->rows().index(row, 0));
    }
    goToLines();
}

void DocumentWindow::pick(int row, const QString &column)
{
    for (const DocumentPicker &picker : m_form.pickers) {
        if (row < 0 || picker.column != column)
            continue;
        const Record line = m_grid->rows().record(row);
        // The window is given the goods and the present value of the cell to start from. If it is
        // left without a choice, the cell stays as it is.
        if (const auto chosen = choose(picker.window, {{"spmc", line.value("spmc")}, {column, line.value(column)}})) {
            m_model.choose(row, column, chosen->value(picker.answer));
            linesChanged();
        }
    }
}

QString DocumentWindow::stockTip(const QString &spmc) const
{
    const auto goods = goodsNamed(spmc);
    const Decimal stock = stockOnHand(spmc);
    // Goods that aren't in the catalogue, or have no minimum, count with a least stock of 0.
    const Decimal least = goods ? goods->number("kcslmin").orZero() : Decimal(0);
    // Reaching the minimum is enough for the warning: with a least stock of 5, a stock of 5 is
    // told as 库存不足, and 5.01 isn't.
    const QString tip =
        stock.rounded(2).text() + "\r\n" + (stock <= least ? QStringLiteral("库存不足") : QString()) + "\r\n";
    // The purchase price is a cost, so an operator from whom costs are hidden doesn't get it in
    // the balloon either.
    if (!m_form.tipTellsPrice || costsHidden())
        return tip;
    const Decimal price = goods ? goods->number("spjj").orZero() : Decimal(0);
    return tip + QStringLiteral("最新进货价格：\r\n") + price.rounded(2).text();
}

void DocumentWindow::say(const QString &hint)
{
    // The hint texts may break their lines with a carriage return, which becomes a newline for the
    // label.
    m_hint->setText(QString(hint).replace('\r', '\n'));
}

// Only the window knows where the figures of its notes end, since somebody may have typed digits behind them.
QString DocumentWindow::remark() const
{
    // The inner call removes the balance note. The outer one replaces the debt note by itself,
    // which changes nothing but the seam: digits typed right behind its figure are set off by a
    // blank.
    return withNote(withNote(m_remark->text(), m_balanceNote, {}), m_debtNote, m_debtNote);
}

Record DocumentWindow::header() const
{
    Record values = {{"bh", number()}, {"rq", m_form.dated ? m_date->moment() : QDateTime::currentDateTime()}};
    for (const HeaderText &text : m_texts)
        values.set(text.column, text.get());
    // Replaces the raw text of the box, which the loop above has already put in.
    if (m_remark)
        values.set("demo", remark());
    if (m_paid)
        values.set("ready_money", m_paid->amount().rounded(2)); // as the box shows it
    return values;
}

bool DocumentWindow::isHeaderChanged() const
{
    if (!isAmending())
        return false; // a header alone is no document yet
    Record now = header();
    const Record &stored = m_headers.last();
    // Within the same day the stored moment is taken over, so 09:00 against 15:30 is no
    // difference, while another date is one.
    if (now.value("rq").toDate() == stored.value("rq").toDate())
        now.set("rq", stored.value("rq")); // The time of day is no change.
    return !differences(now, stored).columns().isEmpty();
}

GivenNames DocumentWindow::givenNames() const
{
    // Only an amended document has stored rows that the new ones replace; for a new document
    // nothing is passed.
    const std::optional replaced = isAmending() ? std::optional(storedRows(m_kind.lines, number())) : std::nullopt;
    return namesInDocument(m_kind, header(), m_model.linesToSave(!isAmending()), replaced);
}

// What was chosen for one document stays for the next one, which may be meant for another account, salesman or day.
QStringList DocumentWindow::doubts() const
{
    QStringList result = told(m_model.untouchedCopies(), m_grid->rows());
    const Record now = header(), &before = m_headers.last();
    for (const QString field : {"itemmc", "ywy"}) {
        if (!now.has(field) || isNoName(now.text(field)))
            continue;
        const auto isSame = [&](const Record &header) { return header.text(field) == now.text(field); };
        // Rare means in fewer than half of the remembered headers: 2 of 5 is rare (4 < 5), 3 of 5
        // isn't. Together with isSame(before) it catches a value used for the last document but
        // not for most: after A, A and B, a further B is asked about.
        const bool isRare = 2 * std::ranges::count_if(m_headers, isSame) < m_headers.size();
        // Only a salesman can be unknown. One who isn't among the operators is still accepted if
        // the amended document already named him.
        const bool isKnown =
            field != "ywy" || (isAmending() && isSame(before)) || operatorNames().contains(now.text(field));
        if (!isKnown || (isRare && isSame(before)))
            result << column(field).caption + QStringLiteral("：") + now.text(field);
    }
    const QDate day = now.value("rq").toDate();
    // The first header is the one from opening, so more than one means that something was saved in
    // this window. A day kept from that save is asked about unless it is today.
    if (m_headers.size() > 1 && day == before.value("rq").toDate() && day != QDate::currentDate())
        result << QStringLiteral("日期：") + day.toString(Qt::ISODate);
    return result;
}

bool DocumentWindow::isComplete()
{
    if (m_grid->rows().count() == 0) {
        warn(m_form.missingLines, QStringLiteral("提示"));
        return false;
    }
    // The amounts must be up to date before the base class makes its checks.
    linesChanged();
    return EntryWindow::isComplete();
}

void DocumentWindow::write(Saving saving)
{
    Record document = header();
    if (m_paid) // A total that is too large for words is refused by the poster.
        document.set("money_char", amountInWords(m_model.total()).value_or(QString()));
    const QString party = m_party ? m_party->text() : QString();
    // The change in debt is kept in a member because saved chooses its notice by it.
    m_debtChange = saveDocument(m_kind, document, m_model.linesToSave(!saving.amends(), party), saving);
    // Comes after the save, so that a document whose saving throws teaches the catalogue nothing.
    if (m_kind.goods.learnsNames)
        m_model.teachCatalogue();
}

void DocumentWindow::saved()
{
    // The stored header becomes the one that later changes are compared with, and it adds to the
    // counts in doubts.
    m_headers << header();
    const QString notice = m_debtChange > 0 ? m_form.debtGrew : m_debtChange < 0 ? m_form.debtShrank : m_form.notice;
    if (!notice.isEmpty())
        warn(notice, m_form.noticeTitle);
}

// With the next document, if there is to be one.
bool DocumentWindow::goesOn()
{
    // The order spares the question when the form doesn't continue or a stored document was
    // amended.
    if (!m_form.continues || isAmending() || !ask(QStringLiteral("是否继续录入新单据?")))
        return false;
    try {
        if (!startNew())
            return false;
        fillLists();                       // with the names just learnt
    } catch (const DatabaseError &error) { // the stored one must not stay on the screen as if it were the next
        warn(error.text(), QStringLiteral("错误信息"));
        return false;
    }
    m_party->setFocus();
    say(m_form.partyHint);
    return true;
}
