/*
 * Stores the values and keywords of materials and those that hold globally, and counts changes so
 * that Material::look() knows when its result is out of date. A new shader or keyword raises the
 * material's own counter, ShaderValues has its version, and Globals::version() sums up the global
 * side, fog included.
 */
#include "platform/engine/drawing/Material.h"

#include "platform/engine/drawing/SceneLighting.h"

#include <algorithm>

namespace engine {

namespace {

struct State {
    ShaderValues values;
    std::vector<std::string> keywords;
    unsigned changes = 1; // of keywords and fog
    SceneLighting::Fog fog;
};

// Made on first use, so it is ready even for code that runs before main().
State& globals() {
    static State state;
    return state;
}

// Tells whether anything changed: setting what is already so must not make looks anew. It also
// keeps a keyword from being listed twice.
bool setIn(std::vector<std::string>& keywords, std::string_view keyword, bool on) {
    const auto found = std::find(keywords.begin(), keywords.end(), keyword);
    if ((found != keywords.end()) == on) return false;
    on ? (void)keywords.emplace_back(keyword) : (void)keywords.erase(found);
    return true;
}

bool isIn(const std::vector<std::string>& keywords, std::string_view keyword) {
    return std::find(keywords.begin(), keywords.end(), keyword) != keywords.end();
}

} // namespace

// Other methods use shader_ without a check, so a missing one is replaced here and ignored in
// setShader().
Material::Material(ShaderPtr shader) : shader_(shader ? std::move(shader) : Shader::find("Standard")) {}

// The finished look and its versions are left out on purpose: the copy makes its own on first use,
// since a look also notes its place in a draw list.
Material::Material(const Material& other)
    : Asset(), queue(other.queue), tags(other.tags), shader_(other.shader_), values_(other.values_),
      keywords_(other.keywords_) {
    name = other.name;
}

void Material::setShader(ShaderPtr shader) {
    if (!shader || shader == shader_) return;
    shader_ = std::move(shader);
    changes_++;
}

Vector4 Material::vector(int id) const {
    if (const Vector4* own = values_.find(id)) return *own;
    const Vector4* byDefault = shader_->defaults.find(id);
    return byDefault ? *byDefault : Vector4();
}

TexturePtr Material::texture(int id) const {
    const auto* value = values_.findTexture(id);
    return value ? value->texture : nullptr;
}

Vector2 Material::textureOffset(int id) const {
    const auto* value = values_.findTexture(id);
    return value ? value->offset : Vector2{};
}

// Without an entry the scale is 1, not 0, which would shrink the texture to a single point.
Vector2 Material::textureScale(int id) const {
    const auto* value = values_.findTexture(id);
    return value ? value->scale : Vector2{1, 1};
}

bool Material::keyword(std::string_view keyword) const { return isIn(keywords_, keyword); }

void Material::setKeyword(std::string_view keyword, bool on) {
    if (setIn(keywords_, keyword, on)) changes_++;
}

namespace Globals {

Vector4 vector(std::string_view name) {
    const Vector4* value = globals().values.find(propertyId(name));
    return value ? *value : Vector4();
}

void setVector(std::string_view name, const Vector4& value) { globals().values.set(propertyId(name), value); }

bool keyword(std::string_view keyword) { return isIn(globals().keywords, keyword); }

void setKeyword(std::string_view keyword, bool on) {
    if (setIn(globals().keywords, keyword, on)) globals().changes++;
}

const Vector4* find(int id) { return globals().values.find(id); }

// Fog is set elsewhere without notice to this counter, so each call compares it with the last one
// seen. A caller that skips this call misses fog changes.
unsigned version() {
    State& state = globals();
    if (!(state.fog == sceneLighting().fog)) {
        state.fog = sceneLighting().fog;
        state.changes++;
    }
    return state.changes + state.values.version();
}

} // namespace Globals

} // namespace engine
