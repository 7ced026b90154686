// An animated thing of a shooter mission: a target's body, a prop, the weapon in hand. What it adds to a model:
//   - one clip is the primary one; its travel is taken out of the pose and handed to whoever moves the figure
//   - its pieces can be merged into one mesh, with or without the head
//   - it can go limp
//   - it is put away and used again: see reset
//     ShooterModel body(mission.kitpartRenderers);
//     body.create("Shooter/Targets/target_roamer", {{"target_roamer"}}, nullptr, 20);
//     body.playAnimCrossFade("walk", "walk");
//     body.update(dt);                              // every frame
//     body.getRootMovement(movement, rotation);     // how far the clip went meanwhile
#pragma once

#include "core/SFix.h"
#include "platform/engine/drawing/CullingGroup.h"
#include "platform/engine/physics/RigidBody.h"
#include "render/model/Model.h"
#include "shooter/model/KitpartRenderers.h"

#include <functional>
#include <map>
#include <span>

namespace engine {
class Collider;
}

namespace ZOL {

class BaseTarget;

class ShooterModel : public Model {
public:
    static constexpr std::string_view kRootJointContains = "ROOTSHJnt";
    static constexpr float kFadeTime = 0.3f; // s, between two clips

    // What the primary clip is about.
    struct PrimaryAnimInfo {
        std::string animName, animPool;
        engine::Vector3 lastRootPos;
        engine::Quaternion lastRootRot;
        bool doRootControl = false;
        engine::Vector3 rootMulti, scaleStartToScaleEnd;
        float lastSetMagnitude = -1;

        void reset(std::string_view name, std::string_view pool);
    };

    // Copies of a model that get the same record share their merged meshes.
    explicit ShooterModel(KitpartRenderersPtr kitpartRenderers = std::make_shared<KitpartRenderers>())
        : _kitpartRenderers(std::move(kitpartRenderers)) {}

    bool create(const std::string& resName, const std::optional<Names>& animDefNames, engine::SceneObject* parent,
                int layer) override;
    bool createWithModel(engine::SceneObject* model) override;
    void reset(); // as if it were new
    void destroy() override;

    std::string resourceName;
    bool allowPooling = true;
    int SphereIndex = -1; // among the mission's culling spheres

    // ---- looks
    const std::vector<engine::Ref<GPUSkinRenderer>>& modelRenderersGPU();
    const std::vector<engine::Ref<engine::SkinnedRenderer>>& modelRenderersCPU();
    const std::vector<engine::Ref<engine::MeshHolder>>& meshFilters();
    void setMaterial(const engine::MaterialPtr& material, int index);
    engine::CullingGroup::Sphere Sphere(); // around all meshes, where the figure is now
    bool isVisible() const;
    void setVisible(bool visible);
    void setMeshVisibility(bool enabled); // the object stays on
    bool isMeshesVisible() const { return _isMeshesVisible; }
    void enableManualDraw(bool enabled);
    void enableGlobalLightingFeatures(bool enable);

    // ---- one mesh of many pieces; one merge is shown at a time
    using MergeFilterF = std::function<bool(const GPUSkinRenderer& piece)>;
    void merge(const std::string& mergeName, const MergeFilterF& filter, const ASArray* exclList);
    bool switchToMerge(const std::string& name);
    void deleteMerge(const std::string& name);
    void deleteAllMerges();

    // ---- place and bones
    engine::SceneObject* parentTransform() const { return _parentTransform; }
    void setParentTransform(engine::SceneObject* parent); // stays where it is in the world
    engine::Vector3 getWorldPos() const { return _transform ? _transform->position() : engine::Vector3(); }
    template<class T>
    T* getComponent() const {
        return _model ? _model->get<T>() : nullptr;
    }
    engine::SceneObject* getWorldBone() const { return _worldBone; } // its clips move the figure; null: they don't
    engine::SceneObject* getRootBone() const { return _rootBone; }
    const std::string& worldBonePath() const { return _worldBonePath; }
    engine::SceneObject* findBone(std::string_view boneName);
    engine::SceneObject* findTransform(std::string_view name) const;

    // ---- bodies, which are off while it lives
    const std::vector<engine::Ref<engine::Collider>>& getColliderArr() const { return _colliderArr; }
    const std::vector<engine::Ref<engine::RigidBody>>& getRigidBodies() const { return _rigidArr; }
    void setPhysicsEnabled(bool enabled);
    void setPhysicsEnabledSubset(bool enabled, std::span<const std::string> subset); // those of these names
    void setInterpolationEnabled(bool enabled);

