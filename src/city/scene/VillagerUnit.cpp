/*
 * Drives a villager's figure through the city, frame by frame. An update settles its state in a
 * fixed order: dragged, dead, being revived, then living, where a running sequence goes before a
 * trip and a trip before work or strolling. Behaviour starts as named sequences played through the
 * city, a building or the gate. Two flags carry a trip from frame to frame: _outOfCity, which also
 * blocks enabling the figure, and _walkedToScavengeBuilding, which stands for waiting at the
 * lookout. goOnTrip picks the next step from them, so code that moves him in or out has to keep
 * them in step with his place.
 */
#include "city/scene/VillagerUnit.h"

#include "city/scene/City.h"
#include "city/scene/CitySequenceAction.h"
#include "city/scene/GateUnit.h"
#include "city/state/CityContext.h"
#include "core/Chance.h"
#include "core/Log.h"
#include "net/ServerClock.h"
#include "render/fx/ParticleManager.h"

#include <algorithm>

namespace ZOL {

using namespace QuenCore;

// Null without a villager, without a unit under that id, or when the unit is of another kind, so
// callers have to test the result.
template<class T>
T* VillagerUnit::home() const {
    return villager ? dynamic_cast<T*>(city->getUnit(villager->unit)) : nullptr;
}

// ---- creation

void VillagerUnit::onCreate(const CityUnitData& createData) {
    // Has to be set before home() is asked, which finds the building through it. The count keeps
    // him from being listed twice in a building that already holds him.
    villager = createData.villager;
    if (auto* building = home<BuildingUnit>();
        building && !std::ranges::count(building->villagers, engine::Ref<VillagerUnit>(this)))
        building->villagers.emplace_back(this);
    _specialBehaviour = createData.special;
    DynamicUnit::onCreate(createData);
    if (villager) unitObj->name = villager->name;
}

void VillagerUnit::onPostCreate(const CityUnitData& createData) {
    DynamicUnit::onPostCreate(createData);
    if (villager && villager->isDead()) {
        // Marks the death as played, so onUpdate doesn't run the VillagerDeath sequence for
        // someone who was dead on arrival.
        playDeathInstant();
    } else if (const auto trip = getScavengeActivity()) {
        if (trip->canCollect(ServerClock::getOffsetNowFrame())) {
            _teleportToScavengeCollection();
        } else if (const CityNode* outside = city->grid.getRandomSpawn()) {
            // Still on his way, so he starts outside. Without a spawn tile he stays in the city,
            // and goOnTrip then sends him out through the gate.
            setPosition(outside->worldPos);
            leaveCity();
        }
    }
    if (!temporary) _insideGate = true;
}

void VillagerUnit::playDeathInstant() {
    _deathPlayed = true;
    cancelActions(false);
    // Jumping to the end of the animation shows him already lying there, with no fall to be seen.
    if (getAnimInstance() && getAnimInstance()->playAnim(cityDefs().infectedAnimationDeath))
        getAnimInstance()->setPrimaryAnimTime(getAnimInstance()->primaryAnimLength());
}

void VillagerUnit::checkSpawnWorking() {
    auto* building = home<BuildingUnit>();
    if (!building) return;
    const BuildingPoint* point = nullptr;
    // A gate has a point for each man, a building with a middle area takes him anywhere within it,
    // and others use the first point listed. Only the gate cancels what he was doing, and without
    // a point he stays put.
    if (auto* gate = dynamic_cast<GateUnit*>(building)) {
        point = gate->getPointForVillager(*this);
        if (point) cancelActions(true);
    } else if (const BuildingPoint* middle = building->getPoint(BuildingUnit::kPoint_Middle, 0)) {
        setPosition(CitySequenceActionUtil::getRandomPointInArea(*middle));
        return;
    } else if (!building->pointInfo.empty()) {
        point = (*building->pointInfo.begin()).value.front().point;
    }
    if (!point) return;
    setPosition(point->object()->position());
    setRotation(point->object()->rotation());
}

// ---- every frame

void VillagerUnit::onUpdate(float dt) {
    DynamicUnit::onUpdate(dt);
    // Dragging comes before all else: even a death waits until he is let go.
    if (_moving) return updateDragEffect(dt);
    if (!villager) return;
    if (villager->isDead()) {
        if (_deathPlayed) return;
        if (CitySequenceInstance* playing = sequence()) playing->owner->stopSequence(playing, false);
        cancelActions(false);
        CitySequenceOwner* owner = city->sequenceOwner.get();
        // Someone waiting at the lookout dies through that building's sequences, anyone else
        // through the city's.
        if (BuildingUnit* lookout = _walkedToScavengeBuilding ? city->getScavengingBuilding() : nullptr)
            owner = lookout->sequenceOwner();
        // Stays false while the old sequence is still there or the new one doesn't start, so the
        // next frame tries again. Once true, the branch above ends the update early.
        _deathPlayed = !sequence() && owner->playSequence("VillagerDeath", this);
        updateInjuredEffect(false);
        return;
    }
    if (_reviving) {
        // The wish to revive is kept until the sequence really starts; a refusal is tried again
        // next frame.
        _reviving = !city->sequenceOwner->playSequence("VillagerRevive", this);
        return;
    }
    if (!_specialBehaviour) live();
    updateInjuredEffect(float(villager->health) < cityDefs().villagerInjuredFlatVal);
    // Letting go of him arms the reaction again, so the next selection can play UnassignedSelected
    // once more.
    if (!selected) _playedSelectedSequence = false;
}

// One step a frame: after a stop, what follows is chosen in a later update. Work and strolls are
// only looked for when he has no target, isn't occupied and is in the city.
void VillagerUnit::live() {
    if (sequence()) {
        if (shouldStopSequence()) sequence()->owner->stopSequence(sequence(), false);
    } else if (const auto trip = getScavengeActivity()) {
        goOnTrip(*trip);
    } else if (!hasTarget() && !isOccupied() && !_outOfCity) {
        findSomethingToDo();
    }
}

void VillagerUnit::goOnTrip(const ScavengeActivity& trip) {
    BuildingUnit* lookout = city->getScavengingBuilding();
    // The finishing moment itself counts as finished: with an end at 500 he is sent out at 499 and
    // called back at 500.
    if (trip.getFinishTimeSecs() <= ServerClock::getOffsetNowFrame()) {
        if (_outOfCity) {
            if (auto* gate = city->getGateUnit()) gate->playSequence("ScavengerEnterCity", this);
            _walkedToScavengeBuilding = false;
        } else if (lookout && _walkedToScavengeBuilding) {
            lookout->playSequence("ScavengerWait", this);
        } else if (lookout) {
            // Set only if the walk started; from then on he gets ScavengerWait instead of another
            // walk.
            _walkedToScavengeBuilding = lookout->playSequence("ScavengerWalkToWait", this);
        }
    } else if (!_outOfCity) {
        // Still at the lookout from an earlier trip: he collects first, and with the flag cleared
        // a later call sends him through the gate.
        if (_walkedToScavengeBuilding) {
            if (lookout) lookout->playSequence("ScavengerCollect", this);
            _walkedToScavengeBuilding = false;
        } else if (auto* gate = city->getGateUnit()) {
            gate->playSequence("ScavengerLeaveCity", this);
        }
    }
}

void VillagerUnit::findSomethingToDo() {
    if (city->getContext()->getGameEvent() == CityBlockMode::DefendEventOutcome && city->playRaid(*this)) return;
    // live() comes here only without a trip, so a flag still set means the trip is gone while he
    // waits at the lookout. He finishes there before he goes back to work.
    if (_walkedToScavengeBuilding) {
        if (BuildingUnit* lookout = city->getScavengingBuilding()) lookout->playSequence("ScavengerCollect", this);
        _walkedToScavengeBuilding = false;
    } else if (auto* building = home<BuildingUnit>()) {
        building->playWorkerSequence(*this);
    } else if (auto* gate = dynamic_cast<GateUnit*>(city->getUnit(villager->gateUnit))) {
        gate->playGateSequence(*this);
    } else if (!selected || _playedSelectedSequence) {
        city->sequenceOwner->playSequence("UnassignedWorker", this);
    } else {
        city->sequenceOwner->playSequence("UnassignedSelected", this);
        _playedSelectedSequence = true;
    }
}

// Needs a running sequence. It ends when it belongs to a building he isn't assigned to, when he
// strolls although he has a building, or when he was just selected during a stroll marked
// CanSteal, which makes room for UnassignedSelected.
bool VillagerUnit::shouldStopSequence() const {
    const CitySequenceDef& def = *sequence()->def;
    const auto* building = home<BuildingUnit>();
    const bool strolls = def.category == "UnassignedWorker";
    return (def.has(CitySequenceDef::MustBeAssigned) && building != sequence()->owner->building()) ||
           (building && strolls) ||
           (selected && !_playedSelectedSequence && strolls && def.has(CitySequenceDef::CanSteal));
}

// ---- out and back

std::shared_ptr<ScavengeActivity> VillagerUnit::getScavengeActivity() const {
    // An activity of another kind also gives null, so a result always means a scavenging trip.
    if (!villager || !villager->activity) return nullptr;
    return std::dynamic_pointer_cast<ScavengeActivity>(city->getContext()->activities[villager->activity]);
}

bool VillagerUnit::canVisuallyCollectScavenging() const {
    const auto trip = getScavengeActivity();
    // The trip being ready isn't enough: he must also have reached the lookout.
    return trip && trip->canCollect(ServerClock::getOffsetNowFrame()) && _walkedToScavengeBuilding;
}

void VillagerUnit::leaveCity() {
    Log::Info("Villager " + ToString() + " leaving city");
    if (_outOfCity) return;
    cancelActions(true);
    // Set before onDisable so that a later onEnable is ignored until one of the ways back clears
    // it. A second call leaves at the check above.
    _outOfCity = true;
    _insideGate = false;
    onDisable();
}

void VillagerUnit::enterCity() {
    Log::Info("Villager " + ToString() + " entering city");
    // Must be cleared first, since onEnable returns at once while it is set.
    _outOfCity = false;
    onEnable();
}

bool VillagerUnit::enterCity(const Vector3& destPos, BuildingPoint* point, QueueTargetCallback callback) {
    if (!_outOfCity) return false;
    _outOfCity = false;
    onEnable();
    const CityUnit* gate = city->getUnitBySubType(CityUnitDef::kType_VillagerGen, false);
    // Without such a unit he is only switched on where he stands: nothing is queued and the
    // callback isn't kept, yet the result is true.
    if (!gate) return true;
    const CityNode* outside = city->grid.getRandomSpawn();
    setPosition(outside ? outside->worldPos : gate->localPosition);
    // The direction is taken from where he now stands, so the position has to be set first.
    setRotation(Quaternion::look((destPos - localPosition).normalized()));
    queueSeek(destPos, point, kAnim_Run, std::move(callback), PathType::Gate);
    return true;
}

const CityNode* VillagerUnit::spawnOutOfCIty() {
    // Null has two meanings: he was out already, or there is no spawn tile. In the second case he
    // is still put out of the city, at his old position.
    if (_outOfCity) return nullptr;
    const CityNode* outside = city->grid.getRandomSpawn();
    if (outside) setPosition(outside->worldPos);
    onDisable();
    _outOfCity = true;
    return outside;
}

// A trip that was ended for a price: he is there at once.
void VillagerUnit::onScavengeCollected(const std::shared_ptr<ScavengeActivity>& activity) {
    // Only a negative start time marks such a trip; zero and above are left to goOnTrip. Whoever
    // is at the lookout already needn't be moved.
    if (!activity || activity->startTime >= 0 || _walkedToScavengeBuilding) return;
    Log::Info("Teleporting unit to scavenge location");
    if (CitySequenceInstance* playing = sequence()) playing->owner->stopSequence(playing, true);
    if (_outOfCity) enterCity();
    _teleportToScavengeCollection();
}

void VillagerUnit::_teleportToScavengeCollection() {
    BuildingUnit* lookout = city->getScavengingBuilding();
    const BuildingPoint* middle = lookout ? lookout->getPoint(BuildingUnit::kPoint_Middle, 0) : nullptr;
    // With no place to put him the flags stay as they are, and goOnTrip makes him walk there
    // instead.
    if (!middle) return;
    setPosition(CitySequenceActionUtil::getRandomPointInArea(*middle));
    setRotation(Quaternion::aboutAxis(Chance::shared().real(0, 360), Vector3::up));
    _walkedToScavengeBuilding = _insideGate = true;
}

void VillagerUnit::onEnable() {
    if (_outOfCity) return;
    resumeAnimation();
    DynamicUnit::onEnable();
}

void VillagerUnit::onDisable() {
    pauseAnimation();
    DynamicUnit::onDisable();
}

bool VillagerUnit::isHidden() const {
    const CityUnit* building = home<CityUnit>();
    return building && building->unitDef->hideVillagers;
}

// ---- what becomes of him

void VillagerUnit::onRevive() {
    // Cleared so that a later death is played again. The villager must be alive in the data by the
    // next update, because onUpdate looks at death before it looks at _reviving.
    _deathPlayed = false;
    tintVillager(engine::Color::white);
    if (CitySequenceInstance* playing = sequence()) playing->owner->stopSequence(playing, true);
    cancelActions(true);
    _reviving = true;
}

void VillagerUnit::onLevelUp() {
    if (!villager || villager->isDead()) return;
    playInterruptAnim(cityDefs().villagerAnimationCheer, 1);
    playCitySound(villager->gender == Villager::kGender_Male ? "kCSCelebrationMale" : "kCSCelebrationFemale");
    if (ResourceManager::instance()->loadResource(cityDefs().levelUpParticle))
        ParticleManager::instance()->addEffect(cityDefs().levelUpParticle, nullptr, worldPosition, localRotation,
                                               ParticleCreateFlags::None);
}

void VillagerUnit::villagersChanged() {
    initWorkerProperties();
    // Whoever runs through the gate runs on: it would shut before him.
    if (sequence() && sequence()->def->has(CitySequenceDef::Uninterruptible)) return;
    initUnitModels();
    // Run again because the models were just rebuilt; the call at the top serves those who return
    // early.
    initWorkerProperties();
    cancelActions(true);
}

bool VillagerUnit::isNearDeadBody() const {
    // Squared on both sides to spare the root. With a distance of 3 the limit is 9: a body 2 away
    // on two axes gives 8 and counts, 3 and 1 give 10 and don't. A dead villager finds himself, at
    // distance 0.
    const float reach = cityDefs().nearDeadBodyDist * cityDefs().nearDeadBodyDist;
    return std::ranges::any_of(city->villagers, [&](const auto& other) {
        return other && other->villager && other->villager->isDead() &&
               (other->localPosition - localPosition).lengthSquared() <= reach;
    });
}

// ---- under the finger

bool VillagerUnit::onPreSelect() {
    // False means nothing was done; true means the touch was spent on levelling him up.
    if (!villager || !city->getContext()->canVillagerLevelUp(*villager)) return false;
    playCitySound("kCSLevelUpHuman");
    city->getContext()->villagerLevelUp(*villager);
    return true;
}

void VillagerUnit::onSelected() {
    DynamicUnit::onSelected();
    _setModelShader(cityDefs().villagerSelectedShader);
    _setModelShaderProps(cityDefs().villagerSelectedShaderProps);
    if (villager)
        playCitySound(villager->gender == Villager::kGender_Male ? "kCSCitizenSelectVO_male"
                                                                 : "kCSCitizenSelectVO_female");
    _enableDropShadow(false);
}

// Undoes what onSelected sets: shader, its properties and the shadow. Anything added there needs
// its counterpart here.
void VillagerUnit::onDeselected() {
    DynamicUnit::onDeselected();
    _setModelShader(cityDefs().villagerBaseShader);
    _setModelShaderProps(cityDefs().villagerBaseShaderProps);
    _enableDropShadow(true);
}

void VillagerUnit::_enableDropShadow(bool enabled) {
    engine::SceneObject* shadow = unitModels ? unitModels->find("DropShadow") : nullptr;
    // The shadow may hang below the models or directly below the figure, so both are searched;
    // having none is fine.
    if (!shadow && transform) shadow = transform->find("DropShadow");
    if (shadow) shadow->setActive(enabled);
}

void VillagerUnit::makeSelectable() {
    DynamicUnit::makeSelectable();
    toggleColliders(true);
}

void VillagerUnit::makeUnselectable() {
    DynamicUnit::makeUnselectable();
    toggleColliders(false);
}

void VillagerUnit::toggleColliders(bool selectable) {
    if (auto* collider = unitModels ? unitModels->getBelow<engine::Collider>() : nullptr)
        collider->setEnabled(selectable);
}

std::string VillagerUnit::ToString() const { return villager ? villager->ToString() : DynamicUnit::ToString(); }

} // namespace ZOL
