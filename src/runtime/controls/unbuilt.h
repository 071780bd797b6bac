#pragma once

#include <QStringList>

// The windows that menus and document kinds name, but that nobody has built yet. Opening one of them
// shows a polite message; any other unknown name is a WrongName.
const QStringList &unbuiltWindows();
