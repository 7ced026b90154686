/*
 * Brings targets into the mission on a timer, within limits of its own and of the mission. While
 * logicActive is set, update counts down; once the time is up and canSpawn agrees, doSpawn picks a
 * kind by chance or in turn and _spawnTarget puts it somewhere on the disc. Events only switch
 * logicActive. The limits rest on totalSpawned and curAliveTargets, so whatever adds targets here
 * must keep both up to date.
 */
#include "shooter/level/SSpawnArea.h"

#include "core/Log.h"
#include "shooter/level/LevelData.h"
#include "shooter/level/SGroup.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/targets/Target.h"

#include <cmath>

namespace ZOL {

using engine::Quaternion;
using engine::Vector3;

namespace {

SSpawnArea::SpawnData readSpawn(const ASObject& data, const ShooterDefs& defs) {
    SSpawnArea::SpawnData spawn;
    spawn.weight = SFix::Parse(data.get("w"));
    spawn.unique = Convert::toBool(data.get("unique"));
    // A unique kind has a count of 1 and is no burst, whatever the data say, so its turn ends
    // after one pick.
    spawn.spawnCount = spawn.unique ? 1 : data.getInteger("sc", 0);
    spawn.isSpawnAllBurst = !spawn.unique && Convert::toBool(data.get("isBurst"));
    const std::string kind = required(data, "t").ToString();
    spawn.targetDef = defs.targets[kind];
    if (!spawn.targetDef) throw ArgumentError("there is no target \"" + kind + "\"");
    if (data.get("targetData").isObject()) spawn.targetParams = data.get("targetData").as<ObjectRef>();
    return spawn;
}

} // namespace

void SSpawnArea::init(const ASObject& data, SGroup* parentGroup) {
    _parentGroup = parentGroup;
    spawnAction = static_cast<SpawnAction>(data.tryGet<std::int32_t>("action", 0));
    if (spawnAction == SpawnAction::DO_ONCE) {
        spawnCount = data.getInteger("count", 1);
        enableRetrying = !data.hasOwnProperty("enableRetrying") || Convert::toBool(data.get("enableRetrying"));
    }
    if (spawnAction == SpawnAction::AUTO_SPAWN) {
        // "maxC" serves where "spawnLimit" is missing. The final -1 means no limit, as maySpawn
        // checks only limits above 0.
        totalSpawnLimit = data.getInteger("spawnLimit", data.getInteger("maxC", -1));
        maxAliveCount = data.getInteger("maxAC", -1);
    }
    pos = readVector(data.get("p"));
    rotation = Quaternion::euler(readVector(data.get("rotation")));
    // Only the heading is kept: with y set to 0 a tilted area still brings upright targets.
    Vector3 ahead = rotation * Vector3::forward;
    ahead.y = 0;
    eulerRotY = Quaternion::look(ahead).toEuler();
    radius = data.getFloat("r", 0);
    isTriggered = Convert::toBool(data.get("trigger"));
    isHordeSpawner = Convert::toBool(data.get("horde"));
    // One that waits for a trigger or the horde starts switched off, and onShootEvent wakes it.
    logicActive = !isTriggered && !isHordeSpawner;
    randomSpawn = Convert::toBool(data.get("random"));
    priority = data.getInteger("priority", 0);

    for (const Value& delay : *required(data, "delays").as<ArrayRef>()) spawnDelays.push_back(Convert::toFloat(delay));
    if (spawnDelays.empty()) throw ArgumentError("\"delays\" is empty");
    for (const Value& spawn : *required(data, "s").as<ArrayRef>())
        spawnData.push_back(readSpawn(*spawn.as<ObjectRef>(), *shooterManager.defs));
    curSpawnTimer = SFix(spawnDelays.front());
    logicID = registerID(data.get("id"));
}

void SSpawnArea::update(SFix dt) {
    if (!logicActive) return;
    curSpawnTimer -= dt;
    // A refusal takes no new delay. The timer stays at or below zero, and the next update tries
    // again at once.
    if (curSpawnTimer <= SFix::Zero && canSpawn()) {
        if (spawnAction == SpawnAction::AUTO_SPAWN) {
            doSpawn();
            nextSpawnDelay();
        } else if (spawnAction == SpawnAction::DO_ONCE) {
            for (std::int32_t i = 0; i < spawnCount - totalSpawned; i++) doSpawn();
            // Without retrying the spawner switches itself off here, whoever came, until an event
            // sets logicActive again.
            if (enableRetrying)
                nextSpawnDelay();
            else
                logicActive = false;
        }
    }
    // This runs after the attempt above, so the place of a target that died is free from the next
    // update on.
    std::erase_if(curAliveTargets, [](const Target* target) { return target->IsDead() || target->disabled; });
}

// Wraps maySpawn to report refusals. cannotSpawnFilters runs at each refused try, which can be
// every update while a limit holds, and also for refused members of a burst.
bool SSpawnArea::canSpawn() {
    if (maySpawn()) return true;
    if (cannotSpawnFilters) cannotSpawnFilters(*this);
    return false;
}

bool SSpawnArea::maySpawn() {
    if (isHordeSpawner && !shooterManager.alertMeters.canHordeSpawn()) return false;
    const std::int32_t mostAlive =
        isHordeSpawner ? shooterManager.alertMeters.mostAlive() : shooterManager.curObjective->def->maxAliveEnemies;
    // This cap counts the enemies of the whole mission, not just those of this spawner; 0 or less
    // means no cap.
    if (mostAlive > 0 && shooterManager.counts.enemies().numAlive >= mostAlive) return false;

    switch (spawnAction) {
    case SpawnAction::AUTO_SPAWN:
        if (totalSpawnLimit > 0 && totalSpawned >= totalSpawnLimit) return false;
        if (maxAliveCount > 0 && static_cast<std::int32_t>(curAliveTargets.size()) >= maxAliveCount) return false;
        break;
    case SpawnAction::DO_ONCE:
        if (spawnCount > 0 && totalSpawned >= spawnCount) return false;
        break;
    default: Log::Error("unhandled spawn action in canSpawn!");
    }

    bool may = true;
    for (const auto& filter : canSpawnFilters) may = filter(*this);
    return may;
}

// Adds up the weights of the kinds still allowed, then walks them until the sum reaches the drawn
// share of it. With weights 1 and 3 and a share of 0.5 the threshold is 2: the sums are 1, then 4,
// so the second is taken. Both passes must skip the same kinds, or the threshold would not fit the
// sums. Null when no kind is left.
SSpawnArea::SpawnData* SSpawnArea::chooseByChance() {
    const SFix share = shooterManager.random.fixValue();
    SFix all, sum;
    for (const SpawnData& data : spawnData)
        if (_canSpawnData(data)) all += data.weight;
    const SFix threshold = share * all;
    for (SpawnData& data : spawnData) {
        if (!_canSpawnData(data)) continue;
        sum += data.weight;
        if (sum >= threshold) return &data;
    }
    return nullptr;
}

// Gives each kind spawnCount picks before the next one's turn; counts of 2 and 1 give A, A, B, A,
// A, B. A burst uses up its turn with one pick, since doSpawn brings all its members.
SSpawnArea::SpawnData* SSpawnArea::chooseInTurn() {
    const std::size_t start = curSpawnIndex;
    do {
        SpawnData& data = spawnData[curSpawnIndex];
        curSpawnCountIdx++;
        // The cursor moves on before the kind is tested, so a unique one already used is passed
        // over. Back at the start with nothing found, the loop ends and the result is null.
        if (data.isSpawnAllBurst || curSpawnCountIdx >= data.spawnCount) {
            curSpawnIndex = (curSpawnIndex + 1) % spawnData.size();
            curSpawnCountIdx = 0;
        }
        if (_canSpawnData(data)) return &data;
    } while (curSpawnIndex != start);
    return nullptr;
}

bool SSpawnArea::doSpawn() {
    if (spawnData.empty()) return false;
    SpawnData* const data = randomSpawn ? chooseByChance() : chooseInTurn();
    if (!data) return false;
    const std::int32_t before = totalSpawned;
    const std::int32_t count = data->isSpawnAllBurst ? data->spawnCount : 1;
    // Asked again for each member, as every spawn raises the counts and a limit can be reached in
    // the middle of a burst.
    for (std::int32_t i = 0; i < count; i++)
        if (canSpawn()) _spawnTarget(*data);
    return totalSpawned > before;
}

void SSpawnArea::_spawnTarget(SpawnData& targetSpawn) {
    // The root spreads targets evenly over the area, since a quarter of the disc lies within half
    // its radius: a draw of 0.25 gives 0.5. Without it they would crowd the middle.
    const float distance = std::sqrt(shooterManager.random.valueF());
    const float angle = shooterManager.random.valueF() * engine::kPi * 2;
    FixedVector3 place(pos);
    place.x += SFix(distance * std::cos(angle) * radius);
    place.z += SFix(distance * std::sin(angle) * radius);
    // Counted before the target is made, so an addTarget that returns null still uses up the
    // limits.
    totalSpawned++;
    targetSpawn.numSpawned++;
    if (isHordeSpawner) shooterManager.alertMeters.consumeHordeSpawn();
    Target* const target = shooterManager.addTarget(targetSpawn.targetDef, targetSpawn.targetParams, place, eulerRotY,
                                                    _parentGroup, targetSpawn.targetId);
    if (!target) return;
    if (!targetSpawn.targetId) targetSpawn.targetId = target->logicId;
    // The listeners run first and thus don't find the new target in curAliveTargets yet.
    for (const auto& tell : onSpawnTargets) tell(*this, *target);
    curAliveTargets.push_back(target);
}

void SSpawnArea::nextSpawnDelay() {
    // Delays of 5, 1 and 2 run as 5, 1, 2, 1, 2; a single delay repeats.
    if (++spawnDelayIdx >= spawnDelays.size()) spawnDelayIdx = spawnDelays.size() > 1 ? 1 : 0;
    curSpawnTimer = SFix(spawnDelays[spawnDelayIdx]);
}

// Switching leaves curSpawnTimer alone: a deactivated spawner later goes on with the time it had
// left.
void SSpawnArea::onShootEvent(const ShootEvent& ev) {
    if (ev.eventType == ShootEventType::HordeActive && isHordeSpawner) logicActive = true;
    if (ev.eventType != ShootEventType::Trigger) return;
    const auto& trigger = static_cast<const SEventTrigger&>(ev);
    if (!trigger.names(logicID)) return;
    if (trigger.action == TriggerAction::Activate) logicActive = true;
    if (trigger.action == TriggerAction::Deactivate) logicActive = false;
}

bool SSpawnArea::isInfiniteSpawner() const {
    return spawnAction == SpawnAction::AUTO_SPAWN && (totalSpawnLimit == 0 || totalSpawnLimit > kTotalSpawnLimit);
}

} // namespace ZOL
