#include "core/Log.h"

#include "core/NumberText.h"

#include <memory>
#include <mutex>
#include <utility>

namespace QuenCore::Log {
namespace {

using Sinks = std::array<Sink, 3>; // by Level

// Never destroyed: threads and destructors of statics may log until the very end.
struct Installed {
    std::mutex lock;
    std::shared_ptr<const Sinks> sinks = std::make_shared<Sinks>();
};

Installed& installed() {
    static auto& instance = *new Installed;
    return instance;
}

// Calls `use` with the level's sink, if there is one. Outside the lock: a sink may itself log or replace the sinks.
template<class Use>
void withSink(Level level, Use use) {
    std::shared_ptr<const Sinks> sinks;
    {
        std::lock_guard guard(installed().lock);
        sinks = installed().sinks;
    }
    if (const Sink& sink = (*sinks)[size_t(level)]) use(sink);
}

} // namespace

void setLogger(Sink info, Sink warn, Sink error) {
    auto sinks = std::make_shared<const Sinks>(Sinks{std::move(info), std::move(warn), std::move(error)});
    std::lock_guard guard(installed().lock);
    installed().sinks.swap(sinks);
}

void write(Level level, std::string_view message) {
    withSink(level, [&](const Sink& sink) { sink(message); });
}

void writeObject(Level level, const Value& object) {
    if (object.isNull()) return;
    withSink(level, [&](const Sink& sink) { sink(object.ToString()); });
}

void writeFormat(Level level, std::string_view form, std::span<const Value> arguments) {
    withSink(level, [&](const Sink& sink) { sink(NumberText::fill(form, arguments)); });
}

} // namespace QuenCore::Log
