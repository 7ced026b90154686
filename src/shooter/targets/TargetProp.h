// Things that can be shot to pieces, and in the way of those who walk until then.
#pragma once

#include "shooter/targets/Target.h"

namespace ZOL {

class Bullet;
class CheapObstacle;

class TargetProp : public Target {
public:
    static constexpr const char* kTypeName = "TargetProp";

    using Target::Target;
    ~TargetProp() override;
    void init(std::uint16_t givenID, const ObjectRef& rules, const FixedVector3& pos, const engine::Vector3& rot,
              ShooterID forcedId) override;
    void OnDeath(const TargetHitResult& hitResult) override;
    std::string GetStateAsString() const override { return {}; }

    std::shared_ptr<CheapObstacle> obstacle; // null for what has no size
    bool autoKillObstacle = true;            // with its death

protected:
    void removeObstacle();
};

// Explodes when it dies, at once or after its fuse, and may set off others.
class TargetBarrel : public TargetProp {
public:
    static constexpr const char* kTypeName = "TargetBarrel";

    using TargetProp::TargetProp;
    void init(std::uint16_t givenID, const ObjectRef& rules, const FixedVector3& pos, const engine::Vector3& rot,
              ShooterID forcedId) override;
    void Destroy() override;

    void OnHit(const TargetHitResult&) override {}
    void OnDeath(const TargetHitResult& hitResult) override;
    std::vector<TargetHitResult> NotifyDeathPending(const TargetHitResult& killingResult) override;
    void stepDead(SFix dt) override; // its fuse burns

protected:
    void onModelsMade() override;
    void OnPoolModelDeath() override {} // its wreck stays

private:
    void loadBlasts(bool isNeeded);
    std::shared_ptr<Bullet> _explode(const std::optional<TargetHitResult>& attributeResult);
    void _switchToDestroyedVisual();
    void burn(const TargetHitResult& hitResult);
    WeaponEquip* weaponBehind(const TargetHitResult& hitResult) const;

    SFix _delayTimer;
    bool _exploded = false, _hasDelayedExplosion = false;
    std::optional<TargetHitResult> _delayExplosionKillResult;
    WeaponEquip* _litBy = nullptr; // its blast counts for this weapon
    std::vector<ResourcePtr> _blasts;
};

} // namespace ZOL
