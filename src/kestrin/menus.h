#pragma once

#include "books/session.h"

#include <QList>

// What an item says when its right is missing: "您没有" + permission + "!".
struct Refusal {
    const char *permission = "";
    const char *title = "";

    constexpr Refusal(const char *permission = "", const char *title = "") : permission(permission), title(title) {}
};

// What an item does: it opens a window, or runs a function of ours.
struct Target {
    const char *window = nullptr;
    void (*run)() = nullptr;
    bool needsSet = true; // an account set must have been chosen

    constexpr Target() = default;
    constexpr Target(const char *window, bool needsSet = true) : window(window), needsSet(needsSet) {}
    constexpr Target(void (*run)()) : run(run) {}
};

constexpr Right NoRight = RightCount; // open to everybody, in any state

// The menus are flat lists: an item belongs to the last one before it of a lower level.
struct MenuItem {
    int level;
    const char *name;
    const char *text; // "-" is a separator
    Right right = NoRight;
    Refusal refusal = {};
    Target target = {};
    const char *picture = ""; // on the desktop, with a line that explains the item
    const char *note = "";
    bool visible = true;
    bool enabled = true; // A disabled item is shown but does nothing.
};

const QList<MenuItem> &m_main();          // the frame's menu bar
const QList<MenuItem> &m_module_system(); // the groups and functions of the desktop

// Tests the right, then that an account set is chosen, and then does what the item is for. A report
// that is already open is opened anew.
void menu_open(const MenuItem &item);
void of_openwindow(const QString &name); // without any test
