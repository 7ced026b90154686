#include "city/scene/SequenceDeeds.h"

#include "city/scene/City.h"
#include "city/scene/CityFigures.h"
#include "city/scene/CityShaderColorAnimation.h"
#include "city/scene/GateUnit.h"
#include "city/scene/VillagerUnit.h"
#include "city/state/CityContext.h"
#include "client/Util.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "net/ServerClock.h"
#include "render/fx/ParticleManager.h"
#include "render/fx/ParticleProjectile.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using namespace QuenCore;

DESCRIBE_DERIVED(CitySequenceActionSpawnUnit, CitySequenceAction, FIELD(unitType), FIELD(spawnType), FIELD(spawnPoint),
                 FIELD(spawnIndex), FIELD(createData));
DESCRIBE_DERIVED(CitySequenceActionSpawnVillager, CitySequenceActionSpawnUnit);
DESCRIBE_DERIVED(CitySequenceActionDestroyUnit, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionJoinUnit, CitySequenceAction, FIELD(unitType));
DESCRIBE_DERIVED(CitySequenceActionLeaveForWaitingSequence, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionHurtVillager, CitySequenceAction, FIELD(damage), FIELD(minHealth));
DESCRIBE_DERIVED(CitySequenceActionGetZombieReward, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionTriggerResults, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionSetProp, CitySequenceAction, FIELD(prop), FIELD(itemType));
DESCRIBE_DERIVED(CitySequenceActionSetToolItemProp, CitySequenceActionSetProp);
DESCRIBE_DERIVED(CitySequenceActionOpenBuilding, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionCloseBuilding, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionWaitForGate, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionEnterCity, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionLeaveCity, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionSetInsideGate, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionSetOutsideGate, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionPlayAnim, CitySequenceAction, FIELD(anim), FIELD(wait), FIELD(wrapMode),
                 FIELD(animList), FIELD(skipList), FIELD(animSpeed));
DESCRIBE_DERIVED(CitySequenceActionAddSoundEvent, CitySequenceAction, FIELD(anim), FIELD(sound), FIELD(genderedSound),
                 FIELD(time));
DESCRIBE_DERIVED(CitySequenceActionPlaySound, CitySequenceAction, FIELD(sound));
DESCRIBE_DERIVED(CitySequenceActionPlayGenderedSound, CitySequenceAction, FIELD(sound));
DESCRIBE_DERIVED(CitySequenceActionPlayEmoji, CitySequenceAction, FIELD(type));
DESCRIBE_DERIVED(CitySequenceActionStartEffect, CitySequenceAction, FIELD(effect), FIELD(target), FIELD(bone),
                 FIELD(offset), FIELD(rot), FIELD(destOffset));
DESCRIBE_DERIVED(CitySequenceActionStopEffect, CitySequenceAction, FIELD(effect), FIELD(target));
DESCRIBE_DERIVED(CitySequenceActionPlayShaderColorAnimation, CitySequenceAction, FIELD(propertyName), FIELD(length),
                 FIELD(fromColor), FIELD(toColor));

