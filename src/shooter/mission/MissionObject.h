// What belongs to a mission: its targets, the player, the objects of its level. They live as long as the mission does,
// so they refer to each other by plain pointers.
//
// They are made in two steps, since the second calls overridden functions and hands the object itself around:
//     auto* trigger = manager.add<STrigger>(data);   // make_shared<STrigger>(manager), then init(data)
#pragma once

#include "shooter/defs/ShooterID.h"

namespace ZOL {

class ShooterManager;

class MissionObject : public ShooterObject, public std::enable_shared_from_this<MissionObject> {
public:
    explicit MissionObject(ShooterManager& manager) : shooterManager(manager) {}
    MissionObject(const MissionObject&) = delete;
    MissionObject& operator=(const MissionObject&) = delete;

    ShooterManager& shooterManager;

protected:
    // Not in the constructor.
    ShooterID registerID(const Value& serializedId) {
        return ShooterID::Factory::Register(shared_from_this(), serializedId);
    }
    ShooterID registerID(ShooterID forcedId) { return ShooterID::Factory::Register(shared_from_this(), forcedId); }
};

} // namespace ZOL
