#pragma once

// Including this header makes every WrongName fail the running test, even one that the program catches.

#include "runtime/data/wrongname.h"

#include <QTest>

inline const WrongName::Observer earlierObserver =
    WrongName::setObserver([](const WrongName &error) { QFAIL(error.what()); });

// Runs code that is expected to throw a WrongName, and returns its message, or "" if none was thrown.
inline QString wrongNameIn(const std::function<void()> &work)
{
    const WrongName::Observer failing = WrongName::setObserver({});
    const auto restore = qScopeGuard([&] { WrongName::setObserver(failing); });
    try {
        work();
    } catch (const WrongName &error) {
        return QString::fromUtf8(error.what());
    }
    return {};
}
