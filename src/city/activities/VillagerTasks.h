// Buildings where one villager at a time is busy: he is healed, trains, or takes things apart. When his time is up, or
// for a price, the player collects.
#pragma once

#include "city/activities/Activity.h"
#include "core/Promise.h"
#include "defs/RewardSet.h"

#include <optional>

namespace ZOL {

class AssignActionActivity : public TimedActivity {
public:
    void update(std::int64_t) override {}
    std::int64_t getFinishTimeSecs() const override { return 0; }
    std::int64_t getTimeToFinish() const override { return getProductionTimeLeft(); }

    virtual bool onCollect(const CostSet* cost) = 0; // the price that was paid, or null
    virtual std::int64_t getDuration(const Villager& villager) const = 0;
    virtual CostSet getRushCost() const = 0; // to have it done at once

    VillagerPtr getActiveVillager() const; // null while no task runs
    bool isActive() const { return getActiveVillager() != nullptr; }
    bool canCollect() const;
    std::int64_t getActualTimeLeft() const;     // s, below 0 once it is due; 0 while no task runs
    std::int64_t getProductionTimeLeft() const; // s; -1 while none runs or it stands still
    std::string getTimeLeftAsString() const;
    bool collectActivity();
    PromisePtr rushCollectActivity(const CostSet& cost);

protected:
    // In the names of each kind: "healing", "Healing".
    struct Words {
        const char *name, *title;
    };
    static PromisePtr refused(const std::string& reason);
    // Pays and puts the villager to work.
    PromisePtr start(const VillagerPtr& villager, const Words& words, const CostSet& cost,
                     std::function<std::string()> failureReason, std::function<void()> onStarted, CallArgs args = {},
                     std::function<void(const ASObject& reply)> onReply = {});
    // The reasons that all kinds share; an empty text for none.
    std::string failureReason(const Villager* villager, const Words& words, bool checkBuildingState) const;
    std::string waitingReason(const Villager* villager, const Words& words) const;
    void finishUnassignActivity(const VillagerPtr& villager);
    void tellCollected(const Villager& villager, const Words& words, const CostSet* cost);
    void tellReady(const char* eventName); // once a task

    bool isReadyToCollect = false;

private:
    bool startAssignActivity(const VillagerPtr& villager, std::int64_t curTimeSecs);
};

class HealVillagerActivity : public AssignActionActivity {
public:
    static constexpr const char* kKind = "healing";
    void update(std::int64_t curTimeSecs) override;
    bool onCollect(const CostSet* cost) override;
    std::int64_t getDuration(const Villager& villager) const override;

    static CostSet getHealingCost(const Villager& villager);
    CostSet getRushCost() const override { return getHealingRushCost(); }
    CostSet getHealingRushCost() const;
    bool isHealing() const { return isActive(); }
    // The key of a text; empty when he may start.
    std::string getHealingFailureReason(const Villager* villager, bool checkBuildingState) const;
    bool canStartHealing(const Villager* villager) const { return getHealingFailureReason(villager, true).empty(); }
    bool canLoadListForHealing(const Villager* villager) const {
        return getHealingFailureReason(villager, false).empty();
    }
    PromisePtr startHealing(const VillagerPtr& villager);
};

class TrainingActivity : public AssignActionActivity {
public:
    static constexpr const char* kKind = "training";
    void update(std::int64_t curTimeSecs) override;
    bool onCollect(const CostSet* cost) override;
    std::int64_t getDuration(const Villager& villager) const override;

    static CostSet getTrainingCost(const Villager& villager) { return villager.getTrainingCost(); }
    CostSet getRushCost() const override { return getTrainingRushCost(); }
    CostSet getTrainingRushCost() const;
    bool isTraining() const { return isActive(); }
    // `checkMore`: whether the player has what it takes.
    std::string getTrainingFailureReason(const Villager* villager, bool checkMore) const;
    bool canStartTraining(const Villager* villager, bool checkMore) const {
        return getTrainingFailureReason(villager, checkMore).empty();
    }
    PromisePtr startTraining(const VillagerPtr& villager);
};

class RecyclingActivity : public AssignActionActivity {
public:
    static constexpr const char* kKind = "recycling";
    void setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                           const ASObject& obj) override;
    bool onCollect(const CostSet* cost) override;
    std::int64_t getDuration(const Villager& villager) const override;

    CostSet getRecyclingCost(const Villager* villager, std::string_view type) const;
    std::int64_t getExpectedDuration(const Villager* villager, std::string_view type) const;
    CostSet getRushCost() const override;
    // An empty type asks for villager and building alone.
    std::string getRecyclingFailureReason(const Villager* villager, std::string_view type, bool checkMore) const;
    bool canStartRecycling(const Villager* villager, std::string_view type, bool checkMore) const {
        return getRecyclingFailureReason(villager, type, checkMore).empty();
    }
    PromisePtr startRecycling(const VillagerPtr& villager, const std::string& type);

    std::string currentRecyclingType;            // empty: nothing
    bool waitingForRewards = false;              // the server hasn't chosen them yet
    std::optional<RewardSummary> currentRewards; // also after they were given, to be shown
};

} // namespace ZOL
