// The steps of a scene in which people go somewhere or turn round, and those that only wait.
#pragma once

#include "city/scene/CitySequenceAction.h"

#include <optional>

namespace ZOL {

// Needs nothing of its own: the inherited update ends it when the duration has run out.
class CitySequenceActionWait : public CitySequenceAction {
public:
    REFLECTED_VIRTUAL(CitySequenceActionWait);
};

// Until somebody wants an uninterruptible scene to end.
class CitySequenceActionWaitForStop : public CitySequenceAction {
public:
    // The duration is ignored, so the step lasts as long as requestStop stays false.
    bool update(CitySequenceOwner&, CitySequenceInstance& instance, float) const override {
        return instance.requestStop;
    }
    REFLECTED_VIRTUAL(CitySequenceActionWaitForStop);
};

// Holds what walks have in common, which is the settings and the waiting. Where to go is decided
// in trigger of the derived steps.
class CitySequenceActionWalk : public CitySequenceAction {
public:
    // Until all are there.
    bool update(CitySequenceOwner& owner, CitySequenceInstance& instance, float timeDelta) const override;

    // walkType goes on to the units with the seek and sets their speed, while pathType has an
    // effect only in steps that call path().
    std::string pathType, walkType;
    // Every other text makes the step wait for the units.
    std::string wait; // "None": the next step begins at once

    REFLECTED_VIRTUAL(CitySequenceActionWalk);

protected:
    // For the steps that leave the way to the data. Walks to a road, a spawn, a zombie spawn or a
    // free spot choose it themselves.
    DynamicUnit::PathType path() const { return CitySequenceActionUtil::getPathType(pathType); }
};

// Asks that the point be free when the scene begins but doesn't claim it, so several scenes may
// send people to the same one.
class CitySequenceActionWalkToSharedPoint : public CitySequenceActionWalk {
public:
    bool canStartSequence(const CitySequenceOwner& owner, const CitySequenceDef& def) const override;
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;

    // If it is empty, the scene may start without any point being looked up.
    std::string target; // a point of the owner's target

    REFLECTED_VIRTUAL(CitySequenceActionWalkToSharedPoint);
};

// Nobody else may use the point meanwhile.
class CitySequenceActionWalkToPoint : public CitySequenceActionWalkToSharedPoint {
public:
    // The claim holds from the start of the scene to its end, not just during this step, so the
    // point is already taken while earlier steps run.
    void startSequence(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    void finishSequence(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionWalkToPoint);
};

// Reserves a point for the length of the scene without sending anybody there. It has no trigger of
// its own, so other steps must bring people to it.
class CitySequenceActionClaimPoint : public CitySequenceAction {
public:
    bool canStartSequence(const CitySequenceOwner& owner, const CitySequenceDef& def) const override;
    void startSequence(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    void finishSequence(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;

    std::string target;

    REFLECTED_VIRTUAL(CitySequenceActionClaimPoint);
};

// Sets people down at a point without a walk. It neither checks nor claims the point, so a scene
// that needs it alone must also have a step that does.
class CitySequenceActionMoveToPoint : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;

    std::string target;

    REFLECTED_VIRTUAL(CitySequenceActionMoveToPoint);
};

// Along a way through the building, rather to its far end.
class CitySequenceActionWalkToBuildingPathSpot : public CitySequenceActionWalk {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionWalkToBuildingPathSpot);

private:
    // Empty when the building offers no tile to walk on.
    std::optional<Vector3> choose(CitySequenceOwner& owner, const Vector3& from) const;
};

class CitySequenceActionWalkToRoad : public CitySequenceActionWalk {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionWalkToRoad);
};

// Everyone in the scene goes to one spawn, drawn afresh whenever the step is triggered.
class CitySequenceActionWalkToSpawn : public CitySequenceActionWalk {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionWalkToSpawn);
};

// Whoever stands on open ground wanders a few tiles on, and only those who are astray make for the
// way out.
class CitySequenceActionWalkToZombieSpawn : public CitySequenceActionWalk {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionWalkToZombieSpawn);
};

// To a spot on a road nearby.
class CitySequenceActionWalkToFreeSpot : public CitySequenceActionWalk {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionWalkToFreeSpot);
};

// All end up facing the same way, whatever part of the city they are in.
class CitySequenceActionTurnToCamera : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionTurnToCamera);
};

// The first two of the scene turn to each other.
class CitySequenceActionTurnToUnit : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    bool update(CitySequenceOwner& owner, CitySequenceInstance& instance, float timeDelta) const override;

    std::string wait;    // "WaitForTurn": its duration begins when they have turned
    float coneAngle = 0; // degrees by which they may miss

    REFLECTED_VIRTUAL(CitySequenceActionTurnToUnit);

protected:
    // The one thing that derived steps change to face somebody else. Returning null leaves the
    // unit as it stands.
    virtual CityUnit* getTargetUnit(const CitySequenceOwner& owner, const CitySequenceInstance& instance,
                                    const DynamicUnit& ourUnit) const;
    // The animation for the seek that trigger queues, so a derived step can change how the turn
    // looks without repeating the turn.
    virtual const char* getMoveType() const { return DynamicUnit::kAnim_Walk; }
};

// Without a step.
class CitySequenceActionRotateToUnit : public CitySequenceActionTurnToUnit {
public:
    REFLECTED_VIRTUAL(CitySequenceActionRotateToUnit);

protected:
    const char* getMoveType() const override { return DynamicUnit::kAnim_Rotate; }
};

// Each unit looks for its own nearest neighbour, so two people of one scene may turn to different
// units.
class CitySequenceActionTurnToNearestUnitType : public CitySequenceActionTurnToUnit {
public:
    // Compared exactly with the type in a unit's definition.
    std::string unitType;

    REFLECTED_VIRTUAL(CitySequenceActionTurnToNearestUnitType);

protected:
    CityUnit* getTargetUnit(const CitySequenceOwner& owner, const CitySequenceInstance& instance,
                            const DynamicUnit& ourUnit) const override;
};

// Takes the choice of the other unit from its base and changes only the animation. That override
// is repeated from CitySequenceActionRotateToUnit because the two classes stand on separate
// branches.
class CitySequenceActionRotateToNearestUnitType : public CitySequenceActionTurnToNearestUnitType {
public:
    REFLECTED_VIRTUAL(CitySequenceActionRotateToNearestUnitType);

protected:
    const char* getMoveType() const override { return DynamicUnit::kAnim_Rotate; }
};

} // namespace ZOL
