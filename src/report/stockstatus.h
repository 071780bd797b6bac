#pragma once

// Registers the windows that show what is in stock now, and the movements that led to it.
void registerStockStatusWindows();
