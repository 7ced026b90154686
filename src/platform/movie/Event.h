// Events and what listens to them.
//
//   clip->add("click", {this, &Shop::onBuy});                    // skipped once the shop is gone, if it is shared
//   clip->add("click", [](MouseEvent& e) { ... });
//   Listener once = ...; clip->add("stopped", once); clip->remove("stopped", once);
#pragma once

#include "platform/movie/Geometry.h"
#include "platform/movie/Name.h"

#include "core/ASObject.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace movie {

class EventDispatcher;

// Base of what may own a clip: a button, a slot. Its listeners are skipped once it is gone, also those that it added in
// its constructor.
class DisplayOwner {
public:
    DisplayOwner() = default;
    DisplayOwner(const DisplayOwner&) {}
    DisplayOwner& operator=(const DisplayOwner&) { return *this; }
    virtual ~DisplayOwner() = default;

    std::weak_ptr<const void> life() const { return life_; }

private:
    std::shared_ptr<const void> life_ = std::make_shared<char>();
};

class Event {
public:
    explicit Event(Name type, bool bubbles = false, bool cancelable = false)
        : type(type), bubbles(bubbles), cancelable(cancelable) {}
    virtual ~Event() = default;

    Name type;
    // Valid while the event is being delivered.
    EventDispatcher* target = nullptr;
    EventDispatcher* currentTarget = nullptr;
    bool bubbles, cancelable;

    // Sets the fields that the data name.
    virtual void fill(const QuenCore::ASObject& fields);

    // Nobody else hears of a cancelable event: neither the other listeners here nor those of later phases.
    void cancel() { cancelled_ = cancelled_ || cancelable; }
    bool isCancelled() const { return cancelled_; }

private:
    friend class EventDispatcher;
    friend class Stage;
    bool cancelled_ = false;
    unsigned newestListener_ = ~0u; // those added later do not hear it
    int deliveries_ = 0;            // under way: handlers may dispatch the event again
};

class MouseEvent : public Event {
public:
    explicit MouseEvent(Name type, bool bubbles = true) : Event(type, bubbles, true) {}
    float x = 0, y = 0; // global
    int touchId = 0;
    float notches = 0; // of "mouseWheel": how far it was turned away from the player
    void fill(const QuenCore::ASObject& fields) override;
};

class FocusEvent : public Event {
public:
    explicit FocusEvent(Name type) : Event(type, true, true) {}
};

class DragEvent : public Event {
public:
    explicit DragEvent(Name type) : Event(type, true, true) {}
    std::shared_ptr<EventDispatcher> source, acceptedTarget;
};

class SoundEvent : public Event {
public:
    explicit SoundEvent(Name type, std::string defName = {}) : Event(type, false, true), defName(std::move(defName)) {}
    std::string defName;
    void fill(const QuenCore::ASObject& fields) override;
};

class LayoutGUIEvent : public Event {
public:
    explicit LayoutGUIEvent(Name type) : Event(type) {}
};

// The event of that class ("MouseEvent", "DragEvent", ...), a plain one for any other name.
std::unique_ptr<Event> makeEvent(std::string_view className, Name type);

namespace detail {

template<class F>
struct ParameterOf : ParameterOf<decltype(&F::operator())> {};
template<class R, class E>
struct ParameterOf<R (*)(E&)> {
    using Type = E;
};
template<class R, class C, class E>
struct ParameterOf<R (C::*)(E&)> {
    using Type = E;
};
template<class R, class C, class E>
struct ParameterOf<R (C::*)(E&) const> {
    using Type = E;
};

// Functions may take the event, an event of one class (others pass them by) or nothing.
template<class F>
std::function<void(Event&)> eventFunction(F call) {
    if constexpr (std::is_invocable_v<F>) {
        return [call = std::move(call)](Event&) mutable { call(); };
    } else if constexpr (std::is_invocable_v<F, Event&>) {
        return call;
    } else {
        using Wanted = typename ParameterOf<F>::Type;
        return [call = std::move(call)](Event& event) mutable {
            if (auto* wanted = dynamic_cast<Wanted*>(&event)) call(*wanted);
        };
    }
}

} // namespace detail

// Copies are the same listener, and so are two made of the same object and method.
class Listener {
public:
    Listener() = default;
    template<class F>
    requires(!std::is_same_v<std::remove_cvref_t<F>, Listener>) Listener(F call)
        : Listener(detail::eventFunction(std::move(call)), {}, false) {}
    template<class F>
    Listener(std::weak_ptr<const void> owner, F call)
        : Listener(detail::eventFunction(std::move(call)), std::move(owner), true) {}
    template<class T, class C, class... E>
    Listener(T* object, void (C::*method)(E...)) {
        std::weak_ptr<const void> owner;
        bool owned = false, isObject = false;
        if constexpr (std::is_base_of_v<DisplayOwner, T>) {
            owner = object->life();
            owned = true;
        } else if constexpr (requires { object->weak_from_this(); }) {
            owner = object->weak_from_this();
            owned = isObject = !owner.expired();
        }
        *this = Listener(detail::eventFunction([object, method](E... event) { (object->*method)(event...); }),
                         std::move(owner), owned, isObject);
        setIdentity(object, &method, sizeof method);
    }

    explicit operator bool() const { return what_ != nullptr; }
    void call(Event& event) const;
    bool operator==(const Listener& other) const;

private:
    struct What;
    // `isObject`: the owner is held while it is called.
    Listener(std::function<void(Event&)> call, std::weak_ptr<const void> owner, bool owned, bool isObject = false);
    void setIdentity(const void* object, const void* method, std::size_t size);

    std::shared_ptr<What> what_;
};

// Also a base of game classes that send events of their own. All of it belongs to the main thread.
class EventDispatcher : public std::enable_shared_from_this<EventDispatcher> {
public:
    EventDispatcher() = default;
    EventDispatcher(const EventDispatcher&) = delete;
    virtual ~EventDispatcher() = default;

    // The same listener counts once for each type and phase.
    void add(Name type, const Listener& listener, bool capture = false);
    void remove(Name type, const Listener& listener, bool capture = false);
    void removeAll(Name type); // of both phases
    bool hasListener(Name type) const;

    // Handlers may do anything, also dispatch the event again somewhere else.
    void dispatch(Event& event);

protected:
    // Takes the event to all that should hear of it.
    virtual void route(Event& event);
    enum class Phase : std::uint8_t { Capture, Target };
    // Calls the listeners that this object has now; those which they remove are still called.
    void deliver(Event& event, Phase phase);

    static unsigned newestListener() { return lastSerial_; }
    virtual void onListenerAdded(Name) {}

private:
    struct Entry {
        Name type;
        bool capture;
        unsigned serial;
        Listener listener;
    };
    static unsigned lastSerial_;
    std::vector<Entry> listeners_;
};

} // namespace movie
