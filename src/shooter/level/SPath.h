// A way through the level that targets are told to walk, and what they do on it.
#pragma once

#include "shooter/level/AttackPoint.h"
#include "shooter/mission/Conditions.h"
#include "shooter/mission/MissionObject.h"
#include "shooter/mission/ShootEvent.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/targets/AlertIconInfo.h"
#include "shooter/targets/WalkState.h"

namespace ZOL {

class SPath;
class SPathNode;

enum class PathNodeAction : std::int32_t {
    None,
    IdleForTime,
    IdleUntilEvent,
    IdleUntilWaveComplete,
    IdleUntilUniqueDeaths,
    IdleUntilTargetActionIconSpawned,
    RemoveAllActionPoints,
    SpawnNextActionPoints,
    AttackPoint,
    UnrestrainTargets,
    FixProp,
    AttackTarget,
    GlobalRetreat,
    IdleUntilTargetActionIconHit,
    IdleUntilTargetsEscaped,
    IdleUntilTriggered,
    SpawnAlertIcon,
    SetWalkState,
    ClearActionPoints,
};
const QuenCore::EnumTable& enumOf(PathNodeAction);

// What is done at a node. Each kind has its own values; the others' are empty.
class SPathAction {
public:
    SPathAction(SPathNode& a_node, PathNodeAction a_actionType, const ASObject& data);

    static bool isIdleWaitAction(PathNodeAction action); // one stands and waits
    bool canIdleFinish(ShooterManager& manager) const;   // as far as the mission decides
    Text getIdleAnimPool(const Target& fromTarget) const;
    void onShootEvent(const ShootEvent& ev);

    SPathNode* node;
    PathNodeAction type;

    std::vector<std::pair<ShooterID, Text>> targetIdleAnims; // pools, by target
    SRange idleTime;                                         // s
    ShootEventType idleEv = ShootEventType::None;
    ShooterID idleWaitWaveID;
    ShooterID idleTargetID; // whose weak spot is awaited
    Text idleActionIconID;
    std::vector<ShooterID> idleTargetIDs; // those that must have escaped
    Text actionsID;                       // of weak spots
    std::vector<ShooterID> unrestrainTargets;
    ShooterID extraWaitTriggerID;
    ShooterID attackTargetID;
    SHGameComps::AlertIconType alertIconType = SHGameComps::AlertIconType::ExclamationMark;
    float alertIconDuration = 0; // s
    ShooterID alertIconTarget;   // none: who acts
    std::vector<std::pair<ShooterID, WalkState>> targetWalkStates;
    std::shared_ptr<AttackPoint> attackPoint;
    TargetingCategory attackTargetingCategory = TargetingCategory::Default;

private:
    void readWalkStates(const Value& states);

    ShooterConditions::Conditions _conditions;
    bool idleTriggered = false;
};

class SPathNode : public MissionObject {
public:
    static constexpr const char* kTypeName = "SPathNode";

    using MissionObject::MissionObject;
    void init(SPath& rootPath, const ASObject& data);

    std::int32_t getPathNodeIdx() const;
    bool isLastPathNode() const { return !next; }
    void onShootEvent(const ShootEvent& ev);
    std::string ToString() const override { return "path node " + logicID.ToString(); }

    ShooterID logicID;
    SPath* root = nullptr;
    engine::Vector3 pos;
    std::vector<SPathAction> actions; // in their order
    bool loopingActions = false;
    bool enableRotation = false; // who stands here looks along `rotation`
    engine::Quaternion rotation;
    SPathNode *prev = nullptr, *next = nullptr;

private:
    void addAction(const ASObject& data);
};

class SPath : public MissionObject {
public:
    static constexpr const char* kTypeName = "SPath";
    enum class PathType : std::int32_t { Default };

    using MissionObject::MissionObject;
    void init(const ASObject& data);

    SPathNode* getNodeByID(ShooterID id) const; // null when it isn't one of these
    void onShootEvent(const ShootEvent& ev);
    std::string ToString() const override { return "path " + logicID.ToString(); }

    ShooterID logicID;
    PathType pathType = PathType::Default;
    std::vector<SPathNode*> nodes;
};
const QuenCore::EnumTable& enumOf(SPath::PathType);

} // namespace ZOL
