// How a unit spawns others while it lives: one queue per kind, or one that takes its kinds in turn until all are
// spawned.
#pragma once

#include "core/Fix64.h"
#include "core/Namespaces.h"
#include "core/Text.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace QuenCore {
class ByteArray;
}
namespace ZOLCore {
class SpawnerParams;
class SpawnerQueueDef;
} // namespace ZOLCore

namespace ZOLBattle {

class BattleState;
class BattleUnit;
class SpawnQueueGroup;

// A kind of which a number is still to be spawned.
class FixedSpawnGroup {
public:
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const FixedSpawnGroup* v, bool write);

    const SpawnerQueueDef* _def = nullptr;
    std::int32_t _remainCount = 0;
};

class SpawnQueue {
public:
    enum class State : std::int32_t { None = 0, InitDelay = 1, TriggerDelay = 2, Spawn = 3, FixedSpawner = 4 };

    // With `fixedDefs` the queue spawns all of these in turn.
    void init(const SpawnerParams& sp, const SpawnerQueueDef* def, const std::vector<SpawnerQueueDef>* fixedDefs);
    void update(SpawnQueueGroup& sg, BattleUnit& parentUnit, BattleState& bstate);
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const SpawnQueue* v, bool write);

    const SpawnerQueueDef* _def = nullptr;
    Fix64 _timer; // seconds
    State _state = State::None;
    std::vector<FixedSpawnGroup> _fixedSpawnGroups;
    std::int32_t _curFixedGroup = 0; // whose turn it is

private:
    void _setPostInitDelayState();
    void startSpawning();
    void updateTriggerDelay(const SpawnerParams& sp, BattleUnit& parentUnit, BattleState& bstate);
    void updateSpawn(SpawnQueueGroup& sg, BattleUnit& parentUnit, BattleState& bstate);
    void updateFixedSpawner(SpawnQueueGroup& sg, BattleUnit& parentUnit, BattleState& bstate);
    static void _spawnUnits(SpawnQueueGroup& sg, const Text& typeID, std::int32_t cnt, BattleUnit& parentUnit,
                            BattleState& bstate);
};

class SpawnQueueGroup {
public:
    void init(const SpawnerParams& sp); // part of the unit's class, which must outlive the group
    void setupSpawnGroup();
    void updateSpawn(BattleState& bstate, BattleUnit& parentUnit);
    void onChildDeath(const BattleUnit&) { _aliveCount -= _aliveCount > 0; }
    std::unique_ptr<SpawnQueueGroup> clone() const { return std::make_unique<SpawnQueueGroup>(*this); }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const SpawnQueueGroup* v, bool write);

    const SpawnerParams* _spawnerParams = nullptr;
    std::vector<SpawnQueue> _queues; // empty until they are set up
    std::int32_t _aliveCount = 0;    // spawned units that live
    std::int32_t _spawnAmmo = 0;     // units until the next recharge; −1: any number
    Fix64 _spawnAmmoRecharge;        // seconds since it began
};

} // namespace ZOLBattle
