// Callbacks that outlive a frame (server replies, loads, tweens, timers) must not call into an object that is gone:
//     promise->done(whileAlive(this, [this](const ObjectRef& reply) { show(reply); }));
// The result takes the same parameters. It does nothing once the owner is gone, or destroyed where that is a state of
// its own, and keeps a shared owner while it runs. A shared_ptr must hold the owner already: not so in a constructor.
// For objects of the scene and their components include platform/engine/WhileAlive.h.
#pragma once

#include "core/Signature.h"

#include <memory>
#include <tuple>
#include <utility>

namespace QuenCore {

// `Handle` is a weak_ptr or any reference that tests as gone.
template<class Handle, class Function, class Parameters = typename Signature<Function>::Parameters>
class WhileAlive;

template<class Handle, class Function, class... P>
class WhileAlive<Handle, Function, std::tuple<P...>> {
public:
    WhileAlive(Handle owner, Function function) : owner(std::move(owner)), function(std::move(function)) {}

    void operator()(P... arguments) {
        const auto alive = hold(owner);
        if (!alive) return;
        if constexpr (requires { alive->isDestroyed(); }) {
            if (alive->isDestroyed()) return;
        }
        function(std::forward<P>(arguments)...);
    }

private:
    template<class Owner>
    static std::shared_ptr<Owner> hold(const std::weak_ptr<Owner>& owner) {
        return owner.lock();
    }
    template<class Reference>
    static Reference hold(const Reference& owner) {
        return owner;
    }

    Handle owner;
    Function function;
};

template<class Owner, class Function>
auto whileAlive(const std::shared_ptr<Owner>& owner, Function function) {
    return WhileAlive<std::weak_ptr<Owner>, Function>(owner, std::move(function));
}

template<class Owner, class Function>
requires requires(Owner* owner) { owner->shared_from_this(); }
auto whileAlive(Owner* owner, Function function) { return whileAlive(owner->shared_from_this(), std::move(function)); }

} // namespace QuenCore
