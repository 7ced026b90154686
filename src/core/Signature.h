// What parameters a function, lambda or function object takes.
#pragma once

#include <tuple>

namespace QuenCore {

template<class Function>
struct Signature {};

template<class Function>
requires requires { &Function::operator(); }
struct Signature<Function> : Signature<decltype(&Function::operator())> {};

template<class R, class... P>
struct Signature<R(P...)> {
    using Result = R;
    using Parameters = std::tuple<P...>;
};
template<class R, class... P>
struct Signature<R (*)(P...)> : Signature<R(P...)> {};
template<class R, class... P>
struct Signature<R (*)(P...) noexcept> : Signature<R(P...)> {};
template<class C, class R, class... P>
struct Signature<R (C::*)(P...)> : Signature<R(P...)> {};
template<class C, class R, class... P>
struct Signature<R (C::*)(P...) const> : Signature<R(P...)> {};
template<class C, class R, class... P>
struct Signature<R (C::*)(P...) noexcept> : Signature<R(P...)> {};
template<class C, class R, class... P>
struct Signature<R (C::*)(P...) const noexcept> : Signature<R(P...)> {};

// False for a lambda with `auto` parameters and for overloaded calls: their parameters can't be told.
template<class Function>
concept HasSignature = requires {
    typename Signature<Function>::Parameters;
};

} // namespace QuenCore
