// All in a mission that can be shot, but for the player: the dead, soldiers, survivors, crates, barrels. This is what
// they have in common. How each kind behaves stands in its own class, which TargetTypes.h makes by name.
//
// In each step of the mission it thinks (logicUpdate) and moves (posUpdate). When it dies, its body stays for a while
// as a model of the mission's pool, and others use that again.
#pragma once

#include "platform/engine/physics/Collider.h"
#include "render/GameAudioManager.h"
#include "shooter/defs/ShooterDefs.h"
#include "shooter/defs/TargetDef.h"
#include "shooter/mission/STimer.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/model/InternalRenderer.h"
#include "shooter/model/ShooterModel.h"
#include "shooter/targets/AlertIconInfo.h"
#include "shooter/targets/BaseTarget.h"

#include <map>

namespace ZOL {

namespace SHGameComps {
class ActionIconGroup;
}

struct TargetCollider {
    engine::Ref<engine::Collider> collider;
    int layer = 0; // of ShooterManager's; the ignored ones are the limbs of the fallen
    bool isBlock = false, isInternal = false;
    engine::Ref<engine::SceneObject> debugVisObject;
};

class Target : public BaseTarget, public AnimatedTarget {
public:
    static constexpr const char* kTypeName = "Target";

    // A group that sends more when this one escapes or attacks.
    struct GroupSpawn {
        SGroup* group;
        std::int32_t spawnCount;
    };

    using DefRef = std::shared_ptr<const TargetDef>;

    Target(ShooterManager& manager, DefRef def);
    ~Target() override;
    // Once, right after it was made. `rules` is its record in the mission's file, or null; angles are in degrees;
    // without a forced id it has the record's.
    virtual void init(std::uint16_t givenID, const ObjectRef& rules, const FixedVector3& pos,
                      const engine::Vector3& rot, ShooterID forcedId);
    virtual void Destroy(); // at the mission's end

    // ---- what it is
    const DefRef targetDef;
    ShooterID logicId;
    std::string editorName; // for the log
    ObjectRef rules;
    ObjectRef inputData = ASObject::make(); // what mission and definition say about this one
    std::string getTypeID() const override { return targetDef->id.str(); }
    std::int32_t getCatFlags() const override { return targetDef->categoryFlags; }
    bool isFriendly() const { return has(TargetCategories::Friendly); }
    bool isNeutral() const { return has(TargetCategories::Neutral); }
    bool isEnemy() const { return has(TargetCategories::Enemy); }
    std::int32_t canAttackCategories = -1; // bits of those that may attack it
    TargetingCategory targetingCategory = TargetingCategory::Default;
    const TargetAttackDef* getAttackByName(std::string_view name) const;

    // ---- on screen
    const std::string& localeName();
    std::int32_t getDisplayLevel() const { return _displayLevel; }
    std::int32_t getDisplayRank() const { return targetDef->displayRank; }
    bool isLevelDisplayed() const { return !targetDef->noLevelDisplay; }
    bool isHealthShown() const { return !targetDef->isHealthBarHidden; }
    bool canLifeSteal() const { return targetDef->canLifeSteal; }
    SFix getExtraLifeSteal() const { return targetDef->extraLifeSteal; }
    engine::Vector3 fixPropBarOffset;
    bool healthBarBound = false; // by the screen
    bool canShowAlertIcon = false;
    SHGameComps::AlertIconInfoRef alertIconInfo;
    engine::SceneObject* alertIconAttachBone() const { return _alertIconAttachBone; }

    // ---- being there. Disabled ones no longer think; escaped ones aren't there any more.
    bool disabled = false, escaped = false, retreatEscaped = false;
    virtual void Disable();
    virtual void Enable();
    void escape();
    void setActive(bool active); // its weak spots
    // The models of later waves are others' until the wave comes.
    void StealAssets();
    void RestoreAssets();
    void activateGroupSpawns(const std::vector<GroupSpawn>& spawns);
    std::vector<GroupSpawn> onExitGroupSpawns, attackGroupSpawns;

    // ---- each step
    virtual void update(SFix dt);
    virtual void logicUpdate(SFix dt); // while it lives
    virtual void stepDead(SFix) {}     // all that the dead still do, but for their last motion
    virtual void posUpdate(SFix dt);
    virtual void visUpdate(SFix interpVal); // each drawn frame
    virtual void onShootEvent(const ShootEvent&) {}
    void updateSlots();

