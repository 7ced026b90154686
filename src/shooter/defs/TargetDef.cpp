#include "shooter/defs/TargetDef.h"

#include "core/Convert.h"
#include "core/EnumTable.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "defs/Reader.h"

#include <algorithm>

namespace ZOL {

DESCRIBE_ENUM(TargetClass, NAME(Target), NAME(TargetWalker), NAME(TargetProp), NAME(TargetBarrel), NAME(TargetSurvivor),
              NAME(TargetGrunt), NAME(TargetSniper), NAME(TargetRiotShield), NAME(TargetMinigunner),
              NAME(TargetBayoneter), NAME(TargetWorker), NAME(TargetGasChamber));
DESCRIBE_ENUM(TargetFactionType, NAME(None), NAME(Infected), NAME(Animals), NAME(Survivor), NAME(ES_Military),
              NAME(ES_Science), NAME(Scavenger), NAME(Forties), NAME(Props), NAME(Count));
DESCRIBE_ENUM(TargetAbility, NAME(None), NAME(SimplePrepareAttack), NAME(GroupSpawn), NAME(Buff));
DESCRIBE_ENUM(ShooterMissionType, NAME(None), NAME(Kill), NAME(Score), NAME(Survive), NAME(Escort), NAME(DefendTimed),
              NAME(EscortElimination), NAME(DefendSurvivorFixElimination), NAME(Overwatch), NAME(KillUnique),
              NAME(RESERVED3), NAME(Elimination), NAME(PreventGoods), NAME(PreventFix), NAME(KillDefend),
              NAME(SubTypeKill), NAME(SubTypeTimer), NAME(DefendSurvivorFix), NAME(EliminationTimed),
              NAME(UniqueEscape));

DESCRIBE(TargetDef::Scrapper, FIELD(queryAttackPointDelay));
DESCRIBE(TargetDef, FIELD(defaultDamageMod), FIELD(friendDamageMod), FIELD(damageTypeMods), FIELD(locModifiers),
         FIELD(weakspotResistanceDamageMult), FIELD(ricochet), FIELD(ragdoll), FIELD(canLifeSteal),
         FIELD(extraLifeSteal), FIELD(canTag), FIELD(doesCountAsEscape), FIELD(isRestrained),
         FIELD(breakRestrainsDuration), FIELD(walkSpeed), FIELD(runSpeed), FIELD(fastRunSpeed),
         FIELD(fastRunDistSq, Key("fastRunDist")), FIELD(limpSpeed), FIELD(patrolFollowingSpeed), FIELD(strafeSpeed),
         FIELD(flyingSpeed), FIELD(ySpeed), FIELD(rotSpeed), FIELD(rotAllowance), FIELD(rotActiveAllowance),
         FIELD(radius), FIELD(softRadius), FIELD(mass), FIELD(height), FIELD(claimDist), FIELD(waitDist),
         FIELD(numPinSlots), FIELD(numMoveSlots), FIELD(enableMoveSlotCollisionTest), FIELD(slotRadius),
         FIELD(slotSearchRadius), FIELD(shovePriority), FIELD(shoveDuration), FIELD(canShove), FIELD(isShovable),
         FIELD(canPinDown), FIELD(isPinnable), FIELD(displayRank), FIELD(noLevelDisplay), FIELD(isHealthBarHidden),
         FIELD(healthBarGraphic), FIELD(healthBarOffset), FIELD(alertIconOffset), FIELD(alertIconBoneOffset),
         FIELD(alertIconAttachBone), FIELD(hitTextOffset), FIELD(hitTextBoneOffset), FIELD(hitTextAttachBone),
         FIELD(isLowTarget), FIELD(modelPool), FIELD(primaryAnimOverride), FIELD(mergeSubModelColliders),
         FIELD(disableSubModelColliders), FIELD(animKeys), FIELD(impactEffects), FIELD(bigImpactEffects),
         FIELD(killCams), FIELD(disableInternals), FIELD(isFeeding), FIELD(attackIDs, Key("attackDefs")),
         FIELD(fireOffsetX), FIELD(fireOffsetY), FIELD(missedFireOffsetX), FIELD(canFireRanged),
         FIELD(idleFireCrouchChance), FIELD(scrapper), FIELD(maxAPTime), FIELD(retreatMaxAPTime), FIELD(maxAPVisits),
         FIELD(crouchWaitTime), FIELD(escapeAfterNumPoints), FIELD(minNextAPDist), FIELD(minCloserAPDist),
         FIELD(enabledAPCrouching), FIELD(strafeDistance), FIELD(strafeMinDistance), FIELD(strafeDuration),
         FIELD(pullFovOffset), FIELD(pullDirOffset), FIELD(alertDuration), FIELD(alertAnimStartTime),
         FIELD(alertEarlyHitReactDuration), FIELD(retreatAlertDelay), FIELD(allowPatrolFollowing),
         FIELD(patrolFollowingIdleTime), FIELD(patrolFollowingDistance), FIELD(cowerGetUpTime), FIELD(minCowerTime),
         FIELD(pinnedGetUpTime), FIELD(flyingTime), FIELD(glidingTime), FIELD(liftOffLow), FIELD(liftOffLowRadius),
         FIELD(liftOffHigh), FIELD(liftOffHighRadius), FIELD(enableHighLiftOff), FIELD(buffMoveSpeedMultiplier),
         FIELD(buffRotaSpeedMultiplier), FIELD(buffAttackMultiplier), FIELD(buffArmourMultiplier), FIELD(defaultRules));

namespace {

constexpr int kLinkActions = 5;

Value withFloats(const Value& value) {
    if (value.isNumber()) return Convert::toFloat(value);
    if (value.isArray()) {
        ArrayRef list = ASArray::make();
        for (const Value& element : *value.array()) list->push(withFloats(element));
        return list;
    }
    if (!value.isObject()) return value;
    ObjectRef object = ASObject::make();
    for (const auto& [key, member] : *value.object()) object->put(key, withFloats(member));
    return object;
}

} // namespace

std::vector<ShooterMissionType> missionTypesOf(const Value& names) {
    std::vector<ShooterMissionType> types;
    if (!names.isArray()) return types;
    for (const Value& name : *names.array())
        types.push_back(EnumTable::parseOr(name.ToString(), ShooterMissionType::None));
    return types;
}

void TargetDef::readMore(const ZOLCore::Reader& read) {
    const Text className = read.text("classType");
    if (const auto known = enumOf(TargetClass{}).find(className.view())) {
        classType = static_cast<TargetClass>(*known);
    } else {
        Log::Error("Unknown target class of type " + className.str());
        *this = TargetDef{.id = id};
        return;
    }
    if (modelPool.empty()) Log::Error("Type " + id.str() + " has no models!");
    fastRunDistSq *= fastRunDistSq;
    // Newer data may have more of them.
    factionType = EnumTable::parseOr(read.get("factionType").ToString(), TargetFactionType::None);
    ability = EnumTable::parseOr(read.get("ability").ToString(), TargetAbility::None);
    neverRunAwayMissions = missionTypesOf(read.get("neverRunAwayMissions"));

    exclCatFlags = ZOL::categoryFlags(read, "excl");
    friendCatFlags = ZOL::categoryFlags(read, "friend");
    buffCategories = ZOL::categoryFlags(read, "buffCat");
    categoryFlags = ZOL::categoryFlags(read, "cat");
    const Value& preferences = read.get("prefPriority");
    for (std::int32_t i = 0; i < static_cast<std::int32_t>(TargetCategories::Count); ++i) {
        if (categoryFlags & 1 << i) {
            categories.push_back(1 << i);
            idxCategories.push_back(i);
        }
        if (!preferences.isArray()) continue;
        const ASArray& list = *preferences.array();
        prefPriorities.push_back(i < list.length() ? Convert::toInt32(list.get(i)) : 0);
        if (prefPriorities.back() >= 1) prefCatFlags |= 1 << i;
    }

    std::int32_t barred = 0;
    for (int i = 0; i < kLinkActions; ++i) {
        if (read.flag("link" + std::to_string(i)))
            actionFlags |= 1 << i;
        else
            barred |= 1 << (i + 1); // tag 0 is plain ground
    }
    constraintActionFlags = ~barred;

    const Value inputs = withFloats(read.get("param"));
    param = inputs.isNull() ? ASObject::make() : inputs.as<ObjectRef>();
}

void TargetDef::findAttacks(const ASMap<std::string, std::vector<TargetAttackRef>>& attacks) {
    for (const std::string& attack : attackIDs) {
        const std::vector<TargetAttackRef>* found = attacks.find(attack);
        if (!found)
            Log::Warn(attack + " attack ID could not be found");
        else
            attackDefs.insert(attackDefs.end(), found->begin(), found->end());
    }
    std::ranges::stable_sort(attackDefs, std::greater(), [](const auto& attack) { return attack->priority; });
}

} // namespace ZOL
