// The attacks of a unit and what comes with them: read once from the unit's merged properties, then only read.
#pragma once

#include "defs/StatBuf.h"

#include <optional>
#include <string_view>
#include <vector>

namespace ZOLCore {

// The geometry of a cone-shaped area around the axis +z, worked out once.
class ConeParam {
public:
    ConeParam() = default;
    ConeParam(Fix64 coneLen, Fix64 coneHalfArcRad, Fix64 coneLenExt);
    void recalcParams();

    Fix64 _coneLen; // extension included
    Fix64 _coneHalfArcRad;
    Fix64 _coneCosAngle, _coneSinAngle;
    FPVec3 _coneArcSeg1Dir;    // of the first edge, towards −x
    FPVec3 _coneArcSeg1Offset; // its far end
};

class KnockBackDef {
public:
    // None without a distance. `keyChargeKB` may be null.
    static std::optional<KnockBackDef> ParseNew(const ASObject& o, const char* keyChargeKB, std::string_view keyForce,
                                                std::string_view keyDist);

    bool chargeKnockBack = false;
    Fix64 knockBackForce;
    Fix64 knockBackDist;
};

class AttackDef {
public:
    static constexpr std::int32_t kAtkIdx_Main = 0;

    // `salvo`: the shots that the damage is split into, 0 for none. `coneLenExt` lengthens a cone.
    void init(std::string_view postFix, const ASObject& o, std::int32_t salvo, Fix64 coneLenExt);
    Fix64 calcAOERange() const;

    Fix64 fpAttack;            // damage of one hit
    Fix64 attackHealthPercent; // damage as a share of the target's health
    Fix64 fpFriendlyDmg;
    Fix64 delay;
    std::int32_t aoeType = 0; // UnitClass::kAOEType_…
    Fix64 aoeRadius, aoeLen;
    std::optional<ConeParam> aoeCone;
    Text aoeSpawn; // the unit type that the area spawns
    std::int32_t aoeSpawnCnt = 0;
    EffectRef effectFire, effectFireCharged, effectTarget;
    std::vector<EffectRef> effectTracerArr;
    std::optional<KnockBackDef> knockBack;
};

// One link of an attack that picks further targets around its hit.
class ContextAttackDef {
public:
    static std::optional<ContextAttackDef> NewFromObject(Fix64 mainAttackDamage, Fix64 mainAttackHealthRatio,
                                                         const ASObject& o, std::int32_t chainIdx);

    std::int32_t sortType = 0; // UnitClass::kContextSort_…
    std::int32_t numTargets = 0;
    Fix64 radius, damage, dmgHealthRatio;
};

// What a unit does when it dies.
class DeathActionDef {
public:
    static constexpr std::int32_t kFlag_TypeDamage = 1;
    static constexpr std::int32_t kFlag_TypeSpawn = 2;

    static std::optional<DeathActionDef> parseDeathActionDef(const ASObject& o);

    std::int32_t _flags = 0;
    std::int64_t _delayFrames = 0;
    EffectRef _fx;
    Fix64 _attackDmg;
    bool _armorPen = false;
    std::int32_t _aoeType = 0;
    Fix64 _aoeRadius;
    std::optional<KnockBackDef> _knockBack;
    Text _spawnTypeID;
};

// An attack that stays on its targets and hurts them at intervals.
class AttachAttackDef {
public:
    static std::optional<AttachAttackDef> createNew(const ASObject& o);

    Fix64 radius;
    Fix64 applySpd; // seconds between two applications
    bool friendly = false;
    Fix64 damage; // of one application
    EffectRef fx;
    StatBuf statBuf;
};

// Damage multipliers by the target's or the attacker's category.
class UnitDamageMod {
public:
    // "dmod" + k: dealt to category k; "rdmod" + k: taken from it. None when no multiplier differs from 1.
    static std::optional<UnitDamageMod> createFromObjPrefix(std::string_view prefix, const ASObject& o);
    void _parsePrefix(std::string_view prefix, const ASObject& o, std::int32_t count);

    std::uint32_t validCatTypeMask = 0;
    std::vector<std::uint32_t> damageModCatTypes; // ascending
    std::vector<Fix64> fpDamageModMult;           // one for each
};

} // namespace ZOLCore
