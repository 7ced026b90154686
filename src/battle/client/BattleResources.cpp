#include "battle/client/BattleResources.h"

#include "battle/sim/BattleOPLevels.h"
#include "battle/sim/BattleSim.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/CardDeck.h"
#include "battle/units/BattleWaveDef.h"
#include "battle/view/VisUnit2D.h"
#include "defs/BattleDefs.h"
#include "defs/CardDef.h"
#include "defs/UnitDefs.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "platform/engine/resources/Template.h"
#include "render/SUtil.h"
#include "render/fx/ParticleManager.h"
#include "render/model/Model.h"
#include "render/scene/LightingUtils.h"

namespace ZOL {

using ZOLCore::BattleEnv;
using ZOLCore::UnitClassIdentifier;

BattleResources::BattleResources() {
    ParticleManager::instance()->init();
    for (const char* name : {"HACK/Battle/flame", "HACK/Battle/FireSpray", "HACK/Battle/FireSpraySmoke",
                             "Shaders/gpuskin_outline_fade", "BattleArmy/Materials/TeamMark"})
        load(name);
}

BattleResources::~BattleResources() {
    if (!ResourceManager::instance()) return; // the game ends, and has let go of everything
    _deinitBattleMap();
    for (const auto& [model, def] : _preloadedModelDefs) def->unloadResources();
    for (const ResourcePtr& resource : _resources) ResourceManager::instance()->unloadResource(resource);
    ParticleManager::instance()->deinit();
    Model::postReset();
    engine::sceneLighting().ambient = engine::Color::white;
}

void BattleResources::load(const std::string& name) {
    if (ResourcePtr resource = ResourceManager::instance()->loadResource(name, ResourceLoadFlags::AllowMissing))
        _resources.push_back(std::move(resource));
}

// ---- units

void BattleResources::_preloadUnitEffectResource(const ZOLCore::EffectRef& effect) {
    if (!effect || effect->effectName.empty()) return;
    load(effect->effectName.str());
    if (!_resources.empty() && _resources.back()->name == effect->effectName.str())
        ParticleManager::instance()->poolResource(_resources.back());
}

// Of the model that has just been loaded.
void BattleResources::loadTeamMaterials(const std::string& modelName) {
    const ResourcePtr model = _resources.empty() ? nullptr : _resources.back();
    const auto figure = model && model->name == modelName ? model->peek<engine::Template>() : nullptr;
    const auto* drawn = figure ? figure->root()->getBelow<engine::MeshRenderer>(engine::Inactive::Include) : nullptr;
    if (!drawn || !drawn->material()) return;
    for (const auto& [suffix, stripSuffix] : {std::pair("_Red", "_Blue"), std::pair("_Blue", "_Red")}) {
        const std::string material =
            VisUnit2D::getTeamMaterialName(modelName, drawn->material()->name, suffix, stripSuffix);
        if (!material.empty()) load(material);
    }
}

// The clips' effects: a model would load them when it first appears.
void BattleResources::loadModel(const std::string& name) {
    load(name);
    loadTeamMaterials(name);
    if (!AnimDefs::instance() || _preloadedModelDefs.find(name)) return;
    const ModelAnimDefPtr def = AnimDefs::instance()->loadDef(std::string(SUtil::lastPathName(name)), false);
    if (!def) return;
    def->preloadResources();
    _preloadedModelDefs.put(name, def);
}

void BattleResources::_preloadUnitResources(const ZOLCore::UnitClassRef& unit) {
    if (!unit || !_preloadedUnits.insert(unit->id.ToString()).second) return;
    for (const std::string& model : unit->models) loadModel(model);
    for (const auto* effect :
         {&unit->critFX, &unit->shieldEffect, &unit->stunEffect, &unit->chargeEffect, &unit->effectImpact,
          &unit->effectDeath, &unit->statBuf.autoAffectFX, &unit->reactivateAttackEffect, &unit->reactivateProjEffect,
          &unit->trailEffect, &unit->attackImpactEffect, &unit->persistFX})
        _preloadUnitEffectResource(*effect);
    if (unit->deathAction) _preloadUnitEffectResource(unit->deathAction->_fx);
    if (unit->deployBuf) _preloadUnitEffectResource(unit->deployBuf->autoAffectFX);
    if (unit->projParams) _preloadUnitEffectResource(unit->projParams->projEffect);
    for (const ZOLCore::AttackDef& attack : unit->attacks) {
        _preloadUnitEffectResource(attack.effectFire);
        _preloadUnitEffectResource(attack.effectTarget);
        for (const auto& tracer : attack.effectTracerArr) _preloadUnitEffectResource(tracer);
    }
}

void BattleResources::_preloadResourcesForDeck(const ZOLBattle::CardDeck& deck) {
    ZOLCore::DataSet& data = *DataDefs::data();
    for (const auto& card : deck._availCards) {
        for (const std::string& unit : card->units)
            _preloadUnitResources(data.unitDefs->getUnitDef(UnitClassIdentifier(Text(unit)), data));
        if (!card->reactivateCardID.isNull())
            _preloadUnitResources(
                data.unitDefs->getUnitDef(UnitClassIdentifier::buildFromLegacyId(card->reactivateCardID.view()), data));
    }
}

void BattleResources::_preloadWave(const ZOLBattle::BattleSim& sim, const ZOLBattle::BattleState& bstate,
                                   const ZOLBattle::BattleWaveDef& wave) {
    ZOLCore::DataSet& data = *DataDefs::data();
    const ZOLCore::UnitDefs& units = *data.unitDefs;
    ZOLBattle::BattleRandom random = bstate._random; // the battle's own draws stay as they are
    auto levels = ZOLBattle::BattleOPLevels::buildOpLevels(sim._runParams._opLevels.get());
    for (const auto& squad : wave._squads) {
        const bool hasLevels =
            !sim._runParams._pvpClient && (squad->_unitFlags & ZOLBattle::BattleUnit::Flag_Opponent) != 0;
        for (const ZOLBattle::UnitTypeCount& entry : squad->_unitTypeCounts) {
            UnitClassIdentifier id = entry.id;
            if (hasLevels) {
                const std::string_view type = id.baseType.view();
                id.level = ZOLBattle::BattleState::getOpponentLevel(type, random, levels, units);
                id.evolution = units.getOpponentEvolution(type, id.level);
                id.rarity = units.getOpponentRarity(type, bstate._opRarity);
            }
            _preloadUnitResources(units.getUnitDef(id, data));
        }
    }
}

// ---- the map

std::unique_ptr<Model> BattleResources::place(const Text& name, const BattleEnv& env) {
    if (name.empty()) return nullptr;
    auto model = std::make_unique<Model>();
    model->create(name.str());
    if (const auto& tint = env.dbgMapTint) {
        const engine::Color color(tint->r, tint->g, tint->b, tint->a);
        model->setColorTint(color, false, false);
        for (const char* side : {"Beyond+1", "Beyond-1"}) { // where broad windows see the land go on
            const engine::SceneObject* land = model->getModel() ? model->getModel()->find(side) : nullptr;
            if (auto* drawn = land ? land->get<engine::MeshRenderer>() : nullptr)
                drawn->ownMaterial()->setMainColor(color);
        }
    }
    return model;
}

std::shared_ptr<const BattleEnv> BattleResources::_setupBattleMapEnv(const Text& mapEnv) {
    using ZOLCore::BattleDefs;
    _deinitBattleMap();
    const BattleDefs& defs = DataDefs::battles();
    const auto env = defs.battleEnvsMap[mapEnv.empty() ? "default" : mapEnv.view()];
    if (!env) return nullptr;
    _terrain = place(env->baseModel, *env);
    _roads = place(env->roadModel, *env);
    ZOLCore::GIInfo light = env->giInfo;
    LightingUtils::loadGIInfo(&light, _giResources);

    const auto shadows = defs.shadowType == BattleDefs::ShadowType::RealTime       ? engine::Light::Shadows::Hard
                         : defs.shadowType == BattleDefs::ShadowType::RealTimeSoft ? engine::Light::Shadows::Soft
                                                                                   : engine::Light::Shadows::None;
    if (shadows != engine::Light::Shadows::None) engine::sceneLighting().shadowResolution = defs.shadowRes;
    for (engine::Light* lamp : engine::Light::all()) lamp->shadows = shadows;
    return env;
}

void BattleResources::_deinitBattleMap() {
    for (auto* model : {&_roads, &_terrain}) {
        if (*model) (*model)->destroy();
        *model = nullptr;
    }
    for (const ResourcePtr& resource : _giResources) ResourceManager::instance()->unloadResource(resource);
    _giResources.clear();
    LightingUtils::clearGIInfo();
}

} // namespace ZOL
