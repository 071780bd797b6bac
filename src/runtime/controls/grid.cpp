#include "runtime/controls/grid.h"

#include "runtime/controls/columnfitter.h"
#include "runtime/controls/pointing.h"
#include "runtime/controls/rawinput.h"
#include "runtime/controls/spelling.h"
#include "runtime/controls/typing.h"

#include <QAction>
#include <QApplication>
#include <QCompleter>
#include <QHeaderView>
#include <QInputMethod>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPainter>
#include <QPointer>
#include <QScrollBar>
#include <QStringListModel>

// The box over the current cell. It only knows keys; the grid knows what they mean.
class CellEditor : public QLineEdit, public TypedInto
{
public:
    explicit CellEditor(Grid *grid) : QLineEdit(grid->viewport()), m_grid(grid)
    {
        setObjectName("cellEditor");
        setFrame(false);
        hide();
        m_list.setCompletionMode(QCompleter::UnfilteredPopupCompletion);
        m_list.setMaxVisibleItems(12);
        m_list.setWidget(this);
        allowSpelling(m_list.popup());
        connect(&m_list, qOverload<const QString &>(&QCompleter::activated), this, [this](const QString &choice) {
            setText(choice);
            setModified(true);
            m_grid->acceptEdit();
            selectAll();
        });
        // While the list is open, Enter takes the highlighted choice. It mustn't replace what is typed.
        connect(this, &QLineEdit::textEdited, this, [this] {
            if (!Spelling::isOpen())
                m_list.popup()->hide();
        });
        m_arrow = addAction(arrowIcon(), QLineEdit::TrailingPosition);
        connect(m_arrow, &QAction::triggered, this, &CellEditor::drop);
    }

    // A list that is still open takes the focus with it, when the grid is already gone.
    ~CellEditor() override { m_grid = nullptr; }

    void begin(const QPersistentModelIndex &cell, QAbstractItemModel *choices)
    {
        m_list.popup()->hide(); // or its choice goes into another cell
        m_cell = cell;
        setAlignment(Qt::Alignment(cell.data(Qt::TextAlignmentRole).toInt()));
        if (m_list.model() != choices)
            m_list.setModel(choices);
        setText(cell.data(Qt::EditRole).toString());
        selectAll();
        m_pointing.begin(column().kind == Kind::Text ? Pointing::Name : Pointing::Figure);
        if (hasFocus())
            QGuiApplication::inputMethod()->update(Qt::ImEnabled); // The columns differ in that.
    }

    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override
    {
        const bool isOff = query == Qt::ImEnabled && m_cell.isValid() && column().scanned;
        return isOff ? QVariant(false) : QLineEdit::inputMethodQuery(query);
    }

    const QPersistentModelIndex &cell() const { return m_cell; }
    bool isOpen() const { return !isHidden(); } // also before its window shows

    void revert()
    {
        begin(m_cell, m_list.model());
        m_grid->placeEditor();
    }

    // Covers the cell. Where a figure or what is typed needs more room, the box reaches over the neighbouring cells.
    void cover(QRect place, bool leftwards)
    {
        const int room = parentWidget()->width();
        const QFontMetricsF font = fontMetrics();
        double letters = 0; // This runs at every key, and adding letters up is far quicker than shaping the text.
        for (const QChar letter : text())
            letters += font.horizontalAdvance(letter);
        const int needed = qMin(qCeil(letters) + 2 * ColumnFitter::Margin, room);
        const bool hidesText = needed + ColumnFitter::Arrow > place.width();
        const bool isWhole = isModified() || m_grid->isFigure(m_cell.column());
        const bool hasMouse = place.contains(parentWidget()->mapFromGlobal(QCursor::pos()));
        if (isWhole && needed > place.width() && place.left() >= 0 && place.left() < room) {
            place.moveLeft(qBound(0, leftwards ? place.right() + 1 - needed : place.left(), room - needed));
            place.setWidth(needed);
        }
        // The arrow covers the text of a narrow cell only for the mouse, and never takes the click of another cell.
        m_arrow->setVisible(m_list.model() && (!hidesText || (hasMouse && !isModified())));
        setGeometry(place);
    }

    // The input method shows its candidates below the cursor, so it must know where the box stands.
    void guideInputMethod()
    {
        const QPoint corner = mapTo(window(), QPoint());
        QGuiApplication::inputMethod()->setInputItemTransform(QTransform::fromTranslate(corner.x(), corner.y()));
        QGuiApplication::inputMethod()->setInputItemRectangle(rect());
        updateMicroFocus();
    }

