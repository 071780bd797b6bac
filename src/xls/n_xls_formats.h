#pragma once

#include "distinct.h"
#include "n_xls_format.h"

#include <optional>

// The formats of a workbook. Formats that look the same share one record, and so do their fonts.
class n_xls_formats
{
public:
    // The standard format always comes first.
    static constexpr quint16 standardXf = 15;

    n_xls_formats();

    // The index by which cells, rows and columns name the format; none when the workbook has no room for it.
    std::optional<quint16> of_addformat(const n_xls_format &format);
    // Returns that index if the format was added before. It adds nothing.
    std::optional<quint16> of_findxf(const n_xls_format &format) const;

    void of_storeallfonts(QByteArray &stream) const;
    void of_storeallnumformats(QByteArray &stream) const;
    void of_storeallxfs(QByteArray &stream) const;

private:
    quint16 numberFormatIndex(const n_xls_format &format);

    Distinct<QByteArray> fonts;
    Distinct<QString> numberFormats;
    Distinct<std::pair<QByteArray, qint16>> xfs; // the record and the key flag
};
