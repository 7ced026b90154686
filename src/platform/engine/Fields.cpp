#include "platform/engine/Fields.h"

#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Log.h"

#include <algorithm>

namespace engine {

using QuenCore::ASArray;
using QuenCore::ASObject;
using QuenCore::Value;
namespace Convert = QuenCore::Convert;

namespace {

void complain(const std::string& text) { QuenCore::Log::Warn(text); }

} // namespace

void Fields::copy(Component& from, Component& to, CopyOf copyOf) {
    Fields fields(Job::Save);
    fields.copyOf_ = copyOf;
    from.visitFields(fields);
    fields.job_ = Job::Restore;
    to.visitFields(fields);
}

void Fields::read(Component& component, const ASObject& settings, Resolve resolve) {
    Fields fields(Job::Read);
    fields.settings_ = &settings;
    fields.place_ = component.object()->name + ": " + component.type().name;
    fields.taken_ = {"type", "enabled"};
    fields.resolve_ = resolve;
    component.visitFields(fields);
    fields.complainOfRest();
}

const Value* Fields::take(const char* name) {
    if (!name || !settings_ || !settings_->hasOwnProperty(name)) return nullptr;
    taken_.push_back(name);
    return &settings_->get(name);
}

void Fields::attempt(const char* name, QuenCore::FunctionRef<void()> read) {
    try {
        read();
    } catch (const QuenCore::Error& error) {
        complain(place_ + ": field \"" + name + "\" is left out: " + error.what());
    }
}

void Fields::complainOfRest() const {
    if (!settings_) return;
    for (const auto& [key, value] : *settings_) {
        if (std::ranges::find(taken_, key) == taken_.end()) {
            complain(place_ + ": has no field \"" + std::string(key) + "\"");
        }
    }
}

const ASArray& Fields::listOf(const Value& value, int atLeast, int atMost) {
    const ASArray* list = value.isArray() ? value.array() : nullptr;
    if (!list || list->length() < atLeast || list->length() > atMost) {
        throw QuenCore::FormatError("a list is needed" +
                                    (atLeast == 0 ? std::string() : " of " + std::to_string(atLeast)));
    }
    return *list;
}

void Fields::convert(const Value& from, bool& to) { to = Convert::toBool(from); }
void Fields::convert(const Value& from, int& to) { to = Convert::toInt32(from); }
void Fields::convert(const Value& from, float& to) { to = Convert::toFloat(from); }
void Fields::convert(const Value& from, std::string& to) { to = from.text(); }

void Fields::convert(const Value& from, Vector2& to) {
    const ASArray& list = listOf(from, 2, 2);
    to = {Convert::toFloat(list.get(0)), Convert::toFloat(list.get(1))};
}

void Fields::convert(const Value& from, Vector3& to) {
    const ASArray& list = listOf(from, 3, 3);
    to = {Convert::toFloat(list.get(0)), Convert::toFloat(list.get(1)), Convert::toFloat(list.get(2))};
}

void Fields::convert(const Value& from, Vector4& to) {
    const ASArray& list = listOf(from, 4, 4);
    to = {Convert::toFloat(list.get(0)), Convert::toFloat(list.get(1)), Convert::toFloat(list.get(2)),
          Convert::toFloat(list.get(3))};
}

void Fields::convert(const Value& from, Quaternion& to) {
    Vector4 parts;
    convert(from, parts);
    to = Quaternion{parts.x, parts.y, parts.z, parts.w}.normalized();
}

void Fields::convert(const Value& from, Color& to) {
    const ASArray& list = listOf(from, 3, 4);
    to = {Convert::toFloat(list.get(0)), Convert::toFloat(list.get(1)), Convert::toFloat(list.get(2)),
          list.length() > 3 ? Convert::toFloat(list.get(3)) : 1};
}

Curve Fields::curveOf(const Value& list) {
    std::vector<Curve::Key> keys;
    for (const Value& key : listOf(list, 0, 1 << 16)) {
        const ASArray& parts = listOf(key, 4, 4);
        keys.push_back({Convert::toFloat(parts.get(0)), Convert::toFloat(parts.get(1)), Convert::toFloat(parts.get(2)),
                        Convert::toFloat(parts.get(3))});
    }
    return Curve(std::move(keys));
}

void Fields::convert(const Value& from, LayerMask& to) {
    if (!from.isArray()) {
        to = static_cast<std::uint32_t>(Convert::toInt64(from));
        return;
    }
    std::uint32_t bits = 0;
    for (const Value& name : *from.array()) {
        const int layer = layerNamed(name.text());
        if (layer < 0) throw QuenCore::ArgumentError("no layer is named " + name.ToString());
        bits |= LayerMask::of(layer);
    }
    to = bits;
}

std::int64_t Fields::enumValue(const Value& from, const QuenCore::EnumTable& names) {
    return from.isText() ? names.read(from.text()) : Convert::toInt64(from);
}

Referable* Fields::refer(const Value& from) {
    if (from.isNull()) return nullptr;
    if (!from.isObject()) throw QuenCore::FormatError("an object with \"object\" or \"asset\" is needed");
    return resolve_(*from.object());
}

void Fields::refuseTarget(const std::type_info& wanted) {
    throw QuenCore::CastError("it refers to something else than " + ComponentType::nameOf(wanted));
}

} // namespace engine
