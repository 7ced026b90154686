// Production that is rushed: all of it at once, or people are hurt.
#include "city/activities/GenerationActivity.h"
#include "city/state/CityContext.h"
#include "net/ServerClock.h"
#include "player/UserManager.h"
#include "tutorials/model/TutorialManager.h"

#include <algorithm>

namespace ZOL {

bool GenerationActivity::beginRush(std::int64_t curTimeSecs) {
    if (context->hasBlockMode() || _rushInProgress || paused || !unitType) return false;
    _rushInProgress = true;
    context->startBlockMode(CityBlockMode::RushProgress, curTimeSecs + cityDefs().rushEventTime);
    context->dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_RUSH_STARTED, shared_from_this()));
    return true;
}

bool GenerationActivity::completeRush(std::int64_t curTimeSecs) {
    const CityDefs& defs = cityDefs();
    const std::int32_t failProbability = getRushFailProbability(curTimeSecs);
    _rushPenalty = CityRules::rushPenalty(*unitType, _rushPenalty, _lastRushTime, curTimeSecs);
    _lastRushTime = curTimeSecs;

    // Two numbers each time: the server draws them too.
    const std::int32_t roll = context->nextPairedRand() % 100, draw = context->nextPairedRand();
    const std::int32_t hurtCount = villagers.empty() ? 0
                                                     : std::min(unitType->maxRushHurtCount,
                                                                draw % static_cast<std::int32_t>(villagers.size()) + 1);
    const bool firstRush = !UserManager::user->hasCookie(kCookie_FirstRush);
    const bool success = firstRush || roll >= failProbability;
    const ObjectRef response = ASObject::make();
    if (firstRush) UserManager::user->addCookie(kCookie_FirstRush);
    if (success)
        succeedRush(failProbability, firstRush, response.get());
    else
        failRush(hurtCount);
    _resetPool(curTimeSecs);

    const std::int64_t stopEnd = curTimeSecs + (success ? defs.rushSuccessTime : defs.rushFailTime);
    if (stopEnd > curTimeSecs) {
        _resumeTime = stopEnd;
        paused = true;
        context->startBlockMode(success ? CityBlockMode::RushSuccess : CityBlockMode::RushFail, stopEnd);
    }
    context->dispatchEvent(
        ActivityEvent(success ? CityEvent::ACTIVITY_RUSH_SUCCESS : CityEvent::ACTIVITY_RUSH_FAIL, shared_from_this()));
    send({"activities/rushGeneration", "Rush generation success: ", "Rush generation fail: "},
         {{"rroll", roll},
          {"rfail", failProbability},
          {"rhurt", hurtCount},
          {"morale", context->morale()},
          {"res", response},
          {"time", curTimeSecs}},
         {}, [this](const ASObject&) { tellUpdated(); });
    return success;
}

void GenerationActivity::succeedRush(std::int32_t failProbability, bool firstRush, ASObject* resourceResponse) {
    if (!villagers.empty()) // as on the server
        context->earnSoftCurrency(std::int64_t(unitType->currencyBonusMultiplier) * failProbability, nullptr,
                                  building());
    for (const VillagerPtr& villager : villagers) context->addBaseVillagerXP(*villager, getRushXP(failProbability));
    _giveResources(false, firstRush, resourceResponse);
}

void GenerationActivity::failRush(std::int32_t hurtCount) {
    std::vector<VillagerPtr> hurt = villagers; // those whose ids come first, as on the server
    std::ranges::sort(hurt, {}, [](const VillagerPtr& villager) { return villager->id.serverGuid(); });
    hurt.resize(std::min(hurt.size(), static_cast<std::size_t>(std::max(0, hurtCount))));
    for (const VillagerPtr& villager : hurt) villager->addHealth(unitType->rushFailDamage);
    TutorialManager& tutorials = *TutorialManager::instance();
    if (!tutorials.activeTutorial) tutorials.startTutorial("city_rush_failure", true);
}

std::int32_t GenerationActivity::getRushFailProbability(std::int64_t curTimeSec) const {
    if (!unitType) return 0;
    if (curTimeSec == 0) curTimeSec = ServerClock::getOffsetNowFrame();
    return CityRules::rushFailProbability(*unitType, getTotalWorkerLuck(), _rushPenalty, _lastRushTime, curTimeSec);
}

std::int32_t GenerationActivity::getRushXP(std::int32_t failProbability) const {
    return failProbability * unitType->rushXP / 100;
}

} // namespace ZOL
