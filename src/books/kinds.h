#pragma once

#include "books/session.h"
#include "runtime/data/database.h"

// The movements of the opening stock have this text in "types", and an empty document number.
inline const QString OpeningStockKind = QStringLiteral("期初库存");
// The lines of a stocktaking have one of these in "flag".
inline const QString Gain = QStringLiteral("增加库存"), Loss = QStringLiteral("减少库存");

// Defines an amount column of a line as price × quantity, times the discount factor "zk" if it is discounted.
struct LineAmount {
    QString column, price;
    bool discounted = false;
};

// Defines a stock movement of a line. The stock changes by quantity × factor, and the two named columns hold the
// warehouse and the unit cost.
struct LineMovement {
    QString warehouse, cost;
    int factor = 1;
};

// These rules say how the lines of a goods document are calculated and posted.
struct GoodsRules {
    enum Sign {
        AsTyped,
        Returned, // Quantities, amounts and costs are negative, whatever the user typed.
        ByFlag    // They are negative unless "flag" says Gain.
    };
    // proposals.h explains these.
    enum Price { Catalogue, Material, Supplier, Production, Client, ClientReturn, Repair };

    QString quantity;
    QList<LineAmount> amounts; // The last one is the line's final amount.
    QList<LineMovement> movements = {};
    QString ledger = {};       // This table records the party's debt.
    QString learntPrice = {};  // This column updates the catalogue's purchase price.
    bool repeatsPrice = false; // That price is usually the catalogue's own, so no correction brings it back.
    bool reprices = false;     // That price was confirmed, so it may also be 0 or negative.
    QString totalColumn = QStringLiteral("je_sum"); // The header keeps the lines' total here.
    QString moverColumn = {}; // This column of the header names who moved the goods, if it isn't the operator.
    Sign sign = AsTyped;
    Price price = Catalogue;
    int firstQuantity = 1;     // A new line starts with this quantity.
    bool repeatsLine = false;  // A new line copies the previous one.
    bool percentages = true;   // A discount typed above 1 is read as tenths or hundredths.
    bool learnsNames = true;   // A save adds new goods, parties and other names to their lists.
    bool notesBalance = false; // The remark states the party's balance before and after.
    bool timed = true;         // If false, lines and movements get the day of the save and no time.

    bool sells() const { return amounts.last().price == "spsj"; } // Is true if the lines have selling prices.
};

// Applies the sign rules of the document kind to a line and calculates its amounts.
void countLine(const GoodsRules &rules, Record &line);
// Returns the sum of the lines' final amounts, or null if one of them is missing.
Decimal totalOf(const GoodsRules &rules, const Records &lines);

// A document of some kinds stays open until it is settled. It posts nothing until then, and it can't be amended or
// deleted afterwards.
struct Settlement {
    QString column, text; // The header of a settled document has this text in this column.
    QString refusal;      // This refuses a change, with the number for "%1".
};

// Describes one kind of document. Entry, amendment, lists, reports and deletion all read these descriptions.
struct DocumentKind {
    QString name;        // The column "types" holds this text; a voucher may hold any of types.
    QStringList types;   // All these texts denote the kind.
    QString window;      // This window enters a new document.
    QString amendWindow; // This window opens a stored document by its number.
    QString header = {}; // header and lines name its tables; either may be empty.
    QString lines = {};
    QString party = {}; // It is "客户" (client), "供货商" (supplier) or empty.
    Right right;
    QString refusal;
    QString paper;                 // Messages call the document by this name.
    bool needsModifyRight = false; // Amending or deleting also needs rt_doc_modify.
    QStringList moreLines = {};
    QString deleted = {}; // This message confirms a deletion.
    std::optional<Settlement> settlement = {};
    GoodsRules goods = {}; // Only documents with goods lines have these.

    QStringList tables() const; // Returns its own tables, without the ledgers.
    bool headerHas(const QString &column) const;
    bool isPaid() const { return headerHas("ready_money"); } // Is true if it records a payment.
};

const QList<DocumentKind> &documentKinds();
const DocumentKind &documentKind(const QString &types); // Finds a kind by any text in its types.

// Returns the key of the document's header row or first line, or 0 if the document is not stored.
qint64 storedVersion(const DocumentKind &kind, const QString &number);
bool isStored(const DocumentKind &kind, const QString &number);
bool isSettled(const DocumentKind &kind, const QString &number);
void checkUnsettled(const DocumentKind &kind, const QString &number); // Throws the refusal as a DatabaseError.
Records storedRows(const QString &table, const QString &number); // Returns a document's rows in one table, in order.
