#include "core/KeyPool.h"

#include "core/Errors.h"
#include "core/FewBytes.h"

#include <atomic>
#include <cstring>
#include <limits>
#include <memory>
#include <mutex>
#include <new>
#include <random>
#include <vector>

namespace QuenCore {

namespace {

// The last eight bytes, or all of fewer in some order.
std::uint64_t lastWord(std::string_view text) {
    const char* const from = text.data();
    const std::size_t size = text.size();
    if (size >= 8) return FewBytes::load(from + size - 8);
    if (size >= 4) {
        const std::uint64_t last = FewBytes::load<std::uint32_t>(from + size - 4);
        return last << 32 | FewBytes::load<std::uint32_t>(from);
    }
    std::uint64_t word = 0;
    for (const char c : text) word = word << 8 | static_cast<unsigned char>(c);
    return word;
}

std::uint64_t draw() {
    std::random_device random;
    const std::uint64_t upper = random();
    return upper << 32 | random();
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

    std::uint32_t hashOf(std::string_view text) const noexcept {
        std::uint64_t hash = seed_ ^ text.size();
        for (std::size_t at = 0; at + 8 < text.size(); at += 8) hash = mixed(hash ^ FewBytes::load(&text[at]));
        return static_cast<std::uint32_t>(mixed(hash ^ lastWord(text)));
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

    // Every bit of the word reaches every bit of the result.
    std::uint64_t mixed(std::uint64_t word) const noexcept {
        const auto product = static_cast<unsigned __int128>(word) * factor_;
        return static_cast<std::uint64_t>(product >> 64) ^ static_cast<std::uint64_t>(product);
    }

    KeyPool() { table_ = tables_.emplace_back(std::make_unique<Table>(4096)).get(); }

    // Where the key is, or the empty place where it belongs.
    static Place& place(const Table& table, std::string_view text, std::uint32_t hash) noexcept {
        for (std::size_t at = hash;; at++) {
            Place& place = table.places[at & table.mask];
            const PooledKey* key = place.load(std::memory_order_acquire);
            if (!key || (key->hash() == hash && key->view().size() == text.size() &&
                         FewBytes::equal(key->view().data(), text.data(), text.size())))
                return place;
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

    // Another one in each process: else whoever chooses his keys could have thousands of them meet in one place, and
    // everybody would wait for each search. No order depends on it.
    const std::uint64_t seed_ = draw(), factor_ = draw() | 1;
    std::atomic<Table*> table_;
    std::mutex writing_;
    std::size_t count_ = 0;
    std::vector<std::unique_ptr<Table>> tables_;
};

const PooledKey* PooledKey::of(std::string_view text) {
    KeyPool& pool = KeyPool::shared();
    const std::uint32_t hash = pool.hashOf(text);
    const PooledKey* key = pool.find(text, hash);
    return key ? key : pool.insert(text, hash);
}

const PooledKey* PooledKey::find(std::string_view text) noexcept {
    const KeyPool& pool = KeyPool::shared();
    return pool.find(text, pool.hashOf(text));
}

} // namespace QuenCore
