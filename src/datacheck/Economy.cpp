// What things are worth, and whether prices and rewards go by it: the tables below say what. Coins are the measure.
#include "core/Convert.h"
#include "core/NumberText.h"
#include "datacheck/Areas.h"
#include "datacheck/Tests.h"
#include "defs/CommonDefs.h"
#include "defs/ConditionScopes.h"
#include "defs/InventoryDefs.h"
#include "defs/LeaderboardDefs.h"
#include "defs/StoreDefs.h"
#include "rules/RewardDraws.h"
#include "rules/StoreStock.h"

#include <algorithm>
#include <set>

namespace datacheck {

namespace {

using ZOL::CurrencySet;

constexpr double kGem = 20, kXP = 3, kPart = 60;

// By currency, and by what an item's name begins with or is.
constexpr std::pair<std::string_view, double> kMoney[] = {
    {"hardC", kGem},  {"softC", 1},      {"caSoftC", 1},   {"sSoftC", 1},      {"cSoftC", 1},    {"caEEnergy", 20},
    {"sEEnergy", 20}, {"caPEnergy", 40}, {"sPEnergy", 40}, {"caETicket", 700}, {"sETicket", 240}};
constexpr std::pair<std::string_view, double> kItems[] = {
    {"tagroamer", 55},     {"tagguard", 55},     {"taghounds", 55},      {"tagscout", 70},      {"tagarcher", 70},
    {"tagfirebomb", 70},   {"tagnest", 150},     {"tagmedic", 150},      {"tagbulwark", 150},   {"tagwarrig", 150},
    {"tagwarden", 250},    {"tag", 100},         {"wpartrifle", 60},     {"wpartpistol", 60},   {"wparthunter", 60},
    {"wpartsmg", 95},      {"wpartcarbine", 95}, {"wpartrevolver", 137}, {"wpartshotgun", 200}, {"wpartmarksman", 300},
    {"apartcap", 30},      {"apartjacket", 30},  {"apartboots", 47},     {"aparthelmet", 69},   {"apartvest", 100},
    {"apartgreaves", 150}, {"unit", kPart},      {"part", kPart}};

class Worth {
public:
    explicit Worth(DataCheck& data) {
        common.setFromJSONObject(*data.file("common.jsn"));
        items.setFromJSONObject(*data.file("inventory.jsn"));
    }

    static double of(const CurrencySet& money) {
        const ObjectRef purse = money.toASObject();
        double sum = 0;
        for (const auto& [currency, value] : kMoney) sum += value * double(purse->getLong(currency, 0));
        return sum;
    }
    double of(std::string_view item) const {
        for (const auto& [name, value] : kItems)
            if (item.starts_with(name)) return value;
        const auto found = items.findItem(item);
        if (!found) return 0;
        const double use = of(found->reward);
        return use > 0 || !found->cost ? use : of(found->cost->cur);
    }
    // Tables as they fall in the long run.
    double of(const ZOL::RewardSet& reward) const {
        double sum = of(reward.cur) + kXP * double(reward.cardXP + reward.weaponXP + reward.armorXP);
        for (const auto& [item, count] : *reward.items) sum += of(item) * Convert::toDouble(count);
        // A card costs about as much as five of its tags, and brings five.
        for (const auto& [card, evolution] : *reward.cards) sum += 10 * of("tag" + std::string(card));
        if (reward.tables->size() == 0) return sum;
        constexpr int kDraws = 2000;
        Chance chance(1);
        ZOL::RewardSet tables;
        tables.tables = reward.tables;
        double drawn = 0;
        for (int i = 0; i < kDraws; i++)
            drawn += of(ZOL::drawTables(tables, common.rewardTables, chance, [](const auto&) { return false; }));
        return sum + drawn / kDraws;
    }
    const ZOL::RewardSet* reward(std::string_view id) const {
        const auto found = common.rewardDefs[id];
        return found.get();
    }

