// What the battle as a whole makes of a unit's birth and death.
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/CardDeck.h"
#include "battle/sim/MonitorEvents.h"
#include "battle/sim/UIState.h"
#include "battle/units/TriggerSource.h"
#include "defs/BattleMode.h"
#include "defs/BattleTiming.h"

namespace ZOLBattle {

void BattleState::onUnitCreated(BattleUnit& u) {
    // Judged by the side on which the unit began, as is "atk" below, so a later change of side
    // doesn't matter.
    if (_stats._enabled && !BattleUnit::isOrigNeutral(u._flags)) {
        const ObjectRef& records = _stats.getCachedStat(BattleStats::StatType::UnitStats);
        // onUnitDied and _setBattleCompleteStats find the record again by this same key, so the
        // three must agree on it.
        const ObjectRef record = BattleStats::autoCreateStatNode(*records, std::to_string(u._idkey));
        record->put("atk", BattleUnit::isOrigAttacker(u._flags));
        record->put("initw", _initializingWave);
        record->put("t", u._unitClass->id.encodeObj());
        record->put("x", Value::box(u._pos.x));
        record->put("y", Value::box(u._pos.y));
        // The starting health; the damage received is worked out from it at the end.
        record->put("hpi", Value::box(u._health));
        record->put("tc", Value::box(Fix64(u._createFrame) * BattleTiming::kFrameTime));
        record->put("lt", Value::box(Fix64::Zero));
        record->put("d", false);
        record->put("dr", Value::box(Fix64::Zero));
        record->put("dg", Value::box(Fix64::Zero));
    }

    // Counts by the present side, unlike the record above. Neutral units have to leave here, or
    // the next line would book them for the opponent.
    if (BattleUnit::isNeutral(u._flags)) return;
    MissionState::Stats& side = BattleUnit::isAttacker(u._flags) ? _missionState._atkStats : _missionState._opStats;
    // A hall is counted once, as a command vehicle, even if it is scored too. calcEscortResult
    // uses this count to tell whether the opponent had a hall.
    if (u._unitClass->catFlags & UnitClass::kCatFlag_Hall)
        side._commandVehicleCount++;
    else if (u.isScored())
        side._supportVehicleCount++;
}

// Way points go to the unit's own side, and those of a neutral unit to neither. An escort itself
// is booked for the attacker whatever side it is on.
void BattleState::trackEscortUnit(BattleUnit& u, std::int32_t wayPoints, bool addToEscortUnits) {
    if (BattleUnit::isAttacker(u._flags))
        _missionState._atkStats._waypointCount += wayPoints;
    else if (BattleUnit::isOpponent(u._flags))
        _missionState._opStats._waypointCount += wayPoints;
    if (!addToEscortUnits) return;
    _missionState._atkStats._escortCount++;
    // The list is walked by calcEscortResult, the map answers countDeath's look-up by name. Both
    // must get the same names, and _nextWave clears them together.
    _escortUnits.push_back(u._name.str());
    _escortUnitsMap.insert(u._name.str());
}

void BattleState::onUnitDied(BattleUnit& u, std::uint32_t attackerFlags) {
    if (_sharedClientEventMonitor) _sharedClientEventMonitor->onEvent(*this, MonitorEvents::Type::kUnitDied, &u);

    // Null when the killer belongs to neither side; then no card is cleared and a neutral unit's
    // death pays nothing.
    CardDeck* killerDeck = BattleUnit::isAttacker(attackerFlags)   ? _atkDeck.get()
                           : BattleUnit::isOpponent(attackerFlags) ? _opDeck.get()
                                                                   : nullptr;
    // The killer's deck, not the unit's own: peers compute it so.
    if (u._cardInstanceID >= 0 && killerDeck) killerDeck->clearParentCardUnit(*this, u._cardInstanceID);
    // payForDeath reads the mode without a check, so this has to come before it. Without a mode,
    // the counts, quest kills and stats below are skipped too.
    if (!_curBattleMode) return;

    const UnitClass& uc = *u._unitClass;
    if (uc.deathCountContrib) {
        // The same count twice, as an integer and in fixed point; they must rise together.
        _deathCount++;
        _fpDeathCount += Fix64::One;
        _events.addUnitEvent(BattleEvents::kUnitEvent_DeathCountChanged);
    }
    payForDeath(u, attackerFlags, killerDeck);
    // countDeath knows two sides only and would book a neutral unit for the opponent.
    if (!BattleUnit::isNeutral(u._flags)) countDeath(u);
    // Neutral units count as quest kills too, and it doesn't matter who killed them.
    if (!BattleUnit::isAttacker(u._flags)) {
        const std::string baseType = uc.id.baseType.str();
        _questKills.put(baseType, _questKills[baseType] + 1);
    }

    if (uc.catFlags & UnitClass::kCatFlag_Wall) _events.addUnitEvent(BattleEvents::kUnitEvent_WallDestroyed);
    if (!u._name.isNull()) TrigSrcUnitKilled::sendEvent(*this, u._name);

    if (!_stats._enabled) return;
    const ObjectRef& records = _stats.getCachedStat(BattleStats::StatType::UnitStats);
    if (ASObject* record = records->get(std::to_string(u._idkey)).object()) {
        const std::int64_t frames = std::max<std::int64_t>(1, _curFrame - u._createFrame);
        // A dead unit has received its whole starting health, whatever healing came in between.
        record->put("dr", record->get("hpi"));
        record->put("lt", Value::box(Fix64(frames) * BattleTiming::kFrameTime));
        record->put("d", true);
    }
}

void BattleState::countDeath(const BattleUnit& u) {
    const UnitClass& uc = *u._unitClass;
    MissionState::Stats& side = BattleUnit::isAttacker(u._flags) ? _missionState._atkStats : _missionState._opStats;
    // This number alone decides a FirstKill mission.
    if (uc.abilityType == UnitClass::kAbilityType_None) side._unitsDead++;
    if (uc.catFlags & UnitClass::kCatFlag_Hall)
        side._commandVehiclesDead++;
    else if (u.isScored())
        side._supportVehiclesDead++;
    if (_curScenario && !u._name.isNull() && _escortUnitsMap.contains(u._name.str())) {
        // A rescued escort leaves the field as a death as well; just the cause tells it from a
        // lost one.
        const bool rescued = u._deathCause == BattleUnit::DeathCause::EscortRescued;
        (rescued ? side._escortsRescued : side._escortsDead)++;
    }
}

// Energy for whoever the mode rewards, and a token on the spot. The last reward decides the token's side.
void BattleState::payForDeath(const BattleUnit& u, std::uint32_t attackerFlags, CardDeck* killerDeck) {
    const UnitClass& uc = *u._unitClass;
    auto icon = UIElem::Type::None;
    // May run twice for one death, and each run overwrites the icon, so there is one token even
    // for two rewards.
    const auto pay = [&](bool toAttacker, Fix64 energy, bool cap) {
        if (CardDeck* deck = toAttacker ? _atkDeck.get() : _opDeck.get()) deck->addBonus(energy, cap, _curFrame);
        icon = toAttacker ? UIElem::Type::ResourceUnitGainAtk : UIElem::Type::ResourceUnitGainOp;
    };
    // Neutral units pay the killer's side, and nobody if there is no killer's deck.
    if (BattleUnit::isNeutral(u._flags)) {
        if (killerDeck && _curBattleMode->resBonusNeutral && uc.resBonusNeutral > Fix64::Zero)
            pay(BattleUnit::isAttacker(attackerFlags), uc.resBonusNeutral, uc.capResBonusNeutral);
    } else {
        const bool attackers = BattleUnit::isAttacker(u._flags);
        // Depends on the side of the dead, not on the killer. When an attacker's unit dies,
        // resBonusAtk goes to the opponent's deck and resBonusOp to the attacker's own.
        if (_curBattleMode->resBonusAtk && uc.resBonusAtk > Fix64::Zero)
            pay(!attackers, uc.resBonusAtk, uc.capResBonusAtk);
        if (_curBattleMode->resBonusOp && uc.resBonusOp > Fix64::Zero) pay(attackers, uc.resBonusOp, uc.capResBonusOp);
    }
    if (icon == UIElem::Type::None) return;
    _uiState->_addUIElem(icon, 0, "ResIcon", {}, {}, {}, {}, 0, u._pos, Fix64::One, _curFrame,
                         _curFrame + BattleTiming::timeToFrames(Fix64::One));
}

} // namespace ZOLBattle
