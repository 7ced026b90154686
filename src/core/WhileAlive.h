// Callbacks that outlive a frame (server replies, loads, tweens, timers) must not call into an object that is gone:
//     promise->done(whileAlive(this, [this](const ObjectRef& reply) { show(reply); }));
// The result takes the same parameters. It does nothing once the owner is gone, or destroyed where that is a state of
// its own, and keeps the owner alive while it runs. A shared_ptr must hold the owner already: not so in a constructor.
#pragma once

#include "core/Signature.h"

#include <memory>
#include <tuple>
#include <utility>

namespace QuenCore {

template<class Owner, class Function, class Parameters = typename Signature<Function>::Parameters>
class WhileAlive;

template<class Owner, class Function, class... P>
class WhileAlive<Owner, Function, std::tuple<P...>> {
public:
    WhileAlive(std::weak_ptr<Owner> owner, Function function)
        : owner(std::move(owner)), function(std::move(function)) {}

    void operator()(P... arguments) {
        const std::shared_ptr<Owner> alive = owner.lock();
        if (!alive) return;
        if constexpr (requires { alive->isDestroyed(); }) {
            if (alive->isDestroyed()) return;
        }
        function(std::forward<P>(arguments)...);
    }

private:
    std::weak_ptr<Owner> owner;
    Function function;
};

template<class Owner, class Function>
auto whileAlive(const std::shared_ptr<Owner>& owner, Function function) {
    return WhileAlive<Owner, Function>(owner, std::move(function));
}

template<class Owner, class Function>
auto whileAlive(Owner* owner, Function function) {
    return whileAlive(owner->shared_from_this(), std::move(function));
}

} // namespace QuenCore