namespace {

int regionOf(const CitySequenceOwner& owner) { return owner.target() ? owner.target()->getRegion() : 0; }

// The other one of the first two.
DynamicUnit* partnerOf(const CitySequenceInstance& instance, const DynamicUnit* unit) {
    return instance.unit(instance.unit(0) == unit ? 1 : 0);
}

const char* genderOf(const DynamicUnit& unit) {
    if (const auto* villager = dynamic_cast<const VillagerUnit*>(&unit); villager && villager->villager)
        return villager->villager->gender == Villager::kGender_Male ? "Male" : "Female";
    return unit.unitModels && unit.unitModels->name.find("Female") != std::string::npos ? "Female" : "Male";
}

bool meansUnits(std::string_view target) {
    return target == "villager" || target == "unit" || target == "zombie" || target == "npc";
}

// The place itself, or one of its points.
engine::SceneObject* placeOf(const CitySequenceOwner& owner, std::string_view target) {
    if (target.empty()) return owner.target() ? owner.target()->getTransform() : nullptr;
    const BuildingPoint* point = owner.findPoint(target, 0);
    return point ? point->object() : nullptr;
}

// Towards a free tile around the place, if there is one.
Vector3 _findSpawnOffsetAroundUnit(CitySequenceOwner& owner, const Vector3& position) {
    CityGrid& grid = owner.city().grid;
    const CityNode* middle = grid.getWorldPosNode(position);
    if (!middle) return Vector3::right;
    RandomChoice<const CityNode*> choice(nullptr);
    for (int i = -1; i <= 1; ++i) {
        for (int j = -1; j <= 1; ++j) {
            const CityNode* tile = i == 0 && j == 0 ? nullptr : grid.getNode(middle->x + i, middle->z + j);
            if (!tile) continue;
            const bool isClosed = tile->blocks(CityGridFlags::Blocked | CityGridFlags::Building) &&
                                  !tile->blocks(CityGridFlags::Path | CityGridFlags::GatePath);
            choice.offer(tile, isClosed ? 0.001f : 1);
        }
    }
    return choice.isMade() ? (choice.chosen()->worldPos - middle->worldPos).normalized() : Vector3::right;
}

} // namespace

// ---- who plays

void CitySequenceActionSpawnUnit::placeAtPoint(const CitySequenceOwner& owner, DynamicUnit& unit) const {
    const BuildingPoint* point = owner.target() ? owner.target()->getPoint(spawnPoint, spawnIndex) : nullptr;
    if (!point) return;
    unit.setPosition(point->object()->position());
    unit.setRotation(point->object()->rotation());
}

void CitySequenceActionSpawnUnit::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    const CityUnitDef* def = cityDefs().getUnitDef(unitType, 0);
    if (!def) {
        Log::Warn("Unknown unit class for " + unitType);
        return;
    }
    CityUnit* made =
        owner.city().createUnit(def, 0, 0, regionOf(owner), {}, SGuid::newSGuid(SGuid::kTypeUnit), {}, false, false);
    auto* unit = dynamic_cast<DynamicUnit*>(made);
    if (!unit) return;
    if (!spawnPoint.empty()) {
        placeAtPoint(owner, *unit);
    } else if (const DynamicUnit* first = instance.unit(0)) {
        const Vector3 offset = _findSpawnOffsetAroundUnit(owner, first->localPosition);
        unit->setPosition(first->localPosition + offset);
        unit->setRotation(Quaternion::look(-offset));
    }
    instance.bind(*unit);
    if (owner.onCreateUnit) owner.onCreateUnit(*unit, isTemporary());
}

void CitySequenceActionSpawnUnit::finishSequence(CitySequenceOwner&, CitySequenceInstance& instance) const {
    DynamicUnit* last = instance.unit(int(instance.units.size()) - 1);
    if (!isTemporary() || !last || last == instance.unit(0) || !last->temporary) return;
    instance.unbind(*last);
    last->destroy(true);
}

// Its description may stand in an object of its own.
void CitySequenceActionSpawnVillager::deserialised() {
    if (!createData) return;
    const Value description = createData->get("dsc");
    if (!description.isObject()) return;
    createData->delete_("dsc");
    for (const auto& [key, value] : *description.object()) createData->put(std::string(key), value);
}

void CitySequenceActionSpawnVillager::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    if (!createData) {
        Log::Warn("No createData for SpawnVillager");
        return;
    }
    const auto villager = std::make_shared<Villager>();
    villager->setFromJSONObject(*owner.city().getContext(), *createData);
    villager->id = SGuid::newSGuid(SGuid::kTypeUnit);
    villager->evaluateStats();
    villager->health = villager->maxHealth;
    auto* unit = dynamic_cast<DynamicUnit*>(owner.city().addVillager(villager, false, regionOf(owner)));
    if (!unit) return;
    if (!spawnPoint.empty()) placeAtPoint(owner, *unit);
    instance.bind(*unit);
}

