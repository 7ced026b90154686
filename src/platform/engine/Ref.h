// References that test as gone. Objects, components and assets can be destroyed while others still refer to them:
//     Ref<SceneObject> door = Scene::find("Door");
//     if (door) door->setActive(false);
// Keep a Ref in fields, lists, maps and callbacks. A plain pointer is for parameters and for what is used at once: it
// is good until the running callback returns, even if its target is destroyed meanwhile.
//
// Objects and components belong to the scene, whoever refers to them. Assets made by `create<Texture>(...)` live as
// long as a Ref to them does. A call through a Ref that is gone reaches a stand-in and changes nothing; a call through
// one that was never set is a NullReferenceError.
#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <utility>

namespace engine {

class Referable;
template<class T>
class Ref;

namespace detail {

// What all Refs to one target share. It outlives the target; any thread may ask whether that is gone.
class Mark {
public:
    explicit Mark(Referable* target) : target(target) {}

    void retain() { holders.fetch_add(1, std::memory_order_relaxed); }
    void release();
    std::uint32_t count() const { return holders.load(std::memory_order_acquire); }

    Referable* target; // once gone: the stand-in, if there is one
    std::atomic<bool> gone{false};
    bool isOwner = false; // the last Ref takes the target with it

private:
    std::atomic<std::uint32_t> holders{1}; // the target itself and the Refs
};

[[noreturn]] void refuseNone();

} // namespace detail

// Base of what a Ref can refer to.
class Referable {
public:
    Referable(const Referable&) = delete;
    Referable& operator=(const Referable&) = delete;

    bool isDestroyed() const { return destroyed_; }

protected:
    Referable() = default;
    virtual ~Referable();

    // From now on all Refs test as gone.
    void markGone();
    bool isReferred() const { return mark_; }
    // What calls through them reach once the target's memory is free.
    void leaveStandIn(Referable* standIn);

private:
    friend class detail::Mark;
    template<class T>
    friend class Ref;
    template<class T, class... Arguments>
    friend Ref<T> create(Arguments&&... arguments);

    detail::Mark* mark() const;

    mutable detail::Mark* mark_ = nullptr; // made with the first Ref
    bool destroyed_ = false;
};

template<class T>
class Ref {
public:
    using Target = T;

    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : mark_(target ? static_cast<const Referable*>(target)->mark() : nullptr) {
        if (mark_) mark_->retain();
    }
    Ref(const Ref& other) : mark_(other.mark_) {
        if (mark_) mark_->retain();
    }
    Ref(Ref&& other) noexcept : mark_(std::exchange(other.mark_, nullptr)) {}
    template<class Derived>
    requires std::convertible_to<Derived*, T*> Ref(const Ref<Derived>& other) : mark_(other.mark_) {
        if (mark_) mark_->retain();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(mark_, other.mark_);
        return *this;
    }
    ~Ref() {
        if (mark_) mark_->release();
    }

    explicit operator bool() const { return mark_ && !mark_->gone.load(std::memory_order_acquire); }
    bool isGone() const { return mark_ && !*this; } // it was set once

    // None when gone.
    T* get() const { return *this ? static_cast<T*>(mark_->target) : nullptr; }
    operator T*() const { return get(); }

    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!mark_ || !mark_->target) detail::refuseNone();
        return *static_cast<T*>(mark_->target);
    }

    // Goes by identity, which what is gone keeps: entries of a map can still be found and removed.
    template<class Other>
    bool isSame(const Ref<Other>& other) const {
        return mark_ == other.mark_;
    }
    bool isOnly() const { return mark_ && mark_->count() == 2; } // nobody else refers to the target
    std::size_t hash() const { return std::hash<const void*>()(mark_); }

private:
    template<class Other>
    friend class Ref;
    template<class Made, class... Arguments>
    friend Ref<Made> create(Arguments&&... arguments);

    detail::Mark* mark_ = nullptr;
};

template<class A, class B>
bool operator==(const Ref<A>& a, const Ref<B>& b) {
    return a.isSame(b);
}
template<class A, class B>
bool operator==(const Ref<A>& a, B* b) {
    return a.get() == b;
}
template<class A>
bool operator==(const Ref<A>& a, std::nullptr_t) {
    return !a;
}

// Makes something that lives as long as a Ref to it does.
template<class T, class... Arguments>
Ref<T> create(Arguments&&... arguments) {
    Ref<T> made(new T(std::forward<Arguments>(arguments)...));
    made.mark_->isOwner = true;
    return made;
}

} // namespace engine

template<class T>
struct std::hash<engine::Ref<T>> {
    std::size_t operator()(const engine::Ref<T>& ref) const { return ref.hash(); }
};
