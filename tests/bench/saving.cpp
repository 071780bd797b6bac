#include "measuring.h"

#include "../shop.h"

static const Subject subject("saving", [] {
    const Shop shop;
    const QString number = "99991231-0001";
    const DocumentKind &sale = documentKind(QStringLiteral("销售"));
    deleteDocument(sale, number); // An interrupted run may have left it.

    // Ten lines of goods that sell, to a client who buys.
    QRandomGenerator dice(7);
    Records lines = shop.lines(sale, 10, dice);
    Record header = shop.header(sale, 0, dice);
    header.set("bh", number);
    header.set("rq", QDateTime::currentDateTime());
    header.set("ready_money", Decimal(100));
    saveDocument(sale, header, lines, Saving::New);
    const auto rows = rowsOfDocument(number);
    deleteDocument(sale, number);

    measure({"save a sale of ten lines", [&] { saveDocument(sale, header, lines, Saving::New); },
             [&] { bareStore(rows, false); }, [&] { deleteDocument(sale, number); }});
    // The window hands the poster the lines that it has loaded.
    measure({"amend it", [&] { saveDocument(sale, header, lines, overStored(sale, number)); },
             [&] { bareStore(rows, true); }, [&] { lines = storedRows(sale.lines, number); }});
    deleteDocument(sale, number);
});
