#include "runtime/controls/datebox.h"

#include "runtime/controls/oneline.h"
#include "runtime/controls/unsaved.h"

#include <QCalendarWidget>
#include <QCheckBox>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QRegularExpression>
#include <QScreen>
#include <tuple>
#include <utility>

namespace {

constexpr int YearDigits = 4, DateDigits = 8;

// Qt's editor works in UTC here, so that no change of the clocks can shift or invalidate what it shows.
QDateTime onTheDial(const QDateTime &moment)
{
    return QDateTime(moment.date(), moment.time().addMSecs(-moment.time().msec()), Qt::UTC);
}

QDateTime local(const QDateTime &dial)
{
    return dial.isValid() ? QDateTime(dial.date(), dial.time()) : QDateTime();
}

QDateTime orEarliest(const QDateTime &minimum)
{
    return minimum.isValid() ? minimum : QDate(1752, 9, 14).startOfDay(Qt::UTC);
}

QDateTime orLatest(const QDateTime &maximum)
{
    return maximum.isValid() ? maximum : QDate(9999, 12, 31).endOfDay(Qt::UTC);
}

QString formatOf(DateBox::Styles styles)
{
    if (styles.testFlag(DateBox::Time))
        return QStringLiteral("HH:mm:ss");
    return styles.testFlag(DateBox::LongDate) ? QStringLiteral("yyyy年M月d日") : QStringLiteral("yyyy-MM-dd");
}

QList<int> numbersIn(const QString &text)
{
    static const QRegularExpression digits("[0-9]+");
    QList<int> numbers;
    for (const QRegularExpressionMatch &match : digits.globalMatch(text))
        numbers << match.captured().toInt();
    return numbers;
}

bool isCharacter(const QKeyEvent *event)
{
    return !event->text().isEmpty() && event->text().front().isPrint() &&
           !event->modifiers().testAnyFlags(Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
}

struct PaletteEntry {
    QPalette::ColorRole role;
    QList<QPalette::ColorGroup> groups = {QPalette::Active, QPalette::Inactive};
};

// The entries are in the order of CalendarColor.
const QList<PaletteEntry> CalendarPalette = {{QPalette::AlternateBase}, {QPalette::Text},
                                             {QPalette::Highlight},     {QPalette::HighlightedText},
                                             {QPalette::Base},          {QPalette::Text, {QPalette::Disabled}}};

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
    place(onTheDial(QDateTime::currentDateTime()));
    if (styles.testFlag(CheckBox))
        addCheckBox();
    m_reported = m_checked = of_getvalue();
}

void DateBox::addCheckBox()
{
    m_checkBox = new QCheckBox;
    m_checkBox->setChecked(true);
    m_checkBox->setFocusPolicy(Qt::NoFocus);
    m_checkBox->setCursor(Qt::ArrowCursor);
    auto *inside = new QHBoxLayout(lineEdit());
    inside->setContentsMargins({});
    inside->addWidget(m_checkBox, 0, Qt::AlignLeft);
    const int width = m_checkBox->sizeHint().width();
    lineEdit()->setTextMargins(width, 0, 0, 0);
    setMinimumWidth(sizeHint().width() + width + 12);

    connect(m_checkBox, &QCheckBox::toggled, this,
            [this](bool checked) { lineEdit()->setStyleSheet(checked ? "" : "QLineEdit { color: #9aa4ad; }"); });
    connect(m_checkBox, &QCheckBox::clicked, this, &DateBox::check);
    connect(this, &DateBox::dateTimeChanged, this, [this] { m_checkBox->setChecked(true); });
}

QDateTime DateBox::of_getvalue() const
{
    return m_checkBox && !m_checkBox->isChecked() ? QDateTime() : local(dateTime());
}

bool DateBox::of_setvalue(const QDateTime &value)
{
    const QDateTime wanted = onTheDial(value);
    if (value.isValid() ? wanted < orEarliest(m_minimum) || wanted > orLatest(m_maximum) : !m_checkBox)
        return false;
    if (value.isValid())
        place(wanted);
    if (m_checkBox)
        m_checkBox->setChecked(value.isValid());
    return true;
}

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
    if (!displayedSections().testAnyFlags(DateSections_Mask)) {
        least = qMax(least, wanted.date().startOfDay(Qt::UTC));
        most = qMin(most, wanted.date().endOfDay(Qt::UTC));
    }
    const auto confine = [&] {
        if (minimumDateTime() != least || maximumDateTime() != most)
            setDateTimeRange(least, most);
    };
    confine();
    if (dateTime() != wanted) // A form echoes every change, and that must not disturb the typing.
        setDateTime(wanted);
    confine();
}

