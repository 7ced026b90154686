// A file of its own, as the compiler's header declares the function below in another way.
#include "platform/engine/CallStack.h"

#include <dlfcn.h>

#include <cstdlib>

// Every throw passes here, so that the stack is known when the exception is caught, which is after it has unwound.
extern "C" [[noreturn]] void __cxa_throw(void* exception, void* type, void (*destructor)(void*)) {
    using Throw = void (*)(void*, void*, void (*)(void*));
    static const auto next = reinterpret_cast<Throw>(dlsym(RTLD_NEXT, "__cxa_throw"));
    engine::CallStack::ofLastThrow().take(__builtin_return_address(0));
    next(exception, type, destructor);
    std::abort();
}
