#include "battle/client/DeployPreview.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "client/Util.h"
#include "defs/BattleDefs.h"
#include "defs/BattleTiming.h"
#include "defs/CardDef.h"
#include "defs/UnitDefs.h"
#include "platform/engine/Clock.h"
#include "render/fx/DebugLines.h"

#include <cmath>

namespace ZOL {

using engine::Quaternion, engine::Vector3;
using ZOLBattle::BattleState, ZOLBattle::SlotCard;
using ZOLCore::UnitClass;

static constexpr int kSegments = 26;
static constexpr Vector3 kAboveRoad(0, 0.1f, 0);

ZOLCore::UnitClassRef spawnedUnit(const SlotCard* slotCard) {
    if (!slotCard || !slotCard->card || slotCard->card->units.empty()) return nullptr;
    ZOLCore::DataSet& data = *DataDefs::data();
    return data.unitDefs->getUnitDef(slotCard->card->getSpawnUnitId(), data);
}

static Quaternion facing(bool isAttacker) { return Quaternion::euler(0, isAttacker ? 0 : 180, 0); }

// ---- figures

// Where a squad's figures stand about its place. Those that come close together push each other away.
static Vector3 spread(const UnitClass& unit, int index, int count) {
    if (unit.deployRadius > Fix64::Zero) {
        const engine::Vector2 place = engine::randomInCircle() * float(unit.deployRadius);
        return {place.x, 0, place.y};
    }
    const float angle = 2 * engine::kPi * float(index) / float(count), distance = 1.4f * float(unit.radius);
    return {std::cos(angle) * distance, 0, std::sin(angle) * distance};
}

DeployPreview::Squad DeployPreview::_createPreviewUnits(BattleState& state, const SlotCard& slotCard,
                                                        const DeployPlace& place, bool createAbilityModels,
                                                        const engine::Color& tint) {
    Squad squad;
    const auto unit = spawnedUnit(&slotCard);
    // Its area says enough.
    if (!unit || (!createAbilityModels && unit->isProjectile() && unit->mainAttack().aoeRadius > Fix64::Zero))
        return squad;
    const bool isStrike = unit->classifyFlags & UnitClass::kClassifyFlag_IsStrike;
    const Vector3 size(unit->modelScale, unit->modelScale * unit->dbgModelHeight, unit->modelScale);
    for (const std::int32_t count : slotCard.card->cnt) {
        for (std::int32_t i = 0; i < count; i++) {
            Vector3 offset(unit->footprintW % 2 ? 0.5f : 0, 0, unit->footprintH % 2 ? 0.5f : 0);
            if (count > 1) offset += spread(*unit, i, count);
            auto vis = std::make_unique<VisUnit2D>();
            vis->create(unit, ZOLBattle::BattleUnit::Flag_OrigAttacker, 0, state._visRandom); // the player's own colour
            vis->setInitTransform(place.point, facing(place.isAttacker), size, state._gridSizeY);
            vis->setColorTint(tint);
            vis->startPlacePreviewUnit(*unit);
            if (isStrike && vis->model()) vis->model()->setVisible(false);
            squad.push_back({unit, offset, std::move(vis)});
        }
    }
    return squad;
}

void DeployPreview::_updatePreviewUnitList(const BattleState& state, const Squad& squad, const DeployPlace& place) {
    for (const PreviewUnit& figure : squad) {
        figure.vis->updateTransform(nullptr, place.point + figure.offset, facing(place.isAttacker), state._gridSizeY,
                                    nullptr, false, false);
        figure.vis->updatePlacePreviewUnit();
    }
}

void DeployPreview::_createPreviewUnit(BattleState& state, const SlotCard& slotCard, const DeployPlace& place) {
    _previewUnits = _createPreviewUnits(state, slotCard, place, true, engine::Color::white);
}

void DeployPreview::_updatePreviewUnit(const BattleState& state, const DeployPlace& place) {
    constexpr engine::Color kMark(0.75f, 0.93f, 1);
    _updatePreviewUnitList(state, _previewUnits, place);
    if (_previewUnits.empty()) return;
    const UnitClass& unit = *_previewUnits.front().unitClass;
    const float reach = float(unit.radius) + (_previewUnits.size() > 1 ? float(unit.deployRadius) : 0);
    for (const float around : {0.4f, 0.8f})
        DebugLines::addCircle(place.point + kAboveRoad, reach + around, kMark, kSegments, 0, 1, false);
    renderAOE(unit, place);
}

void DeployPreview::_destroyPreviewUnits() {
    _dyingPreviewUnits = std::move(_previewUnits);
    _previewUnits.clear();
    _destroyTimer = 2 * ZOLCore::BattleTiming::kFrameSeconds;
}

void DeployPreview::_updateDyingPreviewUnits() {
    _destroyTimer -= engine::Clock::frameTime();
    if (_destroyTimer <= 0) _dyingPreviewUnits.clear();
}

void DeployPreview::_updatePreviewAOE(float battleTime) {
    std::erase_if(_previewAOE, [battleTime](PreviewAOE& outline) {
        outline._previewTime -= battleTime;
        if (outline._previewTime <= 0) return true;
        renderAOE(*outline._unitClass, outline.place);
        return false;
    });
}

void DeployPreview::clear() {
    _previewUnits.clear();
    _dyingPreviewUnits.clear();
    _previewAOE.clear();
    _pendingServerVisUnits.clear();
}

// ---- areas: what stands still and strikes, and what heals or burns the place itself

void DeployPreview::renderAOE(const UnitClass& unit, const DeployPlace& place) {
    const ZOLCore::BattleDefs& defs = DataDefs::battles();
    const engine::Color fill = VexoUtil::ToColor(defs.deployAOEFillCol), line = VexoUtil::ToColor(defs.deployAOEOutCol);
    const auto circle = [&](Fix64 radius) {
        if (radius <= Fix64::Zero) return;
        DebugLines::addFilledCircle(place.point + kAboveRoad, float(radius), fill, kSegments, 0, 1, false);
        DebugLines::addCircle(place.point + kAboveRoad, float(radius), line, kSegments, 0, 1, false);
    };
    const ZOLCore::AttackDef& attack = unit.mainAttack();
    const bool standsStill = unit.fpMoveSpeed == Fix64::Zero;
    if (unit.hasContextAttack && unit.contextAtkDefs.front().radius > Fix64::Zero)
        return circle(unit.contextAtkDefs.front().radius);
    if (unit.abilityType == UnitClass::kAbilityType_None) {
        if (!standsStill) return;
        if (attack.aoeType == UnitClass::kAOEType_None) return circle(unit.atkRange);
    }
    if (attack.aoeType == UnitClass::kAOEType_AOE) return circle(attack.aoeRadius);
    if (attack.aoeType != UnitClass::kAOEType_Capsule && attack.aoeType != UnitClass::kAOEType_Line) return;

    Vector3 direction = place.isAttacker ? Vector3::forward : -Vector3::forward;
    if (place.parent) {
        const Vector3 aim = VexoUtil::SubXZ(place.point, *place.parent);
        if (aim.length() > 0) direction = aim / aim.length();
    }
    DebugLines::addFilledCapsule(place.point, place.point + direction * float(attack.aoeLen), float(attack.aoeRadius),
                                 fill, line, true, false);
}

// ---- waiting for the server

void DeployPreview::_addServerPendingVisUnit(BattleState& state, int playerIdx, const SlotCard& slotCard,
                                             const DeployPlace& place) {
    const std::pair key(playerIdx, slotCard.instanceID);
    std::erase_if(_pendingServerVisUnits,
                  [&](const auto& entry) { return entry.first == key && entry.second.removeFrame == INT64_MAX; });
    PendingServerVisUnit pending{_createPreviewUnits(state, slotCard, place, false, {1, 1, 1, 0.5f}), place.point};
    const auto unit = spawnedUnit(&slotCard);
    if (unit && unit->isProjectile()) pending.radius = float(unit->mainAttack().aoeRadius);
    _updatePreviewUnitList(state, pending.previewUnits, place);
    _pendingServerVisUnits.emplace(key, std::move(pending));
}

void DeployPreview::clearPendingServerVisUnit(int playerIdx, int cardInstanceID, std::int64_t frame) {
    const auto [first, last] = _pendingServerVisUnits.equal_range({playerIdx, cardInstanceID});
    for (auto entry = first; entry != last; ++entry)
        if (entry->second.removeFrame == INT64_MAX) entry->second.removeFrame = frame;
}

void DeployPreview::updatePendingServerVisUnits(std::int64_t curFrame) {
    std::erase_if(_pendingServerVisUnits,
                  [curFrame](const auto& entry) { return entry.second.removeFrame <= curFrame; });
    for (const auto& [key, pending] : _pendingServerVisUnits)
        if (pending.radius > 0 && pending.removeFrame == INT64_MAX)
            DebugLines::addFilledCircle(pending.previewCirclePos, pending.radius, {1, 1, 1, 0.5f}, kSegments, 0, 1,
                                        false);
}

} // namespace ZOL
