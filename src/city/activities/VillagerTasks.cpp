#include "city/activities/VillagerTasks.h"

#include "city/defs/CityRules.h"
#include "city/state/CityContext.h"
#include "core/ClockText.h"
#include "net/ServerClock.h"
#include "player/UserManager.h"

#include <algorithm>

namespace ZOL {

// ---- the clock

VillagerPtr AssignActionActivity::getActiveVillager() const {
    return startTime != 0 && !villagers.empty() ? villagers.front() : nullptr;
}

std::int64_t AssignActionActivity::getActualTimeLeft() const {
    const VillagerPtr villager = getActiveVillager();
    if (!villager) return 0;
    const std::int64_t elapsed = paused ? storedTime : ServerClock::getOffsetNowFrame() - startTime;
    return getDuration(*villager) - elapsed;
}

bool AssignActionActivity::canCollect() const { return isActive() && getActualTimeLeft() <= 0; }

std::int64_t AssignActionActivity::getProductionTimeLeft() const {
    if (canCollect()) return 0;
    return paused || startTime == 0 ? -1 : getActualTimeLeft();
}

std::string AssignActionActivity::getTimeLeftAsString() const { return QuenCore::clockText(getProductionTimeLeft()); }

void AssignActionActivity::tellReady(const char* eventName) {
    if (isReadyToCollect || !canCollect()) return;
    isReadyToCollect = true;
    context->dispatchEvent(VillagerActivityEvent(eventName, villagers.front(), shared_from_this()));
}

// ---- starting

std::string AssignActionActivity::failureReason(const Villager* villager, const Words& words,
                                                bool checkBuildingState) const {
    const std::string prefix = std::string(words.name) + '_';
    if (checkBuildingState && context->hasBlockMode()) return prefix + "blockmode_rush";
    if (!villager || context->villagerIsBusy(villager, true) || villager->isDead()) return prefix + "busy";
    if (isActive()) return prefix + "progress";
    if (checkBuildingState && paused) return prefix + "unpowered";
    return "";
}

std::string AssignActionActivity::waitingReason(const Villager* villager, const Words& words) const {
    if (villagers.empty() || villagers.front().get() == villager) return "";
    Log::Error("Have waiting villager in activity: " + villagers.front()->id.ToString());
    return std::string(words.name) + "_progress";
}

bool AssignActionActivity::startAssignActivity(const VillagerPtr& villager, std::int64_t curTimeSecs) {
    if (villager->unit) context->unassignVillager(villager->id, true);
    if (!context->assignVillager(villager->id, unitGUID, true, false)) return false;
    startTime = curTimeSecs;
    storedTime = 0;
    return true;
}

PromisePtr AssignActionActivity::refused(const std::string& reason) {
    const DeferredPtr done = Deferred::create();
    return done->reject(reason);
}

PromisePtr AssignActionActivity::start(const VillagerPtr& villager, const Words& words, const CostSet& cost,
                                       std::function<std::string()> failureReason, std::function<void()> onStarted,
                                       CallArgs args, std::function<void(const ASObject&)> onReply) {
    isReadyToCollect = false;
    const auto refusal = [reason = std::move(failureReason), title = std::string(words.title)]() -> Value {
        const std::string text = reason();
        if (text.empty()) return {};
        Log::Info("Failed to start " + title);
        return text;
    };
    return buy(cost, refusal, [=, this] {
        const std::int64_t now = ServerClock::getOffsetNowFrame();
        if (!startAssignActivity(villager, now)) return false;
        const std::string title = words.title;
        Log::Info("begin" + title + " for " + villager->id.ToString());
        if (onStarted) onStarted();
        if (unitType) CityContext::playSound(unitType->startActivitySFX);
        tellUpdated();
        CallArgs all = {{"villagerID", Value::box(villager->id)}};
        all.insert(all.end(), args.begin(), args.end());
        all.insert(all.end(), {{"xp", context->getVillagerXP(*villager)}, {"time", now}});
        const std::string name = "activities/begin" + title,
                          ok = "Begin " + title + " success: ", failed = "Begin " + title + " fail: ";
        send({name.c_str(), ok.c_str(), failed.c_str()}, std::move(all), {}, onReply);
        return true;
    });
}

// ---- collecting

bool AssignActionActivity::collectActivity() {
    if (canCollect()) return onCollect(nullptr);
    Log::Info("Can't collect villager training");
    return false;
}

PromisePtr AssignActionActivity::rushCollectActivity(const CostSet& cost) {
    return buy(
        cost,
        [this]() -> Value {
            if (canCollect()) return false; // it has ended by itself
            if (isActive()) return {};
            Log::Info("No villager to collect training from");
            return false;
        },
        [this, cost] { return onCollect(&cost); });
}

void AssignActionActivity::finishUnassignActivity(const VillagerPtr& villager) {
    startTime = 0;
    storedTime = 0;
    if (villager->unit) context->_unassignVillager(villager); // whatever would forbid it to the player
    tellUpdated();
}

void AssignActionActivity::tellCollected(const Villager& villager, const Words& words, const CostSet* cost) {
    const std::string title = words.title, name = (cost ? "activities/rush" : "activities/collect") + title,
                      ok = "Collect " + title + " success: ", failed = "Collect " + title + " fail: ";
    CallArgs args = {{"villagerID", Value::box(villager.id)}, {"time", ServerClock::getOffsetNowFrame()}};
    if (cost) args.emplace_back("cost", cost->cur.toASObject());
    send({name.c_str(), ok.c_str(), failed.c_str()}, std::move(args));
}

// ---- healing

static constexpr const char *kHealing = "healing", *kTraining = "training", *kRecycling = "recycling";

void HealVillagerActivity::update(std::int64_t) { tellReady(CityEvent::CLINIC_COLLECT_READY); }

std::int64_t HealVillagerActivity::getDuration(const Villager& villager) const {
    return unitType ? CityRules::healingTime(cityDefs(), *unitType, villager.maxHealth - villager.health) : 0;
}
CostSet HealVillagerActivity::getHealingCost(const Villager& villager) { return cityDefs().getHealCost(villager); }
CostSet HealVillagerActivity::getHealingRushCost() const {
    const CityDefs& defs = cityDefs();
    return CityRules::rushCost(defs.healingRushCost, getActualTimeLeft(), defs.healingRushPeriod);
}

std::string HealVillagerActivity::getHealingFailureReason(const Villager* villager, bool checkBuildingState) const {
    const Words words{kHealing, "Healing"};
    if (std::string reason = failureReason(villager, words, checkBuildingState); !reason.empty()) return reason;
    if (villager->health == villager->maxHealth) return "healing_max";
    return waitingReason(villager, words);
}

PromisePtr HealVillagerActivity::startHealing(const VillagerPtr& villager) {
    return start(villager, {kHealing, "Healing"}, villager ? getHealingCost(*villager) : CostSet(),
                 [this, villager] { return getHealingFailureReason(villager.get(), true); }, {});
}

bool HealVillagerActivity::onCollect(const CostSet* cost) {
    const VillagerPtr villager = getActiveVillager();
    if (!villager) {
        Log::Info("No villager to collect healing from");
        return false;
    }
    Log::Info("collectHealing for " + villager->id.ToString());
    villager->health = villager->maxHealth;
    villager->deathTime = 0;
    finishUnassignActivity(villager);
    tellCollected(*villager, {kHealing, "Healing"}, cost);
    context->dispatchEvent(VillagerActivityEvent(CityEvent::CLINIC_HEALED, villager, shared_from_this()));
    return true;
}

// ---- training

void TrainingActivity::update(std::int64_t) { tellReady(CityEvent::TRAINING_COMPLETE); }

std::int64_t TrainingActivity::getDuration(const Villager& villager) const {
    return unitType ? CityDefs::getTrainDuration(villager, *unitType) : 0;
}
CostSet TrainingActivity::getTrainingRushCost() const {
    const CityDefs& defs = cityDefs();
    return CityRules::rushCost(defs.trainingRushCost, getActualTimeLeft(), defs.trainingRushPeriod);
}

std::string TrainingActivity::getTrainingFailureReason(const Villager* villager, bool checkMore) const {
    const Words words{kTraining, "Training"};
    if (std::string reason = failureReason(villager, words, true); !reason.empty()) return reason;
    if (!villager->canTrain()) return "training_max";
    if (std::string reason = waitingReason(villager, words); !reason.empty()) return reason;
    if (checkMore && !context->user->canAffordCostSet(villager->getTrainingCost(), true)) return "training_inventory";
    return "";
}

// Whether he can pay is asked before he does: afterwards the items are gone.
PromisePtr TrainingActivity::startTraining(const VillagerPtr& villager) {
    if (const std::string reason = getTrainingFailureReason(villager.get(), true); !reason.empty())
        return refused(reason);
    return start(villager, {kTraining, "Training"}, villager ? getTrainingCost(*villager) : CostSet(),
                 [this, villager] { return getTrainingFailureReason(villager.get(), false); }, {});
}

bool TrainingActivity::onCollect(const CostSet* cost) {
    const VillagerPtr villager = getActiveVillager();
    if (!villager) {
        Log::Info("No villager to collect training from");
        return false;
    }
    Log::Info("collectTraining for " + villager->id.ToString());
    if (villager->def)
        for (const auto& [stat, bonus] : villager->def->calculateTrainingBonus(villager->rank, villager->archetype))
            villager->baseStats.put(stat, villager->baseStats[stat] + bonus);
    villager->evaluateStats();
    context->updateVillagerXP(*villager);
    villager->rank++;
    context->recalcVillagerMetaScore();
    finishUnassignActivity(villager);
    tellCollected(*villager, {kTraining, "Training"}, cost);
    return true;
}

// ---- recycling

void RecyclingActivity::setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                                          const ASObject& obj) {
    AssignActionActivity::setFromJSONObject(city, activityDef, mapGUID, obj);
    currentRecyclingType = obj.get("cyt").ToString();
    if (const Value& rewards = obj.get("cyr"); rewards.isObject()) currentRewards.emplace(rewards.object());
}

