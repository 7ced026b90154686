#include "localserver/City.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Digest.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Pack.h"
#include "localserver/Commands.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;
using ZOL::CityUnitDef;
using ZOL::CityRules::Production;
using ZOL::CityRules::VillagerStats;

namespace {

constexpr const char* kVillage = "village"; // the layout, packed
constexpr const char* kLatest = "lstT";     // when the client last did something here

ObjectRef unpackLayout(const Value& packed) {
    if (!packed.isText()) return nullptr;
    const Value layout = Json::decode(textOf(Util::Base64decodeToBytes(packed.text(), true, true)));
    return layout.isObject() ? layout.as<ObjectRef>() : nullptr;
}

std::string packLayout(const ObjectRef& layout) {
    return Util::Base64encodeToString(bytesOf(Json::encode(layout)), true, true);
}

ObjectRef startingLayout(const ZOL::CityTables& defs) {
    const ObjectRef layout = ASObject::make();
    for (const Value& entry : *defs.initUnits) {
        const ObjectRef unit = entry.object()->shallowClone();
        const std::string id = unit->get("id").ToString();
        unit->delete_("id");
        layout->put(id, unit);
    }
    return layout;
}

ASObject* findIn(const ArrayRef& records, std::string_view key, const std::string& id) {
    for (const Value& record : *records)
        if (record.isObject() && record.object()->get(key).ToString() == id) return record.object();
    return nullptr;
}

void removeFrom(const ArrayRef& records, std::string_view key, const std::string& id) {
    for (std::int32_t i = records->length() - 1; i >= 0; i--)
        if (records->get(i).object()->get(key).ToString() == id) records->removeAt(i);
}

ArrayRef listIn(ASObject& record, std::string_view key) {
    if (!record.get(key).isArray()) record.put(key, ASArray::make());
    return record.get(key).as<ArrayRef>();
}

ArrayRef list(const Value& section) { return section.isArray() ? section.as<ArrayRef>() : ASArray::make(); }

Production productionOf(const ASObject& generation) {
    return {generation.getInteger(ActivityKey::kAttr_Production, 0),
            generation.getLong(ActivityKey::kAttr_StartTime, 0)};
}

} // namespace

// ---- the record

City::City(Call& call)
    : defs(call.server.definitions().city), player(playerOf(call)),
      quests(call.server.accounts, call.account(), call.server.definitions().quests),
      data(call.server.accounts.section(call.account(), "cityData")),
      research(call.server.accounts.section(call.account(), "research")),
      health(call.server.accounts.section(call.account(), "healthData")),
      cookies(call.server.accounts.section(call.account(), "cookies")), call_(call) {
    const auto stored = [&](const char* key) { return call.server.accounts.value(call.account(), key); };
    units = unpackLayout(stored(kVillage));
    if (!units) units = startingLayout(defs);
    villagers = list(stored("villagers"));
    activities = list(stored("activities"));
}

void City::save() {
    Accounts& accounts = call_.server.accounts;
    recalcCapacity();
    recalcWorth();
    data->put(CityKey::kCityAttr_MaxVillagerCount,
              std::max(data->getInteger(CityKey::kCityAttr_MaxVillagerCount, 0), villagers->length()));
    const std::pair<const char*, Value> sections[] = {
        {"cityData", data},        {"research", research},        {"healthData", health},
        {"cookies", cookies},      {kVillage, packLayout(units)}, {"villagers", villagers},
        {"activities", activities}};
    for (const auto& [key, section] : sections) accounts.store(call_.account(), key, section);
    player.save();
    updateQuests();
}

// What the city's score shows, to its owner and to others.
void City::recalcWorth() {
    ZOL::CityRules::BuildingWorth buildings;
    eachKnownUnit([&](const CityUnitDef& type) { buildings.add(type); });
    std::int64_t people = 0;
    for (const Value& entry : *villagers) {
        const ASObject& villager = *entry.object();
        const VillagerStats stats = statsOf(villager);
        people += ZOL::CityRules::villagerWorth(
            defs, stats.stats, stats.maxHealth, villager.getInteger(VillagerKey::kAttr_Rarity, 0),
            villager.getInteger(VillagerKey::kAttr_Rank, 0), villager.getInteger(VillagerKey::kAttr_CurLevel, 0));
    }
    data->put(CityKey::kCityAttr_BuildingMetaScore, buildings.score(defs));
    data->put(CityKey::kCityAttr_VillagerMetaScore, people);
    player.setCityScore(buildings.score(defs) + people + data->getInteger(CityKey::kCityAttr_PersistentMetaScore, 0));
}

