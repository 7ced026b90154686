// `whileAlive(this, ...)` for components, objects of the scene and assets: see core/WhileAlive.h.
#pragma once

#include "core/WhileAlive.h"
#include "platform/engine/Ref.h"

#include <concepts>

namespace engine {

template<std::derived_from<Referable> Owner, class Function>
auto whileAlive(Owner* owner, Function function) {
    return QuenCore::WhileAlive<Ref<Owner>, Function>(owner, std::move(function));
}

} // namespace engine
