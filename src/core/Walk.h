// The iterator of the dynamic containers. Changing a container while it is walked raises an InvalidOperationError at
// the next step; walk a copy of its keys or elements instead.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

namespace QuenCore {

[[noreturn]] void failWalk();

// A Container has a count of its changes_, entry(place), and nextPlace(place): the first one in use from there on.
template<class Container>
class Walk {
public:
    Walk() = default;
    Walk(Container& container, std::uint32_t place)
        : container_(&container), place_(place), changes_(container.changes_) {}

    decltype(auto) operator*() const { return container_->entry(place_); }
    Walk& operator++() {
        if (container_->changes_ != changes_) failWalk();
        place_ = container_->nextPlace(place_ + 1);
        return *this;
    }
    Walk operator++(int) {
        const Walk before = *this;
        ++*this;
        return before;
    }
    bool operator==(const Walk& other) const { return place_ == other.place_; }

    using difference_type = std::ptrdiff_t;
    using value_type = std::remove_cvref_t<decltype(std::declval<Container&>().entry(0))>;

private:
    Container* container_ = nullptr;
    std::uint32_t place_ = 0;
    std::uint32_t changes_ = 0;
};

} // namespace QuenCore
