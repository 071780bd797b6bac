/*
 * Shows one record as a group of captioned boxes and keeps boxes and record in step. Typing goes
 * through take into row 0 of m_rows, and the change signals of m_rows lead back through show, so a
 * value set by other code reaches its box the same way. FormWindow puts such a form above a hint
 * and the buttons for saving and closing, and relies on the rows' own record of changes to decide
 * whether closing must ask.
 */
#include "frames/lists/form.h"

#include "frames/lists/heldnames.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/datebox.h"
#include "runtime/controls/questions.h"
#include "runtime/data/wrongname.h"

#include <QApplication>
#include <QPointer>

namespace {

// An amount that can be left empty; the save then asks for it.
class OptionalAmountBox : public AmountBox
{
protected:
    // Blank text is accepted before the base class can judge it as an amount.
    bool takesText() override { return text().trimmed().isEmpty() || AmountBox::takesText(); }
};

} // namespace

Form::Form(const FormFrame &frame, QWidget *parent) : QGroupBox(frame.title, parent), m_rows(frame.columns)
{
    // The longest line sets the width for all boxes. A line of four names has three spaces, so
    // abreast is 4 and each box gets at least 48 / 4 = 12 average characters. With one or two
    // names a line it is 24.
    int abreast = 2; // The more boxes share a line, the narrower each may be.
    for (const QString &line : frame.lines)
        abreast = qMax(abreast, int(line.count(' ')) + 1);
    auto *layout = new QGridLayout(this);
    for (int line = 0; line < frame.lines.size(); ++line) {
        int place = 0;
        // Each name takes two grid columns, the caption's and the box's: the first name uses 0 and
        // 1, the second 2 and 3. Only the box's column stretches. Names must be separated by
        // exactly one space, because split would return an empty name between two.
        for (const QString &name : frame.lines[line].split(' ')) {
            const Column &column = m_rows.columns()[m_rows.column(name)];
            QWidget *box = makeBox(column, frame);
            box->setObjectName(name);
            box->setMinimumWidth(fontMetrics().averageCharWidth() * 48 / abreast);
            m_boxes.insert(name, box);
            layout->addWidget(caption(column.caption, box), line, place++, Qt::AlignRight | Qt::AlignVCenter);
            layout->addWidget(box, line, place);
            layout->setColumnStretch(place++, 1);
        }
    }
    for (const QString &name : frame.choices.keys() + frame.fixed + frame.enterStays)
        m_rows.column(name); // checks the name
    layout->setHorizontalSpacing(10);
    layout->setVerticalSpacing(10);
    // These connections come after the boxes exist, because show looks them up in m_boxes. A
    // column without a box is skipped there.
    connect(&m_rows, &Rows::dataChanged, this,
            [this](const QModelIndex &cell) { show(m_rows.columns()[cell.column()]); });
    connect(&m_rows, &Rows::modelReset, this, &Form::showAll);
    connect(&m_rows, &Rows::rowsInserted, this, &Form::showAll);
    followRenames(m_rows, frame.table, this);
    showAll();
}

QWidget *Form::makeBox(const Column &column, const FormFrame &frame)
{
    const auto onEnter = [this, name = column.name, stays = frame.enterStays.contains(column.name)] {
        // A handler of enterPressed may delete the box or move the focus. The QPointer notices the
        // first, and the focus check keeps the form from moving on a second time after the other.
        const QPointer<QWidget> box = m_boxes[name];
        emit enterPressed(name);
        if (box && box->hasFocus() && !stays)
            focusNextChild();
    };
    if (column.kind == Kind::Moment) {
        auto *box = new DateBox;
        connect(box, &DateBox::dateChanged, this,
                [this, column, box] { m_rows.set(0, column.name, box->of_getvalue()); });
        return box;
    }
    // The choices decide before the kind does, so a number column with choices also gets a
    // ChoiceBox. A column listed in fixed accepts no text of its own.
    if (frame.choices.contains(column.name)) {
        auto *box = new ChoiceBox(nullptr, !frame.fixed.contains(column.name));
        box->setChoices(frame.choices[column.name]);
        holdNames(*box, roleOf(column.name));
        connect(box, &ChoiceBox::edited, this, [this, column, box] { take(column, box->text()); });
        connect(box, &ChoiceBox::enterPressed, this, onEnter);
        return box;
    }
    // Both branches need the common type EditBox, hence the cast. The read-only settings and the
    // connections below then serve either box.
    auto *box = column.kind == Kind::Number ? static_cast<EditBox *>(new OptionalAmountBox) : new WordsBox;
    if (column.readOnly) {
        box->setReadOnly(true);
        box->setFocusPolicy(Qt::NoFocus);
        box->setStyleSheet("background: transparent; border-color: transparent;");
    }
    connect(box, &EditBox::edited, this, [this, column, box] { take(column, box->text()); });
    connect(box, &EditBox::enterPressed, this, onEnter);
    return box;
}

