#pragma once

#include "drawings.h"
#include "n_cst_sst.h"
#include "n_xls_formats.h"
#include "n_xls_worksheet.h"

#include <QStringList>

#include <array>
#include <functional>
#include <memory>

// A workbook for spreadsheet programs (BIFF8, ".xls"), written in one go:
//
//     n_xls_workbook book(warn);
//     if (!book.of_openfile(path))
//         return;
//     n_xls_worksheet *sheet = book.of_addworksheet();
//     sheet->of_get_cell(1, 1).value = 12.5;
//     book.of_close();
//
// An operation that fails returns false (or null) and has told why through the message function.
class n_xls_workbook
{
public:
    using Message = std::function<void(const QString &text, const QString &title)>;

    explicit n_xls_workbook(Message message);
    ~n_xls_workbook();

    // A file that is there already stays as it is until of_close() has written the new one beside it.
    bool of_openfile(const QString &path);
    bool of_close();

    // Without a name the sheet is called "Sheet1" and so on. The workbook keeps the sheet.
    n_xls_worksheet *of_addworksheet(const QString &name = {});
    n_xls_worksheet *of_addsheet(const QString &name = {}) { return of_addworksheet(name); }

    // These look a format up without registering it. Positions count from 1, and an unknown format has the position
    // 65535 and the index of the standard format.
    quint16 of_findformat(const n_xls_format &format) const;
    quint16 of_getxfindex(const n_xls_format &format) const;

    // Returns a record of older versions of the file format. It would be invalid in this one, so no file gets it.
    static QByteArray of_storeexterncount(quint16 count);

    // Colours are 0xBBGGRR. The palette's indexes go from 8 to 63.
    static constexpr int firstColor = 8;
    static constexpr int lastColor = 63;
    void of_setdefaultpalette();
    bool of_setcustomcolor(int index, int red, int green, int blue);
    int of_nearestcolor(quint32 color) const;

    // For links: blue and underlined.
    const n_xls_format &of_geturlformat() const { return urlFormat; }

    static bool of_isdigits(const QString &text);
    static bool of_iszerodigits(const QString &text);
    void of_setreserved(quint16 value) { ii_reserved = value; }
    quint16 ii_reserved = 0; // the caller's own; it is not stored

    // For the worksheets
    bool refuse(const QString &text, const QString &title = QStringLiteral("Error")) const; // always false
    void noteLoss(const QString &text); // what the file cannot hold; told once, when the rest is stored
    quint16 of_registerformat(const n_xls_format &format); // gives the index that records name it by
    quint32 of_addsharedstring(const QString &text);
    Drawings drawings;
    int ii_activesheet = 0; // from 0
    int ii_firstsheet = 0;

private:
    QList<QByteArray> of_storeworkbook();
    void of_storewindow1(QByteArray &stream) const;
    void of_storepalette(QByteArray &stream) const;
    void of_storeexterns(QByteArray &stream) const;
    void of_storenames(QByteArray &stream) const;

    Message message;
    QString file; // It is empty unless the workbook is open.
    bool ib_stored = false;
    QStringList losses;

    std::vector<std::unique_ptr<n_xls_worksheet>> worksheets;
    n_cst_sst sharedStrings;
    n_xls_formats formats;
    n_xls_format urlFormat;
    std::array<quint32, lastColor - firstColor + 1> palette;
};
