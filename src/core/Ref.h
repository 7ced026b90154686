// Shared ownership for what exists in great numbers: dynamic objects, arrays and texts carry their own count.
// (Everything else that is shared is held by std::shared_ptr.)
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <utility>

namespace QuenCore {

// Base of what a Ref can hold. A new one has one holder: the Ref that adopts it.
// Holders may live on several threads; what they hold is used by one at a time.
class Counted {
public:
    Counted(const Counted&) = delete;
    Counted& operator=(const Counted&) = delete;

    void retain() const noexcept { holders_.fetch_add(1, std::memory_order_relaxed); }
    // True when the last holder let go: the caller must destroy it. A lone owner pays no atomic read-modify-write,
    // since nobody else can be taking a share at the same time.
    bool release() const noexcept {
        return holders_.load(std::memory_order_acquire) == 1 || holders_.fetch_sub(1, std::memory_order_acq_rel) == 1;
    }

protected:
    Counted() = default;
    ~Counted() = default;

private:
    mutable std::atomic<std::uint32_t> holders_{1};
};

namespace detail {

// Calls destroy(what), which may end in further calls of this. In a chain of very many, each holding the next, the
// inner ones wait until the outer ones are done, since the stack would not hold them all.
void destroyNested(void* what, void (*destroy)(void*));

} // namespace detail

// T has `static void destroy(T*)`.
template<class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    // One more holder of something that a Ref or Value holds already.
    explicit Ref(T* shared) noexcept : pointer_(shared) {
        if (pointer_) pointer_->retain();
    }
    // Takes over the share that comes with a new object.
    static Ref adopt(T* fresh) noexcept {
        Ref ref;
        ref.pointer_ = fresh;
        return ref;
    }

    Ref(const Ref& other) noexcept : Ref(other.pointer_) {}
    Ref(Ref&& other) noexcept : pointer_(other.detach()) {}
    Ref& operator=(Ref other) noexcept {
        std::swap(pointer_, other.pointer_);
        return *this;
    }
    ~Ref() {
        if (pointer_ && pointer_->release()) T::destroy(pointer_);
    }

    T* get() const noexcept { return pointer_; }
    T* operator->() const noexcept { return pointer_; }
    T& operator*() const noexcept { return *pointer_; }
    explicit operator bool() const noexcept { return pointer_ != nullptr; }
    // Gives the share away: the caller must see to its release.
    T* detach() noexcept { return std::exchange(pointer_, nullptr); }

    friend bool operator==(const Ref& a, const Ref& b) noexcept { return a.pointer_ == b.pointer_; }

private:
    T* pointer_ = nullptr;
};

} // namespace QuenCore
