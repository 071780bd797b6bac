/*
 * Keeps memos as rows of demolog, with the list on one page and the text of the current memo on
 * another. The text box is a buffer for row m_row: showText fills it and takeText writes it back.
 * The document's modified flag says whether there is something to write. So takeText runs before
 * the row, the filter or the page's use changes, and before saving and closing.
 */
#include "system/w_demolog.h"

#include "books/columns.h"
#include "books/period.h"
#include "runtime/controls/datebox.h"
#include "runtime/controls/unsaved.h"

#include <QHBoxLayout>
#include <QPlainTextEdit>
#include <QTabWidget>

enum Page { ListPage, TextPage };

w_demolog::w_demolog()
    : ListEditor(
          {.title = QStringLiteral("备忘录"),
           .table = "demolog",
           .columns = columns("rq demo -idbh"),
           .order = "rq, id",
           .hint = QStringLiteral("双击一行或按回车键查看和修改备忘内容；新增、修改、删除后，使用【保存】按钮保存。"),
           .closesWhenSaved = false,
           .numbered = false}),
      m_day(new DateBox), m_from(new DateBox), m_to(new DateBox), m_pages(new QTabWidget), m_text(new QPlainTextEdit)
{
    m_day->setObjectName("uo_1");
    m_from->setObjectName("uo_2");
    m_to->setObjectName("uo_3");
    m_pages->setObjectName("tab_1");
    m_text->setObjectName("mle_1");
    // Tab moves on to the next control, so the keyboard can leave the text box.
    m_text->setTabChangesFocus(true);
    // The two days only feed the filter in query, so they count as nothing to save.
    markStoresNothing(m_from);
    markStoresNothing(m_to);
    boxes()->addWidget(caption(QStringLiteral("新备忘的日期(&R)"), m_day));
    boxes()->addWidget(m_day);
    boxes()->addStretch(1);

    grid().setEditable(false);
    auto *list = new QWidget;
    auto *listLayout = new QGridLayout(list);
    // The tab widget takes the grid's place in the window first; only then does the grid move into
    // the list page.
    layout()->replaceWidget(&grid(), m_pages);
    QPushButton *query = button("cb_5", QStringLiteral("查询(&Q)"));
    listLayout->addWidget(caption(QStringLiteral("从(&F)"), m_from), 0, 0);
    listLayout->addWidget(m_from, 0, 1);
    listLayout->addWidget(caption(QStringLiteral("到(&T)"), m_to), 0, 2);
    listLayout->addWidget(m_to, 0, 3);
    listLayout->addWidget(query, 0, 4);
    listLayout->setColumnStretch(5, 1);
    listLayout->addWidget(&grid(), 1, 0, 1, 6);
    m_pages->addTab(list, QStringLiteral("备忘列表(&L)"));
    m_pages->addTab(m_text, QStringLiteral("备忘内容(&M)"));

    connect(query, &QPushButton::clicked, this, &w_demolog::query);
    connect(&grid(), &Grid::currentRowChanged, this, &w_demolog::showText);
    connect(&grid(), &Grid::cellDoubleClicked, this, &w_demolog::openText);
    connect(m_pages, &QTabWidget::currentChanged, this, &w_demolog::takeText);
}

bool w_demolog::open(const QString &parameter)
{
    ListEditor::open(parameter);
    showText();
    return true;
}

void w_demolog::takeText()
{
    // Text that was emptied is not written back, so the memo keeps its former text. With the flag
    // cleared, a second call does nothing.
    const QString text = m_text->toPlainText();
    if (m_text->document()->isModified() && !text.isEmpty())
        rows().set(m_row, "demo", text);
    m_text->document()->setModified(false);
}

void w_demolog::showText()
{
    // Has to precede the change of m_row, or the typed text would go to the memo moved to.
    takeText();
    m_row = grid().currentRow();
    m_text->setPlainText(rows().text(m_row, "demo"));
    // Without a current row nothing can be typed, as there is no memo to take it.
    m_text->setEnabled(m_row >= 0);
    markStored(m_text);
}

void w_demolog::openText()
{
    m_pages->setCurrentIndex(TextPage);
    m_text->setFocus();
}

// Both days are included. What isn't saved yet stays, hidden or not.
void w_demolog::query()
{
    takeText();
    m_pages->setCurrentIndex(ListPage);
    // Reloading would lose pending changes, so in that case the filter works on the rows already
    // held.
    if (!rows().hasChanges())
        reload();
    // Filtering and sorting renumber the rows, so the old index would point to another memo.
    m_row = -1;
    const Record bounds = Period{m_from->date(), m_to->date()}.bounds();
    rows().setFilter({{"rq", Condition::AtLeast, bounds.text("from")}, {"rq", Condition::Below, bounds.text("to")}});
    rows().sortBy({"rq"});
    grid().go(0);
    showText();
}

Record w_demolog::newRow()
{
    return {{"rq", m_day->moment()}, {"idbh", rows().count() + 1}};
}

void w_demolog::addRow()
{
    // The old memo gets its text before the new row becomes the current one.
    takeText();
    ListEditor::addRow();
    showText();
    openText();
}

void w_demolog::enterPressed(int, const QString &)
{
    openText();
}

void w_demolog::rowRemoved()
{
    // The text belonged to the removed row. With the flag cleared, the takeText calls caused by
    // the page change and showText don't write it to another memo.
    m_text->document()->setModified(false);
    m_row = -1;
    m_pages->setCurrentIndex(ListPage);
    showText();
}

bool w_demolog::maySave()
{
    takeText();
    return true;
}

bool w_demolog::mayClose()
{
    takeText();
    return ListEditor::mayClose();
}
