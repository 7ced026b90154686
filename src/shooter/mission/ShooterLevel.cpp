// The objects of a mission's file: groups, ways, spawners, triggers, things, those who are there from the beginning.
#include "core/Log.h"
#include "platform/navigation/NavSystem.h"
#include "render/GameAudioManager.h"
#include "shooter/level/LevelData.h"
#include "shooter/level/SGroup.h"
#include "shooter/level/SMeshLink.h"
#include "shooter/level/SPath.h"
#include "shooter/level/SProp.h"
#include "shooter/level/SSpawnArea.h"
#include "shooter/level/STrigger.h"
#include "shooter/level/SWaypoint.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/targets/Target.h"
#include "shooter/targets/TargetTypes.h"

#include <algorithm>

namespace ZOL {

namespace {

// One broken record costs only itself.
template<class Build>
void eachRecord(const ASObject& rules, const char* section, const Build& build) {
    const Value& records = rules.get(section);
    if (!records.isArray()) return;
    for (const Value& record : *records.array()) {
        try {
            build(*record.as<ObjectRef>());
        } catch (const Error& error) {
            Log::Error("left out of the mission's " + std::string(section) + ": " + record.ToString() + ": " +
                       error.what());
        }
    }
}

} // namespace

void ShooterManager::_loadMissionTargets() {
    _defaultGroup = add<SGroup>();
    _defaultGroup->isActive = true;
    if (!curMission->rules) {
        Log::Info("NULL RULES FOR MISSION");
        return;
    }
    const ASObject& rules = *curMission->rules;
    eachRecord(rules, "groups", [&](const ASObject& record) {
        SGroup* const group = add<SGroup>(record);
        _groups.push_back(group);
        if (group->type == SGroup::GroupType::Wave) _waves.add(*group);
        if (group->type == SGroup::GroupType::ActiveGroup) group->isActive = true;
    });
    if (!_groups.empty()) _needRebuildSubsets = true;

    // Targets look for their places while they are made: the ground must be whole by then.
    eachRecord(rules, "links", [&](const ASObject& record) { links.push_back(add<SMeshLink>(record)); });
    navSystem->floodFill();
    pointGraph = navSystem->firstGraph<navigation::PointGraph>();

    eachRecord(rules, "paths", [&](const ASObject& record) { paths.push_back(add<SPath>(record)); });
    eachRecord(rules, "waypoints", [&](const ASObject& record) {
        SWaypoint* const waypoint = add<SWaypoint>(record);
        const auto type = static_cast<std::size_t>(waypoint->type);
        waypoints[type].push_back(waypoint);
        _getAssignedGroup(&record).waypoints[type].push_back(waypoint);
    });
    eachRecord(rules, "spawners", [&](const ASObject& record) {
        SGroup& group = _getAssignedGroup(&record);
        spawners.push_back(add<SSpawnArea>(record, &group));
        group.spawners.push_back(spawners.back());
    });
    eachRecord(rules, "triggers", [&](const ASObject& record) {
        triggers.push_back(add<STrigger>(record));
        _getAssignedGroup(&record).triggers.push_back(triggers.back());
    });
    eachRecord(rules, "props", [&](const ASObject& record) {
        props.push_back(add<SProp>(record));
        _getAssignedGroup(&record).props.push_back(props.back());
    });
    eachRecord(rules, "targets", [&](const ASObject& record) { addTarget(record, nullptr); });
    for (const SSpawnArea* spawner : spawners)
        for (const SSpawnArea::SpawnData& data : spawner->spawnData)
            if (data.targetDef) prepareModels(*this, *data.targetDef);
    eachRecord(rules, "sounds", [&](const ASObject& record) {
        if (!record.hasOwnProperty("eventName")) return;
        const auto event = record.get("eventName").as<std::string>();
        const auto place = readVector(record.get("position"));
        if (auto node = GameAudioManager::instance()->playSoundEvent(event, place))
            _missionAudio.push_back(std::move(node));
        else
            Log::Error((event.empty() ? "Could not play empty sound event name on "
                                      : "Could not play mission sound " + event + " on ") +
                       record.get("name").ToString());
    });

    std::ranges::stable_sort(spawners, std::greater(), &SSpawnArea::priority);
    if (curMission->isWaveMission) _beginWaves();
}

void ShooterManager::_beginWaves() {
    if (_waves.groups().empty()) {
        Log::Error("A wave mission has no wave groups! Bad bad bad");
        return;
    }
    _waves.sort();
    _advanceWave();
}

} // namespace ZOL
