// Watches the mission, and when its condition is met, switches groups, spawners and those who wait for it; or it sends
// all enemies away, or starts a tutorial.
#pragma once

#include "platform/engine/Maths.h"
#include "shooter/level/SObjFilters.h"
#include "shooter/mission/Conditions.h"
#include "shooter/mission/MissionObject.h"
#include "shooter/mission/ShootEvent.h"

namespace ZOL {

class STrigger : public MissionObject {
public:
    static constexpr const char* kTypeName = "STrigger";
    enum class TriggerType : std::int32_t {
        Radial, // a target comes near
        Timer,
        Kill, // so many enemies are dead
        Generic,
        KillUnique,
    };
    using TriggerAction = ZOL::TriggerAction;

    using MissionObject::MissionObject;
    void init(const ASObject& data);

    void Update(SFix dt);
    void onShootEvent(const ShootEvent& ev);
    std::string ToString() const override { return "trigger " + id.ToString(); }

    ShooterID id;
    bool active = true;
    bool doOnce = false;
    engine::Vector3 pos; // the middle of an upright cylinder
    SFix radius, height;
    std::string tutorial;
    SObjFilters filters; // whom it looks at
    std::function<void(STrigger&)> onTriggered;

private:
    ShooterConditions::Conditions readConditions(const ASObject& data) const;
    void watchTargets();
    void _checkTriggerTarget(const Target& target);
    void _onTriggered();
    bool _triggerDone() const { return doOnce && _timesTriggered >= 1; }

    TriggerType _type = TriggerType::Radial;
    TriggerAction _action = TriggerAction::Activate;
    SFix _timer; // s left
    ShooterConditions::Conditions _conditions;
    std::int32_t _timesTriggered = 0;
    bool _beginAfterAlert = false;
    std::vector<ShooterID> _triggerIds; // of those that it switches
};

} // namespace ZOL
