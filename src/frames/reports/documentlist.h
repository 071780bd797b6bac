#pragma once

#include "books/kinds.h"
#include "frames/reports/query.h"

// Describes a lower grid with the rows that belong to the current document.
struct Pane {
    QString columns; // They are written as those of a view.
    QString control = QStringLiteral("dw_2");
    QString table = {}; // By default this is the table of lines of the document's kind.
    // A select in brackets takes the place of the table. It may name :set and every column of the current row.
    QString from = {};
    QString order = QStringLiteral("idbh,id");
};

// What a list says about deleting a kind of document, where it differs from the usual texts.
struct DeleteWording {
    QString refusal = {};
    QString refusalTitle = {};
    QString questionTitle = {};
};

// Describes a list of stored documents, one to a row.
struct DocumentListFrame {
    // Says when a missing right is reported although there is no current row.
    enum Refusing { Never, ToDelete, Always };

    QueryFrame query;
    QString types = {}; // This is the documents' kind. Without it, each row names its own in "types".
    QList<Pane> panes = {};
    bool panesSideBySide = false; // Otherwise one is below the other.
    QStringList summaries = {};   // The views of these names list no documents, so they hide the panes.
    bool printsList = false;      // The print button prints the list, although a pane shows a document.
    Refusing refusesWithoutRow = Never;
    QString reopenTitle = {};                    // A refusal to reopen has this title.
    QHash<QString, DeleteWording> deleting = {}; // The key is the name of the kind.
    bool queriesAfterDelete = true;              // Otherwise the row just leaves the list.
    QString reopen = "cb_3", remove = "cb_4";    // The buttons have these names.
};

inline const QString ModifyRefusal = QStringLiteral("您没有单据修改操作权限!");
inline const QString ReopenHint = QStringLiteral("提示：双击单据，可以打开修改。");

// From this list the user reopens, deletes and prints stored documents.
class DocumentList : public QueryWindow
{
public:
    explicit DocumentList(const DocumentListFrame &frame);

    virtual void reopen();
    void remove();
    void print() override; // Prints the current document if a pane shows it, and otherwise the list.

protected:
    enum Action { Reopen, Delete };
    virtual bool mayDo(Action action, const DocumentKind &kind); // Shows the refusal itself.
    virtual DeleteWording deleteWording(const DocumentKind &kind) const { return m_frame.deleting.value(kind.name); }
    virtual void removed();                 // A deleted document's row has left the list.
    virtual void doubleClickedBesideRows(); // The click hit the heading or the room below the last row.

    void activate() override;
    void rowChanged() override;
    bool eventFilter(QObject *viewport, QEvent *event) override;

    void dropCurrentRow();            // Takes the row out of the list, which makes its neighbour the current one.
    QString number() const;           // Returns the current document's number, or an empty text.
    const DocumentKind *kind() const; // Returns null when the current row is no document.

private:
    bool listsDocuments() const { return !m_frame.summaries.contains(view().control); }
    const DocumentKind *kindToChange(Action action);
    void fill(Rows &rows, const Pane &pane) const;

    const DocumentListFrame m_frame;
    QList<Grid *> m_panes;
};

void registerDocumentList(const QString &name, const DocumentListFrame &frame);
