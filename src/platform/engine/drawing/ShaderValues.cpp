/*
 * Numbers the names of shader values and stores the values under those numbers. The names of
 * ENGINE_PROPERTIES come first, so their numbers equal Property::Id; propertyId gives further
 * names the next free number. Vectors with a listed number go to a fixed array, and other vectors,
 * textures and arrays to short lists searched from the front.
 */
#include "platform/engine/drawing/ShaderValues.h"

#include <cstring>
#include <deque>
#include <map>

namespace engine {

namespace {

struct Names {
    std::map<std::string, int, std::less<>> ids;
    std::deque<std::string> names;

    // Runs before any other name can be added, which is what keeps "_Color" at 0, like
    // Property::Color.
    Names() {
#define ENGINE_PROPERTY(id, name) add(name);
        ENGINE_PROPERTIES(ENGINE_PROPERTY)
#undef ENGINE_PROPERTY
    }
    int add(std::string_view name) {
        names.emplace_back(name);
        ids.emplace(name, int(names.size()) - 1);
        return int(names.size()) - 1;
    }
};

Names& names() {
    static Names all;
    return all;
}

// What changes with every frame of a figure.
constexpr bool isPose(int id) {
    return id == Property::ModelRotation || id == Property::Shear || id == Property::Shrink;
}

// Few enough to be looked through.
template<class Values>
auto* findIn(Values& values, int id) {
    for (auto& [key, value] : values) {
        if (key == id) return &value;
    }
    // A null pointer of the right type, const for const lists. decltype doesn't run front(), so an
    // empty list is fine.
    return decltype(&values.front().second){};
}

template<class T>
T& makeIn(std::vector<std::pair<int, T>>& values, int id) {
    if (T* value = findIn(values, id)) return *value;
    // May move the list's entries, so earlier pointers into it end here.
    return values.emplace_back(id, T{}).second;
}

} // namespace

static_assert(Property::Count <= 64, "one bit each in ShaderValues and Shader");

int propertyId(std::string_view name) {
    const auto known = names().ids.find(name);
    return known != names().ids.end() ? known->second : names().add(name);
}

const std::string& propertyName(int id) { return names().names.at(size_t(id)); }

void ShaderValues::set(int id, const Vector4& value) {
    const Vector4* const old = find(id);
    // Compares bytes: an equal value leaves the version alone, but 0 and -0 count as different.
    if (old && std::memcmp(old, &value, sizeof value) == 0) return;
    if (id < Property::Count) {
        known_[id] = value;
        has_ |= std::uint64_t(1) << id;
    } else {
        makeIn(others_, id) = value;
    }
    // Poses are stored but not counted, so an animated figure doesn't look like a changed material
    // in each frame.
    if (!isPose(id)) version_++;
}

const Vector4* ShaderValues::find(int id) const {
    if (id < Property::Count) return has_ >> id & 1 ? &known_[id] : nullptr;
    return findIn(others_, id);
}

ShaderValues::TextureValue& ShaderValues::entry(int id) {
    version_++;
    return makeIn(textures_, id);
}

const ShaderValues::TextureValue* ShaderValues::findTexture(int id) const { return findIn(textures_, id); }

void ShaderValues::setArray(int id, std::span<const Vector4> values) {
    makeIn(arrays_, id).assign(values.begin(), values.end());
}

std::span<const Vector4> ShaderValues::findArray(int id) const {
    const auto* values = findIn(arrays_, id);
    return values ? std::span<const Vector4>(*values) : std::span<const Vector4>();
}

} // namespace engine
