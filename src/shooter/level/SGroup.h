// Objects of a level that are switched on and off together: a new area, a wave, a reinforcement. In a mission with
// groups only those of active ones do anything; what names no group belongs to one that is always active.
#pragma once

#include "shooter/mission/MissionObject.h"
#include "shooter/mission/ShooterManager.h"

namespace ZOL {

class SGroup : public MissionObject {
public:
    static constexpr const char* kTypeName = "SGroup";
    enum class GroupType : std::int32_t {
        None,
        Wave,        // one after the other, each with an objective
        GroupSpawn,  // called by a target, for so many
        ActiveGroup, // from the beginning on
    };

    explicit SGroup(ShooterManager& manager);
    ~SGroup() override;
    void init() {} // the one for all that names none
    void init(const ASObject& data);

    void onShootEvent(const ShootEvent& ev);
    // Its spawners may bring so many more.
    void activateGroupSpawn(Target* activator, std::int32_t spawnCount);
    std::string ToString() const override { return "group " + logicID.ToString(); }

    GroupType type = GroupType::None;
    ShooterID logicID;
    bool isActive = false;
    std::vector<Target*> targets;
    std::vector<SSpawnArea*> spawners;
    std::vector<STrigger*> triggers;
    std::vector<SProp*> props;
    ShooterManager::ByType<SWaypoint*> waypoints;
    std::int32_t waveOrder = -1;
    std::unique_ptr<ShooterObjective> objective; // of a wave

    // Of a group spawn.
    std::int32_t numSpawnsLeft = 0;
    bool requiredKills = false; // who is to come counts as alive already
    bool isBurst = true;        // what can't come at once never comes

private:
    void tellWhatHasHappened();
    void limitSpawners();
    void dropSpawnsLeft();

    bool _areSpawnersLimited = false;
};

} // namespace ZOL
