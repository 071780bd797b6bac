#pragma once

#include <QStringList>

// Names sort by pinyin, whatever the desktop's language and the database are: 阿明 陈七 李四 王五 张三.
// Texts are compared character by character. ASCII characters come first and keep their code-point order,
// so document numbers, dates and other codes sort as they do in SQL.

// Gives each text its place among the distinct texts, counted from 0. Only equal texts share a place.
QList<int> pinyinRanks(const QStringList &texts);

QStringList sortedByPinyin(const QStringList &texts);