    // ---- place
    engine::Vector3 lastPos; // at the beginning of the last step
    engine::Quaternion lastRot;
    engine::Vector3 interpPos; // where it is drawn
    engine::Quaternion interpRot;
    FixedVector3 lastUpdatePos;
    engine::Vector3 position() const { return engine::Vector3(curPos); }
    engine::Vector3 getForwardDir() const { return curRot * engine::Vector3::forward; }
    FixedVector3 getCenterPosition() const override;
    FixedVector3 getHeadPosition() const override;
    float getRadius() const override { return targetDef->radius; }

    // True when it faces there now. Without a speed it turns as fast as its kind does.
    bool rotateTowardsTarget(const BaseTarget* target, SFix dt);
    bool rotateTowards(const engine::Quaternion& rotation, SFix dt) {
        return rotateTowards(rotation, dt, targetDef->rotSpeed);
    }
    bool rotateTowards(const engine::Quaternion& rotation, SFix dt, float speedDegrees);
    bool isFacingTarget(const BaseTarget& target) const;

    // ---- marked by the player, who keeps his view on it
    SFix tagMeter; // to 1
    bool tagging = false, tagged = false;
    virtual void tagUpdate(SFix dt);
    void removeTag() { tagging = tagged = false; }

    // ---- being alert
    SFix alertDuration, alertAnimStartTime;
    std::optional<STimer> aliveSfxTimer;
    virtual bool isVisiblyAlerted() const { return false; }
    virtual STimer* getAlertTimer();
    virtual STimer* getAbilityTimer();

    // ---- hits
    TargetHitResult GetAttackResult(const AttackInfo& attack) override;
    void OnHit(const TargetHitResult& hitResult) override;
    void OnDeath(const TargetHitResult& hitResult) override;
    SFix getColliderHitModifier(const engine::Collider* collider, const Text& damageType) const;
    const TargetCollider* findColliderData(const engine::Collider* collider) const;
    bool IsRagdolled() const { return _isRagdolled; }
    virtual void resetMultipliers() { _armourMultiplier = SFix::One; }

    // ---- weak spots; without a group it has none
    std::shared_ptr<SHGameComps::ActionIconGroup> actionGroup;
    bool enableActionIcons = false, enableWeakspots = false;
    std::int32_t numWeakspots = 1;
    std::map<std::string, Text> actionIDs; // what it calls its sequences of them
    SFix getDamagePerWeakspot() const { return maxHealth / SFix(float(numWeakspots)); }
    virtual void OnActionIconHit(SHGameComps::UIActionIcon&, const TargetHitResult&) {}
    virtual void OnActionIconGroupFinished(const Text& /*groupName*/, SHGameComps::UIActionIcon& /*lastHitIcon*/,
                                           const TargetHitResult& /*lastHitRes*/) {}
    virtual void OnActionIconTimeout(SHGameComps::UIActionIcon&) {}

    // ---- models
    std::vector<ShooterModelPtr> models, staticModels; // the first is the body; none while they are lent
    std::vector<std::shared_ptr<const ShooterModelDef>> modelDefs;
    std::vector<std::shared_ptr<const ShooterAnimSoundDef>> animDefs;
    std::vector<TargetCollider> colliders;
    ShooterModel* getPrimaryModel() const override { return models.empty() ? nullptr : models.front().get(); }
    static ShooterModelPtr createTargetModel(ShooterManager& manager, const TargetDef& targetDef,
                                             const ShooterModelDef& modelDef, bool isPrimary);
    engine::SceneObject* getBone(std::string_view id);
    // Only the coarse colliders count until a ray has met one of them.
    void dirtyColliders();
    bool needColliderUpdate() const { return _collidersDirty; }
    void colliderUpdate();
    void InstinctTest(const engine::Ray& ray); // shows what is inside, where the ray passes
    void DrawColliders();                      // for developers
    void HideColliders();

    // ---- motions and sounds, drawn from pools. All models play along.
    static constexpr float kNoMagnitude = -1; // the clip's own speed
    void playAnim(std::string_view anim);
    void playAnimFromPool(std::string_view pool, bool force = false, float targetMagnitude = kNoMagnitude);
    const std::string* playAnimFromCustomPool(const std::vector<std::string>& animPool, std::string_view poolName);
    void addAnimFromPool(std::string_view pool);
    virtual void playDeathAnim(std::string_view pool);
    void stopAnims();
    bool hasAnimPool(std::string_view pool) const;
    float getAnimPoolDuration(std::string_view pool) const;
    float getAnimDuration(std::string_view anim) const override;
    float getAnimDuration() const;
    std::string getAnimName() const;
    std::string getCurPoolName() const;
    bool isPrimaryModel(const ShooterModel* model) const { return model && model == getPrimaryModel(); }
    // The clip whose way fits best is stretched until it fits. The way is one in the world.
    struct Axes {
        bool x, y, z;
    };
    bool playRootMoveAnim(std::string_view pool, Axes axes, const engine::Vector3& nodeDelta,
                          const std::vector<std::string>& customPool = {});
    bool playRootMoveAnimDirect(std::string_view animToPlay, Axes axes, const engine::Vector3& nodeDelta);
    SoundPlaybackNodePtr playSoundFromPool(std::string_view poolName);
    SoundPlaybackNodePtr playSoundFromCustomPool(const std::vector<std::string>& pool);
    SoundPlaybackNodePtr playSound(const std::string& evName); // a variant for its faction and gender, if there is one

