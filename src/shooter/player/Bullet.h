// A shot that lives for more than a step: it flies, or explodes, or only looks as if it flew. What a ray decides at
// once needs none.
//     auto bullet = std::make_shared<Bullet>(mission, data, definition);
//     mission.addBullet(bullet);             // which updates it, and lets go of it when that says so
// Those that fly are moved and resolved by the mission, which knows what they hit; this moves their models.
#pragma once

#include "shooter/defs/BulletDef.h"
#include "shooter/mission/BulletData.h"
#include "shooter/model/ShooterModel.h"

namespace ZOL {

class BulletTrail;
class ShooterManager;
class WeaponEquip;

class Bullet {
public:
    struct BulletCollider {
        engine::Ref<engine::Collider> collider;
        int layer = 0;        // of ShooterManager's
        bool isBlock = false; // shots end there
    };

    Bullet(ShooterManager& manager, std::shared_ptr<BulletData> bData, std::shared_ptr<const BulletDef> bDef);
    ~Bullet();
    void Destroy(); // its models serve others

    void InitUpdate();    // once it has been added to the mission
    bool Update(SFix dt); // true: it is over
    void OnHit() { isRemovalScheduled = true; }

    // Flies to a target that has been decided on.
    void MakeVisual(BaseTarget* target, const engine::Vector3& targetPos, bool enableDamage);
    // Follows what has happened already.
    void MakeScripted(std::vector<BulletHitData> hitDataList);
    float getScriptTime() const; // share of the way between two of its points
    const BulletCollider* findColliderData(const engine::Collider* collider) const;
    void SetBonusRotation(const engine::Quaternion& addRot) { _bonusRotation = addRot; }

    WeaponEquip* parentWeapon = nullptr;
    const std::shared_ptr<BulletData> bulletData;
    const std::shared_ptr<const BulletDef> bulletDef;
    BulletType type;
    SFix timeAlive;
    bool isRemovalScheduled = false;
    std::vector<BulletCollider> colliders; // none unless it can be hit
    std::shared_ptr<BulletTrail> trail;
    float curRadius = 0;                      // of the explosion
    std::vector<TargetHitResult> pendingHits; // by it, decided and not yet applied
    std::size_t numBooked = 0;                // of them, together with the shot that has set it off

    std::vector<BulletHitData> hitScript;
    int lastScriptIndex = -1; // up to here the mission has applied its hits
    int curScriptIndex = -1;

    BaseTarget* visualTarget = nullptr;
    engine::Vector3 visualInitPos, visualTargetPos;
    float visualTargetDistance = 0;
    bool visualDamageEnabled = false;

private:
    void createModels();
    void _genColliders();
    bool moveModels(SFix dt);
    bool showExplosion() const;
    bool updateExplosion(SFix dt);
    bool updateGrowingExplosion(SFix dt);
    bool updateVisual(SFix dt);
    bool updateVisualTimed();
    bool updateScripted(SFix dt);
    bool _advanceScript();
    void _resolveExplosion();
    void _applyExplosion();
    void DoVisualDamage() const;
    engine::Vector3& place() { return bulletData->ray.origin; }

    ShooterManager& shooterManager;
    std::vector<ShooterModelPtr> _models;
    engine::Quaternion _bonusRotation;
    bool _destroyed = false;

    engine::Vector3 _previousScriptPos, _nextScriptPos;
    SFix _previousScriptTime, _nextScriptTime;
};

} // namespace ZOL
