/*
 * Builds a form from an EditorFrame, fills it from the stored row and the opener's arguments, and
 * saves it. The constructor makes the boxes and run() shows them; save() puts the questions to the
 * operator, and store() then does the writing under trySave. m_boxes links columns to widgets and
 * serves reading, filling and the way of the Enter key alike. Derived editors change single steps
 * through the virtual methods.
 */
#include "temp/recordeditor.h"

#include "books/names.h"
#include "books/renaming.h"
#include "books/session.h"
#include "books/tables.h"
#include "frames/lists/heldnames.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/saving.h"
#include "runtime/controls/unsaved.h"
#include "runtime/controls/window.h"
#include "runtime/data/wrongname.h"

#include <QApplication>
#include <QGroupBox>
#include <QKeyEvent>

// Told when the row is missing at the opening, and also when it has vanished before the save.
static const QString Gone = QStringLiteral("这条资料已被删除，请重新打开窗口。");

RecordEditor::RecordEditor(const EditorFrame &frame, const Record &arguments)
    : QDialog(QApplication::activeWindow()), m_frame(frame), m_table(listOf(frame.role).table),
      m_key(listOf(frame.role).column), m_save(button("cb_1", QStringLiteral("保存(&S)"))), m_hint(new HintLine),
      m_sides(new QHBoxLayout)
{
    if (arguments.has("alongside"))
        m_alongside = arguments.value("alongside").value<std::function<void()>>();
    if (arguments.has("id")) {
        // For a new record m_before stays empty, which is what isNew() goes by, so this has to
        // come before the first call of isNew().
        const auto stored = database().row("select * from " + m_table + " where id=?", {arguments.value("id")});
        if (!stored)
            throw DatabaseError(Gone);
        m_before = *stored;
    }
    setObjectName(frame.name);
    setWindowTitle(isNew() ? frame.newTitle : frame.changeTitle);

    auto *groups = new QVBoxLayout;
    for (const EditorGroup &group : frame.groups)
        groups->addWidget(makeGroup(group));
    m_sides->addLayout(groups, 3);
    m_hint->setObjectName(frame.hintLine);
    m_hint->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    m_hint->setMinimumHeight(fontMetrics().lineSpacing() * 3);
    m_save->setDefault(true);
    QPushButton *leave = button("cb_2", QStringLiteral("关闭(&C)"));
    auto *bottom = new QHBoxLayout;
    bottom->addWidget(m_hint, 1);
    bottom->addSpacing(12);
    bottom->addWidget(m_save);
    bottom->addWidget(leave);
    auto *layout = new QVBoxLayout(this);
    layout->addLayout(m_sides);
    layout->addLayout(bottom);

    // The first field of the first group has to be a "ddlb" box for the name, as the cast isn't
    // checked.
    m_name = static_cast<ChoiceBox *>(m_boxes.first().second);
    m_name->setChoices(namesOf(frame.role));
    m_name->setText({});
    fill(m_before);
    // The arguments come after the stored row, so that the opener's changes replace what is
    // stored.
    fill(arguments);
    m_pending = arguments.columns();
    // Arguments without a box, such as "id" and "alongside", drop out here.
    m_pending.removeIf([this](const QString &column) { return !typed().has(column); });
    // If the record is renamed elsewhere while the form is open, the old name has to follow.
    // Otherwise save() would compare with a name that is no longer in use.
    whenRenamed(this, [this](const Renaming &renaming) {
        if (!isNew() && renaming.role == m_frame.role && renaming.from == m_before.text(m_key))
            m_before.set(m_key, renaming.to);
    });

    connect(m_save, &QPushButton::clicked, this, &RecordEditor::save);
    connect(leave, &QPushButton::clicked, this, &QDialog::reject);
    connect(m_name, &QComboBox::activated, this, [this] {
        if (const auto record = stored(m_name->text()))
            nameChosen(*record);
    });
    connect(m_name, &ChoiceBox::edited, this, [this](bool byEnter) {
        m_lookedUp = byEnter && isPartOfName(m_frame.role, m_name->text()); // after a new name Enter goes on
        if (m_lookedUp)
            lookUp();
    });
}

