// Small awards for notable kills, and what the camera does with the last shot of a mission.
#pragma once

#include "core/ASMap.h"
#include "defs/RewardSet.h"
#include "shooter/defs/BulletDef.h"
#include "shooter/defs/ShooterConditions.h"

#include <optional>
#include <span>

namespace ZOL {

// A killing hit, as far as medals look at it.
struct KillingHit {
    const void* attacker = nullptr;
    std::optional<std::int32_t> targetCategories; // none: no target was hit
    SFix damageTaken;
    std::string_view damageType;
    std::int32_t attackFlags = 0;
    const ShooterColliderDef* collider = nullptr; // null when the data don't know it

    // Hits of one shot have this in common.
    std::int32_t shot() const { return attackFlags & 0x1FFFFFFF; }
};

class KillFeedMedalDef {
public:
    enum class MedalType : std::int32_t { Default, KillStreak, MultiKill, PierceKill };

    class TargetHitCondition {
    public:
        enum class SubCondition : std::int32_t {
            Unknown,
            ColliderID,
            ColliderShotType,
            DamageType,
            DamageTaken,
            AttackFlags,
            HitTargetCategory,
        };

        TargetHitCondition() = default;
        explicit TargetHitCondition(const ASObject& data);
        bool IsConditionTrue(const KillingHit& hit) const;

        SubCondition subCond = SubCondition::Unknown;
        Value value;
        ShooterConditions::ComparisonType compareType = ShooterConditions::ComparisonType::Equal;
    };

    void readMore(const ZOLCore::Reader& read);

    bool isHitFilterTrue(const KillingHit& hit) const; // all conditions hold
    bool isIndividualMedalEarned(const KillingHit& hit) const {
        return type == MedalType::Default && isHitFilterTrue(hit);
    }
    bool isKillstreakMedalEarned(std::int32_t killstreak) const {
        return type == MedalType::KillStreak && killstreak >= reqKillCount;
    }
    // The hit at `curIndex` brings its shot to the number of kills, which a later one goes beyond.
    bool isMultikillMedalEarned(std::span<const KillingHit> hits, std::size_t curIndex) const;
    bool isPiercekillMedalEarned(std::span<const KillingHit> hits, std::size_t curIndex, const void* thisPlayer) const;

    // Of a mission in this region; below 0 it is one for tests. Null: none.
    const RewardSet* getRewardSet(std::int32_t region) const;

    Text id;
    MedalType type = MedalType::Default;
    std::int32_t reqKillCount = 0;
    Text iconName; // empty or "none": it has none
    float duration = 0;
    Text localeID;
    std::vector<TargetHitCondition> hitConditions;
    bool hasTargetHitCategoryCond = false;
    std::vector<std::optional<RewardSet>> regionAwards;
    std::optional<RewardSet> debugRegionReward;

    REFLECTED(KillFeedMedalDef);

private:
    bool completesShot(std::span<const KillingHit> hits, std::size_t curIndex, bool sameAttacker) const;
};
const QuenCore::EnumTable& enumOf(KillFeedMedalDef::MedalType);
const QuenCore::EnumTable& enumOf(KillFeedMedalDef::TargetHitCondition::SubCondition);

// The camera's flight behind a bullet.
class KillCamParams {
public:
    enum class PreImpactAction : std::int32_t { Default, Seperate };
    enum class OutroAction : std::int32_t { None, TrackRagdolls };

    float spinSpeed = 0;
    Text introAnim;
    float introDist = 0, introMiddleLerpTime = 0;
    Text middleAnim;
    float middleSpeed = 0, middleAccel = 0, middleMaxSpeed = 0;
    Text preImpactAnim;
    float preImpactDist = 0;
    PreImpactAction preImpactAction = PreImpactAction::Default;
    float middlePreImpactLerpTime = 0, outroTime = 0;
    OutroAction outroAction = OutroAction::None;

    REFLECTED(KillCamParams);
};
const QuenCore::EnumTable& enumOf(KillCamParams::PreImpactAction);
const QuenCore::EnumTable& enumOf(KillCamParams::OutroAction);

} // namespace ZOL
