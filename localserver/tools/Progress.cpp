// Plays a month of the game as a sensible player would, with the server's own records and rules: the missions that he
// can win, then whatever makes him stronger. Fights aren't fought: he wins what his strength is enough for.
//     progress CONTENT TABLE
#include "core/ASArray.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/NumberText.h"
#include "defs/CardDef.h"
#include "localserver/Commands.h"
#include "localserver/Player.h"

#include <algorithm>
#include <array>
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

constexpr double kHour = 60, kDay = 24 * kHour;                       // in minutes
constexpr double kEnergyTime = 5;                                     // for one more
constexpr double kBattleTime = 3.5, kHuntTime = 2;                    // with the way there and back
constexpr std::array kSessions = {8 * kHour, 13 * kHour, 20 * kHour}; // begin at these times of a day
constexpr double kSession = 30;
constexpr double kMostTimes = 10; // that a step may take as long as the one before
constexpr std::size_t kDeck = 8;

// Something that makes the player stronger.
struct Step {
    std::string what;
    CostSet cost;
    std::function<void(Player&)> take;
};

class Life {
public:
    explicit Life(ContentStore& content)
        : server_{accounts_, content, Leaderboards(accounts_.database()), {accounts_.database(), content}, {}, {}} {
        account_ = accounts_.create(*Json::decode(*content.read("resets/default.jsn")).as<ObjectRef>());
    }

    // Until the given minute of his life.
    void play(double until) {
        for (; clock_ < until; clock_ += 1) {
            for (double* energy : {&battleEnergy_, &huntEnergy_}) *energy = std::min(20.0, *energy + 1 / kEnergyTime);
            if (!isPlaying()) continue;
            played_ += 1;
            busy_ -= 1;
            if (busy_ > 0) continue;
            while (improve()) {
            }
            if (!fight() && !hunt()) busy_ = 1; // waits for energy
        }
    }

    struct Row {
        std::string title;
        std::vector<std::string> cells;
    };
    std::vector<Row> state() {
        const std::vector<Step> open = steps();
        const auto affordable = std::ranges::count_if(open, [&](const Step& step) { return share(step.cost) >= 1; });
        const auto nearest = std::ranges::max_element(open, {}, [&](const Step& step) { return share(step.cost); });
        int rarities = 0, evolutions = 0;
        for (const std::string& type : definitions_.units.getCardTypes())
            if (const auto card = player().card(type)) {
                rarities += card->rarity;
                evolutions += card->evo;
            }
        const auto percent = [](double share) { return std::to_string(int(std::min(share, 1.0) * 100)) + " %"; };
        return {
            {"hours played", {text(played_ / kHour, 1)}},
            {"team level", {std::to_string(teamLevel())}},
            {"cards",
             {std::to_string(section("battleCards")->size()) + " of " +
              std::to_string(definitions_.units.getCardTypes().size())}},
            {"their evolutions, promotions", {std::to_string(evolutions) + ", " + std::to_string(rarities)}},
            {"rating of the best deck", {std::to_string(int(deckRating()))}},
            {"card missions won", {std::to_string(battlesWon_) + " of " + std::to_string(cardMissions())}},
            {"weapons and armor", {std::to_string(section("shooter")->size()) + " of 14"}},
            {"best weapon's power",
             {std::to_string(power("assault")) + " (long range " + std::to_string(power("sniper")) + ")"}},
            {"hunts won", {std::to_string(huntsWon_) + " of 10"}},
            {"war coins, hunter's coins", {std::to_string(owned("caSoftC")) + ", " + std::to_string(owned("sSoftC"))}},
            {"gems earned", {std::to_string(gems_)}},
            {"raid tickets earned, hunt tickets", {std::to_string(raidTickets_) + ", " + std::to_string(huntTickets_)}},
            {"improvements so far", {std::to_string(taken_)}},
            {"can afford now", {std::to_string(affordable) + " of " + std::to_string(open.size()) + " steps"}},
            {"needs next",
             {nearest == open.end() ? "nothing" : nearest->what + ", " + percent(share(nearest->cost)) + " there"}},
            {"longest wait for a step", {text(longest_, 0) + " min of play"}}};
    }

