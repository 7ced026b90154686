// Folds the many values of a material into the few inputs that the programs have.
#include "platform/engine/drawing/Material.h"
#include "platform/engine/drawing/SceneLighting.h"

namespace engine {

namespace {

constexpr auto kSource = gpu::Factor::SourceAlpha, kOneMinusSource = gpu::Factor::OneMinusSourceAlpha;

Vector3 rgb(const Vector4& color) { return color.xyz(); }

// Numbers that are none of the four factors change nothing.
gpu::Factor factor(float number, gpu::Factor otherwise) {
    // Materials hold blend factors as floats, so each known factor is compared by its number.
    for (const auto known : {gpu::Factor::Zero, gpu::Factor::One, kSource, kOneMinusSource}) {
        if (number == float(known)) return known;
    }
    return otherwise;
}

} // namespace

// Lives for one make() only and refers to the material and its shader without owning them. Being
// nested gives it access to the material's private values.
class Material::Resolver {
public:
    explicit Resolver(const Material& material) : material(material), shader(*material.shader_) {}

    // The order counts: setAlpha() asks the state whether it blends, and addHull() copies the main
    // block and state, so it comes last. Textures are noted as bare pointers; the material's
    // values keep them alive.
    MaterialLook make() const {
        MaterialLook look;
        // Shaders of movies can be on things of the scene too.
        look.program = shader.isSkinned() ? ProgramKind::SkinnedSurface : ProgramKind::Surface;
        look.mainTexture = material.texture(Property::MainTexture).get();
        setState(look.state);
        setBase(look.main);
        setAlpha(look);
        if (shader.has(Shader::Lit)) setLight(look);
        setFog(look.main);
        if (shader.has(Shader::Outlined)) addHull(look);
        return look;
    }

private:
    const Material& material;
    const Shader& shader;

    // The material's own value, the global one, the shader's default, or zero.
    Vector4 value(int id) const {
        const Vector4* found = material.values_.find(id);
        if (!found) found = Globals::find(id);
        if (!found) found = shader.defaults.find(id);
        return found ? *found : Vector4();
    }
    // Materials keep values that their present shader doesn't read, for instance after a change of
    // shader. Those must not show, so a neutral value takes their place.
    Vector4 valueIfRead(int id, const Vector4& otherwise) const {
        return shader.hasProperty(id) ? value(id) : otherwise;
    }
    // A shader's default doesn't count as set. This matters where a value would replace something
    // of the scene.
    bool isSet(int id) const { return material.values_.find(id) || Globals::find(id); }
    // Either side is enough: a material can't turn off a keyword that is on globally.
    bool isOn(std::string_view keyword) const { return material.keyword(keyword) || Globals::keyword(keyword); }

    void setState(gpu::DrawState& state) const {
        // Solid keeps the factors that a DrawState starts with.
        switch (shader.blend) {
        case Shader::Blend::Solid: break;
        case Shader::Blend::Alpha: state.source = kSource, state.target = kOneMinusSource; break;
        case Shader::Blend::Add: state.source = kSource, state.target = gpu::Factor::One; break;
        }
        if (shader.isSkinned() && shader.blend == Shader::Blend::Solid) { // these can be turned see-through and back
            // Only solid skinned shaders take their factors from values; a number that is no known
            // factor leaves the one chosen above.
            state.source = factor(value(Property::SourceBlend).x, state.source);
            state.target = factor(value(Property::TargetBlend).x, state.target);
        }
        state.testsDepth = !shader.has(Shader::AlwaysSeen);
        state.writesDepth = shader.has(Shader::WritesDepth);
        state.cull = shader.has(Shader::TwoSided) ? gpu::Cull::Nothing : gpu::Cull::Back;
        state.stencil = shader.stencil;
    }

    void setBase(MaterialBlock& block) const {
        constexpr Vector4 white{1, 1, 1, 1}, black;
        // Factors that the shader doesn't read are white and so change nothing. Tints of 0.5 and
        // 0.5 with a TransMult of 2 give 0.5.
        const Color tint = Color(valueIfRead(Property::TintColor, white)) *
                           Color(valueIfRead(Property::ZoneTint, white)) * valueIfRead(Property::TransMult, white).x;
        block.color = Color(value(Property::Color)) * tint;
        const Vector2 scale = material.textureScale(), offset = material.textureOffset();
        // Scale and offset share one vector, in this order.
        block.texturePlace = {scale.x, scale.y, offset.x, offset.y};
        block.textureBias = value(Property::MainBias).x;
        // Both are added, so black is the neutral value here, where white is for the tints.
        block.addColor = rgb(valueIfRead(Property::AddColor, black)) + rgb(valueIfRead(Property::FlashColor, black));
        block.rimColor = rgb(value(Property::RimColor));
        block.rimPower = value(Property::LineSize).x;
        block.selection = rgb(valueIfRead(Property::Selection, black));
        block.outlineMask = shader.isSkinned();
    }

    // Leaves solid materials alone. An opacity of 0.4 gives a skinned shader scale 0 and base 0.4,
    // so that the picture's alpha drops out, and it draws depth first; any other shader gets scale
    // 0.4 and base 0.
    void setAlpha(MaterialLook& look) const {
        MaterialBlock& block = look.main;
        if (!look.state.blends()) return;
        const float opacity = valueIfRead(Property::Opacity, {1, 0, 0, 0}).x;
        if (shader.isSkinned()) { // their pictures may hold any alpha
            block.alphaScale = 0, block.alphaBase = opacity;
            look.depthFirst = opacity < 1;
        } else {
            block.alphaScale = opacity, block.alphaBase = 0;
        }
    }

