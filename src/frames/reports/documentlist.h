#pragma once

#include "books/kinds.h"
#include "frames/reports/query.h"

// A lower grid with what belongs to the current document.
struct Pane {
    QString columns; // as those of a view
    QString control = QStringLiteral("dw_2");
    QString table = {}; // empty: the lines of the document's kind
};

// What a list says about deleting a kind of document, where that isn't the usual.
struct DeleteWording {
    QString refusal = {};
    QString refusalTitle = {};
    QString questionTitle = {};
};

// A list of stored documents, one to a row.
struct DocumentListFrame {
    // When a missing right is told although there is no current row.
    enum Refusing { Never, ToDelete, Always };

    QueryFrame query;
    QString types = {}; // the kind; empty: each row tells its own, in the column "types"
    QList<Pane> panes = {};
    Refusing refusesWithoutRow = Never;
    QString reopenTitle = {};                    // of a refusal
    QHash<QString, DeleteWording> deleting = {}; // by the kind's name
    bool queriesAfterDelete = true;              // false: the row just leaves the list
    QString reopen = "cb_3", remove = "cb_4";    // the buttons' names
};

inline const QString ModifyRefusal = QStringLiteral("您没有单据修改操作权限!");
inline const QString ReopenHint = QStringLiteral("提示：双击单据，可以打开修改。");

class DocumentList : public QueryWindow
{
public:
    explicit DocumentList(const DocumentListFrame &frame);

    void reopen();
    void remove();
    void print() override; // the current document where its lines are shown, else the list
    // Goes to the document that bears the number, whatever its day; or to the first one listed that names
    // such a party or such goods, and to the next when the same is sought again.
    bool find(const QString &text);

protected:
    enum Action { Reopen, Delete };
    virtual bool mayDo(Action action, const DocumentKind &kind); // says the refusal itself

    void activate() override { reopen(); }
    void rowChanged() override;
    bool eventFilter(QObject *viewport, QEvent *event) override;

    QString number() const; // of the current row; empty when there is none
    const DocumentKind *kind() const { return kindAt(grid()->currentRow()); }

private:
    const DocumentKind *kindAt(int row) const; // null when the row is no document
    const DocumentKind *kindToChange(Action action);
    QString numberColumn() const;
    int rowNumbered(const QString &number);
    int nextRowNaming(const QString &text) const;
    QSet<QString> documentsWith(const QString &goods) const;

    const DocumentListFrame m_frame;
    QList<Grid *> m_panes;
    QString m_sought;
};

void registerDocumentList(const QString &name, const DocumentListFrame &frame);
