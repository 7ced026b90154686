/*
 * Switches a set of level objects on and off and, for a group spawn, limits how many targets its
 * spawners may bring. Triggers that name the group flip isActive; an activation that way also
 * replays the mission's persistent events to the targets. activateGroupSpawn() adds to
 * numSpawnsLeft, and the hooks on the spawners read that number and lower it with each spawned
 * target.
 */
#include "shooter/level/SGroup.h"

#include "shooter/defs/Sections.h"
#include "shooter/level/LevelData.h"
#include "shooter/level/SSpawnArea.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/targets/Target.h"

#include <algorithm>

namespace ZOL {

namespace {

std::unique_ptr<ShooterObjective> readObjective(const ASObject& data, const ShooterMissionDef& mission) {
    const ObjectRef record = required(data, "obj").as<ObjectRef>();
    const auto def = readRecord<ShooterObjectiveDef>("", *record);
    // Asked of the record itself: a wave that doesn't set the limit takes the mission's, one that
    // sets it keeps its own.
    if (!record->hasOwnProperty("maxAliveEnemies")) def->maxAliveEnemies = mission.objDef->maxAliveEnemies;
    return std::make_unique<ShooterObjective>(def);
}

} // namespace

SGroup::SGroup(ShooterManager& manager) : MissionObject(manager) {}
SGroup::~SGroup() = default;

void SGroup::init(const ASObject& data) {
    type = static_cast<GroupType>(required(data, "type").as<std::int32_t>());
    if (type == GroupType::GroupSpawn) {
        requiredKills = Convert::toBool(data.get("requiredKills"));
        isBurst = Convert::toBool(data.get("isBurst"));
    }
    if (type == GroupType::Wave) {
        waveOrder = data.getInteger("waveOrder", 0);
        objective = readObjective(data, *shooterManager.curMission);
    }
    logicID = registerID(data.get("id"));
}

void SGroup::onShootEvent(const ShootEvent& ev) {
    if (ev.eventType != ShootEventType::Trigger) return;
    const auto& trigger = static_cast<const SEventTrigger&>(ev);
    if (!trigger.names(logicID)) return;
    // Only the change from off to on replays the events; a second Activate in a row tells nothing.
    if (trigger.action == TriggerAction::Activate && !std::exchange(isActive, true)) tellWhatHasHappened();
    if (trigger.action == TriggerAction::Deactivate) isActive = false;
    shooterManager.notifyGroupsChanged();
}

// Its targets have heard nothing until now: they too learn that the alarm has been raised.
void SGroup::tellWhatHasHappened() {
    // Counted once, so events raised by the telling itself are not told here; the targets are
    // counted anew each round, so one that joins meanwhile is told as well.
    const std::size_t events = shooterManager.persistentEvents.size();
    for (std::size_t i = 0; i < targets.size(); i++)
        for (std::size_t event = 0; event < events && !targets[i]->IsDead(); event++) {
            const ShootEventRef told = shooterManager.persistentEvents[event];
            targets[i]->onShootEvent(*told);
        }
}

void SGroup::activateGroupSpawn(Target*, std::int32_t spawnCount) {
    if (!isActive) {
        isActive = true;
        shooterManager.notifyGroupsChanged();
        // Once per group: hooks added twice would lower numSpawnsLeft by 2 for each target.
        if (!std::exchange(_areSpawnersLimited, true)) limitSpawners();
    }
    numSpawnsLeft += spawnCount;
    if (requiredKills && std::ranges::any_of(spawners, &SSpawnArea::logicActive))
        shooterManager.counts.announceEnemies(spawnCount);
}

void SGroup::limitSpawners() {
    for (SSpawnArea* spawner : spawners) {
        spawner->canSpawnFilters.push_back([this](SSpawnArea&) { return numSpawnsLeft > 0; });
        if (isBurst) spawner->cannotSpawnFilters = [this](SSpawnArea&) { dropSpawnsLeft(); };
        spawner->onSpawnTargets.push_back([this](SSpawnArea&, Target&) { numSpawnsLeft--; });
    }
}

void SGroup::dropSpawnsLeft() {
    // If 5 were called and 3 have come, the 2 left are dropped and taken off the announced count;
    // a repeated call finds 0.
    const std::int32_t dropped = std::exchange(numSpawnsLeft, 0);
    if (requiredKills && dropped > 0) shooterManager.counts.dropAnnounced(dropped);
}

} // namespace ZOL
