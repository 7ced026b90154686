// One of the distances from which the city can be seen, and what the view is like there. Between two levels everything
// changes evenly.
#pragma once

#include "core/Reflected.h"
#include "platform/engine/Maths.h"

namespace ZOL {

class CamZoomLevelDef {
public:
    float zoom = 0;      // the view's distance; a list of levels rises by it
    float zoomSpeed = 0; // how far a pinch goes, per inch between the fingers
    float rotationX = 0; // pitch, degrees
    float fieldOfView = 0;
    float worldScale = 0;

    // Where the view's middle may be: x and z on the ground, turned about its centre.
    engine::Rect bounds;
    float boundsRotY = 0;

    float snapSpeed = 0; // of the zoom that runs by itself, distance per second
    // A pinch that ends between these two goes on to the level; 0: not on this side.
    float snapLowerZoom = 0, snapUpperZoom = 0;
    // One that passes these, upwards and downwards, goes there at once.
    float snapLowerImmediate = 0, snapUpperImmediate = 0;
    // A pinch doesn't get past the level.
    bool blockLowerPinch = false, blockUpperPinch = false;

    // All but the snaps and blocks, which stay as they are.
    static void Lerp(CamZoomLevelDef& result, const CamZoomLevelDef& from, const CamZoomLevelDef& to, float t);

    REFLECTED(CamZoomLevelDef);
};

} // namespace ZOL
