#include "core/ASArray.h"

#include "core/ASObject.h"
#include "core/Collate.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Nesting.h"
#include "core/Sort.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <new>

namespace QuenCore {

namespace {

[[noreturn]] void failRange(std::int64_t index, std::uint32_t length) {
    throw RangeError("index " + std::to_string(index) + " of " + std::to_string(length));
}

} // namespace

// --- elements

ASArray* ASArray::allocate(std::uint32_t capacity) {
    return new (::operator new(sizeof(ASArray) + capacity * sizeof(Value))) ASArray(capacity);
}

ArrayRef ASArray::make(std::span<const Value> values) {
    ArrayRef array = ArrayRef::adopt(allocate(static_cast<std::uint32_t>(values.size())));
    for (const Value& value : values) new (&array->values_[array->length_++]) Value(value);
    return array;
}

ASArray::~ASArray() {
    for (std::uint32_t i = 0; i < length_; i++) values_[i].~Value();
    if (values_ != firstValues()) ::operator delete(values_);
}

void ASArray::destroy(ASArray* array) {
    detail::destroyNested(array, [](void* dead) {
        static_cast<ASArray*>(dead)->~ASArray();
        ::operator delete(dead);
    });
}

void ASArray::reserve(std::int32_t capacity) {
    if (capacity <= static_cast<std::int32_t>(capacity_)) return;
    auto* values = static_cast<Value*>(::operator new(static_cast<std::size_t>(capacity) * sizeof(Value)));
    std::memcpy(static_cast<void*>(values), values_, length_ * sizeof(Value)); // values don't mind being moved so
    if (values_ != firstValues()) ::operator delete(values_);
    values_ = values;
    capacity_ = static_cast<std::uint32_t>(capacity);
}

// Makes room for `length` elements.
void ASArray::grow(std::size_t length) {
    constexpr std::size_t kLongest = std::numeric_limits<std::int32_t>::max();
    if (length <= capacity_) return;
    if (length > kLongest) throw RangeError("array too long");
    reserve(
        static_cast<std::int32_t>(std::min(kLongest, std::max<std::size_t>({4, length, 2 * std::size_t{capacity_}}))));
}

const Value& ASArray::get(std::int32_t index) const {
    if (index < 0 || index >= length()) failRange(index, length_);
    return values_[index];
}

void ASArray::put(std::int32_t index, Value value) {
    if (index < 0) failRange(index, length_);
    changes_++;
    if (index >= length()) {
        grow(static_cast<std::size_t>(index) + 1);
        while (length() <= index) new (&values_[length_++]) Value;
    }
    std::swap(values_[index], value); // the old value goes last: it may own this array
}

std::int32_t ASArray::push(Value value) {
    grow(std::size_t{length_} + 1);
    changes_++;
    new (&values_[length_++]) Value(std::move(value));
    return length();
}

Value ASArray::pop() {
    if (length_ == 0) throw IndexError("pop of an empty array");
    changes_++;
    return std::move(values_[--length_]);
}

bool ASArray::remove(const Value& value) {
    const std::int32_t index = indexOf(value);
    if (index >= 0) removeAt(index);
    return index >= 0;
}

void ASArray::splice(std::int32_t startIndex, std::int32_t deleteCount, std::span<const Value> values) {
    if (startIndex < 0 || startIndex > length()) failRange(startIndex, length_);
    if (deleteCount < 0 || deleteCount > length() - startIndex)
        failRange(std::int64_t{startIndex} + deleteCount, length_);
    const std::vector<Value> added(values.begin(), values.end()); // they may be elements of this array
    grow(length_ - static_cast<std::size_t>(deleteCount) + added.size());
    changes_++;
    Value* const gap = values_ + startIndex;
    Value* const behind = gap + deleteCount;
    const std::vector<Value> removed(std::make_move_iterator(gap), std::make_move_iterator(behind)); // go last
    std::memmove(static_cast<void*>(gap + added.size()), behind,
                 static_cast<std::size_t>(values_ + length_ - behind) * sizeof(Value));
    std::uninitialized_copy(added.begin(), added.end(), gap);
    length_ = static_cast<std::uint32_t>(length_ - removed.size() + added.size());
}

ArrayRef ASArray::concat(const ArrayRef& other) {
    if (!other) throw ArgumentError("concat of a missing array");
    insert(length(), other->values());
    return ArrayRef(this);
}

// --- search, order, copies

std::int32_t ASArray::indexOf(const Value& value, std::int32_t fromIndex) const {
    for (std::int32_t i = std::max(fromIndex, 0); i < length(); i++)
        if (values_[i] == value) return i;
    return -1;
}

std::int32_t ASArray::lastIndexOf(const Value& value, std::int32_t fromIndex) const {
    if (fromIndex == -1)
        fromIndex = length() - 1;
    else if (fromIndex < 0 || fromIndex >= length())
        failRange(fromIndex, length_);
    for (std::int32_t i = fromIndex; i >= 0; i--)
        if (values_[i] == value) return i;
    return -1;
}

void ASArray::sort(ASArraySortCompareCallback cb) {
    const std::uint32_t before = changes_;
    stableSort(std::span(values_, length_), [&](const Value& x, const Value& y) {
        const std::int32_t order = cb(x, y);
        if (changes_ != before) failWalk();
        return order;
    });
    changes_++;
}

namespace {

// What an object holds under the key of sortOn.
const Value& member(const Value& element, std::string_view paramID) {
    if (!element.isObject()) throw CastError(std::string("sortOn of ") + element.kindName());
    return element.object()->get(paramID);
}

struct ASArraySortComparerNumeric {
    std::string_view _paramID;
    std::uint32_t _sortFlags;

