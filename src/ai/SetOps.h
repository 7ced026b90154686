// Sets of the logic toolkit: they keep the order in which their elements were added, and everything that walks them
// (texts, conversions, entailment) follows it. Elements have GetHashCode() and ==.
#pragma once

#include "core/PlaceIndex.h"

#include <vector>

namespace ZOLCore {

struct HashOf {
    template<class T>
    std::size_t operator()(const T& element) const {
        return element.GetHashCode();
    }
};

template<class T>
class OrderedSet {
public:
    OrderedSet() = default;
    explicit OrderedSet(const std::vector<T>& elements) {
        for (const T& element : elements) add(element);
    }
    OrderedSet(const OrderedSet& other) : OrderedSet(other.elements_) {}
    OrderedSet(OrderedSet&&) noexcept = default;
    OrderedSet& operator=(OrderedSet other) noexcept {
        std::swap(elements_, other.elements_);
        std::swap(index_, other.index_);
        return *this;
    }

    bool contains(const T& element) const {
        return index_.find([&] { return element.GetHashCode(); }, count(),
                           [&](std::uint32_t place) { return elements_[place] == element; }) !=
               QuenCore::PlaceIndex::kNone;
    }
    // False when it is there already.
    bool add(const T& element) {
        if (contains(element)) return false;
        elements_.push_back(element);
        index_.add([&] { return element.GetHashCode(); }, count() - 1, count(),
                   [this](const auto& add) {
                       for (std::uint32_t place = 0; place < count(); place++)
                           add(elements_[place].GetHashCode(), place);
                   });
        return true;
    }

    const std::vector<T>& elements() const { return elements_; }
    std::int32_t size() const { return static_cast<std::int32_t>(elements_.size()); }
    bool empty() const { return elements_.empty(); }
    auto begin() const { return elements_.begin(); }
    auto end() const { return elements_.end(); }

private:
    std::uint32_t count() const { return static_cast<std::uint32_t>(elements_.size()); }

    std::vector<T> elements_;
    QuenCore::PlaceIndex index_;
};

// The results have the elements of s1 in their order, then those of s2.
namespace SetOps {

template<class T>
OrderedSet<T> union_(OrderedSet<T> s1, const OrderedSet<T>& s2) {
    for (const T& element : s2) s1.add(element);
    return s1;
}

template<class T>
OrderedSet<T> intersection(const OrderedSet<T>& s1, const OrderedSet<T>& s2) {
    OrderedSet<T> both;
    for (const T& element : s1)
        if (s2.contains(element)) both.add(element);
    return both;
}

template<class T>
OrderedSet<T> difference(const OrderedSet<T>& s1, const OrderedSet<T>& s2) {
    OrderedSet<T> rest;
    for (const T& element : s1)
        if (!s2.contains(element)) rest.add(element);
    return rest;
}

} // namespace SetOps

} // namespace ZOLCore
