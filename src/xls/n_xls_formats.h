#pragma once

#include "distinct.h"
#include "n_xls_format.h"

// The formats of a workbook. Formats that look the same share one record, and so do their fonts.
class n_xls_formats
{
public:
    // The standard format always comes first.
    static constexpr quint16 standardXf = 15;

    n_xls_formats();

    // The index by which cells, rows and columns name the format.
    quint16 of_addformat(const n_xls_format &format);

    // Appends the records of all fonts, number formats, formats and of the one style.
    void of_store(QByteArray &stream) const;

private:
    quint16 numberFormatIndex(const n_xls_format &format);

    Distinct<QByteArray> fonts;
    Distinct<QString> numberFormats;
    Distinct<QByteArray> xfs;
};
