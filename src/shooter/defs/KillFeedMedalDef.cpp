#include "shooter/defs/KillFeedMedalDef.h"

#include "core/Convert.h"
#include "core/EnumTable.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "defs/Reader.h"
#include "shooter/defs/TargetAttackDef.h"

#include <algorithm>

namespace ZOL {

using Condition = KillFeedMedalDef::TargetHitCondition;

DESCRIBE_ENUM(KillFeedMedalDef::MedalType, NAME(Default), NAME(KillStreak), NAME(MultiKill), NAME(PierceKill));
DESCRIBE_ENUM(KillFeedMedalDef::TargetHitCondition::SubCondition, NAME(Unknown), NAME(ColliderID),
              NAME(ColliderShotType), NAME(DamageType), NAME(DamageTaken), NAME(AttackFlags), NAME(HitTargetCategory));
DESCRIBE_ENUM(KillCamParams::PreImpactAction, NAME(Default), NAME(Seperate));
DESCRIBE_ENUM(KillCamParams::OutroAction, NAME(None), NAME(TrackRagdolls));

DESCRIBE(KillFeedMedalDef, FIELD(reqKillCount), FIELD(iconName), FIELD(duration), FIELD(localeID));
DESCRIBE(KillCamParams, FIELD(spinSpeed), FIELD(introAnim), FIELD(introDist), FIELD(introMiddleLerpTime),
         FIELD(middleAnim), FIELD(middleSpeed), FIELD(middleAccel), FIELD(middleMaxSpeed), FIELD(preImpactAnim),
         FIELD(preImpactDist), FIELD(preImpactAction), FIELD(middlePreImpactLerpTime), FIELD(outroTime),
         FIELD(outroAction));

namespace {

template<class E>
E enumIn(const Value& value) {
    return EnumTable::parseOr(value.ToString(), E{});
}

RewardSet awardOf(const Value& amount) {
    std::int32_t coins = Convert::toInt32(amount);
    if (coins < 1) {
        Log::Error("Medal soft currency reward cannot be <= 0");
        coins = 0;
    }
    RewardSet reward;
    reward.cur.setCurrency(CurrencySet::CurrencyType::sSoftC, coins);
    return reward;
}

} // namespace

Condition::TargetHitCondition(const ASObject& data)
    : subCond(enumIn<SubCondition>(data.get("subCondition"))), value(data.get("value")),
      compareType(ShooterConditions::GetCompareType(data)) {}

bool Condition::IsConditionTrue(const KillingHit& hit) const {
    const auto compare = [this](const auto& left, const auto& right) {
        return ShooterConditions::DoCompare(left, compareType, right);
    };
    switch (subCond) {
    case SubCondition::ColliderID: return hit.collider && compare(hit.collider->id.str(), value.ToString());
    case SubCondition::ColliderShotType:
        return hit.collider && compare(hit.collider->shotType, Convert::toInt32(value));
    case SubCondition::DamageType: return compare(std::string(hit.damageType), value.ToString());
    case SubCondition::DamageTaken: return compare(hit.damageTaken, SFix::Parse(value));
    case SubCondition::AttackFlags: return compare(hit.attackFlags, Convert::toInt32(value));
    case SubCondition::HitTargetCategory:
        return hit.targetCategories &&
               compare(*hit.targetCategories, static_cast<std::int32_t>(enumIn<TargetCategories>(value)));
    default: return false;
    }
}

void KillFeedMedalDef::readMore(const ZOLCore::Reader& read) {
    type = enumIn<MedalType>(read.get("type"));
    if (const Value& conditions = read.get("hitCond"); conditions.isArray())
        for (const Value& condition : *conditions.array())
            if (condition.isObject()) hitConditions.emplace_back(*condition.object());
    hasTargetHitCategoryCond = std::ranges::any_of(hitConditions, [](const Condition& condition) {
        return condition.subCond == Condition::SubCondition::HitTargetCategory;
    });
    if (const Value& rewards = read.get("regionRewards"); rewards.isArray())
        for (const Value& amount : *rewards.array())
            regionAwards.push_back(amount.isNull() ? std::nullopt : std::optional(awardOf(amount)));
    if (read.has("debugRegionReward")) debugRegionReward = awardOf(read.get("debugRegionReward"));
}

bool KillFeedMedalDef::isHitFilterTrue(const KillingHit& hit) const {
    return std::ranges::all_of(hitConditions,
                               [&](const Condition& condition) { return condition.IsConditionTrue(hit); });
}

bool KillFeedMedalDef::completesShot(std::span<const KillingHit> hits, std::size_t curIndex, bool sameAttacker) const {
    const KillingHit& current = hits[curIndex];
    if (!isHitFilterTrue(current)) return false;
    const auto earlier = std::ranges::count_if(hits.first(curIndex), [&](const KillingHit& hit) {
        return hit.shot() == current.shot() && (!sameAttacker || hit.attacker == current.attacker) &&
               isHitFilterTrue(hit);
    });
    return earlier + 1 == reqKillCount;
}

bool KillFeedMedalDef::isMultikillMedalEarned(std::span<const KillingHit> hits, std::size_t curIndex) const {
    return type == MedalType::MultiKill && completesShot(hits, curIndex, false);
}

bool KillFeedMedalDef::isPiercekillMedalEarned(std::span<const KillingHit> hits, std::size_t curIndex,
                                               const void* thisPlayer) const {
    return type == MedalType::PierceKill && hits[curIndex].attacker == thisPlayer &&
           completesShot(hits, curIndex, true);
}

const RewardSet* KillFeedMedalDef::getRewardSet(std::int32_t region) const {
    if (region < 0) return debugRegionReward ? &*debugRegionReward : nullptr;
    const auto place = static_cast<std::size_t>(region);
    return place < regionAwards.size() && regionAwards[place] ? &*regionAwards[place] : nullptr;
}

} // namespace ZOL
