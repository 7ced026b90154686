// One copy of each key text for the whole process. Parsed objects share few distinct keys, so an object holds pointers
// to pooled keys and compares these instead of texts. The pool only grows; any thread may use it.
#pragma once

#include <atomic>
#include <cstdint>
#include <string_view>

namespace QuenCore {

// The characters follow it in memory.
class PooledKey {
public:
    std::string_view view() const { return {reinterpret_cast<const char*>(this + 1), size_}; }
    std::uint32_t hash() const { return hash_; }

    // The key that followed this one in the text read last: a good guess, since records of one kind repeat their keys.
    // Null at first. Another thread may have made it just now: with the pointer must come what it points to.
    const PooledKey* follower() const { return follower_.load(std::memory_order_acquire); }
    void setFollower(const PooledKey* key) const { follower_.store(key, std::memory_order_release); }

    // The one key with this text, made when missing.
    static const PooledKey* of(std::string_view text);
    // Null when no object ever had such a key. Never allocates.
    static const PooledKey* find(std::string_view text) noexcept;

private:
    PooledKey(std::uint32_t hash, std::uint32_t size) : hash_(hash), size_(size) {}
    friend class KeyPool;
    mutable std::atomic<const PooledKey*> follower_ = nullptr;
    std::uint32_t hash_;
    std::uint32_t size_;
};

} // namespace QuenCore
