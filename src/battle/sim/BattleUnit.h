// One thing on the battlefield: a soldier or vehicle of a squad, a structure, wall or gate, a trap, a spell, a flare.
// The unit holds what all of them have: class, side, health, position and the effects that others put on it. What it
// does is up to three modules of its own: movement, attack and AI.
//
// Units keep their address while they are in the battle. Whoever remembers one for longer than a call keeps its id and
// asks the factory, which gives null for units that are dying or gone.
#pragma once

#include "battle/ai/AICommand.h"
#include "battle/sim/BattleUnitQuery.h"
#include "battle/sim/BattleUnitVis.h"
#include "battle/sim/BlockRange.h"
#include "battle/sim/StatMults.h"
#include "core/FPVec3.h"
#include "core/Namespaces.h"
#include "core/Value.h"
#include "defs/UnitClass.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ZOLBattle {

class AIModule;
class AttackModule;
class BattleState;
class BattleUnitFactory;
class KnockBack;
class ReplayNodeFrame_BattleUnit;
class SeekModule;

class BattleUnit {
public:
    // Its side.
    static constexpr std::uint32_t Flag_Attacker = 1;
    static constexpr std::uint32_t Flag_Opponent = 2;
    static constexpr std::uint32_t Flag_Neutral = 4;
    static constexpr std::uint32_t Flag_AttackSideMask = 7;
    static constexpr std::uint32_t Flag_NonTargetable = 8;
    static constexpr std::uint32_t Flag_Dead = 16;
    static constexpr std::uint32_t Flag_Flyer = 32;
    // The side on which it was created.
    static constexpr std::uint32_t Flag_OrigAttacker = 64;
    static constexpr std::uint32_t Flag_OrigOpponent = 128;
    static constexpr std::uint32_t Flag_OrigNeutral = 256;
    static constexpr std::uint32_t Flag_OrigAttackSideMask = 448;
    static constexpr std::uint32_t Flag_OrigAttackSideShift = 6;
    static constexpr std::uint32_t Flag_DeathReactivateCharge = 512; // never set
    static constexpr std::uint32_t Flag_NextCrit = 1024;             // the next hit is critical
    static constexpr std::uint32_t Flag_Hidden = 2048;               // a trap that waits
    static constexpr std::uint32_t Flag_Dying = 4096;                // it plays its death
    static constexpr std::uint32_t Flag_Defeated = 8192;             // its side has lost
    static constexpr std::uint32_t Flag_PendingDeath = 16384;        // dies at the end of the frame
    static constexpr std::uint32_t Flag_PendingDeploy = 32768;       // not there yet: no damage, not on the grid
    static constexpr std::uint32_t Flag_OnRamp = 65536;

    // Keys of the spawn parameters.
    static constexpr std::string_view kInitParam_NonTargetable = "ntgt";
    static constexpr std::string_view kInitParam_GateStartState = "sst";
    static constexpr std::string_view kInitParam_GateDmgDir = "ddir";
    static constexpr std::string_view kInitParam_RallyCapacity = "rc";

    static constexpr std::int32_t kDamageMultFlag_DeathCount = 1;
    static constexpr std::int32_t kMaxZones = 4;
    static constexpr std::int32_t kMaxActiveStatMult = 4;
    static constexpr std::int32_t kMaxCritChanceBonuses = 2;

    enum class DeathCause : std::int32_t {
        None = 0,
        Default = 1,
        EscortRescued = 2,
        OutOfAmmo = 3,
        Defeat = 4,
        Self = 5,
        NumOf = 6,
    };
    using Query = BattleUnitQuery;

    // Damage at intervals, for a while.
    class AutoAttack {
    public:
        void init(BattleState& bstate, const BattleUnit& me, std::int32_t attackerUnitID, std::uint32_t attackerFlags,
                  Fix64 dmg, Fix64 duration, Fix64 attackDelay, const EffectRef& fx);
        bool update(BattleState& bstate, BattleUnit& me); // whether it has run out
        void deinit(BattleState& bstate);
        static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const AutoAttack* u, bool write);

