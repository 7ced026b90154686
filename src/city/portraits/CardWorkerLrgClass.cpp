/*
 * Puts a moving villager model on a large card and fills in health and stars. The constructor
 * loads the model into the card's avatar, getClip writes the values and hands the clip out, and
 * update has to be called each frame to keep the model moving.
 */
#include "city/portraits/CardWorkerLrgClass.h"

#include "city/portraits/VillagerScreenUtil.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;

CardWorkerLrgClass::CardWorkerLrgClass(int rarity, int stars, int currentHealth, int maxHealth,
                                       VillagerUnit& villagerUnit, bool upgradedSide)
    : CardLrg("Card_Worker_Lrg", rarity, stars), _currentHealth(currentHealth), _maxHealth(maxHealth) {
    const CityDefs& defs = cityDefs();
    // The two sides differ in animation and in render layer, so that two cards shown together each
    // draw their own model.
    _model = VillagerScreenUtil::loadVillagerModel(
        &villagerUnit, _clip->child<MovieClip>("avatar"), defs.workerViewInfo.find("default"),
        upgradedSide ? defs.villagerAnimationPostRankUp : defs.villagerAnimationPreRankUp,
        upgradedSide ? engine::kLayerDynRenderTarget : engine::kLayerRenderTarget);
}

CardLrg::Clip CardWorkerLrgClass::getClip() const {
    VillagerScreenUtil::updateHealth(_clip->child<MovieClip>("health"), _currentHealth, _maxHealth);
    showStars(_stars);
    showRank(false);
    return _clip;
}

void CardWorkerLrgClass::update(float dt) {
    // A card whose model didn't load stays a still picture.
    if (_model) _model->update(dt);
}

} // namespace ZOL
