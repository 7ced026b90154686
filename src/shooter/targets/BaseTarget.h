// All that can be hit in a mission, the player included: where it is, how healthy, and how hits change that.
#pragma once

#include "core/FixedVector3.h"
#include "shooter/defs/ShootReplay.h"
#include "shooter/mission/MissionObject.h"
#include "shooter/targets/TargetHitResult.h"

namespace ZOL {

class MovementSlots;
class ShooterModel;

class BaseTarget : public MissionObject {
public:
    static constexpr const char* kTypeName = "BaseTarget";

    // What an attack brings along. What is left out is none.
    struct AttackInfo {
        SFix damage;
        Text damageType;
        BaseTarget* attacker = nullptr;
        engine::Collider* collider = nullptr;
        std::optional<engine::Vector3> hitPoint, hitDirection;
        std::int32_t attackFlags = 0;
        const BulletDef* bulletDef = nullptr;
        std::optional<engine::Vector3> hitNormal;
    };

    explicit BaseTarget(ShooterManager& manager);
    ~BaseTarget() override;

    bool IsDead() const { return curHealth <= SFix::Zero; }
    bool WillBeDead() const { return projectedHealth <= SFix::Zero; } // by hits that are on their way

    void Attack(const AttackInfo& attack) { ApplyAttackResult(GetAttackResult(attack)); } // at once
    void ApplyAttackResult(const TargetHitResult& hitResult);
    void Kill();

    virtual bool isMoving() const { return false; }
    virtual std::int32_t getCatFlags() const { return 0; } // bits of TargetCategories
    virtual std::string getTypeID() const = 0;
    virtual FixedVector3 getCenterPosition() const { return curPos; }
    virtual float getRadius() const { return 0; }
    virtual FixedVector3 getHeadPosition() const { return curPos; }
    virtual ShooterModel* getPrimaryModel() const { return nullptr; }

    // What the attack would do. Changes nothing but the recording.
    virtual TargetHitResult GetAttackResult(const AttackInfo& attack);
    virtual void OnHit(const TargetHitResult&) {}
    virtual void OnDeath(const TargetHitResult&) {} // after OnHit, once
    virtual void NotifyFocusAttack(BaseTarget* /*attacker*/) {}
    virtual void NotifyDidKill(const TargetHitResult&) {} // its own hit will kill
    // This hit will kill it. Gives those that its death causes.
    virtual std::vector<TargetHitResult> NotifyDeathPending(const TargetHitResult& killingResult);

    ShootStateFrame Serialize() const { return {id, WillBeDead() ? projectedHealth : curHealth}; }
    std::string ToString() const override { return getTypeID() + " " + std::to_string(id); }

    std::uint16_t id = 0; // in the recording
    FixedVector3 curPos;
    engine::Quaternion curRot;
    SFix curHealth, maxHealth;
    SFix projectedHealth; // after the hits that are made and not yet applied
    std::shared_ptr<MovementSlots> moveSlots;

protected:
    std::int32_t _killingHitResult = -1; // the hit that has been chosen to kill it
};

} // namespace ZOL