// ---- quests

void City::updateQuests() {
    const std::int64_t now = Date::currentTimeMillis();
    const bool isNews = quests.update({[this](const std::string& condition) { return countFor(condition); },
                                       [this](const auto& tests) { return player.meetsRequirements(tests); }, now});
    quests.save();
    if (isNews) call_.news.extra->put("questData", quests.counts());
    call_.session->questsValidUntil = QuestBook::endOfDay(now);
}

void updateQuests(Call& call) { City(call).updateQuests(); }

// "ca_win" and other deeds, "people", "research", "level" (the team's), "have_farm" (how many stand), "rank_farm" (the
// best one's), "made_crowbar" (how many ever)
std::int64_t City::countFor(const std::string& condition) const {
    if (std::ranges::find(ZOL::QuestDefs::kDeeds, condition) != std::end(ZOL::QuestDefs::kDeeds))
        return call_.server.accounts.section(call_.account(), "deeds")->getLong(condition, 0);
    if (condition == "level") return player.teamLevel();
    if (condition == "people") return villagers->length();
    if (condition == "research") return research->size();
    const std::size_t end = condition.find('_');
    const std::string what = condition.substr(0, end), of = end == condition.npos ? "" : condition.substr(end + 1);
    if (what == "made") return player.itemsEver(of);
    std::int64_t have = 0, rank = 0;
    for (const auto& [id, unit] : *units) {
        const std::string type = unit.object()->get(UnitKey::kAttr_UnitType).ToString();
        if (ZOL::CityTables::getUnitBaseType(type) != of || isBeingBuilt(std::string(id))) continue;
        have++;
        rank = std::max<std::int64_t>(rank, ZOL::CityTables::getUnitTypeLevel(type) + 1);
    }
    return what == "have" ? have : what == "rank" ? rank : 0;
}

bool City::isBeingBuilt(const std::string& unitID) const {
    return std::ranges::any_of(*activities, [&](const Value& activity) {
        return activity.object()->get(ActivityKey::kAttr_Type).ToString() == "add_building" &&
               activity.object()->get(ActivityKey::kAttr_UnitGUID).ToString() == unitID;
    });
}

void City::begin(Accounts& accounts, const std::string& account, const ASObject& fresh, std::int64_t now) {
    accounts.store(account, "villagers", list(fresh.get("villagers").copyDeep()));
    if (fresh.get("cookies").isObject()) {
        const ObjectRef cookies = accounts.section(account, "cookies");
        for (const auto& [cookie, time] : *fresh.get("cookies").object())
            if (!cookies->hasOwnProperty(cookie)) cookies->put(cookie, time);
        accounts.store(account, "cookies", cookies);
    }
    const ObjectRef data =
        fresh.get("cityData").isObject() ? fresh.get("cityData").copyDeep().as<ObjectRef>() : ASObject::make();
    data->put(CityKey::kCityAttr_LastResolveTime, now);
    data->put(CityKey::kCityAttr_PairedRand, static_cast<std::int32_t>(now & 0x7FFFFFFF));
    accounts.store(account, "cityData", data);
    const ArrayRef activities = list(fresh.get("activities").copyDeep());
    for (const Value& activity : *activities) {
        const std::string kind = activity.object()->get(ActivityKey::kAttr_Type).ToString();
        if (kind == "zombie_spawn" || kind == "villager_gen") activity.object()->put(ActivityKey::kAttr_StartTime, now);
    }
    accounts.store(account, "activities", activities);
    awaitAttacks(accounts, account, now);
}

