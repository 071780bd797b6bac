#pragma once

#include <QDateTime>
#include <QStringList>

// A date or a time of day that somebody is typing, section by section. It stands there just as it was typed, so
// Backspace takes back the last key, and whoever reads the box knows what it will hold. A section that can take no more
// digits leads on to the next. A whole date may be typed in any section.
class TypedDate
{
public:
    TypedDate(const QString &format, const QDateTime &before);

    void goTo(int section); // What is typed next replaces that section.
    void type(QChar key);
    void erase();
    void clearSection();                   // Does nothing where something has been typed.
    void replaceAll(const QString &typed); // Stands for an edit by mouse or menu.

    int section() const { return layout().section; }
    int sectionAt(int position) const;
    QString text() const;
    std::pair<int, int> selection() const; // Returns the start and the length.

    const QDateTime &before() const { return m_before; }
    QDateTime value() const; // Returns null if that is no date.
    QString typed() const;   // Returns the keys, or the text if they were typed in several places.

private:
    struct Layout {
        QStringList fields;
        int section;
        bool isWaiting; // The section is selected, to be typed over.
    };
    Layout spread(int start, QStringList fields) const;
    Layout layout() const;
    QString textBefore(int section, const QStringList &fields) const;
    QDateTime read(const QStringList &fields) const;
    bool isCutShort() const;
    void goBackInto(int section);

    QDateTime m_before;
    QString m_letters;    // Each stands for a section, such as y for the year.
    QStringList m_gaps;   // These stand around the sections, such as "-".
    QStringList m_fields; // They hold what stood there before the keys.
    int m_start = 0;      // The first key went into this section.
    QString m_keys;
    bool m_hasMoved = false;
};
