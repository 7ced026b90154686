// Card battles of the campaign: what they cost, count and pay.
#include "core/Date.h"
#include "core/Digest.h"
#include "localserver/Commands.h"
#include "localserver/Player.h"
#include "rules/BattleResult.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

namespace {

constexpr std::int64_t kMostRaids = 1000; // of one mission at once

std::int64_t nowInSeconds() { return Date::currentTimeMillis() / 1000; }

// The end of the battle needs the token, once.
Value startBattle(Call& call) {
    const std::string mission = call.text("campaignID"); // none outside the campaign
    if (!mission.empty()) {
        Player player = playerOf(call);
        player.pay(call.server.definitions().mission(mission).cost);
        player.save();
    }
    call.session->battleMission = mission;
    call.session->battleToken = Util::newGuid();
    return ASObject::make({{"ret", "ok"}, {"token", ASObject::make({{"id", call.session->battleToken}})}});
}

// None when somebody has changed the result on its way, or it is another battle's.
std::optional<ZOLBattle::BattleResult> genuineResult(const Value& verify, const std::string& token) {
    const Value sent = verify.isObject() ? verify.object()->get("battleRes") : Value();
    if (token.empty() || !sent.isObject()) return std::nullopt;
    ZOLBattle::BattleResult result;
    result.decodeObj(sent.object());
    const std::string battle = Util::MD5Hash(verify.object()->get("verifyData").ToString());
    if (result.encodeObj(battle, token)->get("v") != sent.object()->get("v")) return std::nullopt;
    constexpr std::int32_t kStars[] = {0, 2, 8, 32};
    return std::ranges::find(kStars, result.rawStarsVal) != std::end(kStars) ? std::optional(result) : std::nullopt;
}

// Their types; each once.
std::vector<std::string> readDeck(const Value& deck) {
    std::vector<std::string> types;
    if (!deck.isArray()) throw BadRequest{"the deck is no list"};
    for (const Value& card : *deck.array()) {
        const std::string type = (card.isObject() ? card.object()->get("t") : card).ToString();
        if (std::ranges::find(types, type) == types.end()) types.push_back(type);
    }
    return types;
}

Value endBattle(Call& call) {
    const std::string token = std::exchange(call.session->battleToken, {});
    const std::string missionID = std::exchange(call.session->battleMission, {});
    const auto result = genuineResult(call.json("verify"), token);
    if (!result || call.text("missionID") != missionID) return ASObject::make({{"ret", "the battle doesn't count"}});
    ObjectRef reply = ASObject::make({{"ret", "ok"}});
    if (missionID.empty()) return reply;

    const Definitions& definitions = call.server.definitions();
    const ZOLCore::BattleCampaignDef& mission = definitions.mission(missionID);
    Player player = playerOf(call);
    const auto reward = player.expandReward(campaignRewardID(mission, player.missions, result->won));
    countBattle(missionID, result->won, static_cast<std::uint8_t>(result->rawStarsVal), nowInSeconds(), player.missions,
                definitions.battle);
    if (reward) {
        // Preset cards aren't the player's.
        player.receive(reward->allRewards(),
                       mission.presetDeck.empty() ? readDeck(call.json("deck")) : std::vector<std::string>());
        reply->put("reward", reward->serialise());
    }
    player.save();

    ObjectRef changed = ASObject::make();
    const auto counted = dailyAttemptsOf(mission, player.missions, definitions.battle).record;
    for (const auto& record : {player.missions[missionID], counted})
        changed->put(record->missionId, record->toObject());
    reply->put("mission", changed);
    return reply;
}

// Missions that are won without a fight, each a number of times.
Value performRaid(Call& call) {
    const Value ids = call.json("arrayCampaignID");
    const std::int64_t times = std::max<std::int64_t>(1, call.number("performCount"));
    if (!ids.isArray() || times > kMostRaids) throw BadRequest{"no such raid"};

    const Definitions& definitions = call.server.definitions();
    Player player = playerOf(call);
    ZOL::RewardSummary sum;
    ObjectRef individual = ASObject::make();
    for (const Value& id : *ids.array()) {
        const ZOLCore::BattleCampaignDef& mission = definitions.mission(id.ToString());
        if (!canRaid(mission, player.missions, definitions.battle)) throw Refused{mission.id + " can't be raided yet"};
        const auto [counted, record] = dailyAttemptsOf(mission, player.missions, definitions.battle);
        player.pay(ZOL::CostSet::multiply(counted->raidCost, times));
        record->incrementDailyAttemptCountBy(nowInSeconds(), static_cast<std::int32_t>(times), definitions.battle);

        const auto reward = player.expandReward(mission.raidRewardID);
        ArrayRef rewards = ASArray::make();
        for (std::int64_t i = 0; reward && i < times; ++i) {
            sum = ZOL::RewardSummary::add(sum, *reward);
            rewards->push(reward->serialise());
        }
        individual->put(mission.id, rewards);
    }
    player.receive(sum.allRewards(), player.currentDeck());
    player.save();
    return ASObject::make({{"res", "ok"}, {"reward", sum.serialise()}, {"individualRewards", individual}});
}

Value purchaseDailyMissionRefresh(Call& call) {
    const Definitions& definitions = call.server.definitions();
    Player player = playerOf(call);
    const auto record = player.missions[call.name("campaignID")];
    if (!record) throw Refused{"this mission hasn't been played"};
    record->updateDailyAttempt(nowInSeconds(), definitions.battle);
    const std::optional<std::int64_t> price = dailyRefreshPrice(*record, definitions.battle);
    if (!price) throw Refused{"no more attempts can be bought today"};

    ZOLCore::CurrencySet cost;
    cost.setCurrency(ZOLCore::CurrencySet::CurrencyType::hardC, *price);
    player.pay(ZOL::CostSet::createFromCurrency(cost));
    record->incrementDailyRefresh(nowInSeconds(), definitions.battle);
    player.save();
    return ok();
}

} // namespace

const std::vector<Command> battleCommands = {
    {"battle/startbattle", true, startBattle},
    {"battle/endcabattle", true, endBattle},
    {"battle/performraid", true, performRaid},
    {"battle/purchasedailymissionrefresh", true, purchaseDailyMissionRefresh},
};

} // namespace localserver
