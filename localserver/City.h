// One account's city, as the client's commands change it. The records are those of the login reply. Nothing is stored
// before save().
#pragma once

#include "city/defs/CityRules.h"
#include "localserver/Player.h"
#include "localserver/QuestBook.h"
#include "net/ServerKeys.h"

#include <functional>
#include <string>
#include <vector>

namespace localserver {

// By which its records are read and written.
using ActivityKey = ZOL::Server::DBActivities;
using VillagerKey = ZOL::Server::DBVillagers;
using CityKey = ZOL::Server::DBUser;
using UnitKey = ZOL::Server::DBCity;

class City {
public:
    // Who sends the command. Accounts that are older than the city get one.
    explicit City(Call& call);
    void save();

    // The first city of an account: its clocks begin now.
    static void begin(Accounts& accounts, const std::string& account, const QuenCore::ASObject& fresh,
                      std::int64_t now);

    // Every city is attacked now and then. Does nothing for one that knows this already.
    static void awaitAttacks(Accounts& accounts, const std::string& account, std::int64_t now);
    // Battles for the city cost nothing, so each attack pays only its first one and its first victory. False when this
    // is neither, or nobody attacks.
    static bool claimDefence(Accounts& accounts, const std::string& account, std::int32_t stars);

    // ---- time. The city has a clock of its own, as calls are on their way for a while and phones' clocks differ. It
    // is never further than kOnItsWay from the server's, but for who had no line, and never runs back.
    std::int64_t now() const;
    std::int64_t timeOf(const char* argument = "time"); // when the client did what it tells, which is now
    std::int64_t possibleTime(std::int64_t told) const; // the same for one of several, after which goOn() is due
    void goOn(std::int64_t time);
    // Whatever takes until then is over; refused when it can't be. Where only the client can know so yet, the city's
    // clock moves on to that time: so none is lent twice.
    void await(std::int64_t end);

    // Refused when there is none.
    QuenCore::ASObject& unit(const std::string& id);
    QuenCore::ASObject& villager(const std::string& id);   // one of the city's people
    QuenCore::ASObject& atHome(const std::string& id);     // the same, and refused for the dead and whoever is out
    QuenCore::ASObject& anybody(const std::string& id);    // who waits at the gate too
    QuenCore::ASObject& activityOf(std::string_view kind); // that the command names; refused for any other kind
    QuenCore::ASObject& anyActivity();                     // the same for whoever asks for its kind himself
    const ZOL::CityUnitDef& typeOf(const QuenCore::ASObject& unit) const;

    // Refused when the city lacks people or research for it.
    template<class Wanted>
    void need(const Wanted& wanted) const {
        const auto hasResearch = [this](const std::string& id) { return research->hasOwnProperty(id); };
        refuse(ZOL::CityRules::unmetNeed(wanted, data->getInteger("vmx", 0), hasResearch), wanted.id);
    }

    // ---- buildings
    void buildUnit(const std::string& type, std::int32_t x, std::int32_t z, std::int32_t variation, std::int32_t region,
                   std::int64_t now);
    void finishUnit(const std::string& id, std::int64_t now); // with the activities that it has for good
    void upgradeUnit(const std::string& id);                  // by one level
    void removeUnit(const std::string& id, std::int64_t now);
    // What an update has taken out stays on record and counts for nothing, as in the client.
    template<class Use>
    void eachKnownUnit(const Use& use) const {
        for (const auto& [id, unit] : *units)
            if (const auto* type = defs.getUnitDef(unit.object()->get(UnitKey::kAttr_UnitType).ToString())) use(*type);
    }
    std::int32_t countUnits(const std::string& type) const;
    bool isBeingBuilt(const std::string& unitID) const;

    // ---- activities
    // With the id that the client has made for it. Refused where the same is going on already, and for want of
    // builders.
    QuenCore::ASObject& addActivity(const char* kind, const std::string& unitID, const std::string& unitType);
    void removeActivity(const std::string& id);
    static bool isPaused(const QuenCore::ASObject& activity);
    bool pause(QuenCore::ASObject& activity, std::int64_t now); // false when it was already
    void resume(QuenCore::ASObject& activity, std::int64_t now);
    // Of each activity in this building.
    void eachActivityOf(const std::string& unitID, const std::function<void(QuenCore::ASObject&)>& use);

    // ---- people
    ZOL::CityRules::VillagerStats statsOf(const QuenCore::ASObject& villager) const;
    std::int32_t healthOf(const QuenCore::ASObject& villager) const;
    void setHealth(QuenCore::ASObject& villager, std::int32_t health, std::int64_t now); // at 0 he dies
    void addExperience(QuenCore::ASObject& villager, std::int64_t xp);
    const ZOL::VillagerDef* defOf(const QuenCore::ASObject& villager) const;
    // An empty building: nowhere. Only who is at home can work anywhere.
    void assign(QuenCore::ASObject& villager, const std::string& unitID, std::int64_t now);
    void removeVillager(const std::string& id, std::int64_t now);
    std::int32_t mostVillagers() const { return buildingTotals().people; }
    std::vector<QuenCore::ASObject*> workersOf(const QuenCore::ASObject& generation) const; // no more than it has room

    // ---- production
    std::int32_t rateOf(const QuenCore::ASObject& generation) const; // 0 while it stands still
    void bank(QuenCore::ASObject& generation, std::int64_t now);
    void bankExperience(const QuenCore::ASObject& generation, std::int64_t now); // of the workers
    void emptyPool(QuenCore::ASObject& generation);
    void collect(QuenCore::ASObject& generation, const ZOL::CityUnitDef& type); // which may give more the first time
    void earn(std::int64_t softCurrency);

    // ---- resources: {resource: {"newval", "xtime", "maxval"}}, as the client has counted them
    void takeResources(const QuenCore::Value& response, std::int64_t now);
    std::int64_t roomFor(std::string_view resource) const { return buildingTotals().stores[resource]; }
    std::int32_t nextPairedRand();

    void updateQuests(); // after anything that one of them may count

    // What happens once. The client keeps these by itself too, and tells nobody.
    bool hasCookie(std::string_view cookie) const { return cookies->hasOwnProperty(cookie); }
    void addCookie(std::string_view cookie, std::int64_t now) { cookies->put(cookie, now); }
    bool isFirst(std::string_view cookie); // and from now on no more

    const ZOL::CityTables& defs;
    Player player;
    QuestBook quests;
    QuenCore::ObjectRef data; // the numbers
    QuenCore::ObjectRef units, research, health, cookies;
    QuenCore::ArrayRef villagers, activities;

private:
    static void refuse(ZOL::CityRules::Need lacking, const std::string& wanted);
    void needBuilder() const;
    bool isKnown(const QuenCore::ASObject& activity) const; // what it is about hasn't been taken out
    bool isOut(const QuenCore::ASObject& villager) const;   // on a trip
    void refuseIfOut(const QuenCore::ASObject& villager) const;
    void refuseUnlessAtHome(const QuenCore::ASObject& villager) const;
    ZOL::CityRules::BuildingTotals buildingTotals() const;
    void recalcCapacity();
    void recalcWorth();
    std::int64_t countFor(const std::string& condition) const; // of a quest

    Call& call_;
};

} // namespace localserver
