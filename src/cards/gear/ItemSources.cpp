#include "cards/gear/ItemSources.h"

#include "cards/model/ShooterUser.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/CommonDefs.h"
#include "net/UserManager.h"
#include "rules/BattleMissionData.h"
#include "shooter/defs/ShooterDefs.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL::ItemSources {

using ZOLCore::BattleCampaignDef;

namespace {

enum class Kind { STORY, GRIND, ELITE, OTHER };

// What both modes' missions have in common.
struct Entry {
    Mission mission;
    Kind kind = Kind::OTHER;
    bool hasAllStars = false;
    std::vector<std::string> repeats; // of a grind mission: the one that it repeats
    std::string rewardID, raidRewardID;
};

std::string attemptsText(const char* text, std::int32_t left, std::int32_t most) {
    return most > 0 ? LocaleManager::text(text, ASObject::make({{"cur", left}, {"max", most}}).get()) : "";
}

std::vector<Entry> combatMissions() {
    using Type = BattleCampaignDef::MissionType;
    const auto defs = DataDefs::data()->battleDefs;
    const User& user = *UserManager::user;
    std::vector<Entry> entries;
    for (const auto& [id, def] : defs->battleCampaignsMap) {
        if (std::ranges::find(*defs->campaignTracks, Value(def->missionTrack)) == defs->campaignTracks->end()) continue;
        const auto record = user.battleMissionData[id];
        const User::DailyAttemptsInfo attempts =
            user.getCombatDailyAttempts(*dailyAttemptsOf(*def, user.battleMissionData, *defs).def);
        const bool isElite = def->difficulty == BattleCampaignDef::Difficulty::HARD,
                   isOpen = ZOL::isOpen(*def, user.battleMissionData, *defs);
        entries.push_back({.mission = {.campaignID = id,
                                       .chapter = LocaleManager::text(def->missionTrack.str()),
                                       .name = LocaleManager::text(def->nameLocale.str()),
                                       .attempts = attemptsText("c_precombat_attempts_left", attempts.curAttemptsLeft,
                                                                attempts.maxAttempts),
                                       .energy = def->cost.cur.caEEnergy().val,
                                       .sortHint = def->sortHint,
                                       .isUnlocked = isOpen,
                                       .isElite = isElite,
                                       .isRaidable = isOpen && canRaid(*def, user.battleMissionData, *defs) &&
                                                     (!attempts.isDaily || attempts.curAttemptsLeft > 0)},
                           .kind = def->mapMissionType == Type::STORY ? isElite ? Kind::ELITE : Kind::STORY
                                   : def->mapMissionType == Type::COMBAT_GRIND && !isElite ? Kind::GRIND
                                                                                           : Kind::OTHER,
                           .hasAllStars = record && record->stars >= BattleMissionData::kStarsRequiredForRaid,
                           .repeats = def->prerequisitesAll,
                           .rewardID = campaignRewardID(*def, user.battleMissionData, true),
                           .raidRewardID = def->raidRewardID.str()});
    }
    return entries;
}

std::vector<Entry> shooterMissions() {
    using Type = ShooterCampaignDef::MapMissionType;
    const auto defs = ShooterDefs::instance();
    const ShooterMissions& records = UserManager::shUser()->missionsData;
    std::vector<Entry> entries;
    for (const auto& [id, def] : defs->campaignMissions) {
        if (std::ranges::find(defs->pveMissionTracks, def->track.str()) == defs->pveMissionTracks.end()) continue;
        const auto record = records[id];
        entries.push_back({.mission = {.campaignID = id,
                                       .chapter = LocaleManager::text(def->track.str()),
                                       .name = LocaleManager::text(id),
                                       .energy = def->cost.cur.sEEnergy().val,
                                       .sortHint = def->sortHint,
                                       .isUnlocked = def->isUnlocked(records),
                                       .isElite = def->type == Type::ELITE},
                           .kind = def->type == Type::STORY   ? Kind::STORY
                                   : def->type == Type::GRIND ? Kind::GRIND
                                   : def->type == Type::ELITE ? Kind::ELITE
                                                              : Kind::OTHER,
                           .hasAllStars = def->isThreeStars(records),
                           .repeats = def->prerequisitesAll,
                           .rewardID = def->rewardID(record.get(), true),
                           .raidRewardID = def->raidRewardID.str()});
    }
    return entries;
}

std::vector<Entry> missionsOf(Flavour flavour) {
    return flavour == Flavour::SHOOTER ? shooterMissions() : combatMissions();
}

bool canPay(const std::string& rewardID, std::string_view item) {
    const auto reward = CommonDefs::instance()->rewardDefs[rewardID];
    if (!reward) return false;
    const RewardSet possible = UserManager::expandTestPossibleRewardAllTables(*reward);
    return RewardSet::couldContainItem(&possible, item);
}

} // namespace

