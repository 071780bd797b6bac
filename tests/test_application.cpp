#include "runtime/application.h"
#include "runtime/database.h"
#include "runtime/questions.h"

#include <QPushButton>
#include <QTest>

class ApplicationTest : public QObject
{
    Q_OBJECT

private slots:
    void aLostDatabaseDoesNotEndTheProgram()
    {
        PreparedAnswers answers;
        QPushButton button;
        QObject::connect(&button, &QPushButton::clicked, &button, [] { database().text("select 1"); });
        for (int click = 1; click <= 2; ++click) {
            QTest::mouseClick(&button, Qt::LeftButton);
            QCOMPARE(answers.said().size(), 1);
        }
    }
};

int main(int argc, char **argv)
{
    Application application(argc, argv);
    ApplicationTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "test_application.moc"
