// Plays as people do with a thumb on glass: notices somebody after a moment, turns to the nearest whom he sees, misses
// by some degrees, looks again, and shoots all the while.
#pragma once

#include "core/Chance.h"
#include "platform/engine/physics/Physics.h"
#include "shooter/hud/UIActionIcon.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/targets/ActionIconGroup.h"
#include "shooter/targets/Target.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

class Thumbs {
public:
    struct Habits {
        float turn, error; // degrees, the first in a second; sights make both smaller
        float surprise;    // s
        bool isPractised;  // uses sights and the weapon's power, and loads in time
        bool aimsAtHeads;
    };
    static constexpr Habits kBeginner = {45, 6, 1.5f, false, false};
    static constexpr Habits kOrdinary = {100, 2.5f, 0.7f, true, false};
    static constexpr Habits kGood = {150, 1, 0.4f, true, true};

    Thumbs(const Habits& habits, std::int64_t seed) : habits_(habits), chance_(std::uint64_t(seed)) {}

    void play(const ShooterManager& mission, float dt) {
        ShooterPlayer& player = *mission.thisPlayer;
        WeaponEquip& weapon = *player.getWeapon();
        float distance = kNobody;
        const Target* const target = nearest(mission, distance);
        if (target != last_) wait_ = habits_.surprise;
        last_ = target;
        if (habits_.isPractised && distance > kFar && weapon.curAmmo * 2 < weapon.statsDef()->ammo) player.reload();
        if (!target || (wait_ -= dt) > 0) return;

        const bool isForSights = weapon.statsDef()->maxZoom >= 3;
        if (isForSights && !player.isScoped()) {
            if (!weapon.IsScopeZooming()) player.goScoped(false);
            return;
        }
        if (habits_.isPractised) {
            if (distance < kNear && player.canUseAbility() && !player.IsAbilityActive()) player.toggleAbility();
            if (!isForSights && !weapon.IsScopeZooming() && player.canZoom() &&
                (player.isScoped() ? distance < kNear : distance > kFar))
                player.toggleZoom();
        }
        aim(player, *target, dt);
    }

private:
    static constexpr float kAimsAnew = 0.4f;                      // s
    static constexpr float kNear = 10, kFar = 15, kNobody = 1000; // m

    void aim(ShooterPlayer& player, const Target& target, float dt) {
        if ((sinceAim_ += dt) > kAimsAnew) {
            sinceAim_ = 0;
            error_ = {chance_.real(-habits_.error, habits_.error), chance_.real(-habits_.error, habits_.error), 0};
        }
        const float zoom = std::max(player.getZoomLevel(), 1.0f);
        const engine::Vector3 wanted =
            engine::Quaternion::look(placeOn(target) - player.headPos).toEuler() + error_ / zoom;
        const engine::Vector3 now = player.getRotation();
        engine::Vector3 turn{halfTurn(wanted.x - now.x), halfTurn(wanted.y - now.y), 0};
        const float angle = turn.length(), most = habits_.turn * dt / zoom;
        if (angle > most) turn *= most / angle;
        player.lookDirection += turn;
        if (angle < (habits_.error + 2) / zoom) player.fire();
    }
    static float halfTurn(float degrees) { return std::remainder(degrees, 360.0f); }
    engine::Vector3 placeOn(const Target& target) const {
        if (target.actionGroup && !target.actionGroup->activeIcons.empty())
            return target.actionGroup->activeIcons.front()->worldPos();
        return engine::Vector3(habits_.aimsAtHeads ? target.getHeadPosition() : target.getCenterPosition());
    }
    // To him, or to somebody whom he looks after. He doesn't let go of one for another who is a step nearer.
    const Target* nearest(const ShooterManager& mission, float& distance) const {
        const engine::Vector3 eyes = mission.thisPlayer->headPos;
        const Target* best = nullptr;
        float least = kNobody;
        for (const Target* target : mission.getTargets()) {
            if (!target->isEnemy() || isGone(*target)) continue;
            float away = engine::distance(target->position(), eyes);
            for (const Target* other : mission.getTargets())
                if (other->isFriendly() && !isGone(*other))
                    away = std::min(away, engine::distance(target->position(), other->position()));
            const float felt = target == last_ ? away / 2 : away;
            if (felt >= least || !isSeen(*target, eyes)) continue;
            least = felt;
            distance = away;
            best = target;
        }
        return best;
    }
    static bool isGone(const Target& target) { return target.IsDead() || target.escaped || target.disabled; }
    static bool isSeen(const Target& target, engine::Vector3 eyes) {
        const engine::Vector3 way = engine::Vector3(target.getHeadPosition()) - eyes;
        return !engine::Physics::castRay({eyes, way.normalized()}, way.length(),
                                         engine::LayerMask::of(engine::kLayerDefault));
    }

    const Habits habits_;
    Chance chance_;
    const Target* last_ = nullptr;
    engine::Vector3 error_;
    float wait_ = 0, sinceAim_ = 0; // s
};

} // namespace ZOL
