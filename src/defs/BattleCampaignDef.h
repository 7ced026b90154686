// The missions of the combat campaign and what stands around them.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Reflected.h"
#include "defs/CostSet.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOLCore {

class BattleCampaignDef {
public:
    enum class MissionType : std::int32_t { STORY, TUTORIAL, COMBAT_GRIND, COMBAT_BOSS, COMBAT_SIDE, QUEST_MISSION };
    enum class Difficulty : std::int32_t { EASY, MEDIUM, HARD, COUNT };

    void setFromJSONObject(std::string_view id, const ASObject& o, std::int32_t sortHint);

    std::string id;
    std::int32_t sortHint = 0; // the mission's place in the data
    Text scenario;
    Text nameLocale, descLocale;
    std::vector<std::string> prerequisitesAll, prerequisitesAny; // missions to complete: all, and one of
    Text questPrereq;
    std::vector<std::string> arrayRewardID, arrayFailRewardID;
    Text raidRewardID;
    MissionType mapMissionType = MissionType::STORY;
    Text missionTrack;
    Difficulty difficulty = Difficulty::EASY;
    float campaignX = 0, campaignY = 0; // unused: the map's road has its own places
    std::vector<std::string> debugDefaultDeck;
    std::vector<std::string> reqCards, reqTypes;         // the deck must have them
    std::vector<std::string> missingCards, missingTypes; // it must not have them
    std::vector<std::string> reqForceHand;               // in the starting hand
    std::vector<std::string> preloadTutorials, startTutorials, winTutorials, loseTutorials;
    std::int32_t opRarity = 0;
    std::int32_t powerCost = -1; // the deck power that the mission is measured against
    ArrayRef opLevels;
    bool rubberBand = false;
    ZOL::CostSet cost, raidCost;
    std::int32_t dailyMaxAttempts = 0; // below 1: no limit
    bool hasMapIcon = true;
    bool cityEvent = false;
    std::vector<std::string> presetDeck; // empty: the player's own
};

class BattleBTreeDef {
public:
    void setFromJSONObject(std::string_view id, const ASObject& o);

    std::string id;
    Text file;
};

// A track of the campaign map.
class MissionMapInfo {
public:
    Text id, nameLocale, titleLocale;
    bool isActive = false;

    REFLECTED(MissionMapInfo);
};

class PVPMilestone {
public:
    std::int64_t VP = 0; // victory points
    Text rewardID;

    REFLECTED(PVPMilestone);
};

} // namespace ZOLCore
