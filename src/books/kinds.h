#pragma once

#include "books/session.h"

#include <QList>

// An amount of a goods line: price × quantity, and × "zk" when it is discounted.
struct LineAmount {
    QString column, price;
    bool discounted = false;
};

// What a line does to the stock: its quantity × factor, in the warehouse and at the unit cost that
// stand in these columns.
struct LineMovement {
    QString warehouse, cost;
    int factor = 1;
};

// How the lines of a goods document count.
struct GoodsRules {
    enum Sign {
        AsTyped,
        Returned, // quantities, amounts and costs are negative, whatever was typed
        ByFlag    // negative unless "flag" says 增加库存
    };
    enum Price { Purchase, Client, EarlierSale }; // what newly chosen goods start with

    QString quantity;
    QList<LineAmount> amounts; // the last is what the line comes to
    QList<LineMovement> movements = {};
    QString ledger = {};      // of the party's debt
    QString learntPrice = {}; // the column that becomes the catalogue's purchase price
    Sign sign = AsTyped;
    Price price = Purchase;
    int firstQuantity = 1;     // of a new line
    bool repeatsLine = false;  // a new line is a copy of the last
    bool percentages = true;   // a discount typed above 1 is one
    bool learnsNames = true;   // new goods, parties and other names enter their lists
    bool notesBalance = false; // the remark tells what the party owed before and owes after
    bool timed = true;         // false: lines and movements bear the day of the save, without a time
};

// The table of document kinds. Entry, amendment, lists, reports and deletion read it.
struct DocumentKind {
    QString name;        // its text in the column "types"; of vouchers, the first of several
    QStringList types;   // all texts that stand for it
    QString window;      // enters a new one
    QString amendWindow; // opens a stored one, given its number
    QString header = {}; // tables; empty when it has none
    QString lines = {};
    QString party = {}; // "客户", "供货商" or none
    Right right;
    QString refusal;
    QString paper;                 // what a question calls one of them
    bool needsModifyRight = false; // to amend or delete: rt_doc_modify as well
    QStringList moreLines = {};
    QString deleted = {};  // said when one was deleted
    GoodsRules goods = {}; // of documents with goods lines

    QStringList tables() const; // its own, besides the ledgers
    bool headerHas(const QString &column) const;
    bool isPaid() const { return headerHas("ready_money"); } // money changes hands with it
};

const QList<DocumentKind> &documentKinds();
const DocumentKind &documentKind(const QString &types); // by any of its texts

bool isStored(const DocumentKind &kind, const QString &number);

// Removes a stored document with everything it wrote, as one transaction.
void deleteDocument(const DocumentKind &kind, const QString &number);
