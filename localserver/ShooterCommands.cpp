// Missions of the shooter: what they cost, count and pay.
#include "core/Date.h"
#include "core/Log.h"
#include "localserver/Commands.h"
#include "localserver/Player.h"
#include "localserver/Raids.h"
#include "localserver/ShooterReport.h"
#include "localserver/UnderWay.h"
#include "shooter/defs/ShooterCampaigns.h"
#include "shooter/defs/ShooterMissionDefs.h"

#include <algorithm>
#include <limits>

namespace localserver {

using namespace QuenCore;
using ZOL::ShooterCampaignDef;
using ZOL::UserMissionData;

namespace {

constexpr const char* kQuickLaunch = "quickLaunch"; // for trying something out: costs, pays and counts nothing

Value dontCount(const std::string& why) {
    Log::Warn("a hunt doesn't count: " + why);
    return ASObject::make({{"res", "the mission doesn't count"}});
}

ArrayRef listOf(const std::vector<std::string>& texts) {
    const ArrayRef list = ASArray::make();
    for (const std::string& text : texts) list->push(text);
    return list;
}

std::shared_ptr<UserMissionData> recordOf(Player& player, const std::string& id) {
    if (const auto record = player.shooterMissions[id]) return record;
    return player.shooterMissions.put(id, std::make_shared<UserMissionData>(id));
}

// The day's trial, or yesterday's: its briefing, its results and its offer may have stood open since then.
bool isTrialNow(const ShooterCampaignDef& mission, const Definitions& definitions) {
    constexpr std::int64_t kDay = 86'400;
    const auto isOffered = [&](std::int64_t time) {
        return ZOL::ShooterCampaigns::trialAt(time, definitions.shooter).mission == &mission;
    };
    return isOffered(Date::currentTimeSecs()) || isOffered(Date::currentTimeSecs() - kDay);
}

std::int64_t timeFor(const Call& call, const UserMissionData& record, std::int64_t times,
                     const ShooterCampaignDef& mission) {
    return timeOfAttempts(call, record, times, mission.dailyMaxAttemps,
                          call.server.definitions().shooter.dailyMissionUTCOffsetSeconds);
}

// Where there is a limit.
void checkAttempts(const Call& call, UserMissionData& record, std::int64_t times, const ShooterCampaignDef& mission) {
    record.startDay(timeFor(call, record, times, mission),
                    call.server.definitions().shooter.dailyMissionUTCOffsetSeconds);
    if (mission.dailyMaxAttemps > 0 && record.left(mission.dailyMaxAttemps) < times)
        throw Refused{mission.id + " has been played often enough today"};
}

void mayPlay(const Call& call, const ShooterCampaignDef& mission, Player& player) {
    const bool isTrial = mission.type == ShooterCampaignDef::MapMissionType::ROTATING_TRIAL;
    if (isTrial && !isTrialNow(mission, call.server.definitions()))
        throw Refused{mission.id + " is another day's trial"};
    if (!mission.isUnlocked(player.shooterMissions)) throw Refused{mission.id + " isn't open yet"};
    if (mission.dailyMaxAttemps > 0) checkAttempts(call, *recordOf(player, mission.id), 1, mission);
    // In a trial everybody gets the same weapon.
    if (mission.powergateHard <= 0 || isTrial) return;
    const std::vector<std::string> worn = player.wornWeapons(mission.rangeType.str());
    if (worn.empty() || player.weaponPower(worn.front()) < mission.powergateHard)
        throw Refused{"the weapon is too weak for " + mission.id};
}

Value startShoot(Call& call) {
    const std::string campaign = call.name("campaignID");
    const ObjectRef hunt = ASObject::make({{"campaign", campaign}});
    if (campaign != kQuickLaunch) {
        const Definitions& definitions = call.server.definitions();
        const ShooterCampaignDef& mission = definitions.shooterMission(campaign);
        Player player = playerOf(call);
        mayPlay(call, mission, player);
        player.pay(mission.cost);
        player.save();
        hunt->put("weapons", listOf(player.wornWeapons(mission.rangeType.str())));
        hunt->put("armor", listOf(player.wornArmor()));
    }
    UnderWay(call).begin(UnderWay::Hunt, hunt);
    return ok();
}

// None when it isn't that of the hunt.
std::optional<ShooterReport> reportOf(Call& call, const ASObject& hunt) {
    if (hunt.size() == 0) return std::nullopt;
    auto report =
        call.aside<std::optional<ShooterReport>>([data = call.text("data"), length = call.number("length")](
                                                     const Pause&) { return readShooterReport(data, length); });
    const bool isGenuine = report && report->hasEnded && report->user == call.account() &&
                           report->campaign == hunt.get("campaign").ToString();
    return isGenuine ? std::move(report) : std::nullopt;
}

// The recording has them in the same order.
void countUse(Player& player, const ShooterReport& report) {
    for (std::size_t i = 0; i < std::min(report.weapons.size(), report.statistics.size()); i++)
        player.countUse(report.weapons[i], report.statistics[i]);
}

// Of what the player wore at the start, all that the recording names.
std::vector<std::string> gearInUse(const ASObject& hunt, const ShooterReport& report) {
    std::vector<std::string> gear;
    const auto take = [&](const char* worn, const std::vector<std::string>& named) {
        for (const std::string& id : hunt.get(worn).array()->toList<std::string>())
            if (std::ranges::find(named, id) != named.end()) gear.push_back(id);
    };
    if (!report.hasTrialWeapon) take("weapons", report.weapons);
    take("armor", report.armor);
    return gear;
}

// What the game data say about a mission beside its file, and the file's objective.
struct MissionFile {
    std::int32_t region = -1, objective = 0, kills = 0;
    std::int64_t enemies = 0; // at most; a spawner without a limit has no end