QWidget *RecordEditor::makeGroup(const EditorGroup &group)
{
    auto *frame = new QGroupBox(group.title);
    frame->setObjectName(group.name);
    auto *layout = new QGridLayout(frame);
    layout->setHorizontalSpacing(8);
    layout->setColumnStretch(1, 1);
    layout->setColumnStretch(3, 1);
    // Each row holds two pairs of label and box, and side tells which is next. A wide field, then
    // two narrow ones, take row 0, row 1 left and row 1 right. A wide field that meets a
    // half-filled row starts a new one.
    int row = 0, side = 0;
    for (const EditorField &field : group.fields) {
        if (field.wide && side)
            ++row, side = 0;
        QWidget *box = makeBox(field);
        QLabel *label = caption(field.caption.isEmpty() ? column(field.column).caption : field.caption, box);
        label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        layout->addWidget(label, row, side * 2);
        layout->addWidget(box, row, side * 2 + 1, 1, field.wide ? 3 : 1);
        side = field.wide ? 0 : 1 - side;
        row += side == 0;
    }
    return frame;
}

QWidget *RecordEditor::makeBox(const EditorField &field)
{
    const Role role = table(m_table).roleOf(field.column);
    QWidget *made;
    // Every branch below has to call this, because it also sets made. It is generic since the
    // signals are taken from the box's own class.
    const auto listen = [&](auto *box) {
        using Box = std::remove_pointer_t<decltype(box)>;
        connect(box, &Box::enterPressed, this, [this, box] { goOn(box); });
        if (!field.hint.isEmpty())
            connect(box, &Box::entered, this, [this, hint = field.hint] { setHint(hint); });
        made = box;
    };
    if (field.box.startsWith("ddlb")) {
        auto *box = new ChoiceBox(nullptr, field.choices.isEmpty());
        box->addItems(field.choices.split(' ', Qt::SkipEmptyParts));
        holdNames(*box, role);
        listen(box);
    } else if (column(field.column).kind == Kind::Number) {
        auto *box = new AmountBox;
        box->setExact(true);
        listen(static_cast<EditBox *>(box));
    } else {
        auto *box = new WordsBox;
        tidyNames(*box, role);
        listen(box);
    }
    made->setObjectName(field.box);
    // The order of this list is the order in which Enter goes through the boxes.
    m_boxes.append({field.column, made});
    return made;
}

ChoiceBox *RecordEditor::choiceBox(const QString &name) const
{
    return findChild<ChoiceBox *>(name);
}

// A hidden box stays in m_boxes: Enter passes it by, but typed() still reads it and a save stores
// its value. The label is found as the one whose buddy is the box. An unknown name throws.
void RecordEditor::hide(const QString &box, const QString &caption)
{
    auto *hidden = findChild<QWidget *>(box);
    if (!hidden)
        throw WrongName("box", box);
    hidden->hide();
    for (QLabel *label : findChildren<QLabel *>()) {
        if (label->buddy() != hidden)
            continue;
        label->setObjectName(caption);
        label->hide();
    }
}

void RecordEditor::setHint(const QString &hint)
{
    m_hint->setText(QString(hint).replace('\r', '\n'));
}

void RecordEditor::addBeside(QWidget *widget)
{
    m_sides->addWidget(widget, 2);
}

Record RecordEditor::typed() const
{
    Record result;
    // makeBox makes three kinds of box, and the last branch takes whatever isn't one of the first
    // two for an EditBox. An AmountBox is an EditBox as well, so it has to be tested first. A new
    // kind needs its branch here and in fill().
    for (const auto &[column, widget] : m_boxes) {
        if (auto *box = qobject_cast<AmountBox *>(widget)) {
            box->settle();
            result.set(column, box->amount());
        } else if (auto *choice = qobject_cast<ChoiceBox *>(widget)) {
            result.set(column, choice->text());
        } else {
            result.set(column, static_cast<EditBox *>(widget)->text());
        }
    }
    return result;
}

void RecordEditor::fill(const Record &record)
{
    for (const auto &[column, widget] : m_boxes) {
        // Boxes without a column in the record keep what they hold, so several records can be laid
        // over one another.
        if (!record.has(column))
            continue;
        const QString text = record.text(column);
        if (auto *box = qobject_cast<AmountBox *>(widget)) {
            box->setAmount(record.number(column));
        } else if (auto *choice = qobject_cast<ChoiceBox *>(widget)) {
            if (!choice->isEditable() && choice->findText(text) < 0)
                choice->addItem(text); // what is stored is never lost
            choice->setText(text);
        } else {
            static_cast<EditBox *>(widget)->setText(text);
        }
    }
}

std::optional<Record> RecordEditor::stored(const QString &name) const
{
    // If several rows have the name, the one with the lowest id counts.
    return database().row("select * from " + m_table + " where cac_name=? and " + m_key + "=? order by id limit 1",
                          {gs_cac_name, name});
}

void RecordEditor::nameFound(const Record &stored)
{
    fill(stored);
    m_name->lineEdit()->selectAll(); // Another name that is typed now replaces the one that was chosen.
}

