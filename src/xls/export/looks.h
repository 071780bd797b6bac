#pragma once

#include "runtime/paper/pages.h"
#include "xls/n_xls_cell.h"

#include <optional>
#include <vector>

class n_dwr_colors;

// A cell gets its look in layers: the band's fill, the item's look, the drawn lines and the table's frame.
// Each layer is a small struct with the function applyTo.
namespace xlsexport {

// Puts a layer on many cells. Cells that shared a format before share one afterwards, so a long list needs only a
// handful of formats.
template<class Layer>
class Painter
{
public:
    void paint(n_xls_cell &cell, const Layer &layer)
    {
        for (const Result &result : m_results) {
            if (result.before.constData() == cell.inv_format.constData() && result.layer == layer) {
                cell.inv_format = result.after;
                return;
            }
        }
        if (m_results.size() == MostRemembered)
            m_results.clear();
        const Format before = cell.inv_format;
        layer.applyTo(*cell.inv_format);
        m_results.push_back({before, layer, cell.inv_format});
    }

private:
    using Format = QSharedDataPointer<n_xls_format>;
    struct Result {
        Format before;
        Layer layer;
        Format after;
    };
    static constexpr size_t MostRemembered = 64;

    std::vector<Result> m_results;
};

// Colours are indexes of the workbook's palette.
struct Fill {
    std::optional<int> colour = {};

    static Fill of(const QColor &background, n_dwr_colors &colours); // Black and transparent give no fill.
    void applyTo(n_xls_format &format) const;
    bool operator==(const Fill &) const = default;
};

// This is an item's font, alignment and colours.
struct Lettering {
    QString face = {};
    int size = 0;
    bool bold = false;
    bool italic = false;
    int align = 0;
    int colour = 0;
    Fill fill = {};

    static Lettering of(const PageItem &item, const PageRow &row, n_dwr_colors &colours);
    static bool isFixed(const PageItem &item); // It is the same in every row.
    bool operator==(const Lettering &) const = default;
};

// What is left out here stays as the cell has it.
struct ItemLook {
    std::optional<QString> numberFormat = {};
    std::optional<Lettering> lettering = {};
    bool box = false;
    bool wrap = false;

    void applyTo(n_xls_format &format) const;
    bool operator==(const ItemLook &) const = default;
};

// Gives some sides of a cell a line. Without a colour they keep theirs.
struct Border {
    enum Style { None, Thin, Medium, Dashed, Dotted, Thick };
    static constexpr Qt::Edges AllSides = Qt::LeftEdge | Qt::RightEdge | Qt::TopEdge | Qt::BottomEdge;

    Qt::Edges sides;
    int style = Thin;
    std::optional<int> colour = {};

    void applyTo(n_xls_format &format) const;
    bool operator==(const Border &) const = default;
};

int penColour(const QColor &colour, n_dwr_colors &colours);

// Returns how many blanks stand for a width in layout units. They fall a fifth short, so that the text still fits.
int of_textwidth(int width, const n_xls_format &format);

} // namespace xlsexport
