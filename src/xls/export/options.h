#pragma once

#include <QString>

namespace xlsexport {

// Holds what the caller of an export can choose. No step changes it, so every export starts afresh.
struct Options {
    // With 0 there are no title rows. Any other value repeats the header on each page and freezes it on screen.
    // The value 1 does the same with the group headers, which are then written only once.
    int titleRows = 0;

    bool stretchCaptions = false; // The captions are stretched so that they leave no gaps above or below.
    QString firstCaption = {};    // The captions begin at this item, or else at the highest one named "…_t".

    bool frame = false;       // The table gets thin lines. A grid or crosstab always does.
    QString firstFramed = {}; // The frame begins at this item's row, or else at the captions.
    QString lastFramed = {};  // The frame ends at this item's row, or else with the summary.

    bool groupBreaks = true;  // Without it, group headers come only at the top and trailers only at the end.
    bool lineColumns = false; // The vertical lines of a ruled form decide its columns.
    QString lineTag = {};     // Lines with this tag are left out.
    int firstColumn = 1;      // With 2, an empty column stands in front of the report.

    // Edges that are no further apart than this count as one. Both are in layout units.
    int toleranceX = 30;
    int toleranceY = 30;

    QString progressWindow = {};
    QString progressText = {};
    bool openAfter = false; // The export ends with an offer to open the file.
};

} // namespace xlsexport