    // Of the days since the last call. Fewer, and the store is of no use; more, and nothing there has a price.
    void checkGems() {
        const double aDay = double(gems_ - gemsBefore_) / std::max(1.0, (clock_ - gemsSince_) / kDay);
        if (aDay < 5 || aDay > 30) complaints.push_back(text(aDay, 0) + " gems a day");
        gemsBefore_ = gems_;
        gemsSince_ = clock_;
    }

    std::vector<std::string> complaints;

private:
    static std::string text(double number, int decimals) { return NumberText::format(number, decimals ? "0.0" : "0"); }
    bool isPlaying() const {
        if (clock_ < kHour) return true; // he has just found the game
        const double time = std::fmod(clock_, kDay);
        return std::ranges::any_of(kSessions, [&](double begin) { return time >= begin && time < begin + kSession; });
    }

    Player player() { return {server_, account_}; }
    ObjectRef section(const char* name) { return accounts_.section(account_, name); }
    std::int64_t owned(const char* currency) { return section("userDetails")->getLong(currency, 0); }
    std::int64_t held(std::string_view item) {
        const Value items = section("inventory")->get("items");
        const Value stack = items.isObject() ? items.object()->get(item) : Value();
        return stack.isObject() ? stack.object()->getLong("c", 0) : 0;
    }
    int teamLevel() { return ZOL::TeamLevel::getTeamLevel(owned("teamXP"), definitions_.common.teamLevels)->level + 1; }
    // Of the price, what he has of that which is missing most.
    double share(const CostSet& cost) {
        double least = 1;
        for (const auto& currency : cost.cur.curs) {
            const std::string name(ZOLCore::CurrencySet::getCurrencyTypeName(currency.type));
            if (currency.val > 0) least = std::min(least, double(owned(name.c_str())) / double(currency.val));
        }
        for (const std::string_view item : cost.items->keys())
            least = std::min(least, double(held(item)) / double(cost.items->getLong(item, 0)));
        return least;
    }

    // ---- strength
    double ratingOf(const std::string& type, const CardProgress& card) {
        const ZOLCore::UnitClassIdentifier id{Text(type), card.evo,
                                              definitions_.units.calcUnitLevel(type, card.xp, card.evo), card.rarity};
        const auto def = definitions_.units.getCardDef(id, *definitions_.data);
        const double base(def->rating);
        return base * (1 + double(def->ratingLevelMutli) * id.level + double(def->ratingEvoMulti) * card.evo +
                       double(def->ratingRarityMulti) * card.rarity);
    }
    std::vector<std::pair<double, std::string>> ratedCards() {
        std::vector<std::pair<double, std::string>> cards;
        for (const std::string& type : definitions_.units.getCardTypes())
            if (const auto card = player().card(type)) cards.emplace_back(ratingOf(type, *card), type);
        std::ranges::sort(cards, std::greater());
        cards.resize(std::min(cards.size(), kDeck));
        return cards;
    }
    double deckRating() {
        double sum = 0;
        for (const auto& [rating, type] : ratedCards()) sum += rating;
        return sum;
    }
    std::int64_t power(std::string_view type) {
        std::int64_t best = 0;
        const ObjectRef gear = section("shooter");
        for (const auto& [id, record] : *gear) {
            const auto weapon = definitions_.shooter.getWeaponDef(record.object()->get("weapon").ToString());
            if (!weapon || weapon->type != type) continue;
            const GearProgress progress = GearProgress::read(*record.object(), weapon->components);
            const int level =
                definitions_.shooter.weapons.findClampedLevel(weapon->rows(), progress.evoLvl, progress.xp);
            best =
                std::max(best, definitions_.shooter
                                   .buildWeaponDef(*weapon, level, progress.rarity, progress.evoLvl, &progress.comp, {})
                                   ->power.atk);
        }
        return best;
    }

    // ---- missions
    int cardMissions() const {
        int count = 0;
        while (definitions_.battle.battleCampaignsMap.find("m" + std::to_string(count + 1))) count++;
        return count;
    }