    std::int32_t operator()(const Value& x, const Value& y) const {
        const float a = Convert::toFloat(member(x, _paramID));
        const float b = Convert::toFloat(member(y, _paramID));
        const float difference = _sortFlags & ASArray::SORTFLAG_DESCENDING ? b - a : a - b;
        return difference == 0 ? 0 : difference < 0 ? -1 : 1;
    }
};

struct ASArraySortComparerString {
    std::string_view _paramID;
    std::uint32_t _sortFlags;

    std::int32_t operator()(const Value& x, const Value& y) const {
        const Text a = Convert::toText(member(x, _paramID));
        const Text b = Convert::toText(member(y, _paramID));
        return _sortFlags & ASArray::SORTFLAG_DESCENDING ? collate(b, a) : collate(a, b);
    }
};

} // namespace

void ASArray::sortOn(std::string_view paramID, std::uint32_t sortFlags) {
    if (sortFlags & SORTFLAG_NUMERIC)
        sort(ASArraySortComparerNumeric{paramID, sortFlags});
    else
        sort(ASArraySortComparerString{paramID, sortFlags});
}

ArrayRef ASArray::filter(ASArrayFilterCallback cb) const {
    ArrayRef chosen = make();
    std::int32_t index = 0;
    for (const Value& value : *this)
        if (cb(value, index++, *this)) chosen->push(value);
    return chosen;
}

ArrayRef ASArray::copyDeep() const {
    const Nesting level;
    ArrayRef copy = ArrayRef::adopt(allocate(length_));
    for (const Value& value : values()) copy->push(value.copyDeep()); // an error when nested too deeply
    return copy;
}

template<class T>
std::vector<T> ASArray::toList() const {
    std::vector<T> list;
    list.reserve(length_);
    for (const Value& value : values()) list.push_back(Convert::element<T>(value));
    return list;
}
template std::vector<std::int32_t> ASArray::toList() const;
template std::vector<std::uint32_t> ASArray::toList() const;
template std::vector<std::int64_t> ASArray::toList() const;
template std::vector<float> ASArray::toList() const;
template std::vector<double> ASArray::toList() const;
template std::vector<Text> ASArray::toList() const;
template std::vector<std::string> ASArray::toList() const;

} // namespace QuenCore
