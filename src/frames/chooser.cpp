/*
 * Shows a modal list filled by the caller's find function and hands back the picked record. The
 * first pattern, the typing and Enter in the search box all lead to fill; the button, Enter in the
 * grid and double-clicks lead to pick, which keeps the record and closes the dialog. Leaving it in
 * another way gives no record.
 */
#include "frames/chooser.h"

#include "runtime/boxes.h"
#include "runtime/grid.h"
#include "runtime/window.h"

#include <QApplication>
#include <QDialog>
#include <QTimer>

namespace {

class ChooserDialog : public QDialog
{
public:
    explicit ChooserDialog(const ChooserFrame &frame)
        : QDialog(QApplication::activeWindow()), m_frame(frame), m_grid(new Grid(frame.columns)), m_search(new EditBox)
    {
        setWindowTitle(frame.title);
        m_grid->setObjectName("dw_1");
        m_grid->setColumnsHidden(frame.hidden);
        m_search->setObjectName("sle_1");
        // The box shows the pattern without its percent signs, so "%abc%" appears as "abc"; the
        // searches below put them back around the typed text.
        m_search->setText(QString(frame.pattern).remove('%'));
        m_search->setPlaceholderText(QStringLiteral("输入关键字查询"));
        m_search->setVisible(frame.searches);

        auto *take = button("cb_1", QStringLiteral("选择(&S)"));
        auto *leave = button("cb_2", QStringLiteral("关闭(&C)"));
        auto *layout = new QGridLayout(this);
        layout->addWidget(m_search, 0, 0, 1, 4);
        layout->addWidget(m_grid, 1, 0, 1, 4);
        layout->addWidget(m_note, 2, 0);
        layout->setColumnStretch(0, 1);
        if (frame.enterPicks)
            layout->addWidget(take, 2, 2);
        layout->addWidget(leave, 2, 3);
        take->setVisible(frame.enterPicks);
        resize(fontMetrics().averageCharWidth() * 110, fontMetrics().height() * 26);

        connect(take, &QPushButton::clicked, this, [this] { pick(m_grid->currentRow(), m_grid->currentColumn()); });
        connect(leave, &QPushButton::clicked, this, &QDialog::reject);
        connect(m_grid, &Grid::enterPressed, this, [this](int row, const QString &column) {
            if (m_frame.enterPicks)
                pick(row, column);
        });
        connect(m_grid, &Grid::cellDoubleClicked, this, [this](int row, const QString &column) {
            if (m_frame.picking.isEmpty() || m_frame.picking.contains(column))
                pick(row, column);
        });
        // The list follows the typing after a breath, so that fast fingers never wait for it.
        m_pause.setSingleShot(true);
        // Each edit restarts the single-shot timer, so the search runs once 150 ms have passed
        // without typing.
        m_pause.setInterval(150);
        connect(&m_pause, &QTimer::timeout, this, [this] { fill('%' + m_search->text() + '%'); });
        connect(m_search, &QLineEdit::textEdited, &m_pause, qOverload<>(&QTimer::start));
        connect(m_search, &EditBox::enterPressed, this, [this] {
            // Enter during the pause searches at once, so that go(0) meets the rows of the latest
            // text. Stopping the timer keeps the same search from running twice.
            if (m_pause.isActive())
                fill('%' + m_search->text() + '%');
            m_pause.stop();
            m_grid->go(0);
        });
        fill(frame.pattern);
        if (m_grid->rows().count() > 0)
            m_grid->setFocus();
    }

    const std::optional<Record> &chosen() const { return m_chosen; }

private:
    void fill(const QString &pattern)
    {
        m_grid->rows().load(m_frame.find(pattern));
        const int count = m_grid->rows().count();
        m_note->setText(count ? QStringLiteral("共 %1 条").arg(count) : m_frame.whenEmpty);
        // The leading columns may be hidden, so the cell is taken from the first visible one; at
        // least one column must stay visible.
        if (count)
            m_grid->setCurrentIndex(m_grid->rows().index(0, m_grid->rows().column(m_grid->visibleColumns().first().name)));
    }

    void pick(int row, const QString &column)
    {
        // A negative row means that there is none to pick, and the dialog stays open.
        if (row < 0)
            return;
        m_chosen = m_grid->rows().record(row);
        m_chosen->set("column", column);
        accept();
    }

    ChooserFrame m_frame;
    Grid *m_grid;
    EditBox *m_search;
    QLabel *m_note = new QLabel;
    QTimer m_pause;
    std::optional<Record> m_chosen;
};

} // namespace

std::optional<Record> choose(const ChooserFrame &frame)
{
    ChooserDialog dialog(frame);
    dialog.exec();
    // The result code of exec isn't needed, because m_chosen is set nowhere but in pick.
    return dialog.chosen();
}
