// The programs that run on the GPU. Three serve every named shader of the game: surface, skinned surface and the movie
// player's own. A small one copies pictures.
#pragma once

#include <cstdint>

namespace engine {

enum class ProgramKind : std::uint8_t { Surface, SkinnedSurface, Image, Movie };

// Where the inputs of our programs lie.
namespace Input {
enum Vertex : unsigned { Position, Normal, Uv0, Uv1, Color, HullNormal, Joints, Weights };
enum Block : unsigned { Frame, Object, Material, Bones };
enum TextureUnit : int { MainTexture, Lightmap, MetalMask, ShadowMap };
} // namespace Input

// Compiled at the first use; gives the OpenGL name. The movie player brings its own.
unsigned useProgram(ProgramKind kind);
void compileAllPrograms();

} // namespace engine
