// What happens in a mission and concerns others: they hear of it once in each step of the mission, in the order in
// which it happened. Groups, targets, spawners, triggers and paths have an onShootEvent; then tutorials and the screen
// hear it.
//     shooterManager.addEvent(std::make_shared<SEventTargetEscaped>(this));
//     if (event.eventType == ShootEventType::Trigger) use(static_cast<const SEventTrigger&>(event));
#pragma once

#include "core/EnumTable.h"
#include "shooter/defs/KillFeedMedalDef.h"
#include "shooter/defs/ShooterID.h"
#include "shooter/targets/TargetHitResult.h"

#include <algorithm>

namespace ZOL {

class Target;
namespace SHGameComps {
class AlertIconInfo;
class UIActionIcon;
} // namespace SHGameComps

// The type tells a listener which class it may cast the event to. Those without a class of their
// own below, such as Alert, WaveComplete or MissionWon, carry nothing but the type.
enum class ShootEventType : std::int32_t {
    None,
    Hit,
    Miss,
    TargetDeath,
    Alert,
    VisiblyAlerted,
    TargetSpawned,
    Trigger,
    BuffBegin,
    BuffEnd,
    StartLeadIn,
    EndLeadIn,
    SpawnAlertIcon,
    HordeActive,
    TargetEscaped,
    CriticalHit,
    WaveComplete,
    MissionWon,
    MissionLost,
    UnrestrainTargets,
    ActionIconSpawned,
    // When this one is passed on, the manager also sets its globalRetreatActive.
    GlobalRetreat,
    ActionIconHit,
    KillFeedAwardMedal,
    PreGameAlert,
    SpawnToastAlert,
};
const QuenCore::EnumTable& enumOf(ShootEventType);

// What a trigger does to those that it names.
enum class TriggerAction : std::int32_t { Activate, Deactivate, GlobalRetreat, LaunchTutorial };
const QuenCore::EnumTable& enumOf(TriggerAction);

// Events are shared as pointers to const: the same object may lie in the pending, the persistent
// and the screen's list, so a listener can't change what the next one hears.
class ShootEvent {
public:
    explicit ShootEvent(ShootEventType type = ShootEventType::None) : eventType(type) {}
    virtual ~ShootEvent() = default;

    // Has to fit the class of the object, since listeners cast by it with static_cast, which
    // checks nothing.
    ShootEventType eventType;
};
using ShootEventRef = std::shared_ptr<const ShootEvent>;

// Most tell only whom they are about.
template<ShootEventType Type>
class TargetEvent : public ShootEvent {
public:
    explicit TargetEvent(Target* target) : ShootEvent(Type), target(target) {}
    // Not owned. Targets live as long as their mission, so an event mustn't be kept beyond it.
    Target* target;
};
using SEventVisiblyAlerted = TargetEvent<ShootEventType::VisiblyAlerted>;
using SEventTargetSpawned = TargetEvent<ShootEventType::TargetSpawned>;
using SEventTargetEscaped = TargetEvent<ShootEventType::TargetEscaped>;

// Built like TargetEvent but no relative of it: a BuffBegin must be cast to SEventBuffBegin, not
// to one of the TargetEvents.
template<ShootEventType Type>
class BufferEvent : public ShootEvent {
public:
    explicit BufferEvent(Target* buffer) : ShootEvent(Type), buffer(buffer) {}
    Target* buffer; // who helps the others
};
using SEventBuffBegin = BufferEvent<ShootEventType::BuffBegin>;
using SEventBuffEnd = BufferEvent<ShootEventType::BuffEnd>;

// For what a hit has brought about, so that listeners learn of the attack as well as of the
// target.
template<ShootEventType Type>
class HitEvent : public ShootEvent {
public:
    HitEvent(Target* target, const TargetHitResult& hitResult)
        : ShootEvent(Type), target(target), hitResult(hitResult) {}
    Target* target;
    // A copy, because the event is heard later than it is raised, when the caller's own result may
    // be gone.
    TargetHitResult hitResult;
};
using SEventTargetDeath = HitEvent<ShootEventType::TargetDeath>;
using SEventCriticalHit = HitEvent<ShootEventType::CriticalHit>;

template<ShootEventType Type>
class ActionIconEvent : public ShootEvent {
public:
    ActionIconEvent(Target* target, SHGameComps::UIActionIcon* icon) : ShootEvent(Type), target(target), icon(icon) {}
    Target* target;
    // Not owned either: the icon has to last until the event has been heard.
    SHGameComps::UIActionIcon* icon;
};
using SEventActionIconSpawned = ActionIconEvent<ShootEventType::ActionIconSpawned>;
using SEventActionIconHit = ActionIconEvent<ShootEventType::ActionIconHit>;

class SEventSpawnAlertIcon : public ShootEvent {
public:
    SEventSpawnAlertIcon(Target* target, std::shared_ptr<SHGameComps::AlertIconInfo> info)
        : ShootEvent(ShootEventType::SpawnAlertIcon), target(target), info(std::move(info)) {}
    Target* target;
    // Shared, so the info lasts as long as the event that carries it.
    std::shared_ptr<SHGameComps::AlertIconInfo> info;
};

class SEventSpawnToastAlert : public ShootEvent {
public:
    SEventSpawnToastAlert(Target* target, float duration)
        : ShootEvent(ShootEventType::SpawnToastAlert), target(target), duration(duration) {}
    Target* target;
    float duration; // s
};

class SEventKillFeedAwardMedal : public ShootEvent {
public:
    explicit SEventKillFeedAwardMedal(std::shared_ptr<const KillFeedMedalDef> medalDef)
        : ShootEvent(ShootEventType::KillFeedAwardMedal), medalDef(std::move(medalDef)) {}
    std::shared_ptr<const KillFeedMedalDef> medalDef;
};

// Goes to every listener, whether it is meant or not; each finds out for itself with `names`.
class SEventTrigger : public ShootEvent {
public:
    SEventTrigger(TriggerAction action, std::vector<ShooterID> triggerIds)
        : ShootEvent(ShootEventType::Trigger), action(action), triggerIds(std::move(triggerIds)) {}
    // An empty list names nobody.
    bool names(ShooterID id) const { return std::ranges::find(triggerIds, id) != triggerIds.end(); }

    TriggerAction action;
    std::vector<ShooterID> triggerIds;
};

// Like a trigger it reaches more targets than it means, so a listener has to look for its own id
// in the list.
class SEventUnrestrainTargets : public ShootEvent {
public:
    explicit SEventUnrestrainTargets(std::vector<ShooterID> targetIDs)
        : ShootEvent(ShootEventType::UnrestrainTargets), targetIDs(std::move(targetIDs)) {}
    std::vector<ShooterID> targetIDs;
};

} // namespace ZOL
