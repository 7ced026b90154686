/*
 * Loads missions on demand and keeps them by id and by region. init takes the game data's extra
 * records and sorts their ids by region; getMissionDef then reads a mission's file, lays the extra
 * record over it and stores the result. getRegionMissions builds its lists through getMissionDef,
 * so both hand out the same objects. init has to run before the first request, since it throws
 * away all that was loaded.
 */
#include "shooter/defs/ShooterMissionDefs.h"

#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Strings.h"

#include <algorithm>

namespace ZOL {

ShooterMissionDefs& ShooterMissionDefs::instance() {
    static ShooterMissionDefs store;
    return store;
}

void ShooterMissionDefs::init(const ObjectRef& extraMissionData) {
    *this = {};
    if (!extraMissionData) return;
    for (const auto& [key, extra] : *extraMissionData) {
        const std::string id(key);
        const ObjectRef& data = _extraMissionData.put(id, extra.as<ObjectRef>());
        // Such a mission keeps its extra record and can be asked for by id, but it is in no
        // region's list.
        if (!data || !data->hasOwnProperty("region")) {
            Log::Warn("Mission " + id + " has no region");
            continue;
        }
        const std::int32_t region = data->getInteger("region", 0);
        std::vector<std::string> missions = _regionMissionIDs[region];
        missions.push_back(id);
        _regionMissionIDs.put(region, std::move(missions));
    }
}

std::string ShooterMissionDefs::pathOf(std::string_view fileName) {
    return "shooter/missions/" + std::string(fileName) + ".jsn";
}

std::optional<std::string> ShooterMissionDefs::getMissionFileData(const std::string& missionID) const {
    const ObjectRef extra = _extraMissionData[missionID];
    // A "path" in the extra record is used with its letters as they are. Otherwise the id in lower
    // case names the file: "SH1" leads to "shooter/missions/sh1.jsn".
    const Value other = extra ? extra->get("path") : Value();
    return readDownloaded(pathOf(other.isText() ? std::string(other.text()) : Strings::toLower(missionID)));
}

ShooterMissionDefs::MissionRef ShooterMissionDefs::getMissionDef(const std::string& missionID) {
    // Only missions that were read are stored, so a failed one is tried again at the next call,
    // for instance after its file has arrived.
    if (const MissionRef known = _missions[missionID]) return known;
    const std::optional<std::string> text = getMissionFileData(missionID);
    if (!text) {
        Log::Error("No mission data exists for mission " + missionID);
        return nullptr;
    }
    try {
        const ObjectRef data = Json::decode(*text).as<ObjectRef>();
        if (!data) throw FormatError("the file is empty");
        const ObjectRef extra = _extraMissionData[missionID];
        // Merged before the definition is built, so the constructor works out its derived values
        // from the changed keys.
        data->mergeWith(extra.get());
        const auto mission = std::make_shared<ShooterMissionDef>(missionID, *data);
        if (!extra) Log::Error(missionID + " isn't in the spreadsheet! Please add");
        return _missions.put(missionID, mission);
    } catch (const Error& error) {
        Log::Error("Mission " + missionID + " can't be read: " + error.what());
        return nullptr;
    }
}

const std::vector<ShooterMissionDefs::MissionRef>& ShooterMissionDefs::getRegionMissions(std::int32_t regionID) {
    static const std::vector<MissionRef> none;
    if (const auto* known = _regionMissions.find(regionID)) return *known;
    if (!regionHasMissions(regionID)) return none;
    std::vector<MissionRef> missions;
    // The finished list is stored with its nulls, so a mission that failed here stays null in it
    // even if getMissionDef succeeds later.
    for (const std::string& id : _regionMissionIDs[regionID]) missions.push_back(getMissionDef(id));
    return _regionMissions.put(regionID, std::move(missions));
}

void ShooterMissionDefs::saveMissionDataLocal(const MissionRef& mission) {
    _missions.put(mission->id, mission);
    std::vector<MissionRef> missions = _regionMissions[mission->region];
    // Entries may be null, hence the check before the id is compared. A mission that is found is
    // replaced in its place, which keeps the order of the region.
    const auto same =
        std::ranges::find_if(missions, [&](const MissionRef& known) { return known && known->id == mission->id; });
    if (same == missions.end())
        missions.push_back(mission);
    else
        *same = mission;
    _regionMissions.put(mission->region, std::move(missions));
}

} // namespace ZOL
