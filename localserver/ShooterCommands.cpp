// Missions of the shooter: what they cost, count and pay.
#include "core/Date.h"
#include "localserver/Commands.h"
#include "localserver/Player.h"
#include "localserver/ShooterReport.h"

namespace localserver {

using namespace QuenCore;
using ZOL::UserMissionData;

namespace {

constexpr const char* kQuickLaunch = "quickLaunch"; // for trying something out: costs, pays and counts nothing
constexpr std::int64_t kMostRaids = 999;            // of one mission at once

std::int64_t nowInSeconds() { return Date::currentTimeMillis() / 1000; }
Value result(const std::string& text) { return ASObject::make({{"res", text}}); }

std::shared_ptr<UserMissionData> recordOf(Player& player, const std::string& id) {
    if (const auto record = player.shooterMissions[id]) return record;
    return player.shooterMissions.put(id, std::make_shared<UserMissionData>(id));
}

Value startShoot(Call& call) {
    const std::string id = call.name("campaignID");
    if (id != kQuickLaunch) {
        Player player = playerOf(call);
        player.pay(call.server.definitions().shooterMission(id).cost);
        player.save();
    }
    call.session->shooterCampaign = id;
    return ok();
}

Value endShoot(Call& call) {
    const std::string id = std::exchange(call.session->shooterCampaign, {});
    const auto report = readShooterReport(call.text("data"), call.number("length"));
    if (id.empty() || !report || !report->hasEnded || report->user != call.account() || report->campaign != id)
        return result("the mission doesn't count");
    if (id == kQuickLaunch) return ok();

    const Definitions& definitions = call.server.definitions();
    const ZOL::ShooterCampaignDef& mission = definitions.shooterMission(id);
    Player player = playerOf(call);
    const std::shared_ptr<UserMissionData> record = recordOf(player, id);
    const auto reward = player.expandReward(mission.rewardID(record.get(), report->won));
    record->countMission(report->won, report->stars, mission.dailyMaxAttemps > 0, nowInSeconds(),
                         definitions.shooter.dailyMissionUTCOffsetSeconds);
    ObjectRef reply = ok().as<ObjectRef>();
    if (reward) {
        std::vector<std::string> gear = report->weapons;
        gear.insert(gear.end(), report->armor.begin(), report->armor.end());
        player.receive(reward->allRewards(), {}, std::move(gear));
        reply->put("reward", reward->serialise());
    }
    player.save();
    return reply;
}

Value forfeitShoot(Call& call) {
    call.session->shooterCampaign.clear();
    return ok();
}

// Missions that are won without being played, each a number of times.
Value performRaid(Call& call) {
    const Value ids = call.json("arrayCampaignID");
    const std::int64_t times = call.number("performCount");
    if (!ids.isArray() || times < 1 || times > kMostRaids) throw BadRequest{"no such raid"};

    const Definitions& definitions = call.server.definitions();
    const std::int64_t now = nowInSeconds();
    Player player = playerOf(call);
    ZOL::RewardSummary sum;
    ObjectRef individual = ASObject::make();
    for (const Value& id : *ids.array()) {
        const ZOL::ShooterCampaignDef& mission = definitions.shooterMission(id.ToString());
        const std::shared_ptr<UserMissionData> record = recordOf(player, mission.id);
        record->startDay(now, definitions.shooter.dailyMissionUTCOffsetSeconds);
        if (mission.dailyMaxAttemps > 0 && record->left(mission.dailyMaxAttemps) < times)
            throw Refused{mission.id + " has been played often enough today"};
        record->dailyCount += static_cast<std::int32_t>(times);
        player.pay(ZOL::CostSet::multiply(mission.raidCost, times));

        const auto reward = player.expandReward(mission.raidRewardID.str());
        ArrayRef rewards = ASArray::make();
        for (std::int64_t i = 0; reward && i < times; ++i) {
            sum = addReward(sum, *reward);
            rewards->push(reward->serialise());
        }
        individual->put(mission.id, rewards);
    }
    player.receive(sum.allRewards());
    player.save();
    return ASObject::make({{"res", "ok"}, {"reward", sum.serialise()}, {"individualRewards", individual}});
}

Value purchaseDailyMissionRefresh(Call& call) {
    const Definitions& definitions = call.server.definitions();
    Player player = playerOf(call);
    const auto record = player.shooterMissions[call.name("campaignID")];
    if (!record) throw Refused{"this mission hasn't been played"};
    record->startDay(nowInSeconds(), definitions.shooter.dailyMissionUTCOffsetSeconds);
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

} // namespace

const std::vector<Command> shooterCommands = {
    {"shooter/startshoot", true, startShoot},
    {"shooter/endshoot", true, endShoot},
    {"shooter/forfeitshoot", true, forfeitShoot},
    {"shooter/performraid", true, performRaid},
    {"shooter/purchasedailymissionrefresh", true, purchaseDailyMissionRefresh},
};

} // namespace localserver