void RecordEditor::lookUp()
{
    // "abc" is looked up as "%abc%". When nothing is chosen, the boxes stay as they are.
    if (const auto found = choose(m_frame.finder, {{m_key, '%' + m_name->text() + '%'}}))
        nameFound(*found);
}

void RecordEditor::goOn(QWidget *from)
{
    // The Enter that opened the finder also ends up here. It must not leave the name, and the
    // exchange clears the mark so that the next Enter goes on.
    if (from == m_name && std::exchange(m_lookedUp, false))
        return;
    bool passed = false;
    // The test comes before passed is set, so the box that is left can't be chosen again. After
    // the last visible box the save button gets the focus.
    for (const auto &[column, box] : m_boxes) {
        if (passed && !box->isHidden())
            return box->setFocus(Qt::TabFocusReason);
        passed = passed || box == from;
    }
    m_save->setFocus(Qt::TabFocusReason);
}

bool RecordEditor::isTaken(const QString &name) const
{
    // The record's own stored name doesn't count as taken.
    return (isNew() || name != m_before.text(m_key)) && isName(m_frame.role, name);
}

bool RecordEditor::isUntouched() const
{
    // What the opener has changed counts as well, though run() marks the filled boxes as stored.
    return m_pending.isEmpty() && !holdsUnsavedWork(this);
}

void RecordEditor::save()
{
    if (!takeTypingIn(this))
        return;
    const QString name = typed().text(m_key), old = isNew() ? QString() : m_before.text(m_key);
    const bool merges = isTaken(name);
    // A new record may not take an existing name. A changed one may, and is then merged with the
    // record of that name.
    if (name.trimmed().isEmpty() || (isNew() && merges)) {
        tell(merges ? m_frame.taken : m_frame.missing);
        return m_name->setFocus();
    }
    Answer everywhere = Answer::No;
    if (!isNew()) {
        // Nothing is asked when the name is unchanged and carried() is empty; everywhere then
        // stays at No, and only the record is stored.
        const bool concernsDocuments = name != old || !carried(completed(typed())).isEmpty();
        const QString question = merges ? mergeQuestion(old, name) : name != old ? m_frame.renamed : m_frame.changed;
        if (concernsDocuments)
            everywhere = askWhich(question);
        // After a plain renaming, No stores the record and leaves the documents alone. For a merge
        // No stops the save, as two records would otherwise share one name.
        if (everywhere == Answer::Cancel || (merges && everywhere == Answer::No))
            return;
    }
    if (trySave([&] { store(everywhere == Answer::Yes, merges); }))
        accept();
}

void RecordEditor::store(bool everywhere, bool mayMerge)
{
    if (m_alongside)
        m_alongside();
    const Record record = completed(typed());
    // Asked again, since save() looked before the operator answered.
    const bool merged = isTaken(record.text(m_key));
    if (merged && !mayMerge) // another program took the name while the question was open
        throw DatabaseError(m_frame.taken);
    if (everywhere)
        renameEverywhere({m_frame.role, m_before.text(m_key), record.text(m_key), carried(record)});
    if (isNew()) {
        Record fresh = record;
        fresh.set("cac_name", gs_cac_name);
        database().insert(m_table, fresh);
    } else if (!merged) {
        // The other columns stay as they are, because another computer may have changed them meanwhile.
        Record changed = differences(record, m_before);
        // The opener's columns and the name are written even if they equal m_before, so the list
        // of columns is never empty.
        for (const QString &column : m_pending + QStringList(m_key))
            changed.set(column, record.value(column));
        // Changes of khmc and tel give "set khmc=?,tel=? where id=?", with the id as the last
        // value. Any count but 1 means that the row is gone, and the exception makes the save
        // fail.
        if (database().run("update " + m_table + " set " + changed.columns().join("=?,") + "=? where id=?",
                           changed.values() + QVariantList{m_before.value("id")}) != 1)
            throw DatabaseError(Gone);
    }
    storeMore(record);
}

void RecordEditor::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Escape || !holdsUnsavedWork(this))
        QDialog::keyPressEvent(event);
}

std::optional<Record> RecordEditor::run()
{
    setHint(m_frame.groups.first().fields.first().hint);
    m_name->setFocus();
    // This comes after the constructors of derived editors, so what they have filled in doesn't
    // count as unsaved work.
    markStored(this);
    placeOnScreen(this);
    // The row is read back by its name, which serves a new record as well as one that was merged
    // into another.
    return exec() == Accepted ? stored(m_name->text()) : std::nullopt;
}