    bool takeTyping() override
    {
        if (m_grid->refusesEdit())
            return false;
        m_grid->acceptEdit();
        return true;
    }

protected:
    bool event(QEvent *event) override
    {
        if (event->type() == QEvent::KeyPress) {
            const int key = static_cast<QKeyEvent *>(event)->key();
            if (key == Qt::Key_Tab || key == Qt::Key_Backtab) {
                m_grid->tab(key == Qt::Key_Backtab);
                return true;
            }
        }
        return QLineEdit::event(event);
    }

    void keyPressEvent(QKeyEvent *event) override
    {
        const bool wholeText = selectedText() == text();
        switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (m_list.popup()->isVisible())
                event->ignore(); // the list takes the highlighted choice
            else
                m_grid->enter();
            return;
        case Qt::Key_Escape:
            if (!isModified())
                break; // a dialog may want it
            return revert();
        case Qt::Key_F4:
            return drop();
        case Qt::Key_Down:
            if ((event->modifiers() & Qt::AltModifier) || !column().only.isEmpty())
                return drop();
            [[fallthrough]];
        case Qt::Key_Up:
            if (!m_list.popup()->isVisible())
                m_grid->climb(event->key() == Qt::Key_Up ? -1 : 1);
            return;
        case Qt::Key_PageUp:
        case Qt::Key_PageDown:
            return m_grid->climb(event->key() == Qt::Key_PageUp ? -10 : 10);
        case Qt::Key_Left:
        case Qt::Key_Right:
            // Until something is typed or the cursor set, the arrows walk from cell to cell.
            if (!wholeText || isModified())
                break;
            m_grid->step(event->key() == Qt::Key_Left ? -1 : 1);
            return;
        }
        QLineEdit::keyPressEvent(event);
    }

    void focusOutEvent(QFocusEvent *event) override
    {
        QLineEdit::focusOutEvent(event);
        if (m_grid && takeTypingOnLeaving(this, event) && window()->focusWidget() != this)
            hide();
    }

    void mousePressEvent(QMouseEvent *event) override
    {
        // A figure that lies below a long text gets the click.
        const QPersistentModelIndex below = m_grid->indexAt(mapToParent(event->position().toPoint()));
        if (below.isValid() && below != m_cell && m_grid->isFigure(below.column())) {
            const QPointer<Grid> grid = m_grid;
            if (takeTyping() && grid)
                grid->setCurrentIndex(below);
            return;
        }
        QLineEdit::mousePressEvent(event);
        emit m_grid->cellClicked(m_cell.row(), m_grid->currentColumn());
    }

    void mouseDoubleClickEvent(QMouseEvent *event) override
    {
        QLineEdit::mouseDoubleClickEvent(event);
        m_grid->acceptEdit();
        const QPointer<CellEditor> alive = this;
        emit m_grid->cellDoubleClicked(m_cell.row(), m_grid->currentColumn());
        if (alive)
            selectAll(); // Qt has selected a single word, or the digits before the point.
    }

    void enterEvent(QEnterEvent *) override
    {
        m_grid->placeEditor();
        emit m_grid->columnPointedAt(m_grid->currentColumn());
    }

    void leaveEvent(QEvent *) override { m_grid->placeEditor(); }

private:
    static QIcon arrowIcon()
    {
        QPixmap picture(32, 32);
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(QColor(0x60, 0x68, 0x70), 3));
        painter.drawPolyline(QPolygon({{9, 13}, {16, 20}, {23, 13}}));
        return picture;
    }

    const Column &column() const { return m_grid->rows().columns()[m_cell.column()]; }

    void drop()
    {
        if (!m_list.model())
            return;
        m_pointing.forgetClicks(); // The next one selects the whole text again, as in a box that has lost the focus.
        QAbstractItemView &list = *m_list.popup();
        m_list.setCompletionPrefix(text()); // The list opens at a name that begins so, unless it has the whole name.
        m_list.complete({0, 0, qMax(width(), widthOfChoices(list)), height()});
        const QModelIndex typed = typedChoice(*list.model(), text());
        list.setCurrentIndex(typed.isValid() ? typed : list.currentIndex()); // This selects it, too.
    }

    Grid *m_grid;
    QPersistentModelIndex m_cell;
    QCompleter m_list;
    QAction *m_arrow;
    Pointing m_pointing{this};
};

