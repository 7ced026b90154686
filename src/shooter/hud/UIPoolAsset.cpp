/*
 * Sets up a pooled sign with its clips and puts it over a place of the world, taking the point
 * from the camera to the stage and then into the movie's own units.
 */
#include "shooter/hud/UIPoolAsset.h"

#include "platform/movie/StageHost.h"
#include "render/camera/GameCamera.h"
#include "ui/ScreenManager.h"

namespace ZOL::SHGameComps {

void UIPoolAsset::init(std::string p_id, Clip p_movie, Clip p_protoMC, const Clip& p_curMC) {
    assetID = std::move(p_id);
    _movie = std::move(p_movie);
    protoMC = std::move(p_protoMC);
    // Both start as one clip; the pool may later point clip at a child, and then placeOver() hides
    // the whole but moves only that part.
    root = clip = p_curMC;
}

void UIPoolAsset::placeOver(const engine::Vector3& worldPos) {
    const auto seen = seenAt(worldPos, *_movie);
    root->setVisible(seen.has_value());
    if (seen) clip->setPosition(seen->x, seen->y);
}

std::optional<movie::Point> seenAt(const engine::Vector3& worldPos, const movie::DisplayObject& movie) {
    const engine::Vector3 seen = GameCamera::instance()->worldToScreenPoint(worldPos);
    if (seen.z < 0) return std::nullopt;
    return movie.globalToLocal(ScreenManager::instance()->mainClip()->toStage({seen.x, seen.y}));
}

} // namespace ZOL::SHGameComps
