#pragma once

// Makes the windows of this library known by their names.
void registerSystemWindows();
