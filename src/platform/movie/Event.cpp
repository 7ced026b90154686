#include "platform/movie/Event.h"

#include <cstring>

namespace movie {

std::unique_ptr<Event> makeEvent(std::string_view className, Name type) {
    if (className == "MouseEvent") return std::make_unique<MouseEvent>(type);
    if (className == "DragEvent") return std::make_unique<DragEvent>(type);
    if (className == "FocusEvent") return std::make_unique<FocusEvent>(type);
    if (className == "SoundEvent") return std::make_unique<SoundEvent>(type);
    if (className == "LayoutGUIEvent") return std::make_unique<LayoutGUIEvent>(type);
    return std::make_unique<Event>(type, true, true);
}

void Event::fill(const QuenCore::ASObject& fields) {
    bubbles = fields.tryGet("bubbles", bubbles);
    cancelable = fields.tryGet("cancelable", cancelable);
}

void MouseEvent::fill(const QuenCore::ASObject& fields) {
    Event::fill(fields);
    x = fields.getFloat("x", x);
    y = fields.getFloat("y", y);
    touchId = fields.getInteger("touchId", touchId);
}

void SoundEvent::fill(const QuenCore::ASObject& fields) {
    Event::fill(fields);
    if (fields.find("defName")) defName = fields.get("defName").ToString();
}

struct Listener::What {
    std::function<void(Event&)> call;
    std::weak_ptr<const void> owner;
    bool owned = false, isObject = false;
    const void* object = nullptr;
    unsigned char method[2 * sizeof(void*)] = {};
};

Listener::Listener(std::function<void(Event&)> call, std::weak_ptr<const void> owner, bool owned, bool isObject)
    : what_(std::make_shared<What>(What{std::move(call), std::move(owner), owned, isObject})) {}

void Listener::setIdentity(const void* object, const void* method, std::size_t size) {
    what_->object = object;
    std::memcpy(what_->method, method, std::min(size, sizeof what_->method));
}

void Listener::call(Event& event) const {
    if (!what_) return;
    std::shared_ptr<const void> owner = what_->owner.lock();
    if (what_->owned && !owner) return;
    if (!what_->isObject) owner.reset(); // so that a life that ends in the call has ended for its own code too
    what_->call(event);
}

// A new object may lie where one was that is gone.
bool Listener::operator==(const Listener& other) const {
    if (what_ == other.what_) return true;
    return what_ && other.what_ && what_->object && what_->object == other.what_->object &&
           std::memcmp(what_->method, other.what_->method, sizeof what_->method) == 0 &&
           !what_->owner.owner_before(other.what_->owner) && !other.what_->owner.owner_before(what_->owner);
}

unsigned EventDispatcher::lastSerial_ = 0;

void EventDispatcher::add(Name type, const Listener& listener, bool capture) {
    if (!listener) return;
    for (const Entry& entry : listeners_)
        if (entry.type == type && entry.capture == capture && entry.listener == listener) return;
    listeners_.push_back({type, capture, ++lastSerial_, listener});
    onListenerAdded(type);
}

void EventDispatcher::remove(Name type, const Listener& listener, bool capture) {
    std::erase_if(listeners_, [&](const Entry& entry) {
        return entry.type == type && entry.capture == capture && entry.listener == listener;
    });
}

void EventDispatcher::removeAll(Name type) {
    std::erase_if(listeners_, [&](const Entry& entry) { return entry.type == type; });
}

bool EventDispatcher::hasListener(Name type) const {
    for (const Entry& entry : listeners_)
        if (entry.type == type) return true;
    return false;
}

void EventDispatcher::dispatch(Event& event) {
    const std::shared_ptr<EventDispatcher> self = weak_from_this().lock(); // handlers may let go of this object
    EventDispatcher *const target = event.target, *const current = event.currentTarget;
    const bool again = event.deliveries_++ > 0;
    event.target = this;
    route(event);
    --event.deliveries_;
    if (!again) return;
    event.target = target;
    event.currentTarget = current;
}

void EventDispatcher::route(Event& event) {
    deliver(event, Phase::Capture);
    deliver(event, Phase::Target);
}

void EventDispatcher::deliver(Event& event, Phase phase) {
    if (listeners_.empty()) return;
    // The copies of all deliveries under way, innermost last: no memory is taken in a steady frame.
    static std::vector<Listener> copies;
    struct Frame {
        std::size_t first = copies.size();
        ~Frame() { copies.resize(first); }
    } frame;
    for (const Entry& entry : listeners_)
        if (entry.type == event.type && entry.capture == (phase == Phase::Capture) &&
            entry.serial <= event.newestListener_)
            copies.push_back(entry.listener);
    const std::size_t last = copies.size();
    for (std::size_t i = frame.first; i < last && !event.isCancelled(); ++i) {
        event.currentTarget = this;
        Listener(copies[i]).call(event);
    }
}

} // namespace movie