// The first one comes when the player has settled in.
void City::awaitAttacks(Accounts& accounts, const std::string& account, std::int64_t now) {
    constexpr std::int64_t kPeace = 86'400;
    const ArrayRef activities = list(accounts.value(account, "activities"));
    if (findIn(activities, ActivityKey::kAttr_Type, "defend_evt")) return;
    activities->push(ASObject::make({{ActivityKey::kAttr_Type, "defend_evt"},
                                     {"activityID", Util::newGuid()},
                                     {ActivityKey::kAttr_State, 0},
                                     {ActivityKey::kAttr_StartTime, now + kPeace}}));
    accounts.store(account, "activities", activities);
}

bool City::claimDefence(Accounts& accounts, const std::string& account, std::int32_t stars) {
    constexpr std::int32_t kFought = 2;
    constexpr const char* kPaid = "paid"; // the attack that was, by its time
    const ArrayRef activities = list(accounts.value(account, "activities"));
    ASObject* attack = findIn(activities, ActivityKey::kAttr_Type, "defend_evt");
    if (!attack || attack->getInteger(ActivityKey::kAttr_State, 0) != kFought) return false;
    const std::int64_t time = attack->getLong(ActivityKey::kAttr_TriggerTime, 0);
    // Whoever has lost, and left before his city knew, is asked once more: then his victory counts.
    const std::int32_t before = attack->getInteger(ActivityKey::kAttr_Outcome, 0);
    const bool isFirst = attack->getLong(kPaid, 0) != time || (before == 0 && stars > 0);
    attack->put(kPaid, time);
    attack->put(ActivityKey::kAttr_Outcome, std::max(before, stars)); // the game may end before it tells the city
    accounts.store(account, "activities", activities);
    return isFirst;
}

void City::refuse(ZOL::CityRules::Need lacking, const std::string& wanted) {
    using Need = ZOL::CityRules::Need;
    if (lacking != Need::Nothing)
        throw Refused{wanted + (lacking == Need::People ? " needs more people" : " needs other research")};
}

// ---- time

std::int64_t City::possibleTime(std::int64_t told) const {
    constexpr std::int64_t kDay = 86'400;
    const std::int64_t present = Date::currentTimeSecs(), last = present + kOnItsWay;
    // Who had no line tells later what he did then, but it was after what was heard of him before.
    const std::int64_t first = std::clamp(call_.session->sentBefore / 1000, present - kDay, present - kOnItsWay);
    const std::int64_t latest = data->getLong(kLatest, 0);
    // What lies further ahead is from a clock that was wrong.
    return std::clamp(told, latest > last ? first : std::max(first, latest), last);
}

std::int64_t City::now() const { return possibleTime(0); }

std::int64_t City::timeOf(const char* argument) {
    goOn(possibleTime(call_.number(argument)));
    return now();
}

void City::goOn(std::int64_t time) { data->put(kLatest, time); }

void City::await(std::int64_t end) {
    if (end <= now()) return;
    if (possibleTime(end) != end) throw Refused{"it isn't over yet"};
    goOn(end);
}

ASObject& City::unit(const std::string& id) {
    if (!units->get(id).isObject()) throw Refused{"there is no building " + id};
    return *units->get(id).object();
}

ASObject& City::villager(const std::string& id) {
    if (ASObject* found = findIn(villagers, VillagerKey::kRange_VillagerID, id)) return *found;
    throw Refused{"nobody here is " + id};
}

// From a place that an update has taken out he is back.
bool City::isOut(const ASObject& villager) const {
    const ASObject* trip =
        findIn(activities, ActivityKey::kRange_ActivityID, villager.get(VillagerKey::kAttr_Activity).ToString());
    return trip && isKnown(*trip);
}

void City::refuseIfOut(const ASObject& villager) const {
    if (isOut(villager)) throw Refused{"he is out on a trip"};
}

void City::refuseUnlessAtHome(const ASObject& villager) const {
    refuseIfOut(villager);
    if (villager.getLong(VillagerKey::kAttr_DeathTime, 0) != 0) throw Refused{"he is dead"};
}

ASObject& City::atHome(const std::string& id) {
    ASObject& found = villager(id);
    refuseUnlessAtHome(found);
    return found;
}

ASObject& City::anybody(const std::string& id) {
    for (const Value& activity : *activities)
        if (const Value& waiting = activity.object()->get(ActivityKey::kAttr_GenVillagers); waiting.isArray())
            if (ASObject* found = findIn(waiting.as<ArrayRef>(), VillagerKey::kRange_VillagerID, id)) return *found;
    return villager(id);
}