    // ---- clips. False for one that it lacks, and while somebody else moves the model.
    bool playAnim(std::string_view animName) { return playAnim(animName, {}, false); }
    bool playAnim(std::string_view animName, std::string_view poolName, bool restartAnim); // at once
    bool playAnimCrossFade(std::string_view animName, std::string_view poolName) {
        return playAnimCrossFade(animName, kFadeTime, poolName, -1);
    }
    // The speed is set so that the clip travels `targetMagnitude` metres a second; −1: as it is.
    bool playAnimCrossFade(std::string_view animName, float blendTime, std::string_view poolName,
                           float targetMagnitude);
    void updateAnimMagnitude(float targetMagnitude);
    // The clip's travel is stretched along these axes, so that it ends so far from here.
    bool playAnimRootControl(std::string_view animName, bool axisX, bool axisY, bool axisZ,
                             const engine::Vector3& animSpaceDelta);
    bool addAnim(std::string_view animName); // on top, once
    bool queueAnim(std::string_view animName);
    void stopAnims() override;
    void triggerEvent(const AnimEvent& curEvent) override;

    void setAnimSpeed(std::string_view animName, float speed) { _modelAnimInstance->setAnimSpeed(animName, speed); }
    float getAnimSpeed(std::string_view animName) const { return _modelAnimInstance->getAnimSpeed(animName); }
    bool setAnimDuration(std::string_view animName, float duration); // always false
    bool setPrimaryRemainingAnimDuration(float duration);
    float getAnimDuration(std::string_view animName) const;
    float getPrimaryAnimDuration() const; // −1 without one
    float getPrimaryAnimNormalizedTime() const;
    float getPrimaryAnimLength() const { return _modelAnimInstance->primaryAnimLength(); }
    void setPrimaryAnimTime(float time) { _modelAnimInstance->setPrimaryAnimTime(time); }
    void setPrimaryAnimSpeed(float speed) { _modelAnimInstance->setPrimaryAnimSpeed(speed); }
    bool hasPrimaryAnim() const { return _modelAnimInstance->hasPrimaryAnim(); }
    const std::string& getPrimaryAnimName() const { return _primaryInfo.animName; }
    const std::string& getCurPoolName() const { return _primaryInfo.animPool; }
    std::shared_ptr<const AnimDef> getAnimDefForAnim(std::string_view animName) const {
        return _modelAnimInstance->getAnimDef(animName);
    }
    bool primaryHasMovement() const;
    bool isSpecialRootActive() const { return hasPrimaryAnim() && _primaryInfo.doRootControl; }

    // ---- each frame
    using Model::update;
    bool update(SFix dt); // true when the primary clip has ended or begins again
    // What the clips have moved since the last call.
    void getRootMovement(engine::Vector3& movement, engine::Quaternion& rotation);

    // ---- lent to another target, whose clip takes this one along. To be renewed in each frame.
    void Steal(const BaseTarget* stealer);
    void Unsteal(const BaseTarget* stealer);
    bool IsStolen() const { return _isStolen; }

private:
    void _sPostCreate(const std::string& resName);
    void keepRestPose();
    engine::SceneObject* drawnFrom() const { return _rootBone ? _rootBone.get() : _worldBone.get(); }
    void applyLightingFeatures(GPUSkinRenderer& renderer) const;
    const KitpartRenderers::Pieces* getKitpartRenderers(bool createIfEmpty);
    bool pairWithPieces(const KitpartRenderers::Pieces& pieces);

    bool canPlay(std::string_view animName) const;
    float ownSpeed(std::string_view animName) const;
    bool hasTravel(const std::shared_ptr<const AnimDef>& def) const;
    void travelAt(float magnitude, const AnimDef& def);
    void _extractRootMovement(bool hasLooped);
    void stretchRootMovement(bool hasWrapped);

    KitpartRenderersPtr _kitpartRenderers;
    std::vector<engine::Ref<engine::Collider>> _colliderArr;
    std::vector<engine::Ref<engine::RigidBody>> _rigidArr;
    std::optional<std::vector<engine::Ref<GPUSkinRenderer>>> _renderersGPU;
    std::optional<std::vector<engine::Ref<engine::SkinnedRenderer>>> _renderersCPU;
    std::optional<std::vector<engine::Ref<engine::MeshHolder>>> _meshFilters;

    struct RestPose {
        engine::Ref<engine::SceneObject> object;
        engine::Vector3 position;
        engine::Quaternion rotation;
    };
    std::vector<RestPose> _restPose;

    PrimaryAnimInfo _primaryInfo;
    engine::Ref<engine::SceneObject> _worldBone, _rootBone, _meshContainer, _parentTransform;
    std::string _worldBonePath;
    engine::Vector3 _rootWorldDelta; // from the root bone to the world bone, at the beginning
    engine::Vector3 _pendingRootMovement;
    engine::Quaternion _pendingRootRotation;

    std::map<std::string, engine::Ref<engine::SceneObject>> mergeRenders;
    engine::Ref<engine::SceneObject> _curMergedObj;
    bool _isPaired = false; // the pieces are hidden, and each is known to have one in the template
    bool _globalLightingOn = false, _isMeshesVisible = false;
    engine::CullingGroup::Sphere _combinedMeshSphere;

    bool _isStolen = false;
    int _stealCounter = 0;
    const BaseTarget* _stealer = nullptr;
};
using ShooterModelPtr = std::shared_ptr<ShooterModel>;

} // namespace ZOL
