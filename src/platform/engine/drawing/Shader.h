// A named shader: one row of a table that tells which program draws it, with which fixed settings. The names come from
// the game and its content.
#pragma once

#include "platform/engine/drawing/Gpu.h"
#include "platform/engine/drawing/Programs.h"
#include "platform/engine/drawing/ShaderValues.h"

namespace engine {

class Shader;
using ShaderPtr = Ref<Shader>;

class Shader : public Asset {
public:
    enum class Blend : std::uint8_t { Solid, Alpha, Add };
    // Where sun and second light come from, beyond the scene's lights.
    enum class Light : std::uint8_t {
        Scene,  // with the static second light where the keyword "DIR_LIGHT_2" is on
        Static, // with the static second light, always
        City,   // the two lights of the city
    };
    enum Trait : unsigned {
        Lit = 1,
        TwoSided = 2,
        WritesDepth = 4,
        Outlined = 8,    // by a hull of one colour
        AlwaysSeen = 16, // through what stands before it
    };

    // Null for a name that no row has.
    static ShaderPtr find(std::string_view name);

    const char* kindName() const override { return "Shader"; }
    void destroy() override {} // the table stays

    ProgramKind program = ProgramKind::Surface;
    Blend blend = Blend::Solid;
    unsigned traits = 0;
    int queue = 2000;
    Light light = Light::Scene;
    gpu::Stencil stencil;
    ShaderValues defaults;

    bool has(Trait trait) const { return traits & trait; }
    bool isSkinned() const { return program == ProgramKind::SkinnedSurface; }
    bool hasProperty(int id) const { return id < Property::Count && properties >> id & 1; }

    std::uint64_t properties = 0; // bit n: known property n
};

} // namespace engine