bool DateBox::setFormat(const QString &format)
{
    const QString wanted = format.isEmpty() ? formatOf(m_styles) : format;
    const QDateTime value = dateTime();
    const QSignalBlocker quiet(this);
    setDisplayFormat(wanted);
    place(value);
    return displayFormat() == wanted;
}

void DateBox::check()
{
    if (date() != m_followedDay)
        m_following.stop();
    m_checked = of_getvalue();
    if (m_checked.isValid() && m_checked == m_reported)
        return;
    const QPointer<DateBox> alive = this;
    emit datetimechanged();
    if (alive)
        m_reported = m_checked;
}

void DateBox::followCalendar()
{
    m_followedDay = date();
    m_following.start(1000, this);
    catchUp();
}

void DateBox::catchUp()
{
    if (!m_following.isActive() || m_typing)
        return;
    if (date() != m_followedDay)
        return m_following.stop();
    const QDateTime now = QDateTime::currentDateTime();
    if (now.date() == m_followedDay)
        return;
    changeStored(this, [&] {
        if (of_setvalue(now))
            m_followedDay = now.date();
    });
}

void DateBox::timerEvent(QTimerEvent *event)
{
    if (event->timerId() == m_following.timerId())
        catchUp();
    else
        QDateTimeEdit::timerEvent(event);
}

QDateTime DateBox::moment()
{
    catchUp();
    return QDateTime(date(), QTime::currentTime());
}

void DateBox::startTyping()
{
    if (!m_typing)
        m_typing = Typing{.before = dateTime()};
}

void DateBox::noteFault(int section)
{
    if (m_typing && !m_typing->faultySection)
        m_typing->faultySection = section;
}

// A user who goes back to the faulty section has seen what it holds.
void DateBox::noteCorrection()
{
    if (!m_typing)
        return;
    if (m_typing->faultySection >= currentSectionIndex())
        m_typing->faultySection.reset();
    if (!m_typing->faultySection)
        m_typing->keys.clear();
}

// Qt replaces an unfinished section, such as the year 26 or the day 0, with what it held before.
void DateBox::finishSection()
{
    if (!m_typing)
        return;
    const int section = currentSectionIndex();
    const QString shown = text();
    interpretText();
    if (numbersIn(text()) == numbersIn(shown))
        return;
    noteFault(section);
    if (m_typing->keys.isEmpty())
        m_typing->keys = shown;
}

// More digits than a year and fewer than a date are a date cut short: 260105 would be May 2601.
void DateBox::finishDigits()
{
    if (!m_typing)
        return;
    const QString digits = std::exchange(m_typing->digits, {});
    if (digits.size() <= YearDigits || digits.size() >= DateDigits || !displayFormat().startsWith("yyyy"))
        return;
    m_typing->faultySection = 0;
    if (!m_typing->keys.contains(digits))
        m_typing->keys = digits;
}

void DateBox::selectSection(int section)
{
    finishSection();
    finishDigits();
    setCurrentSectionIndex(qBound(0, section, sectionCount() - 1));
    setSelectedSection(currentSection());
}

void DateBox::chooseSection(int section)
{
    selectSection(section);
    noteCorrection();
}

void DateBox::erase(QKeyEvent *event)
{
    startTyping();
    // A correction doesn't cut a date short that was typed in full.
    if (event->key() == Qt::Key_Backspace && !lineEdit()->hasSelectedText() && m_typing->digits.size() < DateDigits)
        m_typing->digits.chop(1);
    QDateTimeEdit::keyPressEvent(event);
    noteCorrection();
}

