// The player's city as the client knows it: buildings, people, resources, and whatever takes time. Screens and the
// scene call its operations and listen to its events; it never calls them.
//
// An operation checks, charges the price, changes this copy, raises its events and tells the server, in this order. The
// server's answer changes nothing, unless it refuses: then the game starts over with what the server has.
//
// Amounts of resources are in thousandths (CityDefs::resourceUnitScale), times in the server's seconds.
#pragma once

#include "city/activities/Activity.h"
#include "city/defs/CityRules.h"
#include "city/state/CityDefs.h"
#include "city/state/CityEvent.h"
#include "city/state/UserCityDef.h"
#include "city/state/Villager.h"
#include "core/Log.h"
#include "core/Promise.h"
#include "core/WhileAlive.h"
#include "net/Gateway.h"
#include "player/User.h"

#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace ZOL {

enum class CityActionResult : std::int32_t {
    Ok,
    InvalidUnit,
    VillagerBusy,
    VillagerDead,
    InventoryFull,
    PopulationFull,
    PopulationLow,
    DuplicateAction,
    AlreadyResearched,
    UnitBusy,
    NoFreeBuilders,
    NeedResearch,
    CostFailed,
    BlockMode,
    Unpowered,
    ResourceLow,
};

// For CityContext::buy.
inline Value refusal(CityActionResult result) { return result == CityActionResult::Ok ? Value() : Value::box(result); }

using ResourceMap = ASMap<std::string, std::int64_t>; // by a resource's id

struct CityData {
    ResourceMap resources, maxResources;
    // What the server was told last: amount and time, and since when the amount is below the minimum (0: it isn't).
    ResourceMap resourceRefAmount, resourceRefTime, resourceRefCrossoverTime;
    ResourceMap minResources;
    ResourceMap nextMinResourcesDown, nextMinResourcesUp; // where one consumer more loses or regains power
    std::int64_t lastResolveTime = 0;                     // settled with the server up to then
    std::int32_t cityStage = 0;
    std::int32_t pairedRand = 0; // of the numbers that the server draws too
    std::int32_t maxVillagerCount = 0;
    std::int64_t buildingMetaScore = 0, villagerMetaScore = 0, persistentMetaScore = 0;
};

// How a command is logged when it is answered.
struct CityCommand {
    const char *name, *success, *failure;
    bool failureIsError = false;
};

class CityContext : public std::enable_shared_from_this<CityContext> {
public:
    static constexpr const char* kStorageType = "cs_item";

    // ---- loading (CityContext.cpp)
    void initUserData(UserData* inUserData) { user = inUserData; }
    // From the login's whole record. What can't be used in it is left out and logged; a layout that can't be read at
    // all ends the game in progress.
    void setFromJSONObject(const ASObject& serverData);
    void initUnits(); // tells the server of a city that begins with the data's units, once
    void recalcVillagerCount();
    Inventory& inventory() const { return *user->inventory; }
    ZOLCore::CurrencyData& currency() const { return user->currency; }
    std::int32_t morale() const;
    bool hasEnoughCurrency(const CurrencySet& cs) const { return user->hasEnoughCurrency(cs); }
    bool canAffordCostSet(const CostSet& costSet) const { return user->canAffordCostSet(costSet, false); }

    // ---- talking to the server, paying (CityCommands.cpp)
    using OnReply = std::function<void(const ASObject& reply)>; // not for a refusal
    // The player's id goes first. `guids`: ids that the action has made. Health and power go before, as the server
    // checks by them.
    void send(const CityCommand& command, CallArgs args, std::vector<SGuid> guids = {}, OnReply onReply = {});
    void gatewayCall(std::string command, CallArgs args = {}, Gateway::CompleteCallback onSuccess = {},
                     Gateway::CompleteCallback onFail = {}, std::vector<SGuid> guids = {});
    // Charges the price and applies the change. The player may first be asked to buy what is missing, so `refusal`
    // (null: go on) is asked before and after. When it refuses, or `apply` gives false, he has his money back and the
    // promise is rejected with the refusal.
    PromisePtr buy(const CostSet& cost, std::function<Value()> refusal, std::function<bool()> apply);
    PromisePtr doCurrencyTransaction(const CurrencySet& cs, bool subtract, bool failOnZero = false) {
        return user->doCurrencyTransaction(cs, subtract, failOnZero);
    }
    void earnSoftCurrency(std::int64_t amount, const VillagerPtr& villager, const CityUnitPtr& unit);
    static void playSound(const std::string& name);

