#include "frames/printing.h"

#include "runtime/questions.h"

void printList(const Grid &, const QString &, const QString &)
{
    tell(QStringLiteral("这项功能还没有完成，请以后再试。"));
}

void printDocument(const QString &, const QString &, bool)
{
    tell(QStringLiteral("这项功能还没有完成，请以后再试。"));
}
