// A typed array as ASArray is a dynamic one: reading past the end gives the type's default, writing there grows it.
// Where no index ever lies outside, use std::vector.
#pragma once

#include "core/ASArray.h"
#include "core/Errors.h"

#include <initializer_list>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace QuenCore {

template<class T>
class ASVector {
public:
    using value_type = T;
    using const_iterator = Walk<const ASVector>;

    ASVector() = default;
    ASVector(std::initializer_list<T> values) : values_(values) {}
    explicit ASVector(std::vector<T> values) : values_(std::move(values)) {}

    std::int32_t length() const { return static_cast<std::int32_t>(values_.size()); }
    bool empty() const { return values_.empty(); }
    const T& operator[](std::int32_t index) const {
        if (index < 0) failRange(index);
        return index < length() ? values_[at(index)] : kDefault;
    }
    // An element to be changed in place; null past the end. Valid until the vector grows.
    T* find(std::int32_t index) { return index >= 0 && index < length() ? &values_[at(index)] : nullptr; }
    void put(std::int32_t index, T value) {
        if (index < 0) failRange(index);
        changes_++;
        if (index >= length()) values_.resize(at(index) + 1);
        values_[at(index)] = std::move(value);
    }

    template<class... Values>
    std::int32_t push(Values&&... values) { // gives the new length
        changes_++;
        (values_.push_back(std::forward<Values>(values)), ...);
        return length();
    }
    T pop() {
        if (values_.empty()) throw IndexError("pop of an empty vector");
        return take(length() - 1);
    }
    T shift() {
        if (values_.empty()) failRange(0);
        return take(0);
    }
    void insert(std::int32_t index, std::span<const T> values) { splice(index, 0, values); }
    void removeAt(std::int32_t index) { splice(index, 1); }
    bool remove(const T& value) { // the first equal one; whether there was one
        const std::int32_t index = indexOf(value);
        if (index >= 0) removeAt(index);
        return index >= 0;
    }
    void splice(std::int32_t startIndex, std::int32_t deleteCount, std::span<const T> values = {}) {
        if (startIndex < 0 || startIndex > length()) failRange(startIndex);
        if (deleteCount < 0 || deleteCount > length() - startIndex) failRange(deleteCount);
        const std::vector<T> added(values.begin(), values.end()); // they may be elements of this vector
        changes_++;
        const auto gap = values_.erase(values_.begin() + startIndex, values_.begin() + startIndex + deleteCount);
        values_.insert(gap, added.begin(), added.end());
    }
    ASVector& concat(const ASVector& other) { // appends to this vector and returns it
        insert(length(), other.values_);
        return *this;
    }
    void clear() { splice(0, length()); }
    void reserve(std::int32_t capacity) { values_.reserve(at(capacity)); }

    // -1 when there is none.
    std::int32_t indexOf(const T& value, std::int32_t fromIndex = 0) const {
        for (std::int32_t i = std::max(fromIndex, 0); i < length(); i++)
            if (values_[at(i)] == value) return i;
        return -1;
    }
    std::int32_t lastIndexOf(const T& value, std::int32_t fromIndex = -1) const { // searches backward from there
        if (fromIndex == -1)
            fromIndex = length() - 1;
        else if (fromIndex < 0 || fromIndex >= length())
            failRange(fromIndex);
        for (std::int32_t i = fromIndex; i >= 0; i--)
            if (values_[at(i)] == value) return i;
        return -1;
    }
    bool contains(const T& value) const { return indexOf(value) >= 0; }

    std::span<const T> values() const { return values_; }
    std::span<T> values() { return values_; } // to sort them, for instance

    std::string ToString() const { // for logs
        std::string text = "(QuenCore.ASVector) : [";
        for (std::int32_t i = 0; i < length(); i++) text += (i > 0 ? "," : "") + Value::of(values_[at(i)]).ToString();
        return text + ']';
    }

    Walk<ASVector> begin() { return {*this, 0}; }
    Walk<ASVector> end() { return {*this, static_cast<std::uint32_t>(values_.size())}; }
    Walk<const ASVector> begin() const { return {*this, 0}; }
    Walk<const ASVector> end() const { return {*this, static_cast<std::uint32_t>(values_.size())}; }

private:
    friend class Walk<ASVector>;
    friend class Walk<const ASVector>;
    inline static const T kDefault{};

    static std::size_t at(std::int32_t index) { return static_cast<std::size_t>(index); }
    [[noreturn]] void failRange(std::int32_t index) const {
        throw RangeError("index " + std::to_string(index) + " of " + std::to_string(length()));
    }
    T take(std::int32_t index) {
        T value = std::move(values_[at(index)]);
        removeAt(index);
        return value;
    }
    T& entry(std::uint32_t place) { return values_[place]; }
    const T& entry(std::uint32_t place) const { return values_[place]; }
    static std::uint32_t nextPlace(std::uint32_t place) { return place; }

    std::vector<T> values_;
    std::uint32_t changes_ = 0;
};

// The elements of a dynamic array, converted as by Convert::element.
template<class T>
ASVector<T> toASVector(const ASArray& array) {
    return ASVector<T>(array.toList<T>());
}

} // namespace QuenCore
