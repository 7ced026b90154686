// A dynamic array of values. Indexes are int32 as in the data; a wrong one raises a RangeError.
// Changing an array while it is walked raises an InvalidOperationError at the next step.
#pragma once

#include "core/Value.h"

#include <initializer_list>
#include <span>
#include <vector>

namespace QuenCore {

class ASArray final : public Counted {
public:
    static ArrayRef make(std::initializer_list<Value> values = {});
    static ArrayRef make(std::span<const Value> values);
    static void destroy(ASArray* array);

    std::int32_t length() const noexcept { return static_cast<std::int32_t>(values_.size()); }
    const Value& get(std::int32_t index) const;
    // Writing past the end grows the array and fills the gap with nulls.
    void put(std::int32_t index, Value value);

    std::int32_t push(Value value); // gives the new length
    Value pop();
    void insert(std::int32_t index, std::span<const Value> values);
    void removeAt(std::int32_t index);
    bool remove(const Value& value); // the first equal one; whether there was one
    void splice(std::int32_t startIndex, std::int32_t deleteCount, std::span<const Value> values = {});
    ArrayRef concat(const ArrayRef& other); // appends to this array and returns it
    void clear();
    void reserve(std::int32_t capacity);

    std::int32_t indexOf(const Value& value, std::int32_t fromIndex = 0) const;
    std::int32_t lastIndexOf(const Value& value, std::int32_t fromIndex = -1) const;
    bool contains(const Value& value) const { return indexOf(value) >= 0; }

    ArrayRef copyDeep() const; // nested objects and arrays are copied, boxed records shared

    // All elements converted, as std::int32_t, std::int64_t, float, double or std::string (see Convert::element).
    template<class T>
    std::vector<T> toList() const;

    class Iterator;
    Iterator begin() const;
    Iterator end() const;

private:
    ASArray() = default;
    ~ASArray() = default;
    std::size_t checked(std::int32_t index) const;

    std::vector<Value> values_;
    std::uint32_t changes_ = 0;
};

class ASArray::Iterator {
public:
    const Value& operator*() const { return array_->values_[at_]; }
    Iterator& operator++();
    bool operator==(const Iterator& other) const { return at_ == other.at_; }

private:
    friend class ASArray;
    Iterator(const ASArray& array, std::size_t at) : array_(&array), at_(at), changes_(array.changes_) {}

    const ASArray* array_;
    std::size_t at_;
    std::uint32_t changes_;
};

} // namespace QuenCore
