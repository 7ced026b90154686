#include "defs/AttackDef.h"

#include "defs/BattleTiming.h"
#include "defs/Reader.h"
#include "defs/UnitClass.h"

#include <algorithm>

namespace ZOLCore {

ConeParam::ConeParam(Fix64 coneLen, Fix64 coneHalfArcRad, Fix64 coneLenExt)
    : _coneLen(coneLen + coneLenExt), _coneHalfArcRad(coneHalfArcRad) {
    recalcParams();
}

void ConeParam::recalcParams() {
    _coneCosAngle = Fix64::Cos(_coneHalfArcRad);
    _coneSinAngle = Fix64::Sin(_coneHalfArcRad);
    const Fix64 edge = Fix64::PiOver2 + _coneHalfArcRad;
    _coneArcSeg1Dir = FPVec3(Fix64::Cos(edge), Fix64::Zero, Fix64::Sin(edge));
    _coneArcSeg1Offset = _coneArcSeg1Dir;
    _coneArcSeg1Offset.Mul(_coneLen);
}

std::optional<KnockBackDef> KnockBackDef::ParseNew(const ASObject& o, const char* keyChargeKB,
                                                   std::string_view keyForce, std::string_view keyDist) {
    const Reader read(o);
    KnockBackDef def;
    def.knockBackForce = read.fixed(keyForce);
    def.knockBackDist = read.fixed(keyDist);
    if (!(def.knockBackDist > Fix64::Zero)) return std::nullopt;
    def.chargeKnockBack = keyChargeKB && read.flag(keyChargeKB);
    return def;
}

void AttackDef::init(std::string_view postFix, const ASObject& o, std::int32_t salvo, Fix64 coneLenExt) {
    const Reader read(o, postFix);
    const auto keyOf = [postFix](const char* key) { return std::string(key).append(postFix); };

    fpAttack = read.fixed("attack");
    attackHealthPercent = read.fixed("attackHealthPercent");
    fpFriendlyDmg = read.fixed("friendlyDmg");
    if (salvo > 0) {
        for (Fix64* damage : {&fpAttack, &attackHealthPercent, &fpFriendlyDmg}) *damage = *damage / Fix64(salvo);
    }
    delay = read.fixed("attackDelay");
    aoeType = UnitClass::getAOEType(read.text("aoeType"));
    aoeRadius = read.fixed("aoeRadius");
    aoeLen = read.fixed("aoeLen");
    aoeCone.reset();
    if (aoeType == UnitClass::kAOEType_Cone) {
        aoeCone.emplace(aoeLen, read.fixed("aoeArc") * Fix64::Half * Fix64::DegToRad, coneLenExt);
    }
    aoeSpawn = read.text("aoeSpawn");
    aoeSpawnCnt = read.whole("aoeSpawnCnt");

    if (read.get("effectFire").isText()) {
        // Unlike a plain effect name, this one never counts as having an offset.
        auto fire = std::make_shared<UnitEffectDef>();
        fire->effectName = read.text("effectFire");
        fire->baseSize = read.fixed("effectFireBaseSize");
        fire->offset = read.vector("effectOffset");
        fire->lifetime = Fix64::Half;
        effectFire = std::move(fire);
    } else {
        effectFire = read.effect("effectFire");
    }
    effectFireCharged = read.effect("effectFireCharged");
    effectTarget = read.effect("effectTarget");
    effectTracerArr.clear();
    if (const ArrayRef tracers = read.list("effectTracerArr")) {
        for (std::int32_t i = 0; i < std::min(tracers->length(), UnitClass::kMaxTracerCount); ++i) {
            effectTracerArr.push_back(UnitEffectDef::parseObj(tracers->get(i)));
        }
    }
    knockBack =
        KnockBackDef::ParseNew(o, keyOf("chargeKnockBack").c_str(), keyOf("knockBackForce"), keyOf("knockBackDist"));
}

Fix64 AttackDef::calcAOERange() const {
    switch (aoeType) {
    case UnitClass::kAOEType_AOE: return aoeRadius;
    case UnitClass::kAOEType_Capsule: return aoeLen + aoeRadius;
    case UnitClass::kAOEType_Line:
    case UnitClass::kAOEType_Cone: return aoeLen;
    default: return Fix64::Zero;
    }
}

std::optional<ContextAttackDef> ContextAttackDef::NewFromObject(Fix64 mainAttackDamage, Fix64 mainAttackHealthRatio,
                                                                const ASObject& o, std::int32_t chainIdx) {
    const std::string postfix = chainIdx == 0 ? "" : std::to_string(chainIdx + 1);
    const Reader read(o, postfix);
    ContextAttackDef link;
    link.numTargets = read.whole("contextTargets");
    link.radius = read.fixed("contextRadius");
    if (link.numTargets <= 0 || !(link.radius > Fix64::Zero)) return std::nullopt;
    link.sortType = UnitClass::getContextSortType(read.text("contextSort"));
    link.damage = read.fixed("contextDamage");
    if (link.damage == Fix64::Zero) link.damage = mainAttackDamage;
    link.dmgHealthRatio = read.fixed("contextDamageHealthPercent");
    if (link.dmgHealthRatio == Fix64::Zero) link.dmgHealthRatio = mainAttackHealthRatio;
    return link;
}

std::optional<DeathActionDef> DeathActionDef::parseDeathActionDef(const ASObject& o) {
    const Reader read(o);
    DeathActionDef action;
    if (read.has("deathAOE")) {
        action._flags |= kFlag_TypeDamage;
        action._aoeType = UnitClass::getAOEType(read.text("deathAOE"));
        action._attackDmg = read.fixed("deathAtkDmg");
        action._armorPen = read.flag("deathAtkArmorPen");
        action._aoeRadius = read.fixed("deathAtkRadius");
        action._knockBack = KnockBackDef::ParseNew(o, nullptr, "deathAtkKBForce", "deathAtkKBDist");
    }
    if (read.has("deathSpawn")) {
        action._flags |= kFlag_TypeSpawn;
        action._spawnTypeID = read.text("deathSpawn");
    }
    if (action._flags == 0) return std::nullopt;
    action._delayFrames = static_cast<std::int64_t>(BattleTiming::kRFrameTime * read.fixed("deathActDelay"));
    action._fx = read.effect("deathActFX");
    return action;
}

std::optional<AttachAttackDef> AttachAttackDef::createNew(const ASObject& o) {
    const Reader read(o);
    if (read.get("attachRadius").isNull() || read.get("attachApplySpd").isNull()) return std::nullopt;
    AttachAttackDef def;
    def.radius = read.fixed("attachRadius");
    def.applySpd = read.fixed("attachApplySpd");
    def.friendly = read.flag("attachFriendly");
    if (def.applySpd > Fix64::Zero) def.damage = read.fixed("attachDPS") * def.applySpd;
    def.fx = read.effect("attachFX");

    StatBuf& buf = def.statBuf;
    buf.critChanceBonus = read.fixed("attachCritBonus");
    buf.moveSpdMult = read.fixed("attachMoveSpdMult");
    buf.atkSpdMult = read.fixed("attachAtkSpdMult");
    buf.setModTime(def.applySpd);
    buf.updateSwitches();
    buf.hasAttackEffects = buf.hasAtkSpdStatMult || buf.hasMoveSpdStatMult || buf.hasCritChanceBonus;
    return def;
}

namespace {

// The multiplier for category k; 1 when the data has none.
float damageMod(std::string_view prefix, const ASObject& o, std::int32_t k) {
    const std::string category = std::to_string(k);
    const Reader read(o, category);
    return read.has(prefix) ? read.real(prefix) : 1.0f;
}

} // namespace

std::optional<UnitDamageMod> UnitDamageMod::createFromObjPrefix(std::string_view prefix, const ASObject& o) {
    std::int32_t count = 0;
    for (std::int32_t k = 0; k < UnitClass::kUnitCategoriesMax; ++k) count += damageMod(prefix, o, k) != 1.0f;
    if (count == 0) return std::nullopt;
    UnitDamageMod mod;
    mod._parsePrefix(prefix, o, count);
    return mod;
}

void UnitDamageMod::_parsePrefix(std::string_view prefix, const ASObject& o, std::int32_t count) {
    *this = {};
    for (std::int32_t k = 0; k < UnitClass::kUnitCategoriesMax && std::ssize(damageModCatTypes) < count; ++k) {
        const float mult = damageMod(prefix, o, k);
        if (mult == 1.0f) continue;
        damageModCatTypes.push_back(1u << k);
        fpDamageModMult.push_back(Fix64(mult));
        validCatTypeMask |= 1u << k;
    }
}

} // namespace ZOLCore