std::string Mission::iconPath() const {
    return std::string("UI/ComponentsGlobal.swf:") + (!isUnlocked ? "IconQuest_Global_Generic"
                                                      : isElite   ? "IconQuest_Global_EliteComplete"
                                                                  : "IconQuest_Global_GenericComplete");
}

std::vector<Mission> missionsPaying(Flavour flavour, std::string_view item) {
    const std::vector<Entry> all = missionsOf(flavour);
    std::vector<Mission> found;
    const auto add = [&found](const Mission& mission) {
        if (std::ranges::find(found, mission.campaignID, &Mission::campaignID) == found.end()) found.push_back(mission);
    };
    for (const Entry& entry : all) {
        const bool isWanted = entry.kind == Kind::GRIND || (entry.kind == Kind::STORY && !entry.hasAllStars);
        if (!isWanted || !canPay(entry.rewardID, item)) continue;
        if (entry.kind == Kind::STORY) add(entry.mission);
        for (const Entry& other : all)
            if (entry.kind == Kind::GRIND && std::ranges::count(entry.repeats, other.mission.campaignID))
                add(other.mission);
    }
    std::ranges::sort(found, {}, [](const Mission& mission) {
        return std::tuple(!mission.isUnlocked, mission.energy, mission.sortHint);
    });
    return found;
}

std::vector<Mission> eliteMissionsRaidedFor(Flavour flavour, std::string_view item) {
    std::vector<Mission> found;
    for (const Entry& entry : missionsOf(flavour))
        if (entry.kind == Kind::ELITE && canPay(entry.raidRewardID, item)) found.push_back(entry.mission);
    const int order = flavour == Flavour::SHOOTER ? -1 : 1;
    std::ranges::sort(found, {}, [order](const Mission& mission) {
        return std::tuple(!mission.isUnlocked, -mission.energy, order * mission.sortHint);
    });
    return found;
}

void openMission(BaseScreen& parent, Flavour flavour, const std::string& campaignID) {
    const auto briefing = UIUtil::reflectScreenSlow(
        flavour == Flavour::SHOOTER ? "SHPreMissionModalScreen" : "CAPreMissionModalScreen",
        "UI/Global_PregameModal.swf:PregameModal", true, ASObject::make({{"campaignID", campaignID}}).get());
    if (!briefing) return parent.onUnfinishedFeature();
    if (parent.isModalScreen()) parent.showScreen(false); // it would cover the briefing; the focus brings it back
    parent.addChild(briefing);
}

MovieClipPtr makeRow(BaseScreen& parent, Flavour flavour, const Mission& mission) {
    const auto row = std::make_shared<movie::MovieClip>("UI/KestroComponents_shared.swf:RaidMissionItem_shared");
    row->gotoAndStop(mission.isUnlocked ? "unlocked" : "locked");
    UIUtil::setUIText(row, "chaptername_txt", mission.chapter);
    UIUtil::setUIText(row, "levelname_txt", mission.name);
    UIUtil::setUIText(row, "attempts_txt", mission.attempts);
    GlobalUI::setIconHelperClearIconScale(row->child<movie::MovieClip>("icn_level"), mission.iconPath(), 1);
    auto button = UIUtil::createButton(
        row, "btn_raid", [&parent, flavour, id = mission.campaignID] { openMission(parent, flavour, id); }, {},
        std::to_string(mission.energy));
    button->setEnabled(mission.isUnlocked);
    UIUtil::keepButton(std::move(button));
    return row;
}

} // namespace ZOL::ItemSources