        std::int32_t _attackerUnitID = 0;
        std::uint32_t _attackerFlags = 0;
        Fix64 _dmg;         // of each hit
        Fix64 _duration;    // seconds left
        Fix64 _attackDelay; // seconds between hits
        Fix64 _curDelay;    // seconds to the next one
        std::int32_t _fxID = 0;
    };

    BattleUnit();
    ~BattleUnit();
    BattleUnit(const BattleUnit&) = delete;
    BattleUnit& operator=(const BattleUnit&) = delete;

    // ---- sides and flags
    static constexpr bool isAttacker(std::uint32_t flags) { return flags & Flag_Attacker; }
    static constexpr bool isOpponent(std::uint32_t flags) { return flags & Flag_Opponent; }
    static constexpr bool isNeutral(std::uint32_t flags) { return flags & Flag_Neutral; }
    static constexpr bool isOrigAttacker(std::uint32_t flags) { return flags & Flag_OrigAttacker; }
    static constexpr bool isOrigOpponent(std::uint32_t flags) { return flags & Flag_OrigOpponent; }
    static constexpr bool isOrigNeutral(std::uint32_t flags) { return flags & Flag_OrigNeutral; }
    // The other two sides: neutral units are everybody's enemies.
    static constexpr std::uint32_t getEnemyFlags(std::uint32_t myAttackerFlags) {
        return ~myAttackerFlags & Flag_AttackSideMask;
    }
    static DeathCause getDeathCauseID(std::string_view c); // Default for unknown texts
    bool checkFlags(std::uint32_t chkFlags) const { return (_flags & chkFlags) == chkFlags; } // all of them
    bool checkAnyFlag(std::uint32_t chkFlags) const { return _flags & chkFlags; }
    std::uint32_t getAttackerFlags() const { return _flags & Flag_AttackSideMask; }
    // A building that score, stars and victory count. What cards build falls apart by itself, and can't be won.
    bool isScored() const;
    void setNonTargetable(BattleState& bstate, bool set);
    void setPendingDeploy(BattleState& bstate, bool set); // off the grid, and nothing hurts it
    bool enemiesDropped(const BattleState& bstate) const; // in the frame before

    // ---- life, as the factory runs it
    void init(BattleState& bstate, std::int32_t idkey, std::int32_t squadID, std::int32_t cardInstanceID,
              std::int32_t deployRot, std::int32_t initVisRot, std::uint32_t unitFlags,
              std::shared_ptr<const UnitClass> uc, const FPVec3& pos, const ObjectRef& initParams);
    // `dying`: the unit still plays its death and keeps its modules.
    void deinit(BattleState& bstate, BattleUnitFactory& unitFactory, bool dying);
    void onAIUpdate(BattleState& bstate);
    void onMovementUpdate(BattleState& bstate);
    void updateDying(BattleState& bstate);
    void setName(std::string_view n, BattleUnitFactory& unitFactory); // nothing when another unit has the name
    void setGroupParentID(std::int32_t gpID) { _groupParentID = gpID; }

    // ---- place
    // Ground units stand on the terrain, whatever height `p` has.
    void setPos(BattleState& bstate, const FPVec3& p);
    const FPVec3& getPos() const { return _pos; }
    const FPVec3& getFacing() const { return _facing; }
    const FPVec3& getDeltaPos() const { return _deltaPos; }
    void setFacing(const FPVec3& facing) { _facing = facing; }
    void faceTarget(const BattleUnit& target);
    std::int32_t calcPathZone(const BattleState& bstate) const;

    // ---- the AI's
    bool setCommand(BattleState& bstate, AICommand::Types cmd, const Value& cmdData = {}); // whether it took it
    Value queryUnit(Query queryType, const Value& queryData = {});
    void resetCharge(BattleState& bstate);
    Fix64 getAmmoRecharge(std::int32_t& ammo) const; // −1 while there are shots left; `ammo` −1: none to show
    Fix64 dbgCalcCurAtkDelay(Fix64& maxDelay) const;
    std::int32_t debugGetPatrolSetID() const;
    std::int32_t debugGetDmgDir() const;

    // ---- damage: the attacker's share, then what the classes of both make of it, then the hit
    // May draw one random number when `checkCrit`.
    Fix64 calcCurDamage(BattleState& bstate, Fix64 dmg, bool checkCrit, bool& isCrit);
    Fix64 calcCurDamage(BattleState& bstate, Fix64 dmg); // never critical
    // `uc` is the attacker's class and may be null. `dmgHealthRatio` adds a share of the target's full health.
    static Fix64 calcModifiedDamage(const UnitClass* uc, const UnitClass& targetClass, Fix64 dmgHealthRatio, Fix64 dmg);
    // `attacker` and `knockBack` may be null; the attacker's id is below 1 when there is none. Damage below 0 heals.
    void doDamage(BattleState& bstate, BattleUnit* attacker, std::int32_t attackerID, std::uint32_t attackerFlags,
                  Fix64 atkDmg, bool atkrArmorPen, const KnockBack* knockBack, bool checkElevBonus);
    void updateHPDecay(BattleState& bstate);
    bool hasDmgMult() const { return _dmgMultFlags != 0; }
    Fix64 getDmgMult() const { return _curDmgMult; }
    Fix64 getMaxHealth() const { return _curMaxHealth; }
    void _setupSetHealth(Fix64 health) { _health = health; }

    // ---- shield and scrap
    void addShield(Fix64 v, BattleState& bstate);
    void addTempShield(Fix64 v, BattleState& bstate); // also without a shield of its class
    void addScrap(BattleState& bstate);               // it picked some up

    // ---- death: asked for during the frame, applied at its end
    void _setDead(BattleState& bstate, std::uint32_t attackerFlags, DeathCause deathCause); // the first one counts
    void _applyPendingDeath(BattleState& bstate);
    void _setDying(BattleState& bstate, bool dying);
    void onChildDied(BattleUnit& childUnit);
    void onDeathCountChanged(std::int32_t newCount, Fix64 fpNewCount);

    // ---- lasting effects
    // `statTime` is the length in seconds from which the caller worked out `endFrame`.
    void addAttackSpdMult(BattleState& bstate, std::int32_t attackerID, Fix64 mult, Fix64 statTime,
                          std::int64_t endFrame, std::uint32_t multFlags);
    void addMoveSpdMult(BattleState& bstate, std::int32_t attackerID, Fix64 mult, Fix64 statTime, std::int64_t endFrame,
                        std::uint32_t multFlags);
    void addCritChanceBonus(BattleState& bstate, std::int32_t attackerID, Fix64 bonus, std::int64_t endFrame);
    Fix64 calcModAttackSpdFrameMult() const;
    Fix64 calcModMoveSpd(Fix64 moveSpd) const;
    void setNextCrit(Fix64 mult);
    // Whether the unit can have one.
    bool addAutoAttack(BattleState& bstate, std::int32_t attackerUnitID, std::uint32_t attackerFlags, Fix64 dmg,
                       Fix64 duration, Fix64 attackDelay, const EffectRef& fx);

    // ---- copies and records
    std::unique_ptr<BattleUnit> clone() const; // in no list, hash or grid
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleUnit* u, bool write);
    ObjectRef serialize() const;
    std::string ToString() const;
    std::shared_ptr<ReplayNodeFrame_BattleUnit> onDbgReplayRecordFrame(BattleState& bstate);

    // What the searches and the avoidance read of every unit comes first.
    FPVec3 _pos; // x and z in cells, y the height
    std::uint32_t _flags = 0;
    std::int32_t _idkey = 0;
    std::shared_ptr<const UnitClass> _unitClass;
    std::unique_ptr<SeekModule> _seeker; // these three may be null
    std::unique_ptr<AttackModule> _attackModule;
    std::unique_ptr<AIModule> _ai;
    FPVec3 _facing = FPVec3::PosZ;
    std::vector<std::uint8_t> _pathZones; // empty for classes that have none
    std::int32_t _numZones = 0;           // of these hold
    std::uint8_t _curTerHeight = 0;       // level
    BlockRange _hashNodes;                // the blocks of the unit hash that hold the unit
    Fix64 _tmpVal, _tmpVal2;              // scratch of target searches

    Fix64 _health;
    Fix64 _curMaxHealth;
    Fix64 _curHealthMult{1}; // from the battle's deaths
    Fix64 _shield;
    Fix64 _maxShield;
    std::int64_t _killedFrame = 0; // when it began to die
    std::int64_t _damagedFrame = 0;
    Fix64 _lastScrapDropHealth; // the next scrap is due so much below this
    std::int32_t _scrap = 0;
    std::int32_t _dmgMultFlags = 0;
    Fix64 _curDmgMult{1};
    Fix64 _deathCountDmgMult{1};
    std::uint32_t _killerFlags = 0; // side
    DeathCause _deathCause = DeathCause::Default;

    FPVec3 _deltaPos;          // of the last frame
    Fix64 _baseHeight;         // of the ground; a flyer's own height
    bool _addedToGrid = false; // or to the deploy zones
    bool _curStun = false;

    // The combined values change only in the unit's own update.
    StatMults<kMaxActiveStatMult> _moveSpdMults; // only units that move take any
    Fix64 _curMoveSpdMult;
    StatMults<kMaxActiveStatMult> _attackSpdMults;
    Fix64 _curAttackSpdMult;
    StatMults<kMaxCritChanceBonuses> _critChanceBonuses;
    Fix64 _curCritChanceBonus;
    Fix64 _nextCritMult{1};
    std::vector<AutoAttack> _autoAttacks;

    Text _name;                      // in scripts; null for most
    std::int32_t _groupParentID = 0; // the unit that spawned it; 0: none
    std::int32_t _squadID = -1;
    std::int32_t _cardInstanceID = -1; // the card that placed it
    std::int64_t _createFrame = 0;
    std::int32_t _deployRot = 0;                  // BattleUnitFactory::kDeployRotType
    std::int32_t _initVisRot = 0;                 // BattleUnitFactory::kVisRotType
    Fix64 _rotFootprintHalfW, _rotFootprintHalfH; // along x and z
    ObjectRef _initParams;                        // may be null; shared with the units of the squad

    std::int32_t _shieldEffectID = 0, _stunFX = 0; // 0: none
    std::optional<BattleUnitVis> _visData;         // none once the unit is gone
    std::weak_ptr<const ReplayNodeFrame_BattleUnit> _dbgReplayPrevUnitFrame;

private:
    void addModules(BattleState& bstate);
    void addToField(BattleState& bstate, std::int32_t gx, std::int32_t gz);
    void removeFromGrid(BattleState& bstate);

    Fix64 _calcShieldChargeAtkMod(Fix64 dmg) const;
    void _recalcCurDmgMult();
    void hitShield(BattleState& bstate, Fix64 dmg);
    void hitHealth(BattleState& bstate, std::uint32_t attackerFlags, Fix64 dmg);
    void _generateScrap(BattleState& bstate, std::int32_t count);
    void _createShieldEffect(BattleState& bstate);
    void _removeShieldEffect(BattleState& bstate);
    void _updateShieldEffect(BattleState& bstate);

    bool shapeDebuff(const BattleState& bstate, Fix64& mult, Fix64 statTime, std::int64_t& endFrame) const;
    void _updateStatMults(BattleState& bstate);
    void _createStunEffect(BattleState& bstate);
    void _removeStunEffect(BattleState& bstate);
    void _updateAutoAttacks(BattleState& bstate);
    void _deinitAutoAttacks(BattleState& bstate);
};

} // namespace ZOLBattle
