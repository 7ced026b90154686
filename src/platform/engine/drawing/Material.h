// How a surface looks: a shader with values of its own. Values are kept whether or not the shader reads them, so they
// survive a change of shader and back.
#pragma once

#include "platform/engine/drawing/Shader.h"
#include "platform/engine/drawing/ShaderBlocks.h"

#include <map>

namespace engine {

class Material;
using MaterialPtr = Ref<Material>;

// What a material comes to for the GPU, with all that holds globally.
struct MaterialLook {
    MaterialBlock main, hull; // the hull: of outlined ones
    gpu::DrawState state, hullState;
    Texture* mainTexture = nullptr; // null: white
    Texture* metalMask = nullptr;
    bool isLit = false;
    bool isOutlined = false;
    bool depthFirst = false; // see-through, but without showing what lies inside
    ProgramKind program = ProgramKind::Surface;

    // Decals and added light write no depth.
    bool castsShadow() const { return state.writesDepth; }

    // Of the draw list that has the blocks, which notes here where.
    mutable unsigned listedIn = 0, mainPlace = 0, hullPlace = 0;
};

class Material : public Asset {
public:
    static constexpr int kQueueOfShader = -1;

    explicit Material(ShaderPtr shader); // none: "Standard"
    Material(const Material& other);     // the same look, changed apart from now on

    const char* kindName() const override { return "Material"; }

    int queue = kQueueOfShader;
    std::map<std::string, std::string> tags; // "tx" lists its textures

    const ShaderPtr& shader() const { return shader_; }
    void setShader(ShaderPtr shader);
    int drawnQueue() const { return queue == kQueueOfShader ? shader_->queue : queue; }

    // ---- values, by name or, for what changes often, by id
    bool has(int id) const { return shader_->hasProperty(id); }
    bool has(std::string_view name) const { return has(propertyId(name)); }
    // What is drawn if no global value of that name is set: the shader's default where the material has none.
    Vector4 vector(int id) const;
    Vector4 vector(std::string_view name) const { return vector(propertyId(name)); }
    void setVector(int id, const Vector4& value) { values_.set(id, value); }
    void setVector(std::string_view name, const Vector4& value) { setVector(propertyId(name), value); }
    float number(int id) const { return vector(id).x; }
    float number(std::string_view name) const { return vector(name).x; }
    void setNumber(int id, float value) { setVector(id, {value, 0, 0, 0}); }
    void setNumber(std::string_view name, float value) { setNumber(propertyId(name), value); }
    Color color(int id) const { return Color(vector(id)); }
    Color color(std::string_view name) const { return Color(vector(name)); }
    void setColor(int id, const Color& value) { setVector(id, value); }
    void setColor(std::string_view name, const Color& value) { setVector(name, value); }
    std::span<const Vector4> vectors(int id) const { return values_.findArray(id); }
    void setVectors(int id, std::span<const Vector4> values) { values_.setArray(id, values); }
    void setVectors(std::string_view name, std::span<const Vector4> values) { setVectors(propertyId(name), values); }

    TexturePtr texture(int id) const;
    TexturePtr texture(std::string_view name) const { return texture(propertyId(name)); }
    void setTexture(int id, TexturePtr texture) { values_.setTexture(id, std::move(texture)); }
    void setTexture(std::string_view name, TexturePtr texture) { setTexture(propertyId(name), std::move(texture)); }
    Vector2 textureOffset(int id = Property::MainTexture) const;
    Vector2 textureScale(int id = Property::MainTexture) const;
    void setTextureOffset(int id, Vector2 offset) { values_.entry(id).offset = offset; }
    void setTextureScale(int id, Vector2 scale) { values_.entry(id).scale = scale; }

    Color mainColor() const { return color(Property::Color); }
    void setMainColor(const Color& color) { setColor(Property::Color, color); }
    TexturePtr mainTexture() const { return texture(Property::MainTexture); }
    void setMainTexture(TexturePtr texture) { setTexture(Property::MainTexture, std::move(texture)); }

    bool keyword(std::string_view keyword) const; // on here, whatever holds globally
    void setKeyword(std::string_view keyword, bool on);

    // For the drawing code; made anew after changes only.
    const MaterialLook& look() const;

private:
    class Resolver;

    ShaderPtr shader_;
    ShaderValues values_;
    std::vector<std::string> keywords_;
    unsigned changes_ = 1; // of shader and keywords
    mutable MaterialLook look_;
    mutable std::array<unsigned, 3> lookOf_{}; // the versions that it was made from
};

// Values, keywords and colours that hold for everything drawn, until they are set again. What a material sets itself
// comes first, these second, a shader's defaults last.
namespace Globals {

Vector4 vector(std::string_view name); // zero: never set
void setVector(std::string_view name, const Vector4& value);
inline float number(std::string_view name) { return vector(name).x; }
inline void setNumber(std::string_view name, float value) { setVector(name, {value, 0, 0, 0}); }
inline Color color(std::string_view name) { return Color(vector(name)); }
inline void setColor(std::string_view name, const Color& value) { setVector(name, value); }
bool keyword(std::string_view keyword);
void setKeyword(std::string_view keyword, bool on);

const Vector4* find(int id);
unsigned version();

} // namespace Globals

} // namespace engine