    // ---- for developers
    void logErrorTarget(const std::string& message) const override;
    void throwError(const std::string& message);
    virtual std::string GetStateAsString() const { return "Please Hook Up"; }

protected:
    void live(SFix dt);
    void giveModelsBack();
    virtual void throwError() {}
    virtual void onEscape() {}
    virtual void onModelsMade() {} // at the beginning, and when it gets them back
    virtual void OnPoolModelDeath();
    // The first effect of the list where the shot struck.
    void showImpact(const ArrayRef& effects, const TargetHitResult& hitResult, const engine::Vector3& lookAlong);
    void _doRagdoll(const TargetHitResult& hitResult);

    // What mission and definition say, read leniently.
    bool isSet(std::string_view key) const;
    std::int32_t wholeNumber(std::string_view key) const;
    float number(std::string_view key) const;
    SRange range(std::string_view key) const { return SRange::Parse(inputData->get(key)); }
    Text text(std::string_view key) const; // null for what is no text

    const ShooterModelDef* primaryModelDef() const { return modelDefs.empty() ? nullptr : modelDefs.front().get(); }
    const std::vector<std::string>* animPool(std::string_view pool) const;

    BaseTarget* _curTarget = nullptr; // whom it attacks
    SFix _stateTimer;                 // runs down
    SFix _armourMultiplier = SFix::One;
    bool _isRagdolled = false;
    engine::Ref<engine::SceneObject> _headBone;

private:
    bool has(TargetCategories category) const { return targetDef->categoryFlags & bitOf(category); }
    void mergeInput();
    void readHealth();
    void readScreenInput();
    void chooseModels();
    std::shared_ptr<const ShooterModelDef> chooseModel(std::size_t slot);
    std::vector<GroupSpawn> _deserialiseGroupSpawn(std::string_view key) const;
    void loadEffects(bool isNeeded);
    std::vector<std::string> ownEffects() const;

    SFix damageOf(const AttackInfo& attack) const;
    SFix strikeActionIcons(const AttackInfo& attack, SFix damage, std::vector<SHGameComps::UIActionIcon*>& struck);
    template<class Use>
    void eachRagdollBody(const Use& use);
    void pushWhereHit(const TargetHitResult& hitResult);
    void watchFall();

    void _initModels();
    void forgetModels(); // they have gone to others
    ShooterModelPtr makeModel(std::size_t slot);
    bool placeModel(std::size_t slot, ShooterModel& model);
    void _postInitPrimary(ShooterModel& model);
    void placeFeedingProp();
    void fillColliders();
    void addCollider(engine::Collider& collider, bool isPrimary);
    void addInternal(engine::Collider& collider);
    bool _canMergeColliders(std::size_t model) const;
    bool _isInternalRendererEnabled() const;
    bool _getStaticLocatorOffset(std::string_view animPoolName, const Text& locatorName, engine::Vector3& posOffset,
                                 engine::Quaternion& rotOffset);
    void _drawShadow();

    std::shared_ptr<const ShooterAnimSoundDef> _getAnimDef(const Text& defaultAnimSet, bool useOverride) const;

    std::vector<std::shared_ptr<const ShooterModelDef>> _ownDefs; // of each of `models`
    std::vector<InternalRenderer> _internalRenderers;
    std::vector<std::string> _primaryRagdollColliders;
    std::map<std::string, engine::Ref<engine::SceneObject>, std::less<>> namedBones;
    engine::Ref<engine::SceneObject> _alertIconAttachBone;
    engine::Ref<engine::SceneObject> _falling;                       // hips of a limp body, until they hit the ground
    std::map<std::string, std::string, std::less<>> _forcedPoolAnim; // pool → the clip that it always plays
    bool _collidersDirty = false, _hasAreaColliders = false, _createdFeedingProp = false;
    std::int32_t _feedingPropType = 0; // from 1 on; 0: none
    std::int32_t _displayLevel = 1;
    Text _originLocaleName;
    std::string _localeName;
    std::vector<ResourcePtr> _effects;
};

} // namespace ZOL
