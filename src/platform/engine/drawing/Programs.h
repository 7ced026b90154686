// The programs that run on the GPU. Three serve every named shader of the game: surface, skinned surface and the movie
// player's own. Small ones copy pictures and lay them over others.
#pragma once

#include <cstdint>

namespace engine {

enum class ProgramKind : std::uint8_t { Surface, SkinnedSurface, Image, Layer, Movie, Smooth, Enlarge };

// Where the inputs of our programs lie.
namespace Input {
enum Vertex : unsigned { Position, Normal, Uv0, Uv1, Color, HullNormal, Joints, Weights };
enum Block : unsigned { Frame, Object, Material, Bones };
enum TextureUnit : int { MainTexture, Lightmap, MetalMask, ShadowMap };
} // namespace Input

// What the fragment stage of a surface does beyond the plainest. Every set of these is a variant of its own, since
// phones and the software driver alike pay for what they only might do.
struct Features {
    int shadowTaps = 0; // 1: hard edges, 4: soft ones
    bool isLit = false;
    bool hasLightmap = false;
    bool isMetal = false;
};

// Compiled at the first use; gives the OpenGL name. The movie player brings its own.
unsigned useProgram(ProgramKind kind, const Features& features = {});
void compileUsualPrograms();

} // namespace engine
