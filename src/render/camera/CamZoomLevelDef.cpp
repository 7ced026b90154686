/*
 * Lists the fields of a zoom level for reflection and blends two levels into a third.
 */
#include "render/camera/CamZoomLevelDef.h"

#include "core/Reflect.h"

namespace ZOL {

DESCRIBE(CamZoomLevelDef, FIELD(zoomSpeed), FIELD(zoom), FIELD(rotationX), FIELD(fieldOfView), FIELD(worldScale),
         FIELD(boundsRotY), FIELD(bounds), FIELD(snapSpeed), FIELD(snapLowerZoom), FIELD(snapLowerImmediate),
         FIELD(snapUpperZoom), FIELD(snapUpperImmediate), FIELD(blockLowerPinch), FIELD(blockUpperPinch));

// The result may be the same object as either end, since a field depends on no other. t isn't
// clamped: zoom 10 to 20 gives 12.5 at 0.25 and 25 at 1.5. A new float has to be added to this
// list to be blended.
void CamZoomLevelDef::Lerp(CamZoomLevelDef& result, const CamZoomLevelDef& from, const CamZoomLevelDef& to, float t) {
    for (float CamZoomLevelDef::*field :
         {&CamZoomLevelDef::zoomSpeed, &CamZoomLevelDef::zoom, &CamZoomLevelDef::rotationX,
          &CamZoomLevelDef::fieldOfView, &CamZoomLevelDef::worldScale, &CamZoomLevelDef::snapSpeed,
          &CamZoomLevelDef::boundsRotY})
        result.*field = from.*field + (to.*field - from.*field) * t;
    for (float engine::Rect::*side : {&engine::Rect::x, &engine::Rect::y, &engine::Rect::width, &engine::Rect::height})
        result.bounds.*side = from.bounds.*side + (to.bounds.*side - from.bounds.*side) * t;
}

} // namespace ZOL
