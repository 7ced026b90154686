// Surfaces have a program for each set of things that it must do: phones and the software driver alike pay for what a
// program only might do.
#pragma once

#include "platform/engine/drawing/Programs.h"

namespace engine {

struct SurfaceFeatures {
    Features light = {};
    bool hasFog = false;
    bool hasExtras = false; // light at the rim, lamps, the bright circle of a selection
    bool isShadow = false;  // only distances are wanted
};

unsigned useSurface(ProgramKind kind, const SurfaceFeatures& features);

} // namespace engine
