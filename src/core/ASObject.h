// A dynamic object: text keys to values, in the order in which the keys were added. Overwriting keeps a key's place; a
// removed key's place is taken by the next new key, the one freed last first. This order reaches digests and the
// server.
//
//   ObjectRef args = ASObject::make({{"id", id}, {"count", 3}});
//   for (const auto& [key, value] : *args) ...        // changing the object meanwhile is an InvalidOperationError
//
// A key view without data is the null key: reading it gives null, everything else raises an ArgumentError.
#pragma once

#include "core/KeyPool.h"
#include "core/Value.h"

#include <initializer_list>
#include <memory>
#include <utility>
#include <vector>

namespace QuenCore {

class PlaceIndex;

class ASObject final : public Counted {
public:
    static ObjectRef make(std::initializer_list<std::pair<std::string_view, Value>> entries = {});
    static void destroy(ASObject* object);

    // Null when the key is absent.
    const Value& get(std::string_view key) const noexcept;
    // The same, but tells an absent key (null pointer) from a stored null.
    const Value* find(std::string_view key) const noexcept;
    bool hasOwnProperty(std::string_view key) const;
    std::int32_t size() const noexcept { return static_cast<std::int32_t>(count_); }

    void put(std::string_view key, Value value);
    // An ArgumentError when the key is there already.
    void add(std::string_view key, Value value);
    bool delete_(std::string_view key); // whether it was there
    void clear();

    // Lenient reads (see Convert.h): the default for an absent key, but 0 for a stored null.
    std::int32_t getInteger(std::string_view key, std::int32_t defVal) const;
    std::int64_t getLong(std::string_view key, std::int64_t defVal) const;
    float getFloat(std::string_view key, float defVal) const;
    double getDouble(std::string_view key, float defVal) const;
    // Exact read: the default for an absent key, a CastError for a value of another kind. T as in Value::as.
    template<class T>
    T tryGet(std::string_view key, T defaultVal) const {
        const Value* value = findChecked(key);
        return value ? value->as<T>() : std::move(defaultVal);
    }

    ObjectRef shallowClone() const; // nested objects and arrays are shared
    ObjectRef copyDeep() const;     // nested objects and arrays are copied, boxed records shared
    std::string ToString() const;   // for logs; not JSON

    // Keys stay valid for ever: walk them when the walk changes the object.
    std::vector<std::string_view> keys() const;

    struct Entry {
        std::string_view key;
        const Value& value;
    };
    class Iterator;
    Iterator begin() const;
    Iterator end() const;

private:
    friend class JsonReader;
    // A free place has no key; its value is the number of the place freed before it.
    struct Slot {
        const PooledKey* key;
        Value value;
    };
    static constexpr std::uint32_t kNone = ~0u;

    // The first places lie right behind the object in memory.
    explicit ASObject(std::uint32_t capacity);
    ~ASObject();
    static ASObject* allocate(std::uint32_t capacity);
    Slot* firstSlots() { return reinterpret_cast<Slot*>(this + 1); }
    void reserve(std::uint32_t capacity);
    void fill(Slot* entries, std::uint32_t count); // a new object; leaves them without values

    const Value* findChecked(std::string_view key) const;
    std::uint32_t placeOf(const PooledKey* key) const noexcept;
    void put(const PooledKey* key, Value value);
    void append(const PooledKey* key, Value value);
    template<class Copy>
    ObjectRef cloned(const Copy& copy) const;
    void index(std::uint32_t place);

    std::uint32_t changes_ = 0;
    Slot* slots_;
    std::uint32_t capacity_;
    std::uint32_t used_ = 0; // places taken, free ones among them
    std::uint32_t count_ = 0;
    std::uint32_t freed_ = kNone; // the place freed last
    std::unique_ptr<PlaceIndex> index_;
};

class ASObject::Iterator {
public:
    Entry operator*() const { return {object_->slots_[at_].key->view(), object_->slots_[at_].value}; }
    Iterator& operator++() {
        if (object_->changes_ != changes_) failChanged();
        at_++;
        skipFree();
        return *this;
    }
    bool operator==(const Iterator& other) const { return at_ == other.at_; }

private:
    friend class ASObject;
    Iterator(const ASObject& object, std::uint32_t at) : object_(&object), at_(at), changes_(object.changes_) {
        skipFree();
    }
    void skipFree() {
        while (at_ < object_->used_ && !object_->slots_[at_].key) at_++;
    }
    [[noreturn]] static void failChanged();

    const ASObject* object_;
    std::uint32_t at_;
    std::uint32_t changes_;
};

inline ASObject::Iterator ASObject::begin() const { return {*this, 0}; }
inline ASObject::Iterator ASObject::end() const { return {*this, used_}; }

} // namespace QuenCore
