// Cards, squads and single requests become units on the field.
#include "battle/ai/AICommand.h"
#include "battle/sim/BattleAction.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "battle/units/BattleSquadDef.h"
#include "core/Log.h"
#include "defs/CardDef.h"

#include <algorithm>

namespace ZOLBattle {

static constexpr std::int32_t kOpponentRot = 4; // faces the attacker

// ---- cards

bool BattleState::placeSquad(std::int32_t slotIdx, Fix64 x, Fix64 y, bool isAttacker, std::int32_t playerIdx,
                             bool /*doConsumeCard*/, Fix64 addDeployDelay) {
    const CardDeck& deck = isAttacker ? *_atkDeck : *_opDeck;
    const SlotCard* slot = deck.getSlotCard(slotIdx);
    if (!slot || !deck.canUseCard(slot->instanceID)) return false;
    const auto isSame = [&](const BattleAction& action) {
        const auto* place = dynamic_cast<const BattleAction_PlaceSquad*>(&action);
        return place && place->getSCInstanceID() == slot->instanceID && place->getPlayerIdx() == playerIdx;
    };
    if (hasPendingAction(_curFrame, -1, BattleAction::kAction_PlaceSquad, isSame)) return false;
    auto action = std::make_shared<BattleAction_PlaceSquad>();
    action->init(_nextActionID++, _curFrame + 1, *slot, playerIdx, isAttacker, {x, y}, addDeployDelay);
    return _addAction(_curFrame + 1, std::move(action));
}

// What the card spawns, at the card's own evolution, level, rarity and components.
static std::vector<UnitTypeCount> unitsOf(const CardDef& card, bool attacker) {
    std::vector<UnitTypeCount> units(card.units.size());
    for (std::size_t i = 0; i < units.size(); ++i) {
        units[i].id =
            UnitClassIdentifier(card.units[i], card.id.evolution, card.id.level, card.id.rarity, card.id.components);
        units[i].count = i < card.cnt.size() ? card.cnt[i] : 0;
        units[i].visRot = attacker ? 0 : kOpponentRot;
    }
    return units;
}

bool BattleState::placeCard(std::int32_t scInstanceID, const std::shared_ptr<const CardDef>& scCard,
                            std::int32_t scParentInstanceID, std::int32_t /*playerIdx*/, bool attacker,
                            const FPVec2& placePos, Fix64 addDeployDelay, bool doConsumeCard) {
    if (!scCard) {
        Log::Error("a card was played that the game data don't know");
        return true;
    }
    CardDeck& deck = attacker ? *_atkDeck : *_opDeck;
    // An ability belongs to the unit that its card placed.
    const std::int32_t parentID = scParentInstanceID >= 0 ? deck.getParentCardUnitID(*this, scParentInstanceID) : 0;
    BattleUnit* parent = parentID >= 1 ? _unitFactory->getUnit(parentID) : nullptr;
    const ObjectRef params = parentID >= 1 ? ASObject::make({{"parentReactivateID", parentID}}) : ObjectRef();

    const std::uint32_t side = attacker ? BattleUnit::Flag_Attacker : BattleUnit::Flag_Opponent;
    const std::vector<BattleUnit*> units = _createSquadGroup(
        -1, scInstanceID, side, false, static_cast<std::int32_t>(placePos.x), static_cast<std::int32_t>(placePos.y),
        false, addDeployDelay, unitsOf(*scCard, attacker), params, false, false, false);
    const std::int32_t placedUnitID = units.empty() ? 0 : units.front()->_idkey;

    // The squad stays even when the card can't be paid any more.
    if (doConsumeCard && !deck.useCard(*this, placePos, scInstanceID, _curFrame, placedUnitID, false) && _verify &&
        _useCardVerifyFailFrame < 0)
        _useCardVerifyFailFrame = _curFrame;
    deck.onCardUnitSpawned(*this, scInstanceID, _curFrame, placedUnitID, placePos, scCard->isReactivateParent);
    if (parent)
        parent->setCommand(*this, AICommand::Types::ReactivateParentAttack,
                           ASObject::make({{"childID", placedUnitID}, {"placePos", Value::box(placePos)}}));
    _events.addUnitEvent(static_cast<std::int32_t>(side));
    return true;
}

bool BattleState::pvpClientConsumeCard(std::int32_t slotCardInstanceID, std::int32_t /*playerIdx*/, bool attacker,
                                       const FPVec2& placePos) {
    (attacker ? *_atkDeck : *_opDeck).useCard(*this, placePos, slotCardInstanceID, _curFrame, 0, true);
    return true;
}

// ---- squads

static ObjectRef joined(const ObjectRef& own, const ObjectRef& common) {
    if (!common || common->size() == 0) return own;
    if (!own) return common;
    const ObjectRef both = own->copyDeep();
    both->mergeWith(common.get());
    return both;
}

// Gives the units of the last kind that has any definition.
std::vector<BattleUnit*> BattleState::_createSquadGroup(std::int32_t newSquadID, std::int32_t cardInstanceID,
                                                        std::uint32_t unitFlags, bool /*relPos*/, std::int32_t x,
                                                        std::int32_t y, bool skipDeploy, Fix64 addDeployDelay,
                                                        const std::vector<UnitTypeCount>& unitTypeCounts,
                                                        const ObjectRef& commonUnitInitParams, bool isEscort,
                                                        bool tryRandDir, bool isPrePlacedUnit) {
    if (newSquadID < 0) newSquadID = _nextSquadID++;
    std::vector<BattleUnit*> units;
    for (const UnitTypeCount& entry : unitTypeCounts) {
        if (entry.count == 0) Log::Error("FAILURE " + entry.id.baseType.str());
        auto uc = getRBandModUnitDef_DontCallOutsideSim(entry.id, unitFlags, isEscort);
        if (!uc) {
            Log::Error("missing unit type: " + entry.id.baseType.str());
            continue;
        }
        uc = _getTowerXPModUnitDef(uc, unitFlags);
        // Once a kind of unit has to deploy, those after it do too.
        if (isPrePlacedUnit && skipDeploy) skipDeploy = !uc->deployStunOnInit;
        const ObjectRef params = joined(entry.initParams, commonUnitInitParams);
        units.clear();
        for (std::int32_t i = 0; i < entry.count; ++i)
            units.push_back(&_unitFactory->spawnUnit(
                *this, uc, newSquadID, cardInstanceID, entry.rot, entry.visRot, unitFlags, x, y, entry.count > 1,
                i == 0 ? entry.unitName : Text(), skipDeploy, addDeployDelay, tryRandDir && uc->dynamicUnit, params));
    }
    return units;
}

std::vector<BattleUnit*> BattleState::createUnits(std::int32_t newSquadID, std::int32_t cardInstanceID,
                                                  std::uint32_t unitFlags, const FPVec3& pos, std::int32_t deployRot,
                                                  std::int32_t visRot, const std::shared_ptr<const UnitClass>& uc,
                                                  std::int32_t count, std::string_view name, bool skipDeploy,
                                                  const ObjectRef& initParams) {
    if (newSquadID < 0) newSquadID = _nextSquadID++;
    std::vector<BattleUnit*> units;
    for (std::int32_t i = 0; i < count; ++i)
        units.push_back(&_unitFactory->spawnUnit(*this, uc, newSquadID, cardInstanceID, deployRot, visRot, unitFlags,
                                                 static_cast<std::int32_t>(pos.x), static_cast<std::int32_t>(pos.z),
                                                 count > 1, name, skipDeploy, Fix64::Zero, false, initParams));
    return units;
}

bool BattleState::_placeUnitDirect(std::string_view unitTypeID, std::int32_t count, std::int32_t /*playerIdx*/,
                                   std::uint32_t unitFlags, const FPVec2& placePos, bool skipDeploy) {
    UnitTypeCount units;
    units.id = UnitClassIdentifier::buildFromLegacyId(unitTypeID);
    units.count = count;
    units.visRot = placePos.y >= _fpGridSizeY * Fix64::Half ? kOpponentRot : 0;
    _createSquadGroup(-1, -1, unitFlags, false, static_cast<std::int32_t>(placePos.x),
                      static_cast<std::int32_t>(placePos.y), skipDeploy, Fix64::Zero, {units}, {}, false, false, false);
    _events.addUnitEvent(unitFlags & BattleUnit::Flag_Attacker ? BattleEvents::kUnitEvent_AttackUnitsDropped
                                                               : BattleEvents::kUnitEvent_OpUnitsDropped);
    return true;
}

// ---- the editor's tests of a squad's footprint

bool BattleState::canPlaceSquadGrid(std::int32_t footprintW, std::int32_t footprintH, std::int32_t x, std::int32_t y,
                                    std::int32_t visRot, std::int32_t ignoreSquadID) const {
    const bool turned = visRot & 2;
    const std::int32_t w = turned ? footprintH : footprintW, h = turned ? footprintW : footprintH;
    const auto fits = [](std::int32_t at, std::int32_t size, std::int32_t gridSize) {
        return at >= size / 2 && at < gridSize - size / 2 + (size % 2 == 0);
    };
    if (!fits(x, w, _gridSizeX) || !fits(y, h, _gridSizeY)) return false;
    const FPVec3 pos(Fix64(x), Fix64::Zero, Fix64(y));
    // No unit has squad −2: then no cell is exempt.
    return !isGridSquadOccupied(pos, w, h, ignoreSquadID >= 0 ? ignoreSquadID : -2);
}

// The nearest free cell on the row and the column.
bool BattleState::tryFindSquadPlacement(std::int32_t footprintW, std::int32_t footprintH, std::int32_t& x,
                                        std::int32_t& y, std::int32_t visRot, std::int32_t ignoreSquadID) const {
    const bool turned = visRot & 2;
    const std::int32_t w = turned ? footprintH : footprintW, h = turned ? footprintW : footprintH;
    const std::int32_t minX = w / 2, maxX = _gridSizeX - w / 2 - w % 2;
    const std::int32_t minY = h / 2, maxY = _gridSizeY - h / 2 - h % 2;
    const auto clamp = [](std::int32_t v, std::int32_t lo, std::int32_t hi) { return v > hi ? hi : v < lo ? lo : v; };
    const FPVec3 wanted(Fix64(x), Fix64::Zero, Fix64(y));
    Fix64 best = Fix64::MaxValue;
    std::int32_t bestX = x, bestY = y;
    const auto scan = [&](std::int32_t cx, std::int32_t cy, std::int32_t dx, std::int32_t dy) {
        for (; cx >= minX && cx <= maxX && cy >= minY && cy <= maxY; cx += dx, cy += dy) {
            const FPVec3 pos(Fix64(cx), Fix64::Zero, Fix64(cy));
            if (isGridSquadOccupied(pos, w, h, ignoreSquadID)) continue;
            const Fix64 distSq = FPVec3::DistanceSq(pos, wanted);
            if (distSq < best) {
                best = distSq;
                bestX = cx;
                bestY = cy;
            }
            return;
        }
    };
    const std::int32_t row = clamp(y, minY, maxY), column = clamp(x, minX, maxX);
    scan(clamp(x - 1, minX, maxX), row, -1, 0);
    scan(clamp(x + 1, minX, maxX), row, 1, 0);
    scan(column, clamp(y - 1, minY, maxY), 0, -1);
    scan(column, clamp(y + 1, minY, maxY), 0, 1);
    x = bestX;
    y = bestY;
    return best != Fix64::MaxValue;
}

} // namespace ZOLBattle