ASObject& City::anyActivity() {
    const std::string id = call_.name("activityID");
    ASObject* found = findIn(activities, ActivityKey::kRange_ActivityID, id);
    if (!found) throw Refused{"there is no activity " + id};
    return *found;
}

ASObject& City::activityOf(std::string_view kind) {
    ASObject& found = anyActivity();
    if (found.get(ActivityKey::kAttr_Type).ToString() != kind)
        throw Refused{"this activity isn't one of " + std::string(kind)};
    return found;
}

const ZOL::CityUnitDef& City::typeOf(const ASObject& unit) const {
    const ZOL::CityUnitDef* type = defs.getUnitDef(unit.get(UnitKey::kAttr_UnitType).ToString());
    if (!type) throw Refused{"there is no kind of building " + unit.get(UnitKey::kAttr_UnitType).ToString()};
    return *type;
}

// ---- buildings

std::int32_t City::countUnits(const std::string& type) const {
    std::int32_t count = 0;
    eachKnownUnit([&](const CityUnitDef& known) { count += known.type == type; });
    return count;
}

// Whatever took another's place would leave its work behind, where nobody counts it.
static void refuseIfTaken(const std::string& newId, bool isTaken) {
    if (isTaken) throw Refused{"the city has " + newId + " already"};
}

void City::buildUnit(const std::string& type, std::int32_t x, std::int32_t z, std::int32_t variation,
                     std::int32_t region, std::int64_t now) {
    const std::string id = call_.newId("kTypeUnit");
    refuseIfTaken(id, units->hasOwnProperty(id));
    call_.expectKey(id);
    units->put(id,
               ASObject::make({{UnitKey::kAttr_UnitType, type}, {"x", x}, {"z", z}, {"v", variation}, {"r", region}}));
    if (typeOf(unit(id)).buildTime <= 0)
        finishUnit(id, now);
    else
        addActivity("add_building", id, type).put(ActivityKey::kAttr_StartTime, now);
}

void City::finishUnit(const std::string& id, std::int64_t now) {
    const ZOL::CityUnitDef& type = typeOf(unit(id));
    for (const char* kind : ZOL::CityRules::standingActivities(type)) {
        ASObject& activity = addActivity(kind, id, type.id);
        if (std::string_view(kind) == "villager_gen") activity.put(ActivityKey::kAttr_StartTime, now);
        if (std::string_view(kind) == "relief")
            activity.put(ActivityKey::kAttr_InitialTime, now), activity.put(ActivityKey::kAttr_StartTime, now);
    }
}

void City::upgradeUnit(const std::string& id) {
    ASObject& record = unit(id);
    const ZOL::CityUnitDef* next = typeOf(record).nextLevel;
    if (!next) throw Refused{id + " is at its last level"};
    record.put(UnitKey::kAttr_UnitType, next->id);
    eachActivityOf(id, [&](ASObject& activity) {
        if (activity.get(ActivityKey::kAttr_Type).ToString() == "upgrade_building") return;
        activity.put(ActivityKey::kAttr_UnitType, next->id);
    });
    for (const Value& villager : *villagers)
        if (villager.object()->get(VillagerKey::kAttr_Unit).ToString() == id)
            villager.object()->put(VillagerKey::kAttr_UnitType, next->id);
}

void City::removeUnit(const std::string& id, std::int64_t now) {
    unit(id);
    for (const Value& villager : *villagers)
        if (villager.object()->get(VillagerKey::kAttr_Unit).ToString() == id) assign(*villager.object(), "", now);
    removeFrom(activities, ActivityKey::kAttr_UnitGUID, id);
    units->delete_(id);
}

ZOL::CityRules::BuildingTotals City::buildingTotals() const {
    ZOL::CityRules::BuildingTotals totals(defs);
    eachKnownUnit([&](const CityUnitDef& type) { totals.add(type); });
    return totals;
}

// What storages hold is what the buildings say.
void City::recalcCapacity() {
    for (const auto& [storage, amount] : buildingTotals().items) player.setCapacity(storage, amount);
}

// ---- activities

