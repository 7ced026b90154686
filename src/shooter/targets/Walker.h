// Walks a target over the ground: finds its way, turns it towards the next corner, and keeps it out of walls and
// others.
//
// In each frame of the mission:
//     walker.tickStarted(dt);          // from the target's logic
//     walker.update();                 // while it walks: follows the way, and says where it wants to go
//     simulator.Update(dt);            // at the start of the next step: calls AvoidUpdate, which moves it
// Where the model's clip has a travel of its own, that replaces what `update` wants (ActiveTarget::posUpdate).
#pragma once

#include "core/ASArray.h"
#include "platform/engine/physics/Physics.h"
#include "shooter/defs/ShooterID.h"
#include "shooter/paths/QrvoAgent.h"
#include "shooter/paths/WalkerPath.h"

#include <optional>

namespace ZOL {

class ActiveTarget;
class BaseTarget;
class ShooterManager;
class SPathNode;
class Target;

class Walker : public QrvoAgent, public LinkUser {
public:
    enum class TurnResult : std::int32_t { None, Clockwise, AntiClockwise };
    enum class UpdateResult : std::int32_t {
        Idle,
        Moving,
        MovingFunnelComplete, // past `lastFinishedPathNode`
        Reseek,               // it needs a new way
        ReseekImeddiate,      // and has stopped
        Complete,
    };

    // Puts the target on the ground. `forcedPathArr` may be null.
    Walker(ActiveTarget& target, const ArrayRef& forcedPathArr);
    ~Walker() override;
    Walker(const Walker&) = delete;

    // Places to pass on the way, once the target is alert: paths, their nodes, waypoints, links.
    void addForcedPaths(const ArrayRef& pathArr);
    bool hasForcedPaths() const { return !_forcedPath.empty(); }

    void moveTo(const engine::Vector3& targetPos); // without a way there it keeps the old one
    UpdateResult update();
    bool updateEndPosition(const engine::Vector3& endPos);        // true when it needs a new way for that
    bool hasEndPoint() const { return _activePath.GetPathAt(0); } // also once it is there
    engine::Vector3 getCurrentEndPoint() const { return _activePath.GetCurrentEndPoint(); }
    TurnResult needTurn(); // on the spot, before it goes on
    bool hasActivePath() const { return _activePath.PartsLeft(); }
    bool isMoving() const { return _isMoving; }

    void tickStarted(SFix dt);
    SFix getLastDeltaTime() const { return _lastDeltaTime; }

    void killWalker(); // for good
    void Disable();    // as if it weren't there
    void Enable();

    // Over ground and links, not further than that.
    static bool canMoveToPos(const ShooterManager& shooterManager, const Target& target,
                             const engine::Vector3& targetPos, float maxDistance);

    engine::Vector3 getPos() const override;
    engine::Quaternion getRot() const override;
    void onAgentCollision(QrvoAgent& agent) override;
    void AvoidUpdate(SFix dt) override;
    bool canUse(const navigation::NavLink& link) const override;

    ActiveTarget& parentTarget;
    float speed = 0;                           // metres a second
    bool enabled = true;                       // not while a link carries it, or somebody pushes it aside
    bool avoidEnabled = true;                  // whether AvoidUpdate moves it
    engine::Quaternion fakeRotation;           // it goes where the target would look with this added
    engine::Vector3 lastDesiredVelocity;       // of the last step
    SPathNode* lastFinishedPathNode = nullptr; // passed in this frame; else null

private:
    struct ForcedPoint {
        ShooterID id;
        std::optional<engine::Vector3> position; // once it has been planned
    };
    struct Leg {
        navigation::Pooled<QuenABPath> path;
        bool isSplit = false; // it ends at a forced point
    };

    void standOnGround();
    bool planForcedPath(engine::Vector3& from);
    bool _moveToInternal(const engine::Vector3& initPos, const engine::Vector3& targetPos,
                         const navigation::NavLink* appendLink, bool isSplit);
    void _commitPath();
    bool hasPassedSkippedSplit();
    void finishForcedPoint();
    UpdateResult goOn();
    engine::Vector3 wayToCorner(const engine::Vector3& position) const;
    void watchEnd(const engine::Vector3& way);
    bool hasPassedEnd(const WalkerFunnel& funnel);
    UpdateResult leave(const WalkerFunnel& funnel);
    void TraverseSpecial(const WalkerSpecial& rs);
    TurnResult _internalTurnCheck(float minRotationDegrees);
    void turnTowards(const engine::Vector3& direction);
    bool _attemptShove(ActiveTarget& target);
    void place(const engine::Vector3& position);
    std::optional<engine::Vector3> backOntoGround(const engine::Vector3& position) const;
    engine::Vector3 keepOnGround(const engine::Vector3& from, const engine::Vector3& to) const;
    float heightAt(const engine::Vector3& position) const;
    std::optional<engine::RayHit> footing(const engine::Vector3& position) const;

    const ShooterManager& shooterManager;
    WalkerPath _activePath;
    navigation::NavConstraint incMainGraphConstrint; // where ways may end
    navigation::NavConstraint incLinksConstraint;    // where they may lead
    SFix _lastDeltaTime;
    bool _isMoving = false, _pathUpdatedWhileMoving = false, _cancelMovement = false;
    bool _blockVelocity = false; // it stands still in the next step
    bool _isKilled = false, _killPending = false;
    struct Before {
        bool enableMovement, hidePresence;
    };
    std::optional<Before> _beforeDisabled;
    engine::Vector3 _lastDirectionVector;                  // to the next corner
    std::vector<engine::Vector3> _buffer;                  // the next corners
    std::vector<engine::Vector3> _wallBuffer;              // around it, two points each
    std::int32_t _wallBufferClearDelay = 0;                // steps until they are looked for again
    std::optional<engine::Vector3> _lastPathEndTestVector; // to the way's end, when it was near
    std::vector<ForcedPoint> _forcedPath;                  // still to be passed
    std::vector<Leg> _genPaths;                            // of the last plan
    bool _consumedFirstFunnelNode = false;
};

} // namespace ZOL
