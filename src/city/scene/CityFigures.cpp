#include "city/scene/CityFigures.h"

#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/state/CityContext.h"
#include "core/Log.h"
#include "platform/engine/Layers.h"
#include "player/UserManager.h"

namespace ZOL {

using namespace QuenCore;

// ---- zombies

void ZombieUnit::onCreate(const CityUnitData& createData) {
    DynamicUnit::onCreate(createData);
    activity = std::dynamic_pointer_cast<ZombieSpawnActivity>(createData.activity);
}

void ZombieUnit::postInitUnitModels() {
    DynamicUnit::postInitUnitModels();
    _setModelShaderProps(cityDefs().villagerBaseShaderProps);
}

void ZombieUnit::onUpdate(float dt) {
    DynamicUnit::onUpdate(dt);
    if (!sequence() && !_deathPlaying) city->sequenceOwner->playSequence("ZombieWall", this);
}

bool ZombieUnit::onPreSelect() {
    if (std::exchange(_deathPlaying, true)) return true;
    const CityUnitRef alive = this;
    if (CitySequenceInstance* playing = sequence()) playing->owner->stopSequence(playing, true);
    city->getContext()->dispatchEvent(ZombieUnitEvent(CityEvent::UNIT_ZOMBIE_KILLED, this));
    if (!city->sequenceOwner->playSequence("ZombieSniper", this)) {
        applyReward();
        destroy(true);
    }
    return true;
}

void ZombieUnit::applyReward() {
    std::optional<CurrencySet> reward;
    if (!activity || !activity->killZombieSpawn(reward) || !reward) return;
    city->getContext()->dispatchEvent(CityResourceCollectedEvent(CityEvent::UNIT_RESOURCE_COLLECTED, nullptr, nullptr,
                                                                 unitGUID, "cSoftC", reward->cSoftC().val, 0));
}

// ---- people with tasks

void NpcUnit::postInitUnitModels() {
    DynamicUnit::postInitUnitModels();
    _setModelShader(cityDefs().villagerBaseShader);
    _setModelShaderProps(cityDefs().villagerBaseShaderProps);
}

void CityNpcUnit::postInitUnitModels() {
    NpcUnit::postInitUnitModels();
    if (auto* box = unitModels ? unitModels->getBelow<engine::BoxCollider>(engine::Inactive::Include) : nullptr)
        box->object()->layer = engine::kLayerVillagerUnit;
}

void CityNpcUnit::onUpdate(float dt) {
    NpcUnit::onUpdate(dt);
    if (sequence() || !npcDef || npcDef->sequence.empty()) return;
    CitySequenceOwner& owner = building ? *building->sequenceOwner() : *city->sequenceOwner;
    owner.playSequence(npcDef->sequence, this);
}

bool SniperUnit::hasCookie() const {
    return UserManager::user && UserManager::user->hasCookie(unitDef->resFirstGenCookie);
}

void SniperUnit::onCreate(const CityUnitData& createData) {
    CityNpcUnit::onCreate(createData);
    _hasFinalModel = hasCookie();
}

std::string SniperUnit::getModelPath() {
    return randomModel(!_hasFinalModel && !unitDef->tempModels.empty() ? unitDef->tempModels : unitDef->models);
}

void SniperUnit::onUpdate(float dt) {
    CityNpcUnit::onUpdate(dt);
    if (_hasFinalModel || !hasCookie()) return;
    Log::Info("Switching to final sniper model");
    _hasFinalModel = true;
    initUnitModels();
}

// ---- extras

void TempUnit::postInitUnitModels() {
    DynamicUnit::postInitUnitModels();
    _setModelShaderProps(cityDefs().villagerBaseShaderProps);
}

} // namespace ZOL
