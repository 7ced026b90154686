// A dynamic object: text keys to values, in the order in which the keys were added. Overwriting keeps a key's place; a
// removed key's place is taken by the next new key, the one freed last first. This order reaches digests and the
// server.
//
//   ObjectRef args = ASObject::make({{"id", id}, {"count", 3}});
//   for (const auto& [key, value] : *args) ...        // changing the object meanwhile is an InvalidOperationError
//
// A key view without data is the null key: reading it gives null, everything else raises an ArgumentError.
#pragma once

#include "core/FunctionRef.h"
#include "core/KeyPool.h"
#include "core/PlaceIndex.h"
#include "core/Value.h"
#include "core/Walk.h"

#include <initializer_list>
#include <utility>
#include <vector>

namespace QuenCore {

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
    // Null for anything else.
    const ASObject* getObject(std::string_view key) const noexcept {
        const Value& value = get(key);
        return value.isObject() ? value.object() : nullptr;
    }
    const ASArray* getArray(std::string_view key) const noexcept {
        const Value& value = get(key);
        return value.isArray() ? value.array() : nullptr;
    }
    // Exact read: the default for an absent key, a CastError for a value of another kind. T as in Value::as.
    template<class T>
    T tryGet(std::string_view key, T defaultVal) const {
        const Value* value = findChecked(key);
        return value ? value->as<T>() : std::move(defaultVal);
    }

    ObjectRef shallowClone() const; // nested objects and arrays are shared
    ObjectRef copyDeep() const;     // nested objects and arrays are copied, boxed records shared
    std::string ToString() const;   // for logs; not JSON

    // Merging (ASObjectMerge.cpp). Of a key that both sides have, `combine` makes the new value from the present and
    // the incoming one; otherwise `insert` makes it from the incoming one.
    using MergeCombine = FunctionRef<Value(const Value& dest, const Value& source)>;
    using MergeInsert = FunctionRef<Value(const Value& val)>;

    // Lays `source` over `dest`, going down into objects that both have. Incoming values are taken as they are, and
    // shared, unless the functions say otherwise. Null on either side does nothing.
    static void mergeMap(ASObject* dest, const ASObject* source, MergeCombine combine = {}, MergeInsert insert = {});
    void mergeWith(const ASObject* source, MergeCombine combine = {}, MergeInsert insert = {});
    void mergeInto(ASObject* dest, MergeCombine combine = {}, MergeInsert insert = {}) const;

    // Changes the record obj2 by the modifiers of obj1, going down likewise; incoming objects and arrays are copied.
    // A modifier {"*filter*": {...}, "*filtered*": {...}} changes those objects of an array that have all values of the
    // filter.
    static void mergeASObject(const ASObject& obj1, ASObject& obj2, MergeCombine handleCombine,
                              MergeInsert handleInsert = {});
    static void mergeObject(std::string_view key, const Value& objectVal, ASObject& destVal, MergeCombine handleCombine,
                            MergeInsert handleInsert = {});
    static void mergeStatsRelative(ASObject* baseObject, const ASObject* addObject);     // adds
    static void mergeStatsPercentage(ASObject* baseObject, const ASObject* multiObject); // 0.1 is 10 % more
    static void mergeStatsAbsolute(ASObject* baseObject, const ASObject* replaceObject); // replaces, without going down

    // For the functions above. Arrays are combined element by element.
    static Value combineAbsolute(const Value& dest, const Value& source);
    static Value combineAdditive(const Value& dest, const Value& source);          // in fixed point, gives a float
    static Value combinePercentage(const Value& dest, const Value& source);        // likewise
    static Value combineRoundedPercentage(const Value& dest, const Value& source); // of whole amounts; gives a double

    // Keys stay valid for ever: walk them when the walk changes the object.
    std::vector<std::string_view> keys() const;

    struct Entry {
        std::string_view key;
        const Value& value;
    };
    Walk<const ASObject> begin() const { return {*this, nextPlace(0)}; }
    Walk<const ASObject> end() const { return {*this, used_}; }

private:
    friend class Walk<const ASObject>;
    friend class JsonReader;
    // A free place has no key; its value is the number of the place freed before it.
    struct Slot {
        const PooledKey* key;
        Value value;
    };
    static constexpr std::uint32_t kNone = PlaceIndex::kNone;

    // The first places lie right behind the object in memory.
    explicit ASObject(std::uint32_t capacity);
    ~ASObject();
    static ASObject* allocate(std::uint32_t capacity);
    Slot* firstSlots() { return reinterpret_cast<Slot*>(this + 1); }
    void reserve(std::uint32_t capacity);
    void fill(Slot* entries, std::uint32_t count); // a new object; leaves them without values

    Entry entry(std::uint32_t place) const { return {slots_[place].key->view(), slots_[place].value}; }
    std::uint32_t nextPlace(std::uint32_t place) const {
        while (place < used_ && !slots_[place].key) place++;
        return place;
    }

    // Calls visit(key, value) for each entry.
    template<class Visit>
    void each(const Visit& visit) const {
        const std::uint32_t before = changes_;
        for (std::uint32_t place = nextPlace(0); place < used_; place = nextPlace(place + 1)) {
            visit(slots_[place].key, slots_[place].value);
            if (changes_ != before) failWalk();
        }
    }

    const Value* find(const PooledKey* key) const noexcept;
    const Value* findChecked(std::string_view key) const;
    std::uint32_t placeOf(const PooledKey* key) const noexcept;
    void put(const PooledKey* key, Value value);
    void append(const PooledKey* key, Value value);
    static void mergeObject(const PooledKey* key, const Value& objectVal, ASObject& destVal, MergeCombine handleCombine,
                            MergeInsert handleInsert);
    template<class Copy>
    ObjectRef cloned(const Copy& copy) const;

    std::uint32_t changes_ = 0;
    Slot* slots_;
    std::uint32_t capacity_;
    std::uint32_t used_ = 0; // places taken, free ones among them
    std::uint32_t count_ = 0;
    std::uint32_t freed_ = kNone; // the place freed last
    PlaceIndex index_;
};

} // namespace QuenCore
