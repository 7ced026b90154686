// Makes, finds, moves and retires the units of a battle. The orders of its lists decide ties: units stand in the order
// in which they were spawned.
#pragma once

#include "battle/sim/BattleUnit.h"
#include "battle/sim/DeathAction.h"
#include "battle/sim/ReplayFrame.h"
#include "core/ASMap.h"

#include <array>
#include <memory>
#include <unordered_map>
#include <vector>

namespace ZOLBattle {

struct ReplayFrameEvent;
class UnitHash;

class BattleUnitFactory {
public:
    // Rotations, kept as plain numbers.
    struct DmgDirRotType {
        enum : std::int32_t { PosZ, NegX, NegZ, PosX };
    };
    struct kDeployRotType {
        enum : std::int32_t { Z, NX, NZ, X };
    };
    struct kVisRotType { // in steps of 45 degrees, from +z towards -x
        enum : std::int32_t { Z, NXZ, NX, NXNZ, NZ, XNZ, X, XZ };
    };
    static const std::array<FPVec3, 4> kDmgDir;    // by DmgDirRotType
    static const std::array<FPVec3, 8> kVisRotDir; // by kVisRotType

    using Units = std::vector<std::unique_ptr<BattleUnit>>;
    using UnitList = std::vector<BattleUnit*>;

    BattleUnitFactory();
    ~BattleUnitFactory();

    void init(BattleState& bstate); // for a wave: no units, ids from 1 again

    // On a cell of the grid. A `visRot` below 0 keeps the direction of the unit's side. May draw up to five random
    // numbers. While units are being updated, a new one takes part in the same frame.
    BattleUnit& spawnUnit(BattleState& bstate, const std::shared_ptr<const UnitClass>& unitDef, std::int32_t squadID,
                          std::int32_t cardInstanceID, std::int32_t deployRot, std::int32_t visRot,
                          std::uint32_t unitFlags, std::int32_t sX, std::int32_t sZ, bool randSpawnPos,
                          std::string_view name, bool skipDeploy, Fix64 addDeployDelay, bool randVisRot,
                          const ObjectRef& initParams);
    // Even footprints sit on corners of cells, odd ones on centres.
    static FPVec3 getPlacePos(const UnitClass& c, std::int32_t x, std::int32_t z, std::int32_t visRot);

    void doFrame(BattleState& bstate);
    void postFrame(BattleState& bstate); // the end of the frame: who dies, dies here
    void destroyAllUnits(BattleState& bstate);

    // Null for ids and names of nobody, and of the dying.
    BattleUnit* getUnit(std::int32_t idx) const {
        const auto place = static_cast<std::size_t>(idx);
        return place < _unitMap.size() ? _unitMap[place] : nullptr;
    }
    BattleUnit* getUnitByName(std::string_view n) const;
    const Units& getUnits() const { return _units; }
    const Units& getDyingUnits() const { return _dyingUnits; }
    const UnitList& getStructures() const { return _structures; }
    const UnitList& getFlares() const { return _flares; } // an entry may be null in a copy of a battle
    const UnitList& getGiveCritUnits() const { return _giveCritUnits; }
    const UnitList& getDamageGateUnits() const { return _damageGates; } // an entry may be null in a copy of a battle
    UnitList getWaveTransferUnits() const;                              // who stays for the next wave

    bool addUnitName(std::string_view name, BattleUnit& u); // false when it is taken, or null
    void removeUnitName(std::string_view name, const BattleUnit& u);
    void _linkFlareUnit(BattleUnit& u) { _flares.push_back(&u); }
    void _unlinkFlareUnit(const BattleUnit& u) { unlink(_flares, u); }
    void _linkDamageGate(BattleUnit& u) { _damageGates.push_back(&u); }
    void _unlinkDamageGate(const BattleUnit& u) { unlink(_damageGates, u); }
    void removeStructure(const BattleUnit& u) { unlink(_structures, u); }
    void addDeathAction(BattleState& bstate, BattleUnit& parentUnit);

    std::unique_ptr<BattleUnitFactory> clone() const;
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleUnitFactory* v, bool write);
    // The replay's number for a type, -1 for a new one unless it is to be added.
    std::int32_t getDebgReplayUnitTypeIdx(const UnitClass* c, bool addMissing, bool& added);
    void onDbgReplayRecordFrame(BattleState& bstate, ReplayFrameEvent& e);

    std::int32_t _nextID = 1;
    Units _units;                                                       // living ones
    Units _dyingUnits;                                                  // they play their deaths
    std::int32_t _mainStructureCountOp = 0, _mainStructureCountAtk = 0; // by the side on which they started
    std::unique_ptr<UnitHash> _unitHash;                                // null before the first wave
    std::vector<DeathAction> _deathActions;
    std::unordered_map<UnitClassIdentifier, std::int32_t> _dbgReplayUnitTypeIdxMap;
    std::vector<ReplayNodeSet_Units::UnitAdd> _dbgReplayUnitsAdded; // since the last sample
    std::vector<ReplayNodeSet_Units::UnitRemove> _dbgReplayUnitsRemoved;

private:
    static void unlink(UnitList& list, const BattleUnit& u);
    static FPVec3 spawnPos(BattleState& bstate, const UnitClass& unitDef, std::int32_t sX, std::int32_t sZ,
                           std::int32_t visRot, bool randSpawnPos);
    static void turnNewUnit(BattleState& bstate, BattleUnit& u, std::int32_t visRot, bool randVisRot);
    void enlist(std::unique_ptr<BattleUnit> unit);
    void countMainStructure(const BattleUnit& u, std::int32_t change);
    void recordAdded(const BattleState& bstate, const BattleUnit& u);
    void recordRemoved(const BattleState& bstate, const BattleUnit& u);
    void _markUnitDying(BattleState& bstate, std::size_t unitListIdx, bool dead);
    void _destroyDyingUnit(BattleState& bstate, std::size_t unitListIdx);

    UnitList _unitMap; // by id
    ASMap<std::string, BattleUnit*> _unitNameMap;
    UnitList _structures, _flares, _deathCountModUnits, _giveCritUnits, _damageGates;
};

} // namespace ZOLBattle
