// A dynamic array of values. Indexes are int32 as in the data; one outside the array raises a RangeError.
//
//   ArrayRef list = ASArray::make({1, "two", nullptr});
//   for (const Value& value : *list) ...              // changing the array meanwhile is an InvalidOperationError
#pragma once

#include "core/FunctionRef.h"
#include "core/Value.h"
#include "core/Walk.h"

#include <initializer_list>
#include <span>
#include <vector>

namespace QuenCore {

class ASArray final : public Counted {
public:
    static ArrayRef make(std::initializer_list<Value> values = {}) {
        return make(std::span(values.begin(), values.size()));
    }
    static ArrayRef make(std::span<const Value> values);
    static void destroy(ASArray* array);

    std::int32_t length() const noexcept { return static_cast<std::int32_t>(length_); }
    const Value& get(std::int32_t index) const;
    // Writing past the end grows the array and fills the gap with nulls.
    void put(std::int32_t index, Value value);

    std::int32_t push(Value value); // gives the new length
    Value pop();                    // IndexError when empty
    void insert(std::int32_t index, std::span<const Value> values) { splice(index, 0, values); }
    void removeAt(std::int32_t index) { splice(index, 1); }
    bool remove(const Value& value); // the first equal one; whether there was one
    // Replaces `deleteCount` elements by `values`.
    void splice(std::int32_t startIndex, std::int32_t deleteCount, std::span<const Value> values = {});
    ArrayRef concat(const ArrayRef& other); // appends to this array and returns it
    void clear() { splice(0, length()); }
    void reserve(std::int32_t capacity);

    // -1 when there is none. Equality is that of Value.
    std::int32_t indexOf(const Value& value, std::int32_t fromIndex = 0) const;
    std::int32_t lastIndexOf(const Value& value, std::int32_t fromIndex = -1) const; // searches backward from there
    bool contains(const Value& value) const { return indexOf(value) >= 0; }

    // Below 0 when x comes first. Equal elements keep their order.
    using ASArraySortCompareCallback = FunctionRef<std::int32_t(const Value& x, const Value& y)>;
    void sort(ASArraySortCompareCallback cb);
    static constexpr std::uint32_t SORTFLAG_NUMERIC = 1, SORTFLAG_DESCENDING = 2;
    // Sorts objects by what each holds under a key: as texts (see Collate.h) or as numbers.
    void sortOn(std::string_view paramID, std::uint32_t sortFlags = 0);

    using ASArrayFilterCallback = FunctionRef<bool(const Value& element, std::int32_t index, const ASArray& array)>;
    ArrayRef filter(ASArrayFilterCallback cb) const;

    ArrayRef copyDeep() const; // nested objects and arrays are copied, boxed records shared

    // All elements converted as by Convert::element. T: std::int32_t, std::int64_t, float, double, Text, std::string.
    template<class T>
    std::vector<T> toList() const;

    std::span<const Value> values() const { return {values_, length_}; }

    Walk<const ASArray> begin() const { return {*this, 0}; }
    Walk<const ASArray> end() const { return {*this, length_}; }

private:
    friend class Walk<const ASArray>;
    friend class JsonReader;

    // The first elements lie right behind the array in memory.
    explicit ASArray(std::uint32_t capacity) : values_(firstValues()), capacity_(capacity) {}
    ~ASArray();
    static ASArray* allocate(std::uint32_t capacity);
    Value* firstValues() { return reinterpret_cast<Value*>(this + 1); }
    void grow(std::size_t length);
    const Value& entry(std::uint32_t place) const { return values_[place]; }
    static std::uint32_t nextPlace(std::uint32_t place) { return place; }

    std::uint32_t changes_ = 0;
    Value* values_;
    std::uint32_t length_ = 0;
    std::uint32_t capacity_;
};

} // namespace QuenCore
