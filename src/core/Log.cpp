#include "core/Log.h"

#include <memory>
#include <mutex>
#include <utility>

namespace QuenCore::Log {
namespace {

struct Sinks {
    Sink info, warn, error;
};

// Never destroyed: threads and destructors of statics may log until the very end.
struct Installed {
    std::mutex lock;
    std::shared_ptr<const Sinks> sinks = std::make_shared<Sinks>();
};

Installed& installed() {
    static auto& instance = *new Installed;
    return instance;
}

// The sink is called outside the lock: it may itself log or replace the sinks.
void send(Sink Sinks::*level, std::string_view message) {
    std::shared_ptr<const Sinks> sinks;
    {
        std::lock_guard guard(installed().lock);
        sinks = installed().sinks;
    }
    if (const Sink& sink = (*sinks).*level) sink(message);
}

} // namespace

void setLogger(Sink info, Sink warn, Sink error) {
    auto sinks = std::make_shared<const Sinks>(Sinks{std::move(info), std::move(warn), std::move(error)});
    std::lock_guard guard(installed().lock);
    installed().sinks.swap(sinks);
}

void Info(std::string_view message) { send(&Sinks::info, message); }
void Warn(std::string_view message) { send(&Sinks::warn, message); }
void Error(std::string_view message) { send(&Sinks::error, message); }

} // namespace QuenCore::Log
