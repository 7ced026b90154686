// Callbacks that come and go at any time, also while they are called:
//     Listeners<TapGesture&> onTap;
//     input->onTap.add(this, &City::onTap);    input->onTap.remove(this, &City::onTap);
//     const auto key = input->onTap.add([](TapGesture& tap) { ... });    input->onTap.remove(key);
//     onTap(gesture);
// They are called in the order in which they were added. One that is added meanwhile waits for the next time, one that
// is removed meanwhile isn't called any more.
#pragma once

#include <algorithm>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace QuenCore {

template<class... P>
class Listeners {
    struct Listener {
        std::function<void(P...)> call; // empty once removed
        std::string method;             // object and method as bytes, if it was made of these
    };

public:
    using Key = std::weak_ptr<Listener>;

    Key add(std::function<void(P...)> call) { return add(std::move(call), {}); }
    void remove(const Key& key) {
        removeIf([listener = key.lock()](const auto& other) { return other == listener; });
    }

    template<class T, class C, class... M>
    void add(T* object, void (C::*method)(M...)) {
        add([object, method](P... arguments) { (object->*method)(static_cast<P>(arguments)...); },
            bytesOf(object, method));
    }
    // Removes the latest one like this.
    template<class T, class C, class... M>
    void remove(T* object, void (C::*method)(M...)) {
        removeIf([bytes = bytesOf(object, method)](const auto& other) { return other->method == bytes; });
    }

    void clear() {
        for (const auto& listener : listeners_) listener->call = nullptr;
        listeners_.clear();
    }
    bool empty() const { return listeners_.empty(); }

    void operator()(P... arguments) const {
        for (const auto& listener : std::vector(listeners_)) {
            if (const auto call = listener->call) call(static_cast<P>(arguments)...);
        }
    }

private:
    Key add(std::function<void(P...)> call, std::string method) {
        listeners_.push_back(std::make_shared<Listener>(Listener{std::move(call), std::move(method)}));
        return listeners_.back();
    }

    template<class Test>
    void removeIf(Test test) {
        const auto found = std::find_if(listeners_.rbegin(), listeners_.rend(), test);
        if (found == listeners_.rend()) return;
        (*found)->call = nullptr;
        listeners_.erase(std::next(found).base());
    }

    template<class T, class Method>
    static std::string bytesOf(T* object, Method method) {
        std::string bytes(sizeof object + sizeof method, '\0');
        std::memcpy(bytes.data(), &object, sizeof object);
        std::memcpy(bytes.data() + sizeof object, &method, sizeof method);
        return bytes;
    }

    std::vector<std::shared_ptr<Listener>> listeners_;
};

} // namespace QuenCore
