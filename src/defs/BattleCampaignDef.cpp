#include "defs/BattleCampaignDef.h"

#include "core/Log.h"
#include "core/Reflect.h"
#include "core/Strings.h"
#include "defs/Reader.h"

#include <array>

namespace ZOLCore {

namespace {

constexpr std::array kMissionTypes = {"STORY",       "TUTORIAL",    "COMBAT_GRIND",
                                      "COMBAT_BOSS", "COMBAT_SIDE", "QUEST_MISSION"};
constexpr std::array kDifficulties = {"EASY", "MEDIUM", "HARD", "COUNT"};

// The value named by the text, in any case. Otherwise the first one, with a word in the log.
template<class Enum, std::size_t n>
Enum parseEnum(const std::array<const char*, n>& names, const Value& word, const char* field) {
    for (std::size_t i = 0; word.isText() && i < n; ++i) {
        if (Strings::equalIgnoringCase(names[i], word.text())) return static_cast<Enum>(i);
    }
    Log::Error(std::string("Exception was swallowed while trying to parse enum for ") + field);
    return Enum{};
}

} // namespace

void BattleCampaignDef::setFromJSONObject(std::string_view campaignId, const ASObject& o, std::int32_t place) {
    const Reader read(o);
    id = campaignId;
    sortHint = place;
    const std::pair<const char*, std::vector<std::string>*> lists[] = {
        {"prerequisitesAll", &prerequisitesAll},
        {"prerequisitesAny", &prerequisitesAny},
        {"arrayRewardID", &arrayRewardID},
        {"arrayFailRewardID", &arrayFailRewardID},
        {"debugDefaultDeck", &debugDefaultDeck},
        {"reqCards", &reqCards},
        {"reqTypes", &reqTypes},
        {"missingCards", &missingCards},
        {"missingTypes", &missingTypes},
        {"reqForceHand", &reqForceHand},
    };
    for (const auto& [key, list] : lists) {
        if (read.has(key)) *list = read.texts(key);
    }
    questPrereq = read.text("questPrereq");
    raidRewardID = read.text("raidRewardID");
    scenario = read.text("scenario");
    nameLocale = read.text("name_locale");
    descLocale = read.text("desc_locale");
    missionTrack = read.text("campaignTrack");
    mapMissionType = parseEnum<MissionType>(kMissionTypes, read.get("campaignType"), "mapMissionType");
    difficulty = parseEnum<Difficulty>(kDifficulties, read.get("difficulty"), "difficulty");
    campaignX = read.real("campaignX");
    campaignY = read.real("campaignY");
    const std::pair<const char*, std::vector<std::string>*> tutorials[] = {
        {"preloadTutorials", &preloadTutorials},
        {"startTutorials", &startTutorials},
        {"winTutorials", &winTutorials},
        {"loseTutorials", &loseTutorials},
    };
    for (const auto& [key, list] : tutorials) {
        if (read.get(key).isArray()) *list = read.texts(key);
    }
    opRarity = read.whole("opRarity");
    powerCost = read.has("powerCost") ? read.whole("powerCost") : -1;
    opLevels = read.list("opLevels");
    rubberBand = read.flag("rubberBand");
    if (const ObjectRef price = read.object("cost")) Json::reflectJson(*price, cost);
    if (const ObjectRef price = read.object("raidCost")) Json::reflectJson(*price, raidCost);
    dailyMaxAttempts = read.whole("dailyMaxAttempts");
    hasMapIcon = !read.has("hasMapIcon") || read.flag("hasMapIcon");
    cityEvent = read.flag("cityEvent");
    if (read.get("presetDeck").isArray()) presetDeck = read.texts("presetDeck");
}

void BattleBTreeDef::setFromJSONObject(std::string_view treeId, const ASObject& o) {
    id = treeId;
    file = Reader(o).text("file");
}

DESCRIBE(MissionMapInfo, FIELD(id), FIELD(nameLocale), FIELD(titleLocale), FIELD(isActive));
DESCRIBE(PVPMilestone, FIELD(VP), FIELD(rewardID));

} // namespace ZOLCore