    // ---- events (CityBus.cpp). `method` is a member function of the owner, or a function that gets him too. Listeners
    // are called in their order, at once; one that is removed meanwhile moves those behind it up.
    template<class Owner, class Method>
    bool addEventListener(std::string_view eventName, Owner* owner, Method method, std::string_view condition = {});
    template<class Owner, class Method>
    bool removeEventListener(std::string_view eventName, Owner* owner, Method method) {
        return removeListener(eventName, CityListener::key(owner, method));
    }
    template<class Event>
    void dispatchEvent(Event&& evt, std::string_view condition = {}) {
        CityEvent::validateEventType(evt.eventName, std::remove_cvref_t<Event>::kClass);
        deliver(evt, condition);
    }
    void removeAllEventListeners(std::string_view eventName);
    void dumpEventListeners() const; // logs those that were left behind

    // ---- activities, block modes, the frame (CityActivities.cpp)
    ActivityPtr createActivityFromObject(const ASObject& activityObj); // null for an unknown kind
    bool registerActivity(const ActivityPtr& activity);
    bool removeActivity(const SGuid& activityID);
    void update(std::int64_t curTimeSecs); // each new second
    void updateActivities(std::int64_t curTimeSecs);
    template<class T>
    std::shared_ptr<T> findActivityForUnit(const SGuid& unitGUID) const;
    template<class T>
    std::shared_ptr<T> findActivityOfType() const;
    std::vector<ActivityPtr> getActivitiesForUnit(const SGuid& unitGUID) const;
    template<class T>
    std::vector<std::shared_ptr<T>> activitiesOfType() const;
    // Seconds; -1 when there is none.
    template<class T>
    std::int64_t getTimeToNextActivityFinish() const;
    std::int64_t getTimeToNextScavengingFinish() const;
    std::int64_t getTimeToNextResearchFinish() const;
    std::int64_t getTimeToNextTrainingFinish() const;
    std::int64_t getTimeToNextHealingFinish() const;
    std::int64_t getTimeToNextRecyclingFinish() const;
    std::int64_t getTimeToNextDefendStart() const;
    std::int64_t getTimeToNextDefendFinish() const;
    std::int64_t getTimeToNextReliefStart() const;
    std::int64_t getTimeToNextReliefFinish() const;
    // While a mode runs, resources stand still and most actions refuse. One at a time; without an end time it ends by
    // endBlockMode alone.
    bool startBlockMode(CityBlockMode blockMode, std::int64_t endTimeSecs);
    bool endBlockMode();
    bool hasBlockMode() const { return _blockMode != CityBlockMode::None; }
    CityBlockMode getGameEvent() const { return _blockMode; }
    std::int64_t getBlockModeEndTime() const { return _blockModeEndTime; } // 0: it ends by endBlockMode
    void addSelfListeners();
    void removeSelfListeners();
    std::int32_t getDefendEventCount() const;
    void setDefendEventOutcome(std::int32_t outcome);
    std::string getDefendEventOutcomeMessage() const;