Grid::Grid(const QList<Column> &columns, QWidget *parent)
    : QTableView(parent), m_rows(new Rows(columns, this)), m_editor(new CellEditor(this)),
      m_fitter(new ColumnFitter(this))
{
    setModel(m_rows);
    setEditTriggers(NoEditTriggers);
    setSelectionBehavior(SelectRows);
    setSelectionMode(SingleSelection);
    setTabKeyNavigation(false);
    setMouseTracking(true);
    setWordWrap(false);
    setAlternatingRowColors(true);
    setHorizontalScrollMode(ScrollPerPixel);
    const int letter = fontMetrics().horizontalAdvance(QLatin1Char('0'));
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 10);
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    verticalHeader()->setDefaultAlignment(Qt::AlignCenter);
    horizontalHeader()->setHighlightSections(false);
    // Windows take their size from these widths. Once the grid shows, its contents decide.
    for (int c = 0; c < columns.size(); ++c) {
        const Column &column = columns[c];
        const int characters = column.width ? column.width : column.kind == Kind::Moment ? 17 : 11;
        setColumnWidth(c, qMax(letter * (characters + 2), fontMetrics().horizontalAdvance(column.caption) + 24));
        setColumnHidden(c, column.hidden);
        if (!column.only.isEmpty())
            setChoices(column.name, column.only);
    }
    connect(this, &QTableView::clicked, this,
            [this](const QModelIndex &cell) { emit cellClicked(cell.row(), m_rows->columns()[cell.column()].name); });
    connect(this, &QTableView::doubleClicked, this, [this](const QModelIndex &cell) {
        emit cellDoubleClicked(cell.row(), m_rows->columns()[cell.column()].name);
    });
    // A cell that code rewrites shows its new value also while it is the current one.
    connect(m_rows, &Rows::dataChanged, this, [this](const QModelIndex &cell) {
        if (m_editor->isOpen() && !m_editor->isModified() && m_editor->cell() == cell)
            openEditor();
    });
    connect(m_rows, &Rows::modelReset, this, &Grid::closeEditor);
    for (const auto signal : {&Rows::rowsInserted, &Rows::rowsRemoved}) // The placeholder comes and goes.
        connect(m_rows, signal, viewport(), qOverload<>(&QWidget::update));
    connect(m_rows, &Rows::rowsRemoved, this, [this] {
        if (!m_editor->cell().isValid())
            closeEditor();
    });
    m_editor->installEventFilter(m_fitter); // It is often under the mouse.
    connect(horizontalHeader(), &QHeaderView::sectionResized, this, &Grid::placeEditor);
    connect(m_editor, &QLineEdit::textChanged, this, &Grid::placeEditor);
}

void Grid::setEditable(bool editable)
{
    m_editable = editable;
    if (!editable)
        closeEditor();
}

void Grid::setPlaceholder(const QString &text)
{
    m_placeholder = text;
    viewport()->update();
}

void Grid::inviteToAdd(const QString &button)
{
    setPlaceholder(QStringLiteral("按【%1】添加一行").arg(button));
}

void Grid::setChoices(const QString &column, const QStringList &choices)
{
    m_rows->column(column); // checks the name
    QStringListModel *&list = m_choices[column];
    if (!list)
        list = new QStringListModel(this);
    list->setStringList(choices);
    if (m_editor->isOpen())
        openEditor(); // the list may be that of the current cell
}

QStringList Grid::choices(const QString &column) const
{
    const QStringListModel *list = m_choices.value(column);
    return list ? list->stringList() : QStringList();
}

void Grid::setColumnsHidden(const QStringList &columns, bool hidden)
{
    for (const QString &column : columns)
        setColumnHidden(m_rows->column(column), hidden);
    m_fitter->contentsChanged();
}

QList<Column> Grid::visibleColumns() const
{
    QList<Column> result;
    for (int place = 0; place < m_rows->columns().size(); ++place) {
        const int c = horizontalHeader()->logicalIndex(place);
        if (!isColumnHidden(c))
            result << m_rows->columns()[c];
    }
    return result;
}

QString Grid::currentColumn() const
{
    const QModelIndex cell = currentIndex();
    return cell.isValid() ? m_rows->columns()[cell.column()].name : QString();
}

void Grid::go(int row, const QString &column)
{
    int c = column.isEmpty() ? -1 : m_rows->column(column);
    if (m_rows->count() == 0)
        return;
    for (int place = 0; c < 0 && place < m_rows->columns().size(); ++place) {
        if (!isColumnHidden(horizontalHeader()->logicalIndex(place)))
            c = horizontalHeader()->logicalIndex(place);
    }
    const QPointer<Grid> alive = this;
    setCurrentIndex(m_rows->index(qBound(0, row, m_rows->count() - 1), c));
    if (!alive)
        return;
    if (!holdsFocus())
        setFocus();
    openEditor();
}

