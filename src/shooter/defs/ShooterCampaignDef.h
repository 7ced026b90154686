// A mission of the shooter's campaign map: when it opens, what it costs and pays, and how often it may be played.
#pragma once

#include "core/ASMap.h"
#include "core/Reflected.h"
#include "core/Vec2.h"
#include "defs/CostSet.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace ZOL {

class UserMissionData;
using ShooterMissions = ASMap<std::string, std::shared_ptr<UserMissionData>>; // the player's, by campaign mission

class ShooterCampaignDef {
public:
    enum class MapMissionType : std::int32_t {
        STORY,
        TUTORIAL,
        SIDE,
        GRIND,
        CONSUMABLE,
        ELITE,
        SPECIAL,
        ROTATING_TRIAL,
    };
    // A weapon that is lent, and may be bought afterwards.
    class Trial {
    public:
        Text weaponId;
        std::int64_t xp = 0;
        std::int32_t evo = 0, rarity = 0, cost = 0, prevcost = 0, saving = 0;
        Text localeKey;

        REFLECTED(Trial);
    };

    ShooterCampaignDef(std::string id, const ASObject& obj, std::int32_t sortHint);
    // One that stands on no map.
    ShooterCampaignDef(std::string id, const Text& missionID, const Text& track)
        : id(std::move(id)), missionId(missionID), track(track) {}
    // The id of such a one that a lesson or a developer starts: the lesson goes on.
    static constexpr const char* kDebugID = "debugCampaignId";

    bool isUnlocked(const ShooterMissions& missions) const;
    bool isCompleted(const ShooterMissions& missions) const;
    bool isThreeStars(const ShooterMissions& missions) const;
    // Each victory pays the next set, the last one for good; defeats take turns. Empty: none. `record` may be null.
    std::string rewardID(const UserMissionData* record, bool won) const;

    std::string id;
    std::int32_t sortHint = 0; // its place in the data
    Text missionId{""};        // its file
    Text rangeType{""};        // of ShooterDefs::rangeDefinitions: what it is fought with
    Text track;                // the map
    MapMissionType type = MapMissionType::STORY;
    std::int32_t index = 0;
    Text locObjective, weaponTrialLocale;
    std::vector<std::string> prerequisitesAll, prerequisitesAny; // missions to win: all, and one of
    std::int32_t powergateHard = 0, powergateSoft = 0;           // too weak, and weak; 0: no gate
    std::int32_t dailyMaxAttemps = 0;                            // below 1: no limit
    Vec2 position;                                               // unused: the map's road has its own places
    std::vector<std::string> arrayRewardID, arrayFailRewardID;
    Text raidRewardID{""};
    std::vector<std::string> startTutorials, winTutorials, loseTutorials, preloadTutorials;
    bool modTutorialBlock = false;
    CostSet cost, raidCost;
    std::optional<Trial> trial;

    REFLECTED(ShooterCampaignDef);
};
const QuenCore::EnumTable& enumOf(ShooterCampaignDef::MapMissionType);

} // namespace ZOL
