#pragma once

#include <QHash>
#include <QList>

// Different things, numbered from 1 in the order in which they first came.
template<typename Thing>
struct Distinct {
    QList<Thing> things;
    QHash<Thing, quint32> numbers;

    quint32 number(const Thing &thing)
    {
        quint32 &number = numbers[thing];
        if (number == 0) {
            things.append(thing);
            number = quint32(things.size());
        }
        return number;
    }
};
