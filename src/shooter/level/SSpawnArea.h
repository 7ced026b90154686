// Brings targets into the level, now and then, somewhere on a disc.
#pragma once

#include "core/SFix.h"
#include "platform/engine/Maths.h"
#include "shooter/mission/MissionObject.h"

namespace ZOL {

class SGroup;
class ShootEvent;
class Target;
class TargetDef;

class SSpawnArea : public MissionObject {
public:
    static constexpr const char* kTypeName = "SSpawnArea";
    static constexpr std::int32_t kTotalSpawnLimit = 150; // who brings more has no end
    enum class SpawnAction : std::int32_t {
        AUTO_SPAWN, // one after the other
        DO_ONCE,    // some at once
    };
    // One kind that it may bring.
    struct SpawnData {
        SFix weight;                  // of a random choice
        bool unique = false;          // only once
        bool isSpawnAllBurst = false; // all of them at once
        std::int32_t spawnCount = 0;  // in a row, before the next kind's turn
        std::shared_ptr<const TargetDef> targetDef;
        ObjectRef targetParams;
        std::int32_t numSpawned = 0;
        ShooterID targetId; // all of them share the first one's
    };

    using MissionObject::MissionObject;
    void init(const ASObject& data, SGroup* parentGroup);

    void update(SFix dt);
    void onShootEvent(const ShootEvent& ev);
    bool canSpawn();
    bool doSpawn(); // whether anybody came
    bool isInfiniteSpawner() const;
    std::string ToString() const override { return "spawner " + logicID.ToString(); }

    ShooterID logicID;
    SpawnAction spawnAction = SpawnAction::AUTO_SPAWN;
    bool logicActive = true;
    bool isHordeSpawner = false, isTriggered = false, randomSpawn = false;
    engine::Vector3 pos;
    engine::Quaternion rotation;
    engine::Vector3 eulerRotY; // of those who come: upright, degrees
    float radius = 0;
    std::int32_t priority = 0;      // higher ones first
    std::vector<float> spawnDelays; // s; the first once, then the others in turn
    std::vector<SpawnData> spawnData;
    std::int32_t spawnCount = 0;                         // of DO_ONCE
    bool enableRetrying = false;                         // and it goes on
    std::int32_t totalSpawnLimit = 0, maxAliveCount = 0; // of AUTO_SPAWN; up to 0: none

    std::int32_t totalSpawned = 0;
    std::vector<Target*> curAliveTargets;
    // Of group spawns. Of several tests the last one decides.
    std::vector<std::function<bool(SSpawnArea&)>> canSpawnFilters;
    std::function<void(SSpawnArea&)> cannotSpawnFilters;
    std::vector<std::function<void(SSpawnArea&, Target&)>> onSpawnTargets;

private:
    bool maySpawn();
    static bool _canSpawnData(const SpawnData& data) { return !data.unique || data.numSpawned == 0; }
    SpawnData* chooseByChance();
    SpawnData* chooseInTurn();
    void _spawnTarget(SpawnData& targetSpawn);
    void nextSpawnDelay();

    std::size_t curSpawnIndex = 0, spawnDelayIdx = 0;
    std::int32_t curSpawnCountIdx = 0;
    SFix curSpawnTimer; // s to the next attempt
    SGroup* _parentGroup = nullptr;
};

} // namespace ZOL
