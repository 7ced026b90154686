#include "localserver/Player.h"

#include "core/ASArray.h"
#include "core/Date.h"
#include "core/Digest.h"
#include "core/Reflect.h"
#include "localserver/Commands.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;
using ZOLCore::CurrencyData;
using ZOLCore::CurrencySet;

namespace {

constexpr int kDecks = 4;

std::string deckKey(std::int32_t number) { return "deck" + std::to_string(number); }

} // namespace

Player::Player(Accounts& accounts, std::string account, const Definitions& definitions)
    : accounts_(accounts), account_(std::move(account)), definitions_(definitions),
      now_(Date::currentTimeMillis() / 1000), details_(accounts.section(account_, "userDetails")),
      battleStore_(accounts.section(account_, "battleStore")), battleCards_(accounts.section(account_, "battleCards")),
      inventory_(accounts.section(account_, "inventory")), gear_(accounts.section(account_, "shooter")) {
    const ObjectRef records = accounts.section(account_, "battleMission");
    for (const auto& [id, record] : *records)
        missions.put(std::string(id), std::make_shared<ZOL::BattleMissionData>(std::string(id), *record.object()));
    const ObjectRef shooterRecords = accounts.section(account_, "shootMission");
    for (const auto& [id, record] : *shooterRecords)
        shooterMissions.put(std::string(id), std::make_shared<ZOL::UserMissionData>(std::string(id), *record.object()));
}

void Player::save() {
    ObjectRef records = ASObject::make(), shooterRecords = ASObject::make();
    for (const auto& [id, record] : missions) records->put(id, record->toObject());
    for (const auto& [id, record] : shooterMissions) shooterRecords->put(id, record->toObject());
    const std::pair<const char*, ObjectRef> sections[] = {{"userDetails", details_},
                                                          {"battleStore", battleStore_},
                                                          {"battleCards", battleCards_},
                                                          {"inventory", inventory_},
                                                          {"shooter", gear_},
                                                          {"battleMission", records},
                                                          {"shootMission", shooterRecords}};
    for (const auto& [key, section] : sections) accounts_.store(account_, key, section);
}

// ---- currencies and items

CurrencyData Player::currencies() const { return CurrencyData::createFromObject(details_.get()); }
void Player::setCurrencies(const CurrencyData& currencies) { details_->mergeWith(currencies.toJSONObject().get()); }

std::int64_t Player::getTeamXP() const { return currencies().getStaticCurrencySet().teamXP().val; }

void Player::addCurrencies(const CurrencySet& amounts) {
    setCurrencies(CurrencyData::add(currencies(), amounts, definitions_.common.currencyDef, now_));
}

void Player::pay(const ZOL::CostSet& cost) {
    const ZOLCore::CurrencyDef& rules = definitions_.common.currencyDef;
    CurrencyData rest = CurrencyData::subtract(currencies(), cost.cur, rules, now_);
    rest.setCurrencySet(CurrencySet::zeroNegative(rest.getCurrencySet(rules, now_)), rules, now_);
    setCurrencies(rest);

    for (const auto& [name, count] : *cost.items)
        if (const ObjectRef item = stackOf(name))
            item->put("c", std::max<std::int64_t>(0, item->getLong("c", 0) - cost.items->getLong(name, 0)));
}

ObjectRef Player::stackOf(std::string_view itemName) {
    const auto definition = definitions_.inventory.findItem(itemName);
    if (!definition || definition->unique) return nullptr;
    const auto objectAt = [](ASObject& parent, std::string_view key) {
        if (!parent.get(key).isObject()) parent.put(key, ASObject::make());
        return parent.get(key).as<ObjectRef>();
    };
    return objectAt(*objectAt(*inventory_, "items"), definition->itemNameFull());
}

void Player::addItem(std::string_view name, std::int64_t count, bool) {
    if (const ObjectRef item = stackOf(name))
        for (const char* counter : {"c", "lc"}) item->put(counter, item->getLong(counter, 0) + count); // now, and ever
}

// The client names a new piece by its definition too. One that the player has already keeps its progress.
void Player::addPiece(const char* kind, const Gear& piece) {
    for (const auto& [id, owned] : *gear_)
        if (owned.isObject() && owned.object()->get(kind) == Value(piece.definition)) return;
    gear_->put(
        piece.definition,
        ASObject::make(
            {{kind, piece.definition}, {"xp", piece.xp}, {"evolution", piece.evolution}, {"rarity", piece.rarity}}));
}

void Player::addGearXP(std::int64_t armorXP, std::int64_t weaponXP) {
    for (const std::string& id : gearInUse_) {
        if (!gear_->get(id).isObject()) continue;
        ASObject& piece = *gear_->get(id).object();
        piece.put("xp", piece.getLong("xp", 0) + (piece.hasOwnProperty("weapon") ? weaponXP : armorXP));
    }
}

// ---- cards