    // ---- resources (CityResources.cpp). `resourceResponse` collects for the server what has changed; it may be null.
    std::int32_t calcBuildingConsumption(std::string_view resourceType, bool onlyActive) const; // a second, as below
    std::int32_t calcVillagerConsumption(std::string_view resourceType, bool onlyActive) const;
    std::int64_t getResourceConsumptionRate(std::string_view resourceName, bool onlyActive) const;
    std::int64_t getResourceConsumptionPerMin(std::string_view resourceName, bool onlyActive) const; // as shown
    std::int64_t getResourceProductionRate(std::string_view resourceName) const;                     // likewise
    ResourceMap getResourceConsumption(std::int64_t cycles, bool onlyActive) const;
    ResourceMap getResourceDeltas() const;
    ResourceMap getResourcesCollectable() const; // buildings that can be collected, by type
    ResourceMap getResourceStocks() const;       // below 0: too little is there; above: hardly any more fits
    ResourceMap getResourceMaxes() const { return buildingTotals().stores; }
    void recalcResourceMaxes() { cityData.maxResources = getResourceMaxes(); }
    void recalcMinimumResourceReqs();
    bool isResourceEnabled(std::string_view resourceType) const;
    void setResourceEnabled(const std::string& resourceType);
    void setAllResourcesEnabled();
    void addCityResource(const std::string& resourceName, std::int64_t amount, std::int64_t time, bool updateRefPoint,
                         bool updateServer, ASObject* resourceResponse);
    void addCityResources(const ResourceMap& resourceDelta, std::int32_t factor, std::int64_t time, bool updateRefPoint,
                          bool updateServer, ASObject* resourceResponse);
    void setCityResource(const std::string& resourceName, std::int64_t amount, bool updateServer);
    void addInitialResources(const CityUnitPtr& unit, bool updateServer, ASObject* resourceResponse);
    void updateResourceRefPoint(const std::string& resourceType, std::int64_t time, bool updateServer);
    bool needToUpdateCrossover(const std::string& resourceName) const;
    // Each new second, before update(). An absence counts shorter, and only up to a limit.
    void updateResources(std::int64_t resolveTimeSecs, bool online);
    void catchup(std::int64_t resolveTimeSecs); // from the server's last state to now
    void resumeSession(std::int64_t resolveTimeSecs);
    void finishSession(std::int64_t resolveTimeSecs) { _resourceSnapshot(resolveTimeSecs, false); }

    // ---- shortages (CityShortages.cpp)
    std::vector<CityUnitPtr> getConsumptionBuildings(std::string_view resourceName, bool powered) const;
    std::vector<CityUnitPtr> getConsumptionGenerationBuildings(std::string_view resourceName) const;
    // By the distance to the nearest generator: 1 gives the furthest consumer, -1 the closest.
    CityUnitPtr getDistWeightedConsumptionBuilding(std::string_view resourceName, bool powered,
                                                   std::int32_t furthestWeight) const;
    void recalcAverageHealth();
    bool changeVillagerHealth(const SGuid& villagerID, std::int32_t changeHp, std::int64_t time, bool external);
    static std::int32_t nextLCG(std::int32_t state);
    std::int32_t nextPairedRand(); // the server draws the same, in the same order

    // ---- buildings (CityBuildings.cpp)
    bool unitIsConstructing(const SGuid& unitGUID) const;
    CityRules::BuildingTotals buildingTotals() const;
    std::int32_t getTotalBuilders() const { return buildingTotals().builders; }
    std::int32_t getOccupiedBuilders() const;
    std::int32_t getFreeBuilders() const { return getTotalBuilders() - getOccupiedBuilders(); }
    bool atMaxBuildings(const CityUnitDef& unitDef) const;
    CostSet getUnitBuildCost(const CityUnitDef& unitDef) const;
    CostSet _getUnitBuildCost(const CityUnitDef& unitDef, std::int32_t similarCount) const;
    std::int32_t getMaxVillagers() const { return buildingTotals().people; }
    bool isCityFull() const { return villagers.size() >= getMaxVillagers(); }
    ASMap<std::string, std::int32_t> getBuildingSpace() const;   // free places, by unit type
    ASMap<std::string, std::int32_t> getUpgradableUnits() const; // that he can pay for now, likewise
    bool canBuildUnit(const CityUnitDef& unitDef) const;         // another one, now
    CityActionResult canUpgradeCityUnit(const SGuid& unitGUID) const;
    CityActionResult canClearDebris(const SGuid& unitGUID) const;
    CityActionResult canClearRubble(const SGuid& unitGUID) const;
    CityActionResult canDemolishCityUnit(const SGuid& unitGUID) const;
    void createBuildUnitActivities(std::vector<SGuid>* guids, const SGuid& unitGUID, const CityUnitDef& unitDef,
                                   std::int64_t curTimeSecs, ASObject* resourceResponse);
    PromisePtr cityCreateTemporaryUnit(const SGuid& unitGUID, const CityUnitDef& unitDef);
    bool moveCityUnit(const SGuid& unitGUID, std::int32_t newX, std::int32_t newZ);
    PromisePtr upgradeCityUnit(const SGuid& unitGUID);
    PromisePtr clearDebris(const SGuid& unitGUID);
    PromisePtr clearRubble(const SGuid& unitGUID);
    CityActionResult demolishCityUnit(const SGuid& unitGUID);
    // When the time is up.
    void cityUnitBuildComplete(std::vector<SGuid>* guids, const SGuid& unitGUID, std::int64_t curTimeSecs,
                               ASObject* resourceResponse);
    void cityUnitUpgradeComplete(const SGuid& unitGUID, std::int64_t curTimeSecs);
    void cityDebrisClearComplete(const SGuid& unitGUID);
    void cityRubbleClearComplete(std::int32_t nextCityStage);
    bool removeCityUnit(const SGuid& unitGUID);
    std::vector<ActivityPtr> createActivitiesForUnit(std::vector<SGuid>* guids, const SGuid& unitGUID,
                                                     const CityUnitDef& unitDef, std::int64_t curTimeSecs);

