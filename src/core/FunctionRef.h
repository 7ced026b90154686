// Any callable as a parameter that is used during the call only: FunctionRef<int(int)> costs two pointers, never
// allocates and may be null. To keep a callback, use std::function.
#pragma once

#include <cstddef>
#include <memory>
#include <type_traits>
#include <utility>

namespace QuenCore {

// Declared only: a Signature that isn't of the form Result(Parameters...) has no class to use.
template<class Signature>
class FunctionRef;

template<class Result, class... Parameters>
class FunctionRef<Result(Parameters...)> {
public:
    FunctionRef() = default;
    FunctionRef(std::nullptr_t) {}
    // FunctionRef itself is excluded so that copying one copies its two pointers, instead of
    // pointing at the other object, which may be gone sooner.
    template<class Callable>
    requires(!std::is_same_v<std::remove_cvref_t<Callable>, FunctionRef> &&
             std::is_invocable_r_v<Result, Callable&, Parameters...>) FunctionRef(Callable&& callable) {
        using Target = std::remove_reference_t<Callable>;
        if constexpr (std::is_function_v<Target> || std::is_pointer_v<Target>) {
            // Keeps the function's own address, so a pointer variable passed in need not outlive
            // this object.
            target_ = reinterpret_cast<void*>(+callable);
            call_ = [](void* target, Parameters... parameters) -> Result {
                return reinterpret_cast<decltype(+callable)>(target)(std::forward<Parameters>(parameters)...);
            };
        } else {
            // Keeps only the address, so the callable must still exist at each call. A const
            // callable is still called as const, because Target carries the const when the type is
            // restored.
            target_ = const_cast<void*>(static_cast<const void*>(std::addressof(callable)));
            call_ = [](void* target, Parameters... parameters) -> Result {
                return (*static_cast<Target*>(target))(std::forward<Parameters>(parameters)...);
            };
        }
    }

    explicit operator bool() const { return call_ != nullptr; }
    // Must not be called while null: call_ is used without a test.
    Result operator()(Parameters... parameters) const {
        return call_(target_, std::forward<Parameters>(parameters)...);
    }

private:
    void* target_ = nullptr;
    Result (*call_)(void*, Parameters...) = nullptr;
};

} // namespace QuenCore
