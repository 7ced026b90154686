// Coloured shapes over the scene: previews of areas, ranges and ways. Each lasts for one frame and is drawn when the
// game's camera has finished. Points are in the world, angles in radians from x towards z; `arcScale` is the share of a
// full turn. Shapes that are for developers alone (`dbgOnly`) are only drawn while somebody shows them.
#pragma once

#include "platform/engine/Maths.h"

#include <cstdint>
#include <span>

namespace ZOL::DebugLines {

using engine::Color;
using engine::Vector3;

void init(); // once the game's camera exists
void deinit();

void showDebugOnly(bool show);

void setLineWidth(float lineWidth); // half of it, in pixels
void reset();                       // of the width

void addLine(const Vector3& v1, const Vector3& v2, const Color& c, const Color& c2, bool dbgOnly);
void addCircle(const Vector3& center, float radius, const Color& c, int segments, float startAngle, float arcScale,
               bool dbgOnly);
void addFilledCircle(const Vector3& center, float r, const Color& c, int segments, float startAngle, float arcScale,
                     bool dbgOnly);
// Triangles by vertex numbers.
inline constexpr std::uint32_t kTwoTriangles[] = {0, 1, 2, 0, 2, 3}; // between four corners
void addFilledPoly(std::span<const Vector3> verts, std::span<const Color> colors,
                   std::span<const std::uint32_t> indices, bool dbgOnly);
// Flat on the ground, from s to e, with a round end there if `drawCap` says so.
void addFilledCapsule(const Vector3& s, const Vector3& e, float capsRadius, const Color& c, const Color& outlineCol,
                      bool drawCap, bool dbgOnly);
// For developers alone. The head has that share of the length.
void addArrow(const Vector3& s, const Vector3& e, float headSizeRatio, const Color& c);

} // namespace ZOL::DebugLines
