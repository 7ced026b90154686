// Portraits of villagers for lists: each is drawn once, from the figure that lives in the city, into its place in one
// picture that all screens share.
//     CityWorkerIcon* icon = city.cityIcons->addVillagerToIcons(figure);
//     city.cityIcons->flushPendingVillagers();
//     CityWorkerIconsHelper::replaceMovieClipWithBitmapFromIcon(clip, icon);
//     ... city.cityIcons->removeVillagerIcon(icon);
#pragma once

#include "city/scene/VillagerUnit.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/RenderTexture.h"
#include "platform/movie/Sprite.h"

#include <deque>
#include <memory>
#include <vector>

namespace ZOL {

struct CityWorkerIcon {
    int idx = 0;
    engine::Rect rectangle; // in shares of the picture, from its lower left corner
    engine::RenderTexturePtr texture;
    engine::Ref<VillagerUnit> unit;
    int refCnt = 0;
    bool dirty = true; // not drawn yet
};

class CityWorkerIcons {
public:
    static constexpr int kRows = 6, kColumns = 6, kSide = 1224; // the longest phone shows 28 cards at once

    void initWorkerIcons();
    void destroy();

    // Null when all places are taken.
    CityWorkerIcon* addVillagerToIcons(VillagerUnit* unit);
    void removeVillagerIcon(CityWorkerIcon* icon);
    void update(float) { flushPendingVillagers(); }
    void flushPendingVillagers(); // draws those that are new, now
    CityWorkerIcon* findVillagerIcons(const VillagerUnit* unit) const;
    int villagerIconCount() const { return int(_villagerIcons.size()); }

private:
    void draw(CityWorkerIcon& icon);

    engine::RenderTexturePtr _renderTexture;
    engine::Ref<engine::Camera> _renderCam;
    std::vector<std::unique_ptr<CityWorkerIcon>> _villagerIcons;
    std::deque<int> _availableVillagerSlots;
    bool _iconsDirty = false;
};

namespace CityWorkerIconsHelper {

// In place of all that the clip has.
void replaceMovieClipWithBitmapFromIcon(movie::Sprite* clip, const CityWorkerIcon* icon);
void removeMovieClipBitmap(movie::Sprite* clip);

} // namespace CityWorkerIconsHelper

} // namespace ZOL