void Grid::setCurrentRow(int row)
{
    const QList<Column> visible = visibleColumns();
    if (!visible.isEmpty())
        setCurrentIndex(m_rows->index(row, m_rows->column(visible.first().name)));
}

void Grid::setFilter(const Conditions &conditions)
{
    const int position = m_rows->position(currentRow());
    m_rows->setFilter(conditions);
    setCurrentRow(qMax(0, m_rows->rowAt(position)));
}

bool Grid::isEditable(const QModelIndex &cell) const
{
    return m_editable && cell.isValid() && !m_rows->columns()[cell.column()].readOnly &&
           !isColumnHidden(cell.column()) && (!m_mayEdit || m_mayEdit(cell.row()));
}

bool Grid::isFigure(int column) const
{
    return m_rows->columns()[column].kind != Kind::Text;
}

// Where people type, the way from cell to cell leads past those that they can't change.
bool Grid::isPassedOver(int column) const
{
    return isColumnHidden(column) || (m_editable && m_rows->columns()[column].readOnly);
}

bool Grid::isTyping() const
{
    return m_editor->isOpen() && m_editor->isModified();
}

// Also while another window is in front: after a picker the desktop takes a moment to give the keys back.
bool Grid::holdsFocus() const
{
    const QWidget *focused = window()->focusWidget();
    return focused == this || focused == m_editor;
}

void Grid::openEditor()
{
    const QModelIndex cell = currentIndex();
    if (isTyping() && m_editor->cell() == cell) {
        if (holdsFocus())
            m_editor->setFocus();
        return;
    }
    if (!isEditable(cell) || !holdsFocus())
        return closeEditor();
    m_editor->begin(cell, m_choices.value(m_rows->columns()[cell.column()].name));
    m_editor->show();
    placeEditor();
    m_editor->setFocus();
}

void Grid::closeEditor()
{
    if (!m_editor->isOpen())
        return;
    m_editor->setModified(false);
    if (holdsFocus())
        setFocus(); // hiding the box would hand the focus to some other widget
    m_editor->hide();
}

void Grid::placeEditor()
{
    if (!m_editor->isOpen() || !m_editor->cell().isValid())
        return;
    const QRect place = visualRect(m_editor->cell());
    const int next = columnAt(place.right() + 2); // Without its first digits, a figure would read as a smaller one.
    m_editor->cover(place, next >= 0 && isFigure(next));
}

// True, after a message, when what is being typed is no value of its column; the old one is back then.
bool Grid::refusesEdit()
{
    if (!isTyping() || !m_editor->cell().isValid())
        return false;
    const Column &column = m_rows->columns()[m_editor->cell().column()];
    const QString text = m_editor->text();
    if (text.trimmed().isEmpty() || Rows::typed(column, text).isValid())
        return false;
    m_editor->revert();
    if (column.kind == Kind::Number || column.kind == Kind::Integer)
        refuseNumber(text, column.tooLarge);
    else
        refuseTyping(text, column.kind == Kind::Moment ? QStringLiteral("日期") : column.caption);
    return true;
}

bool Grid::acceptEdit()
{
    if (!isTyping() || refusesEdit())
        return false;
    const QPersistentModelIndex cell = m_editor->cell();
    m_editor->setModified(false); // from here on a nested call finds nothing to take
    if (!cell.isValid())
        return false;
    const int row = cell.row();
    const Column &column = m_rows->columns()[cell.column()];
    const QString text = m_editor->text(), old = cell.data(Qt::EditRole).toString();
    const QVariant value = Rows::typed(column, m_tidy && text != old ? m_tidy(column.name, text) : text);
    if (!value.isValid() || Rows::same(value, m_rows->cell(row, column.name))) {
        m_editor->revert();
        emit cellRetyped(row, column.name);
        return false;
    }
    m_rows->set(row, column.name, value);
    emit cellEdited(row, column.name);
    return true;
}

void Grid::currentChanged(const QModelIndex &current, const QModelIndex &previous)
{
    const QPointer<Grid> alive = this;
    acceptEdit();
    if (!alive)
        return;
    QTableView::currentChanged(currentIndex(), previous); // the edit's receiver may have gone elsewhere
    openEditor();
    if (current.row() != previous.row())
        emit currentRowChanged(currentRow());
}