    void pay(const std::string& rewardID, const std::vector<std::string>& cards, std::vector<std::string> gear) {
        const std::int64_t gems = owned("hardC"), raids = owned("caETicket"), hunts = owned("sETicket");
        Player player = this->player();
        if (const auto reward = player.expandReward(rewardID))
            player.receive(reward->allRewards(), cards, std::move(gear));
        player.save();
        gems_ += owned("hardC") - gems; // with those of new team levels
        raidTickets_ += owned("caETicket") - raids;
        huntTickets_ += owned("sETicket") - hunts;
    }

    // Old missions are won with any cards.
    std::vector<std::string> leastTrainedCards() {
        std::vector<std::pair<std::int64_t, std::string>> cards;
        for (const std::string& type : definitions_.units.getCardTypes())
            if (const auto card = player().card(type)) cards.emplace_back(card->xp, type);
        std::ranges::sort(cards);
        std::vector<std::string> deck;
        for (const auto& [xp, type] : cards)
            if (deck.size() < kDeck) deck.push_back(type);
        return deck;
    }

    bool fight() {
        const auto& campaigns = definitions_.battle.battleCampaignsMap;
        const std::string next = "m" + std::to_string(battlesWon_ + 1);
        const auto* open = campaigns.find(next);
        const bool wins = open && deckRating() >= 0.9 * double((*open)->powerCost);
        const auto& mission = *campaigns["m" + std::to_string(wins ? battlesWon_ + 1 : std::max(battlesWon_, 1))];
        const double energy = double(mission.cost.cur.caEEnergy().val);
        const std::vector<std::string> deck = leastTrainedCards();
        // With a ticket he gets the tags of cards without a fight.
        if (!wins && battlesWon_ > 0 && owned("caETicket") > 0) {
            const auto& raid = *campaigns["m" + std::to_string(1 + raids_++ % battlesWon_)];
            Player player = this->player();
            player.pay(raid.raidCost);
            player.save();
            pay(raid.raidRewardID.str(), deck, {});
            busy_ = 0.5;
            return true;
        }
        if (battleEnergy_ < energy) return false;
        battleEnergy_ -= energy;
        const std::vector<std::string>& rewards = mission.arrayRewardID; // take turns with each win
        pay(rewards[std::size_t(timesWon_[mission.id]++) % rewards.size()], deck, {});
        if (wins) battlesWon_++;
        busy_ = kBattleTime;
        return true;
    }

    // By slot: what he wears to bring it on.
    std::map<std::string, std::string> leastTrained() {
        std::map<std::string, std::string> worn;
        const ObjectRef all = section("shooter");
        for (const auto& [id, record] : *all) {
            const ASObject& piece = *record.object();
            const bool isWeapon = piece.hasOwnProperty("weapon");
            const std::string definition = piece.get(isWeapon ? "weapon" : "armor").ToString();
            std::string& best = worn[definitions_.gear(isWeapon ? "weapon" : "armor", definition).slot];
            if (best.empty() || piece.getLong("xp", 0) < all->get(best).object()->getLong("xp", 0))
                best = std::string(id);
        }
        return worn;
    }

    bool hunt() {
        if (teamLevel() < 2) return false; // the mode opens then
        const auto& campaign = definitions_.shooter.campaignMissions;
        const auto next = campaign["sh" + std::to_string(huntsWon_ + 1)];
        const bool wins = next && power(next->rangeType.view()) >= next->powergateHard &&
                          power(next->rangeType.view()) * 10 >= next->powergateSoft * 8;
        // Else he looks for parts, in all places that he knows in turn.
        const std::string place = "sh" + std::to_string(1 + lootings_ % std::max(huntsWon_, 1));
        const auto isThere = [&place](const auto& entry) {
            return entry.value->type == ZOL::ShooterCampaignDef::MapMissionType::GRIND &&
                   std::ranges::find(entry.value->prerequisitesAll, place) != entry.value->prerequisitesAll.end();
        };
        const auto mission = wins ? next : (*std::ranges::find_if(campaign, isThere)).value;
        const double energy = double(mission->cost.cur.sEEnergy().val);
        if (huntEnergy_ < energy) return false;
        huntEnergy_ -= energy;
        if (!wins) lootings_++;
        std::vector<std::string> gear;
        for (const auto& [slot, id] : leastTrained())
            if (mission->rangeType == "assault" ? slot != "sniper" && slot != "carbine"
                                                : slot != "assault" && slot != "sidearm")
                gear.push_back(id);
        pay(mission->arrayRewardID[0], {}, gear);
        if (wins) huntsWon_++;
        busy_ = kHuntTime;
        return true;
    }

