#include "frames/lists/chooser.h"

#include "books/session.h"
#include "frames/lists/find.h"
#include "runtime/controls/boxes.h"
#include "runtime/controls/grid.h"
#include "runtime/controls/questions.h"
#include "runtime/controls/spelling.h"
#include "runtime/controls/window.h"

#include <QApplication>
#include <QDialog>
#include <QHeaderView>
#include <QKeyEvent>
#include <QScrollBar>
#include <QTimer>

namespace {

bool isLetter(const QKeyEvent &key)
{
    const QString text = key.text().trimmed();
    return !text.isEmpty() && text[0].isPrint() && !key.modifiers().testAnyFlags(Qt::ControlModifier | Qt::AltModifier);
}

class ChooserDialog : public QDialog
{
public:
    explicit ChooserDialog(const ChooserFrame &frame)
        : QDialog(QApplication::activeWindow()), m_frame(frame), m_grid(new Grid(frame.columns))
    {
        setObjectName(frame.name);
        setWindowTitle(frame.title);
        m_grid->setObjectName("dw_1");
        m_grid->setColumnsHidden(frame.hidden);
        m_grid->setPlaceholder(QStringLiteral("没有符合条件的记录"));
        auto *hint = new HintLine(frame.hint);
        hint->setObjectName("st_1");

        auto *layout = new QGridLayout(this);
        if (frame.searches)
            addSearch(*layout);
        layout->addWidget(m_grid, 1, 0, 1, 3);
        layout->addWidget(hint, 2, 0, 1, 2);
        layout->addWidget(m_count, 2, 2);
        layout->setColumnStretch(1, 1);

        connect(m_grid, &Grid::enterPressed, this,
                [this](int row, const QString &column) { pickByEnter(row, column); });
        connect(m_grid, &Grid::cellDoubleClicked, this, [this](int row, const QString &column) {
            if (m_frame.picking.isEmpty() || m_frame.picking.contains(column))
                pick(row, column);
        });
        find(frame.pattern);
        resize(fittingSize());
        m_grid->setFocus();
    }

    bool isEmpty() const { return m_grid->rows().count() == 0; }

    const std::optional<Record> &chosen() const { return m_chosen; }

protected:
    // Whichever of the two has the focus, the arrow keys walk through the list and letters go into the search box.
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        if (watched == m_grid->viewport()) {
            if (event->type() == QEvent::MouseButtonPress)
                Spelling::finish();
            return false;
        }
        // A click on a row gives up the open word. To look for its letters would change the list below the mouse.
        if (event->type() == QEvent::InputMethod && QGuiApplication::mouseButtons() && m_grid->underMouse()) {
            QInputMethodEvent nothing;
            m_search->event(&nothing);
            return true;
        }
        if (watched == m_grid)
            return passTyping(event);
        if (event->type() == QEvent::KeyPress) {
            const int key = static_cast<QKeyEvent *>(event)->key();
            if (key == Qt::Key_Up || key == Qt::Key_Down || key == Qt::Key_PageUp || key == Qt::Key_PageDown) {
                m_search->settle(); // it is the list of this text that is walked through
                return QApplication::sendEvent(m_grid, event);
            }
        }
        return QDialog::eventFilter(watched, event);
    }

private:
    // Returns true if the event was typing, which the search box has then received.
    bool passTyping(QEvent *event)
    {
        if (event->type() == QEvent::InputMethod) {
            // The focus waits for the finished word, because moving it would break off the composition.
            if (!static_cast<QInputMethodEvent *>(event)->commitString().isEmpty())
                m_search->setFocus(Qt::ShortcutFocusReason);
        } else if (event->type() == QEvent::KeyPress && isLetter(*static_cast<QKeyEvent *>(event))) {
            m_search->setFocus(Qt::ShortcutFocusReason); // This selects the old text, which the letter replaces.
        } else {
            return false;
        }
        QApplication::sendEvent(m_search, event);
        return true;
    }

    void addSearch(QGridLayout &layout)
    {
        m_search = new EditBox;
        m_search->setObjectName("sle_1");
        m_search->setPlaceholderText(QStringLiteral("输入关键字查询"));
        m_search->installEventFilter(this);
        m_grid->installEventFilter(this);
        m_grid->viewport()->installEventFilter(this);
        allowSpelling(m_grid);
        layout.addWidget(caption(QStringLiteral("查询(&F)"), m_search), 0, 0);
        layout.addWidget(m_search, 0, 1, 1, 2);

        // The list follows the typing after a breath, so that fast fingers never wait for it.
        m_pause.setSingleShot(true);
        m_pause.setInterval(150);
        connect(&m_pause, &QTimer::timeout, this, &ChooserDialog::search);
        connect(m_search, &QLineEdit::textEdited, &m_pause, qOverload<>(&QTimer::start));
        connect(m_search, &EditBox::edited, this, [this](bool byEnter) {
            search();
            m_confirmed = byEnter;
            if (byEnter)
                m_search->selectAll();
        });
        // The first Enter confirms the text, the next one takes the highlighted row.
        connect(m_search, &EditBox::enterPressed, this, [this] {
            if (!std::exchange(m_confirmed, false))
                pickByEnter(m_grid->currentRow(), m_grid->currentColumn());
        });
    }

    QSize fittingSize() const
    {
        const int line = m_grid->verticalHeader()->defaultSectionSize();
        const int width = m_grid->horizontalHeader()->length() + m_grid->verticalScrollBar()->sizeHint().width() +
                          fontMetrics().horizontalAdvance("00000") + 50; // row numbers and margins
        return {qMax(line * 18, width), line * (m_frame.searches ? 18 : qBound(5, m_grid->rows().count(), 14) + 3)};
    }

    void search()
    {
        m_pause.stop();
        const QString text = m_search->text();
        if (text.isEmpty() || text == m_searched)
            return;
        m_searched = text;
        find('%' + text + '%');
    }

    void find(const QString &pattern)
    {
        m_grid->rows().load(m_frame.query, {gs_cac_name, pattern});
        m_grid->rows().sortBy(m_frame.sortedBy);
        m_count->setText(QStringLiteral("共 %1 条").arg(m_grid->rows().count()));
        if (isEmpty())
            return;
        const QString column = m_frame.picking.value(0, m_grid->visibleColumns().first().name);
        // A whole name means itself, although a longer one may come first.
        const QString typed = m_frame.searches ? pattern.mid(1, pattern.size() - 2) : m_frame.current;
        const int row = qMax(0, rowNamed(m_grid->rows(), column, typed));
        m_grid->setCurrentIndex(m_grid->rows().index(row, m_grid->rows().column(column)));
    }

    void pickByEnter(int row, const QString &column)
    {
        if (m_frame.enterPicks)
            pick(row, column);
    }

    void pick(int row, const QString &column)
    {
        if (row < 0)
            return;
        m_chosen = m_grid->rows().record(row);
        m_chosen->set("id", m_grid->rows().id(row));
        m_chosen->set("column", column);
        accept();
    }

    ChooserFrame m_frame;
    Grid *m_grid;
    EditBox *m_search = nullptr;
    QLabel *m_count = new QLabel;
    QTimer m_pause;
    QString m_searched;
    bool m_confirmed = false;
    std::optional<Record> m_chosen;
};

} // namespace

std::optional<Record> choose(const ChooserFrame &frame)
{
    ChooserDialog dialog(frame);
    if (dialog.isEmpty() && !frame.opensEmpty) {
        if (!frame.whenEmpty.isEmpty())
            tell(frame.whenEmpty);
        return {};
    }
    placeOnScreen(&dialog);
    dialog.exec();
    return dialog.chosen();
}
