// Plays a month of the game as sensible players would, by the server's own records, prices and rules: the missions that
// they are strong enough for, then whatever makes them stronger. Fights aren't fought, and the city isn't there: it
// only takes its time.
//     progress CONTENT TABLE
#include "core/ASArray.h"
#include "core/ClockShift.h"
#include "core/Json.h"
#include "core/NumberText.h"
#include "defs/CardDef.h"
#include "localserver/Commands.h"
#include "localserver/Player.h"
#include "player/CardStatManager.h"
#include "shooter/defs/ShooterCampaigns.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iostream>
#include <map>

using namespace localserver;
using namespace QuenCore;
using ZOL::CardProgress;
using ZOL::CostSet;
using ZOL::GearProgress;

namespace {

constexpr double kHour = 60, kDay = 24 * kHour; // in minutes
// With the way there and back.
constexpr double kBattleTime = 3.5, kHuntTime = 2, kRaidTime = 0.5;
constexpr double kStepTime = 0.5; // to find it, look at it and take it
constexpr double kCity = 0.2;     // so much of each visit belongs to the city
constexpr int kLost = 4;          // of so many fights whose end is open, one
constexpr double kLongestStep = kHour;
constexpr double kMostIdle = 5; // days' income; fewer than kPile pieces don't matter
constexpr double kPile = 100;
constexpr double kNews = 7; // days: who plays a lot has something new for at least so long
constexpr double kPatience = 10; // days before the same mission
constexpr std::size_t kDeck = 8;

// When somebody plays.
struct Habit {
    std::string name;
    double first;               // from his first minute on
    std::vector<double> visits; // begin at these times of each day
    double visit;
    int battles, hunts, elites; // to be won within the month
    bool isThrifty;             // spends on cards only for his deck
};
const Habit kSteady{"steady", kHour, {8 * kHour, 13 * kHour, 20 * kHour}, 30, 18, 10, 4, false};
const Habit kShort{"ten minutes a day", 10, {0}, 10, 18, 10, 1, true};

// Something that makes the player stronger.
struct Step {
    std::string what;
    CostSet cost;
    std::function<void(Player&)> take;
    double strength = 0; // that the best deck gains
};

// A row of fights, each of which opens the next.
struct Way {
    std::string name, prefix; // the latter of their ids
    int goal, won = 0;
    double since = 0, longest = 0; // before the same one
    std::string hardest = {};      // that one

    std::string idOf(int place) const { return prefix + std::to_string(place + 1); }
    std::string next() const { return idOf(won); }
    void look(double now) {
        if (won >= goal || now - since <= longest) return;
        longest = now - since;
        hardest = next();
    }
    void win(double now) {
        look(now);
        since = now;
        won++;
    }
};

class Life {
public:
    Life(ContentStore& content, const Habit& habit)
        : habit_(habit), server_{
                             accounts_, content, Leaderboards(accounts_.database()), {accounts_.database(), content},
                             {},        {}} {
        setTime();
        account_ = accounts_.create(*Json::decode(*content.read("resets/default.jsn")).as<ObjectRef>());
        for (const auto& [id, levels] : definitions_.inventory.itemDefs)
            if (const auto item = definitions_.inventory.findItem(id); item && item->type == "part")
                shared_.emplace_back(id);
    }

    // Until the given minute of his life.
    void play(double until) {
        for (; clock_ < until; clock_ += 1) {
            if (std::fmod(clock_, kDay) == 0) earnedBefore_.push_back(earned());
            const bool hasPlayed = std::exchange(isPlaying_, isTimeToPlay());
            if (!isPlaying_) continue;
            setTime();
            played_ += 1;
            if (!hasPlayed) busy_ = kCity * (clock_ < habit_.first ? habit_.first : habit_.visit);
            for (busy_ -= 1; busy_ <= 0;) busy_ += improve() ? kStepTime : act();
        }
        for (Way* way : {&battles_, &hunts_, &elites_}) way->look(clock_);
    }