    MissionFile(const Call& call, const std::string& id) {
        const Value more = call.server.definitions().shooter.missions->get(id);
        const std::string path = more.isObject() ? more.object()->get("path").ToString() : "";
        const auto text = call.server.content.read(ZOL::ShooterMissionDefs::pathOf(path.empty() ? id : path));
        const auto file = text ? parseJson(*text) : std::nullopt;
        for (const Value& source : {file.value_or(Value()), more}) {
            if (!source.isObject()) continue;
            if (const Value& rules = source.object()->get("rules"); rules.isObject())
                enemies = enemiesIn(*rules.object());
            region = source.object()->getInteger("region", region);
            const Value& goal = source.object()->get("obj");
            if (!goal.isObject()) continue;
            objective = goal.object()->getInteger("type", objective);
            kills = goal.object()->getInteger("kills", kills);
        }
    }
    static std::int64_t enemiesIn(const ASObject& rules) {
        const Value &targets = rules.get("targets"), &spawners = rules.get("spawners");
        std::int64_t count = targets.isArray() ? targets.array()->length() : 0;
        for (std::int32_t i = 0; spawners.isArray() && i < spawners.array()->length(); i++) {
            const ASObject& spawner = *spawners.array()->get(i).object();
            const std::int64_t limit = spawner.getLong("spawnLimit", spawner.getLong("maxC", -1));
            if (limit < 0) return std::numeric_limits<std::int32_t>::max();
            count += limit;
        }
        return count;
    }
    bool isWonByKills() const {
        using Type = ZOL::ShooterMissionType;
        const auto type = static_cast<Type>(objective);
        return type == Type::Kill || type == Type::Overwatch || type == Type::KillDefend;
    }
};

// Each one takes so many kills of its own.
ZOL::RewardSet payOfMedals(const ShooterReport& report, const MissionFile& file, const ZOL::ShooterDefs& shooter) {
    const std::int64_t kills = std::min(static_cast<std::int64_t>(report.kills), file.enemies);
    ZOL::RewardSet pay;
    for (const auto& medal : shooter.killFeedMedalDefs) {
        const std::int64_t times = std::min<std::int64_t>(std::ranges::count(report.medals, medal->id.view()),
                                                          kills / std::max(1, medal->reqKillCount));
        const ZOL::RewardSet* reward = times > 0 ? medal->getRewardSet(file.region) : nullptr;
        if (reward) pay = ZOL::RewardSet::add(pay, ZOL::RewardSet::multiply(*reward, times));
    }
    return pay;
}

// Recordings tell their own length. But nobody is through in a moment, and each of the fallen takes his time.
std::int64_t lengthOf(const ShooterReport& report) {
    constexpr std::int64_t kShortest = 20, kForEachKill = 2; // s
    return std::max(
        {kShortest, static_cast<std::int64_t>(report.length), kForEachKill * static_cast<std::int64_t>(report.kills)});
}

Value endShoot(Call& call) {
    UnderWay underWay(call);
    const ObjectRef hunt = underWay.take(UnderWay::Hunt);
    const auto report = reportOf(call, *hunt);
    if (!report) return dontCount("no recording of it");
    const std::string id = hunt->get("campaign").ToString();
    if (id == kQuickLaunch) return ok();

    if (!underWay.hasTimeFor(*hunt, lengthOf(*report)))
        return dontCount("so much can't have been played since it began");
    const Definitions& definitions = call.server.definitions();
    const ShooterCampaignDef& mission = definitions.shooterMission(id);
    const MissionFile file(call, mission.missionId.str());
    const bool mayWinAtOnce = call.server.isForDevelopers; // from the workshop
    if (report->won && !mayWinAtOnce && file.isWonByKills() &&
        report->kills < static_cast<std::size_t>(std::max(file.kills, 0)))
        return dontCount("too few have fallen");

    Player player = playerOf(call);
    const std::shared_ptr<UserMissionData> record = recordOf(player, id);
    const auto pay = player.expandReward(mission.rewardID(record.get(), report->won));
    const auto stars =
        static_cast<std::uint8_t>(report->won ? report->stars & UserMissionData::kStarsRequiredForRaid : 0);
    record->countMission(report->won, stars, mission.dailyMaxAttemps > 0, timeFor(call, *record, 1, mission),
                         definitions.shooter.dailyMissionUTCOffsetSeconds);
    countUse(player, *report);

    ObjectRef reply = ok().as<ObjectRef>();
    const ZOL::RewardSummary reward =
        addReward(pay.value_or(ZOL::RewardSummary()), {payOfMedals(*report, file, definitions.shooter), {}});
    player.receive(reward.allRewards(), {}, gearInUse(*hunt, *report));
    reply->put("reward", reward.serialise());
    player.save();
    if (report->won) call.countDeed("sh_win");
    return reply;
}

// Costs what it has cost; only what was done with the weapons counts.
Value forfeitShoot(Call& call) {
    const ObjectRef hunt = UnderWay(call).take(UnderWay::Hunt);
    const auto report = reportOf(call, *hunt);
    if (!report || report->campaign == kQuickLaunch) return ok();
    Player player = playerOf(call);
    countUse(player, *report);
    player.save();
    return ok();
}

Value performShooterRaid(Call& call) {
    const Definitions& definitions = call.server.definitions();
    return performRaids(call, Training::None, [&](Player& player, const std::string& id, std::int64_t times) {
        // With all its stars a hunt is only searched, so many times a day.
        const ShooterCampaignDef& mission = ZOL::ShooterCampaigns::dealGrindMissionFor3StarStory(
            definitions.shooterMission(id), definitions.shooter, player.shooterMissions);
        if (!ZOL::ShooterCampaigns::canRaid(mission, definitions.shooter, player.shooterMissions))
            throw Refused{id + " can't be raided"};
        const std::shared_ptr<UserMissionData> record = recordOf(player, mission.id);
        checkAttempts(call, *record, times, mission);
        record->dailyCount += static_cast<std::int32_t>(times);
        player.pay(ZOL::CostSet::multiply(mission.raidCost, times));
        return mission.raidRewardID.str();
    });
}

Value purchaseShooterRefresh(Call& call) {
    const Definitions& definitions = call.server.definitions();
    Player player = playerOf(call);
    const ShooterCampaignDef& mission = definitions.shooterMission(call.name("campaignID"));
    const auto record = player.shooterMissions[mission.id];
    if (!record) throw Refused{"this mission hasn't been played"};
    record->startDay(call.timeOf("clientTimeSeconds"), definitions.shooter.dailyMissionUTCOffsetSeconds);
    const std::vector<std::int64_t>& prices = definitions.shooter.dailyMissionRefreshHC;
    const auto bought = static_cast<std::size_t>(record->dailyRefresh);
    if (bought >= prices.size()) throw Refused{"no more attempts can be bought today"};
    ZOLCore::CurrencySet cost;
    cost.setCurrency(ZOLCore::CurrencySet::CurrencyType::hardC, prices[bought]);
    player.pay(ZOL::CostSet::createFromCurrency(cost));
    record->dailyRefresh++;
    player.save();
    return ok();
}

// The weapon of the day's trial, or of the one that has just ended.
Value purchaseTrialWeapon(Call& call) {
    const Definitions& definitions = call.server.definitions();
    const ShooterCampaignDef& mission = definitions.shooterMission(call.name("campaignDefID"));
    if (!mission.trial || !isTrialNow(mission, definitions)) throw Refused{mission.id + " lends no weapon now"};
    const ShooterCampaignDef::Trial& trial = *mission.trial;
    Player player = playerOf(call);
    if (player.owns("weapon", trial.weaponId.view())) throw Refused{"he has it already"};
    ZOLCore::CurrencySet cost;
    cost.setCurrency(ZOLCore::CurrencySet::CurrencyType::hardC, trial.cost);
    player.pay(ZOL::CostSet::createFromCurrency(cost));
    ZOL::RewardSet weapon;
    weapon.weapons->put(trial.weaponId.view(), ASObject::make({{ZOL::RewardSet::kKey_XP, trial.xp},
                                                               {ZOL::RewardSet::kKey_Evolution, trial.evo},
                                                               {ZOL::RewardSet::kKey_Rarity, trial.rarity},
                                                               {ZOL::RewardSet::kKey_Count, 1}}));
    player.receive(weapon);
    player.save();
    return ok();
}

Value getRotatingTrialCampaign(Call& call) {
    const auto trial = ZOL::ShooterCampaigns::trialAt(Date::currentTimeSecs(), call.server.definitions().shooter);
    const ObjectRef reply = ok().as<ObjectRef>();
    if (trial.mission) {
        reply->put("campaign", trial.mission->id);
        reply->put("end_time_seconds", trial.end);
    }
    return reply;
}

} // namespace

const std::vector<Command> shooterCommands = {
    {"shooter/startshoot", true, startShoot},
    {"shooter/endshoot", true, endShoot},
    {"shooter/forfeitshoot", true, forfeitShoot},
    {"shooter/performraid", true, performShooterRaid},
    {"shooter/purchasedailymissionrefresh", true, purchaseShooterRefresh},
    {"shooter/purchasetrialweapon", true, purchaseTrialWeapon},
    {"shooter/getrotatingtrialcampaign", true, getRotatingTrialCampaign},
};

} // namespace localserver
