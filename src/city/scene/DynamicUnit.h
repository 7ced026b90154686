// A figure that walks and plays animations. It has one target at a time: a way to go, a last turn, or an animation that
// takes its time. When it is there, its owner is told, and it idles.
//     villager->queueSeek(point->object()->position(), DynamicUnit::kAnim_Run, [] { ...; return true; });
#pragma once

#include "city/scene/SequenceUnit.h"
#include "render/model/ModelAnimInstance.h"

#include <functional>
#include <optional>

namespace ZOL {

class CitySequenceInstance;

class DynamicUnit : public CityUnit {
public:
    // Kinds of movement: entries of the animation group of its definition. The last two have none: a turn on the spot,
    // and a straight slide without turning.
    static constexpr const char *kAnim_Idle = "Idle", *kAnim_Walk = "Walk", *kAnim_Run = "Run",
                                *kAnim_PanicRun = "PanicRun", *kAnim_Rotate = "_rotate", *kAnim_Slide = "_slide";
    static constexpr float NEAR_ANGLE = 5; // degrees: turned far enough

    enum class PathType : int {
        Normal,
        Gate,      // on the gate's road; it counts as busy meanwhile
        Direct,    // straight
        Interior,  // straight inside one building if nothing is in the way
        ZombieWall // off the roads
    };
    // True: the unit idles now. False: it has been given something else to do.
    using QueueTargetCallback = std::function<bool()>;

    struct QueueTarget {
        static constexpr float DEFAULT_RADIUS_SQ = 0.0225f; // tiles, squared

        std::optional<Vector3> endPos;
        std::vector<Vector3> path; // the end first, the next point last; empty: straight there
        std::optional<Quaternion> rotation;
        float radiusSqr = DEFAULT_RADIUS_SQ;
        std::string moveType, animation;
        float animationDuration = 0; // of the animation; 0: until something else comes
        bool occupied = false;
        QueueTargetCallback onTargetReached;
    };

    // ---- what to do next, in place of what it did. Its callback isn't called then.
    void queueSeek(const Vector3& endPoint, std::string moveType, QueueTargetCallback callback = {},
                   PathType pathType = PathType::Normal, float radSquare = 0);
    void queueSeek(const Vector3& endPoint, const Quaternion& endRot, std::string moveType,
                   QueueTargetCallback callback = {}, PathType pathType = PathType::Normal);
    void queueSeek(const Vector3& endPoint, BuildingPoint* point, std::string moveType,
                   QueueTargetCallback callback = {}, PathType pathType = PathType::Normal);
    void queueSeek(CityUnit* unit, std::string moveType, QueueTargetCallback callback = {},
                   PathType pathType = PathType::Normal);
    void queueSeek(CitySequenceTarget& target, std::string moveType, BuildingPoint& point,
                   QueueTargetCallback callback = {}, PathType pathType = PathType::Normal);
    void queueAnimation(std::string animation, float duration, QueueTargetCallback callback = {});
    void cancelActions(bool idle);
    bool hasTarget() const { return _target.has_value(); }
    bool isOccupied() const { return _target ? _target->occupied : _occupied; }
    bool isAtLocation(const Vector3& targetPos, const Quaternion& targetRot) const;
    void setMoveSpeed(float moveSpeed) { _moveSpeed = moveSpeed; } // tiles a second
    void setWalkSpeed(std::string_view moveType, float multiplier);

    // ---- animations
    void playIdle();
    void playOccupied(const std::string& animationName);
    void playOccupied(const std::string& animationName, float animSpeed);
    void playAnim(const std::string& animationName, float speed);
    void playInterruptAnim(const std::string& animationName, float speed); // then it goes on as before
    void pauseAnimation() { _paused = true; }                              // and movement
    void resumeAnimation() { _paused = false; }
    static float getRandomAnimationSpeed();
    const std::shared_ptr<ModelAnimInstance>& getAnimInstance() const { return _animInstance; }
    engine::ClipAnimator* getAnimation() const { return _animation; }
    const std::string& getDefaultIdleAnim() const { return _defaultIdleAnimation; }

    // ---- something in its hand; empty: nothing
    void setProp(const std::string& propName);
    void destroyProp();
    const std::string& getPropName() const { return _propName; }
    engine::SceneObject* getPropObject() const { return _propObject; }

    // The scripted scene that it plays in.
    CitySequenceInstance* sequence() const { return _sequence; }
    void setSequence(CitySequenceInstance* newsequence);

    void onUpdate(float dt) override;
    void initUnitModels() override;
    void postInitUnitModels() override;
    void destroyUnitModels() override;
    void destroy(bool instant) override;

    static bool _checkCollision(const Vector3& start, const Vector3& target,
                                std::span<const BuildingObstructionInfo> obstructions);

protected:
    virtual void onAnimationPlayed(const std::string& /*animationName*/) {}
    bool _playAnim(const std::string& animationName, float speed);

private:
    enum class Step { None, Done, Running }; // None: there was nothing of that kind to do

    void start(QueueTarget target);
    QueueTarget walkTo(const Vector3& endPoint, std::string moveType, QueueTargetCallback callback,
                       PathType pathType) const;
    std::vector<Vector3> findPath(const Vector3& target, PathType pathType) const;
    bool isStraightInside(const Vector3& target) const;

    void scaleCollider();
    Step _moveTowardsTarget(float dt);
    Step _rotateTowardsTarget(float dt);
    Step _animateUnit(float dt);
    void walk(const Vector3& waypoint, float dt);
    void avoid(const CityUnit& other, const Vector3& dir, float distance, Vector3& moveDir, Vector3& push) const;
    void leaveObstructions(const SequenceUnit& unit, Vector3& push) const;
    void takeShortcut();
    void _onTargetReached();

    std::string _defaultIdleAnimation;
    engine::Ref<engine::ClipAnimator> _animation;
    std::shared_ptr<ModelAnimInstance> _animInstance;
    std::optional<QueueTarget> _target;
    float _moveSpeed = 1;
    std::string _currentAnim, _interruptedAnim;
    bool _isInterrupted = false;
    bool _occupied = false, _paused = false;
    std::string _propName;
    engine::Ref<engine::SceneObject> _propObject;
    CitySequenceInstance* _sequence = nullptr;
};

} // namespace ZOL
