#include "core/Convert.h"
#include "core/Json.h"
#include "datacheck/Areas.h"
#include "datacheck/DataCheck.h"

#include <algorithm>

// Nothing that players earn may turn into more of itself.
namespace datacheck {

using namespace QuenCore;

namespace {

constexpr const char *kCommon = "common.jsn", *kBattles = "zo_battle.jsn", *kStore = "store.jsn";

std::int64_t amountOf(const Value& from, const char* path) {
    return from.isObject() ? Convert::toInt64(Json::getSubObject(*from.object(), path)) : 0;
}

// A mission that isn't followed by a repetition of its own is played again as it is: its rewards go round.
void checkMissions(const ASObject& missions, const ASObject& rewards, DataCheck& data) {
    for (const auto& [id, mission] : missions) {
        const std::string name(id);
        const ASObject& def = *mission.object();
        const Value& round = def.get("arrayRewardID");
        if (!round.isArray() || missions.hasOwnProperty(name + "_again") || def.hasOwnProperty("cityEvent")) continue;
        std::int64_t gems = 0, cards = 0;
        for (const Value& reward : *round.array()) {
            const Value& given = rewards.get(reward.ToString());
            gems += amountOf(given, "cur/hardC");
            cards += given.isObject() && given.object()->hasOwnProperty("cards");
        }
        const std::int64_t wins = round.array()->length(), energy = wins * amountOf(mission, "cost/cur/caEEnergy");
        if (2 * gems > energy)
            data.fault(kBattles, "campaigns." + name + ".arrayRewardID", "its gems pay for its energy");
        if (cards * 10 > wins)
            data.fault(kBattles, "campaigns." + name + ".arrayRewardID", "gives a card more than every tenth time");
    }
}

// Raid tickets that coins buy bring fewer coins than they cost.
void checkTickets(const ASObject& missions, const ASObject& rewards, const ASObject& store, DataCheck& data) {
    std::int64_t best = 0;
    for (const auto& [id, mission] : missions)
        best = std::max(best, amountOf(rewards.get(mission.object()->get("raidRewardID").ToString()), "cur/caSoftC"));
    const Value &items = store.get("items"), &contents = store.get("content");
    if (!items.isObject() || !contents.isObject()) return;
    for (const auto& [id, item] : *items.object()) {
        const std::int64_t price = amountOf(item, "cost/cur/caSoftC"),
                           tickets = amountOf(contents.object()->get(item.object()->get("content").ToString()),
                                              "reward/cur/caETicket");
        const std::string path = "items." + std::string(id);
        if (price == 0 || tickets == 0) continue;
        if (10 * price < tickets * (11 * best + 100))
            data.fault(kStore, path + ".cost", "its tickets bring more coins than they cost");
        if (amountOf(item, "cycleGenMax") < 1)
            data.fault(kStore, path + ".cycleGenMax", "tickets for coins are sold from a stock only");
    }
}

} // namespace

void checkEconomy(DataCheck& data) {
    const ObjectRef common = data.file(kCommon), battles = data.file(kBattles), store = data.file(kStore);
    if (!common || !battles || !store) return;
    const Value &rewards = common->get("rewardDefs"), &missions = battles->get("campaigns");
    if (!rewards.isObject() || !missions.isObject()) return;
    checkMissions(*missions.object(), *rewards.object(), data);
    checkTickets(*missions.object(), *rewards.object(), *store, data);
}

} // namespace datacheck
