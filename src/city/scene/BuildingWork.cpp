// What a building shows of its work, and what its people do meanwhile.
#include "city/activities/GenerationActivity.h"
#include "city/activities/ReliefActivity.h"
#include "city/activities/ScavengeActivity.h"
#include "city/activities/VillagerGenActivity.h"
#include "city/activities/VillagerTasks.h"
#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/scene/VillagerUnit.h"
#include "city/state/CityContext.h"
#include "city/state/CityLinks.h"
#include "core/Log.h"
#include "net/ServerClock.h"
#include "render/fx/ParticleManager.h"

#include <algorithm>

namespace ZOL {

using namespace QuenCore;

namespace {

// Sequence categories for people at work and at rest; updateWorkState stops the one that no longer
// fits, playWorkerSequence starts the one that does.
constexpr const char *kActiveWorker = "ActiveWorker", *kInactiveWorker = "InactiveWorker";

// Production and assigned tasks run only while time is left, so one that is finished and waits to
// be collected no longer counts. Relief runs as long as it has its evt; an activity of another
// kind never does.
bool isRunning(const Activity& activity) {
    if (const auto* generation = dynamic_cast<const GenerationActivity*>(&activity))
        return generation->getProductionTimeLeft() > 0;
    if (const auto* task = dynamic_cast<const AssignActionActivity*>(&activity))
        return task->getProductionTimeLeft() > 0;
    const auto* relief = dynamic_cast<const ReliefActivity*>(&activity);
    return relief && relief->evt;
}

} // namespace

// The order decides: a rush, a running activity or an open request makes the building work
// whatever its subtype or power. After that a scavenging building works unless it is temporary,
// and a housing one works while it has power. With both subtypes, the scavenging answer wins.
bool BuildingUnit::hasActivityTask() {
    if (rushing) return true;
    for (const auto& [id, activity] : city->getContext()->activities)
        if (activity->unitGUID == unitGUID && isRunning(*activity)) return true;
    if (openRequestCount >= 1) return true;
    if (unitDef->hasSubType(CityUnitDef::kType_Scavenging)) return !temporary;
    return unitDef->hasSubType(CityUnitDef::kType_Housing) && powered();
}

// Acts only when the answer of hasActivityTask changes, so sequences are not stopped again on each
// call.
void BuildingUnit::updateWorkState() {
    const bool works = hasActivityTask();
    if (works == _hadActivityTask) return;
    // The category stopped is that of the state being left: work that begins ends the resting
    // sequences, and the other way round.
    _sequenceOwner->stopAllSequences(works ? kInactiveWorker : kActiveWorker, false);
    // An empty list no longer matches the number of villagers, so playWorkerSequence lays out a
    // fresh ring when they next rest.
    if (works) _inactiveVillagerPoints.clear();
    _hadActivityTask = works;
}

// The views point into the strings of the map passed in and must not outlive its entries. A state
// without an entry comes back empty, which callers take as nothing to play.
BuildingUnit::States BuildingUnit::statesOf(const ASMap<std::string, std::string>& names) {
    const auto named = [&names](std::string_view state) {
        const std::string* name = names.find(state);
        return name ? std::string_view(*name) : std::string_view();
    };
    return {named("active"), named("inactive"), named("transitionActive"), named("transitionInactive")};
}

// A small state machine over the name of the current animation. Starting from rest, toActive is
// played at once, and on the next call it is the current one, so active is queued behind it. If
// work stops meanwhile, the queue is changed to toInactive instead.
void BuildingUnit::updateWorkingAnim(bool works, float dt) {
    if (!_animInstance || !unitDef->anims.find("active")) return;
    const States s = statesOf(unitDef->anims);
    // Without a transition of its own, a change leads straight to the steady animation.
    const std::string_view toActive = s.toActive.empty() ? s.active : s.toActive,
                           toInactive = s.toInactive.empty() ? s.inactive : s.toInactive;
    ModelAnimInstance& player = *_animInstance;
    const std::string current = player.primaryAnimName();
    if (!player.hasPrimaryAnim()) {
        player.playAnim(std::string(works ? s.active : s.inactive));
    } else if (current == s.active) {
        // Leaving the active animation is queued rather than played, unlike leaving rest below. An
        // empty name clears a change queued earlier if work has resumed in between.
        player.queuedAnim = works ? std::string_view() : toInactive;
    } else if (current == s.inactive) {
        if (works) player.playAnim(std::string(toActive));
    } else if (current == s.toActive) {
        player.queuedAnim = works ? s.active : toInactive;
    } else if (current == s.toInactive) {
        player.queuedAnim = works ? toActive : s.inactive;
    }
    player.update(dt);
}

// Chooses by the name of the current effect. When work ends during the active effect, toInactive
// replaces it; calls then return early until the destroy callback clears the name, and the next
// one adds the inactive effect.
void BuildingUnit::updateWorkingEffect(bool works) {
    if (!unitModels || !unitDef->effects.find("active")) return;
    const States s = statesOf(unitDef->effects);
    const auto isTransition = [&](std::string_view name) {
        return !name.empty() && (name == s.toActive || name == s.toInactive);
    };
    if (isTransition(_currentEffectName)) return; // it ends by itself
    // This views the definition's strings, not _currentEffectName, so it stays valid when the
    // destroy callback clears that name.
    std::string_view wanted = works ? s.active : s.inactive;
    if (!works && !_currentEffectName.empty() && _currentEffectName == s.active && !s.toInactive.empty())
        wanted = s.toInactive;
    if (works && !_currentEffectName.empty() && _currentEffectName == s.inactive && !s.toActive.empty())
        wanted = s.toActive;
    if (wanted == _currentEffectName) return;
    if (_currentEffect) ParticleManager::instance()->destroyEffect(_currentEffect, true);
    if (wanted.empty()) return;
    // Steady effects get ManualLifetime and stay until they are replaced here. Transitions must
    // not, because the early return above waits for them to end.
    _currentEffect = ParticleManager::instance()->addEffect(std::string(wanted), unitModels, {}, {},
                                                            isTransition(wanted) ? ParticleCreateFlags::None
                                                                                 : ParticleCreateFlags::ManualLifetime);
    if (!_currentEffect) return;
    _currentEffectName = wanted;
    _currentEffect->destroyCallback = [unit = engine::Ref<BuildingUnit>(this)](ParticleObject& effect) {
        // An effect that was replaced may report its end late; without this comparison it would
        // wipe the name and pointer of its successor.
        if (!unit || unit->_currentEffect.get() != &effect) return;
        unit->_currentEffect.reset();
        unit->_currentEffectName.clear();
    };
}

// ---- notifications

void BuildingUnit::updateNotification() {
    if (!unitModels || unitDef->notifType.empty() || unitDef->notifObject.empty()) return;
    if (engine::SceneObject* marker = unitModels->find(unitDef->notifObject))
        marker->setActive(cityDefs().redDotEnabled && getNotificationCount() > 0);
}

// Only the gate and scavenging kinds are counted here, and both look at the whole city rather than
// at activities of this unit. An unknown kind gives 0, which keeps the marker hidden.
int BuildingUnit::getNotificationCount() const {
    if (unitDef->notifType.empty() || unitDef->notifObject.empty()) return 0;
    const CityContext& context = *city->getContext();
    if (unitDef->notifType == CityUnitDef::kNotif_Quests) return CityLinks::collectableCityQuests();
    if (unitDef->notifType == CityUnitDef::kNotif_Gate) {
        const auto arrivals = context.findActivityOfType<VillagerGenActivity>();
        return arrivals ? int(arrivals->genVillagers.size()) : 0;
    }
    if (unitDef->notifType != CityUnitDef::kNotif_Scavenging) return 0;
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    int ready = 0;
    for (const auto& [id, activity] : context.activities) {
        auto* trip = dynamic_cast<ScavengeActivity*>(activity.get());
        // Adds 1 for a trip that can be collected and 0 for anything else, so two ready trips
        // among five activities give 2.
        ready += trip && trip->canCollect(now);
    }
    return ready;
}

std::int64_t BuildingUnit::getProductionTimeLeft() const {
    const auto generation = city->getContext()->findActivityForUnit<GenerationActivity>(unitGUID);
    return generation ? generation->getProductionTimeLeft() : -1;
}

// ---- people

void BuildingUnit::playWorkerSequence(VillagerUnit& villager) {
    if (hasActivityTask()) {
        // If no sequence can be had, the villager at least runs to the building instead of
        // standing idle.
        if (_sequenceOwner->playSequence(kActiveWorker, &villager)) return;
        Log::Info("Failed to play sequence for building " + unitDef->name);
        villager.queueSeek(localPosition, DynamicUnit::kAnim_Run);
        return;
    }
    // A differing count means that people came or went, or that work has cleared the spots. After
    // this, spots and villagers have the same length, which the shared index below relies on.
    if (_inactiveVillagerPoints.size() != villagers.size()) _setupInactiveVillagerPoints();
    const auto place = std::ranges::find(villagers, &villager, &engine::Ref<VillagerUnit>::get);
    if (place == villagers.end()) return;
    const Spot& spot = _inactiveVillagerPoints[std::size_t(place - villagers.begin())];
    // Resting takes two steps: one call sends the villager to the spot, and a later one, made once
    // it stands there, starts the sequence. Somebody already on the building's ground walks,
    // others run.
    if (villager.isAtLocation(spot.pos, spot.rot))
        _sequenceOwner->playSequence(kInactiveWorker, &villager);
    else
        villager.queueSeek(spot.pos, spot.rot,
                           isWithinGrid(villager) ? DynamicUnit::kAnim_Walk : DynamicUnit::kAnim_Run, {},
                           DynamicUnit::PathType::Interior);
}

// They stand in a ring and face its middle, each more than a right angle from the others as long as there is room.
void BuildingUnit::_setupInactiveVillagerPoints() {
    BuildingPoint* middle = getPoint(kPoint_Middle, 0);
    const Vector3 centre = middle ? middle->object()->position() : transform->position();
    const float radius = middle ? middle->radius : 1;
    _inactiveVillagerPoints.assign(villagers.size(), {});
    for (std::size_t i = 0; i < villagers.size(); ++i) {
        // An empty entry keeps its default spot, so that the indices still match those of
        // villagers.
        if (!villagers[i]) continue;
        const Vector3 from = villagers[i]->localPosition - centre;
        const float distance = from.length();
        // Starts from the point of the ring in the villager's own direction. With the centre at 0,
        // a radius of 2 and a villager at (3, 0, 4), the distance is 5 and the offset (1.2, 0,
        // 1.6). Somebody in the very centre has no direction and would cause a division by zero,
        // hence the fixed one.
        const Vector3 first = distance < engine::kSmallest ? Vector3{radius, 0, 0} : from * (radius / distance);
        const auto isFree = [&](const Vector3& offset) {
            for (std::size_t k = 0; k < i; ++k) {
                const Vector3 other = _inactiveVillagerPoints[k].pos - centre;
                // The dot product of two unit vectors is the cosine of their angle, so anything
                // above about 0 is too close. Only villagers placed earlier are compared.
                if (dot(offset.normalized(), other.normalized()) > -4.371139e-8f) return false;
            }
            return true;
        };
        Vector3 offset = first;
        // Turns in steps of 10 degrees and takes the first free place. Starting 25 degrees past a
        // neighbour, it refuses 35 to 85 and takes 95. A level ring has room for three at most;
        // whoever finds none keeps the unturned offset.
        for (int degrees = 0; degrees < 360; degrees += 10) {
            const Vector3 candidate = Quaternion::aboutAxis(float(degrees), Vector3::up) * first;
            if (!isFree(candidate)) continue;
            offset = candidate;
            break;
        }
        _inactiveVillagerPoints[i] = {centre + offset, Quaternion::look(-offset)};
    }
}

// This and the two methods below pass on every activity they are given, without checking whose it
// is; that is left to the villagers.
void BuildingUnit::onActivityUpdated(const ActivityPtr& activity) {
    for (const auto& villager : villagers)
        if (villager) villager->onActivityUpdated(activity);
}
void BuildingUnit::onActivityComplete(const ActivityPtr& activity) {
    for (const auto& villager : villagers)
        if (villager) villager->onActivityComplete(activity);
}
void BuildingUnit::onActivityTaskStarted(const ActivityPtr& activity) {
    for (const auto& villager : villagers)
        if (villager) villager->onActivityTaskStarted(activity);
}

void BuildingUnit::setVillagersSelectable(bool selectable) {
    if (selectable == _selectableVillagers) return;
    _selectableVillagers = selectable;
    for (const auto& villager : villagers)
        if (villager) villager->toggleColliders(selectable);
}

// ---- a rush

void BuildingUnit::beginRushEffect() {
    // From here on hasActivityTask is true even if no activity runs, so the people count as
    // working for the whole rush.
    rushing = true;
    if (_animInstance) _animInstance->setPrimaryAnimSpeed(cityDefs().rushAnimSpeed);
    _rushSound = playCitySound("kCSRush");
}

void BuildingUnit::endRushEffect(bool success) {
    rushing = false;
    if (_animInstance) _animInstance->setPrimaryAnimSpeed(1);
    _sequenceOwner->stopAllSequences(kActiveWorker, false);
    // Loops over a copy, so it stays valid if starting a sequence changes the list. Villagers
    // still held by a sequence are left out.
    for (const auto& villager : std::vector(villagers))
        if (villager && !villager->sequence())
            _sequenceOwner->playSequence(success ? "SucceedRushWorker" : "FailRushWorker", villager);
    if (!success)
        for (int i = 0; i < 3; ++i) _sequenceOwner->playSequence("FailRushBuilding", nullptr);
    // The handle is dropped either way, but only a failure cuts the sound short; after a success
    // it plays out.
    if (const auto sound = std::exchange(_rushSound, nullptr); sound && !success) sound->stop();
}

// ---- a tap

void BuildingUnit::collect(GenerationActivity& production) {
    setVillagersSelectable(true);
    production.completeAction(ServerClock::getOffsetNowFrame());
    playCitySound(unitDef->collectSFX);
}

// One tap collects from one activity at most, the first that is ready; true tells the caller that
// the tap was used for this.
bool BuildingUnit::onPreSelect() {
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    for (const auto& [id, activity] : city->getContext()->activities) {
        if (activity->unitGUID != unitGUID) continue;
        const ActivityPtr running = activity; // collecting may end it
        if (const auto generation = std::dynamic_pointer_cast<GenerationActivity>(running)) {
            // Finished goods without room for them are passed over, so the tap can still reach
            // another activity.
            if (!generation->canCompleteAction(now, true) || !generation->hasRoom()) continue;
            collect(*generation);
            // Leaves at once, because collecting may change the very map this loop walks through.
            return true;
        }
        if (const auto task = std::dynamic_pointer_cast<AssignActionActivity>(running)) {
            if (!task->canCollect()) continue;
            setVillagersSelectable(true);
            const bool heals = std::dynamic_pointer_cast<HealVillagerActivity>(running) != nullptr;
            // collectActivity stands first so that it is always called; healing gets its sound
            // even when that returns false.
            if (task->collectActivity() || heals) playCitySound(unitDef->collectSFX);
            return true;
        }
    }
    return false;
}

} // namespace ZOL
