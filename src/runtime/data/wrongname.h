#pragma once

#include <QString>
#include <functional>
#include <stdexcept>

// The code asked for a column, window, setting or the like by a name that doesn't exist. This is always
// a programming error: WrongName("column", "spmx") says: There is no column "spmx".
class WrongName : public std::logic_error
{
public:
    WrongName(const QString &thing, const QString &name);

    // Every WrongName is reported to the observer before it is thrown. Tests set one, so that they fail
    // even where the program catches the exception. Returns the previous observer.
    using Observer = std::function<void(const WrongName &)>;
    static Observer setObserver(const Observer &observer);
};
