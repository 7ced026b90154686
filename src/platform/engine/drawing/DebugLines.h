// Lines in the world for developers, which stay for some time. Release builds draw none.
#pragma once

#include "platform/engine/Maths.h"

namespace engine::DebugLines {

void add(const Vector3& from, const Vector3& to, const Color& color, float seconds = 0); // 0: for one frame

// For the drawing code: into the picture being shown.
void draw();

} // namespace engine::DebugLines
