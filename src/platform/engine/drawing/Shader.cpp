/*
 * Turns a fixed table of shader names into Shader objects and finds them by name. The first call
 * of find walks kRows; make copies each row into a Shader and then lays the matching kDefaults
 * over its values. The results stay in a map, and later calls only search it. A new shader
 * therefore needs a row here, and entries in kDefaults only for values of its own.
 */
#include "platform/engine/drawing/Shader.h"

#include <initializer_list>
#include <map>

namespace engine {

namespace {

using enum Shader::Trait;
using Blend = Shader::Blend;
using Light = Shader::Light;
using enum Property::Id;

// Sets bit n for property number n. The one must be 64 bits wide before the shift: MainTexture is
// number 35, out of reach of a 32-bit int. Numbers stay below 64 by the static_assert in
// ShaderValues.cpp.
constexpr std::uint64_t bits(std::initializer_list<Property::Id> ids) {
    std::uint64_t all = 0;
    for (const int id : ids) all |= std::uint64_t(1) << id;
    return all;
}

// These masks end up in Shader::properties, where hasProperty reads them. A property left out of a
// shader's mask is one that the shader denies having, even if a value is set for it.
constexpr std::uint64_t kTextured = bits({MainTexture, MainBias, Color});
constexpr std::uint64_t kParticle = bits({MainTexture, MainBias, TintColor}); // what tints scenery leaves these alone
constexpr std::uint64_t kFigure =
    kTextured | bits({BonePlaces, BoneRotations, ModelRotation, Shear, Shrink, AmbientColor, SunColor, SecondColor,
                      MetalTint, MetalTexture, Opacity, SourceBlend, TargetBlend, Mode});
constexpr std::uint64_t kStaticLight = bits({StaticSecond, StaticSecondColor, StaticSecondStrength});
constexpr std::uint64_t kAdding = bits({AddColor});
constexpr std::uint64_t kOutline = bits({OutlineColor, OutlineWidth});
// Masks are built by union, so what is added to kFigure reaches each unit and villager row too.
constexpr std::uint64_t kUnit = kFigure | kOutline | bits({FlashColor, RimColor, LineSize});
constexpr std::uint64_t kShield = kTextured | bits({FlashColor, Opacity});
constexpr std::uint64_t kPicture = bits({MainTexture, Saturation, Multiplier, OutlineTexture});
constexpr std::uint64_t kCityLight = bits({CitySun, CitySecond, CitySecondStrength, CityHalfVector});

// Game code marks the highest bit; masks of the movie player use the others. Who reads the marks clears them.
constexpr std::uint8_t kMark = 0x80;
// Passes everywhere and writes the mark that the next two test for.
constexpr gpu::Stencil kMarks{gpu::Stencil::Test::Always, gpu::Stencil::Write::Replace, kMark, kMark};
constexpr gpu::Stencil kWhereUnmarked{gpu::Stencil::Test::NotEqual, gpu::Stencil::Write::Zero, kMark, kMark};
constexpr gpu::Stencil kWhereMarked{gpu::Stencil::Test::Equal, gpu::Stencil::Write::Zero, kMark, kMark};

// Rows are filled by position, so the order of these fields is that of the table's columns. The
// last two may be left out; a row that gives a stencil has to name its light first, as the movie
// rows do with Light::Scene.
struct Row {
    const char* name;
    ProgramKind program;
    Blend blend;
    unsigned traits;
    int queue;
    std::uint64_t properties;
    Light light = Light::Scene;
    gpu::Stencil stencil = {};
};

constexpr auto Plain = ProgramKind::Surface, Skinned = ProgramKind::SkinnedSurface, Movie = ProgramKind::Movie;
// As numbers: kSolid is 1 | 4 = 5, kInMovie is 2 | 16 = 18.
constexpr unsigned kSolid = Lit | WritesDepth, kInMovie = TwoSided | AlwaysSeen;

// Each name must be unique, since the map in find keeps the first row of a name and drops later
// ones. Blend, traits and queue are set apart from each other: "Scenery" blends by alpha and still
// writes depth, while "Flat" blends by alpha and writes none.
constexpr Row kRows[] = {
    // Lit, unskinned.
    {"Standard", Plain, Blend::Solid, kSolid, 2000, kTextured},
    {"Terrain", Plain, Blend::Solid, kSolid, 2000, kTextured},
    {"Building", Plain, Blend::Solid, kSolid, 2000, kTextured | kAdding},
    {"Scenery", Plain, Blend::Alpha, kSolid, 2450, kTextured},
    {"Shield", Plain, Blend::Alpha, kSolid, 2450, kShield},
    {"Custom/nonskin_card", Plain, Blend::Alpha, kSolid, 2450, kShield | kStaticLight, Light::Static},

    // Lit, skinned.
    {"Skinned", Skinned, Blend::Solid, kSolid, 2000, kFigure | kAdding},
    {"Unit", Skinned, Blend::Solid, kSolid | Outlined, 2000, kUnit},
    {"Shaders/gpuskin_outline_fade", Skinned, Blend::Alpha, kSolid | Outlined, 3000, kUnit},
    {"Custom/gpuskin_card", Skinned, Blend::Solid, kSolid, 2000, kUnit | kStaticLight, Light::Static},
    {"Villager/Base", Skinned, Blend::Solid, kSolid, 2000, kFigure | kCityLight, Light::City},
    {"Villager/Selected", Skinned, Blend::Solid, kSolid, 2000, kFigure | kCityLight | kAdding, Light::City},
    {"Villager/Drag", Skinned, Blend::Solid, kSolid | Outlined, 2000, kFigure | kCityLight | kOutline, Light::City},
    {"Villager/Panel", Skinned, Blend::Solid, kSolid, 2000, kFigure | kStaticLight, Light::Static},

    // Flat.
    {"Flat", Plain, Blend::Alpha, TwoSided, 3000, kTextured},
    {"Painted", Plain, Blend::Solid, TwoSided | WritesDepth, 2000, kTextured},
    {"Custom/CityGrid", Plain, Blend::Alpha, TwoSided, 3000, kTextured | bits({Selection})},
    {"DeployZone", Plain, Blend::Alpha, TwoSided, 3000, kTextured | bits({ZoneTint})},
    {"Particle", Plain, Blend::Alpha, TwoSided, 3000, kParticle},
    {"ParticleAdd", Plain, Blend::Add, TwoSided, 3000, kParticle},
    {"Glow", Plain, Blend::Add, AlwaysSeen, 3000, kTextured | bits({TransMult})},
    {"Debug/DebugLines", Plain, Blend::Alpha, TwoSided, 3000, kTextured},
    {"Debug/TransparentCube", Plain, Blend::Alpha, AlwaysSeen, 3000, kTextured},

    // Inside movies.
    {"Movie/Color", Movie, Blend::Alpha, kInMovie, 3000, kTextured},
    {"Movie/Picture", Movie, Blend::Alpha, kInMovie, 3000, kTextured},
    {"Shaders/kestro-Double-Stencil-Diffuse", Movie, Blend::Alpha, kInMovie, 3000, kTextured, Light::Scene, kMarks},
    {"Shaders/kestro-Double-StencilRead-Diffuse", Movie, Blend::Alpha, kInMovie, 3000, kTextured, Light::Scene,
     kWhereUnmarked},
    {"Shaders/kestro-Double-StencilRead-DiffuseTex", Movie, Blend::Alpha, kInMovie, 3000, kTextured, Light::Scene,
     kWhereMarked},

    // In place of all others: bright by facing.
    {"XRay", Plain, Blend::Solid, WritesDepth, 2000, kTextured},
    {"XRay/Skinned", Skinned, Blend::Solid, WritesDepth, 2000, kFigure},

    // Whole pictures: saturation and colour, or outlines from a mask.
    {"Image", ProgramKind::Image, Blend::Solid, AlwaysSeen, 2000, kPicture},
};

// For the shaders whose names begin so; the last one counts.
constexpr struct {
    // A prefix, not a whole name: "XRay" also covers "XRay/Skinned". Entries are applied from top
    // to bottom and each overwrites what an earlier one set, so a narrower prefix has to stand
    // below a wider one for the same property.
    const char* names;
    Property::Id property;
    Vector4 value;
} kDefaults[] = {
    {"", Color, {1, 1, 1, 1}},
    {"", TintColor, {1, 1, 1, 1}},
    {"", ZoneTint, {1, 1, 1, 1}},
    {"", TransMult, {1, 0, 0, 0}},
    {"", AddColor, {0, 0, 0, 1}},
    {"", FlashColor, {0, 0, 0, 1}},
    {"", RimColor, {0, 0, 0, 1}},
    {"", LineSize, {5, 0, 0, 0}},
    {"", Opacity, {1, 0, 0, 0}},
    {"", OutlineColor, {0.05f, 0.075f, 0.09f, 1}},
    {"", OutlineWidth, {0.02f, 0, 0, 0}},
    {"", AmbientColor, {1, 1, 1, 1}},
    {"", SecondColor, {1, 1, 1, 1}},
    {"", MetalTint, {1, 1, 1, 1}},
    {"", SourceBlend, {1, 0, 0, 0}},
    {"", ModelRotation, {0, 0, 0, 1}},
    {"", Saturation, {1, 0, 0, 0}},
    {"", Multiplier, {1, 1, 1, 1}},
    {"Villager/Selected", AddColor, {0.12f, 0.1f, 0.06f, 1}},
    {"Villager/Drag", OutlineColor, {1, 1, 1, 1}},
    {"Villager/Drag", OutlineWidth, {0.03f, 0, 0, 0}},
    {"XRay", Color, {0.02f, 0.03f, 0.1f, 1}},
    {"XRay", RimColor, {0.9f, 0.95f, 1, 1}},
    {"XRay", LineSize, {1.5f, 0, 0, 0}},
};

ShaderPtr make(const Row& row) {
    auto shader = create<Shader>();
    shader->name = row.name;
    shader->program = row.program;
    shader->blend = row.blend;
    shader->traits = row.traits;
    shader->queue = row.queue;
    shader->light = row.light;
    shader->stencil = row.stencil;
    shader->properties = row.properties;
    for (const auto& [names, property, value] : kDefaults) {
        // The row's mask isn't asked here. "XRay" gets a default for RimColor although its
        // properties are only kTextured, so defaults.find gives a value where hasProperty says no.
        if (shader->name.starts_with(names)) shader->defaults.set(property, value);
    }
    return shader;
}

} // namespace

// Names must match exactly, upper and lower case included. Callers get the table's own object, not
// a fresh one, so a change to its fields shows for everyone who asks for that name.
ShaderPtr Shader::find(std::string_view name) {
    // Built once, at the first call. std::less<> lets the map be searched with a string_view,
    // without making a string for each lookup.
    static const auto all = [] {
        std::map<std::string, ShaderPtr, std::less<>> shaders;
        for (const Row& row : kRows) shaders.emplace(row.name, make(row));
        return shaders;
    }();
    const auto found = all.find(name);
    return found != all.end() ? found->second : nullptr;
}

} // namespace engine
