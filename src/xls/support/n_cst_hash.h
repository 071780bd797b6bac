#pragma once

#include <QByteArrayList>

#include <algorithm>
#include <cmath>
#include <limits>
#include <list>
#include <optional>
#include <vector>

// This hash table keeps a number under each key of bytes and lists its keys in a fixed order, which is the same on
// every machine. A null key equals no key, while an empty one is a key like any other.
template<typename Number>
class n_cst_hash
{
public:
    // An entry stays at its address until its key is removed.
    struct Entry {
        const QByteArray key;
        const quint32 hash;
        Number value = 0;
    };

    static quint32 of_hash(const QByteArray &key)
    {
        quint32 hash = 0;
        for (const char byte : key)
            hash = hash * 33 + quint8(byte);
        return hash + (hash >> 5);
    }

    // Returns null if the key is absent.
    Entry *of_find(const QByteArray &key) { return const_cast<Entry *>(entryOf(key)); }
    bool of_exists(const QByteArray &key) const { return entryOf(key); }

    std::optional<Number> of_getvalue(const QByteArray &key) const
    {
        const Entry *entry = entryOf(key);
        return entry ? std::optional(entry->value) : std::nullopt;
    }

    // Returns the key's entry and makes one if the key is new. A full table first doubles its size.
    Entry &of_add(const QByteArray &key)
    {
        if (m_count >= of_getsize())
            of_resize(1);
        if (Entry *known = of_find(key))
            return *known;
        ++m_count;
        const quint32 hash = of_hash(key);
        return m_buckets[bucketOf(hash)].emplace_front(Entry{key, hash});
    }

    void of_setvalue(const QByteArray &key, qint32 value) { of_add(key).value = Number(value); }

    void of_remove(const QByteArray &key)
    {
        const quint32 hash = of_hash(key);
        m_count -= m_buckets[bucketOf(hash)].remove_if([&](const Entry &entry) { return holds(entry, key, hash); });
    }

    // Lists the keys bucket by bucket. Within a bucket the latest arrival comes first.
    QByteArrayList of_getkeys() const
    {
        QByteArrayList keys;
        for (const Chain &chain : m_buckets) {
            for (const Entry &entry : chain)
                keys << entry.key;
        }
        return keys;
    }

    // The size counts the buckets, not the keys.
    qint32 of_getsize() const { return qint32(m_buckets.size()); }

    // A table at its limit still takes keys, but its chains get longer. A negative limit means that there is none.
    void of_setmaxsize(qint32 limit) { m_limit = limit < 0 ? noLimit : std::max(limit, of_getsize()); }

    // Doubles the size so many times. Returns false and changes nothing if that would pass the limit.
    bool of_resize(int doublings)
    {
        if (doublings < 0 || std::ldexp(of_getsize(), doublings) > m_limit)
            return false;
        const size_t before = m_buckets.size();
        m_buckets.resize(before << doublings);
        for (size_t bucket = 0; bucket < before; ++bucket)
            redistribute(m_buckets[bucket]);
        return true;
    }

    // Grows the table to at least this size. Returns false if the limit forbids that.
    bool of_reserve(qint32 wanted)
    {
        constexpr double roundingError = 0.00001;
        return wanted <= of_getsize() ||
               of_resize(1 + int(std::log2(wanted - 1) - std::log2(of_getsize()) + roundingError));
    }

private:
    using Chain = std::list<Entry>;
    static constexpr qint32 noLimit = std::numeric_limits<qint32>::max();

    // An odd divisor spreads the hashes better, so the last bucket stays empty.
    size_t bucketOf(quint32 hash) const { return hash % (m_buckets.size() - 1); }

    static bool holds(const Entry &entry, const QByteArray &key, quint32 hash)
    {
        return entry.hash == hash && !key.isNull() && !entry.key.isNull() && entry.key == key;
    }

    const Entry *entryOf(const QByteArray &key) const
    {
        const quint32 hash = of_hash(key);
        for (const Entry &entry : m_buckets[bucketOf(hash)]) {
            if (holds(entry, key, hash))
                return &entry;
        }
        return nullptr;
    }

    void redistribute(Chain &chain)
    {
        for (auto next = chain.begin(); next != chain.end();) {
            const auto entry = next++;
            if (Chain &home = m_buckets[bucketOf(entry->hash)]; &home != &chain)
                home.splice(home.begin(), chain, entry);
        }
    }

    std::vector<Chain> m_buckets = std::vector<Chain>(16);
    qint64 m_count = 0;
    qint32 m_limit = noLimit;
};

using n_cst_hash_long = n_cst_hash<qint32>;          // Its keys are texts in code page 936.
using n_cst_unicode_hash_long = n_cst_hash<quint32>; // Its keys are texts in UTF-16.
