#pragma once

#include "runtime/controls/typeddate.h"
#include "runtime/controls/typing.h"

#include <QBasicTimer>
#include <QDateTimeEdit>
#include <QPointer>
#include <optional>

class nvo_comctl_datetime;
class QCheckBox;

// The date box (uo_comctl_datetime) edits a date and offers a calendar. A user who tabs into it can type the whole
// date as 20260331 or 2026 3 31, and Tab moves on to the next box. A click, Left, Right, Home and End select a whole
// section to be typed over. Qt drops every key that would make the date invalid, so the box shows what is typed itself
// (TypedDate). It refuses typing that is no date and shows the day from before. Its value includes a time of day in
// whole seconds, which the date styles keep without showing it.
class DateBox : public QDateTimeEdit, public TypedInto
{
    Q_OBJECT

public:
    enum Style {
        ShortDate = 0,
        Arrows = 1,   // Two arrows take the place of the calendar.
        CheckBox = 2, // The box has no value while its check box is cleared.
        LongDate = 4,
        Time = 8 | Arrows,
        CalendarAtRight = 0x20,
    };
    Q_DECLARE_FLAGS(Styles, Style)

    explicit DateBox(QWidget *parent = nullptr, Styles styles = ShortDate);

    Styles styles() const { return m_styles; }
    QDateTime of_getvalue() const; // The value is null while the check box is cleared.
    // Returns false and changes nothing if the value is out of range, or if it is null and there is no check box.
    bool of_setvalue(const QDateTime &value);
    // Gives the value that was last reported and the one that was last checked. In a slot of datetimechanged, these
    // are the old and the new value.
    void of_getlastvalue(QDateTime &reported, QDateTime &checked) const;
    nvo_comctl_datetime of_getnvo();

    // Moves on at every midnight while the box shows today. Another day stays.
    void followCalendar();
    // A box that follows the calendar does this every second. A save calls it so as not to depend on the timer.
    void catchUp();
    // Returns the date with the current time of day, which is the timestamp for a document saved now.
    QDateTime moment();

    bool takeTyping() override;
    void stepBy(int steps) override;

signals:
    // The box checks its value on Enter, on leaving, and after the calendar, the arrows or the check box. It emits
    // this if the value is not the one last reported. A null value always counts as a change.
    void datetimechanged();

protected:
    bool event(QEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    QValidator::State validate(QString &text, int &cursor) const override;
    StepEnabled stepEnabled() const override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void timerEvent(QTimerEvent *event) override;
    bool focusNextPrevChild(bool next) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    friend class nvo_comctl_datetime;

    void addCheckBox();
    bool setFormat(const QString &format);
    void place(const QDateTime &value);
    void check();
    void enter();
    TypedDate &typing(); // Begins it if nobody was typing.
    void type(const QString &keys);
    void showTyping();
    void goTo(int section);
    void goToSectionAt(const QPoint &place); // The place is in the line edit.
    bool isOnArrow(const QPoint &place) const;
    bool finishTyping();
    bool isInRange(const QDateTime &value) const;

    const Styles m_styles;
    QCheckBox *m_checkBox = nullptr;
    QDateTime m_minimum, m_maximum; // A null bound is no limit.
    QDateTime m_reported, m_checked;
    std::optional<TypedDate> m_typing;
    QDate m_today; // The calendar showed this day when the box last looked.
    QBasicTimer m_following;
};
Q_DECLARE_OPERATORS_FOR_FLAGS(DateBox::Styles)

// This value refers to a date box, and its copies refer to the same box. Without a box, or once the box has been
// destroyed, the functions return false or a null value.
class nvo_comctl_datetime
{
public:
    enum CalendarColor { Background, Text, TitleBackground, TitleText, MonthBackground, OtherMonthsText };
    enum Bound { Minimum = 1, Maximum = 2 };

    // Creates a box in the parent, unless there is a box already. Returns the box.
    DateBox *of_create(QWidget *parent, DateBox::Styles styles, const QRect &geometry);
    bool of_destroy(); // Returns true, also without a box.
    DateBox *of_gethandle() const { return m_box; }
    void of_sethandle(DateBox *box); // Destroys the box that it held before, if that is another one.

    QDateTime of_getvalue() const;
    bool of_setvalue(const QDateTime &value);
    // Returns the sum of the Bounds that are set, or -1 without a box. A null bound is no limit.
    int of_getrange(QDateTime &minimum, QDateTime &maximum) const;
    bool of_setrange(const QDateTime &minimum, const QDateTime &maximum);
    bool of_setformat(const QString &format); // An empty format restores that of the box's style.
    QColor of_getmccolor(int index) const;    // The index is a CalendarColor.
    bool of_setmccolor(int index, const QColor &color);

private:
    QPointer<DateBox> m_box;
};

// Returns "yyyy/mm/dd", or "hh:mm:ss" for a time box, or "[NONE]" for a box without a value. The text is empty for a
// box that combines several styles.
QString f_getdate(DateBox *box);
// Takes a date, a time, or both with a space between them. A date alone means midnight, and a time alone keeps the
// day. Returns false and changes nothing for any other text, or if the box refuses the value.
bool f_setdate(DateBox *box, const QString &text);

// Removes and returns the text before the first separator, or the whole source if it has no separator.
QString f_get_token(QString &source, const QString &separator);