static bool isConstruction(std::string_view kind) { return kind == "add_building" || kind == "upgrade_building"; }

bool City::isKnown(const ASObject& activity) const {
    const std::string kind = activity.get(ActivityKey::kAttr_Type).ToString();
    const auto of = [&activity](const char* key) { return activity.get(key).ToString(); };
    const Value& home = units->get(of(ActivityKey::kAttr_UnitGUID));
    if (home.isObject() && !defs.getUnitDef(home.object()->get(UnitKey::kAttr_UnitType).ToString())) return false;
    if (kind == "research") return defs.researchDefs.find(of(ActivityKey::kAttr_Research));
    if (kind == "scavenge") return defs.scavengeLocations.find(of(ActivityKey::kAttr_ScavengeLocation));
    return !isConstruction(kind) || defs.getUnitDef(of(ActivityKey::kAttr_UnitType));
}

void City::needBuilder() const {
    if (!defs.buildersEnabled) return;
    const auto busy = std::ranges::count_if(*activities, [this](const Value& activity) {
        return isConstruction(activity.object()->get(ActivityKey::kAttr_Type).ToString()) &&
               isKnown(*activity.object());
    });
    if (busy >= buildingTotals().builders) throw Refused{"all builders are busy"};
}

ASObject& City::addActivity(const char* kind, const std::string& unitID, const std::string& unitType) {
    eachActivityOf(unitID, [&](const ASObject& other) {
        const std::string present = other.get(ActivityKey::kAttr_Type).ToString();
        if ((present == kind || (isConstruction(present) && isConstruction(kind))) && isKnown(other))
            throw Refused{unitID + " is busy with " + present};
    });
    if (isConstruction(kind)) needBuilder();
    const std::string id = call_.newId("kTypeActivity");
    refuseIfTaken(id, findIn(activities, ActivityKey::kRange_ActivityID, id) != nullptr);
    const ObjectRef record = ASObject::make({{ActivityKey::kAttr_Type, kind}, {"activityID", id}});
    if (!unitID.empty()) record->put(ActivityKey::kAttr_UnitGUID, unitID);
    if (!unitType.empty()) record->put(ActivityKey::kAttr_UnitType, unitType);
    activities->push(record);
    return *record;
}

void City::removeActivity(const std::string& id) { removeFrom(activities, ActivityKey::kRange_ActivityID, id); }

void City::eachActivityOf(const std::string& unitID, const std::function<void(ASObject&)>& use) {
    for (const Value& activity : *activities)
        if (!unitID.empty() && activity.object()->get(ActivityKey::kAttr_UnitGUID).ToString() == unitID)
            use(*activity.object());
}

bool City::isPaused(const ASObject& activity) {
    return activity.hasOwnProperty(ActivityKey::kAttr_Paused) &&
           Convert::toBool(activity.get(ActivityKey::kAttr_Paused));
}

bool City::pause(ASObject& activity, std::int64_t now) {
    if (isPaused(activity)) return false;
    if (activity.get(ActivityKey::kAttr_Type).ToString() == "generation") {
        bank(activity, now);
    } else if (const std::int64_t start = activity.getLong(ActivityKey::kAttr_StartTime, 0); start != 0) {
        activity.put(ActivityKey::kAttr_StoredTime, std::max<std::int64_t>(0, now - start));
    }
    activity.put(ActivityKey::kAttr_Paused, true);
    return true;
}

void City::resume(ASObject& activity, std::int64_t now) {
    if (!isPaused(activity)) return;
    if (activity.get(ActivityKey::kAttr_Type).ToString() == "generation") {
        bank(activity, now);
        activity.put(ActivityKey::kAttr_ResumeTime, 0);
    } else if (activity.getLong(ActivityKey::kAttr_StartTime, 0) != 0) {
        activity.put(ActivityKey::kAttr_StartTime, now - activity.getLong(ActivityKey::kAttr_StoredTime, 0));
        activity.put(ActivityKey::kAttr_StoredTime, 0);
    }
    activity.put(ActivityKey::kAttr_Paused, false);
}

// ---- production

