#pragma once

#include <QPointer>
#include <QStringList>
#include <QWidget>

// All messages and questions go through these functions, so that tests can answer them.

enum class Answer { Yes, No, Cancel };

void tell(const QString &text, const QString &title = {});
void warn(const QString &text, const QString &title = {});
bool ask(const QString &text, const QString &title = {}, Answer start = Answer::No); // start is the default button.
Answer askOrCancel(const QString &text, const QString &title = {}, Answer start = Answer::No);

// While a Speaker exists, message boxes raise its window and appear over it. The user can then see which of
// several open documents is asking to be saved.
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

// Replaces the message boxes in tests. While it exists, questions are answered from the list, or with No once the
// list is used up, and every text is recorded instead of shown.
class PreparedAnswers
{
public:
    explicit PreparedAnswers(const QList<Answer> &answers = {});
    ~PreparedAnswers();
    PreparedAnswers(const PreparedAnswers &) = delete;
    PreparedAnswers &operator=(const PreparedAnswers &) = delete;

    void next(const QList<Answer> &answers) { m_answers += answers; }
    QStringList said(); // Returns the texts recorded since the last call.

private:
    friend Answer show(int kind, const QString &text, const QString &title, Answer start);
    QList<Answer> m_answers;
    QStringList m_said;
    PreparedAnswers *m_outer;
};
