/*
 * Builds the message of a wrong name and tells the current observer, if one is set, while the
 * exception is being constructed.
 */
#include "runtime/data/wrongname.h"

#include <utility>

static WrongName::Observer &currentObserver()
{
    // It is made on first use, so it exists even for calls during static initialization.
    static WrongName::Observer observer;
    return observer;
}

WrongName::WrongName(const QString &thing, const QString &name)
    : std::logic_error(QStringLiteral("There is no %1 \"%2\".").arg(thing, name).toStdString())
{
    if (currentObserver())
        currentObserver()(*this);
}

WrongName::Observer WrongName::setObserver(const Observer &observer)
{
    return std::exchange(currentObserver(), observer);
}