std::vector<ASObject*> City::workersOf(const ASObject& generation) const {
    const ZOL::CityUnitDef* type = defs.getUnitDef(generation.get(ActivityKey::kAttr_UnitType).ToString());
    std::vector<ASObject*> workers;
    for (const Value& villager : *villagers)
        if (type && std::ssize(workers) < type->maxVillagers &&
            villager.object()->get(VillagerKey::kAttr_Unit) == generation.get(ActivityKey::kAttr_UnitGUID))
            workers.push_back(villager.object());
    return workers;
}

std::int32_t City::rateOf(const ASObject& generation) const {
    const ZOL::CityUnitDef* type = defs.getUnitDef(generation.get(ActivityKey::kAttr_UnitType).ToString());
    if (!type || isPaused(generation)) return 0;
    std::vector<VillagerStats> workers;
    for (const ASObject* worker : workersOf(generation)) workers.push_back(statsOf(*worker));
    std::vector<const ZOL::StatMap*> stats;
    for (const VillagerStats& worker : workers) stats.push_back(&worker.stats);
    return Production::rate(*type, stats);
}

void City::bank(ASObject& generation, std::int64_t now) {
    bankExperience(generation, now);
    Production production = productionOf(generation);
    production.bank(now, rateOf(generation));
    generation.put(ActivityKey::kAttr_Production, production.points);
    generation.put(ActivityKey::kAttr_StartTime, production.start);
}

void City::bankExperience(const ASObject& generation, std::int64_t now) {
    const ZOL::CityUnitDef* type = defs.getUnitDef(generation.get(ActivityKey::kAttr_UnitType).ToString());
    const std::int32_t rate = rateOf(generation);
    const Production production = productionOf(generation);
    for (ASObject* worker : workersOf(generation)) {
        // Whoever sat there beyond its places has only worked since one became free.
        if (const std::int64_t since = worker->getLong(VillagerKey::kAttr_XPTime, 0); since != 0)
            addExperience(*worker, production.workerExperience(*type, rate, std::max(since, production.start), now));
        worker->put(VillagerKey::kAttr_XPTime, now);
    }
}

void City::emptyPool(ASObject& generation) {
    bankExperience(generation, now());
    generation.put(ActivityKey::kAttr_Production, 0);
    generation.put(ActivityKey::kAttr_StartTime, now());
}

void City::collect(ASObject& generation, const CityUnitDef& type) {
    if (!type.resFirstGenCookie.empty()) isFirst(type.resFirstGenCookie);
    emptyPool(generation);
}

void City::earn(std::int64_t softCurrency) {
    ZOL::RewardSet reward;
    reward.cur.setCurrency(ZOLCore::CurrencySet::CurrencyType::cSoftC, softCurrency);
    player.receive(reward);
}

// ---- people

const ZOL::VillagerDef* City::defOf(const ASObject& villager) const {
    return defs.getVillagerDef(villager.get(VillagerKey::kAttr_DefID).isNull()
                                   ? "standard"
                                   : villager.get(VillagerKey::kAttr_DefID).ToString());
}

VillagerStats City::statsOf(const ASObject& villager) const {
    ZOL::StatMap base;
    for (const std::string& stat : defs.villagerStats) base.put(stat, villager.getInteger(stat, 0));
    std::vector<std::shared_ptr<const ZOL::ItemDef>> worn;
    if (const Value& slots = villager.get(VillagerKey::kAttr_Slots); slots.isArray())
        for (const Value& item : *slots.array())
            worn.push_back(item.isNull() ? nullptr : call_.server.definitions().inventory.findItem(item.ToString()));
    return ZOL::CityRules::evaluateStats(defs, defOf(villager),
                                         defs.getArchetype(villager.get(VillagerKey::kAttr_Archetype).ToString()),
                                         villager.getInteger(VillagerKey::kAttr_CurLevel, 0), base, worn);
}

std::int32_t City::healthOf(const ASObject& villager) const {
    const std::int32_t most = statsOf(villager).maxHealth;
    return std::clamp(health->getInteger(villager.get(VillagerKey::kRange_VillagerID).ToString(), most), 0,
                      std::max(0, most));
}

