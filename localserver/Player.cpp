#include "localserver/Player.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Date.h"
#include "core/Digest.h"
#include "core/Reflect.h"
#include "defs/ConditionScopes.h"
#include "localserver/Commands.h"
#include "localserver/EventRewards.h"
#include "localserver/Newcomers.h"
#include "rules/BattleStars.h"
#include "rules/Requirements.h"
#include "rules/RewardDraws.h"
#include "shooter/defs/GearPower.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;
using ZOLCore::CurrencyData;
using ZOLCore::CurrencySet;

namespace {

constexpr int kDecks = 4;

std::string deckKey(std::int32_t number) { return "deck" + std::to_string(number); }

} // namespace

Player::Player(Server& server, std::string account, Call* call)
    : call_(call), accounts_(server.accounts), account_(std::move(account)), definitions_(server.definitions()),
      chance_(server.chance), now_(Date::currentTimeSecs()), details_(accounts_.section(account_, "userDetails")),
      battleStore_(accounts_.section(account_, "battleStore")),
      battleCards_(accounts_.section(account_, "battleCards")), inventory_(accounts_.section(account_, "inventory")),
      gear_(accounts_.section(account_, "shooter")), equipped_(accounts_.section(account_, "shootEquips")) {
    const ObjectRef records = accounts_.section(account_, "battleMission");
    for (const auto& [id, record] : *records)
        missions.put(std::string(id), std::make_shared<ZOL::BattleMissionData>(std::string(id), *record.object()));
    const ObjectRef shooterRecords = accounts_.section(account_, "shootMission");
    for (const auto& [id, record] : *shooterRecords)
        shooterMissions.put(std::string(id), std::make_shared<ZOL::UserMissionData>(std::string(id), *record.object()));
}

void Player::save() {
    if (call_ && gemsSpent_ > 0) {
        call_->countDeed("spend_hardC", gemsSpent_);
        settleSpending(*call_, *this, std::exchange(gemsSpent_, 0));
    }
    if (gearHasChanged_ || !details_->hasOwnProperty("shMetaScore")) details_->put("shMetaScore", gearPower());
    ObjectRef records = ASObject::make(), shooterRecords = ASObject::make();
    for (const auto& [id, record] : missions) records->put(id, record->toObject());
    for (const auto& [id, record] : shooterMissions) shooterRecords->put(id, record->toObject());
    const std::pair<const char*, ObjectRef> sections[] = {{"userDetails", details_},
                                                          {"battleStore", battleStore_},
                                                          {"battleCards", battleCards_},
                                                          {"inventory", inventory_},
                                                          {"shooter", gear_},
                                                          {"shootEquips", equipped_},
                                                          {"battleMission", records},
                                                          {"shootMission", shooterRecords}};
    for (const auto& [key, section] : sections) accounts_.store(account_, key, section);
    if (!newVillagers_.empty()) sendToGate();
}

void Player::sendToGate() {
    const Value activities = accounts_.value(account_, "activities");
    if (!activities.isArray()) return;
    for (const Value& activity : *activities.array()) {
        ASObject& gate = *activity.object();
        if (gate.get("t").ToString() != "villager_gen") continue;
        if (!gate.get("genV").isArray()) gate.put("genV", ASArray::make());
        for (const ObjectRef& villager : std::exchange(newVillagers_, {})) gate.get("genV").array()->push(villager);
        accounts_.store(account_, "activities", activities);
        return;
    }
}

void Player::awardVillagers(const ASObject& villagerData) {
    for (const auto& [id, data] : villagerData) {
        const ObjectRef villager = data.as<ObjectRef>()->shallowClone();
        villager->put("id", id);
        newVillagers_.push_back(villager);
    }
}

void Player::setCapacity(const std::string& storage, std::int64_t capacity) {
    if (!inventory_->get("capacity").isObject()) inventory_->put("capacity", ASObject::make());
    inventory_->get("capacity").object()->put(storage, capacity);
}

// ---- currencies and items

CurrencyData Player::currencies() const { return CurrencyData::createFromObject(details_.get()); }
void Player::setCurrencies(const CurrencyData& currencies) { details_->mergeWith(currencies.toJSONObject().get()); }

std::int64_t Player::getTeamXP() const { return currencies().getStaticCurrencySet().teamXP().val; }

void Player::addCurrencies(const CurrencySet& amounts) {
    setCurrencies(CurrencyData::add(currencies(), amounts, definitions_.common.currencyDef, now_));
}

