// A typed map in the order in which its keys were added, as ASObject keeps it: overwriting keeps a key's place, and a
// removed key's place is taken by the next new key. Reading an absent key gives the value type's default and adds
// nothing.
//
//   ASMap<std::string, int> counts;
//   counts.put("wood", counts["wood"] + 5);
//   for (const auto& [key, value] : counts) ...       // the value may be changed in place
#pragma once

#include "core/Errors.h"
#include "core/PlaceIndex.h"
#include "core/Value.h"
#include "core/Walk.h"

#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace QuenCore {

template<class K, class V, class Hash = std::hash<K>>
class ASMap {
public:
    // Texts are looked up without making a std::string. A view without data is the null key.
    using Lookup = std::conditional_t<std::is_same_v<K, std::string>, std::string_view, const K&>;

    ASMap() = default;
    ASMap(std::initializer_list<std::pair<K, V>> entries) {
        for (const auto& [key, value] : entries) put(key, value);
    }
    // A copy has the entries in their order, but no free places.
    ASMap(const ASMap& other) {
        slots_.reserve(other.count_);
        for (const auto& [key, value] : other) append(key, value);
    }
    ASMap(ASMap&& other) noexcept { *this = std::move(other); }
    ASMap& operator=(const ASMap& other) { return *this = ASMap(other); }
    ASMap& operator=(ASMap&& other) noexcept {
        std::swap(slots_, other.slots_);
        std::swap(index_, other.index_);
        std::swap(count_, other.count_);
        std::swap(freed_, other.freed_);
        changes_++;
        other.changes_++;
        return *this;
    }

    const V& operator[](Lookup key) const {
        const V* value = find(key);
        return value ? *value : kDefault;
    }
    V tryGet(Lookup key, V defaultVal) const {
        const V* value = find(checked(key));
        return value ? *value : std::move(defaultVal);
    }
    // Null when absent. Valid until the next key is added.
    V* find(Lookup key) { return const_cast<V*>(std::as_const(*this).find(key)); }
    const V* find(Lookup key) const {
        const std::uint32_t place = isNull(key) ? kNone : placeOf(key);
        return place == kNone ? nullptr : &slots_[place].value;
    }
    bool hasOwnProperty(Lookup key) const { return find(checked(key)) != nullptr; }
    std::int32_t size() const { return static_cast<std::int32_t>(count_); }
    bool empty() const { return count_ == 0; }

    // Gives the value in its place.
    V& put(K key, V value) {
        const std::uint32_t place = placeOf(checked(key));
        if (place == kNone) return append(std::move(key), std::move(value));
        changes_++;
        return slots_[place].value = std::move(value);
    }
    // An ArgumentError when the key is there already.
    V& add(K key, V value) {
        if (hasOwnProperty(key)) throw ArgumentError("key is there already");
        return append(std::move(key), std::move(value));
    }
    bool delete_(Lookup key) { // whether it was there
        const std::uint32_t place = placeOf(checked(key));
        if (place == kNone) return false;
        changes_++;
        count_--;
        slots_[place] = {K(), V(), std::exchange(freed_, place)};
        return true;
    }
    void clear() { *this = ASMap(); }
    void reserve(std::int32_t capacity) { slots_.reserve(static_cast<std::size_t>(capacity)); }

    std::vector<K> keys() const {
        std::vector<K> keys;
        for (const auto& [key, value] : *this) keys.push_back(key);
        return keys;
    }
    std::string ToString() const { // for logs
        std::string text = "(QuenCore.ASMap) : ";
        for (const auto& [key, value] : *this)
            text += Value::of(key).ToString() + " : " + Value::of(value).ToString() + ", ";
        return text;
    }

    Walk<ASMap> begin() { return {*this, nextPlace(0)}; }
    Walk<ASMap> end() { return {*this, static_cast<std::uint32_t>(slots_.size())}; }
    Walk<const ASMap> begin() const { return {*this, nextPlace(0)}; }
    Walk<const ASMap> end() const { return {*this, static_cast<std::uint32_t>(slots_.size())}; }

private:
    friend class Walk<ASMap>;
    friend class Walk<const ASMap>;
    static constexpr std::uint32_t kNone = PlaceIndex::kNone;
    static constexpr std::uint32_t kUsed = kNone - 1;
    inline static const V kDefault = [] {
        if constexpr (requires { V::absent(); }) // a new V isn't the value without any content
            return V::absent();
        else
            return V{};
    }();

    struct Slot {
        K key;
        V value;
        std::uint32_t next; // kUsed, or the place freed before this one
    };
    template<class Held>
    struct Entry {
        const K& key;
        Held& value;
    };
    Entry<V> entry(std::uint32_t place) { return {slots_[place].key, slots_[place].value}; }
    Entry<const V> entry(std::uint32_t place) const { return {slots_[place].key, slots_[place].value}; }
    std::uint32_t nextPlace(std::uint32_t place) const {
        while (place < slots_.size() && slots_[place].next != kUsed) place++;
        return place;
    }

    static bool isNull(Lookup key) {
        if constexpr (std::is_same_v<K, std::string>)
            return key.data() == nullptr;
        else if constexpr (requires { key == nullptr; })
            return key == nullptr;
        else
            return false;
    }
    static Lookup checked(Lookup key) {
        if (isNull(key)) throw ArgumentError("null key");
        return key;
    }
    static std::size_t hashOf(Lookup key) {
        if constexpr (std::is_same_v<K, std::string>)
            return std::hash<std::string_view>()(key);
        else
            return Hash()(key);
    }

    std::uint32_t placeOf(Lookup key) const {
        return index_.find(
            [&] { return hashOf(key); }, static_cast<std::uint32_t>(slots_.size()),
            [&](std::uint32_t place) { return slots_[place].next == kUsed && slots_[place].key == key; });
    }

    V& append(K key, V value) {
        std::uint32_t place = freed_;
        if (place == kNone) {
            place = static_cast<std::uint32_t>(slots_.size());
            slots_.emplace_back();
        } else {
            freed_ = slots_[place].next;
        }
        Slot& slot = slots_[place];
        slot.key = std::move(key);
        slot.value = std::move(value);
        slot.next = kUsed;
        changes_++;
        count_++;
        index_.add([&] { return hashOf(slots_[place].key); }, place, count_,
                   [this](const auto& add) {
                       for (std::uint32_t place = nextPlace(0); place < slots_.size(); place = nextPlace(place + 1))
                           add(hashOf(slots_[place].key), place);
                   });
        return slots_[place].value;
    }

    std::vector<Slot> slots_;
    PlaceIndex index_;
    std::uint32_t count_ = 0;
    std::uint32_t freed_ = kNone; // the place freed last
    std::uint32_t changes_ = 0;
};

} // namespace QuenCore