    struct Row {
        std::string title, cell;
    };
    std::vector<Row> state() {
        takeWeapons();
        takeWeapons();
        const std::vector<Step> open = steps();
        const auto affordable = std::ranges::count_if(open, [&](const Step& step) { return canPay(step.cost); });
        std::map<std::string, int> lacking;
        for (const Step& step : open)
            if (!canPay(step.cost)) lacking[scarcest(step.cost).what]++;
        const auto most = std::ranges::max_element(lacking, {}, &std::pair<const std::string, int>::second);
        int rarities = 0, evolutions = 0;
        for (const std::string& type : definitions_.units.getCardTypes())
            if (const auto card = player().card(type)) {
                rarities += card->rarity;
                evolutions += card->evo;
            }
        const auto wonOf = [](const Way& way) {
            return way.won ? std::to_string(way.won) + ", the last on day " + dayOf(way.since) : "none";
        };
        const auto longestOf = [](const Way& way) { return text(way.longest / kDay, 1) + " days, " + way.hardest; };
        const std::vector<Idle> idle = this->idle();
        return {
            {"hours played", text(played_ / kHour, 1)},
            {"team level", std::to_string(player().teamLevel())},
            {"cards", std::to_string(section("battleCards")->size()) + " of " +
                          std::to_string(definitions_.units.getCardTypes().size())},
            {"their evolutions, promotions", std::to_string(evolutions) + ", " + std::to_string(rarities)},
            {"power of the best deck", text(deckPower(), 0)},
            {"card missions won", wonOf(battles_)},
            {"longest before the same mission", longestOf(battles_)},
            {"weapons and armor", std::to_string(section("shooter")->size()) + " of 14"},
            {"power of weapons, long range", text(power("assault"), 0) + ", " + text(power("sniper"), 0)},
            {"hunts won", wonOf(hunts_)},
            {"longest before the same hunt", longestOf(hunts_)},
            {"elite hunts won", wonOf(elites_)},
            {"war coins: earned, left", std::to_string(earned_["caSoftC"]) + ", " + std::to_string(owned("caSoftC"))},
            {"hunter's coins: earned, left",
             std::to_string(earned_["sSoftC"]) + ", " + std::to_string(owned("sSoftC"))},
            {"gems earned", std::to_string(earned_["hardC"])},
            {"raid tickets earned, hunt tickets",
             std::to_string(earned_["caETicket"]) + ", " + std::to_string(earned_["sETicket"])},
            {"improvements so far", std::to_string(taken_)},
            {"can afford now", std::to_string(affordable) + " of " + std::to_string(open.size()) + " steps"},
            {"most steps wait for",
             most == lacking.end() ? "nothing" : nameOf(most->first) + " (" + std::to_string(most->second) + ")"},
            {"lies idle", idle.empty() ? "nothing" : idle.front().text()},
            {"longest wait for a step", text(longest_, 0) + " min of play"}};
    }

    // What is wrong with the days since the last call.
    void check() {
        const double aDay = double(earned_["hardC"] - gemsBefore_) / std::max(1.0, (clock_ - checked_) / kDay);
        // Fewer, and the store is of no use; more, and nothing there has a price.
        if (&habit_ == &kSteady && (aDay < 5 || aDay > 30)) complain(text(aDay, 0) + " gems a day");
        gemsBefore_ = earned_["hardC"];
        checked_ = clock_;
        for (const Idle& pile : idle()) complain("idle on day " + dayOf(clock_ - 1) + ": " + pile.text());
    }
    // What is wrong with the whole month.
    void checkMonth() {
        for (const Way& way : {battles_, hunts_, elites_}) {
            if (way.won < way.goal) complain("never comes to win " + way.next());
            if (way.longest > kPatience * kDay)
                complain(text(way.longest / kDay, 0) + " days before " + way.hardest);
            if (&habit_ == &kSteady && way.since < kNews * kDay)
                complain("has won all " + way.name + " on day " + dayOf(way.since));
        }
    }