void Form::take(const Column &column, const QString &text)
{
    // The value is stored before the signal goes out, so whoever handles edited already reads the
    // new one from the rows.
    m_rows.set(0, column.name, Rows::typed(column, text));
    emit edited(column.name);
}

void Form::show(const Column &column)
{
    QWidget *box = m_boxes.value(column.name);
    if (!box)
        return;
    const QVariant value = m_rows.cell(0, column.name);
    // AmountBox must be tried before EditBox, its base class, or amounts would be shown as plain
    // text.
    if (auto *amount = qobject_cast<AmountBox *>(box)) {
        amount->setAmount(value.value<Decimal>());
        // A missing amount leaves the box empty, so that it can be told from a real 0.
        if (value.value<Decimal>().isNull())
            amount->clear();
    } else if (auto *edit = qobject_cast<EditBox *>(box)) {
        edit->setText(Rows::plain(column, value));
    } else if (auto *choice = qobject_cast<ChoiceBox *>(box)) {
        const QString text = value.toString();
        if (!choice->isEditable() && !text.isEmpty() && choice->findText(text) < 0)
            choice->addItem(text); // stored when it still was a choice
        choice->setText(text);
    } else if (auto *date = qobject_cast<DateBox *>(box)) {
        // Without the blocker, showing a date would emit dateChanged, and its handler would write
        // back to the rows.
        const QSignalBlocker quiet(date);
        f_setdate(date, value.toString());
    }
}

void Form::showAll()
{
    for (const Column &column : m_rows.columns())
        show(column);
    // Edits go to row 0, so without a row the whole form is disabled.
    setEnabled(m_rows.count() > 0);
}

QWidget *Form::boxOf(const QString &column) const
{
    if (!m_boxes.contains(column))
        throw WrongName("box", column);
    return m_boxes[column];
}

void Form::setChoices(const QString &column, const QStringList &choices)
{
    // The cast is unchecked. The column must have been given choices in the frame, or its box is
    // no ChoiceBox.
    static_cast<ChoiceBox *>(boxOf(column))->setChoices(choices);
}

void Form::followCalendar(const QString &column)
{
    static_cast<DateBox *>(m_boxes[column])->followCalendar();
}

void Form::catchUp()
{
    for (DateBox *box : findChildren<DateBox *>())
        box->catchUp();
}

void Form::go(const QString &column)
{
    QWidget *box = boxOf(column);
    box->setFocus(Qt::TabFocusReason);
    if (auto *choice = qobject_cast<ChoiceBox *>(box); choice && choice->isEditable())
        choice->lineEdit()->selectAll(); // Tab selects only the text of a box that it moves to.
}

void FormWindow::build(const FormFrame &frame, const QString &hint)
{
    setWindowTitle(frame.title);
    m_closeTitle = frame.closeTitle;
    m_form = new Form(frame);
    m_form->setObjectName("dw_1");
    auto *line = new HintLine(hint);
    line->setObjectName("st_1");
    auto *store = button("cb_1", QStringLiteral("保存(&S)"));
    store->setDefault(true);
    auto *leave = button("cb_2", QStringLiteral("关闭(&C)"));

    auto *layout = new QGridLayout(this);
    layout->addWidget(m_form, 0, 0, 1, 3);
    layout->addWidget(line, 1, 0);
    layout->addWidget(store, 1, 1);
    layout->addWidget(leave, 1, 2);
    layout->setColumnStretch(0, 1);
    connect(store, &QPushButton::clicked, this, [this] {
        // Text still being typed must reach the rows before they are saved. If it isn't accepted,
        // the save doesn't start.
        if (!takeTypingIn(this))
            return;
        m_form->catchUp();
        save();
    });
    connect(leave, &QPushButton::clicked, this, &Window::close);
}

bool FormWindow::mayClose()
{
    const auto store = [this] {
        m_form->catchUp();
        save();
        // What save achieved is read from the rows: changes that remain mean that nothing was
        // stored, and the answer is false.
        return !m_form->rows().hasChanges();
    };
    return !m_form->rows().hasChanges() ||
           saveOrDiscard(QStringLiteral("正在编辑的单据尚未保存，是否保存?"), m_closeTitle, store);
}
