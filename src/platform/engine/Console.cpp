#include "platform/engine/Console.h"

#include "core/Log.h"
#include "core/Secrets.h"
#include "platform/engine/CallStack.h"

#include <cstdio>
#include <memory>
#include <mutex>

namespace engine::Console {

namespace {

// Never destroyed: threads may write until the very end.
struct Registered {
    std::mutex lock;
    std::shared_ptr<const Callback> callback;
};

Registered& registered() {
    static auto& instance = *new Registered;
    return instance;
}

thread_local bool inCallback = false;

const char* prefixOf(LogLevel level) {
    switch (level) {
    case LogLevel::Error: return "error: ";
    case LogLevel::Assert: return "assertion failed: ";
    case LogLevel::Warning: return "warning: ";
    case LogLevel::Log: return "";
    case LogLevel::Exception: return "exception: ";
    }
    return "";
}

} // namespace

void write(LogLevel level, std::string_view text, std::string_view stack) {
    const std::string line = prefixOf(level) + QuenCore::maskSecrets(text);
    std::fprintf(stderr, stack.empty() ? "%s\n" : "%s\n%.*s\n", line.c_str(), int(stack.size()), stack.data());

    if (inCallback) return;
    std::shared_ptr<const Callback> callback;
    {
        std::lock_guard guard(registered().lock);
        callback = registered().callback;
    }
    if (!callback) return;
    inCallback = true;
    try {
        (*callback)(text, stack, level);
    } catch (...) {
        std::fprintf(stderr, "exception in the log callback\n");
    }
    inCallback = false;
}

void setCallback(Callback callback) {
    auto fresh = callback ? std::make_shared<const Callback>(std::move(callback)) : nullptr;
    std::lock_guard guard(registered().lock);
    registered().callback.swap(fresh);
}

void install() {
    VexoLog::Logger::console = [](std::string_view text, LogLevel level) { write(level, text); };
    QuenCore::Log::setLogger([](std::string_view text) { write(LogLevel::Log, text); },
                             [](std::string_view text) { write(LogLevel::Warning, text); },
                             [](std::string_view text) { write(LogLevel::Error, text); });
}

std::string callStack() {
    CallStack stack;
    stack.take(__builtin_return_address(0));
    return "engine::Console::callStack()\n" + stack.text();
}

} // namespace engine::Console
