#include "platform/engine/Component.h"

#include "platform/engine/Life.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>
#include <unordered_map>

namespace engine {

Component::~Component() = default;

void Component::setEnabled(bool enabled) {
    if (isDestroyed() || enabled == enabled_) return;
    enabled_ = enabled;
    Life::refresh(*this);
}

void Component::destroy() {
    if (!isDestroyed()) Life::doom(*this);
}

void Component::destroyNow() {
    if (!isDestroyed()) Life::destroy(*this);
}

// --- Types

namespace {

std::unordered_map<std::string_view, const ComponentType*>& known() {
    static auto& instance = *new std::unordered_map<std::string_view, const ComponentType*>;
    return instance;
}

} // namespace

std::string ComponentType::nameOf(const std::type_info& id) {
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> readable(abi::__cxa_demangle(id.name(), nullptr, nullptr, &status),
                                                          std::free);
    std::string name = readable ? readable.get() : id.name();
    for (const std::string_view prefix : {"ZOL::", "engine::", "gestures::", "movie::", "skeletal::"}) {
        if (name.starts_with(prefix)) name.erase(0, prefix.size());
    }
    for (size_t at; (at = name.find("::")) != std::string::npos;) name.replace(at, 2, ".");
    return name;
}

ComponentType::ComponentType(const std::type_info& id, Make make, std::uint32_t callbacks, int order)
    : name(nameOf(id)), id(id), order(order), make_(make), callbacks_(callbacks) {}

void ComponentType::add(const ComponentType& type) { known()[type.name] = &type; }

const ComponentType* ComponentType::find(std::string_view name) {
    const auto found = known().find(name);
    return found == known().end() ? nullptr : found->second;
}

Component* ComponentType::make() const { return make_(); }

Component* ComponentType::standIn() const {
    if (!standIn_) {
        standIn_ = make_();
        standIn_->type_ = this;
        standIn_->object_ = Life::standIn();
        standIn_->markGone();
    }
    return standIn_;
}

} // namespace engine