void CitySequenceActionDestroyUnit::trigger(CitySequenceOwner&, CitySequenceInstance& instance) const {
    for (DynamicUnit* unit : units(instance)) {
        const CityUnitRef alive = unit;
        instance.unbind(*unit);
        unit->destroy(true);
    }
}

bool CitySequenceActionJoinUnit::update(CitySequenceOwner& owner, CitySequenceInstance& instance,
                                        float timeDelta) const {
    if (const DynamicUnit* there = instance.unit(unitNum)) {
        Log::InfoFormat("JoinUnit has already existing unit {0}", there->ToString());
        return true;
    }
    if (auto* unit = dynamic_cast<DynamicUnit*>(owner.city().getUnitByType(unitType, true))) {
        if (CitySequenceInstance* playing = unit->sequence();
            playing && !playing->def->has(CitySequenceDef::Uninterruptible))
            playing->owner->stopSequence(playing, false);
        if (!unit->sequence()) {
            Log::InfoFormat("JoinUnit {0} to sequence {1}", unit->ToString(), instance.ToString());
            instance.bind(*unit);
            return true;
        }
    }
    instance.currentDurationLeft -= timeDelta;
    if (instance.currentDurationLeft >= 0) return false;
    Log::Info("Timed out trying to JoinUnit for " + unitType);
    return true;
}

void CitySequenceActionLeaveForWaitingSequence::trigger(CitySequenceOwner& owner,
                                                        CitySequenceInstance& instance) const {
    CitySequenceInstance* waiting = nullptr;
    for (const auto& other : owner.getPlayingInstances()) {
        const auto& actions = other->def->actions;
        const auto current = std::size_t(other->currentAction); // -1 is beyond them
        if (current >= actions.size() || !dynamic_cast<const CitySequenceActionJoinUnit*>(actions[current].get()))
            continue;
        if (!waiting || other->currentDurationLeft < waiting->currentDurationLeft) waiting = other.get();
    }
    if (!waiting) return;
    for (DynamicUnit* unit : units(instance)) {
        Log::InfoFormat("LeaveForWaitingSequence {0} to {1}", unit->ToString(), instance.ToString());
        instance.unbind(*unit);
        waiting->bind(*unit);
    }
}

void CitySequenceActionHurtVillager::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    for (DynamicUnit* unit : units(instance)) {
        const auto* figure = dynamic_cast<const VillagerUnit*>(unit);
        if (!figure || !figure->villager) continue;
        const VillagerPtr villager = figure->villager;
        const std::int32_t amount = std::min(damage, villager->health - minHealth);
        if (amount <= 0) continue;
        Log::InfoFormat("Hurting villager {0} for {1} damage", villager->id.ToString(), amount);
        owner.city().getContext()->changeVillagerHealth(villager->id, -amount, ServerClock::getOffsetNowFrame(), true);
    }
}

void CitySequenceActionGetZombieReward::trigger(CitySequenceOwner&, CitySequenceInstance& instance) const {
    if (auto* zombie = dynamic_cast<ZombieUnit*>(instance.unit(0))) zombie->applyReward();
}

void CitySequenceActionTriggerResults::trigger(CitySequenceOwner& owner, CitySequenceInstance&) const {
    if (owner.onTriggerResults) owner.onTriggerResults();
}

void CitySequenceActionSetProp::trigger(CitySequenceOwner&, CitySequenceInstance& instance) const {
    for (DynamicUnit* unit : units(instance)) {
        if (itemType.empty()) {
            unit->setProp(prop);
            continue;
        }
        const auto* figure = dynamic_cast<const VillagerUnit*>(unit);
        const Villager::ItemRef item = figure && figure->villager ? figure->villager->getItemOfType(itemType) : nullptr;
        if (!item) continue;
        unit->setProp(std::string(item->propName));
        return; // the first who has one
    }
}

// ---- buildings and the gate

// Whoever is called away between the two leaves it closed, too.
static void request(const CitySequenceOwner& owner, CitySequenceInstance& instance, int count) {
    if (!owner.building()) return;
    owner.building()->openRequestCount += count;
    instance.openRequests += count;
}
void CitySequenceActionOpenBuilding::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    request(owner, instance, 1);
}
void CitySequenceActionCloseBuilding::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    request(owner, instance, -1);
}