    void setLight(MaterialLook& look) const {
        MaterialBlock& block = look.main;
        look.isLit = true;
        // Only skinned shaders have an ambient colour of their own; white leaves the others
        // untinted.
        block.ambientTint = rgb(shader.isSkinned() ? value(Property::AmbientColor) : Vector4(1, 1, 1, 1));
        // This factor and the next are independent: with both keywords on, both apply.
        if (isOn("AMBIENT_BIAS")) block.ambientTint *= value(Property::AmbientBias).x;
        if (isOn("TEST_AMBIENT")) block.ambientTint *= value(propertyId("_customAmbientMult")).x;

        // Only a colour set by the material or globally replaces the sun's; a shader's default
        // alone must not.
        if (shader.isSkinned() && isSet(Property::SunColor)) {
            block.ownSunColor = rgb(value(Property::SunColor));
            block.hasOwnSunColor = 1;
        }
        if (shader.light == Shader::Light::City && isSet(Property::CitySun)) {
            // The value is turned round and brought to length 1 before the block gets it.
            block.ownSunDirection = -rgb(value(Property::CitySun)).normalized();
            block.hasOwnSunDirection = 1;
            block.halfVector = rgb(value(Property::CityHalfVector));
            // The half vector has its own flag, as the sun may be set without it.
            block.hasHalfVector = isSet(Property::CityHalfVector);
        }
        setSecondLight(block);

        look.metalMask = shader.isSkinned() ? material.texture(Property::MetalTexture).get() : nullptr;
        block.metalTint = rgb(value(Property::MetalTint));
    }

    // The first case that fits wins: the test keyword, then City shaders, then Static ones or the
    // keyword DIR_LIGHT_2. Otherwise the block keeps what it started with. Only the City direction
    // is turned round, like that of its sun.
    void setSecondLight(MaterialBlock& block) const {
        const Vector3 tint = rgb(shader.isSkinned() ? value(Property::SecondColor) : Vector4(1, 1, 1, 1));
        if (isOn("TEST_LIGHT")) {
            block.secondDirection = rgb(value(Property::CitySecond)).normalized();
            block.secondColor = tint * value(propertyId("_dirLight2I")).x * value(propertyId("_dirLight2bias")).x;
        } else if (shader.light == Shader::Light::City) {
            block.secondDirection = -rgb(value(Property::CitySecond)).normalized();
            block.secondColor = tint * value(Property::CitySecondStrength).x;
        } else if (shader.light == Shader::Light::Static || isOn("DIR_LIGHT_2")) {
            block.secondDirection = rgb(value(Property::StaticSecond)).normalized();
            block.secondColor =
                scale(tint, rgb(value(Property::StaticSecondColor))) * value(Property::StaticSecondStrength).x;
        }
    }

    // Picks one source of fog: the test keyword goes before custom fog, and that before the
    // scene's. With none of them the block's own defaults stay.
    void setFog(MaterialBlock& block) const {
        const SceneLighting::Fog& scene = sceneLighting().fog;
        const auto setRange = [&block](float start, float end) {
            // Turns a range into a line, slope times distance plus start, that falls from 1 to 0.
            // From 10 to 110 the slope is -0.01 and the start 1.1: 1 at distance 10, 0 at 110. An
            // empty range would divide by zero, so it gives a constant 1.
            block.fogSlope = end != start ? -1 / (end - start) : 0;
            block.fogStart = end != start ? end / (end - start) : 1;
        };
        if (isOn("TEST_FOG")) {
            setRange(value(propertyId("_fogStart")).x, value(propertyId("_fogEnd")).x);
            block.fogColor = rgb(value(propertyId("_fogColor")));
        } else if (isOn("CUSTOM_FOG")) {
            const Vector4 range = value(Property::CustomFogRange);
            // Custom fog comes as a finished slope and start, so it bypasses setRange().
            block.fogSlope = range.x, block.fogStart = range.y;
            block.fogColor = rgb(value(Property::CustomFogColor));
        } else if (scene.on) {
            setRange(scene.start, scene.end);
            block.fogColor = rgb(scene.color);
        }
        if (shader.blend == Shader::Blend::Add) block.fogColor = {}; // added light fades away
    }

    // The hull is a second, wider drawing of the same thing in one flat colour: its own colour is
    // zero and the outline's is added.
    void addHull(MaterialLook& look) const {
        look.isOutlined = true;
        look.hull = look.main;
        look.hull.color = Vector4();
        look.hull.addColor = rgb(value(Property::OutlineColor));
        // Otherwise the rim light copied from the main block would tint the outline.
        look.hull.rimColor = {};
        look.hull.hullWidth = value(Property::OutlineWidth).x;
        look.hullState = look.state;
        // Draws only the faces turned away, so the hull shows around the object and doesn't cover
        // it.
        look.hullState.cull = gpu::Cull::Front;
    }
};

// Makes the look again only if one of the three versions differs. changes_ starts at 1 and lookOf_
// at zeros, so the first call makes one. The reference leads to look_ itself, whose contents a
// later call may replace.
const MaterialLook& Material::look() const {
    const std::array versions{values_.version(), changes_, Globals::version()};
    if (lookOf_ != versions) {
        look_ = Resolver(*this).make();
        lookOf_ = versions;
    }
    return look_;
}

} // namespace engine