    // ---- steps
    std::vector<Step> steps() {
        std::vector<Step> steps;
        const ZOLCore::UnitDefs& units = definitions_.units;
        const auto add = [&](const std::string& type, const std::string& what, const ZOL::CardStep& step) {
            if (!step.isAllowed) return;
            steps.push_back({what + ' ' + type, step.cost,
                             [=](Player& player) { player.changeCard(type, step.after, step.vehicleXP); }});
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

    // The cheapest one that he can afford.
    bool improve() {
        std::vector<Step> open = steps();
        std::erase_if(open, [&](const Step& step) { return share(step.cost) < 1; });
        const auto price = [](const Step& step) { return step.cost.cur.caSoftC().val + step.cost.cur.sSoftC().val; };
        const auto cheapest = std::ranges::min_element(open, {}, price);
        if (cheapest == open.end()) return false;
        Player player = this->player();
        player.pay(cheapest->cost);
        cheapest->take(player);
        player.save();
        taken_++;
        const double wait = played_ - lastStep_;
        if (wait > kMostTimes * std::max(lastWait_, 5.0))
            complaints.push_back(cheapest->what + " took " + text(wait, 0) + " minutes of play, the step before it " +
                                 text(lastWait_, 0));
        longest_ = std::max(longest_, wait);
        if (wait > 0) lastWait_ = wait;
        lastStep_ = played_;
        return true;
    }

    Accounts accounts_{""};
    Server server_;
    const Definitions& definitions_ = server_.definitions();
    std::string account_;
    double clock_ = 0, played_ = 0, busy_ = 0; // minutes
    double battleEnergy_ = 20, huntEnergy_ = 20;
    int battlesWon_ = 0, huntsWon_ = 0, taken_ = 0, raids_ = 0, lootings_ = 0;
    std::map<std::string, int> timesWon_;                       // by card mission
    std::int64_t gems_ = 0, raidTickets_ = 0, huntTickets_ = 0; // earned, kept or not
    std::int64_t gemsBefore_ = 0;
    double gemsSince_ = 0;
    double lastStep_ = 0, lastWait_ = 0, longest_ = 0;
};

} // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "progress CONTENT TABLE\n";
        return 2;
    }
    ContentStore content(arguments[1]);
    Life life(content);
    std::vector<Life::Row> table;
    for (const double until : {kHour, kDay, 7 * kDay, 30 * kDay}) {
        life.play(until);
        if (until > kDay) life.checkGems(); // the first day has its own gifts
        const std::vector<Life::Row> now = life.state();
        if (table.empty())
            table = now;
        else
            for (std::size_t i = 0; i < now.size(); ++i) table[i].cells.push_back(now[i].cells[0]);
    }
    std::ofstream out(arguments[2]);
    out << "# What a player has, can afford and needs\n\n"
           "`tools/progress` wrote this: it plays a month by the game's own prices and rewards, an hour at first, then "
           "three half hours a\n"
           "day. Fights aren't fought, strength decides. It complains when a step takes ten times as long as the one "
           "before it.\n\n"
           "| after | one hour | one day | one week | one month |\n|---|---|---|---|---|\n";
    for (const Life::Row& row : table) {
        out << "| " << row.title;
        for (const std::string& cell : row.cells) out << " | " << cell;
        out << " |\n";
    }
    for (const std::string& complaint : life.complaints) std::cout << complaint << '\n';
    return life.complaints.empty() ? 0 : 1;
}