bool CitySequenceActionWaitForGate::update(CitySequenceOwner& owner, CitySequenceInstance&, float) const {
    const auto* gate = dynamic_cast<const GateUnit*>(owner.building());
    return !gate || gate->isGateVisuallyOpen();
}

void CitySequenceActionEnterCity::trigger(CitySequenceOwner&, CitySequenceInstance& instance) const {
    if (auto* villager = dynamic_cast<VillagerUnit*>(instance.unit(unitNum))) villager->enterCity();
}
void CitySequenceActionLeaveCity::trigger(CitySequenceOwner&, CitySequenceInstance& instance) const {
    if (auto* villager = dynamic_cast<VillagerUnit*>(instance.unit(unitNum))) villager->leaveCity();
}
void CitySequenceActionSetInsideGate::trigger(CitySequenceOwner&, CitySequenceInstance& instance) const {
    if (auto* villager = dynamic_cast<VillagerUnit*>(instance.unit(unitNum))) villager->setInsideGate(true);
}
void CitySequenceActionSetOutsideGate::trigger(CitySequenceOwner&, CitySequenceInstance& instance) const {
    if (auto* villager = dynamic_cast<VillagerUnit*>(instance.unit(unitNum))) villager->setInsideGate(false);
}

// ---- animations

bool CitySequenceActionPlayAnim::goesOn(const DynamicUnit& unit) const {
    return !unit.getAnimInstance() || std::ranges::count(skipList, unit.getAnimInstance()->primaryAnimName()) > 0;
}

float CitySequenceActionPlayAnim::speed(const CitySequenceOwner& owner) const {
    return (animSpeed == 0 ? 1 : animSpeed) * owner.animSpeedMultiplier;
}

void CitySequenceActionPlayAnim::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    if (anim.empty()) Log::Error("Null anim for " + instance.ToString());
    eachUnit(instance, [&](DynamicUnit& unit) {
        if (goesOn(unit)) return;
        unit.playOccupied(anim, speed(owner));
        ModelAnimInstance& player = *unit.getAnimInstance();
        player.queuedAnimList = animList;
        if (wrapMode != "Loop" || !player.hasPrimaryAnim()) return;
        player.primaryAnimState()->wrap = engine::Wrap::Loop;
        player.setPrimaryAnimSpeed(player.primaryAnimSpeed() * Chance::shared().real(0.95f, 1.05f));
    });
}

bool CitySequenceActionPlayAnim::update(CitySequenceOwner& owner, CitySequenceInstance& instance,
                                        float timeDelta) const {
    bool plays = false;
    eachUnit(instance, [&](const DynamicUnit& unit) {
        if (goesOn(unit)) return;
        ModelAnimInstance& player = *unit.getAnimInstance();
        player.setPrimaryAnimSpeed(speed(owner));
        plays |= player.hasPrimaryAnim() && player.primaryAnimTime() < player.primaryAnimLength();
    });
    if (plays && wait == "WaitForAnim") return false;
    const bool isDone = CitySequenceAction::update(owner, instance, timeDelta);
    // Whoever hammers goes on until the rush is over.
    const DynamicUnit* first = owner.building() && owner.building()->rushing ? instance.unit(0) : nullptr;
    const engine::ClipState* state =
        first && first->getAnimInstance() ? first->getAnimInstance()->primaryAnimState() : nullptr;
    return isDone && !(state && state->wrapMode() == engine::Wrap::Loop);
}

// ---- sounds

void CitySequenceActionAddSoundEvent::trigger(CitySequenceOwner&, CitySequenceInstance& instance) const {
    if (anim.empty()) Log::Error("Null anim for " + instance.ToString());
    for (DynamicUnit* unit : units(instance))
        if (unit->getAnimInstance())
            unit->getAnimInstance()->addDynamicSoundEvent(anim, sound.empty() ? genderedSound + genderOf(*unit) : sound,
                                                          time);
}

