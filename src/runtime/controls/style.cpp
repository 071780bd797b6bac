/*
 * Gives the whole program one look that doesn't depend on the desktop's theme. applyStyle sets the
 * Fusion style, the font and a full palette on the application, and then lays the sheet over them,
 * so widgets without a rule in the sheet take their colours from the palette. Both use the same
 * blue, 2f6f9f, and the same dark text, 14242f, so change such a colour in both places. Last, it
 * loads Qt's own texts in Chinese.
 */
#include "runtime/controls/style.h"

#include <QApplication>
#include <QFont>
#include <QLibraryInfo>
#include <QPalette>
#include <QStyleFactory>
#include <QTranslator>

// Where two rules fit equally well, the later one wins, so the order counts: a default button that
// is disabled turns grey because the disabled rule stands below the default one. A rule with an
// object name is stronger than one with a state, so cellEditor keeps its two-pixel border while it
// has the focus.
static constexpr char Sheet[] = R"(
QPushButton { padding: 5px 14px; border: 1px solid #b9c3cd; border-radius: 4px; background: #fdfdfe; }
QDialogButtonBox QPushButton { min-width: 56px; }
QPushButton:hover { border-color: #2f6f9f; background: #eef5fa; }
QPushButton:focus { border: 1px solid #2f6f9f; }
QPushButton:pressed { background: #dbe8f2; }
QPushButton:default { background: #2f6f9f; border-color: #2f6f9f; color: white; }
QPushButton:default:hover, QPushButton:default:focus { background: #245a83; border-color: #14242f; }
QLineEdit, QComboBox, QDateTimeEdit { padding: 3px 5px; border: 1px solid #b9c3cd; border-radius: 3px; background: white; }
QLineEdit:focus, QComboBox:focus, QDateTimeEdit:focus { border-color: #2f6f9f; }
QPushButton:disabled, QLineEdit:disabled, QComboBox:disabled, QDateTimeEdit:disabled { color: #9aa4ad; background: #f2f4f6; }
QComboBox { selection-background-color: #2f6f9f; selection-color: white; }
QComboBox::drop-down, QDateTimeEdit::drop-down { border: 0; width: 20px; }
QComboBox::down-arrow, QDateTimeEdit::down-arrow { image: url(:/runtime/arrow.png); width: 10px; height: 6px; }
QDateTimeEdit::up-button, QDateTimeEdit::down-button { border: 0; width: 20px; }
QDateTimeEdit::up-arrow { image: url(:/runtime/arrowup.png); width: 10px; height: 6px; }
QLineEdit#cellEditor { padding: 0 3px; border: 2px solid #2f6f9f; border-radius: 0; }
QTableView { gridline-color: #dfe5ea; border: 1px solid #c5ced6; selection-background-color: #d5e6f3;
             selection-color: #14242f; alternate-background-color: #f7f9fb; }
QHeaderView::section { background: #e9eef2; border: 0; border-right: 1px solid #cfd7de;
                       border-bottom: 1px solid #c5ced6; padding: 4px 6px; }
QTableCornerButton::section { background: #e9eef2; border: 0; border-right: 1px solid #cfd7de;
                              border-bottom: 1px solid #c5ced6; }
QCalendarWidget { min-width: 17em; min-height: 12em; }
QListWidget { border: 1px solid #c5ced6; border-radius: 4px; background: white; outline: 0; }
QListWidget::item { padding: 6px 10px; border: 0; }
QListWidget::item:selected { background: #2f6f9f; color: white; }
QGroupBox { border: 1px solid #cfd7de; border-radius: 4px; margin-top: 10px; padding-top: 8px; }
QGroupBox::title { subcontrol-origin: margin; left: 10px; padding: 0 4px; color: #2f6f9f; }
)";

void applyStyle(QApplication &application)
{
    application.setStyle(QStyleFactory::create("Fusion"));
    QFont font("Noto Sans CJK SC");
    font.setPointSize(10);
    application.setFont(font);

    QPalette colours(QColor(0xf3, 0xf5, 0xf7)); // whole, or a dark desktop's colours show through
    for (const auto role : {QPalette::Text, QPalette::WindowText, QPalette::ButtonText}) {
        colours.setColor(role, QColor(0x14, 0x24, 0x2f));
        // The call above sets the role for all groups, disabled too, so the grey must come after
        // it.
        colours.setColor(QPalette::Disabled, role, QColor(0x7d, 0x89, 0x93));
    }
    colours.setColor(QPalette::Base, Qt::white);
    colours.setColor(QPalette::Link, QColor(0x2f, 0x6f, 0x9f));
    colours.setColor(QPalette::Highlight, QColor(0x2f, 0x6f, 0x9f));
    colours.setColor(QPalette::HighlightedText, Qt::white);
    colours.setColor(QPalette::PlaceholderText, QColor(0x8a, 0x96, 0xa0));
    application.setPalette(colours);
    application.setStyleSheet(Sheet);

    // The application owns the translator, which must live as long as it is installed. If the file
    // can't be loaded, Qt's texts stay as they are.
    auto *texts = new QTranslator(&application);
    if (texts->load("qtbase_zh_CN", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        application.installTranslator(texts);
}