    std::vector<std::string> complaints;

private:
    static std::string text(double number, int decimals) { return NumberText::format(number, decimals ? "0.0" : "0"); }
    static std::string dayOf(double time) { return text(std::floor(time / kDay) + 1, 0); }
    void complain(const std::string& what) { complaints.push_back(habit_.name + ": " + what); }

    void setTime() const {
        const std::int64_t birth = Date::UTC(2025, 0, 1);
        setClockShift(0);
        setClockShift(birth + std::int64_t(clock_ * 60'000) - Date::currentTimeMillis());
    }
    bool isTimeToPlay() const {
        if (clock_ < habit_.first) return true; // he has just found the game
        const double time = std::fmod(clock_, kDay);
        return std::ranges::any_of(habit_.visits,
                                   [&](double begin) { return time >= begin && time < begin + habit_.visit; });
    }

    Player player() { return {server_, account_}; }
    ObjectRef section(const char* name) { return accounts_.section(account_, name); }
    std::int64_t owned(std::string_view currency) {
        return ZOLCore::CurrencyData::createFromObject(section("userDetails").get())
            .getCurrencySet(definitions_.common.currencyDef, Date::currentTimeSecs())
            .toASObject()
            ->getLong(currency, 0);
    }
    std::int64_t held(std::string_view item) {
        const Value items = section("inventory")->get("items");
        const Value stack = items.isObject() ? items.object()->get(item) : Value();
        return stack.isObject() ? stack.object()->getLong("c", 0) : 0;
    }

    // As people call it.
    static std::string nameOf(const std::string& what) {
        return what == "caSoftC" ? "war coins" : what == "sSoftC" ? "hunter's coins" : what;
    }

    // ---- prices
    struct Lack {
        double share = 1; // of what is needed
        std::string what = {};
    };
    Lack scarcest(const CostSet& cost) {
        Lack least;
        const auto look = [&](const std::string& what, std::int64_t has, std::int64_t needed) {
            if (needed > 0 && double(has) / double(needed) < least.share) least = {double(has) / double(needed), what};
        };
        for (const auto& currency : cost.cur.curs) {
            const std::string name(ZOLCore::CurrencySet::getCurrencyTypeName(currency.type));
            look(name, owned(name), currency.val);
        }
        for (const std::string_view item : cost.items->keys())
            look(std::string(item), held(item), cost.items->getLong(item, 0));
        return least;
    }
    // Parts that he lacks he makes, when he has what they are made of.
    CostSet withPartsMade(const CostSet& cost) {
        CostSet price(cost);
        for (const std::string_view id : cost.items->keys()) {
            const std::int64_t lacking = cost.items->getLong(id, 0) - held(id);
            const auto part = definitions_.inventory.findItem(id);
            if (lacking <= 0 || !part || !part->cost || part->cost->items->size() == 0) continue;
            price.items->put(id, held(id));
            price.appendCostSet(CostSet::multiply(*part->cost, lacking));
        }
        return price;
    }
    bool canPay(const CostSet& cost) { return scarcest(withPartsMade(cost)).share >= 1; }

    // ---- what comes in
    std::map<std::string, std::int64_t> earned() {
        std::map<std::string, std::int64_t> all = earned_;
        const Player player = this->player();
        for (const std::string& item : shared_) all[item] = player.itemsEver(item);
        return all;
    }
    struct Idle {
        double days; // that it took to earn it
        std::string what;

        std::string text() const { return what + ", " + Life::text(days, 0) + " days' income"; }
    };
    // Of coins, and of what different cards or weapons take, all that is too much; the worst first.
    std::vector<Idle> idle() {
        constexpr std::size_t kWeek = 7;
        const std::size_t days = std::min(earnedBefore_.size(), kWeek);
        auto before = earnedBefore_[earnedBefore_.size() - days];
        auto now = earned();
        std::vector<Idle> all;
        const auto look = [&](const std::string& what, std::int64_t count) {
            const double aDay = std::max(1.0, double(now[what] - before[what]) / double(days));
            if (double(count) >= kPile && double(count) / aDay > kMostIdle)
                all.push_back({double(count) / aDay, text(count, 0) + ' ' + nameOf(what)});
        };
        for (const char* coins : {"caSoftC", "sSoftC"}) look(coins, owned(coins));
        for (const std::string& item : shared_) look(item, held(item));
        std::ranges::sort(all, std::greater(), &Idle::days);
        return all;
    }

    // What a fight pays, and what is read of it at once.
    void receive(Player& player, const std::string& rewardID, const std::vector<std::string>& cards,
                 const std::vector<std::string>& gear) {
        constexpr const char* kCounted[] = {"caSoftC", "sSoftC", "hardC", "caETicket", "sETicket"};
        player.save();
        std::map<std::string, std::int64_t> before;
        for (const char* currency : kCounted) before[currency] = owned(currency);
        if (const auto reward = player.expandReward(rewardID)) player.receive(reward->allRewards(), cards, gear);
        player.save();
        for (const char* currency : kCounted) earned_[currency] += owned(currency) - before[currency];
        for (const auto& [id, levels] : definitions_.inventory.itemDefs) {
            const auto item = definitions_.inventory.findItem(id);
            const bool isForCards = item && item->type == "card_module";
            if (!item || !(isForCards ? !cards.empty() : item->type == "gear_module" && !gear.empty())) continue;
            if (const std::int64_t count = held(id))
                player.useItems(*ASObject::make({{id, count}}), {cards.begin(), cards.begin() + isForCards},
                                {gear.begin(), gear.begin() + !isForCards});
        }
        player.save();
    }

    // ---- strength
    std::vector<std::string> cardsBy(const std::function<double(const ZOL::CardDef&, const CardProgress&)>& order) {
        std::vector<std::pair<double, std::string>> cards;
        const Player player = this->player();
        for (const std::string& type : definitions_.units.getCardTypes())
            if (const auto card = player.card(type))
                cards.emplace_back(order(*definitions_.units.getCardDef(ZOL::variantOf(definitions_.units, type, *card),
                                                                        *definitions_.data),
                                         *card),
                                   type);
        std::ranges::sort(cards);
        cards.resize(std::min(cards.size(), kDeck));
        std::vector<std::string> deck;
        for (const auto& [value, type] : cards) deck.push_back(type);
        return deck;
    }
    static double powerOf(const ZOL::CardDef& card) { return double(ZOL::CardStatManager::getCardRating(card, false)); }
    double powerOf(const std::string& type, const CardProgress& card) const {
        const ZOLCore::UnitDefs& units = definitions_.units;
        return powerOf(*units.getCardDef(ZOL::variantOf(units, type, card), *definitions_.data));
    }
    double powerOf(const std::string& type) {
        const auto card = player().card(type);
        return card ? powerOf(type, *card) : 0;
    }
    std::vector<std::string> bestDeck() {
        return cardsBy([](const ZOL::CardDef& card, const CardProgress&) { return -powerOf(card); });
    }
    // Old missions are won with any cards.
    std::vector<std::string> leastTrainedDeck() {
        return cardsBy([](const ZOL::CardDef&, const CardProgress& card) { return double(card.xp); });
    }
    double deckPower() {
        double sum = 0;
        for (const std::string& type : bestDeck()) sum += powerOf(type);
        return sum;
    }
    // Of the weapon in hand, as the missions' gates look at it.
    double power(const std::string& range) {
        const Player player = this->player();
        return double(player.weaponPower(player.wornWeapons(range).front()));
    }
    // The strongest, or to bring others on, the weakest of those that have such a power.
    void takeWeapons(std::optional<double> enough = {}) {
        Player player = this->player();
        std::map<std::string, std::pair<double, std::string>> chosen; // by slot
        const ObjectRef gear = section("shooter");
        for (const auto& [id, record] : *gear)
            if (const auto weapon = player.piece("weapon", std::string(id))) {
                const double power(player.weaponPower(weapon->id));
                const auto worth = std::pair(enough && power >= *enough ? 1e6 - power : power, weapon->id);
                auto& best = chosen[definitions_.gear("weapon", weapon->definition).slot];
                best = std::max(best, worth);
            }
        for (const auto& [slot, weapon] : chosen) player.equip(slot, weapon.second);
        player.save();
    }

    // ---- fights: each gives the minutes that it takes, 0 when he can't
    double act() {
        isHuntersTurn_ = !isHuntersTurn_;
        for (const bool hunts : {isHuntersTurn_, !isHuntersTurn_})
            if (const double time = hunts ? hunt() : fight(); time > 0) return time;
        if (const double time = duel(); time > 0) return time;
        return 1; // waits for energy
    }
    bool wins(bool isOpen) { return !isOpen || ++openFights_ % kLost != 0; }

    double fight() {
        const auto* next = definitions_.battle.battleCampaignsMap.find(battles_.next());
        if (next && (battles_.won == 0 || deckPower() >= double((*next)->powerCost)))
            return battle(**next, bestDeck(), true);
        const auto missionAt = [&](int number) -> const ZOLCore::BattleCampaignDef& { // as the map plays it again
            const std::string id = battles_.prefix + std::to_string(number);
            const auto* again = definitions_.battle.battleCampaignsMap.find(id + "_again");
            return again ? **again : definitions_.mission(id);
        };
        // Tickets are for those that he knows: where the tags are that he wants, or in turn. Else he fights in the
        // newest.
        for (const bool isWanted : {true, false})
            for (int i = 0; i < battles_.won; i++) {
                const ZOLCore::BattleCampaignDef& mission = missionAt(1 + raids_++ % battles_.won);
                const auto pays = definitions_.common.rewardDefs[mission.raidRewardID.view()];
                if (isWanted && (!pays || !pays->items->hasOwnProperty(wanted_))) continue;
                if (const double time = raid(mission); time > 0) return time;
            }
        for (int i = battles_.won; i > 0; i--)
            if (const double time = battle(missionAt(i), leastTrainedDeck(), false); time > 0) return time;
        return 0;
    }
    bool hasAttempts(const ZOL::DailyAttempts& attempts) const {
        return !attempts.record ||
               attempts.record->getDailyAttemptAvailiable(Date::currentTimeSecs(), attempts.def->dailyMaxAttempts,
                                                          definitions_.battle) > 0;
    }
    double battle(const ZOLCore::BattleCampaignDef& mission, const std::vector<std::string>& deck, bool isNew) {
        Player player = this->player();
        if (!canPay(mission.cost) || !hasAttempts(dailyAttemptsOf(mission, player.missions, definitions_.battle)))
            return 0;
        player.pay(mission.cost);
        const bool won = wins(isNew);
        const std::string reward = campaignRewardID(mission, player.missions, won);
        countBattle(mission.id, won, won ? ZOL::BattleMissionData::kStarsRequiredForRaid : 0, Date::currentTimeSecs(),
                    player.missions, definitions_.battle);
        receive(player, reward, deck, {});
        if (isNew && won) battles_.win(clock_);
        return kBattleTime;
    }
    double raid(const ZOLCore::BattleCampaignDef& mission) {
        Player player = this->player();
        const ZOL::DailyAttempts attempts = dailyAttemptsOf(mission, player.missions, definitions_.battle);
        if (!canPay(mission.raidCost) || !hasAttempts(attempts) ||
            !canRaid(mission, player.missions, definitions_.battle) ||
            attempts.def->mapMissionType != ZOLCore::BattleCampaignDef::MissionType::STORY)
            return 0;
        player.pay(mission.raidCost);
        attempts.record->incrementDailyAttemptCountBy(Date::currentTimeSecs(), 1, definitions_.battle);
        receive(player, mission.raidRewardID.str(), leastTrainedDeck(), {});
        return kRaidTime;
    }
    // Against somebody as strong as he.
    double duel() {
        constexpr std::size_t kSlot = 1;
        CostSet cost;
        cost.cur.setCurrency(ZOLCore::CurrencySet::CurrencyType::caPEnergy,
                             definitions_.battle.pvpSlotCostCaPEnergy[kSlot]);
        if (!canPay(cost)) return 0;
        Player player = this->player();
        player.pay(cost);
        receive(player, wins(true) ? definitions_.battle.pvpSlotMatchRewardBase.str() + std::to_string(kSlot + 1) : "",
                bestDeck(), {});
        return kBattleTime;
    }

    double hunt() {
        if (!player().meetsRequirements(definitions_.common.hubUnlocks["sh"].tests)) return 0;
        takeWeapons();
        const auto& campaign = definitions_.shooter.campaignMissions;
        const auto next = campaign[hunts_.next()], elite = campaign[elites_.next()];
        if (elite && !elite->isUnlocked(player().shooterMissions)) elites_.since = clock_; // nobody waits for it yet
        for (Way* way : {&hunts_, &elites_})
            if (const auto open = campaign[way->next()]; open && open->isUnlocked(player().shooterMissions) &&
                                                         power(open->rangeType.str()) >= double(open->powergateSoft))
                return hunt(*open, way);
        // Else he searches where his weapon's parts are, or in all places in turn.
        const auto& aim = next ? next : elite;
        const std::string part = partOf(aim ? aim->rangeType.str() : "assault");
        for (const bool hasPart : {true, false})
            for (int i = 0; i < hunts_.won; i++) {
                const std::string id = hunts_.idOf(searches_++ % hunts_.won);
                const auto& search = ZOL::ShooterCampaigns::dealGrindMissionFor3StarStory(
                    *campaign[id], definitions_.shooter, player().shooterMissions);
                const auto pays = definitions_.common.rewardDefs[search.raidRewardID.view()];
                if (hasPart && (!pays || !pays->items->hasOwnProperty(part))) continue;
                if (!hasPart) takeWeapons(search.powergateSoft);
                if (const double time = hunt(search, nullptr); time > 0) return time;
            }
        for (int i = elites_.won; i > 0; i--) // they bring books, no parts
            if (const double time = hunt(*campaign[elites_.idOf(i - 1)], nullptr); time > 0) return time;
        return 0;
    }
    // That the weapon in hand lacks to evolve, or will next time.
    std::string partOf(const std::string& range) {
        const Player player = this->player();
        const auto weapon = player.piece("weapon", player.wornWeapons(range).front());
        const Definitions::Gear gear = definitions_.gear("weapon", weapon->definition);
        const auto* next =
            gear.rules.getBaseStatsDef(gear.rows.baseStatsID, Player::progressOf(*weapon, gear).evoLvl + 1);
        return next && next->cost ? std::string(next->cost->items->keys().front()) : "";
    }
    // `way`: on which it's the next one.
    double hunt(const ZOL::ShooterCampaignDef& mission, Way* way) {
        Player player = this->player();
        if (!player.shooterMissions[mission.id])
            player.shooterMissions.put(mission.id, std::make_shared<ZOL::UserMissionData>(mission.id));
        ZOL::UserMissionData& record = *player.shooterMissions[mission.id];
        const std::int64_t now = Date::currentTimeSecs(), dayStart = definitions_.shooter.dailyMissionUTCOffsetSeconds;
        record.startDay(now, dayStart);
        const bool isDaily = mission.dailyMaxAttemps > 0;
        if (isDaily && record.left(mission.dailyMaxAttemps) < 1) return 0;
        if (!way && canPay(mission.raidCost) &&
            ZOL::ShooterCampaigns::canRaid(mission, definitions_.shooter, player.shooterMissions)) {
            record.dailyCount++;
            player.pay(mission.raidCost);
            receive(player, mission.raidRewardID.str(), {}, {});
            return kRaidTime;
        }
        if (!canPay(mission.cost)) return 0;
        player.pay(mission.cost);
        const bool won = wins(way);
        const std::string reward = mission.rewardID(&record, won);
        record.countMission(won, won ? ZOL::UserMissionData::kStarsRequiredForRaid : 0, isDaily, now, dayStart);
        std::vector<std::string> gear = player.wornWeapons(mission.rangeType.str());
        std::ranges::copy(player.wornArmor(), std::back_inserter(gear));
        receive(player, reward, {}, gear);
        if (way && won) way->win(clock_);
        return kHuntTime;
    }

    // ---- steps
    std::vector<Step> steps() {
        std::vector<Step> steps;
        const ZOLCore::UnitDefs& units = definitions_.units;
        const double weakest = powerOf(bestDeck().back());
        const auto add = [&](const std::string& type, const std::string& what, const ZOL::CardStep& step) {
            if (!step.isAllowed) return;
            steps.push_back({what + ' ' + type, step.cost,
                             [=](Player& player) { player.changeCard(type, step.after, step.vehicleXP); },
                             std::max(powerOf(type, step.after), weakest) - std::max(powerOf(type), weakest)});
        };
        for (const std::string& type : units.getCardTypes()) {
            const auto card = player().card(type);
            const CardProgress* own = card ? &*card : nullptr;
            add(type, "buy", ZOL::CardRules::purchase(units, type, own));
            if (!own) continue;
            add(type, "evolve", ZOL::CardRules::rankUp(units, type, own));
            add(type, "promote", ZOL::CardRules::promote(units, type, own));
            for (const Value& component : *units.getUnitControlDef(type)->components)
                add(type, "gear for", ZOL::CardRules::levelUpComponent(units, type, own, component.ToString()));
        }
        for (const auto& [id, weapon] : definitions_.shooter.weaponDefs)
            addGear(steps, "weapon", id, weapon->type.str());
        for (const auto& [id, armor] : definitions_.armor.armorDefs) addGear(steps, "armor", id, armor->slot.str());
        return steps;
    }

    void addGear(std::vector<Step>& steps, const char* kind, const std::string& id, const std::string& slot) {
        const Definitions::Gear gear = definitions_.gear(kind, id);
        const auto piece = player().piece(kind, id);
        const auto costOf = [](const ZOL::GearPrice& price) { return price.cost ? *price.cost : CostSet(); };
        if (!piece) {
            steps.push_back(
                {"buy " + id, costOf(*gear.rules.getBaseStatsDef(gear.rows.baseStatsID, 0)), [=](Player& player) {
                     player.addPiece(kind, {id});
                     player.equip(slot, id);
                 }});
            return;
        }
        const GearProgress progress = Player::progressOf(*piece, gear);
        const auto change = [&](const std::string& what, const CostSet& cost, const auto& change) {
            GearProgress after = progress;
            change(after);
            steps.push_back({what + ' ' + id, cost,
                             [=, this](Player& player) { player.changePiece(*player.piece(kind, id), after); }});
        };
        if (const auto* next = gear.rules.getBaseStatsDef(gear.rows.baseStatsID, progress.evoLvl + 1))
            change("evolve", costOf(*next), [&](GearProgress& after) { gear.rules.evolve(gear.rows, after); });
        if (gear.rules.canPromote(gear.rows, progress))
            change("promote", {}, [](GearProgress& after) { after.rarity++; });
        for (const auto& [component, owned] : progress.comp)
            if (const auto* next = gear.rules.nextComponent(gear.rows, progress, component))
                change(component + " for", costOf(*next),
                       [&, &component = component](GearProgress& after) { after.comp.find(component)->lvl++; });
    }

    // Of all that cards can gain, what makes the deck strongest for its coins: he saves for it. If it's tags that he
    // lacks, he raids for them, and saves for the next best.
    void keepBestCard(std::vector<Step>& open) {
        const auto coins = [](const Step& step) { return double(step.cost.cur.caSoftC().val); };
        const auto cards = std::ranges::partition(open, [&](const Step& step) { return coins(step) == 0; });
        std::ranges::sort(cards, std::greater(),
                          [&](const Step& step) { return std::pair(step.strength / coins(step), -coins(step)); });
        wanted_ = cards.empty() ? "" : scarcest(cards.front().cost).what;
        const auto best = std::ranges::find_if(cards, [&](const Step& step) {
            const Lack lack = scarcest(step.cost);
            return lack.share >= 1 || lack.what == "caSoftC";
        });
        if (best != cards.end()) open.erase(best + 1, open.end());
        open.erase(cards.begin(), best);
    }

    // The cheapest one that he can afford.
    bool improve() {
        std::vector<Step> open = steps();
        for (Step& step : open) step.cost = withPartsMade(step.cost);
        if (habit_.isThrifty) keepBestCard(open);
        std::erase_if(open, [&](const Step& step) { return scarcest(step.cost).share < 1; });
        const auto price = [](const Step& step) { return step.cost.cur.caSoftC().val + step.cost.cur.sSoftC().val; };
        const auto cheapest = std::ranges::min_element(open, {}, price);
        if (cheapest == open.end()) return false;
        Player player = this->player();
        player.pay(cheapest->cost);
        cheapest->take(player);
        player.save();
        taken_++;
        const double wait = played_ - lastStep_;
        if (wait > kLongestStep) complain(cheapest->what + " took " + text(wait, 0) + " minutes of play");
        longest_ = std::max(longest_, wait);
        lastStep_ = played_;
        return true;
    }

    const Habit& habit_;
    Accounts accounts_{""};
    Server server_;
    const Definitions& definitions_ = server_.definitions();
    std::string account_;
    std::vector<std::string> shared_;          // parts that different cards or weapons take
    double clock_ = 0, played_ = 0, busy_ = 0; // minutes
    bool isPlaying_ = false, isHuntersTurn_ = true;
    Way battles_{"card missions", "m", habit_.battles}, hunts_{"hunts", "sh", habit_.hunts},
        elites_{"elite hunts", "elite", habit_.elites};
    std::string wanted_; // tags
    int openFights_ = 0, raids_ = 0, searches_ = 0, taken_ = 0;
    std::map<std::string, std::int64_t> earned_;                    // currencies, kept or not
    std::vector<std::map<std::string, std::int64_t>> earnedBefore_; // each day
    std::int64_t gemsBefore_ = 0;
    double checked_ = 0;
    double lastStep_ = 0, longest_ = 0;
};

} // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "progress CONTENT TABLE\n";
        return 2;
    }
    ContentStore content(arguments[1]);
    struct Column {
        const char* title;
        double until;
    };
    const std::pair<const Habit&, std::vector<Column>> players[] = {
        {kSteady, {{"one hour", kHour}, {"one day", kDay}, {"one week", 7 * kDay}, {"one month", 30 * kDay}}},
        {kShort, {{"ten minutes a day: one week", 7 * kDay}, {"one month", 30 * kDay}}}};
    std::vector<std::string> lines{"| after |", "|---|"}, complaints;
    for (const auto& [habit, columns] : players) {
        Life life(content, habit);
        for (const auto& [title, until] : columns) {
            life.play(until);
            if (until > kDay) life.check(); // the first day has its own gifts
            const std::vector<Life::Row> rows = life.state();
            for (std::size_t i = lines.size(); i < rows.size() + 2; i++)
                lines.push_back("| " + rows[i - 2].title + " |");
            lines[0] += std::string(" ") + title + " |";
            lines[1] += "---|";
            for (std::size_t i = 0; i < rows.size(); i++) lines[i + 2] += ' ' + rows[i].cell + " |";
        }
        life.checkMonth();
        std::ranges::copy(life.complaints, std::back_inserter(complaints));
    }
    std::ofstream out(arguments[2]);
    out << "# What a player has, can afford and needs\n\n"
           "`tools/progress` wrote this: it plays a month by the server's own rules, prices and rewards. One player "
           "has an hour at first,\n"
           "then three half hours a day, and buys what is cheapest. The other one has ten minutes a day and makes the "
           "deck stronger that he\n"
           "fights with: he saves for its cards, and raids where their tags are. Both heed the strength that missions "
           "recommend. Fights\n"
           "aren't fought. It complains when somebody waits too long, when things pile up, or when there is soon "
           "nothing new. Whoever\n"
           "changes a price, a reward or a mission's strength makes this anew and sees what it did.\n\n";
    for (const std::string& line : lines) out << line << '\n';
    for (const std::string& complaint : complaints) std::cout << complaint << '\n';
    return complaints.empty() ? 0 : 1;
}