std::int64_t RecyclingActivity::getExpectedDuration(const Villager*, std::string_view type) const {
    const RecyclingDef* recipe = cityDefs().recyclingDefs.find(type);
    if (!recipe || !unitType) {
        Log::Error("Invalid current recycling type " + std::string(type));
        return 0;
    }
    return CityRules::recyclingTime(*recipe, *unitType);
}
std::int64_t RecyclingActivity::getDuration(const Villager& villager) const {
    return getExpectedDuration(&villager, currentRecyclingType);
}
CostSet RecyclingActivity::getRecyclingCost(const Villager*, std::string_view type) const {
    const RecyclingDef* recipe = cityDefs().recyclingDefs.find(type);
    return recipe ? recipe->cost : CostSet();
}
CostSet RecyclingActivity::getRushCost() const {
    const CityDefs& defs = cityDefs();
    return CityRules::rushCost(defs.recyclingRushCost, getActualTimeLeft(), defs.recyclingRushPeriod);
}

std::string RecyclingActivity::getRecyclingFailureReason(const Villager* villager, std::string_view type,
                                                         bool checkMore) const {
    const Words words{kRecycling, "Recycling"};
    if (std::string reason = failureReason(villager, words, true); !reason.empty()) return reason;
    const RecyclingDef* recipe = cityDefs().recyclingDefs.find(type);
    if (recipe && !context->canRecycleRecipe(*recipe)) return "recycling_locked";
    if (!recipe && checkMore) return "recycling_invalid";
    if (std::string reason = waitingReason(villager, words); !reason.empty()) return reason;
    if (checkMore && !context->user->canAffordCostSet(recipe->cost, true)) return "recycling_inventory";
    return "";
}

