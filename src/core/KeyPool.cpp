#include "core/KeyPool.h"

#include "core/Errors.h"
#include "core/FewBytes.h"

#include <atomic>
#include <cstring>
#include <limits>
#include <memory>
#include <mutex>
#include <new>
#include <vector>

namespace QuenCore {

namespace {

std::uint32_t hashOf(std::string_view text) {
    constexpr std::uint64_t kMix = 0x9E3779B97F4A7C15;
    std::uint64_t hash = text.size() * kMix;
    const char* at = text.data();
    std::size_t left = text.size();
    for (; left > 8; at += 8, left -= 8) hash = (hash ^ FewBytes::load(at)) * kMix, hash ^= hash >> 32;
    std::uint64_t rest = 0;
    FewBytes::copy(reinterpret_cast<char*>(&rest), at, left);
    hash = (hash ^ rest) * kMix;
    return static_cast<std::uint32_t>(hash >> 32);
}

} // namespace

// An open-addressing table that readers probe without a lock: places only ever change from empty to a key. When it
// gets full a larger one takes its place, and readers may finish in the old one, which is therefore kept.
class KeyPool {
public:
    static KeyPool& shared() {
        static KeyPool& pool = *new KeyPool; // never destroyed: objects may outlive all statics
        return pool;
    }

    const PooledKey* find(std::string_view text, std::uint32_t hash) const noexcept {
        return place(*table_.load(std::memory_order_acquire), text, hash).load(std::memory_order_acquire);
    }

    const PooledKey* insert(std::string_view text, std::uint32_t hash) {
        const std::lock_guard lock(writing_);
        Table* table = table_.load(std::memory_order_relaxed);
        if (const PooledKey* known = place(*table, text, hash).load(std::memory_order_relaxed)) return known;
        if (2 * (count_ + 1) > table->mask + 1) table = grow(*table);
        const PooledKey* key = make(text, hash);
        place(*table, text, hash).store(key, std::memory_order_release);
        count_++;
        return key;
    }

private:
    using Place = std::atomic<const PooledKey*>;
    struct Table {
        explicit Table(std::size_t size) : mask(size - 1), places(new Place[size]()) {}
        std::size_t mask;
        std::unique_ptr<Place[]> places;
    };

    KeyPool() { table_ = tables_.emplace_back(std::make_unique<Table>(4096)).get(); }

    // Where the key is, or the empty place where it belongs.
    static Place& place(const Table& table, std::string_view text, std::uint32_t hash) noexcept {
        for (std::size_t at = hash;; at++) {
            Place& place = table.places[at & table.mask];
            const PooledKey* key = place.load(std::memory_order_acquire);
            if (!key || (key->hash() == hash && key->view() == text)) return place;
        }
    }

    Table* grow(const Table& old) {
        Table* table = tables_.emplace_back(std::make_unique<Table>(2 * (old.mask + 1))).get();
        for (std::size_t i = 0; i <= old.mask; i++) {
            const PooledKey* key = old.places[i].load(std::memory_order_relaxed);
            if (key) place(*table, key->view(), key->hash()).store(key, std::memory_order_relaxed);
        }
        table_.store(table, std::memory_order_release);
        return table;
    }

    static const PooledKey* make(std::string_view text, std::uint32_t hash) {
        if (text.size() > std::numeric_limits<std::uint32_t>::max()) throw ArgumentError("key too long");
        void* memory = ::operator new(sizeof(PooledKey) + text.size());
        auto* key = new (memory) PooledKey(hash, static_cast<std::uint32_t>(text.size()));
        std::memcpy(static_cast<void*>(key + 1), text.data(), text.size());
        return key;
    }

    std::atomic<Table*> table_;
    std::mutex writing_;
    std::size_t count_ = 0;
    std::vector<std::unique_ptr<Table>> tables_;
};

const PooledKey* PooledKey::of(std::string_view text) {
    const std::uint32_t hash = hashOf(text);
    const PooledKey* key = KeyPool::shared().find(text, hash);
    return key ? key : KeyPool::shared().insert(text, hash);
}

const PooledKey* PooledKey::find(std::string_view text) noexcept { return KeyPool::shared().find(text, hashOf(text)); }

} // namespace QuenCore