    // ---- research (CityResearch.cpp)
    CityActionResult isResearchUnlocked(const ResearchDef& researchDef) const;
    CityActionResult canBeginResearch(const ResearchDef& researchDef, const SGuid& unitGUID) const;
    std::int32_t countOpenResearch() const; // that could begin now, and that the player can pay for
    PromisePtr beginResearch(const ResearchDef& researchDef, const SGuid& unitGUID);
    void researchComplete(const ResearchDef& researchDef);
    bool hasResearch(std::string_view researchID) const { return research.find(researchID) != nullptr; }
    void debugCompleteAllResearch();

    // ---- inventory, awards, scores, hints (CityInventory.cpp, CityScores.cpp)
    void recalcInvCapacity();
    bool isInventoryFull() const;
    void consumeInventoryResources();
    void awardCityResources(const ASObject& resources, const std::string& source);
    bool canRecycleRecipe(const RecyclingDef& recyclingRecipe) const;
    std::int64_t getCityMetaScore() const;
    void recalcBuildingMetaScore();
    void recalcVillagerMetaScore();
    void addPersistentMetaScore(std::int64_t score);
    // Null: there is nothing to advise. The screen asks in each frame; it is worked out anew with each second.
    const NextActionDef* getNextAction();
    std::int32_t getUnfinishedCityQuests() const;
    ASMap<std::string, std::int32_t> getResMinPercent() const;

    // ---- who works where (CityAssignment.cpp). `external`: the server is told.
    bool canUnassignVillager(const Villager* villager, bool silent) const;
    bool villagerIsBusy(const Villager* villager, bool silent) const;
    bool canAssignVillager(const SGuid& villagerID, const SGuid& unitGUID, bool ignoreDead) const;
    bool assignVillager(const SGuid& villagerID, const SGuid& unitGUID, bool ignoreDead, bool external);
    bool unassignVillager(const SGuid& villagerID, bool external);
    std::int64_t _unassignVillager(const VillagerPtr& villager); // gives his experience
    bool swapVillagers(const VillagerPtr& villager1, const VillagerPtr& villager2);
    bool dismissVillager(const SGuid& villagerID);
    std::int32_t countLiving() const;
    std::int32_t countUnassignedWorkers() const; // whom the player could send to work
    // By type of building: of those, how many it could treat or teach now, as far as the player can pay for it.
    ASMap<std::string, std::int32_t> countWorkersFor() const;
    std::int32_t countWorkersToEquip() const; // who have room for something that lies in the store room
    std::int32_t countWorkersToRead() const;  // whom letters could still teach something

