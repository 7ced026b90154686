// Which variant of a unit this battle gets: adjusted to the player's rank, and at the level that the side has earned.
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "defs/RBandDef.h"
#include "defs/UnitDefs.h"

#include <algorithm>

namespace ZOLBattle {

std::shared_ptr<const UnitClass> BattleState::getRBandModUnitDef_DontCallOutsideSim(const UnitClassIdentifier& id,
                                                                                    std::uint32_t unitFlags,
                                                                                    bool isEscort) {
    return _dataSet->unitDefs->getUnitDef(_buildRBandUnitClassID_DontCallOutsideSim(id, unitFlags, isEscort), *_dataSet,
                                          &_rbandUnitClassCache, &_rbandCardDefCache);
}

UnitClassIdentifier BattleState::_buildRBandUnitClassID_DontCallOutsideSim(const UnitClassIdentifier& id,
                                                                           std::uint32_t unitFlags, bool isEscort) {
    if (_syncPVP || _asyncPVP) return id;
    const bool friendly = unitFlags & BattleUnit::Flag_Attacker;
    const bool enemy = unitFlags & (BattleUnit::Flag_Opponent | BattleUnit::Flag_Neutral);
    const bool opponent = unitFlags & BattleUnit::Flag_Opponent;
    auto mod = _getActiveRBandMod(_rbandMods.get(), id.baseType, enemy, friendly, isEscort);
    if (!mod && !opponent) return id;

    UnitClassIdentifier variant = id;
    if (opponent) {
        const UnitDefs& unitDefs = *_dataSet->unitDefs;
        variant.level = getOpponentLevel(id.baseType, _random, _battleOpLevels, unitDefs);
        variant.evolution = unitDefs.getOpponentEvolution(id.baseType, variant.level);
        variant.rarity = unitDefs.getOpponentRarity(id.baseType, _opRarity);
    }
    variant.rbandMod = std::move(mod);
    variant.rbandRawVal = _rbandVal.RawValue();
    return variant;
}

std::shared_ptr<const RBandDef> BattleState::_getActiveRBandMod(const RBandMods* rbandModsList,
                                                                std::string_view baseType, bool enemy, bool friendly,
                                                                bool escort) const {
    if (!rbandModsList) return nullptr;
    const auto base = _dataSet->unitDefs->getUnitDef(UnitClassIdentifier(baseType), *_dataSet);
    if (!base) return nullptr;
    const auto mod = rbandModsList->find((enemy ? RBandDef::kMatchFlags_Enemy : 0) |
                                         (friendly ? RBandDef::kMatchFlags_Friendly : 0) |
                                         (escort ? RBandDef::kMatchFlags_Escort : 0) | base->rbandBaseMatchFlags);
    return mod == rbandModsList->end() ? nullptr : mod->second;
}

std::int32_t BattleState::getOpponentLevel(std::string_view baseType, BattleRandom& random,
                                           std::vector<BattleOPLevels>& battleOpLevels, const UnitDefs& unitDefs) {
    const auto band = std::ranges::find_if(
        battleOpLevels, [&](const BattleOPLevels& b) { return !b.types || b.types->contains(std::string(baseType)); });
    if (band == battleOpLevels.end()) return 0;
    const std::int32_t span = band->max - band->min;
    const std::int32_t offset = span >= 1 ? random.nextInt(span) : span;
    const auto* levels = unitDefs.getUnitLevels(baseType);
    if (!levels) return 0;
    const std::int32_t level = std::min(std::max(0, band->min + offset), static_cast<std::int32_t>(levels->size()) - 1);
    if (band->count >= 1 && --band->count == 0) battleOpLevels.erase(band);
    return level;
}

std::shared_ptr<const UnitClass> BattleState::_getTowerXPModUnitDef(const std::shared_ptr<const UnitClass>& uc,
                                                                    std::uint32_t unitFlags) const {
    const bool attacker = unitFlags & BattleUnit::Flag_Attacker;
    if (!uc->mainStructure || unitFlags & BattleUnit::Flag_Neutral || !(attacker || _syncPVP || _asyncPVP)) return uc;
    const UnitDefs& unitDefs = *_dataSet->unitDefs;
    const UnitClassIdentifier& id = uc->id;
    const std::int32_t level = unitDefs.getVehicleLevelFromXP(id.baseType, attacker ? _atkVehicleXP : _opVehicleXP);
    return unitDefs.getUnitDef(UnitClassIdentifier(id.baseType, id.evolution, level, id.rarity), *_dataSet);
}

} // namespace ZOLBattle
