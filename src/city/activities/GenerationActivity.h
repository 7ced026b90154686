// A building that makes something. Its workers fill a pool, by their stats; when it is full, the player collects. He
// can also rush it, which may hurt people, and either way the building stands still for a while after.
#pragma once

#include "city/activities/Activity.h"
#include "city/defs/CityRules.h"
#include "city/state/CityEvent.h"

namespace ZOL {

class GenerationActivity : public Activity {
public:
    static constexpr const char* kKind = "generation";
    static constexpr const char* kCookie_FirstRush = "frsh";

    void register_() override;
    void deregister() override;
    void update(std::int64_t curTimeSecs) override { checkResumeGeneration(curTimeSecs); }
    bool pauseActivity(std::int64_t curTimeSecs) override;
    bool resumeActivity(std::int64_t curTimeSecs) override;
    std::int64_t getFinishTimeSecs() const override { return 0; }
    void setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                           const ASObject& obj) override;

    std::int32_t calculateRate() const; // points a second
    // `fullCheck`: also while the session is being resumed.
    bool canCompleteAction(std::int64_t curTimeSecs, bool fullCheck) const;
    bool completeAction(std::int64_t curTimeSecs);
    bool hasRoom() const; // false: the stores can't take half of what is ready, so it had better wait
    std::int64_t getProductionTimeLeft() const;
    std::int64_t getProductionTimeLeft(std::int64_t curTimeSecs) const; // s; -1 while nothing grows
    std::string getProductionTimeLeftAsString() const;                  // with hours when there are any
    // What one cycle gives, morale included.
    ASMap<std::string, std::int64_t> calcResourcesGenerated(bool firstGen, bool firstRush) const;
    std::int64_t getWorkerExperience(std::int64_t assignTime, std::int64_t curTime) const;

    bool beginRush(std::int64_t curTimeSecs);
    bool isRushInProgress() const { return _rushInProgress; }
    bool completeRush(std::int64_t curTimeSecs);                        // true on success
    std::int32_t getRushFailProbability(std::int64_t curTimeSec) const; // percent; a time of 0 is now
    std::int32_t getRushXP(std::int32_t failProbability) const;
    std::int32_t getTotalWorkerLuck() const;
    std::int32_t getTotalWorkerLevel() const;

    // After a rush or an attack it stands still for a while, though it has power.
    bool isResting() const { return paused && _resumeTime != 0; }
    void checkResumeGeneration(std::int64_t curTimeSecs);

private:
    void _onBlockModeStarted(CityBlockEvent& evt);
    void _onBlockModeEnded(CityBlockEvent& evt);
    void onVillagerMoves(VillagerAssignEvent& evt);
    void onVillagersSwap(VillagerSwapEvent& evt);
    void onVillagerLevelsUp(VillagerEvent& evt);
    void onVillagerEquips(VillagerEquipEvent& evt);
    void bankIfWorker(const Villager& villager);

    std::int32_t currentRate() const { return paused ? 0 : calculateRate(); }
    void _updateProduction(std::int64_t curTimeSecs); // banks it: before whatever changes the rate
    void _updateWorkerXP(std::int64_t curTimeSecs);
    void _resetPool(std::int64_t curTimeSecs);
    void _giveResources(bool updateServer, bool firstRush, ASObject* resourceResponse);
    CityUnitPtr building() const;
    void succeedRush(std::int32_t failProbability, bool firstRush, ASObject* resourceResponse);
    void failRush(std::int32_t hurtCount);

    CityRules::Production _production;
    std::int64_t _resumeTime = 0; // 0: not by itself
    std::int64_t _lastRushTime = 0;
    std::int32_t _rushPenalty = 0; // percent
    bool _rushInProgress = false;
};

} // namespace ZOL
