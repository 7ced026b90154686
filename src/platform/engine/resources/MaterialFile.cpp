/*
 * Builds a material from settings given as data. makeMaterial() picks the shader, which is needed
 * to create the material, and applySettings() then fills in the rest. The form of each entry under
 * "values" decides what setValue() makes of it: a text is a texture's name, a list is one vector
 * or several, and what is neither is a number.
 */
#include "platform/engine/resources/MaterialFile.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "platform/engine/resources/Resources.h"

#include <algorithm>

namespace engine {

using QuenCore::ASArray;
using QuenCore::ASObject;
using QuenCore::Value;

namespace {

// Missing parts are 0: [2, 3] gives (2, 3, 0, 0), but [1, 0.5, 0] gives (1, 0.5, 0, 1). Parts
// after the fourth are left out.
Vector4 vectorOf(const ASArray& list) {
    const std::vector<float> parts = list.toList<float>();
    const auto part = [&](size_t i) { return i < parts.size() ? parts[i] : 0; };
    return {part(0), part(1), part(2), parts.size() == 3 ? 1 : part(3)}; // three are a solid colour
}

void setValue(Material& material, std::string_view property, const Value& value, AssetStore& store) {
    if (value.isText()) {
        const auto texture = Resources::as<Texture>(store.loadFor(value.text()));
        if (!texture) QuenCore::Log::Warn(material.name + ": there is no texture " + value.ToString());
        // Set even when there is none, after the warning. An asset of another kind doesn't get
        // here: as() throws.
        material.setTexture(property, texture);
    } else if (!value.isArray()) {
        material.setNumber(property, QuenCore::Convert::toFloat(value));
    } else if (value.array()->length() > 0 && value.array()->get(0).isArray()) {
        // The first element decides for the whole list, so the others must be lists too.
        std::vector<Vector4> vectors;
        for (const Value& vector : *value.array()) vectors.push_back(vectorOf(*vector.array()));
        material.setVectors(property, vectors);
    } else {
        material.setVector(property, vectorOf(*value.array()));
    }
}

} // namespace

MaterialPtr makeMaterial(std::string name, const ASObject& settings, std::string_view shader) {
    const Value& wanted = settings.get("shader");
    ShaderPtr found = wanted.isText() ? Shader::find(wanted.text()) : nullptr;
    if (!found) {
        // Settings that name no shader are normal and get the given one without a warning.
        if (!wanted.isNull()) QuenCore::Log::Warn(name + ": there is no shader " + wanted.ToString());
        found = Shader::find(shader);
    }
    auto material = create<Material>(std::move(found));
    material->name = std::move(name);
    return material;
}

void applySettings(Material& material, const ASObject& settings, AssetStore& store) {
    if (const Value& queue = settings.get("queue"); !queue.isNull()) material.queue = QuenCore::Convert::toInt32(queue);
    if (const Value& keywords = settings.get("keywords"); keywords.isArray()) {
        for (const Value& keyword : *keywords.array()) material.setKeyword(keyword.text(), true);
    }
    if (const Value& tags = settings.get("tags"); tags.isObject()) {
        for (const auto& [tag, text] : *tags.object()) material.tags[std::string(tag)] = text.text();
    }
    if (const Value& values = settings.get("values"); values.isObject()) {
        for (const auto& [property, value] : *values.object()) setValue(material, property, value, store);
    }
}

} // namespace engine
