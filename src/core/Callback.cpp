#include "core/Callback.h"

#include "core/Errors.h"

namespace QuenCore {

Value Callback::operator()(std::span<const Value> arguments) const {
    if (!target) throw NullReferenceError("call of an empty callback");
    if (target->parameters > 0 && target->parameters != arguments.size()) {
        throw InvocationError("callback with " + std::to_string(target->parameters) + " parameters called with " +
                              std::to_string(arguments.size()) + " arguments");
    }
    const Ref<Target> kept = target; // the function may let go of the callback it belongs to
    return kept->call(arguments.data());
}

void Callback::refuse(const Value& argument, std::size_t index) {
    throw InvocationError("argument " + std::to_string(index + 1) + " of a callback is " + argument.kindName() +
                          ", its parameter something else");
}

} // namespace QuenCore