void Player::addCardXP(const std::string& type, std::int64_t xp, bool) {
    if (!battleCards_->get(type).isObject()) return; // bought, which isn't recorded yet
    ASObject& card = *battleCards_->get(type).object();
    const std::int32_t evolution = card.getInteger("evo", 0);
    const std::int64_t before = card.getLong("xp", 0);
    card.put("xp", before + xp);
    const ZOLCore::UnitDefs& units = definitions_.units;
    const std::int64_t vehicleXP = battleStore_->getLong("vehXP", 0) +
                                   ZOL::vehicleXPOfLevels(units, type, units.calcUnitLevel(type, before, evolution),
                                                          units.calcUnitLevel(type, before + xp, evolution));
    battleStore_->put("vehXP", vehicleXP);
    details_->put("caMetaScore", vehicleXP);
}

bool Player::addCard(const std::string& type, std::int32_t evolution) {
    if (battleCards_->get(type).isObject()) return false;
    battleCards_->put(type, ASObject::make({{"xp", 0}, {"evo", evolution}, {"rarity", 0}}));
    for (int i = 0; i < kDecks; ++i) {
        if (!battleStore_->get(deckKey(i)).isArray()) battleStore_->put(deckKey(i), ASArray::make());
        ASArray& deck = *battleStore_->get(deckKey(i)).array();
        if (deck.length() < definitions_.cards.maxDeckSize && !deck.contains(type)) deck.push(type);
    }
    return true;
}

std::int32_t Player::upgradeCardEvolution(const std::string& type, std::int32_t evolution) {
    ASObject& card = *battleCards_->get(type).object();
    const std::int32_t former = card.getInteger("evo", 0);
    card.put("evo", std::max(former, evolution));
    return former;
}

std::vector<std::string> Player::currentDeck() const {
    const Value& deck = battleStore_->get(deckKey(battleStore_->getInteger("curDeck", 0)));
    return deck.isArray() ? deck.array()->toList<std::string>() : std::vector<std::string>();
}

// ---- events against other players

namespace {

const std::string kStats = "ei_"; // and the event, or "global"

} // namespace

ZOL::EventStats Player::storedStats(const std::string& id) const {
    ZOL::EventStats stats;
    const Value& stored = battleStore_->get(kStats + id);
    if (stored.isObject()) Json::reflectJson(*stored.object(), stats);
    return stats;
}

void Player::putStats(const std::string& id, const ZOL::EventStats& stats) {
    battleStore_->put(kStats + id, stats.toObject());
}

ZOL::EventStats Player::eventStats(const EventPeriod& period) const {
    ZOL::EventStats stats = storedStats(period.id());
    stats.startEvent(period.start, period.end);
    return stats;
}

ObjectRef Player::eventStore() const {
    const ObjectRef store = ASObject::make();
    for (const auto& [key, value] : *battleStore_)
        if (key.starts_with(kStats)) store->put(key, value);
    return store;
}

void Player::addVictoryPoints(std::int64_t points) {
    const std::int64_t now = Date::currentTimeMillis();
    for (const EventPeriod& period : Events(definitions_.leaderboards, now).both()) {
        ZOL::EventStats stats = eventStats(period);
        stats.addVP(points, now);
        setEventStats(period, stats);
    }
    ZOL::EventStats all = storedStats("global");
    all.addVP(points, now);
    putStats("global", all);
}

// ---- rewards

ZOL::OwnedGear Player::ownedGear() const {
    ZOL::OwnedGear owned;
    for (const auto& [id, piece] : *gear_) {
        if (!piece.isObject()) continue;
        if (piece.object()->hasOwnProperty("weapon"))
            owned.weapons.owned.insert(piece.object()->get("weapon").ToString());
        else
            owned.armor.owned.insert(piece.object()->get("armor").ToString());
    }
    return owned;
}

std::optional<ZOL::RewardSummary> Player::expandReward(std::string_view rewardID) const {
    const auto* reward = definitions_.common.rewardDefs.find(rewardID);
    return reward ? expand(**reward) : std::nullopt;
}

std::optional<ZOL::RewardSummary> Player::expand(const ZOL::RewardSet& reward) const {
    return deterministicExpandRewardSet(reward, getTeamXP(), definitions_.common.teamLevels, ownedGear());
}

void Player::receive(const ZOL::RewardSet& reward, const std::vector<std::string>& cards,
                     std::vector<std::string> gear) {
    gearInUse_ = std::move(gear);
    applyReward(reward, &cards, *this, definitions_.common.teamLevels, definitions_.units);
}

ZOL::RewardSummary addReward(const ZOL::RewardSummary& a, const ZOL::RewardSummary& b) {
    ZOL::RewardSummary sum = ZOL::RewardSummary::add(a, b);
    for (const auto set : {&ZOL::RewardSummary::baseRewardSet, &ZOL::RewardSummary::bonusRewardSet}) {
        const ObjectRef cards = (sum.*set).cards;
        for (const std::string_view type : cards->keys())
            cards->put(type, std::max((a.*set).cards->getInteger(type, 0), (b.*set).cards->getInteger(type, 0)));
    }
    return sum;
}

Player playerOf(Call& call) { return {call.server.accounts, call.account(), call.server.definitions()}; }

} // namespace localserver
