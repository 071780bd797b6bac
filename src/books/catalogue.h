#pragma once

#include "books/kinds.h"

// These functions say what the lines of documents and the goods catalogue give one another.

// This placeholder fills an attribute that the goods don't have, such as a colour. An empty text in a line means the
// same. If somebody typed it, the catalogue takes it over. Otherwise (TypedCells) nothing was known when the line was
// filled, so the line takes over what the catalogue knows by the time of the save.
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

// Gives known goods the attributes that somebody typed in a line.
void describeGoods(const QString &spmc, const Record &typed);

// Returns a line for each goods that learnGoods adds.
Records newGoods(const Records &lines, const std::optional<Records> &replaced);

// Adds the goods that the catalogue lacks, and gives it the lines' purchase prices. Free goods give none, and a rebate
// gives none to goods that have a price. An amendment passes the lines that it replaces, and a deletion has no new
// ones. Where the catalogue still has the price of the replaced lines, it then takes that of the newest document.
void learnGoods(const GoodsRules &rules, const Records &lines, const std::optional<Records> &replaced);
