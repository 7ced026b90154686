// The city's buildings, resources and people.
#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Date.h"
#include "localserver/City.h"
#include "localserver/Commands.h"

namespace localserver {

using namespace QuenCore;
using ZOL::CityUnitDef;
using ZOL::CostSet;

namespace {

constexpr std::int32_t kMostCells = 1000; // away from the middle

std::int32_t cellOf(Call& call, const char* name) {
    const std::int64_t cell = call.number(name);
    if (std::abs(cell) > kMostCells) throw BadRequest{"no such place"};
    return static_cast<std::int32_t>(cell);
}

const CityUnitDef& kindOf(const City& city, const std::string& id) {
    const CityUnitDef* type = city.defs.getUnitDef(id);
    if (!type) throw Refused{"there is no kind of building " + id};
    return *type;
}

// ---- buildings

Value initUnits(Call& call) {
    City(call).save(); // which has them
    return ok();
}

Value addBuilding(Call& call) {
    City city(call);
    const CityUnitDef& type = kindOf(city, call.name("unitType"));
    if (!type.buildable) throw Refused{type.id + " can't be built"};
    city.need(type);
    const std::int32_t similar = city.countUnits(type.type);
    if (type.maxBuildingCount >= 1 && similar >= type.maxBuildingCount) throw Refused{"no more of " + type.type};
    const std::int64_t now = city.timeOf();
    if (const std::string& cookie = type.freeFirstBuildCookie; !cookie.empty() && !city.hasCookie(cookie))
        city.addCookie(cookie, now); // and it costs nothing
    else
        city.player.pay(ZOL::CityRules::unitBuildCost(type, similar));
    city.buildUnit(type.id, cellOf(call, "x"), cellOf(call, "z"), static_cast<std::int32_t>(call.number("v")), 0, now);
    city.takeResources(call.json("res"), now);
    city.save();
    return ok();
}

Value buildTempUnit(Call& call) {
    City city(call);
    const std::string id = call.name("id");
    for (const ZOL::TempCityUnitDef& forced : city.defs.forcedUnits) {
        if (forced.id != id || city.units->hasOwnProperty(id)) continue;
        city.player.pay(kindOf(city, forced.t).cost);
        const std::int64_t now = city.timeOf();
        city.units->put(
            id,
            ASObject::make({{UnitKey::kAttr_UnitType, forced.t}, {"x", forced.x}, {"z", forced.z}, {"r", forced.r}}));
        city.finishUnit(id, now);
        city.takeResources(call.json("res"), now);
        city.save();
        return ok();
    }
    throw Refused{"nothing is to be built at " + id};
}

Value moveBuilding(Call& call) {
    City city(call);
    ASObject& unit = city.unit(call.name("unit"));
    unit.put("x", cellOf(call, "x"));
    unit.put("z", cellOf(call, "z"));
    city.save();
    return ok();
}

Value upgradeBuilding(Call& call) {
    City city(call);
    const std::string id = call.name("unitGUID");
    const CityUnitDef* next = city.typeOf(city.unit(id)).nextLevel;
    if (!next) throw Refused{id + " is at its last level"};
    city.need(*next);
    city.player.pay(next->cost);
    const std::int64_t now = city.timeOf();
    if (next->buildTime <= 0)
        city.upgradeUnit(id);
    else
        city.addActivity("upgrade_building", id, next->id).put(ActivityKey::kAttr_StartTime, now);
    city.save();
    return ok();
}

Value clearDebris(Call& call) {
    City city(call);
    const std::string id = call.name("unitGUID");
    const CityUnitDef& type = city.typeOf(city.unit(id));
    if (!type.hasSubType(CityUnitDef::kType_Debris)) throw Refused{id + " is no debris"};
    city.need(type);
    city.player.pay(type.cost);
    const std::int64_t now = city.timeOf();
    if (type.buildTime <= 0)
        city.removeUnit(id, now);
    else
        city.addActivity("clear_debris", id, type.id).put(ActivityKey::kAttr_StartTime, now);
    city.save();
    return ok();
}

Value clearRubble(Call& call) {
    City city(call);
    const std::int32_t stage = city.data->getInteger(CityKey::kCityAttr_CityStage, 0);
    const ZOL::TempCityUnitDef* rubble = city.defs.getCityRubble(stage);
    if (!rubble || call.number("stage") != stage) throw Refused{"this rubble can't be cleared now"};
    const CityUnitDef& type = kindOf(city, rubble->t);
    city.need(type);
    city.player.pay(type.cost);
    if (type.buildTime <= 0) {
        city.data->put(CityKey::kCityAttr_CityStage, stage + 1);
    } else {
        ASObject& activity = city.addActivity("clear_rubble", "", type.id);
        activity.put(ActivityKey::kAttr_StartTime, city.timeOf());
        activity.put(ActivityKey::kAttr_Level, stage + 1);
    }
    city.save();
    return ok();
}

Value demolishBuilding(Call& call) {
    City city(call);
    const std::string id = call.name("unitGUID");
    const CityUnitDef& type = city.typeOf(city.unit(id));
    if (!type.removable) throw Refused{id + " stays"};
    ZOL::RewardSet refund;
    refund.cur = type.refund;
    city.removeUnit(id, city.timeOf());
    city.player.receive(refund);
    city.save();
    return ok();
}

// ---- resources

Value takeSnapshot(Call& call) {
    City city(call);
    const std::int64_t now = city.timeOf();
    city.takeResources(call.json("res"), now);
    city.data->put(CityKey::kCityAttr_LastResolveTime, now);
    city.save();
    return ok();
}

Value setResRefPoint(Call& call) {
    City city(call);
    const std::string type = call.name("type");
    const ObjectRef change = ASObject::make(
        {{"newval", call.number("amount")}, {"xtime", call.number("crossTime")}, {"maxval", call.number("maxval")}});
    call.expectKey(type);
    city.takeResources(ASObject::make({{type, change}}), city.timeOf());
    city.save();
    return ok();
}

Value awardRes(Call& call) {
    City city(call);
    city.takeResources(call.json("res"), city.timeOf());
    city.save();
    return ok();
}

Value consumeInventoryRes(Call& call) {
    City city(call);
    CostSet used;
    used.items = itemsOf(call, "items");
    city.player.pay(used);
    city.takeResources(call.json("res"), city.timeOf());
    city.save();
    return ok();
}

Value setResourceEnabled(Call& call) {
    City city(call);
    const std::string* cookie = city.defs.resEnabledCookie.find(call.name("type"));
    if (!cookie) return ok();
    city.addCookie(*cookie, city.timeOf());
    city.save();
    return ok();
}

// Buildings with the times at which they were switched on, or, below 0, off. One that is switched twice is there twice.
Value setUnitPower(Call& call) {
    City city(call);
    const Value units = call.json("units"), times = call.json("times");
    constexpr std::int32_t kMost = 1000; // what runs short switches each building once
    if (!units.isArray() || !times.isArray() || units.array()->length() != times.array()->length() ||
        units.array()->length() > kMost)
        throw BadRequest{"each building needs its time"};
    const ObjectRef kinds = call.server.definitions().activityKinds;
    for (std::int32_t i = 0; i < units.array()->length(); i++) {
        const std::string unit = units.array()->get(i).ToString();
        const std::int64_t told = Convert::toInt64(times.array()->get(i)), time = city.possibleTime(std::abs(told));
        city.goOn(time); // never back: else switching off later than on again would win time
        city.eachActivityOf(unit, [&](ASObject& activity) {
            const Value& kind = kinds->get(activity.get(ActivityKey::kAttr_Type).ToString());
            if (!kind.isObject() || kind.object()->get("requirePower") != Value(true)) return;
            if (told > 0)
                city.resume(activity, time);
            else if (!city.pause(activity, time))
                activity.delete_(ActivityKey::kAttr_ResumeTime); // without power no rest ends by itself
        });
    }
    city.save();
    return ok();
}

// ---- people

Value setVillagerHealth(Call& call) {
    City city(call);
    const Value health = call.json("healthData");
    if (!health.isObject()) throw BadRequest{"the health is no object"};
    for (const Value& entry : *city.villagers) { // who has been sent away since is none of them
        const ASObject& villager = *entry.object();
        const std::string id = villager.get(VillagerKey::kRange_VillagerID).ToString();
        if (health.object()->hasOwnProperty(id)) // hunger makes nobody better
            city.health->put(id, std::min(health.object()->getInteger(id, 0), city.healthOf(villager)));
    }
    city.save();
    return ok();
}

Value assigned(std::int64_t time) { return ASObject::make({{"ret", "ok"}, {"res", "ok"}, {"assignTime", time}}); }

Value assignVillager(Call& call) {
    City city(call);
    ASObject& villager = city.villager(call.name("villager"));
    const std::int64_t now = city.timeOf("assignTime");
    city.assign(villager, call.name("unitGUID"), now);
    city.save();
    return assigned(now);
}

Value unassignVillager(Call& call) {
    City city(call);
    const std::int64_t now = city.timeOf("assignTime");
    city.assign(city.villager(call.name("villager")), "", now);
    city.save();
    return assigned(now);
}

Value swapVillagers(Call& call) {
    City city(call);
    ASObject &one = city.villager(call.name("villager1")), &other = city.villager(call.name("villager2"));
    const auto placeOf = [&city](const ASObject& villager) { // none in a building that an update has taken out
        const std::string type = villager.get(VillagerKey::kAttr_UnitType).ToString();
        return city.defs.getUnitDef(type) ? villager.get(VillagerKey::kAttr_Unit).ToString() : "";
    };
    const std::string place1 = placeOf(one), place2 = placeOf(other);
    const std::int64_t now = city.timeOf("assignTime");
    city.assign(one, place2, now);
    city.assign(other, place1, now);
    city.save();
    return assigned(now);
}

Value removeVillager(Call& call) { // sent away, or buried
    City city(call);
    city.removeVillager(call.name("villager"), city.possibleTime(Date::currentTimeSecs()));
    city.save();
    return ok();
}

Value reviveVillager(Call& call) {
    City city(call);
    ASObject& villager = city.anybody(call.name("villager"));
    const ZOL::VillagerDef* def = city.defOf(villager);
    if (!def || villager.getLong(VillagerKey::kAttr_DeathTime, 0) == 0) throw Refused{"he isn't dead"};
    city.player.pay(ZOL::CityRules::reviveCost(city.defs, def, villager.getInteger(VillagerKey::kAttr_CurLevel, 0),
                                               villager.getInteger(VillagerKey::kAttr_Rarity, 0)));
    villager.put(VillagerKey::kAttr_DeathTime, 0);
    city.setHealth(villager, city.defs.villagerRevivalHealth, city.timeOf());
    city.save();
    return ok();
}

Value setVillagerName(Call& call) {
    City city(call);
    city.villager(call.name("villager")).put("name", call.name("name"));
    city.save();
    return ok();
}

// What has been done where he works until now.
void bankWorkOf(City& city, const ASObject& villager) {
    city.eachActivityOf(villager.get(VillagerKey::kAttr_Unit).ToString(), [&](ASObject& activity) {
        if (activity.get(ActivityKey::kAttr_Type).ToString() == "generation") city.bank(activity, city.now());
    });
}

Value levelUpVillager(Call& call) {
    City city(call);
    ASObject& villager = city.villager(call.name("villager"));
    const ZOL::VillagerDef* def = city.defOf(villager);
    const std::int32_t before = villager.getInteger(VillagerKey::kAttr_CurLevel, 0);
    city.timeOf();
    bankWorkOf(city, villager);
    // His game's clock may have gone back by some seconds, which he has then worked twice. He keeps the experience that
    // he has, so each level comes a minute early at most.
    constexpr std::int64_t kMoment = 60;
    const std::int64_t xp = std::min(call.number("xp"), villager.getLong(VillagerKey::kAttr_XP, 0) + kMoment);
    const std::int32_t after = def ? def->getLevelForXP(xp) : before;
    if (after <= before) throw Refused{"he lacks the experience"};
    villager.put(VillagerKey::kAttr_CurLevel, after);
    city.earn(ZOL::CityRules::levelUpReward(city.defs, before, after));
    city.save();
    return ok();
}

Value equipVillagerItem(Call& call) {
    City city(call);
    ASObject& villager = city.villager(call.name("villagerID"));
    const std::string item = call.name("item");
    const std::int64_t slot = call.number("slot");
    const ZOL::VillagerDef* def = city.defOf(villager);
    const auto* slots = def ? def->getSlotTypes(villager.getInteger(VillagerKey::kAttr_Rarity, 0)) : nullptr;
    if (!slots || slot < 0 || slot >= std::ssize(*slots) ||
        !call.server.definitions().item(item).isValidForSlot((*slots)[static_cast<std::size_t>(slot)]))
        throw Refused{item + " doesn't fit there"};
    CostSet used;
    used.items->put(item, 1);
    city.player.pay(used);
    city.timeOf();
    bankWorkOf(city, villager);
    const std::int32_t health = city.healthOf(villager), most = city.statsOf(villager).maxHealth;
    if (!villager.get(VillagerKey::kAttr_Slots).isArray()) villager.put(VillagerKey::kAttr_Slots, ASArray::make());
    villager.get(VillagerKey::kAttr_Slots).array()->put(static_cast<std::int32_t>(slot), item);
    city.setHealth(villager, health + std::max(0, city.statsOf(villager).maxHealth - most), city.timeOf());
    city.save();
    return ok();
}

Value applyVillagerXPItems(Call& call) {
    City city(call);
    CostSet used;
    used.items = itemsOf(call, "items");
    ASObject& villager = city.villager(call.name("villagerID"));
    city.player.pay(used);
    for (const auto& [name, count] : *used.items)
        city.addExperience(villager, call.server.definitions().item(name).villagerXP * Convert::toInt64(count));
    city.save();
    return ok();
}

} // namespace

const std::vector<Command> cityCommands = {
    {"city/initunits", true, initUnits},
    {"city/addbuilding2", true, addBuilding},
    {"city/buildtempunit", true, buildTempUnit},
    {"city/movebuilding", true, moveBuilding},
    {"city/upgradebuilding", true, upgradeBuilding},
    {"city/cleardebris", true, clearDebris},
    {"city/clearrubble", true, clearRubble},
    {"city/demolishbuilding", true, demolishBuilding},
    {"city/catchup", true, takeSnapshot},
    {"city/resourcesnapshot", true, takeSnapshot},
    {"city/setresrefpoint", true, setResRefPoint},
    {"city/awardres", true, awardRes},
    {"city/consumeinventoryres", true, consumeInventoryRes},
    {"city/setresourceenabled", true, setResourceEnabled},
    {"city/setunitpower", true, setUnitPower},
    {"city/setvillagerhealth", true, setVillagerHealth},
    {"city/assignvillager", true, assignVillager},
    {"city/unassignvillager", true, unassignVillager},
    {"city/swapvillagers", true, swapVillagers},
    {"city/dismissvillager", true, removeVillager},
    {"city/clearvillager", true, removeVillager},
    {"city/revivevillager", true, reviveVillager},
    {"city/setvillagername", true, setVillagerName},
    {"city/levelupvillager", true, levelUpVillager},
    {"city/equipvillageritem", true, equipVillagerItem},
    {"city/applyvillagerxpitems", true, applyVillagerXPItems},
};

} // namespace localserver
