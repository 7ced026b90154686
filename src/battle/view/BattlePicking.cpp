// Which place of the battlefield a finger points at, and where on the screen a place is seen.
#include "battle/sim/BattleState.h"
#include "battle/view/BattleVisDebug2D.h"
#include "platform/engine/drawing/Camera.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using engine::Vector3;

Vector3 BattleVisDebug2D::worldToScreen(const engine::Camera& cam, const Vector3& point) {
    return cam.worldToScreen(point);
}

Vector3 BattleVisDebug2D::screenToWorld(const engine::Camera& cam, float x, float y, float h) {
    const engine::Ray ray = cam.screenRay({x, y});
    return ray.origin + ray.direction * ((h - ray.origin.y) / ray.direction.y);
}

// Goes back along the ray from the ground, a level of the terrain at a time: the highest point that is filled wins.
Vector3 BattleVisDebug2D::screenToTerrain(const ZOLBattle::BattleState& bstate, const engine::Camera& cam, float x,
                                          float y) {
    constexpr int kLevels = 3;
    constexpr float kTolerance = 0.00001f;
    const Vector3 ground = screenToWorld(cam, x, y, 0);
    const Vector3 back = cam.screenRay({x, y}).direction * -1.0f;
    if (back.y == 0) return ground; // along the horizon
    const Vector3 step = back * (bstate._visTerHeightScale / std::abs(back.y));

    Vector3 hit = ground;
    for (int level = 1; level <= kLevels; level++) {
        const Vector3 sample = ground + step * static_cast<float>(level);
        const int cx = std::clamp(static_cast<int>(sample.x), 0, bstate._gridSizeX - 1);
        const int cz = std::clamp(static_cast<int>(sample.z), 0, bstate._gridSizeY - 1);
        const int flags = bstate._squadGrid(cx, cz).flags & ZOLBattle::GridNode::kGridFlagMask_BlockedLOSUnwalk;
        const int blocker = std::max(0, (flags >> 16) - 1); // so many levels high
        const auto terrain = static_cast<float>(bstate.getTerrainHeightWorld(cx, cz));
        if (terrain + static_cast<float>(blocker) >= sample.y - kTolerance) hit = sample;
    }
    return hit;
}

} // namespace ZOL
