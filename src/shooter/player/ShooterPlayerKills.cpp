// What the player's kills bring him: health, medals, a place in the statistics.
#include "shooter/mission/ShooterManager.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/targets/Target.h"

namespace ZOL {

void ShooterPlayer::NotifyDidKill(const TargetHitResult& hitResult) {
    const auto* target = dynamic_cast<const Target*>(hitResult.hitTarget);
    if (!target) return;
    const ShooterDefs& defs = *shooterManager.defs;
    if (target->isEnemy()) {
        _curKillstreak++;
        _killstreakTimer = defs.killstreakExpireDuration;
        if (_curKillstreak >= defs.maxKillstreakCount) KillstreakConsume();
    }
    if (IsDead() || !target->canLifeSteal()) return; // a shot may outlive him
    SFix amount = _lifeSteal + target->getExtraLifeSteal();
    if (const auto collider = defs.colliders[hitResult.colliderName()]) {
        if (collider->IsVitalShot())
            amount *= _lifeStealVitalMult;
        else if (collider->IsSkillShot())
            amount *= _lifeStealSkillMult;
    }
    const SFix before = curHealth;
    curHealth = std::min(curHealth + amount, maxHealth);
    stats.healthRecovered += curHealth - before;
}

// Of those that the streak has earned, only the medal that pays best.
void ShooterPlayer::KillstreakConsume() {
    std::shared_ptr<const KillFeedMedalDef> best;
    std::int64_t mostPay = 0;
    for (const auto& medal : shooterManager.defs->killFeedMedalDefs) {
        if (!medal->isKillstreakMedalEarned(_curKillstreak)) continue;
        const RewardSet* reward = medal->getRewardSet(shooterManager.curMission->region);
        const std::int64_t pay = reward ? reward->cur.sSoftC().val : 0;
        if (pay <= mostPay) continue;
        mostPay = pay;
        best = medal;
    }
    if (best) shooterManager.addMedal(best);
    _curKillstreak = 0;
    _killstreakTimer = -SFix::One;
}

void ShooterPlayer::CheckKillingHits() {
    for (const auto& weapon : weapons) {
        const std::vector<KillingHit>& hits = weapon->killingHits;
        std::ptrdiff_t mostOfAShot = 0;
        for (std::size_t i = weapon->lastProcessedKillingHit; i < hits.size(); i++) {
            const auto isOfSameShot = [&](const KillingHit& hit) { return hit.shot() == hits[i].shot(); };
            mostOfAShot =
                std::max(mostOfAShot, 1 + std::count_if(hits.begin(), hits.begin() + std::ptrdiff_t(i), isOfSameShot));
            for (const auto& medal : shooterManager.defs->killFeedMedalDefs)
                if (medal->isIndividualMedalEarned(hits[i]) || medal->isMultikillMedalEarned(hits, i) ||
                    medal->isPiercekillMedalEarned(hits, i, static_cast<const BaseTarget*>(this)))
                    shooterManager.addMedal(medal);
        }
        if (mostOfAShot >= 2) stats.numMultikills++;
        weapon->lastProcessedKillingHit = hits.size();
    }
}

void ShooterPlayer::OnHitTargetColliderPending(BaseTarget&, const ShooterColliderDef& colliderDef, bool justKilled) {
    if (!justKilled) return;
    if (getWeapon() && (colliderDef.IsVitalShot() || colliderDef.IsSkillShot())) getWeapon()->refreshAbility();
    const auto count = [this](std::int32_t shotType) {
        stats.numVitalshots += shotType == ShooterColliderDef::kVitalShot;
        stats.numSkillshots += shotType == ShooterColliderDef::kSkillShot;
        stats.numHeadshots += shotType == ShooterColliderDef::kHeadShot;
    };
    count(colliderDef.shotType);
    for (const std::int32_t more : colliderDef.extraShotTypeStats) count(more);
}

float ShooterPlayer::getAccuracy() const {
    std::int32_t fired = 0, hit = 0;
    for (const auto& weapon : weapons) {
        fired += weapon->stats.shotsFired;
        hit += weapon->stats.shotsHit;
    }
    return fired > 0 ? float(hit) / float(fired) : -1;
}

} // namespace ZOL