void City::setHealth(ASObject& villager, std::int32_t value, std::int64_t now) {
    const std::int32_t most = std::max(0, statsOf(villager).maxHealth), after = std::clamp(value, 0, most);
    health->put(villager.get(VillagerKey::kRange_VillagerID).ToString(), after);
    if (after > 0 || isOut(villager) || villager.getLong(VillagerKey::kAttr_DeathTime, 0) != 0) return;
    assign(villager, "", now);
    villager.put(VillagerKey::kAttr_DeathTime, now);
}

void City::addExperience(ASObject& villager, std::int64_t xp) {
    const ZOL::VillagerDef* def = defOf(villager);
    const std::int64_t limit =
        def ? def->getXPForLevel(def->getMaxLevelForTraining(villager.getInteger(VillagerKey::kAttr_Rank, 0))) : 0;
    villager.put(VillagerKey::kAttr_XP, std::min(villager.getLong(VillagerKey::kAttr_XP, 0) + xp, limit));
}

void City::assign(ASObject& villager, const std::string& unitID, std::int64_t now) {
    if (!unitID.empty()) refuseUnlessAtHome(villager);
    const Value id = villager.get(VillagerKey::kRange_VillagerID);
    const auto each = [&](const std::string& unitOf, const auto& change) {
        eachActivityOf(unitOf, [&](ASObject& activity) {
            const std::string kind = activity.get(ActivityKey::kAttr_Type).ToString();
            const ArrayRef workers = listIn(activity, ActivityKey::kAttr_Villagers);
            const auto busy = [&] { return workers->length() > 0 ? workers->get(0) : Value(); };
            const Value before = busy();
            if (kind == "generation") bank(activity, now);
            change(*workers);
            // What one has begun isn't another's.
            const bool isTask = kind == "healing" || kind == "training" || kind == "recycling";
            if (isTask && busy() != before) activity.put(ActivityKey::kAttr_StartTime, 0);
        });
    };
    each(villager.get(VillagerKey::kAttr_Unit).ToString(), [&](ASArray& workers) { workers.remove(id); });
    each(unitID, [&](ASArray& workers) { workers.push(id); });
    villager.delete_(VillagerKey::kAttr_Unit);
    villager.delete_(VillagerKey::kAttr_UnitType);
    if (!unitID.empty()) {
        villager.put(VillagerKey::kAttr_Unit, unitID);
        villager.put(VillagerKey::kAttr_UnitType, typeOf(unit(unitID)).id);
    }
    villager.put(VillagerKey::kAttr_XPTime, now);
    villager.put(VillagerKey::kAttr_AssignTime, now);
}

void City::removeVillager(const std::string& id, std::int64_t now) {
    ASObject& leaving = villager(id);
    refuseIfOut(leaving);
    assign(leaving, "", now);
    removeFrom(villagers, VillagerKey::kRange_VillagerID, id);
    health->delete_(id);
}

bool City::isFirst(std::string_view cookie) {
    if (hasCookie(cookie)) return false;
    addCookie(cookie, Date::currentTimeSecs());
    return true;
}

// ---- resources

void City::takeResources(const Value& response, std::int64_t now) {
    if (!response.isObject()) return;
    const auto put = [this](const char* map, std::string_view resource, std::int64_t value) {
        if (!data->get(map).isObject()) data->put(map, ASObject::make());
        data->get(map).object()->put(resource, value);
    };
    for (const auto& [resource, change] : *response.object()) {
        if (!change.isObject()) throw BadRequest{"no such change"};
        if (!defs.resourceDefs.find(resource)) continue; // an update has taken it out
        const std::int64_t most = std::clamp<std::int64_t>(change.object()->getLong("maxval", 0), 0, roomFor(resource));
        // Stores that have just shrunk are cut with the next second that the client counts.
        const std::int64_t amount = std::min(change.object()->getLong("newval", 0), most);
        if (amount < 0) throw BadRequest{"no such amount"};
        put("res", resource, amount);
        put("refA", resource, amount);
        put("refT", resource, now);
        put("refCT", resource, change.object()->getLong("xtime", 0));
        put("resM", resource, most);
    }
}

std::int32_t City::nextPairedRand() {
    const std::int32_t next = ZOL::CityRules::nextLCG(data->getInteger(CityKey::kCityAttr_PairedRand, 0));
    data->put(CityKey::kCityAttr_PairedRand, next);
    return next;
}

} // namespace localserver
