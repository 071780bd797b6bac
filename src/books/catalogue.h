#pragma once

#include "books/kinds.h"

// These functions say what the lines of documents and the goods catalogue give one another.

// This placeholder fills an attribute that the goods don't have, such as a colour.
inline const QString NoValue = QStringLiteral("--");

// These four attributes tell the variants of one goods apart.
inline const QStringList Attributes = {"spbh", "spys", "ggxh", "splb"};
// The catalogue describes goods by these and their unit.
inline const QStringList Description = Attributes + QStringList("spdw");

// Puts "--" into those that are empty. Otherwise the stock of one variant would be counted as that of two.
Record withAttributes(Record line);

// A line can be older than the description of its goods. This gives the listed columns, which say nothing yet, the
// values that the catalogue has now. The attributes stay if the goods have stock under them, since the line then
// means that variant.
void catchUpWithCatalogue(Record &line, const QStringList &blanks);

// Returns the stored line that an edited line came from. That is the one with its "id", unless it names other goods.
std::optional<Record> earlierVersion(const Record &line, const Records &stored);

// Writes what the lines say of their goods into the catalogue, and adds the goods that it lacks. An attribute that
// is empty says nothing. If the lines replace stored ones, they give only the values that were changed, and no price
// where a later document has given one.
void learnGoods(const GoodsRules &rules, const Record &document, const Records &lines,
                const std::optional<Records> &replaced);
