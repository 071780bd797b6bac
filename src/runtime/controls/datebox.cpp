/*
 * Edits a date or a time, handling the typing itself and leaving Qt's editor to show the value,
 * step it and open the calendar. Keys, pasted text and input method text go into a TypedDate in
 * m_typing, which showTyping() writes to the line edit and which finishTyping() turns into a
 * stored value or discards for the earlier one. place() is the way to store a value, since it
 * restores the range as well, and check() then emits datetimechanged() if there is something to
 * report. Inside the box, moments are UTC with the local clock's figures, and onTheDial() and
 * local() convert them. The nvo_comctl_datetime methods reach a box through m_box, and f_getdate()
 * and f_setdate() exchange its value as text.
 */
#include "runtime/controls/datebox.h"

#include "runtime/controls/oneline.h"
#include "runtime/controls/unsaved.h"

#include <QCalendarWidget>
#include <QCheckBox>
#include <QClipboard>
#include <QGuiApplication>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QRegularExpression>
#include <QScreen>
#include <QStyleOption>
#include <utility>

namespace {

// Qt's editor works in UTC here, so that no change of the clocks can shift or invalidate what it shows.
QDateTime onTheDial(const QDateTime &moment)
{
    // The milliseconds are dropped, so 10:15:30.250 becomes 10:15:30.000 and can equal what the
    // editor holds. An invalid moment stays invalid, which callers use for "no value" and "no
    // limit".
    return QDateTime(moment.date(), moment.time().addMSecs(-moment.time().msec()), Qt::UTC);
}

QDateTime local(const QDateTime &dial)
{
    // The figures are kept, not converted: 08:30 on the dial becomes 08:30 local time.
    return dial.isValid() ? QDateTime(dial.date(), dial.time()) : QDateTime();
}

QDateTime orEarliest(const QDateTime &minimum)
{
    return minimum.isValid() ? minimum : QDate(1752, 9, 14).startOfDay(Qt::UTC);
}

QDateTime orLatest(const QDateTime &maximum)
{
    // The end of the day, not its start, keeps every time on the last day within the range.
    return maximum.isValid() ? maximum : QDate(9999, 12, 31).endOfDay(Qt::UTC);
}

QString formatOf(DateBox::Styles styles)
{
    // Time wins if LongDate is set as well.
    if (styles.testFlag(DateBox::Time))
        return QStringLiteral("HH:mm:ss");
    return styles.testFlag(DateBox::LongDate) ? QStringLiteral("yyyy年M月d日") : QStringLiteral("yyyy-MM-dd");
}

bool isCharacter(const QKeyEvent *event)
{
    // Backspace, Tab and the like carry text that is not printable, and a key with Ctrl, Alt or
    // Meta is a shortcut. Both must reach Qt instead of the typing.
    return !event->text().isEmpty() && event->text().front().isPrint() &&
           !event->modifiers().testAnyFlags(Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
}

// Names the palette colours that one calendar colour stands for. Two entries share the role Text
// and differ only in their groups, so setting one leaves the other alone.
struct PaletteEntry {
    QPalette::ColorRole role;
    QList<QPalette::ColorGroup> groups = {QPalette::Active, QPalette::Inactive};
};

// The entries are in the order of CalendarColor.
const QList<PaletteEntry> CalendarPalette = {{QPalette::AlternateBase}, {QPalette::Text},
                                             {QPalette::Highlight},     {QPalette::HighlightedText},
                                             {QPalette::Base},          {QPalette::Text, {QPalette::Disabled}}};

// Checks the index as well as the box, so a caller that gets a calendar may index CalendarPalette.
// Qt returns no calendar when the popup is off, and otherwise builds one on the first call.
QCalendarWidget *calendarWithColor(const DateBox *box, int index)
{
    return box && index >= 0 && index < CalendarPalette.size() ? box->calendarWidget() : nullptr;
}

} // namespace

DateBox::DateBox(QWidget *parent, Styles styles) : QDateTimeEdit(parent), m_styles(styles)
{
    setTimeSpec(Qt::UTC);
    setLocale(QLocale(QLocale::Chinese, QLocale::China)); // The calendar takes its names from here.
    setCalendarPopup(!styles.testFlag(Arrows));
    setDisplayFormat(formatOf(styles));
    setFocusPolicy(Qt::StrongFocus);
    lineEdit()->installEventFilter(this);
    connect(lineEdit(), &QLineEdit::textEdited, this, [this](const QString &text) {
        typing().replaceAll(oneLine(text)); // The mouse or a menu has pasted something.
        showTyping();
    });
    // This comes after setDisplayFormat(), because place() chooses the range by the sections on
    // display.
    place(onTheDial(QDateTime::currentDateTime()));
    if (styles.testFlag(CheckBox))
        addCheckBox();
    // The initial value counts as reported, so a check() before any change emits nothing unless
    // the box is empty.
    m_reported = m_checked = of_getvalue();
}

void DateBox::addCheckBox()
{
    m_checkBox = new QCheckBox;
    m_checkBox->setChecked(true);
    // The focus stays in the date, and the space key ticks the box through keyPressEvent().
    m_checkBox->setFocusPolicy(Qt::NoFocus);
    m_checkBox->setCursor(Qt::ArrowCursor);
    auto *inside = new QHBoxLayout(lineEdit());
    inside->setContentsMargins({});
    inside->addWidget(m_checkBox, 0, Qt::AlignLeft);
    const int width = m_checkBox->sizeHint().width();
    // The check box lies on top of the line edit, so the text has to begin to the right of it.
    lineEdit()->setTextMargins(width, 0, 0, 0);
    setMinimumWidth(sizeHint().width() + width + 12);

    connect(m_checkBox, &QCheckBox::toggled, this,
            [this](bool checked) { lineEdit()->setStyleSheet(checked ? "" : "QLineEdit { color: #9aa4ad; }"); });
    // Unlike toggled, clicked isn't emitted by setChecked(), so ticks set by the program are not
    // reported from here.
    connect(m_checkBox, &QCheckBox::clicked, this, &DateBox::check);
    // Whoever changes the date of an empty box means it to have one.
    connect(this, &DateBox::dateTimeChanged, this, [this] { m_checkBox->setChecked(true); });
}

QDateTime DateBox::of_getvalue() const
{
    return m_checkBox && !m_checkBox->isChecked() ? QDateTime() : local(dateTime());
}

// Returns false and changes nothing for a value outside the range, which is not clamped here, and
// for an invalid one if there is no check box to show that the box is empty.
bool DateBox::of_setvalue(const QDateTime &value)
{
    const QDateTime wanted = onTheDial(value);
    if (value.isValid() ? !isInRange(wanted) : !m_checkBox)
        return false;
    if (value.isValid() && wanted != dateTime()) { // A form echoes every change, and that must not disturb the typing.
        // The typing goes first, because place() emits signals, and showTyping() may be waiting
        // further up the stack to see whether m_typing is still there.
        m_typing.reset();
        place(wanted);
    }
    if (m_checkBox)
        m_checkBox->setChecked(value.isValid());
    return true;
}

bool DateBox::isInRange(const QDateTime &value) const
{
    return value.isValid() && value >= orEarliest(m_minimum) && value <= orLatest(m_maximum);
}

// While datetimechanged() is being handled, `reported` is still the previous value and `checked`
// the new one. They are equal again once the handlers have returned.
void DateBox::of_getlastvalue(QDateTime &reported, QDateTime &checked) const
{
    reported = m_reported;
    checked = m_checked;
}

nvo_comctl_datetime DateBox::of_getnvo()
{
    nvo_comctl_datetime picker;
    picker.of_sethandle(this);
    return picker;
}

// Shows the value within the box's range. Qt forgets the range whenever the format changes, and narrows it to one
// day when no date is shown, so it is set anew each time.
void DateBox::place(const QDateTime &value)
{
    QDateTime least = orEarliest(m_minimum), most = orLatest(m_maximum);
    const QDateTime wanted = qBound(least, value, most);
    // For a time without a date, the range is cut to the wanted day. With a minimum of 3 March
    // 10:00 and a value on that day, it runs from 10:00 to the end of 3 March; on 4 March it would
    // start at midnight.
    if (!displayedSections().testAnyFlags(DateSections_Mask)) {
        least = qMax(least, wanted.date().startOfDay(Qt::UTC));
        most = qMin(most, wanted.date().endOfDay(Qt::UTC));
    }
    const auto confine = [&] {
        if (minimumDateTime() != least || maximumDateTime() != most)
            setDateTimeRange(least, most);
    };
    // The first call keeps Qt from clamping the value to an outdated range, and the second
    // restores what setDateTime() may have narrowed.
    confine();
    setDateTime(wanted);
    confine();
}

// An empty format brings back the one of the styles. Returns false if Qt has not taken the format
// over.
bool DateBox::setFormat(const QString &format)
{
    const QString wanted = format.isEmpty() ? formatOf(m_styles) : format;
    const QDateTime value = dateTime();
    // Without this, a passing change of the value would be announced and would tick the check box.
    const QSignalBlocker quiet(this);
    setDisplayFormat(wanted);
    place(value);
    return displayFormat() == wanted;
}

// Reports the value unless it is valid and was the last one reported. An empty value is emitted at
// each check.
void DateBox::check()
{
    m_checked = of_getvalue();
    if (m_checked.isValid() && m_checked == m_reported)
        return;
    // A handler may delete the box, and then m_reported must not be touched.
    const QPointer<DateBox> alive = this;
    emit datetimechanged();
    if (alive)
        m_reported = m_checked;
}

void DateBox::followCalendar()
{
    // Pretending that the shown day was today lets the first catchUp() move the box to the real
    // today.
    m_today = date();
    m_following.start(1000, this);
    catchUp();
}

void DateBox::catchUp()
{
    // A text that differs from the stored date's is unfinished typing, which a new date would wipe
    // out.
    if (!m_following.isActive() || text() != textFromDateTime(dateTime())) // Somebody is typing.
        return;
    const QDateTime now = QDateTime::currentDateTime();
    // The box moves on only if it still shows the day that was today at the last look. If it shows
    // the 5th when the 6th begins, it goes to the 6th; if the user has chosen the 3rd, it stays
    // there.
    if (date() == std::exchange(m_today, now.date()) && date() != m_today)
        changeStored(this, [&] { of_setvalue(now); });
}

void DateBox::timerEvent(QTimerEvent *event)
{
    // Qt's spin boxes run timers of their own, which must go on to the base class.
    if (event->timerId() == m_following.timerId())
        catchUp();
    else
        QDateTimeEdit::timerEvent(event);
}

QDateTime DateBox::moment()
{
    // The timer may be up to a second late after midnight, so the day is brought up to date first.
    catchUp();
    return QDateTime(date(), QTime::currentTime());
}

// Returns the typing in progress, or begins one from the stored date. Its section is first matched
// to the cursor or selection in the line edit, so the next key lands where the user sees it.
TypedDate &DateBox::typing()
{
    if (!m_typing)
        m_typing.emplace(displayFormat(), dateTime());
    const QLineEdit *line = lineEdit();
    // Qt gives -1 as the start when nothing is selected.
    const int start = line->hasSelectedText() ? line->selectionStart() : line->cursorPosition();
    if (std::pair(start, line->selectionLength()) != m_typing->selection()) // Qt has selected something else.
        m_typing->goTo(m_typing->sectionAt(start));
    return *m_typing;
}

void DateBox::showTyping()
{
    // A date is stored as soon as it is valid and in range. Anything else is only shown, and the
    // stored date stays until the typing is finished.
    if (const QDateTime value = m_typing->value(); isInRange(value))
        place(value);
    if (!m_typing) // Whoever was told of the change has set another date.
        return;
    const QSignalBlocker quiet(lineEdit()); // Qt would mend the text.
    lineEdit()->setText(m_typing->text());
    const auto [start, length] = m_typing->selection();
    lineEdit()->setSelection(start, length);
}

// The text is shown once, after the last key, so the half-read states of a pasted date are never
// stored.
void DateBox::type(const QString &keys)
{
    TypedDate &typed = typing();
    for (const QChar key : keys)
        typed.type(key);
    showTyping();
}

// Returns false if that was no date. The box then shows the day from before.
bool DateBox::finishTyping()
{
    // m_typing must be set here. It is emptied before place(), so handlers of the change find no
    // typing in progress.
    const TypedDate typing = *std::exchange(m_typing, std::nullopt);
    const bool isTaken = isInRange(typing.value());
    place(isTaken ? typing.value() : typing.before());
    return isTaken;
}

bool DateBox::takeTyping()
{
    // finishTyping() discards the typing, so its text is kept for the refusal.
    const QString typed = m_typing ? m_typing->typed() : QString();
    if (!m_typing || finishTyping())
        return true;
    if (hasFocus())
        setSelectedSection(sectionAt(0));
    refuseTyping(typed, m_styles.testFlag(Time) ? QStringLiteral("时间") : QStringLiteral("日期"));
    return false;
}

void DateBox::enter()
{
    // Taking the typing and reporting it can both run handlers that delete the box, so it is
    // checked after each.
    const QPointer<DateBox> alive = this;
    if (!takeTyping() || !alive)
        return;
    check();
    if (alive)
        focusNextChild();
}

// Qt then never reads the text itself.
QValidator::State DateBox::validate(QString &, int &) const
{
    return QValidator::Intermediate;
}

void DateBox::keyPressEvent(QKeyEvent *event)
{
    const int last = sectionCount() - 1;
    switch (event->key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
        return enter();
    case Qt::Key_Backspace:
        typing().erase();
        return showTyping();
    case Qt::Key_Delete:
        typing().clearSection();
        return showTyping();
    case Qt::Key_Left:
        return goTo(typing().section() - 1);
    case Qt::Key_Right:
        return goTo(typing().section() + 1);
    case Qt::Key_Home:
        return goTo(0);
    case Qt::Key_End:
        return goTo(last);
    // click() acts like the mouse, so check() runs and the change is reported.
    case Qt::Key_Space:
        // In the middle of a date that is being typed, a blank is only a separator.
        if (m_checkBox && (!m_typing || m_typing->section() == last))
            return m_checkBox->click();
        break;
    }
    if (event->matches(QKeySequence::Paste))
        type(oneLine(QGuiApplication::clipboard()->text()));
    else if (isCharacter(event))
        type(event->text());
    else
        QDateTimeEdit::keyPressEvent(event);
}

// An input method may bring a Chinese full stop or 年 where a separator is meant.
bool DateBox::event(QEvent *event)
{
    if (event->type() != QEvent::InputMethod)
        return QDateTimeEdit::event(event);
    QString keys;
    // Full-width digits become plain ones, and any other sign becomes a blank: "２０２４年５月" is typed
    // as "2024 5 ".
    for (const QChar sign : static_cast<QInputMethodEvent *>(event)->commitString())
        keys += sign.isDigit() ? QString::number(sign.digitValue()) : QStringLiteral(" ");
    type(keys);
    return true;
}

void DateBox::contextMenuEvent(QContextMenuEvent *event)
{
    lineEdit()->selectAll(); // The menu may paste a whole date.
    QDateTimeEdit::contextMenuEvent(event);
}

void DateBox::goTo(int section)
{
    typing().goTo(section);
    showTyping();
}

// The place is in the line edit's coordinates, so a point in the box has to be mapped first.
void DateBox::goToSectionAt(const QPoint &place)
{
    goTo(typing().sectionAt(lineEdit()->cursorPositionAt(place)));
}

// Only stepBy() knows the section.
QAbstractSpinBox::StepEnabled DateBox::stepEnabled() const
{
    return StepUpEnabled | StepDownEnabled;
}

void DateBox::stepBy(int steps)
{
    if (m_typing && !m_typing->value().isValid()) {
        // The attempt is made on a copy, so the typing stays as it is if dropping one key doesn't
        // help.
        TypedDate shorter = *m_typing; // The last key may have made it no date.
        shorter.erase();
        if (!shorter.value().isValid())
            return;
        m_typing = shorter;
    }
    if (m_typing) {
        // Finishing discards the typing and its section, so the section is remembered and handed
        // to Qt, which then steps the part the user was in.
        const int section = m_typing->section();
        finishTyping();
        setCurrentSectionIndex(section);
    }
    QDateTimeEdit::stepBy(steps);
    check();
}

// Without a calendar popup, every place counts as an arrow and the press goes to Qt, which knows
// its up and down buttons. With one, Qt draws the box as a combo box, so the style is asked about
// that.
bool DateBox::isOnArrow(const QPoint &place) const
{
    QStyleOptionComboBox box;
    box.initFrom(this);
    return !calendarPopup() ||
           style()->hitTestComplexControl(QStyle::CC_ComboBox, &box, place, this) == QStyle::SC_ComboBoxArrow;
}

void DateBox::mousePressEvent(QMouseEvent *event)
{
    const QPoint place = event->position().toPoint();
    if (!isOnArrow(place)) // Qt would take the frame for an arrow and change the year.
        return goToSectionAt(lineEdit()->mapFromParent(place));
    QDateTimeEdit::mousePressEvent(event);
    const auto *calendar = findChild<QCalendarWidget *>(); // calendarWidget() would build one.
    if (!calendar || !calendar->isVisible())
        return;
    // An unfinished date is settled silently here, without the refusal that takeTyping() would
    // give.
    if (m_typing)
        finishTyping();
    QWidget *popup = calendar->window();
    // The filter lets eventFilter() see the calendar close. Installing it at every opening does no
    // harm, as Qt keeps an object only once in the list of filters.
    popup->installEventFilter(this);
    // Lines up the right edges: a box 120 wide at x = 500 and a calendar 250 wide give 500 + 120 -
    // 250 = 370. The calendar never starts left of the screen.
    if (m_styles.testFlag(CalendarAtRight))
        popup->move(qMax(mapToGlobal(QPoint(width() - popup->width(), 0)).x(), screen()->geometry().left()),
                    popup->y());
}

bool DateBox::eventFilter(QObject *watched, QEvent *event)
{
    if (watched != lineEdit()) {
        // The check is queued, so it reads the date only after the event that closed the calendar
        // has been dealt with.
        if (event->type() == QEvent::Hide) // The calendar has closed.
            QMetaObject::invokeMethod(this, &DateBox::check, Qt::QueuedConnection);
        return QDateTimeEdit::eventFilter(watched, event);
    }
    // A click selects the year, month or day that it hits, ready to be typed over.
    const bool isPress = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
    if (!isPress && event->type() != QEvent::MouseMove)
        return QDateTimeEdit::eventFilter(watched, event);
    const auto *mouse = static_cast<QMouseEvent *>(event);
    if (isPress && mouse->button() == Qt::LeftButton)
        goToSectionAt(mouse->position().toPoint());
    // Moves with the left button down are swallowed too, or dragging would select text across the
    // sections.
    return mouse->buttons().testFlag(Qt::LeftButton);
}

void DateBox::focusInEvent(QFocusEvent *event)
{
    QDateTimeEdit::focusInEvent(event);
    // Going backwards also selects the first section, so a date can be typed from its beginning
    // either way.
    if (event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason)
        setSelectedSection(sectionAt(0));
}

void DateBox::focusOutEvent(QFocusEvent *event)
{
    // Taking the typing may lead to the box being deleted, and m_typing may be read only if it
    // still exists.
    const QPointer<DateBox> alive = this;
    QDateTimeEdit::focusOutEvent(event);
    if (takeTypingOnLeaving(this, event))
        check();
    else if (alive && m_typing) // Somebody looks something up in another window, and Qt has put back the old date.
        showTyping();
}

// The wheel scrolls and changes no box.
void DateBox::wheelEvent(QWheelEvent *event)
{
    event->ignore();
}

bool DateBox::focusNextPrevChild(bool next)
{
    return QWidget::focusNextPrevChild(next); // Tab doesn't stop at the month and the day.
}

// If there is a box already, it is returned as it is, and the styles and geometry are ignored.
// Without a parent, none is made.
DateBox *nvo_comctl_datetime::of_create(QWidget *parent, DateBox::Styles styles, const QRect &geometry)
{
    if (!m_box && parent) {
        m_box = new DateBox(parent, styles);
        m_box->setGeometry(geometry);
        m_box->show();
    }
    return m_box;
}

bool nvo_comctl_datetime::of_destroy()
{
    delete m_box;
    return true;
}

void nvo_comctl_datetime::of_sethandle(DateBox *box)
{
    // Setting the same box again must do nothing, or of_destroy() would delete the very box that
    // is being set.
    if (!box || box == m_box)
        return;
    of_destroy();
    m_box = box;
}

QDateTime nvo_comctl_datetime::of_getvalue() const
{
    return m_box ? m_box->of_getvalue() : QDateTime();
}

bool nvo_comctl_datetime::of_setvalue(const QDateTime &value)
{
    return m_box && m_box->of_setvalue(value);
}

// Returns the sum of Minimum and Maximum for the limits that are set, 0 for none, and -1 without a
// box. A limit that is not set comes back invalid.
int nvo_comctl_datetime::of_getrange(QDateTime &minimum, QDateTime &maximum) const
{
    minimum = m_box ? local(m_box->m_minimum) : QDateTime();
    maximum = m_box ? local(m_box->m_maximum) : QDateTime();
    return m_box ? (minimum.isValid() ? Minimum : 0) + (maximum.isValid() ? Maximum : 0) : -1;
}

bool nvo_comctl_datetime::of_setrange(const QDateTime &minimum, const QDateTime &maximum)
{
    // An invalid limit means none. The comparison uses the fallback limits, so place() is never
    // given a range whose start lies after its end.
    if (!m_box || orEarliest(onTheDial(minimum)) > orLatest(onTheDial(maximum)))
        return false;
    m_box->m_minimum = onTheDial(minimum);
    m_box->m_maximum = onTheDial(maximum);
    const QSignalBlocker quiet(m_box->of_getvalue().isValid() ? nullptr : m_box.data()); // An empty box stays empty.
    // Placing the same value again applies the new limits: a box on 20 May goes back to the
    // maximum if that is 10 May.
    m_box->place(m_box->dateTime());
    return true;
}

bool nvo_comctl_datetime::of_setformat(const QString &format)
{
    return m_box && m_box->setFormat(format);
}

QColor nvo_comctl_datetime::of_getmccolor(int index) const
{
    const QCalendarWidget *calendar = calendarWithColor(m_box, index);
    if (!calendar)
        return {};
    // One group is enough, as of_setmccolor() gives the same colour to all groups of an entry.
    return calendar->palette().color(CalendarPalette[index].groups.first(), CalendarPalette[index].role);
}

bool nvo_comctl_datetime::of_setmccolor(int index, const QColor &color)
{
    QCalendarWidget *calendar = calendarWithColor(m_box, index);
    if (!calendar || !color.isValid())
        return false;
    // Under a style sheet, a widget doesn't inherit its parent's palette.
    for (QWidget *part : calendar->findChildren<QWidget *>() + QWidgetList{calendar}) {
        QPalette palette = part->palette();
        for (const QPalette::ColorGroup group : CalendarPalette[index].groups)
            palette.setColor(group, CalendarPalette[index].role, color);
        part->setPalette(palette);
    }
    return true;
}

QString f_getdate(DateBox *box)
{
    if (!box)
        return {};
    const QDateTime value = box->of_getnvo().of_getvalue();
    if (value.isNull())
        return QStringLiteral("[NONE]");
    // The styles are compared as a whole, not flag by flag.
    switch (box->styles().toInt()) {
    case DateBox::ShortDate:
    case DateBox::Arrows:
    case DateBox::CheckBox:
    case DateBox::LongDate:
    case DateBox::CalendarAtRight:
        return value.toString("yyyy/MM/dd");
    case DateBox::Time:
        return value.toString("HH:mm:ss");
    }
    return {};
}

// Reads a time alone, which keeps the box's day, or a day with an optional time. "2024/5/6 7:08"
// sets 6 May 2024, 07:08:00, and without a readable time it would be midnight. An unreadable day
// returns false.
bool f_setdate(DateBox *box, const QString &text)
{
    if (!box)
        return false;
    const auto timeIn = [](const QString &part) {
        // A fraction of a second is cut off, and a single colon means that the seconds are left
        // out.
        return QTime::fromString(part.section('.', 0, 0), part.count(':') == 1 ? "H:m" : "H:m:s");
    };
    QString rest = text.trimmed();
    if (const QTime alone = timeIn(rest); alone.isValid())
        return box->of_getnvo().of_setvalue(QDateTime(box->date(), alone));
    const QDate day = QDate::fromString(f_get_token(rest, " ").replace('/', '-'), "yyyy-M-d");
    const QTime time = timeIn(f_get_token(rest, " "));
    // The box reads only the day and the time, and in UTC every time exists on every day.
    return day.isValid() && box->of_getnvo().of_setvalue(QDateTime(day, time.isValid() ? time : QTime(0, 0), Qt::UTC));
}

// Takes the text before the first separator out of the source. If the separator is empty or not
// found, the whole source is returned and left empty, so "2024-5-6 7:08" yields the day and then
// the time with a blank as separator.
QString f_get_token(QString &source, const QString &separator)
{
    const qsizetype at = separator.isEmpty() ? -1 : source.indexOf(separator);
    if (at < 0)
        return std::exchange(source, QString());
    const QString token = source.left(at);
    source.remove(0, at + 1);
    return token;
}
