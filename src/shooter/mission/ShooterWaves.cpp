// Who is in the mission and how many: groups, waves, counts, questions about targets and places.
#include "client/DebugOptions.h"
#include "core/Log.h"
#include "shooter/level/SGroup.h"
#include "shooter/level/SPath.h"
#include "shooter/level/SWaypoint.h"
#include "shooter/mission/ModelsInSight.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/targets/Target.h"

#include <algorithm>

namespace ZOL {

using engine::Vector3;

namespace {

template<class T, class Test>
T* firstOf(const std::vector<T*>& all, const Test& test) {
    const auto found = std::ranges::find_if(all, test);
    return found == all.end() ? nullptr : *found;
}

} // namespace

// ---- questions

Target* ShooterManager::getTargetByDefId(std::string_view defID) const {
    return firstOf(getTargets(), [&](const Target* target) { return target->targetDef->id.view() == defID; });
}
Target* ShooterManager::getTargetByID(ShooterID logicID) const {
    return logicID ? firstOf(getTargets(), [&](const Target* target) { return target->logicId == logicID; }) : nullptr;
}
Target* ShooterManager::getFirstTargetByCategory(std::int32_t catFlags) const {
    return firstOf(targets, [&](const Target* target) { return (target->getCatFlags() & catFlags) != 0; });
}
Target* ShooterManager::getFirstTargetByType(std::string_view type) const {
    return firstOf(targets, [&](const Target* target) { return target->targetDef->id.view() == type; });
}
SGroup* ShooterManager::getGroupByID(ShooterID logicID) const {
    return firstOf(_groups, [&](const SGroup* group) { return group->logicID == logicID; });
}
SPath* ShooterManager::getPath(ShooterID id) const {
    return firstOf(paths, [&](const SPath* path) { return path->logicID == id; });
}
SPathNode* ShooterManager::getPathNode(ShooterID id) const {
    for (SPath* path : paths)
        if (SPathNode* node = path->getNodeByID(id)) return node;
    return nullptr;
}

void ShooterManager::getTargetsByCategory(std::int32_t orCategories, std::vector<Target*>& found) const {
    found.clear();
    std::ranges::copy_if(getTargets(), std::back_inserter(found),
                         [&](const Target* target) { return (target->getCatFlags() & orCategories) != 0; });
}
void ShooterManager::getBaseTargetsByCategory(std::int32_t orCategories, std::vector<BaseTarget*>& found) const {
    found.clear();
    for (Target* target : getTargets())
        if (target->getCatFlags() & orCategories) found.push_back(target);
    if (thisPlayer) found.push_back(thisPlayer);
}

SWaypoint* ShooterManager::findClosestWaypoint(const Target& target, WaypointType type,
                                               const std::vector<ShooterID>& validIds,
                                               OnFindClosestWaypointF onFilter) const {
    const Vector3 from(target.curPos);
    SWaypoint* closest = nullptr;
    float shortest = 0;
    for (SWaypoint* waypoint : getWaypoints(type)) {
        if (!waypoint->canUse(target)) continue;
        if (!validIds.empty() && std::ranges::find(validIds, waypoint->id) == validIds.end()) continue;
        const float distance = (waypoint->pos - from).lengthSquared();
        if (closest && distance >= shortest) continue;
        if (onFilter && !onFilter(*waypoint)) continue;
        closest = waypoint;
        shortest = distance;
    }
    return closest;
}

// ---- groups and waves

SGroup& ShooterManager::_getAssignedGroup(const ASObject* def) const {
    if (!def || !def->hasOwnProperty("gID")) return *_defaultGroup;
    const ShooterID id = ShooterID::Factory::Deserialize(def->get("gID"));
    if (SGroup* group = getGroupByID(id)) return *group;
    Log::Warn("A target was assigned to non-existent group: " + id.ToString());
    return *_defaultGroup;
}

void ShooterManager::_advanceWave() {
    if (_waves.isLast()) return;
    counts.beginWave();
    const bool isFirst = !_waves.hasBegun(); // those are there already
    SGroup& wave = _waves.advance();
    for (const SGroup* group : _waves.groups())
        if (!group->isActive) _takeAway(*group);
    curObjective = wave.objective.get();
    curObjective->isWavelike = true;
    if (!isFirst) _activateGroup(wave);
    _needRebuildSubsets = true;
    _rebuildSubsets(); // at once: the last wave's counts say nothing of this one
    if (!thisPlayer) return;

    addEvent(ShootEventType::WaveComplete);
    const ShooterObjectiveDef& next = *curObjective->def;
    if (!next.enableRestrictions) return;
    if (next.enableCamRotation) {
        thisPlayer->pullView(engine::Quaternion::euler(next.lookDir.x, next.lookDir.y, next.lookDir.z) *
                             Vector3::forward);
        thisPlayer->goUnscoped(false);
    }
    thisPlayer->objectiveUpdate(*curObjective);
}

// Those of later waves until they come, and who is left of a wave that has been won.
void ShooterManager::_takeAway(const SGroup& group) {
    for (Target* target : group.targets) {
        if (target->IsDead() || target->escaped) continue;
        target->StealAssets();
        target->Disable();
    }
}

void ShooterManager::_activateGroup(SGroup& sgroup) {
    const std::size_t events = persistentEvents.size();
    for (std::size_t i = 0; i < sgroup.targets.size(); i++) {
        Target& target = *sgroup.targets[i];
        target.RestoreAssets();
        target.Enable();
        _onTargetAdded(target);
        for (std::size_t event = 0; event < events; event++) {
            const ShootEventRef told = persistentEvents[event];
            target.onShootEvent(*told);
        }
    }
}

// ---- counts

// Of a wave only those count who take part in it.
void ShooterManager::changeCounts(const BaseTarget& target, OnTargetCounterF change) {
    const bool isInWave = &target == thisPlayer || std::ranges::find(getTargets(), &target) != getTargets().end();
    counts.change(target.getCatFlags(), isInWave, change);
}

void ShooterManager::notifyDeath(Target& target, const TargetHitResult& hitResult) {
    const bool isExplosive = hitResult.damageType == kExplosiveDamageType;
    changeCounts(target, [&](TargetCounter& counter) {
        if (counter.numPendingDead >= 1) {
            counter.numPendingDead--; // counted when the hit was made
        } else {
            counter.numAlive--;
            counter.numDead++;
        }
        if (!isExplosive) return;
        if (counter.numPendingExplosiveDeaths > 0)
            counter.numPendingExplosiveDeaths--;
        else
            counter.numExplosiveDeaths++;
    });
    _endFocusAttacks(target);
    addEvent(std::make_shared<SEventTargetDeath>(&target, hitResult));
}

void ShooterManager::notifyEscape(Target& target) {
    changeCounts(target, [&](TargetCounter& counter) {
        counter.numEscaped++;
        if (target.retreatEscaped) counter.numRetreated++;
        counter.numAlive--;
    });
    _endFocusAttacks(target);
}

// ---- they come

Target* ShooterManager::addTarget(const ASObject& rules, SGroup* parentGroup) {
    Target* const target = _createTarget(rules, parentGroup);
    if (target) _onTargetAdded(*target);
    return target;
}
Target* ShooterManager::addTarget(const std::shared_ptr<const TargetDef>& def, const ObjectRef& rules,
                                  const FixedVector3& pos, const Vector3& rot, SGroup* parentGroup,
                                  ShooterID forcedId) {
    Target* const target = _createTarget(def, rules, pos, rot, parentGroup, forcedId);
    if (target) _onTargetAdded(*target);
    return target;
}

void ShooterManager::_onTargetAdded(Target& target) {
    for (const TargetCollider& collider : target.colliders)
        if (collider.collider) colliderToTarget.put(*collider.collider, target);
    if (DebugOptions::isForDevelopers() && DebugOptions::getDebugOption(DebugOptions::kShooterHitBoxes, false))
        target.DrawColliders();
    if (_curState == State::Active) addEvent(std::make_shared<SEventTargetSpawned>(&target));
    for (const auto& model : target.models)
        if (model) modelsInSight->add(model);
}

} // namespace ZOL