// Energy comes back by the client's clock, and a call takes its time: what will be there by the latest is enough, and
// is used up then. So it is lent once.
void Player::pay(const ZOL::CostSet& cost) {
    const ZOLCore::CurrencyDef& rules = definitions_.common.currencyDef;
    const auto balanceAt = [&](std::int64_t time) {
        return CurrencyData::subtract(currencies(), cost.cur, rules, time).getCurrencySet(rules, time);
    };
    const auto isEnoughAt = [&](std::int64_t time) {
        const CurrencySet rest = balanceAt(time);
        return std::ranges::none_of(rest.curs, [&](const CurrencySet::Currency& currency) {
            return currency.val < 0 && cost.cur.getCurrency(currency.type).val > 0;
        });
    };
    const std::int64_t time = isEnoughAt(now_) ? now_ : now_ + kOnItsWay;
    if (!isEnoughAt(time)) throw BadRequest{"not enough to pay with"};
    for (const auto& [name, count] : *cost.items) {
        const ObjectRef item = stackOf(name);
        const std::int64_t wanted = cost.items->getLong(name, 0), owned = item ? item->getLong("c", 0) : 0;
        if (owned < wanted) throw BadRequest{"not enough " + std::string(name)};
        if (item) item->put("c", owned - wanted);
    }

    const CurrencyData before = currencies();
    CurrencyData rest = before;
    rest.setCurrencySet(CurrencySet::zeroNegative(balanceAt(time)), rules, time);
    for (const ZOLCore::EnergyKind& kind : ZOLCore::EnergyKind::all) { // no other energy is full before its time
        if (cost.cur.getCurrency(kind.type).val != 0) continue;
        rest.cur.setCurrency(kind.type, before.cur.getCurrency(kind.type).val);
        rest.*kind.state = before.*kind.state;
    }
    setCurrencies(rest);
    gemsSpent_ += before.getStaticCurrencySet().hardC().val - rest.getStaticCurrencySet().hardC().val;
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

std::int64_t Player::itemsEver(std::string_view itemName) const {
    const auto definition = definitions_.inventory.findItem(itemName);
    const Value& items = inventory_->get("items");
    const Value& item = definition && items.isObject() ? items.object()->get(definition->itemNameFull()) : Value();
    return item.isObject() ? item.object()->getLong("lc", 0) : 0;
}

// ---- cards

void Player::addCardXP(const std::string& type, std::int64_t xp) {
    if (!battleCards_->get(type).isObject()) return;
    ASObject& card = *battleCards_->get(type).object();
    const std::int32_t evolution = card.getInteger("evo", 0);
    const std::int64_t before = card.getLong("xp", 0);
    card.put("xp", before + xp);
    const ZOLCore::UnitDefs& units = definitions_.units;
    const std::int32_t from = units.calcUnitLevel(type, before, evolution),
                       to = units.calcUnitLevel(type, before + xp, evolution);
    if (from == to) return;
    const std::int64_t vehicleXP = battleStore_->getLong("vehXP", 0) + ZOL::vehicleXPOfLevels(units, type, from, to);
    battleStore_->put("vehXP", vehicleXP);
    details_->put("caMetaScore", vehicleXP);
}

std::optional<ZOL::CardProgress> Player::card(const std::string& type) const {
    const Value& record = battleCards_->get(type);
    return record.isObject() ? std::optional(ZOL::CardProgress::read(*record.object())) : std::nullopt;
}

std::vector<ZOLCore::UnitClassIdentifier> Player::ownedCards() const {
    std::vector<ZOLCore::UnitClassIdentifier> cards;
    for (const auto& [type, record] : *battleCards_)
        if (record.isObject())
            cards.push_back(
                ZOL::variantOf(definitions_.units, std::string(type), ZOL::CardProgress::read(*record.object())));
    return cards;
}

// New evolutions and rarities move the vehicle on, but don't count for the score before the next level does.
void Player::changeCard(const std::string& type, const ZOL::CardProgress& card, std::int64_t vehicleXP) {
    if (!battleCards_->get(type).isObject()) battleCards_->put(type, ASObject::make());
    card.write(*battleCards_->get(type).object());
    battleStore_->put("vehXP", battleStore_->getLong("vehXP", 0) + vehicleXP);
}

bool Player::addCard(const std::string& type, std::int32_t evolution) {
    if (battleCards_->get(type).isObject()) return false;
    battleCards_->put(type, ASObject::make({{"xp", 0}, {"evo", evolution}, {"rarity", 0}}));
    for (int i = 0; i < kDecks; ++i) {
        if (!battleStore_->get(deckKey(i)).isArray()) battleStore_->put(deckKey(i), ASArray::make());
        ASArray& deck = *battleStore_->get(deckKey(i)).array();
        // Clients see none that the data don't know.
        const auto cards = std::ranges::count_if(deck, [this](const Value& card) {
            return definitions_.units.getUnitControlDef(card.ToString()) != nullptr;
        });
        if (cards < definitions_.cards.maxDeckSize && !deck.contains(type)) deck.push(type);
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

// ---- gear

std::optional<Player::Piece> Player::piece(const char* kind, const std::string& id) const {
    const Value& record = gear_->get(id);
    if (!record.isObject() || !record.object()->get(kind).isText()) return std::nullopt;
    return Piece{id, record.object()->get(kind).ToString(), record.as<ObjectRef>()};
}

bool Player::owns(const char* kind, std::string_view definition) const {
    for (const auto& [id, owned] : *gear_)
        if (owned.isObject() && owned.object()->get(kind) == Value(definition)) return true;
    return false;
}

// The client names a new piece by its definition too.
void Player::addPiece(const char* kind, const Gear& piece) {
    if (owns(kind, piece.definition)) return;
    std::span<const std::string> components;
    if (definitions_.hasGear(kind, piece.definition))
        components = definitions_.gear(kind, piece.definition).rows.components;
    gear_->put(piece.definition, ZOL::GearProgress::makeRecord(kind, piece.definition, piece.xp, piece.evolution,
                                                               piece.rarity, components));
    gearHasChanged_ = true;
}

void Player::changePiece(const Piece& piece, const ZOL::GearProgress& progress) {
    progress.write(*piece.record);
    gearHasChanged_ = true;
}

void Player::equip(const std::string& slot, const std::string& id) {
    equipped_->put(slot, id);
    gearHasChanged_ = true;
}

std::vector<std::string> Player::wornWeapons(const std::string& range) const {
    std::vector<std::string> worn;
    const auto* slots = definitions_.shooter.rangeDefinitions.find(range);
    if (!slots) return worn;
    for (const std::vector<std::string>& types : *slots) {
        const auto ofType = [&](const std::string& type) { return piece("weapon", equipped_->get(type).ToString()); };
        const auto type =
            std::ranges::find_if(types, [&](const std::string& each) { return ofType(each).has_value(); });
        if (type != types.end()) worn.push_back(ofType(*type)->id);
    }
    return worn;
}

std::vector<std::string> Player::wornArmor() const {
    std::vector<std::string> worn;
    for (const std::string& slot : definitions_.shooter.armorSlots)
        if (const auto armor = piece("armor", equipped_->get(slot).ToString())) worn.push_back(armor->id);
    return worn;
}

std::int64_t Player::weaponPower(const std::string& id) const {
    return ZOL::weaponPower(gear_->get(id), *gear_, *equipped_, definitions_.shooter, definitions_.armor);
}

void Player::countUse(const std::string& weapon, const ZOL::WeaponStatistics& use) {
    const auto used = piece("weapon", weapon);
    if (!used) return;
    ZOL::WeaponStatistics all(used->record->get("stat"));
    all.mergeIntoThis(use);
    used->record->put("stat", all.toObject());
}

void Player::addGearXP(std::int64_t armorXP, std::int64_t weaponXP) {
    for (const std::string& id : gearInUse_) {
        if (!gear_->get(id).isObject()) continue;
        ASObject& piece = *gear_->get(id).object();
        piece.put("xp", piece.getLong("xp", 0) + (piece.hasOwnProperty("weapon") ? weaponXP : armorXP));
        gearHasChanged_ = true;
    }
}

std::int64_t Player::gearPower() const {
    return ZOL::gearPower(*gear_, *equipped_, definitions_.shooter, definitions_.armor);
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
    const auto costOf = [this](const char* kind) {
        return [this, kind](std::string_view definition, std::int64_t evolution) -> std::optional<ZOL::CostSet> {
            if (!definitions_.hasGear(kind, definition)) return std::nullopt;
            const Definitions::Gear gear = definitions_.gear(kind, definition);
            return gear.rules.costUpTo(gear.rows, evolution);
        };
    };
    owned.weapons.cost = costOf("weapon");
    owned.armor.cost = costOf("armor");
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
    const ZOL::TeamLevel* level = ZOL::TeamLevel::getTeamLevel(getTeamXP(), definitions_.common.teamLevels);
    ZOL::RewardSet drawn = drawTables(
        reward, definitions_.common.rewardTables, chance_,
        [this](const auto& tests) { return meetsRequirements(tests); }, level ? level->rerollChance : 0);
    const ObjectRef promised = std::exchange(drawn.villagers, ASObject::make());
    auto summary = deterministicExpandRewardSet(drawn, getTeamXP(), definitions_.common.teamLevels, ownedGear());
    if (!summary) return summary;
    ZOL::RewardSet& given = summary->baseRewardSet;
    const auto evolutionOf = [this](std::string_view type) {
        const auto owned = card(std::string(type));
        return owned ? owned->evo : -1;
    };
    given = withTagsForCards(given, evolutionOf, definitions_.units);
    // Who is promised by kind gets a name and a face.
    for (const auto& [kind, count] : *promised)
        for (std::int64_t i = Convert::toInt64(count); i > 0; i--) {
            const ObjectRef villager =
                newcomer(definitions_.city, chance_, definitions_.city.getVillagerPresetDef(kind));
            const std::string id = villager->get("id").ToString();
            villager->put("preset", kind);
            given.villagerData->put(id, villager);
        }
    return summary;
}

void Player::receive(const ZOL::RewardSet& reward, const std::vector<std::string>& cards,
                     std::vector<std::string> gear) {
    gearInUse_ = std::move(gear);
    applyReward(reward, &cards, *this, definitions_.common.teamLevels, definitions_.units);
}

void Player::useItems(const ASObject& items, const std::vector<std::string>& cards, std::vector<std::string> gear) {
    const auto used = rewardOfItems(items, definitions_.inventory, getTeamXP(), definitions_.common.teamLevels);
    if (!used) throw Refused{"there is nothing to use"};
    pay(used->cost);
    receive(used->summary.allRewards(), cards, std::move(gear));
}

ZOL::RewardSummary addReward(const ZOL::RewardSummary& a, const ZOL::RewardSummary& b) {
    return {joinRewards(a.baseRewardSet, b.baseRewardSet), joinRewards(a.bonusRewardSet, b.bonusRewardSet)};
}

// ---- requirements

std::int32_t Player::teamLevel() const {
    const ZOL::TeamLevel* level = ZOL::TeamLevel::getTeamLevel(getTeamXP(), definitions_.common.teamLevels);
    return (level ? level->level : 0) + 1;
}

Value Player::scopeOf(std::string_view scope) const {
    using namespace ZOL::ConditionChecks;
    if (scope == kScopeTeamLevel) return teamLevel();
    if (scope == kScopeCookies) return accounts_.section(account_, "cookies");
    if (std::ranges::find(kScopesOfServer, scope) == std::end(kScopesOfServer)) return Value();
    const ObjectRef all = ASObject::make();
    if (scope == kScopeCombatMissions)
        for (const auto& [id, record] : missions) {
            const ObjectRef mission = record->toObject();
            mission->put("stars", Value::box(static_cast<ZOL::BattleStars>(record->stars)));
            all->put(id, mission);
        }
    if (scope == kScopeShooterMissions)
        for (const auto& [id, record] : shooterMissions) all->put(id, record->toObject());
    if (scope == kScopeCards)
        for (const auto& [type, record] : *battleCards_) all->put(type, record);
    if (scope == kScopeInventory && inventory_->get("items").isObject())
        for (const auto& [name, item] : *inventory_->get("items").object())
            all->put(name, ASObject::make({{"count", item.object()->getLong("c", 0)},
                                           {"lifeCount", item.object()->getLong("lc", 0)}}));
    const ObjectRef done = scope == kScopeQuests ? accounts_.section(account_, "questsComplete") : ASObject::make();
    for (const auto& [id, record] : *done) all->put(id, record.object()->getInteger("complete", 0));
    return all;
}

bool Player::meetsRequirements(const std::vector<ZOL::ConditionChecksTest>& tests) const {
    return ZOL::Requirements::meetsAll(tests,
                                       [this](const ZOL::ConditionChecksTest& test) { return scopeOf(test.scope); });
}

Player playerOf(Call& call) { return {call.server, call.account(), &call}; }

} // namespace localserver