    ZOL::CommonDefs common;
    ZOL::InventoryDefs items;
};

std::string said(double number) { return NumberText::format(number, "0.##"); }

// `value` is what the player gets for `price`.
void expectWithin(DataCheck& data, const std::string& file, const std::string& path, double value, double price,
                  double least, double most) {
    if (price <= 0 || (value >= least * price && value <= most * price)) return;
    data.fault(file, path,
               "is worth " + said(value) + " coins and costs " + said(price) + ": " + said(value / price) +
                   " times as much, not " + said(least) + " to " + said(most));
}

// ---- the store

// What a ticket alone wins. Raids that take energy too go no faster than that comes back.
double bestRaid(DataCheck& data, const Worth& worth, const char* file, const char* campaigns) {
    double best = 0;
    DataCheck::each(data.file(file), campaigns, [&](const Place& place) {
        const ASObject& mission = *place.value->object();
        const ZOL::RewardSet* reward = worth.reward(mission.get("raidRewardID").ToString());
        const Value cost = mission.get("raidCost").isObject() ? mission.get("raidCost").object()->get("cur") : Value();
        if (!reward || !cost.isObject() || cost.object()->size() > 1) return;
        best = std::max(best, double(reward->cur.caSoftC().val + reward->cur.sSoftC().val));
    });
    return best;
}

void checkTickets(DataCheck& data, const Worth& worth, const ZOL::StoreDefs& store) {
    const std::pair<CurrencySet::CurrencyType, double> kinds[] = {
        {CurrencySet::CurrencyType::caETicket, bestRaid(data, worth, "zo_battle.jsn", "campaigns.*")},
        {CurrencySet::CurrencyType::sETicket, bestRaid(data, worth, "shooter.jsn", "campaignstory.*")}};
    for (const auto& [id, item] : store.items) {
        const auto content = store.content[item->content.view()];
        const auto group = store.groups[item->group.view()];
        if (!content || !group || ZOL::isSpecialOffer(*group)) continue;
        for (const auto& [kind, raid] : kinds) {
            const auto tickets = double(content->reward.cur.getCurrency(kind).val);
            if (tickets <= 0) continue;
            const std::string path = "items." + std::string(id);
            if (group->isFixed) data.fault("store.jsn", path, "sells tickets without end");
            if (const double price = Worth::of(item->cost.cur) / tickets; price < 1.1 * raid + 10)
                data.fault("store.jsn", path,
                           "a ticket for " + said(price) + " coins wins " + said(raid) + ": coins from coins");
        }
    }
}

void checkPrices(DataCheck& data, const Worth& worth, const ZOL::StoreDefs& store) {
    double coinsForAGem = 0, cheapestGem = 1e9;
    std::string cheapest;
    for (const auto& [id, item] : store.items) {
        const auto content = store.content[item->content.view()];
        const auto group = store.groups[item->group.view()];
        if (!content || !group) continue;
        const std::string path = "items." + std::string(id);
        const double value = worth.of(content->reward);
        if (value <= 0) data.fault("store.jsn", path, "has nothing in it");
        if (value <= 0 || item->iap) continue;
        const auto gems = double(content->reward.cur.hardC().val), price = Worth::of(item->cost.cur);
        if (gems > 0 && price / gems < cheapestGem) {
            cheapestGem = price / gems;
            cheapest = id;
        }
        if (gems > 0) continue;
        const double offer = std::max(1.0, double(item->specialMult));
        expectWithin(data, "store.jsn", path, value, price, 0.8 * offer, 1.3 * offer);
        const auto coins = double(content->reward.cur.getMainCost(false).val);
        if (const auto paid = double(item->cost.cur.hardC().val); paid > 0 && offer == 1)
            coinsForAGem = std::max(coinsForAGem, coins / paid);
    }
    if (!cheapest.empty() && cheapestGem < 10 * coinsForAGem)
        data.fault("store.jsn", "items." + cheapest,
                   "a gem costs " + said(cheapestGem) + " coins and buys " + said(coinsForAGem));
}

// ---- rewards

// A step gives back about half of what it takes to come there from the one before.
void checkSpending(DataCheck& data, const Worth& worth) {
    ZOL::LeaderboardDefs boards;
    boards.setFromJSONObject(*data.file("leaderboards.jsn"));
    for (const auto& [id, board] : boards.leaderboards) {
        if (board->group != ZOL::LeaderboardDefs::kGroup_TieredSpender) continue;
        std::int64_t before = 0;
        for (const auto& step : board->milestone) {
            if (const auto* reward = worth.reward(step.id.view()))
                expectWithin(data, "common.jsn", "rewardDefs." + step.id.str(), worth.of(*reward),
                             kGem * double(step.req - before), 0.3, 0.7);
            before = step.req;
        }
    }
}

// A mission can be played again as it is, by a changed game at least: its rewards go round.
void checkMissionsThatArePlayedAgain(DataCheck& data, const Worth& worth) {
    const ObjectRef file = data.file("zo_battle.jsn");
    DataCheck::each(file, "campaigns.*", [&](const Place& place) {
        const ASObject& mission = *place.value->object();
        const Value& rewards = mission.get("arrayRewardID");
        if (!rewards.isArray() || mission.hasOwnProperty("cityEvent")) return;
        const int wins = rewards.array()->length();
        int cards = 0;
        double gems = 0, energy = 0;
        for (const Value& id : *rewards.array())
            if (const auto* reward = worth.reward(id.ToString())) {
                gems += double(reward->cur.hardC().val);
                cards += reward->cards->size() > 0;
            }
        if (const Value& cost = mission.get("cost"); cost.isObject() && cost.object()->get("cur").isObject())
            energy = cost.object()->get("cur").object()->getDouble("caEEnergy", 0) * wins;
        const std::string path = place.path + ".arrayRewardID";
        if (2 * gems > energy) data.fault("zo_battle.jsn", path, "its gems pay for its energy");
        if (cards * 10 > wins) data.fault("zo_battle.jsn", path, "gives a card more than every tenth time");
    });
}

// Whoever raids a mission gets at least the items that it shows for being won again.
void checkRaids(DataCheck& data, const Worth& worth) {
    constexpr std::int32_t kShown = 4; // kinds of things, in a raid's results
    const ObjectRef file = data.file("zo_battle.jsn");
    const ASObject& missions = *file->get("campaigns").object();
    DataCheck::each(file, "campaigns.*", [&](const Place& place) {
        const Value& again = missions.get(std::string(place.key) + "_again");
        const Value& wins = (again.isObject() ? again : *place.value).object()->get("arrayRewardID");
        const auto* raid = worth.reward(place.value->object()->get("raidRewardID").ToString());
        const auto* win =
            wins.isArray() ? worth.reward(wins.array()->get(wins.array()->length() - 1).ToString()) : nullptr;
        if (!raid || !win) return;
        if (raid->items->size() > kShown)
            data.fault("zo_battle.jsn", place.path + ".raidRewardID", "brings more kinds of things than can be shown");
        for (const auto& [item, count] : *win->items)
            if (raid->items->getLong(item, 0) < Convert::toInt32(count))
                data.fault("zo_battle.jsn", place.path + ".raidRewardID",
                           "brings less of " + std::string(item) + " than the mission shows for being won again");
    });
}

void checkSales(DataCheck& data, const Worth& worth) {
    for (const auto& [id, levels] : worth.items.itemDefs) {
        const auto item = worth.items.findItem(id);
        if (!item || !item->sellable || !item->cost) continue;
        double made = Worth::of(item->cost->cur); // by buying or selling what it is made of
        for (const auto& [part, count] : *item->cost->items)
            if (const auto material = worth.items.findItem(part))
                made += Worth::of(material->sellValue) * Convert::toDouble(count);
        if (Worth::of(item->sellValue) >= made)
            data.fault("inventory.jsn", "items." + std::string(id), "is sold for what it costs, or more");
    }
}

// The pages of gear send whoever lacks a part, or what it is made of, to missions of their mode that can be played
// again.
void checkParts(DataCheck& data, const Worth& worth) {
    const auto paidBy = [&](const char* file, const char* missions, const char* key, const char* repetition) {
        std::set<std::string, std::less<>> paid;
        DataCheck::each(data.file(file), missions, [&](const Place& place) {
            const ASObject& mission = *place.value->object();
            const Value& rewards = mission.get("arrayRewardID");
            if (mission.get(key) != Value(repetition) || !rewards.isArray()) return;
            for (const Value& id : *rewards.array())
                if (const auto* reward = worth.reward(id.ToString()))
                    for (const std::string_view item : reward->items->keys()) paid.emplace(item);
        });
        return paid;
    };
    const auto battles = paidBy("zo_battle.jsn", "campaigns.*", "campaignType", "COMBAT_GRIND"),
               hunts = paidBy("shooter.jsn", "campaignstory.*", "type", "grind");
    for (const auto& [id, levels] : worth.items.itemDefs) {
        const auto part = worth.items.findItem(id);
        if (!part || !part->cost || part->cost->items->size() == 0) continue;
        const bool isForGuns = part->cost->cur.sSoftC().val > 0;
        std::vector<std::string_view> needed = part->cost->items->keys();
        needed.push_back(id);
        for (const std::string_view item : needed)
            if (!(isForGuns ? hunts : battles).contains(item))
                data.fault("inventory.jsn", "items." + std::string(id),
                           "no " + std::string(isForGuns ? "hunt" : "battle") + " that can be repeated pays " +
                               std::string(item));
    }
}

// Whoever needs a weapon's parts finds them in a hunt with such weapons.
void checkSearches(DataCheck& data) {
    std::map<std::string, std::string> searches;
    const Value root = data.file("shooter.jsn");
    const auto eachOf = [&root](std::string_view type, const auto& use) {
        DataCheck::each(root, "campaignstory.*", [&](const Place& place) {
            const ASObject& mission = *place.value->object();
            if (mission.get("type") == Value(type))
                use(place.path, mission.get("missionID").ToString(), mission.get("rangeType").ToString());
        });
    };
    eachOf("grind",
           [&](const auto&, const std::string& mission, const std::string& range) { searches[mission] = range; });
    eachOf("story", [&](const std::string& path, const std::string& mission, const std::string& range) {
        if (!searches.contains(mission))
            data.fault("shooter.jsn", path, "can't be searched once it is won");
        else if (searches[mission] != range)
            data.fault("shooter.jsn", path, "is searched with other weapons");
    });
}

// {"m19.wins": 1}: nobody has what isn't there, so the test would fail for everybody.
std::string namesWhatIsThere(const Place& place, DataCheck& data) {
    using namespace ZOL::ConditionChecks;
    constexpr std::pair<std::string_view, const char*> kKinds[] = {{kScopeCombatMissions, "mission"},
                                                                   {kScopeShooterMissions, "shooter mission"},
                                                                   {kScopeCards, "unit"},
                                                                   {kScopeInventory, "item"},
                                                                   {kScopeQuests, "quest"}};
    const ASObject& test = *place.value->object();
    const Value& wanted = test.get("val");
    if (test.get("type") != Value(kDefaultTest) || !wanted.isObject()) return "";
    for (const auto& [scope, kind] : kKinds)
        for (const std::string_view path : wanted.object()->keys())
            if (const std::string_view id = path.substr(0, path.find('.'));
                test.get("scope") == Value(scope) && !data.has(kind, id))
                return std::string("there is no ") + kind + " \"" + std::string(id) + '"';
    return "";
}

// What clients can't credit, or the server doesn't know, stands in nothing that is bought.
void checkKinds(DataCheck& data) {
    const auto refuse = [&data](const char* file, const char* where, std::initializer_list<const char*> kinds) {
        DataCheck::each(data.file(file), where, [&](const Place& place) {
            if (!place.value || !place.value->isObject()) return;
            for (const char* kind : kinds)
                if (place.value->object()->hasOwnProperty(kind))
                    data.fault(file, place.path, std::string("nobody credits ") + kind + " here");
        });
    };
    refuse("store.jsn", "content.*.reward", {"resources", "rand", "villagers"});
    refuse("common.jsn", "rewards.*.content", {"resources", "rand", "villagers"});
    const auto known = [&data](const char* file, const char* where) {
        using ZOL::ConditionChecks::kScopesOfServer;
        data.check(
            file, {{where, {Test(namesWhatIsThere)}},
                   {std::string(where) + ".scope", {oneOf({std::begin(kScopesOfServer), std::end(kScopesOfServer)})}}});
    };
    known("store.jsn", "tests.*.tests[*]");
    known("common.jsn", "rewards.*.tests[*].tests[*]");
    known("quests.jsn", "quests.*.visreq.tests[*]");
}

} // namespace

void checkEconomy(DataCheck& data) {
    for (const char* file :
         {"common.jsn", "inventory.jsn", "store.jsn", "leaderboards.jsn", "zo_battle.jsn", "shooter.jsn"})
        if (!data.file(file)) return;
    const Worth worth(data);
    ZOL::StoreDefs store;
    store.setFromJSONObject(*data.file("store.jsn"));
    checkKinds(data);
    checkTickets(data, worth, store);
    checkPrices(data, worth, store);
    checkSpending(data, worth);
    checkMissionsThatArePlayedAgain(data, worth);
    checkRaids(data, worth);
    checkSales(data, worth);
    checkParts(data, worth);
    checkSearches(data);
}

} // namespace datacheck
