/*
 * Ranks texts by pinyin without collating whole texts. pinyinRanks first reduces the list to its
 * distinct texts, renumber then swaps their characters for numbers in pinyin order, and a plain
 * sort of the number strings gives the ranks. sortedByPinyin only arranges the texts by those
 * ranks.
 */
#include "runtime/data/pinyin.h"

#include <QCollator>
#include <QHash>
#include <algorithm>
#include <numeric>
#include <string>
#include <vector>

namespace {

constexpr char32_t FirstBeyondAscii = 128;

// Replaces every character beyond ASCII by its place in pinyin order, so that the texts can be compared as
// plain numbers. The collator is slow, and this way it sees each distinct character only once.
void renumber(std::vector<std::u32string> &texts)
{
    QHash<char32_t, char32_t> places;
    for (const std::u32string &text : texts) {
        for (const char32_t character : text) {
            if (character >= FirstBeyondAscii)
                places.insert(character, 0);
        }
    }
    if (places.isEmpty())
        return;

    static const QCollator collator(QLocale(QLocale::Chinese, QLocale::China));
    std::vector<std::pair<QCollatorSortKey, char32_t>> characters;
    for (const char32_t character : places.keys())
        characters.emplace_back(collator.sortKey(QString::fromUcs4(&character, 1)), character);
    // Characters with equal sort keys are ordered by code point and still get numbers of their
    // own, so different texts stay different.
    std::sort(characters.begin(), characters.end());
    char32_t next = FirstBeyondAscii;
    for (const auto &[key, character] : characters)
        places[character] = next++;

    for (std::u32string &text : texts) {
        // ASCII characters aren't in the hash and keep their own value, which is below every
        // number given out.
        for (char32_t &character : text)
            character = places.value(character, character);
    }
}

} // namespace

QList<int> pinyinRanks(const QStringList &texts)
{
    QHash<QString, int> seen;
    std::vector<std::u32string> distinct;
    QList<int> result; // It holds positions in "distinct" until the ranks are known.
    result.reserve(texts.size());
    for (const QString &text : texts) {
        auto found = seen.constFind(text);
        if (found == seen.constEnd()) {
            found = seen.insert(text, int(distinct.size()));
            distinct.push_back(text.toStdU32String());
        }
        result << *found;
    }
    renumber(distinct);

    std::vector<int> order(distinct.size()), ranks(distinct.size());
    std::iota(order.begin(), order.end(), 0);
    std::sort(order.begin(), order.end(), [&](int a, int b) { return distinct[a] < distinct[b]; });
    // Turns the sorted order inside out. For b, a, b the distinct texts are b and a, order is 1, 0
    // and ranks is 1, 0, so the result 0, 1, 0 becomes 1, 0, 1.
    for (int rank = 0; rank < int(order.size()); ++rank)
        ranks[order[rank]] = rank;
    for (int &position : result)
        position = ranks[position];
    return result;
}

QStringList sortedByPinyin(const QStringList &texts)
{
    const QList<int> ranks = pinyinRanks(texts);
    std::vector<int> order(texts.size());
    std::iota(order.begin(), order.end(), 0);
    // An unstable sort will do, because texts of equal rank are equal.
    std::sort(order.begin(), order.end(), [&](int a, int b) { return ranks[a] < ranks[b]; });
    QStringList result;
    result.reserve(texts.size());
    for (const int position : order)
        result << texts[position];
    return result;
}
