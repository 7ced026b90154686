/*
 * Keeps the count of zombies around the city and the time of the next one, startTime, in step with
 * the server. Each change is made here at once, told to listeners through the city context, and
 * then sent off with the time or roll it rests on. doResolve adds the zombies that have come due,
 * killZombieSpawn takes one away and restarts a clock that stood still at the limit. The tutorial
 * pair replaces the count and holds the clock through paused.
 */
#include "city/activities/ZombieSpawnActivity.h"

#include "city/defs/CityRules.h"
#include "city/state/CityContext.h"
#include "net/ServerClock.h"
#include "player/UserManager.h"

namespace ZOL {

void ZombieSpawnActivity::setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                                            const ASObject& obj) {
    PersistentActivity::setFromJSONObject(city, activityDef, mapGUID, obj);
    zombies = obj.getInteger("zmb", 0);
    nextTimeLCG = obj.getInteger("ntr", 0);
}

// startTime is when the next zombie is due, not when something began. 0 means that nothing is
// awaited, because the tutorial holds the clock or the limit is reached.
std::int64_t ZombieSpawnActivity::getFinishTimeSecs() const {
    return paused || zombies >= cityDefs().zombieSpawnMax ? 0 : startTime;
}

std::int64_t ZombieSpawnActivity::drawDelay() { return CityRules::drawZombieDelay(cityDefs(), nextTimeLCG); }

// The index is the count before this one, so the first zombie gets 0; listeners already see the
// raised count.
void ZombieSpawnActivity::spawn(bool tutorial) {
    const std::int32_t index = zombies++;
    context->dispatchEvent(
        ZombieActivityEvent(CityEvent::ACTIVITY_ZOMBIE_SPAWNED, shared_from_this(), index, tutorial));
}

void ZombieSpawnActivity::doResolve(std::int64_t curTimeSecs) {
    // Catches up on everything missed. With startTime 100, delays of 30 and the time at 150,
    // zombies come for 100 and 130, and startTime ends at 160. Adding to the due time instead of
    // the current one keeps late calls from shifting the schedule.
    while (startTime <= curTimeSecs && zombies < cityDefs().zombieSpawnMax) {
        const std::int64_t delay = drawDelay();
        spawn(false);
        startTime += delay;
    }
    send({"activities/resolveZombieSpawn", "Zombie sapwn resolve success: ", "Zombie spawn resolve fail: ", true},
         {{"time", curTimeSecs}});
}

bool ZombieSpawnActivity::killZombieSpawn(std::optional<CurrencySet>& reward) {
    reward.reset();
    if (!canKillZombieSpawn()) return false;
    const CityDefs& defs = cityDefs();
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    // Must be tested before the count drops: only at the limit had the clock stopped, and its old
    // startTime could lie far back and bring a new zombie at once. Below the limit the running
    // wait is left alone.
    if (zombies == defs.zombieSpawnMax) startTime = now + drawDelay();
    zombies--;
    const std::int32_t roll = context->nextPairedRand() % 100;
    // A chance of 30 pays on rolls below 30. The roll goes to the server too, and a kill without
    // pay still returns true.
    if (roll < defs.zombieSpawnRewardChance) {
        reward = defs.zombieSpawnReward;
        context->doCurrencyTransaction(*reward, false);
    }
    context->dispatchEvent(
        ZombieActivityEvent(CityEvent::ACTIVITY_ZOMBIE_KILLED, shared_from_this(), zombies + 1, paused));
    send({"activities/killZombieSpawn", "Kill zombie success: ", "Kill zombie spawn fail: ", true},
         {{"rroll", roll}, {"time", now}});
    return true;
}

bool ZombieSpawnActivity::beginZombieGenTut(std::int32_t numZombies) {
    if (UserManager::user->hasCookie(kCookie_ZombieTutStart)) return false;
    UserManager::user->addCookie(kCookie_ZombieTutStart);
    zombies = 0;
    context->dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_ZOMBIE_TUT_BEGIN, shared_from_this()));
    while (zombies < numZombies) spawn(true);
    // Set only after the spawns; from here getFinishTimeSecs gives 0 until endZombieGenTut has its
    // reply.
    paused = true;
    send({"activities/beginZombieGenTut", "_onTutBegin: ", "_onTutBeginFail: ", true}, {{"num", numZombies}});
    return true;
}

bool ZombieSpawnActivity::endZombieGenTut() {
    if (UserManager::user->hasCookie(kCookie_ZombieTutEnd)) return false;
    UserManager::user->addCookie(kCookie_ZombieTutEnd);
    // The next zombie is due from this moment, but the clock stays held until the reply handler
    // clears paused.
    startTime = ServerClock::getOffsetNowFrame();
    zombies = 0;
    context->dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_ZOMBIE_TUT_END, shared_from_this()));
    send({"activities/endZombieGenTut", "_onTutEnd: ", "_onTutEndFail: ", true}, {{"time", startTime}}, {},
         [this](const ASObject&) {
             paused = false;
             tellUpdated();
         });
    return true;
}

} // namespace ZOL
