// How places of the field, of the screen and of the movie belong together. Screen points are pixels from the lower left
// corner, as gestures have them.
#pragma once

#include "battle/view/BattleVisDebug2D.h"
#include "platform/movie/StageHost.h"
#include "render/camera/GameCamera.h"
#include "ui/ScreenManager.h"

namespace ZOL::BattlePlaces {

inline movie::Point toStage(engine::Vector2 screenPoint) {
    return ScreenManager::instance()->mainClip()->toStage(screenPoint);
}
inline movie::Point worldToUIPos(const engine::Vector3& worldPoint) {
    const engine::Vector3 seen = GameCamera::instance()->worldToScreenPoint(worldPoint);
    return toStage(engine::Vector2(seen.x, seen.y));
}
// What lies there on the ground, or stands up from it in front of that.
inline engine::Vector3 screenToTerrain(const ZOLBattle::BattleState& state, engine::Vector2 screenPoint) {
    return BattleVisDebug2D::screenToTerrain(state, *GameCamera::instance()->vexoCam, screenPoint.x, screenPoint.y);
}
// Of the plane at height 0.
inline engine::Vector3 screenToWorld(engine::Vector2 screenPoint) {
    return BattleVisDebug2D::screenToWorld(*GameCamera::instance()->vexoCam, screenPoint.x, screenPoint.y, 0);
}

} // namespace ZOL::BattlePlaces
