#pragma once

#include <QPointer>
#include <QStringList>
#include <QWidget>

// The one door for messages and questions.

enum class Answer { Yes, No, Cancel };

void tell(const QString &text, const QString &title = {});
void warn(const QString &text, const QString &title = {});
bool ask(const QString &text, const QString &title = {}); // starts on No
Answer askOrCancel(const QString &text, const QString &title = {}, Answer start = Answer::No);

// While it lives, boxes bring this window forward and stand in front of it: a person must see which
// of several documents asks to be saved.
class Speaker
{
public:
    explicit Speaker(QWidget *window);
    ~Speaker();
    Q_DISABLE_COPY_MOVE(Speaker)

private:
    QPointer<QWidget> m_outer;
};

void bringForward(QWidget *window);

// While it lives no box is shown: questions are answered from the list (No when it is used up),
// and everything that would have been shown is kept. For tests.
class PreparedAnswers
{
public:
    explicit PreparedAnswers(const QList<Answer> &answers = {});
    ~PreparedAnswers();
    PreparedAnswers(const PreparedAnswers &) = delete;
    PreparedAnswers &operator=(const PreparedAnswers &) = delete;

    void next(const QList<Answer> &answers) { m_answers += answers; }
    QStringList said(); // the texts since the last call

private:
    friend Answer show(int kind, const QString &text, const QString &title, Answer start);
    QList<Answer> m_answers;
    QStringList m_said;
    PreparedAnswers *m_outer;
};