    // ---- life (CityVillagers.cpp). `activityID`: of the gate's arrivals, for those who wait there.
    VillagerPtr getVillager(const SGuid& villagerID) const { return villagers[villagerID]; }
    VillagerPtr getGateVillager(const SGuid& villagerID, const SGuid& activityID) const;
    void addVillager(const VillagerPtr& villager) { villagers.put(villager->id, villager); }
    bool killVillager(const SGuid& villagerID, std::int64_t curTimeSecs, const SGuid& activityID);
    // `publicTiming`: as long as it is offered, a little less than as long as it works.
    bool canReviveVillager(const SGuid& villagerID, bool publicTiming, const SGuid& activityID) const;
    PromisePtr reviveVillager(const SGuid& villagerID, const SGuid& activityID);
    bool clearDeadVillager(const SGuid& villagerID);
    bool setVillagerName(const SGuid& villagerID, const std::string& newName);
    void addBaseVillagerXP(Villager& villager, std::int64_t amount) { villager.addBaseExperience(amount); }
    void addVillagerXP(Villager& villager, std::int64_t amount);
    std::int64_t updateVillagerXP(Villager& villager);
    std::int64_t getVillagerXP(const Villager& villager) const;
    bool canVillagerLevelUp(const Villager& villager) const;
    bool villagerLevelUp(Villager& villager);
    std::int64_t getVillagerGenTime() const; // between two arrivals
    bool awardVillagers(const ASObject* villagerData);
    bool awardVillager(const ObjectRef& villagerObj);

    // ---- equipment and trips (CityScavenging.cpp)
    bool canEquipVillagerItem(const SGuid& villagerID, std::int32_t slotIdx, const Villager::ItemRef& itemDef,
                              Villager::ItemRef& needReplace) const;
    bool equipVillagerItem(const SGuid& villagerID, std::int32_t slotIdx, const Villager::ItemRef& itemDef,
                           const Villager::ItemRef& replace);
    CityActionResult canBeginScavenging(const SGuid& villagerID, bool fullCheck, ASObject* context) const;
    bool canScavengeLocation(const ScavengeLocationDef& location) const;
    bool beginScavenging(const SGuid& villagerID, const ScavengeLocationDef& scavengeLocation);

    UserData* user = nullptr; // owns this city
    UserCityDef cityDef;
    CityData cityData;
    ASMap<SGuid, VillagerPtr> villagers;
    ASMap<SGuid, ActivityPtr> activities;
    ASMap<std::string, std::int32_t> research;          // what is done
    std::vector<const CityUnitDef*> pendingUnitUnlocks; // that the player hasn't looked at yet
    std::int32_t pendingRewardCount = 0;                // of relief, on their way

private:
    struct CityListener {
        std::string owner; // its class
        bool isExpected;   // an activity or the player: may stay when the city closes
        std::string callback, condition;
        std::function<void(CityEvent&)> call;

        // Owner and method as bytes: equal for the same ones.
        template<class Owner, class Method>
        static std::string key(Owner* owner, Method method) {
            std::string bytes(sizeof owner + sizeof method, '\0');
            std::memcpy(bytes.data(), &owner, sizeof owner);
            std::memcpy(bytes.data() + sizeof owner, &method, sizeof method);
            return bytes;
        }
    };
    bool addListener(std::string_view eventName, CityListener listener);
    bool removeListener(std::string_view eventName, const std::string& callback);
    void deliver(CityEvent& evt, std::string_view condition);

    void loadCityData(const ASObject& data);
    bool loadLayout(const ASObject& serverData); // false when nothing can be made of it
    void loadVillagers(const ASObject& serverData);
    void loadHealth(const ASObject& serverData);

    bool isListed(const ActivityPtr& activity) const; // not about to go
    void _recalcActivityNotifications(ActivityEvent& evt);
    void _recalcDefendNotifications(DefendActivityEvent& evt);

    std::int64_t consumption(const ResourceDef& def, bool onlyActive) const;
    void _updateResourceCrossover(std::int64_t curTime, bool updateServer);
    void simulateSecond(std::int64_t time, bool online);
    void _resourceSnapshot(std::int64_t resolveTimeSecs, bool dueToCatchup);
    void _printResources() const;

