// What the simulation computes with.
#include "defs/BattleTiming.h"
#include "defs/Reader.h"
#include "defs/UnitClass.h"

#include "core/Convert.h"

#include <algorithm>

namespace ZOLCore {

namespace {

Fix64 squared(Fix64 value) { return value * value; }

// 0 stands for a value of its own.
Fix64 orElse(Fix64 value, Fix64 instead) { return value == Fix64::Zero ? instead : value; }

} // namespace

// Runs first: later steps use the health, footprint, radius and salvo set here.
void UnitClass::parseBody(const Reader& read) {
    fpHealth = read.fixed("health");
    hpDecay = read.fixed("hpDecay");
    // The data give the decay per second. With a frame time of 0.1, a decay of 20 becomes 2 per
    // frame; zero and negative values stay as read.
    if (hpDecay > Fix64::Zero) hpDecay = hpDecay * BattleTiming::kFrameTime;
    hpLifetime = read.fixed("hpDisplay");

    footprintW = read.whole("footprintW");
    footprintH = read.whole("footprintH");
    // One side alone means a square. This has to precede the next line, or a footprint of 3
    // without a height would count as non-uniform.
    if (footprintH == 0) footprintH = footprintW;
    nonUniformFootprint = footprintW >= 1 && footprintW != footprintH;
    radius = read.fixed("radius");
    // Without a radius of its own the unit gets half its longer side: 3 by 2 cells give 1.5. A
    // unit with no footprint width keeps 0.
    if (radius == Fix64::Zero && footprintW != 0) radius = Fix64(std::max(footprintW, footprintH)) * Fix64::Half;

    salvo = read.whole("salvo");
    salvoDelay = read.fixed("salvoDelay");
    reload = read.fixed("reload");
}

void UnitClass::parseRanges(const Reader& read) {
    atkRange = read.fixed("atkRange");
    // The exit range is never shorter than the attack range, so a target within reach isn't
    // already out of it. parseAttacks relies on this order of the two when it limits the area
    // range.
    exitRange = Fix64::Max(read.fixed("exitRange"), atkRange);
    stopInExitRange = read.flag("stopInExitRange");
    visRange = read.fixed("visRange");
    switchRange = read.fixed("switchRange");
    switchRangeSq = squared(switchRange);
    deadRange = read.fixed("deadRange");
    hasDeadZone = deadRange > Fix64::Zero;
}

void UnitClass::parseAttacks(const Reader& read) {
    const ASObject& props = read.object();
    // The main attack has no number and further ones start at "attack2". Counting stops at the
    // first gap: "attack2" and "attack3" make extra 2 and three attacks, but "attack3" alone is
    // not found.
    std::int32_t extra = 0;
    while (read.has("attack" + std::to_string(extra + 2))) ++extra;
    // The main attack gets its entry even when the data have no "attack" key, so mainAttack() can
    // take the front without a check.
    attacks.resize(static_cast<std::size_t>(extra) + 1);
    for (std::int32_t i = 0; i <= extra; ++i) {
        AttackDef& attack = attacks[static_cast<std::size_t>(i)];
        // The last attack is the one that a salvo splits.
        attack.init(i == 0 ? "" : std::to_string(i + 1), props, i == extra ? salvo : 0, radius);
        if (attack.aoeType == kAOEType_None) continue;
        // Set for an area attack even when its range turns out to be 0.
        hasAOEAttackRange = true;
        const Fix64 range = attack.calcAOERange();
        // Here 0 means that no range has been found yet, so it must not take part in the minimum.
        // Ranges of 3, 0 and 2 leave 2.
        if (range > Fix64::Zero) maxAOERange = maxAOERange == Fix64::Zero ? range : Fix64::Min(maxAOERange, range);
    }
    // Limits the result to the span from atkRange to exitRange. With 4 and 6, an area range of 2
    // becomes 4, 5 stays, and 9 becomes 6; if no attack had a positive range, the result is
    // atkRange.
    if (hasAOEAttackRange) maxAOERange = Fix64::Max(Fix64::Min(maxAOERange, exitRange), atkRange);

    // The number of links made so far is the index of the next, so each must be stored before the
    // next call. The first index without a link ends the chain. The main attack has to be
    // initialised by now because its damage is passed on.
    while (const auto link = ContextAttackDef::NewFromObject(mainAttack().fpAttack, mainAttack().attackHealthPercent,
                                                             props, static_cast<std::int32_t>(contextAtkDefs.size()))) {
        contextAtkDefs.push_back(*link);
    }
    hasContextAttack = !contextAtkDefs.empty();
    attachAttack = AttachAttackDef::createNew(props);
}

void UnitClass::parseCrits(const Reader& read) {
    critChance = read.fixed("critChance");
    // A missing "critBoost" means a half more, a multiplier of 1.5, while a written 0 is respected
    // and gives 1.
    critMult = Fix64::One + (read.has("critBoost") ? read.fixed("critBoost") : Fix64::Half);
    hasBaseCritChance = critChance > Fix64::Zero;
    critAfterSpellRange = read.fixed("critAfterSpellRange");
    critAfterSpellMult = Fix64::One + read.fixed("critAfterSpellBoost");
    critAfterSpell = critAfterSpellRange > Fix64::Zero && critAfterSpellMult != Fix64::Zero;
}

void UnitClass::parseDefence(const Reader& read) {
    visActiveRange = read.fixed("visActiveRange");
    visActiveRangeSq = squared(visActiveRange);
    trigRange = read.fixed("trigRange");
    trigRangeSq = squared(trigRange);
    dormantHall = read.flag("dormantHall");
    mainStructure = read.flag("mainStructure");

    // Turns the share that armour stops into the share that comes through: 0.3 becomes 0.7. The
    // clamp keeps armour above 1 from giving negative damage, and negative armour from magnifying
    // it.
    armor = Fix64::Clamp(Fix64::One - read.fixed("armor"), Fix64::Zero, Fix64::One);
    armorPen = read.flag("armorPen");
    shield = read.fixed("shield");
}

void UnitClass::parseScrap(const Reader& read) {
    collectScrap = read.flag("collectScrap");
    scrapShieldInc = read.fixed("scrapShieldInc");
    scrapMax = read.whole("scrapMax");
    scrapPickRadius = read.fixed("scrapPickRadius");
    pickScrapDelay = read.fixed("pickScrapDelay");
    scrapDropTypeID = read.text("scrapDropType");
    deathScrapDrop = read.whole("deathScrapDrop");
    shieldScrapDrop = read.whole("shieldScrapDrop");
    // The data give a share of full health, so parseBody must have run: 0.25 of 800 is a loss of
    // 200.
    dmgScrapDropThresh = read.fixed("dmgScrapDropThresh") * fpHealth;
    // Without a threshold clearly above zero there is no drop for damage, whatever "dmgScrapDrop"
    // says.
    dmgScrapDrop = dmgScrapDropThresh > Fix64::Epsilon ? read.whole("dmgScrapDrop") : 0;
    dmgScrapDropOnce = read.flag("dmgScrapDropOnce");
}

void UnitClass::parseDeath(const Reader& read) {
    targetEffectOffset = read.vector("targetEffectOffset");
    targetEffectExt = read.vector("targetEffectExt");
    ammoCap = read.whole("ammoCap");
    ammoCharge = read.fixed("ammoCharge");
    dieOnNoAmmo = read.flag("dieOnNoAmmo");

    deathCountContrib = read.flag("addDeadCnt");
    deathHealthBoostMult = read.fixed("deathHealthBoost");
    deathDmgBoostMult = read.fixed("deathDmgBoost");
    maxDeathCnt = read.whole("maxDeathCnt");
    // The multiplier at the highest count: a boost of 0.1 and a maximum of 5 give 1.5. With a
    // maximum of 0 it is 1, which changes nothing.
    deathHealthBoostMultMax = Fix64::One + Fix64(maxDeathCnt) * deathHealthBoostMult;
    deathDmgBoostMultMax = Fix64::One + Fix64(maxDeathCnt) * deathDmgBoostMult;
    // Either boost is enough, but it must be positive.
    hasDeathCountStatMod = deathHealthBoostMult > Fix64::Zero || deathDmgBoostMult > Fix64::Zero;
    deathAction = DeathActionDef::parseDeathActionDef(read.object());
    deathReactCharge = read.flag("deathReactCharge");
    reactivateAttackTime = read.fixed("reactivateAttackTime");
    reactivateInitAttackDelay = read.fixed("reactivateInitAttackDelay");
}

void UnitClass::parseBattlefield(const Reader& read) {
    resBonusAtk = read.fixed("resBonusAtk");
    resBonusOp = read.fixed("resBonusOp");
    resBonusNeutral = read.fixed("resBonusNeutral");
    capResBonusAtk = read.flag("capResBonusAtk");
    capResBonusOp = read.flag("capResBonusOp");
    capResBonusNeutral = read.flag("capResBonusNeutral");
    LOSignore = read.flag("LOSignore");
    LOSlev = read.whole("LOSlev");
    LOSself = read.whole("LOSself");
}

void UnitClass::parseDeployAndJump(const Reader& read) {
    // An area attack exists when the data hold both its damage and its area type, for example
    // "attackDeploy" and "aoeTypeDeploy"; one alone yields none. It gets a salvo of 0, as the
    // unit's salvo belongs to the regular attacks.
    const auto areaAttack = [&](const char* postfix) -> std::optional<AttackDef> {
        if (!read.has(std::string("attack") + postfix) || !read.has(std::string("aoeType") + postfix)) return {};
        AttackDef attack;
        attack.init(postfix, read.object(), 0, radius);
        return attack;
    };
    deployRadius = read.fixed("deployRadius");
    noDeployZone = read.flag("noDeployZone");
    deployStun = read.fixed("deployStun");
    deployStunOnInit = read.flag("deployStunOnInit");
    deployRandVisJitter = read.fixed("deployRandVisJitter");
    deployAttack = areaAttack("Deploy");

    moveDelay = read.fixed("moveDelay");
    jumpDist = read.whole("jumpDist");
    // A scale of 0 can't be asked for: it is read as missing and becomes 1.
    jumpSpdScale = orElse(read.fixed("jumpSpdScale"), Fix64::One);
    jumpHeight = read.fixed("jumpHeight");
    jumpUpSpd = read.fixed("jumpUpSpd");
    jumpDownSpd = read.fixed("jumpDownSpd");
    canJump = jumpDist >= 1;
    // The landing attack is read for jumping units alone, so its keys have no effect when
    // "jumpDist" is below 1.
    if (canJump) jumpLandAOEAttack = areaAttack("Land");
}

void UnitClass::parseAttackTiming(const Reader& read) {
    initAttackDelay = read.fixed("initAttackDelay");
    // Tests for the key rather than for 0, so that a charge attack can have no delay while the
    // normal one has some.
    initChargeAttackDelay = read.has("initChargeAttackDelay") ? read.fixed("initChargeAttackDelay") : initAttackDelay;
    hasInitAttackDmg = read.has("initAttack");
    // The health percentage is ignored unless "initAttack" is there too.
    if (hasInitAttackDmg) {
        initAttackDmg = read.fixed("initAttack");
        initAttackHealthPercent = read.fixed("initAttackHealthPercent");
    }

    // Numbering starts at 1 here, unlike the attacks, and ends at the first gap: with "atkSpd1"
    // and "atkSpd3" just the first is read.
    for (int i = 1; read.has("atkSpd" + std::to_string(i)); ++i) {
        attackSpds.push_back(read.fixed("atkSpd" + std::to_string(i)));
    }
    // Keeps front() valid below. The zero then marks a unit without an attack time, for which
    // parseSpecials computes no dps.
    if (attackSpds.empty()) attackSpds.push_back(Fix64::Zero);
    for (Fix64 speed : attackSpds) totalAttackSpd = totalAttackSpd + speed;
    // These speeds are durations: a larger number means slower attacks, and parseSpecials divides
    // damage by this one.
    mainAttackSpd = attackSpds.front();
    maxFinishAtkTime = orElse(read.fixed("maxFinishAtkTime"), Fix64(0.25f));

    fpMoveSpeed = read.fixed("spd");
    dynamicUnit = fpMoveSpeed > Fix64::Zero;
    flyHeight = read.fixed("flyHeight");
    nocollide = read.flag("nocollide");
    organicPaths = read.flag("organicPaths");
    mass = read.fixed("mass");
}

void UnitClass::parseCharge(const Reader& read) {
    chargeDmgMult = read.fixed("chargeDmgMult");
    keepChargeUntilAtk = read.flag("keepChargeUntilAtk");
    contCharge = read.flag("contCharge");
    // Without a charge the maxima equal the plain values, so what follows can use them in either
    // case.
    maxChargeDmg = mainAttack().fpAttack;
    maxInitChargeDmg = initAttackDmg;
    maxChargeSpd = fpMoveSpeed;
    const Fix64 chargeTime = read.fixed("chargeTime");
    // A charge time of 0 would make the rates below divide by zero.
    if (chargeTime > Fix64::Zero) {
        maxChargeDmg = maxChargeDmg * chargeDmgMult;
        maxInitChargeDmg = maxInitChargeDmg * chargeDmgMult;
        maxChargeSpd = maxChargeSpd * read.fixed("chargeSpdMult");
        const Fix64 frames = chargeTime * BattleTiming::kRFrameTime;
        // Spreads the gain evenly over the frames: damage of 100 charged to 300 over 20 frames
        // grows by 10 per frame. A multiplier below 1 gives a rate of 0, not a negative one.
        const auto rate = [&](Fix64 charged, Fix64 plain) { return Fix64::Max(Fix64::Zero, charged - plain) / frames; };
        chargeDmgRate = rate(maxChargeDmg, mainAttack().fpAttack);
        chargeInitDmgRate = rate(maxInitChargeDmg, initAttackDmg);
        chargeSpdRate = rate(maxChargeSpd, fpMoveSpeed);
        canCharge = true;
    }
    // Has to follow the block above, since it is a share of the charged damage: with 300 and no
    // "contChargeThresh" it is 150.
    contChargeDamageThresh =
        (read.has("contChargeThresh") ? read.fixed("contChargeThresh") : Fix64::Half) * maxChargeDmg;
    shieldChargeBonusMult = read.fixed("shieldChargeBonus");
    hasShieldChargeBonus =
        canCharge && moduleTypes[kModule_Attack] && shield > Fix64::Zero && shieldChargeBonusMult > Fix64::Zero;
}

void UnitClass::parseBuffs(const Reader& read) {
    noKnockBack = read.flag("noKnockBack");
    knockBackRecover = orElse(read.fixed("knockBackRecover"), Fix64::Half);
    // Needs mainAttackSpd from parseAttackTiming; the deploy buff below is given zero in its
    // place.
    statBuf.parseObj("", read.object(), mainAttackSpd);
    if (read.has("modTimeDeploy") || read.has("autoAffectTimeDeploy")) {
        deployBuf.emplace().parseObj("Deploy", read.object(), Fix64::Zero);
    }
    // The floor of 0.01 keeps the minimum attack time above zero, even when the data leave it out.
    minAtkSpd = Fix64::Max(read.fixed("minAtkSpd"), Fix64(0.01f));
    minMoveSpd = read.fixed("minMoveSpd");
}

void UnitClass::parseDeployZones(const Reader& read) {
    const std::int32_t w = read.whole("deployZoneW"), h = read.whole("deployZoneH");
    const std::int32_t ox = read.whole("deployZoneOffX"), oz = read.whole("deployZoneOffZ");
    const ArrayRef cells = read.list("deployZone");
    // Without a size there is no zone, and deployZones stays empty.
    if (w < 1 || h < 1) return;

    // A size without a list of cells means that the whole rectangle is open. A given list is read
    // as w * h bits, row by row.
    BitFlags source(w * h);
    if (cells) {
        source = BitFlags(*cells);
    } else {
        source.setAll();
    }
    // A quarter turn makes rows of columns; odd footprints lie off the middle by a cell.
    const std::int32_t oddW = footprintW & 1, oddH = footprintH & 1;
    // The entries are turned by a quarter each, so the second and fourth swap width and height.
    // For a zone of 4 by 2 at offset (1, 0) around a footprint of 3 by 3, the offsets become (1,
    // 1), (2, 1) and (0, 2).
    deployZones = {
        {source, w, h, ox, oz},
        {BitFlags(w * h), h, w, h - oddH - oz, ox},
        {BitFlags(w * h), w, h, w - oddW - ox, h - oddH - oz},
        {BitFlags(w * h), h, w, oz, w - oddW - ox},
    };
    // Copies each open cell to its turned places. In a zone 3 wide and 2 high, the cell at row 0,
    // column 0 goes to bit 1 of the first turn, bit 5 of the second and bit 4 of the third. The
    // odd turns have rows of h cells, hence the factor h.
    for (std::int32_t r = 0; r < h; ++r) {
        for (std::int32_t c = 0; c < w; ++c) {
            if (!source.getBit(r * w + c)) continue;
            deployZones[1].deployZone.setBit((h - 1 - r) + c * h);
            deployZones[2].deployZone.setBit(w * h - 1 - (r * w + c));
            deployZones[3].deployZone.setBit((w - 1 - c) * h + r);
        }
    }
}

void UnitClass::parseSpecials(const Reader& read) {
    const ASObject& props = read.object();
    damageMods = UnitDamageMod::createFromObjPrefix("dmod", props);
    resistDmgMods = UnitDamageMod::createFromObjPrefix("rdmod", props);
    isDamageGate = read.flag("damageGate");
    dmgGateBlocker = read.flag("dmgGateBlocker");
    stateChanges = read.whole("stateChanges");
    stateChangeDmg = read.wholeFixed("stateChangeDmg");
    // The health left once that much damage is taken: 1000 with a change at 300 gives 700.
    stateChangeDmgThresh = fpHealth - stateChangeDmg;
    projParams = ProjectileParams::tryCreateFromObject(props);
    // A spawner needs both its type and its count.
    if (read.has("spawnType") && read.has("spawnCnt")) spawnerParams.emplace().parseObj(props);
    // Stored as what remains of a debuff: 0.2 in the data becomes a factor of 0.8, and a missing
    // value leaves the debuff whole.
    debuffMultMod = Fix64::One - read.fixed("debuffMultMod");
    debuffTimeMod = Fix64::One - read.fixed("debuffTimeMod");
    deathTime = read.fixed("deathTime");
    corpseTime = read.fixed("corpseTime");
    fadeoutTime = read.fixed("fadeoutTime");

    avgDeployCost = read.fixed("deployCost");
    const ArrayRef counts = read.list("tcnt");
    // The first entry of "tcnt" is the squad size. A cost of 6 for a squad of 3 makes 2 per unit;
    // with no list, an empty one or a size below 1, the cost stays undivided.
    const std::int32_t squad = counts && counts->length() > 0 ? Convert::toInt32(counts->get(0)) : 0;
    if (squad > 0) avgDeployCost = avgDeployCost / Fix64(squad);
    // Damage of 120 every 1.5 seconds makes 80. The check avoids a division by zero, and classify
    // later overrides the result for projectiles.
    if (mainAttackSpd > Fix64::Zero) dps = mainAttack().fpAttack / mainAttackSpd;
}

} // namespace ZOLCore
