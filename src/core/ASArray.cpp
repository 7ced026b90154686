#include "core/ASArray.h"

#include "core/ASObject.h"
#include "core/Convert.h"
#include "core/Errors.h"

#include <algorithm>

namespace QuenCore {

namespace {

[[noreturn]] void failRange(std::int64_t index, std::size_t length) {
    throw RangeError("index " + std::to_string(index) + " of " + std::to_string(length));
}

} // namespace

ArrayRef ASArray::make(std::initializer_list<Value> values) { return make(std::span(values.begin(), values.size())); }

ArrayRef ASArray::make(std::span<const Value> values) {
    ArrayRef array = ArrayRef::adopt(new ASArray);
    array->values_.assign(values.begin(), values.end());
    return array;
}

void ASArray::destroy(ASArray* array) { delete array; }

std::size_t ASArray::checked(std::int32_t index) const {
    if (index < 0 || index >= length()) failRange(index, values_.size());
    return static_cast<std::size_t>(index);
}

const Value& ASArray::get(std::int32_t index) const { return values_[checked(index)]; }

void ASArray::put(std::int32_t index, Value value) {
    if (index < 0) failRange(index, values_.size());
    changes_++;
    const auto at = static_cast<std::size_t>(index);
    if (at >= values_.size()) values_.resize(at + 1);
    std::swap(values_[at], value); // the old value goes last: it may own this array
}

std::int32_t ASArray::push(Value value) {
    changes_++;
    values_.push_back(std::move(value));
    return length();
}

Value ASArray::pop() {
    if (values_.empty()) throw IndexError("pop of an empty array");
    changes_++;
    Value last = std::move(values_.back());
    values_.pop_back();
    return last;
}

void ASArray::insert(std::int32_t index, std::span<const Value> values) { splice(index, 0, values); }
void ASArray::removeAt(std::int32_t index) { splice(index, 1); }

bool ASArray::remove(const Value& value) {
    const std::int32_t index = indexOf(value);
    if (index >= 0) removeAt(index);
    return index >= 0;
}

void ASArray::splice(std::int32_t startIndex, std::int32_t deleteCount, std::span<const Value> values) {
    if (startIndex < 0 || startIndex > length()) failRange(startIndex, values_.size());
    if (deleteCount < 0 || deleteCount > length() - startIndex)
        failRange(std::int64_t(startIndex) + deleteCount, values_.size());
    changes_++;
    const std::vector<Value> added(values.begin(), values.end()); // may be elements of this array
    const auto from = values_.begin() + startIndex;
    const std::vector<Value> removed(std::make_move_iterator(from), std::make_move_iterator(from + deleteCount));
    const auto gap = values_.erase(from, from + deleteCount);
    values_.insert(gap, added.begin(), added.end());
}

ArrayRef ASArray::concat(const ArrayRef& other) {
    if (!other) throw ArgumentError("concat of a missing array");
    insert(length(), other->values_);
    return ArrayRef(this);
}

void ASArray::clear() {
    changes_++;
    const std::vector<Value> old = std::exchange(values_, {});
}

void ASArray::reserve(std::int32_t capacity) { values_.reserve(static_cast<std::size_t>(std::max(capacity, 0))); }

std::int32_t ASArray::indexOf(const Value& value, std::int32_t fromIndex) const {
    for (std::int32_t i = std::max(fromIndex, 0); i < length(); i++)
        if (values_[static_cast<std::size_t>(i)] == value) return i;
    return -1;
}

std::int32_t ASArray::lastIndexOf(const Value& value, std::int32_t fromIndex) const {
    if (fromIndex == -1)
        fromIndex = length() - 1;
    else
        checked(fromIndex);
    for (std::int32_t i = fromIndex; i >= 0; i--)
        if (values_[static_cast<std::size_t>(i)] == value) return i;
    return -1;
}

ArrayRef ASArray::copyDeep() const {
    ArrayRef copy = make();
    copy->values_.reserve(values_.size());
    for (const Value& value : values_) {
        if (value.isObject())
            copy->values_.push_back(value.object()->copyDeep());
        else if (value.isArray())
            copy->values_.push_back(value.array()->copyDeep());
        else
            copy->values_.push_back(value);
    }
    return copy;
}

template<class T>
std::vector<T> ASArray::toList() const {
    std::vector<T> list;
    list.reserve(values_.size());
    for (const Value& value : values_) list.push_back(Convert::element<T>(value));
    return list;
}
template std::vector<std::int32_t> ASArray::toList() const;
template std::vector<std::int64_t> ASArray::toList() const;
template std::vector<float> ASArray::toList() const;
template std::vector<double> ASArray::toList() const;
template std::vector<std::string> ASArray::toList() const;
template std::vector<Text> ASArray::toList() const;

ASArray::Iterator ASArray::begin() const { return {*this, 0}; }
ASArray::Iterator ASArray::end() const { return {*this, values_.size()}; }

ASArray::Iterator& ASArray::Iterator::operator++() {
    if (array_->changes_ != changes_) throw InvalidOperationError("array changed while it is walked");
    at_++;
    return *this;
}

} // namespace QuenCore