    void _updatePower(std::int64_t curTime);
    void _updateMorale(std::int64_t curTime, bool updateServer);
    void _updateHealth(std::int64_t curTime);
    void _changeUnitPower(UserCityDef::Unit& unit, std::int64_t curTime, bool powered);
    void _sendUnitPower(bool forceUpdate);
    void _sendVillagersHealth(bool forceUpdate);
    void sendBatch(const CityCommand& command, CallArgs args, std::int32_t CityContext::*inProgress);

    VillagerPtr findAnyVillager(const SGuid& villagerID, const SGuid& activityID) const;
    void recalcCachedValues(const SGuid& unitGUID);
    void changeMetaScore(std::int64_t CityData::*part, std::int64_t score);

    // In their order; an emptied list stays.
    std::map<std::string, std::vector<CityListener>, std::less<>> _eventListeners;
    std::vector<SGuid> _removeActivities; // when the pass over the activities is through
    bool _isUpdatingActivities = false;
    std::int32_t _averageHealth = 0;                 // percent
    std::int64_t _moraleChangeRate = 0;              // of the last second
    std::int64_t _lastUpdateTime = 0;                // resources are simulated up to then
    ASMap<SGuid, std::int32_t> _villagersHealthData; // to be sent
    std::vector<SGuid> _powerDataUnit;               // likewise: buildings, and
    std::vector<std::int64_t> _powerDataTime;        // when each was switched on, or below 0: off
    std::int32_t _villagersHealthInProgress = 0, _powerDataInProgress = 0;
    CityBlockMode _blockMode = CityBlockMode::None;
    std::int64_t _blockModeEndTime = 0;
    const NextActionDef* _nextAction = nullptr;
    std::int64_t _nextActionTime = -1;
    bool _needToInitUnits = false;
};

namespace detail {

template<class Method>
struct ListenedEvent;
template<class Owner, class Event>
struct ListenedEvent<void (Owner::*)(Event&)> {
    using Type = Event;
};
template<class Owner, class Event>
struct ListenedEvent<void (*)(Owner&, Event&)> {
    using Type = Event;
};

} // namespace detail

template<class Owner, class Method>
bool CityContext::addEventListener(std::string_view eventName, Owner* owner, Method method,
                                   std::string_view condition) {
    using Event = typename detail::ListenedEvent<Method>::Type;
    CityEvent::validateEventType(eventName, Event::kClass);
    return addListener(eventName,
                       {typeid(*owner).name(),
                        std::is_base_of_v<Activity, Owner> || std::is_base_of_v<UserData, Owner> ||
                            std::is_base_of_v<CityContext, Owner>,
                        CityListener::key(owner, method), std::string(condition),
                        [owner, method](CityEvent& evt) { std::invoke(method, *owner, static_cast<Event&>(evt)); }});
}

template<class T>
std::vector<std::shared_ptr<T>> CityContext::activitiesOfType() const {
    std::vector<std::shared_ptr<T>> found;
    for (const auto& [id, activity] : activities)
        if (auto match = std::dynamic_pointer_cast<T>(activity); match && isListed(activity))
            found.push_back(std::move(match));
    return found;
}

template<class T>
std::shared_ptr<T> CityContext::findActivityForUnit(const SGuid& unitGUID) const {
    for (const auto& [id, activity] : activities)
        if (activity->unitGUID == unitGUID)
            if (auto match = std::dynamic_pointer_cast<T>(activity); match && isListed(activity)) return match;
    return nullptr;
}

template<class T>
std::shared_ptr<T> CityContext::findActivityOfType() const {
    for (const auto& [id, activity] : activities)
        if (auto match = std::dynamic_pointer_cast<T>(activity); match && isListed(activity)) return match;
    return nullptr;
}

template<class T>
std::int64_t CityContext::getTimeToNextActivityFinish() const {
    std::int64_t soonest = std::numeric_limits<std::int64_t>::max();
    for (const std::shared_ptr<T>& activity : activitiesOfType<T>()) {
        const std::int64_t left = activity->getTimeToFinish();
        if (left > 0) soonest = std::min(soonest, left);
    }
    return soonest == std::numeric_limits<std::int64_t>::max() ? -1 : soonest;
}

} // namespace ZOL
