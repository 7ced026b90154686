#include "cards/gear/ItemSources.h"

#include "battle/campaign/CAPreMissionModalScreen.h"
#include "battle/campaign/CombatCampaignMapScreen.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "shooter/defs/ShooterCampaigns.h"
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
    std::shared_ptr<const RewardSet> reward;
    std::string raidRewardID;
};

std::shared_ptr<const RewardSet> rewardSet(std::string_view id) { return CommonDefs::instance()->rewardDefs[id]; }

std::vector<Entry> combatMissions() {
    using Type = BattleCampaignDef::MissionType;
    const auto defs = DataDefs::data()->battleDefs;
    std::vector<Entry> entries;
    for (const auto& [id, def] : defs->battleCampaignsMap) {
        if (std::ranges::find(*defs->campaignTracks, Value(def->missionTrack)) == defs->campaignTracks->end()) continue;
        const auto record = UserManager::user->battleMissionData[id];
        const auto scenario = defs->getBattleScenario(def->scenario.view());
        const bool isElite = def->difficulty == BattleCampaignDef::Difficulty::HARD;
        const std::vector<std::string>& rewards = def->arrayRewardID;
        const std::size_t wins = record ? std::size_t(std::max(0, record->winCount)) : 0;
        entries.push_back(
            {.mission = {.campaignId = id,
                         .chapterName = LocaleManager::text(def->missionTrack.str()),
                         .levelName = scenario ? LocaleManager::text(scenario->name.str()) : def->scenario.str(),
                         .energy = def->cost.cur.caEEnergy().val,
                         .sortHint = def->sortHint,
                         .isUnlocked = CombatCampaignMapScreen::isUnlocked(def.get()),
                         .isElite = isElite},
             .kind = def->mapMissionType == Type::STORY                      ? isElite ? Kind::ELITE : Kind::STORY
                     : def->mapMissionType == Type::COMBAT_GRIND && !isElite ? Kind::GRIND
                                                                             : Kind::OTHER,
             .hasAllStars = record && record->stars >= BattleMissionData::kStarsRequiredForRaid,
             .repeats = def->prerequisitesAll,
             .reward = rewards.empty() ? nullptr : rewardSet(rewards[std::min(wins, rewards.size() - 1)]),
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
        entries.push_back({.mission = {.campaignId = id,
                                       .chapterName = LocaleManager::text(def->track.str()),
                                       .levelName = LocaleManager::text(id),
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
                           .reward = rewardSet(def->rewardID(records[id].get(), true)),
                           .raidRewardID = def->raidRewardID.str()});
    }
    return entries;
}

std::vector<Entry> missionsOf(Flavour flavour) {
    return flavour == Flavour::SHOOTER ? shooterMissions() : combatMissions();
}

bool canPay(const std::shared_ptr<const RewardSet>& reward, std::string_view item) {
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

std::vector<Mission> findCampaignsForItemOtherThanElite(Flavour flavour, std::string_view itemId) {
    const std::vector<Entry> all = missionsOf(flavour);
    std::vector<Mission> found;
    const auto add = [&found](const Mission& mission) {
        if (std::ranges::find(found, mission.campaignId, &Mission::campaignId) == found.end()) found.push_back(mission);
    };
    for (const Entry& entry : all) {
        const bool isWanted = entry.kind == Kind::GRIND || (entry.kind == Kind::STORY && !entry.hasAllStars);
        if (!isWanted || !canPay(entry.reward, itemId)) continue;
        if (entry.kind == Kind::STORY) add(entry.mission);
        if (entry.kind != Kind::GRIND) continue;
        for (const Entry& other : all) {
            // It still pays what its first victory brings.
            const bool isFirstTime = other.mission.isUnlocked && !entry.mission.isUnlocked;
            if (!isFirstTime && std::ranges::count(entry.repeats, other.mission.campaignId)) add(other.mission);
        }
    }
    if (flavour == Flavour::COMBAT_ARMY) return found;
    // With all its stars a hunt is only repeated, so many times a day: raids count among them.
    const auto defs = ShooterDefs::instance();
    for (Mission& mission : found) {
        const ShooterCampaignDef& played = ShooterCampaigns::dealGrindMissionFor3StarStory(
            *defs->campaignMissions[mission.campaignId], *defs, UserManager::shUser()->missionsData);
        mission.campaignId = played.id;
        mission.energy = played.cost.cur.sEEnergy().val;
    }
    return found;
}

std::vector<Mission> gatherEliteCampaignsRewardingItem(Flavour flavour, std::string_view itemId) {
    struct Found {
        Mission mission;
        bool isPlayed = false;
        std::int32_t attemptsLeft = 0;
    };
    const bool isShooter = flavour == Flavour::SHOOTER;
    std::vector<Found> found;
    for (const Entry& entry : missionsOf(flavour)) {
        if (entry.kind != Kind::ELITE) continue;
        const std::string& id = entry.mission.campaignId;
        if (entry.raidRewardID.empty() && !isShooter) Log::Error("BattleCampaignDef.raidRewardID is null for " + id);
        if (!canPay(rewardSet(entry.raidRewardID), itemId)) continue;
        const bool isPlayed =
            isShooter ? bool(UserManager::shUser()->missionsData[id]) : bool(UserManager::user->battleMissionData[id]);
        found.push_back({entry.mission, isPlayed, raidStateOf(flavour, id).attemptsLeft});
    }
    const int order = isShooter ? -1 : 1;
    std::ranges::sort(found, {}, [order](const Found& of) {
        return std::tuple(!of.mission.isUnlocked, -of.mission.energy, order * of.mission.sortHint, !of.isPlayed,
                          order * of.attemptsLeft, of.mission.campaignId);
    });
    std::vector<Mission> missions;
    for (const Found& of : found) missions.push_back(of.mission);
    return missions;
}

RaidState raidStateOf(Flavour flavour, const std::string& campaignId) {
    RaidState state;
    if (flavour == Flavour::SHOOTER) {
        const auto defs = ShooterDefs::instance();
        const ShooterMissions& records = UserManager::shUser()->missionsData;
        const auto def = defs->campaignMissions[campaignId];
        if (!def) return state;
        const auto attempts = UserManager::shUser()->getDailyAttempts(*def);
        state.maxAttempts = attempts.maxAttempts;
        state.attemptsLeft = attempts.curAttemptsLeft;
        state.isRaidable =
            ShooterCampaigns::canRaid(*def, *defs, records) && (!attempts.isDaily || attempts.curAttemptsLeft > 0);
        return state;
    }
    const auto defs = DataDefs::data()->battleDefs;
    const User& user = *UserManager::user;
    const auto def = defs->battleCampaignsMap[campaignId];
    if (!def) return state;
    const auto attempts = user.getCombatDailyAttempts(*dailyAttemptsOf(*def, user.battleMissionData, *defs).def);
    state.maxAttempts = attempts.maxAttempts;
    state.attemptsLeft = attempts.curAttemptsLeft;
    state.isRaidable = CombatCampaignMapScreen::isUnlocked(def.get()) && canRaid(*def, user.battleMissionData, *defs) &&
                       (!attempts.isDaily || attempts.curAttemptsLeft > 0);
    return state;
}

void openMission(BaseScreen& parent, Flavour flavour, const std::string& campaignId) {
    const ScreenPtr briefing =
        flavour == Flavour::SHOOTER
            ? UIUtil::reflectScreenSlow("SHPreMissionModalScreen", "UI/Global_PregameModal.swf:PregameModal", true,
                                        ASObject::make({{"campaignID", campaignId}}).get())
            : CAPreMissionModalScreen::factory(CombatCampaignMapScreen::dealSelectStoryOrGrindCampaign(campaignId));
    if (!briefing) return parent.onUnfinishedFeature();
    if (parent.isModalScreen()) parent.showScreen(false); // it would cover the briefing; the focus brings it back
    parent.addChild(briefing);
}

} // namespace ZOL::ItemSources
