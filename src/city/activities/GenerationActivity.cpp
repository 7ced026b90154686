#include "city/activities/GenerationActivity.h"

#include "city/state/CityContext.h"
#include "core/ClockText.h"
#include "core/Text.h"
#include "defs/TutorialInterests.h"
#include "net/ServerClock.h"
#include "player/UserManager.h"
#include "tutorials/model/TutorialManager.h"

#include <algorithm>

namespace ZOL {

namespace {

// What alters the rate is told before it does.
template<class Use>
void eachListener(const Use& use) {
    use(CityEvent::VILLAGER_PRE_ASSIGN);
    use(CityEvent::VILLAGER_PRE_UNASSIGN);
}

} // namespace

void GenerationActivity::setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                                           const ASObject& obj) {
    Activity::setFromJSONObject(city, activityDef, mapGUID, obj);
    _lastRushTime = obj.getLong("rshT", 0);
    _rushPenalty = obj.getInteger("rshP", 0);
    _production = {obj.getInteger("prd", 0), obj.getLong("staT", 0)};
    _resumeTime = obj.getLong("resT", 0);
}

// ---- what changes the rate

void GenerationActivity::register_() {
    using Self = GenerationActivity;
    context->addEventListener(CityEvent::BLOCK_MODE_STARTED, this, &Self::_onBlockModeStarted);
    context->addEventListener(CityEvent::BLOCK_MODE_ENDED, this, &Self::_onBlockModeEnded);
    eachListener([this](const char* name) { context->addEventListener(name, this, &Self::onVillagerMoves); });
    context->addEventListener(CityEvent::VILLAGER_PRE_SWAP, this, &Self::onVillagersSwap);
    context->addEventListener(CityEvent::VILLAGER_PRE_LEVEL_UP, this, &Self::onVillagerLevelsUp);
    context->addEventListener(CityEvent::VILLAGER_PRE_EQUIP_ITEM, this, &Self::onVillagerEquips);
}

void GenerationActivity::deregister() {
    using Self = GenerationActivity;
    context->removeEventListener(CityEvent::BLOCK_MODE_STARTED, this, &Self::_onBlockModeStarted);
    context->removeEventListener(CityEvent::BLOCK_MODE_ENDED, this, &Self::_onBlockModeEnded);
    eachListener([this](const char* name) { context->removeEventListener(name, this, &Self::onVillagerMoves); });
    context->removeEventListener(CityEvent::VILLAGER_PRE_SWAP, this, &Self::onVillagersSwap);
    context->removeEventListener(CityEvent::VILLAGER_PRE_LEVEL_UP, this, &Self::onVillagerLevelsUp);
    context->removeEventListener(CityEvent::VILLAGER_PRE_EQUIP_ITEM, this, &Self::onVillagerEquips);
}

void GenerationActivity::onVillagerMoves(VillagerAssignEvent& evt) {
    if (evt.unit && evt.unit->unitGUID == unitGUID) _updateProduction(ServerClock::getOffsetNowFrame());
}
void GenerationActivity::onVillagersSwap(VillagerSwapEvent& evt) {
    const auto isHere = [this](const CityUnitPtr& unit) { return unit && unit->unitGUID == unitGUID; };
    if (isHere(evt.unit1) || isHere(evt.unit2)) _updateProduction(ServerClock::getOffsetNowFrame());
}
void GenerationActivity::onVillagerLevelsUp(VillagerEvent& evt) { bankIfWorker(*evt.villager); }
void GenerationActivity::onVillagerEquips(VillagerEquipEvent& evt) { bankIfWorker(*evt.villager); }
void GenerationActivity::bankIfWorker(const Villager& villager) {
    if (villager.unit && villager.unit == unitGUID) _updateProduction(ServerClock::getOffsetNowFrame());
}

// ---- production

std::int32_t GenerationActivity::calculateRate() const {
    if (!unitType) return 0;
    std::vector<const StatMap*> workers;
    for (const VillagerPtr& villager : villagers) workers.push_back(&villager->stats);
    return CityRules::Production::rate(*unitType, workers);
}