void CitySequenceActionPlaySound::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    const CityUnit* at = instance.unit(unitNum);
    if (!at) at = owner.building();
    GameAudioManager::instance()->playSoundEvent(sound, at ? at->worldPosition : Vector3(), 1, false);
}

void CitySequenceActionPlayGenderedSound::trigger(CitySequenceOwner&, CitySequenceInstance& instance) const {
    for (const DynamicUnit* unit : units(instance))
        GameAudioManager::instance()->playSoundEvent(sound + genderOf(*unit), unit->worldPosition, 1, false);
}

// ---- effects

void CitySequenceActionPlayEmoji::trigger(CitySequenceOwner&, CitySequenceInstance& instance) const {
    const bool responds = type == "response";
    for (DynamicUnit* unit : units(instance)) {
        auto* villager = dynamic_cast<VillagerUnit*>(unit);
        if (!villager) {
            Log::Info("Trying to set play emoji on unsupported class " + unit->unitDef->classType);
            continue;
        }
        const std::string emoji = villager->chooseEmojiEffect(responds ? VillagerUnit::ConversationType::Response
                                                                       : VillagerUnit::ConversationType::Initiation);
        if (emoji.empty()) continue;
        ParticleManager::instance()->addEffect(CityDefs::kEmojiResourceName + emoji, unit->transform, {}, {},
                                               ParticleCreateFlags::None);
        if (responds) continue;
        if (auto* partner = dynamic_cast<VillagerUnit*>(partnerOf(instance, unit))) partner->setResponseEmoji(emoji);
    }
}

void CitySequenceActionStartEffect::preloadResources() const {
    if (const ResourcePtr resource = ResourceManager::instance()->loadResource(effect))
        ParticleManager::instance()->poolResource(resource);
}
void CitySequenceActionStartEffect::unloadResources() const { ResourceManager::instance()->unloadResource(effect); }

void CitySequenceActionStartEffect::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    ParticleManager& particles = *ParticleManager::instance();
    const Vector3 place = VexoUtil::ToVector3(offset);
    const Quaternion rotation = Quaternion::euler(VexoUtil::ToVector3(rot));
    if (!meansUnits(target)) {
        if (engine::SceneObject* parent = placeOf(owner, target))
            particles.addEffect(effect, parent, place, rotation, ParticleCreateFlags::None);
        return;
    }
    for (DynamicUnit* unit : units(instance)) {
        const ParticleObjectPtr made =
            bone.empty()
                ? particles.addEffect(effect, unit->transform, place, rotation, ParticleCreateFlags::None)
                : particles.addEffectOnBone(effect, bone, unit->transform, place, rotation,
                                            ParticleCreateFlags::LocalSkinTransform | ParticleCreateFlags::Detached);
        const DynamicUnit* other = instance.unit(unitNum == 0 ? 1 : 0);
        if (!made || !made->destination || !made->destination->target || !other) continue;
        made->destination->target->setPosition(other->worldPosition + VexoUtil::ToVector3(destOffset));
        for (ParticleProjectile* projectile : made->effect->getAllBelow<ParticleProjectile>())
            projectile->setTransformToStart();
    }
}

void CitySequenceActionStopEffect::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    ParticleManager& particles = *ParticleManager::instance();
    if (!meansUnits(target)) {
        if (const engine::SceneObject* parent = placeOf(owner, target)) particles.stopEffect(effect, parent);
        return;
    }
    for (const DynamicUnit* unit : units(instance)) particles.stopEffect(effect, unit->transform);
}

void CitySequenceActionPlayShaderColorAnimation::trigger(CitySequenceOwner& owner, CitySequenceInstance&) const {
    if (!owner.building()) return;
    auto* animation = owner.building()->unitObj->add<CityShaderColorAnimation>();
    animation->propertyName = propertyName;
    animation->length = length;
    animation->fromColor = VexoUtil::ToColor(fromColor);
    animation->toColor = VexoUtil::ToColor(toColor);
}

} // namespace ZOL
