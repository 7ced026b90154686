// What only pictures and screens read.
#include "defs/Reader.h"
#include "defs/UnitClass.h"
#include "defs/UnitDefs.h"

#include <algorithm>

namespace ZOLCore {

namespace {

// One animation's definition key and playback flags. Keeping them in a row stops the parallel
// public arrays from drifting apart.
struct AnimRow {
    const char* key;
    bool wraps, forcesTime, random;
};

// Row order must follow UnitClass::Anim, because indexOf turns an enumerator straight into an
// index. The three attack rows must also stay adjacent: parseAnimations reaches them as
// Anim::Attack plus 0, 1 and so on. A row too few would leave a null key at the end.
constexpr std::array<AnimRow, UnitClass::kAnimCount> kAnims = {{
    {"animIdle", true, false, true},
    {"animRun", true, false, true},
    {"animAttackSt", false, true, false},
    {"animAttack", true, true, false},
    {"animAttack2", true, true, false},
    {"animAttack3", true, true, false},
    {"animReactAttackSt", false, true, false},
    {"animReactAttack", false, true, false},
    {"animChargeAttack", false, true, false},
    {"animDeath", false, false, true},
    {"animWin", true, false, true},
    {"animOpen", false, false, false},
    {"animClose", false, false, false},
    {"animJumpSt", false, false, false},
    {"animJump", false, false, false},
    {"animJumpEnd", false, false, false},
    {"animStun", true, false, true},
    {"animKnockBack", false, false, true},
    {"animSpawn", false, true, true},
    {"animReload", false, true, false},
    {"animHubStance", true, false, true},
    {"animHubIntro", false, false, false},
    {"animHubTap", false, false, false},
}};

// Picks one member out of all rows through a member pointer, at compile time for the arrays below.
template<class T>
constexpr std::array<T, UnitClass::kAnimCount> column(T AnimRow::*member) {
    std::array<T, UnitClass::kAnimCount> values{};
    for (std::size_t i = 0; i < kAnims.size(); ++i) values[i] = kAnims[i].*member;
    return values;
}

constexpr std::size_t indexOf(UnitClass::Anim anim) { return static_cast<std::size_t>(anim); }

} // namespace

// constinit guarantees initialisation before any dynamic initialiser runs, so start-up code
// elsewhere can read these arrays.
constinit const std::array<const char*, UnitClass::kAnimCount> UnitClass::kAnimDefNames = column(&AnimRow::key);
constinit const std::array<bool, UnitClass::kAnimCount> UnitClass::kAnimWrapModes = column(&AnimRow::wraps);
constinit const std::array<bool, UnitClass::kAnimCount> UnitClass::kAnimForceSetTime = column(&AnimRow::forcesTime);
constinit const std::array<bool, UnitClass::kAnimCount> UnitClass::kAnimRandMode = column(&AnimRow::random);

// Needs unitDefs.unitCommon to be loaded already, since the default critical effect comes from
// there.
void UnitClass::parseEffects(const Reader& read, const UnitDefs& unitDefs) {
    healthBarUIOffset = read.real("healthBarOffset");
    critFX = read.effect("critFX");
    // A unit without its own critical effect gets the one named in the common values.
    if (!critFX) critFX = UnitEffectDef::parseObj(unitDefs.unitCommon->defCritFX);
    shieldEffect = read.effect("shieldFX");
    stunEffect = read.effect("stunFX");
    uiBarModifier = read.real("barModifier");
    levelInvisible = read.flag("levelInvisible");
    reactivateAttackEffect = read.effect("reactivateAttackEffect");
    reactivateProjEffect = read.effect("reactivateProjEffect");
    effectReactCharge = read.effect("effectReactCharge");
    deployEffect = read.effect("deployEffect");
    speedText = read.text("speedText");
    chargeEffect = read.effect("chargeEffect");
    chargeEffectStatic = read.effect("chargeEffectStatic");
    chargeEffectFull = read.effect("chargeEffectFull");
    persistentSound = read.text("persistentSound");
    effectImpact = read.effect("effectImpact");
    effectDeath = read.effect("effectDeath");
    victoryEffect = read.effect("victoryEffect");

    // These three are objects; a plain name is an error.
    const auto objectEffect = [&](const char* key) { return UnitEffectDef::parseObj(read.object(key)); };
    trailEffect = objectEffect("trailEffect");
    attackImpactEffect = objectEffect("attackImpactEffect");
    persistFX = objectEffect("persistFX");
}

void UnitClass::parseModels(const Reader& read) {
    // Null gives 1, while an explicit 0 stays 0. The rate helper below tests for the key's
    // presence instead, so its default applies just when the key is absent.
    const auto orOne = [&](const char* key) { return read.get(key).isNull() ? 1.0f : read.real(key); };
    const auto rate = [&](const char* key, float otherwise) { return read.has(key) ? read.real(key) : otherwise; };
    dbgShape = read.whole("dbgShape");
    // If there is no list, the colour and the models keep the values they had before.
    if (const ArrayRef color = read.list("dbgColor")) dbgColor = ColorRGBA::parseObj(color.get());
    if (const ArrayRef names = read.list("models")) models = names->toList<std::string>();
    modelScale = orOne("modelScale");
    dbgModelHeight = orOne("dbgModelHeight");
    visFacingSlerpRate = rate("visFacingRate", 0.2f);
    visAttackFacingSlerpRate = rate("visAtkFacingRate", 0.5f);
    noShear = read.flag("noShear");
    shieldMeshNode = read.text("shieldMeshNode");
    shieldBone = read.text("shieldBone");
    turretBone = read.text("turretBone");
    turretRot = read.vector("turretRot");
    corpseModel = read.text("corpseModel");
    faction = read.text("faction");
    roleLocale = read.text("roleLocale");
    roleIcon = read.text("roleIcon");
}

// Runs after the combat values are parsed: it reads the attack delays, attackSpds, attacks, salvo
// and deployStun. attackSpds needs at least one entry, because the index below is clamped to its
// size minus one.
void UnitClass::parseAnimations(const Reader& read) {
    for (std::size_t i = 0; i < kAnimCount; ++i) {
        animSets[i] = read.list(kAnimDefNames[i]);
        // The key for "animIdle" is "NSanimIdle". Without such a list, the no-shield set shares
        // the normal one, so users of animSetsNoShield need no fallback of their own.
        const ArrayRef noShield = read.list(std::string("NS") + kAnimDefNames[i]);
        animSetsNoShield[i] = noShield ? noShield : animSets[i];
    }
    const ArrayRef& charge = animSets[indexOf(Anim::ChargeAttack)];
    hasChargeAtkAnim = charge && charge->length() > 0;
    atkAnimLoops = read.whole("atkAnimLoops");
    // Zero loops would make the first attack's play length zero, as it is multiplied by this
    // number.
    if (atkAnimLoops == 0) atkAnimLoops = 1;

    const auto seconds = [](Fix64 time) { return static_cast<float>(time); };
    animPlayLen[indexOf(Anim::AttackStart)] = seconds(initAttackDelay);
    for (std::size_t a = 0; a < kMaxAttackAnims; ++a) {
        // During a salvo, the slot of the last attack lasts as long as the salvo delay: with two
        // attacks that is slot 1. The other slots take their own attack time, and slots past the
        // end of attackSpds repeat its last entry.
        const bool inSalvo = salvo > 0 && attacks.size() == a + 1;
        const Fix64 time = inSalvo ? salvoDelay : attackSpds[std::min(a, attackSpds.size() - 1)];
        // Loops stretch the first attack alone. With times 1.5 and 0.8, two loops and no salvo,
        // slot 0 gets 3.0 seconds and the later slots 0.8.
        animPlayLen[indexOf(Anim::Attack) + a] = seconds(time) * static_cast<float>(a == 0 ? atkAnimLoops : 1);
    }
    animPlayLen[indexOf(Anim::ReactAttackStart)] = seconds(reactivateInitAttackDelay);
    animPlayLen[indexOf(Anim::ReactAttack)] = seconds(reactivateAttackTime);
    // Scaling is on unless the key is there and reads as 0. The spawn length is then set just for
    // a positive deploy stun; otherwise it stays as it was.
    const bool scalesSpawn = !read.has("animSpawnAutoScale") || read.whole("animSpawnAutoScale") != 0;
    if (deployStun > Fix64::Zero && scalesSpawn) {
        animPlayLen[indexOf(Anim::Spawn)] = seconds(deployStun);
    }
}

} // namespace ZOLCore
