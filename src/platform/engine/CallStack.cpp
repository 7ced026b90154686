#include "platform/engine/CallStack.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <string_view>

namespace engine {

namespace {

std::string nameOf(void* address) {
    Dl_info info{};
    if (!dladdr(address, &info)) info = {};
    char place[32];
    if (info.dli_sname) {
        int status = 0;
        const std::unique_ptr<char, void (*)(void*)> readable(
            abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &status), std::free);
        std::snprintf(place, sizeof place, " +0x%tx", static_cast<char*>(address) - static_cast<char*>(info.dli_saddr));
        return (readable ? readable.get() : info.dli_sname) + std::string(place);
    }
    // A function without a public name: addr2line finds it from this.
    const std::string_view file = info.dli_fname ? info.dli_fname : "?";
    std::snprintf(place, sizeof place, " 0x%tx", static_cast<char*>(address) - static_cast<char*>(info.dli_fbase));
    return std::string(file.substr(file.rfind('/') + 1)) + place;
}

} // namespace

void CallStack::take(void* caller) {
    end_ = backtrace(frames_.data(), int(frames_.size()));
    first_ = 0;
    for (int i = 0; i < end_; i++) {
        if (frames_[size_t(i)] == caller) first_ = i;
    }
}

std::string CallStack::text() const {
    std::string text;
    for (int i = first_; i < end_; i++) {
        if (i > first_) text += '\n';
        text += nameOf(frames_[size_t(i)]);
    }
    return text;
}

CallStack& CallStack::ofLastThrow() {
    thread_local CallStack stack;
    return stack;
}

} // namespace engine