void DateBox::typeSeparator(bool isBlank)
{
    finishDigits();
    if (lineEdit()->hasSelectedText()) // The next section already waits to be typed over.
        return;
    const int section = currentSectionIndex();
    if (section < sectionCount() - 1)
        selectSection(section + 1);
    else if (!isBlank)
        noteFault(section);
}

void DateBox::typeCharacter(QKeyEvent *event)
{
    const QLineEdit *line = lineEdit();
    if (line->selectionLength() > sectionText(currentSection()).size()) // Qt types over one section at a time.
        setSelectedSection(line->selectionStart() == 0 ? sectionAt(0) : currentSection());
    const int section = currentSectionIndex();
    if (m_typing->keys.endsWith(' ' + event->text()) && !line->hasSelectedText()) // A blank ended the last section.
        return noteFault(section);
    if (event->text().front().isDigit())
        m_typing->digits += event->text();
    else
        finishDigits();
    const int at = line->hasSelectedText() ? line->selectionStart() : line->cursorPosition();
    const QString wanted = text().replace(at, line->selectionLength(), event->text());
    const auto state = [line] { return std::tuple(line->text(), line->cursorPosition(), line->selectionLength()); };
    const auto before = state();
    QDateTimeEdit::keyPressEvent(event);
    // Qt turns the 31st of April into the 30th.
    const bool shortened = sectionAt(section) == DaySection && text().size() == wanted.size() && text() != wanted;
    if (shortened || state() == before)
        noteFault(section);
}

// A click selects the month or the day, and a user may type a whole date there.
bool DateBox::takeWholeDate(const Typing &typing)
{
    if (m_styles.testFlag(Time))
        return false;
    static const QRegularExpression separator("[-/. ]");
    const QString typed = typing.keys.trimmed().replace(separator, "-");
    const QDate day = QDate::fromString(typed, typed.contains('-') ? "yyyy-M-d" : "yyyyMMdd");
    return day.isValid() && of_setvalue(QDateTime(day, typing.before.time(), Qt::UTC));
}

bool DateBox::takeTyping()
{
    finishSection();
    finishDigits();
    interpretText();
    const std::optional<Typing> typing = std::exchange(m_typing, std::nullopt);
    if (!typing || !typing->faultySection || takeWholeDate(*typing))
        return true;
    place(typing->before);
    if (hasFocus())
        setSelectedSection(sectionAt(0));
    refuseTyping(typing->keys, m_styles.testFlag(Time) ? QStringLiteral("时间") : QStringLiteral("日期"));
    return false;
}

void DateBox::enter()
{
    const QPointer<DateBox> alive = this;
    if (!takeTyping() || !alive)
        return;
    check();
    if (alive)
        focusNextChild();
}

// Qt asks this before it lets a paste in, which ends at the cursor. A line end would make it drop the whole date.
QValidator::State DateBox::validate(QString &text, int &cursor) const
{
    const QString head = text.left(cursor), mended = oneLine(head);
    if (mended != head) {
        text.replace(0, head.size(), mended);
        cursor = int(mended.size());
    }
    return QDateTimeEdit::validate(text, cursor);
}

void DateBox::keyPressEvent(QKeyEvent *event)
{
    switch (event->key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
        return enter();
    case Qt::Key_Backspace:
    case Qt::Key_Delete:
        return erase(event);
    case Qt::Key_Left:
        return chooseSection(currentSectionIndex() - 1);
    case Qt::Key_Right:
        return chooseSection(currentSectionIndex() + 1);
    case Qt::Key_Home:
        return chooseSection(0);
    case Qt::Key_End:
        return chooseSection(sectionCount() - 1);
    case Qt::Key_Space:
        // In the middle of a date that is being typed, a blank is only a separator.
        if (m_checkBox && (!m_typing || m_typing->digits.isEmpty() || currentSectionIndex() == sectionCount() - 1))
            m_checkBox->click();
        break;
    }
    if (!isCharacter(event))
        return QDateTimeEdit::keyPressEvent(event);
    startTyping();
    m_typing->keys += event->text();
    if (QStringLiteral("-/.: ").contains(event->text()))
        typeSeparator(event->key() == Qt::Key_Space);
    else
        typeCharacter(event);
}