void Grid::enter()
{
    const int row = currentRow();
    if (row < 0 || refusesEdit())
        return;
    const QString column = currentColumn();
    const QPointer<Grid> alive = this;
    const bool edited = acceptEdit();
    if (!alive)
        return;
    emit enterPressed(row, column, edited);
    if (alive && m_editable && isVisible() && holdsFocus() && currentRow() == row && currentColumn() == column)
        nextCell();
}

void Grid::climb(int rows)
{
    if (!refusesEdit())
        go(currentRow() + rows, currentColumn());
}

void Grid::tab(bool back)
{
    const bool addsLine = m_tabAddsLine && !back;
    const QPointer<Grid> alive = this;
    if ((addsLine && RawInput::isKeyHeld()) || !m_editor->takeTyping() || !alive)
        return;
    if (addsLine)
        emit lineWanted();
    else if (!step(back ? -1 : 1))
        leave(back);
}

// Past the last cell, on to the next box or button.
void Grid::leave(bool back)
{
    QWidget *next = this;
    do {
        next = back ? next->previousInFocusChain() : next->nextInFocusChain();
    } while (next != this && (isAncestorOf(next) || next->isWindow() || !next->isVisible() || !next->isEnabled() ||
                              !(next->focusPolicy() & Qt::TabFocus)));
    next->setFocus(back ? Qt::BacktabFocusReason : Qt::TabFocusReason);
}

void Grid::nextCell()
{
    step(1);
}

bool Grid::step(int cells)
{
    const QModelIndex from = currentIndex();
    if (!from.isValid())
        return false;
    const int columns = int(m_rows->columns().size());
    int row = from.row();
    int place = horizontalHeader()->visualIndex(from.column());
    do {
        place += cells;
        if (place < 0 || place >= columns) {
            row += cells;
            place = cells < 0 ? columns - 1 : 0;
        }
        if (row < 0 || row >= m_rows->count())
            return false;
    } while (isPassedOver(horizontalHeader()->logicalIndex(place)));
    go(row, m_rows->columns()[horizontalHeader()->logicalIndex(place)].name);
    return true;
}

bool Grid::event(QEvent *event)
{
    if (event->type() == QEvent::KeyPress && m_editable && (m_rows->count() > 0 || m_tabAddsLine)) {
        const int key = static_cast<QKeyEvent *>(event)->key();
        if (key == Qt::Key_Tab || key == Qt::Key_Backtab) {
            tab(key == Qt::Key_Backtab);
            return true;
        }
    }
    if (event->type() != QEvent::FocusIn)
        return QTableView::event(event);
    // The grid passes the focus on to its editor, and after that Qt gives the input method the grid's own place.
    const QPointer<CellEditor> editor = m_editor;
    const bool handled = QTableView::event(event);
    if (editor && editor->hasFocus())
        editor->guideInputMethod();
    return handled;
}

void Grid::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
        enter();
    else
        QTableView::keyPressEvent(event);
}

void Grid::focusInEvent(QFocusEvent *event)
{
    QTableView::focusInEvent(event);
    if (event->reason() == Qt::TabFocusReason && !currentIndex().isValid())
        go(0);
    else
        openEditor();
}

// The slightest movement during a click would count as a drag into another column if the columns just made room.
void Grid::mouseMoveEvent(QMouseEvent *event)
{
    if (event->buttons())
        return;
    QTableView::mouseMoveEvent(event);
    const QModelIndex cell = indexAt(event->position().toPoint());
    if (cell.isValid())
        emit columnPointedAt(m_rows->columns()[cell.column()].name);
}

void Grid::scrollContentsBy(int dx, int dy)
{
    QTableView::scrollContentsBy(dx, dy);
    placeEditor();
}

void Grid::showEvent(QShowEvent *event)
{
    QTableView::showEvent(event);
    m_fitter->fit();
}

void Grid::resizeEvent(QResizeEvent *event)
{
    m_fitter->fit();
    QTableView::resizeEvent(event);
}

void Grid::paintEvent(QPaintEvent *event)
{
    QTableView::paintEvent(event);
    if (m_rows->count() > 0)
        return;
    QPainter painter(viewport());
    painter.setPen(QGuiApplication::palette().placeholderText().color());
    painter.drawText(viewport()->rect(), Qt::AlignCenter | Qt::TextWordWrap, m_placeholder);
}

void Grid::updateGeometries()
{
    QTableView::updateGeometries();
    placeEditor();
}
