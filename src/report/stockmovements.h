#pragma once

// Registers the windows that show what came and went in a period.
void registerStockMovementWindows();
