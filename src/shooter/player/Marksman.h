// Plays in place of a player's thumbs: turns to the nearest enemy's head, or to his weak spot, no faster than a thumb
// would, and shoots when it is in the middle.
#pragma once

#include "shooter/hud/UIActionIcon.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/targets/ActionIconGroup.h"
#include "shooter/targets/Target.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

class Marksman {
public:
    static constexpr float kTurn = 180;        // degrees a second
    static constexpr float kHeadSize = 0.12f;  // m
    static constexpr float kNearBarrel = 2.5f; // m

    // Also uses his weapon's power, hits the hearts that it shows, and shoots barrels when somebody passes them.
    bool showsOff = false;

    void play(ShooterManager& mission, float dt) const {
        ShooterPlayer& player = *mission.thisPlayer;
        Target* const target = nearest(mission);
        if (!target) return;
        WeaponEquip& weapon = *player.getWeapon();
        const bool isForSights = weapon.statsDef()->maxZoom >= 3;
        if (isForSights && !player.isScoped()) {
            if (!weapon.IsScopeZooming()) player.goScoped(false);
            return;
        }
        if (showsOff && player.canUseAbility() && !player.IsAbilityActive()) player.toggleAbility();
        const engine::Vector3 way = aimOf(*target, mission) - player.headPos;
        const engine::Vector3 wanted = engine::Quaternion::look(way).toEuler(), now = player.getRotation();
        engine::Vector3 turn{halfTurn(wanted.x - now.x), halfTurn(wanted.y - now.y), 0};
        const float angle = turn.length();
        if (angle > kTurn * dt) turn *= kTurn * dt / angle;
        player.lookDirection += turn;
        if (angle < kHeadSize / way.length() / engine::kRadians && weapon.CanFire()) player.fire();
    }

private:
    static float halfTurn(float degrees) { return std::remainder(degrees, 360.0f); }
    engine::Vector3 aimOf(Target& target, const ShooterManager& mission) const {
        if (target.actionGroup && !target.actionGroup->activeIcons.empty())
            return target.actionGroup->activeIcons.front()->worldPos();
        if (showsOff) {
            for (const Target* barrel : mission.getTargets())
                if (barrel->targetDef->classType == TargetClass::TargetBarrel && !barrel->IsDead() &&
                    engine::distance(barrel->position(), target.position()) < kNearBarrel)
                    return engine::Vector3(barrel->getCenterPosition());
            const engine::SceneObject* heart =
                mission.thisPlayer->IsAbilityActive() ? target.getBone("heart") : nullptr;
            if (heart) return heart->position();
        }
        return engine::Vector3(target.getHeadPosition());
    }
    static Target* nearest(const ShooterManager& mission) {
        const auto distance = [&](const Target* target) {
            return engine::distance(engine::Vector3(target->getHeadPosition()), mission.thisPlayer->headPos);
        };
        Target* best = nullptr;
        for (Target* target : mission.getTargets())
            if (target->isEnemy() && !target->IsDead() && !target->WillBeDead() && !target->escaped &&
                !target->disabled && (!best || distance(target) < distance(best)))
                best = target;
        return best;
    }
};

} // namespace ZOL
