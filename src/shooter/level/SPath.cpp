/*
 * Reads a path with its nodes and the actions done at each, and answers whether an idle action may
 * end. SPath::init() makes the nodes, each of which builds its actions from its record, and then
 * links them in order. Shoot events go down the same way, from path to node to action, where a
 * matching trigger lets a wait end. An attack action takes the node's place when it is built, so a
 * node must read its place before its actions.
 */
#include "shooter/level/SPath.h"

#include "core/Log.h"
#include "shooter/level/LevelData.h"
#include "shooter/targets/Target.h"

namespace ZOL {

DESCRIBE_ENUM(PathNodeAction, NAME(None), NAME(IdleForTime), NAME(IdleUntilEvent), NAME(IdleUntilWaveComplete),
              NAME(IdleUntilUniqueDeaths), NAME(IdleUntilTargetActionIconSpawned), NAME(RemoveAllActionPoints),
              NAME(SpawnNextActionPoints), NAME(AttackPoint), NAME(UnrestrainTargets), NAME(FixProp),
              NAME(AttackTarget), NAME(GlobalRetreat), NAME(IdleUntilTargetActionIconHit),
              NAME(IdleUntilTargetsEscaped), NAME(IdleUntilTriggered), NAME(SpawnAlertIcon), NAME(SetWalkState),
              NAME(ClearActionPoints));
const EnumTable& enumOf(SPath::PathType) {
    static constexpr EnumTable::Entry entries[] = {{"Default", 0}};
    static constexpr EnumTable table("PathType", entries);
    return table;
}

namespace {

template<class E>
E readEnum(const Value& data, E absent) {
    return EnumTable::parseOr(data.ToString(), absent);
}

} // namespace

// --- What is done at a node

SPathAction::SPathAction(SPathNode& a_node, PathNodeAction a_actionType, const ASObject& data)
    : node(&a_node), type(a_actionType) {
    using Factory = ShooterID::Factory;
    const auto idOf = [&](std::string_view key) { return Factory::Deserialize(data.get(key)); };
    const auto idsOf = [&](std::string_view key) { return Factory::DeserializeAll(data.get(key)); };
    // What is no text gives an empty Text, not its written form: the number 5 becomes empty and
    // not "5".
    const auto asText = [](const Value& text) { return text.isText() ? Convert::toText(text) : Text(); };

    // The ids are the keys of the record here, so they come as text and are wrapped in a Value to
    // be read like the other ids.
    if (isIdleWaitAction(type)) {
        if (const Value& anims = data.get("targetAnims"); anims.isObject())
            for (const auto& [target, pool] : *anims.object())
                targetIdleAnims.emplace_back(Factory::Deserialize(Value(target)), asText(pool));
    }
    // Only the fields of the action's own type are read; the others keep their defaults, and types
    // without data of their own fall to the default branch.
    switch (type) {
    case PathNodeAction::IdleForTime: idleTime = SRange::Parse(data.get("idleTime")); break;
    case PathNodeAction::IdleUntilEvent: idleEv = readEnum(data.get("idleEv"), ShootEventType::None); break;
    case PathNodeAction::IdleUntilWaveComplete: idleWaitWaveID = idOf("idleWaitWave"); break;
    case PathNodeAction::IdleUntilUniqueDeaths:
        for (const ShooterID target : idsOf("idleUniqueTargets"))
            _conditions.push_back(ShooterConditions::uniqueDead(target));
        break;
    case PathNodeAction::IdleUntilTargetActionIconSpawned:
    case PathNodeAction::IdleUntilTargetActionIconHit:
        // The longer key comes first; idleTargetID is read only where that one is absent.
        idleTargetID = idOf(data.hasOwnProperty("idleActionIconTargetID") ? "idleActionIconTargetID" : "idleTargetID");
        idleActionIconID = Convert::toText(data.get("idleActionIconID"));
        break;
    case PathNodeAction::SpawnNextActionPoints: actionsID = asText(data.get("actionsID")); break;
    case PathNodeAction::AttackPoint:
        attackTargetingCategory = readEnum(data.get("attackTargetingCategory"), TargetingCategory::Default);
        // The point keeps its own copy of the place, so a later change of node->pos would not move
        // it.
        attackPoint = std::make_shared<PathNodeAttackPoint>(node->pos);
        break;
    case PathNodeAction::UnrestrainTargets:
        unrestrainTargets = idsOf("unrestrainTargets");
        extraWaitTriggerID = idOf("extraWaitTriggerID");
        break;
    case PathNodeAction::AttackTarget:
        attackTargetID = idOf("attackTargetID");
        attackPoint = std::make_shared<PathNodeAttackPoint>(node->pos);
        break;
    case PathNodeAction::IdleUntilTargetsEscaped: idleTargetIDs = idsOf("idleTargetIDs"); break;
    case PathNodeAction::SpawnAlertIcon:
        alertIconType = readEnum(data.get("alertIconType"), SHGameComps::AlertIconType::ExclamationMark);
        alertIconDuration = Convert::toFloat(data.get("alertIconDuration"));
        alertIconTarget = idOf("alertIconTarget");
        break;
    case PathNodeAction::SetWalkState: readWalkStates(data.get("targetWalkStates")); break;
    default: break;
    }
}

void SPathAction::readWalkStates(const Value& states) {
    if (!states.isObject()) return;
    for (const auto& [target, state] : *states.object()) {
        const ShooterID id = ShooterID::Factory::Deserialize(Value(target));
        if (!id) {
            Log::Error("Null id when deserialising target walk states");
            return;
        }
        targetWalkStates.emplace_back(id, readEnum(state, WalkState::None));
    }
}

// The list must hold every type that waits: the constructor reads no targetAnims for one that is
// left out.
bool SPathAction::isIdleWaitAction(PathNodeAction action) {
    switch (action) {
    case PathNodeAction::IdleForTime:
    case PathNodeAction::IdleUntilEvent:
    case PathNodeAction::IdleUntilWaveComplete:
    case PathNodeAction::IdleUntilUniqueDeaths:
    case PathNodeAction::IdleUntilTargetActionIconSpawned:
    case PathNodeAction::IdleUntilTargetActionIconHit:
    case PathNodeAction::IdleUntilTargetsEscaped:
    case PathNodeAction::IdleUntilTriggered: return true;
    default: return false;
    }
}

// Answers for waits on a wave, on deaths, on escapes or on a trigger. The rest get true, which
// says nothing about whether a time has run out or an event has come.
bool SPathAction::canIdleFinish(ShooterManager& manager) const {
    switch (type) {
    case PathNodeAction::IdleUntilWaveComplete: return manager.waves().hasPassed(idleWaitWaveID);
    case PathNodeAction::IdleUntilUniqueDeaths: return allHold(_conditions, nullptr, manager);
    case PathNodeAction::IdleUntilTargetsEscaped:
        // Done when no listed target is still around: if the first has escaped, the second is dead
        // and the third can't be found, the wait is over. An empty list is done at once.
        return std::ranges::none_of(idleTargetIDs, [](ShooterID id) {
            const auto target = ShooterID::Factory::GetObjectByID<Target>(id, true);
            return target && !target->escaped && !target->IsDead();
        });
    case PathNodeAction::IdleUntilTriggered: return idleTriggered;
    default: return true;
    }
}

Text SPathAction::getIdleAnimPool(const Target& fromTarget) const {
    // The first entry for the target counts; without one the Text is empty.
    const auto found = std::ranges::find(targetIdleAnims, fromTarget.logicId, &std::pair<ShooterID, Text>::first);
    return found == targetIdleAnims.end() ? Text() : found->second;
}

void SPathAction::onShootEvent(const ShootEvent& ev) {
    if (type != PathNodeAction::IdleUntilTriggered || ev.eventType != ShootEventType::Trigger) return;
    const auto& trigger = static_cast<const SEventTrigger&>(ev);
    // The trigger names the node and not the action, so all actions of this type at the node are
    // set together, even before anyone has come to them.
    if (trigger.action == TriggerAction::Activate && trigger.names(node->logicID)) idleTriggered = true;
}

// --- Nodes

void SPathNode::init(SPath& rootPath, const ASObject& data) {
    root = &rootPath;
    logicID = registerID(data.get("id"));
    pos = readVector(data.get("p"));
    enableRotation = Convert::toBool(data.get("enableRot"));
    if (enableRotation) rotation = engine::Quaternion::euler(readVector(data.get("rotation")));
    loopingActions = Convert::toBool(data.get("loopingActions"));

    const Value& list = data.get("actions");
    // Without a list the node's record is itself the one action, so the action's keys stand beside
    // id and p.
    if (list.isNull()) {
        addAction(data);
    } else if (!list.isArray()) {
        Log::Error("Failed to deserialise actions");
    } else {
        for (const Value& action : *list.array())
            if (action.isObject()) addAction(*action.object());
    }
}

void SPathNode::addAction(const ASObject& data) {
    const auto action = readEnum(data.get("action"), PathNodeAction::None);
    // None is also what readEnum falls back to here; it is not stored, so a node without an action
    // keeps an empty list.
    if (action != PathNodeAction::None) actions.emplace_back(*this, action, data);
}

std::int32_t SPathNode::getPathNodeIdx() const {
    // Searched on each call; -1 for a node that isn't in its root's list, as during its own
    // init(), which runs before SPath::init() appends it.
    const auto found = std::ranges::find(root->nodes, this);
    return found == root->nodes.end() ? -1 : std::int32_t(found - root->nodes.begin());
}

void SPathNode::onShootEvent(const ShootEvent& ev) {
    for (SPathAction& action : actions) action.onShootEvent(ev);
}

// --- The whole path

void SPath::init(const ASObject& data) {
    pathType = readEnum(data.get("type"), PathType::Default);
    logicID = registerID(data.get("id"));
    // Entries that are no records are skipped, so a node's index can be lower than its place in
    // the data.
    if (const Value& records = data.get("nodes"); records.isArray())
        for (const Value& record : *records.array())
            if (record.isObject()) nodes.push_back(shooterManager.add<SPathNode>(*this, *record.object()));
    // For nodes A, B and C this sets A.next and B.prev, then B.next and C.prev; A.prev and C.next
    // stay as they were. Fewer than two nodes link nothing.
    for (std::size_t i = 1; i < nodes.size(); i++) {
        nodes[i - 1]->next = nodes[i];
        nodes[i]->prev = nodes[i - 1];
    }
}

SPathNode* SPath::getNodeByID(ShooterID id) const {
    const auto found = std::ranges::find(nodes, id, &SPathNode::logicID);
    return found == nodes.end() ? nullptr : *found;
}

void SPath::onShootEvent(const ShootEvent& ev) {
    for (SPathNode* node : nodes) node->onShootEvent(ev);
}

} // namespace ZOL