void DateBox::stepBy(int steps)
{
    finishDigits();
    noteCorrection();
    QDateTimeEdit::stepBy(steps);
    if (m_typing && m_typing->faultySection)
        return;
    m_typing.reset();
    check();
}

void DateBox::mousePressEvent(QMouseEvent *event)
{
    QDateTimeEdit::mousePressEvent(event);
    const auto *calendar = findChild<QCalendarWidget *>(); // calendarWidget() would build one.
    if (!calendar || !calendar->isVisible())
        return;
    finishDigits();
    if (const auto typing = std::exchange(m_typing, std::nullopt); typing && typing->faultySection)
        place(typing->before);
    QWidget *popup = calendar->window();
    popup->installEventFilter(this);
    if (m_styles.testFlag(CalendarAtRight))
        popup->move(qMax(mapToGlobal(QPoint(width() - popup->width(), 0)).x(), screen()->geometry().left()),
                    popup->y());
}

bool DateBox::eventFilter(QObject *watched, QEvent *event)
{
    if (watched != lineEdit()) {
        if (event->type() == QEvent::Hide) // The calendar has closed.
            QMetaObject::invokeMethod(this, &DateBox::check, Qt::QueuedConnection);
    } else if (event->type() == QEvent::MouseButtonPress) {
        finishSection();
        finishDigits();
    } else if (event->type() == QEvent::MouseButtonRelease) {
        // A click selects the year, month or day that it hits, ready to be typed over.
        if (!lineEdit()->hasSelectedText())
            setSelectedSection(currentSection());
        noteCorrection();
    }
    return QDateTimeEdit::eventFilter(watched, event);
}

void DateBox::focusInEvent(QFocusEvent *event)
{
    QDateTimeEdit::focusInEvent(event);
    if (event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason)
        setSelectedSection(sectionAt(0));
}

void DateBox::focusOutEvent(QFocusEvent *event)
{
    finishSection();
    QDateTimeEdit::focusOutEvent(event);
    if (takeTypingOnLeaving(this, event))
        check();
}

// The wheel changes no box that the pointer only passes over.
void DateBox::wheelEvent(QWheelEvent *event)
{
    if (hasFocus())
        QDateTimeEdit::wheelEvent(event);
    else
        event->ignore();
}

bool DateBox::focusNextPrevChild(bool next)
{
    return QWidget::focusNextPrevChild(next); // Tab doesn't stop at the month and the day.
}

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

int nvo_comctl_datetime::of_getrange(QDateTime &minimum, QDateTime &maximum) const
{
    minimum = m_box ? local(m_box->m_minimum) : QDateTime();
    maximum = m_box ? local(m_box->m_maximum) : QDateTime();
    return m_box ? (minimum.isValid() ? Minimum : 0) + (maximum.isValid() ? Maximum : 0) : -1;
}

bool nvo_comctl_datetime::of_setrange(const QDateTime &minimum, const QDateTime &maximum)
{
    if (!m_box || orEarliest(onTheDial(minimum)) > orLatest(onTheDial(maximum)))
        return false;
    m_box->m_minimum = onTheDial(minimum);
    m_box->m_maximum = onTheDial(maximum);
    const QSignalBlocker quiet(m_box->of_getvalue().isValid() ? nullptr : m_box.data()); // An empty box stays empty.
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

bool f_setdate(DateBox *box, const QString &text)
{
    if (!box)
        return false;
    const auto timeIn = [](const QString &part) {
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

QString f_get_token(QString &source, const QString &separator)
{
    const qsizetype at = separator.isEmpty() ? -1 : source.indexOf(separator);
    if (at < 0)
        return std::exchange(source, QString());
    const QString token = source.left(at);
    source.remove(0, at + 1);
    return token;
}
