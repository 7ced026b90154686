// Plays in place of a player's thumbs: turns to the nearest enemy's head, no faster than a thumb would, and shoots when
// it is in the middle.
#pragma once

#include "shooter/player/ShooterPlayer.h"
#include "shooter/targets/Target.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

class Marksman {
public:
    static constexpr float kTurn = 180;       // degrees a second
    static constexpr float kHeadSize = 0.12f; // m

    void play(ShooterManager& mission, float dt) const {
        ShooterPlayer& player = *mission.thisPlayer;
        const Target* const target = nearest(mission);
        if (!target) return;
        WeaponEquip& weapon = *player.getWeapon();
        const bool isForSights = weapon.statsDef()->maxZoom >= 3;
        if (isForSights && !player.isScoped()) {
            if (!weapon.IsScopeZooming()) player.goScoped(false);
            return;
        }
        const engine::Vector3 way = engine::Vector3(target->getHeadPosition()) - player.headPos;
        const engine::Vector3 wanted = engine::Quaternion::look(way).toEuler(), now = player.getRotation();
        engine::Vector3 turn{halfTurn(wanted.x - now.x), halfTurn(wanted.y - now.y), 0};
        const float angle = turn.length();
        if (angle > kTurn * dt) turn *= kTurn * dt / angle;
        player.lookDirection += turn;
        if (angle < kHeadSize / way.length() / engine::kRadians) player.fire();
    }

private:
    static float halfTurn(float degrees) { return std::remainder(degrees, 360.0f); }
    static const Target* nearest(const ShooterManager& mission) {
        const auto distance = [&](const Target* target) {
            return engine::distance(engine::Vector3(target->getHeadPosition()), mission.thisPlayer->headPos);
        };
        const Target* best = nullptr;
        for (const Target* target : mission.getTargets())
            if (target->isEnemy() && !target->IsDead() && !target->WillBeDead() && !target->escaped &&
                !target->disabled && (!best || distance(target) < distance(best)))
                best = target;
        return best;
    }
};

} // namespace ZOL