void GenerationActivity::_updateProduction(std::int64_t curTimeSecs) {
    _updateWorkerXP(curTimeSecs); // it counts from the pool as it was
    tellUpdated();
    _production.bank(curTimeSecs, currentRate());
}

void GenerationActivity::_updateWorkerXP(std::int64_t curTimeSecs) {
    for (const VillagerPtr& villager : villagers) villager->updateExperience(this, curTimeSecs);
}

void GenerationActivity::_resetPool(std::int64_t curTimeSecs) {
    _updateWorkerXP(curTimeSecs);
    _production.points = 0;
    _production.start = curTimeSecs;
}

bool GenerationActivity::pauseActivity(std::int64_t curTimeSecs) {
    if (paused) return std::exchange(_resumeTime, 0) != 0; // without power no rest ends by itself
    _updateProduction(curTimeSecs);
    paused = true;
    return true;
}

bool GenerationActivity::resumeActivity(std::int64_t curTimeSecs) {
    if (!paused) return false;
    _updateProduction(curTimeSecs);
    paused = false;
    _resumeTime = 0;
    return true;
}

std::int64_t GenerationActivity::getProductionTimeLeft() const {
    return getProductionTimeLeft(ServerClock::getOffsetNowFrame());
}

std::int64_t GenerationActivity::getProductionTimeLeft(std::int64_t curTimeSecs) const {
    if (!unitType) return -1;
    if (_production.points >= unitType->productionPool) return 0;
    const std::int32_t rate = calculateRate();
    if (rate == 0 || _production.start == 0 || paused || _rushInProgress) return -1;
    return std::max<std::int64_t>(0, _production.start + (unitType->productionPool - _production.points) / rate -
                                         curTimeSecs);
}

std::string GenerationActivity::getProductionTimeLeftAsString() const {
    constexpr std::int64_t kHour = 3600;
    const std::int64_t left = getProductionTimeLeft();
    return QuenCore::clockText(left, left >= kHour);
}

std::int64_t GenerationActivity::getWorkerExperience(std::int64_t assignTime, std::int64_t curTime) const {
    return unitType ? _production.workerExperience(*unitType, currentRate(), assignTime, curTime) : 0;
}

// ---- collecting

bool GenerationActivity::canCompleteAction(std::int64_t curTimeSecs, bool fullCheck) const {
    if (context->hasBlockMode() && (fullCheck || context->getGameEvent() != CityBlockMode::ResumeSession)) return false;
    return unitType && _production.at(curTimeSecs, currentRate()) >= unitType->productionPool;
}

bool GenerationActivity::completeAction(std::int64_t curTimeSecs) {
    if (!canCompleteAction(curTimeSecs, true)) return false;
    const CityDefs& defs = cityDefs();
    const std::int32_t roll = context->nextPairedRand() % 100, level = unitType->level;
    const CityRules::Production before = _production;
    const std::int32_t rate = calculateRate();
    const ObjectRef response = ASObject::make();
    _giveResources(false, false, response.get());
    _resetPool(curTimeSecs);
    tellUpdated();

    const std::int32_t chance = CityRules::productionCurrencyChance(defs, level, getTotalWorkerLuck());
    if (roll < chance)
        context->earnSoftCurrency(CityRules::productionCurrency(defs, level, getTotalWorkerLevel()), nullptr,
                                  building());
    send({"activities/resolveGeneration", "Resolve generation success: ", "Resolve generation fail: "},
         {{"rroll", roll},
          {"rch", chance},
          {"prod", std::int64_t(before.points)},
          {"start", before.start},
          {"rate", rate},
          {"morale", context->morale()},
          {"res", response},
          {"time", curTimeSecs}},
         {}, [this](const ASObject&) { tellUpdated(); });

    TutorialManager& tutorials = *TutorialManager::instance();
    if (!tutorials.activeTutorial)
        tutorials.startTutorial("city_resource_collect", true);
    else
        TutorialManager::sendInterest(TutorialInterests::kGenerationCollected, nullptr);
    return true;
}

