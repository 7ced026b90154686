// Finds the shooter's missions. Each has a file of its own, in which the game data may change some keys; it is read
// when somebody first asks for it, and must have been downloaded by then.
#pragma once

#include "core/ASMap.h"
#include "core/Joint.h"
#include "shooter/defs/ShooterMissionDef.h"

#include <optional>

namespace ZOL {

class ShooterMissionDefs {
public:
    using MissionRef = std::shared_ptr<ShooterMissionDef>;

    // The text of such a file among those that have been downloaded: "shooter/missions/sh1.jsn". Filled by the layer
    // that has them.
    inline static Joint<std::optional<std::string>(const std::string& path)> readDownloaded{
        "ShooterMissionDefs::readDownloaded"};

    // Of the game in progress.
    static ShooterMissionDefs& instance();

    void init(const ObjectRef& extraMissionData);           // begins anew
    MissionRef getMissionDef(const std::string& missionID); // null, with the reason in the log
    std::optional<std::string> getMissionFileData(const std::string& missionID) const;
    static std::string pathOf(std::string_view fileName);

    // A mission that can't be read is null there.
    const std::vector<MissionRef>& getRegionMissions(std::int32_t regionID);
    std::vector<std::int32_t> getRegions() const { return _regionMissionIDs.keys(); }
    bool regionHasMissions(std::int32_t regionID) const { return !_regionMissionIDs[regionID].empty(); }

    // For tools: this one is the mission from now on.
    void saveMissionDataLocal(const MissionRef& mission);

private:
    ASMap<std::string, ObjectRef> _extraMissionData;
    ASMap<std::int32_t, std::vector<std::string>> _regionMissionIDs;
    ASMap<std::string, MissionRef> _missions;
    ASMap<std::int32_t, std::vector<MissionRef>> _regionMissions;
};

} // namespace ZOL
