/*
 * Mirrors the simulation in models: maps keyed by id hold at most one view per unit, projectile
 * and item, made when render first meets the thing and erased after it has gone. update rebuilds
 * the map's models when the wave changes and first clears the views left from the wave before.
 * render advances the views that exist, then walks the state's units, projectiles and items to
 * place them, and sweeps out stale views. Before the battle starts, edit mode shows the setup
 * state of the chosen wave instead.
 */
#include "battle/view/BattleVisDebug2D.h"

#include "battle/sim/BattleItem.h"
#include "battle/sim/BattleItemFactory.h"
#include "battle/sim/BattleSim.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/units/AttackModule.h"
#include "battle/units/ProjectileFactory.h"
#include "client/Util.h"
#include "defs/BattleDefs.h"
#include "platform/engine/Clock.h"

#include <cmath>

namespace ZOL {

using namespace engine;
using VexoUtil::ToVector3;
using ZOLBattle::BattleState, ZOLBattle::BattleSim, ZOLBattle::BattleUnit, ZOLBattle::Projectile;

// Along the ground.
static Quaternion facingRotation(const FPVec3& facing) {
    return Quaternion::look({float(facing.x), 0, float(facing.z)});
}

// Only the height takes dbgModelHeight: a modelScale of 2 with a dbgModelHeight of 1.5 gives (2,
// 3, 2).
static Vector3 modelScale(const UnitClass& c) { return {c.modelScale, c.modelScale * c.dbgModelHeight, c.modelScale}; }

// ---- life

BattleVisDebug2D::BattleVisDebug2D() : _visParticles([this](int unitID) { return _lookupUnitModel(unitID); }) {}
// Members die in reverse order of declaration, so _visParticles goes while the unit models that
// its callback looks up still exist.
BattleVisDebug2D::~BattleVisDebug2D() = default;

void BattleVisDebug2D::reset() {
    _clearVisObjects();
    _selected = {};
    // With −1 no wave counts as shown, so the next update of a started battle rebuilds the map's
    // models.
    _lastUpdatedWave = -1;
    _atkZone.lastFrame = _opZone.lastFrame = -1;
}

void BattleVisDebug2D::destroy() {
    resetBlockTerrainModels();
    _atkZone = {};
    _opZone = {};
    reset();
}

void BattleVisDebug2D::_clearVisObjects() {
    // Particles go before the units, because they reach unit models through _lookupUnitModel,
    // which finds nothing once _visUnits is empty.
    _visParticles.destroy();
    _visUnits.clear();
    _visItems.clear();
    _visProjs.clear();
    _debugProjFrame = 1;
}

VisUnit2D* BattleVisDebug2D::getVisUnit(const BattleUnit* battleUnit) const {
    const auto found = battleUnit ? _visUnits.find(battleUnit->_idkey) : _visUnits.end();
    return found == _visUnits.end() ? nullptr : found->second.get();
}

Model* BattleVisDebug2D::_lookupUnitModel(int unitID) const {
    const auto found = _visUnits.find(unitID);
    return found == _visUnits.end() ? nullptr : found->second->model();
}

void BattleVisDebug2D::setSetupDeployAreaID(int atkAreaID, int opAreaID) {
    _setupDeployAtkAreaID = atkAreaID;
    _setupDeployOpAreaID = opAreaID;
}

// ---- each frame

void BattleVisDebug2D::update(BattleSim& battle) {
    if (_editMode || !battle._started) return;
    BattleState& bstate = battle.getCurState();
    _refreshDeployZone(_atkZone, bstate, true);
    _refreshDeployZone(_opZone, bstate, false);
    // _curWave can run past the last wave, and the models then stay: with three waves, _curWave 3
    // returns here and the map of wave 2 remains.
    if (bstate._curWave == _lastUpdatedWave || bstate._curWave >= battle._battleDef->numWaves()) return;
    _clearVisObjects();
    rebuildMapModels(bstate);
    _lastUpdatedWave = bstate._curWave;
}

void BattleVisDebug2D::render(BattleSim& battle) {
    // During the fight views follow the simulation's frame number; before and after it they
    // advance by the clock.
    const bool isFighting = !battle._complete && battle._simState == BattleSim::SimState::Battle;
    for (const auto& [id, view] : _visUnits)
        isFighting ? view->updateFrame(battle._simCurFrame) : view->updateDelta(Clock::frameTime(), battle._complete);

    if (!battle._started && !_editMode) return;
    BattleState& bstate = battle._started ? battle.getCurState() : battle.getSetupState(_setupWave);
    if (_editMode || (_debugLayers & DebugLayers::MapGrid)) renderMapGrid(bstate);
    _renderSquadGrid(bstate);
    _renderPatrols(bstate);
    // Dying units are walked too, or the sweep below would erase their views while they are still
    // dying.
    for (const auto* units : {&bstate._unitFactory->getUnits(), &bstate._unitFactory->getDyingUnits()})
        for (const auto& unit : *units)
            if (unit) _debugRenderUnit2D(bstate, *unit, battle._simCurFrame);
    std::erase_if(_visUnits, [&](const auto& view) { return view.second->lastActiveFrame != battle._simCurFrame; });
    renderProjectiles(bstate);
    _renderItems(bstate);
    _visParticles.updateEffects(*bstate._particleState, bstate);
    _renderAOEHits(bstate);
    renderTargetGroups(bstate);
}

// ---- units

void BattleVisDebug2D::_debugRenderUnit2D(BattleState& bstate, const BattleUnit& u, std::int64_t frame) {
    const auto layer = BattleUnit::isNeutral(u._flags)    ? EditLayers::Unit_Neutral
                       : BattleUnit::isAttacker(u._flags) ? EditLayers::Unit_Atk
                                                          : EditLayers::Unit_Op;
    // A hidden layer doesn't stop the model from being made and moved; showUnit governs the team
    // mark and is handed on to the effects and shapes.
    const bool showUnit = _editVisLayers & layer;
    _updateVisUnit(bstate, u, showUnit);
    renderUnitShapes(bstate, u, showUnit);
    // Marked last, since _updateVisUnit may only just have made the view; an unmarked one falls to
    // the sweep in render.
    if (VisUnit2D* view = getVisUnit(&u)) view->lastActiveFrame = frame;
}

// Figures wear the colours that the attacker sees.
std::uint32_t BattleVisDebug2D::sideAsSeen(std::uint32_t unitFlags) const {
    constexpr std::uint32_t kSides = BattleUnit::Flag_OrigAttacker | BattleUnit::Flag_OrigOpponent;
    // The XOR swaps the two side bits, so a unit with only Flag_OrigAttacker comes out with only
    // Flag_OrigOpponent. A unit with neither bit is returned as it is, because the XOR would set
    // both.
    return _playsAttacker || !(unitFlags & kSides) ? unitFlags : unitFlags ^ kSides;
}

void BattleVisDebug2D::_updateVisUnit(BattleState& bstate, const BattleUnit& u, bool showUnit) {
    constexpr float kShadowRadius = 0.9f;
    if (!u._visData || u._visData->_noModel) return;
    const UnitClass& c = *u._unitClass;
    const Vector3 place = ToVector3(u.getPos());
    const Quaternion rotation = facingRotation(u.getFacing());
    const int shearMapSize = c.noShear ? 0 : bstate._gridSizeY;

    auto& view = _visUnits[u._idkey];
    const bool isNew = !view;
    // sideAsSeen is applied only here, so the player's side has to be set before a unit is first
    // drawn.
    if (isNew) {
        view = std::make_unique<VisUnit2D>();
        view->create(u._unitClass, sideAsSeen(u._flags), bstate._curFrame, bstate._visRandom);
        view->setInitTransform(place, rotation, modelScale(c), shearMapSize);
    }
    const bool isAttacking = u._attackModule && u._attackModule->isAttackingTarget();
    view->updateTransform(&bstate, place, rotation, shearMapSize, &c, isAttacking, false);
    if (DataDefs::data()->battleDefs->shadowType == BattleDefs::ShadowType::DropShadow)
        _addDropShadow(bstate, place, kShadowRadius);
    if (showUnit) _addTeamMark(u);
    view->updateEffects(bstate, &*u._visData, u, showUnit);
    // render advanced the older views before this one existed, so a new view gets a first step of
    // zero time.
    if (isNew) view->updateDelta(0, false);
}

// ---- projectiles and items

void BattleVisDebug2D::renderProjectiles(BattleState& bstate) {
    // Counts passes and not simulation frames, so a projectile that vanishes while the simulation
    // stands still is swept out as well.
    _debugProjFrame++;
    for (const auto& projectile : bstate._projFactory->getProjectiles())
        if (projectile) _renderProjectile(*projectile, bstate._visRandom);
    std::erase_if(_visProjs, [this](const auto& view) { return view.second->_debugLastActive != _debugProjFrame; });
}

void BattleVisDebug2D::_renderProjectile(const Projectile& p, ZOLBattle::BattleRandom& visRand) {
    const bool isUnit = p._flags & Projectile::kFlags_DEBUGHACK_UseParentModel;
    const bool hasView = isUnit || (p._projParams && p._projParams->projEffect);
    renderProjectileShapes(p, hasView);
    if (!hasView) return;
    const Vector3 place = ToVector3(p._curPos);
    // Unlike units, which turn only along the ground, a projectile also tilts with the vertical
    // part of its velocity.
    const Quaternion rotation = Quaternion::look(ToVector3(p._vel));
    auto& view = _visProjs[p._projID];
    if (!view) {
        // A projectile that gets a view must have a parent class, which gives the scale and, if
        // dbgColor is set, the colour.
        const UnitClass& c = *p._parentUnitClass;
        view = std::make_unique<VisProj2D>();
        view->create(p, c.dbgColor ? VexoUtil::ToColor(*c.dbgColor) : Color::white, visRand);
        view->setInitTransform(place, rotation, modelScale(c));
    }
    view->updateTransform(place, rotation);
    view->_debugLastActive = _debugProjFrame;
}

void BattleVisDebug2D::_renderItems(const BattleState& bstate) {
    for (const auto& item : bstate._itemFactory->getItems()) {
        if (!item) continue;
        auto& view = _visItems[item->_idkey];
        if (!view) {
            view = std::make_unique<VisItem>();
            view->create(*item->_itemDef);
            view->setScale(Vector3::one);
        }
        view->update(ToVector3(item->getPos()), facingRotation(item->getFacing()));
    }
    // Items carry no frame mark; the factory is asked whether the id still exists.
    std::erase_if(_visItems, [&](const auto& view) { return !bstate._itemFactory->getItem(view.first); });
}

} // namespace ZOL