CityUnitPtr GenerationActivity::building() const { return context->cityDef.getUnit(unitGUID); }

ASMap<std::string, std::int64_t> GenerationActivity::calcResourcesGenerated(bool firstGen, bool firstRush) const {
    if (!unitType) return {};
    const auto& base = firstRush && !unitType->resFirstRush.empty() ? unitType->resFirstRush
                       : firstGen                                   ? unitType->resFirstGen
                                                                    : unitType->resGen;
    const std::int32_t bonus = context->morale() * cityDefs().moraleProductionBonus / 100;
    ASMap<std::string, std::int64_t> generated;
    for (const auto& [resource, amount] : base) generated.put(resource, amount + amount * bonus / 100);
    return generated;
}

bool GenerationActivity::hasRoom() const {
    const CityData& city = context->cityData;
    const auto fits = [&city](const auto& entry) {
        const std::int64_t* most = city.maxResources.find(entry.key);
        return !most || 2 * (*most - city.resources[entry.key]) >= entry.value;
    };
    const auto generated = calcResourcesGenerated(false, false);
    return generated.empty() || std::ranges::any_of(generated, fits);
}

void GenerationActivity::_giveResources(bool updateServer, bool firstRush, ASObject* resourceResponse) {
    User& player = *UserManager::user;
    const std::string& cookie = unitType->resFirstGenCookie;
    const bool firstGen = !cookie.empty() && !player.hasCookie(cookie);
    if (firstGen) {
        Log::InfoFormat("Giving first generation bonus (cookie {0})", cookie);
        player.addCookie(cookie);
    }
    const auto generated = calcResourcesGenerated(firstGen, firstRush);
    const std::int32_t bonus = context->morale() * cityDefs().moraleProductionBonus / 100;
    if (const CityUnitPtr unit = building())
        for (const auto& [resource, amount] : generated)
            if (amount != 0)
                context->dispatchEvent(CityResourceCollectedEvent(CityEvent::UNIT_RESOURCE_COLLECTED, nullptr, unit,
                                                                  unitGUID, resource, amount, bonus));
    context->addCityResources(generated, 1, ServerClock::getOffsetNowFrame(), true, updateServer, resourceResponse);
}

std::int32_t GenerationActivity::getTotalWorkerLuck() const {
    std::int32_t luck = 0;
    for (const VillagerPtr& villager : villagers) luck += villager->stats[cityDefs().luckStat];
    return luck;
}

std::int32_t GenerationActivity::getTotalWorkerLevel() const {
    std::int32_t level = 0;
    for (const VillagerPtr& villager : villagers) level += villager->level + 1;
    return level;
}

// ---- standing still

void GenerationActivity::_onBlockModeStarted(CityBlockEvent& evt) {
    if (evt.mode != CityBlockMode::DefendEventOutcome || paused) return;
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    Log::InfoFormat("Pausing generator {0} until {1} due to defend event at {2}", id.ToString(), evt.endTime, now);
    pauseActivity(now);
    _resumeTime = evt.endTime;
}

void GenerationActivity::_onBlockModeEnded(CityBlockEvent& evt) {
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    if (evt.mode == CityBlockMode::RushProgress && std::exchange(_rushInProgress, false)) completeRush(now);
    if (evt.mode == CityBlockMode::DefendEventOutcome && _resumeTime != 0 && _resumeTime != now)
        Log::ErrorFormat("Resume time from defend event doesn't match expected ({0} vs {1})", _resumeTime, now);
}

void GenerationActivity::checkResumeGeneration(std::int64_t curTimeSecs) {
    if (_resumeTime == 0 || _resumeTime > curTimeSecs) return;
    const std::int64_t resumed = _resumeTime; // it works since then
    Log::Info("Resume generator " + id.ToString() + " at " + std::to_string(resumed) + ", time is now " +
              std::to_string(curTimeSecs));
    resumeActivity(resumed);
    _resumeTime = 0;
    send({"activities/resumeGeneration", "Resume generation success: ", "Resume generation fail: ", true},
         {{"rtime", resumed}, {"time", curTimeSecs}});
}

} // namespace ZOL
