#pragma once

#include <QStringList>
#include <functional>

// Separates the items of a heading or of a line of sums, each of which is a caption with its figure.
inline const QString Gap = QStringLiteral("　　");

// Breaks a text into lines at its line feeds and gaps, with as many items on each line as fit. An item that doesn't fit
// alone gets a line of its own.
QStringList brokenAtGaps(const QString &text, const std::function<bool(const QString &line)> &fits);