PromisePtr RecyclingActivity::startRecycling(const VillagerPtr& villager, const std::string& type) {
    if (const std::string reason = getRecyclingFailureReason(villager.get(), type, true); !reason.empty())
        return refused(reason);
    return start(
        villager, {kRecycling, "Recycling"}, getRecyclingCost(villager.get(), type),
        [=, this] { return getRecyclingFailureReason(villager.get(), type, false); },
        [=, this] {
            currentRecyclingType = type;
            waitingForRewards = true;
            currentRewards.reset();
        },
        {{"type", type}},
        [this](const ASObject& reply) {
            if (const Value& rewards = reply.get("cyr"); rewards.isObject()) currentRewards.emplace(rewards.object());
            waitingForRewards = false;
        });
}

bool RecyclingActivity::onCollect(const CostSet* cost) {
    if (waitingForRewards) Log::Info("Should have waited for server before calling RecyclingActivity collect!");
    const VillagerPtr villager = getActiveVillager();
    if (!villager) {
        Log::Info("No villager to collect Recycling from");
        return false;
    }
    Log::Info("collect Recycling for " + villager->id.ToString());
    context->dispatchEvent(VillagerActivityEvent(CityEvent::RECYCLING_COLLECTED, villager, shared_from_this()));
    finishUnassignActivity(villager);
    currentRecyclingType.clear();
    if (currentRewards) UserManager::instance()->applyRewardSummary(*currentRewards, nullptr);
    tellCollected(*villager, {kRecycling, "Recycling"}, cost);
    return true;
}

} // namespace ZOL
