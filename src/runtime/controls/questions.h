#pragma once

#include <QPointer>
#include <QStringList>
#include <QWidget>
#include <functional>

// All messages and questions go through these functions, so that tests can answer them.

enum class Answer { Yes, No, Cancel };

void tell(const QString &text, const QString &title = {});
void warn(const QString &text, const QString &title = {});
// The default button is start, and the note stands below the question.
bool ask(const QString &text, const QString &title = {}, Answer start = Answer::No, const QString &note = {});
// Asks a question after which a No writes something too. Returns Cancel if the user leaves it with Escape or its close
// box, and then nothing may be written. In all other questions that counts as a No.
Answer askWhich(const QString &text, const QString &title = {});
Answer askOrCancel(const QString &text, const QString &title = {}, Answer start = Answer::No);

// Asks whether to save before a window closes, and calls `save` after a Yes. Returns false if the window must stay:
// the save failed, or the user went back to the window with Escape or the question's close box.
bool saveOrDiscard(const QString &question, const QString &title, const std::function<bool()> &save);

// Asks where a file is to be saved, and returns "" if the user cancels. The dialog lists the files with this ending,
// under the name `kind`, and adds the ending to a name that lacks it. It doesn't ask about overwriting.
QString askWhereToSave(const QString &title, const QString &kind, const QString &ending);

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
    void nextFile(const QString &path) { m_files << path; } // Without one, a file dialog is cancelled.
    QStringList said();                                     // Returns the texts recorded since the last call.

private:
    friend Answer show(int kind, const QString &text, const QString &title, Answer start, const QString &note);
    friend QString askWhereToSave(const QString &title, const QString &kind, const QString &ending);
    QList<Answer> m_answers;
    QStringList m_files;
    QStringList m_said;
    PreparedAnswers *m_outer;
};
