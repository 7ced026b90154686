// A function that takes its arguments as dynamic values. Make one from any function, lambda or function object that has
// one list of parameters:
//     Callback([this](int count, const std::string& name) { ... })
// One without parameters can be called with anything. Otherwise the arguments must fit in number and kind, or the call
// raises InvocationError. Null fits texts, objects, arrays and pointers.
#pragma once

#include "core/Signature.h"
#include "core/Value.h"

#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace QuenCore {

class Callback {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}

    template<class Function>
    requires HasSignature<Function> Callback(Function function) {
        if constexpr (std::is_constructible_v<Function, std::nullptr_t>) {
            if (!function) return; // an empty std::function
        }
        using Parameters = typename Signature<Function>::Parameters;
        target = Ref<Target>::adopt(new TargetOf<Function, Parameters>(std::move(function)));
    }

    explicit operator bool() const { return bool(target); }

    // Gives what the function returns, or null.
    Value operator()(std::span<const Value> arguments) const;

    // Any C++ value as an argument.
    template<class T>
    static Value argument(T&& value) {
        static_assert(!std::is_pointer_v<std::decay_t<T>> || std::is_constructible_v<std::string_view, T>,
                      "pass a shared_ptr: nobody can tell how long a plain pointer lives");
        return Value::of(std::forward<T>(value));
    }

private:
    struct Target : Counted {
        explicit Target(std::size_t parameters) : parameters(parameters) {}
        virtual ~Target() = default;
        static void destroy(Target* target) { delete target; }
        virtual Value call(const Value* arguments) = 0;

        const std::size_t parameters;
    };

    template<class Function, class Parameters>
    struct TargetOf;

    [[noreturn]] static void refuse(const Value& argument, std::size_t index);

    template<class T>
    static T convert(const Value& argument, std::size_t index);

    Ref<Target> target;
};

template<class T>
T Callback::convert(const Value& argument, std::size_t index) {
    constexpr bool isText = std::is_same_v<T, std::string> || std::is_same_v<T, std::string_view>;
    if constexpr (std::is_same_v<T, Value>) {
        return argument;
    } else if constexpr (isText) {
        if (argument.isText() || argument.isNull()) return T(argument.text());
    } else {
        if (argument.is<T>()) return argument.as<T>();
        if constexpr (std::is_constructible_v<T, std::nullptr_t>) {
            if (argument.isNull()) return T();
        }
    }
    refuse(argument, index);
}

template<class Function, class... P>
struct Callback::TargetOf<Function, std::tuple<P...>> final : Target {
    explicit TargetOf(Function function) : Target(sizeof...(P)), function(std::move(function)) {}

    Value call(const Value* arguments) override { return callWith(arguments, std::index_sequence_for<P...>()); }

    template<std::size_t... I>
    Value callWith([[maybe_unused]] const Value* arguments, std::index_sequence<I...>) {
        if constexpr (std::is_void_v<typename Signature<Function>::Result>) {
            function(convert<std::decay_t<P>>(arguments[I], I)...);
            return {};
        } else {
            return argument(function(convert<std::decay_t<P>>(arguments[I], I)...));
        }
    }

    Function function;
};

} // namespace QuenCore
