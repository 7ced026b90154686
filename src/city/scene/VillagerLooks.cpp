// How a villager's figure looks: his model, his light, a copy of him under the finger, wounds, and what he feels.
#include "city/activities/DefendEventActivity.h"
#include "city/scene/City.h"
#include "city/scene/VillagerMeshGen.h"
#include "city/scene/VillagerUnit.h"
#include "city/state/CityContext.h"
#include "client/Util.h"
#include "core/Chance.h"
#include "core/Log.h"
#include "render/camera/GameCamera.h"
#include "render/model/GPUSkinRenderer.h"

namespace ZOL {

using namespace QuenCore;
using VexoUtil::ToColor;

namespace {

constexpr float kDraggedNearer = 15; // to the camera: nothing stands before him

// Looks at inactive objects too, so that the bones of a hidden villager are found as well.
GPUSkinRenderer* skinOf(const engine::SceneObject* models) {
    return models ? models->getBelow<GPUSkinRenderer>(engine::Inactive::Include) : nullptr;
}

// Held by value, because the old bones are destroyed before the new ones exist.
struct BonePose {
    Vector3 position;
    Quaternion rotation;
};

} // namespace

// ---- model

void VillagerUnit::initUnitModels() {
    if (!villager) return;
    std::vector<BonePose> pose; // a new model goes on where the old one was
    // The pose has to be read before destroyUnitModels. A missing bone leaves a default entry, so
    // that the places in the list still match the bones' numbers.
    if (const GPUSkinRenderer* skin = skinOf(unitModels))
        for (const auto& bone : skin->bones)
            pose.push_back(bone ? BonePose{bone->localPosition(), bone->localRotation()} : BonePose());
    destroyUnitModels();
    // The old model is already gone here, so without a generator, or when it gives nothing, the
    // villager stays without a figure.
    if (!city->villagerMeshGen) return;
    unitModels = city->villagerMeshGen->generateModel(*villager, true);
    if (!unitModels) return;
    unitModels->setParent(unitObj, engine::Keep::LocalPose);
    unitModels->name = unitObj->name;
    _findUnitRenderers();
    // Loaded once for each model and given back in destroyUnitModels, which is why the two must
    // stay paired.
    _injuredEffect = ResourceManager::instance()->loadResource(cityDefs().injuredParticlesKitpart);
    _injuredEffectActive = false;
    postInitUnitModels();
    GPUSkinRenderer* skin = skinOf(unitModels);
    if (!skin || pose.empty()) return;
    skin->updateMesh();
    // Poses are carried over by number alone, so they fit only a skeleton with as many bones.
    // After a change to another one the new model keeps its own pose.
    if (skin->bones.size() != pose.size()) return;
    for (std::size_t i = 0; i < pose.size(); ++i)
        if (skin->bones[i]) skin->bones[i]->setLocalPose(pose[i].position, pose[i].rotation);
}

// Puts the ordinary shader and its values on the new model, so this has to come after the
// renderers have been found. A villager who is hidden is switched off again at the end, as his new
// model knows nothing of that.
void VillagerUnit::postInitUnitModels() {
    DynamicUnit::postInitUnitModels();
    if (unitModels) cancelActions(true);
    _setModelShader(cityDefs().villagerBaseShader);
    _setModelShaderProps(cityDefs().villagerBaseShaderProps);
    if (isHidden()) onDisable();
}

void VillagerUnit::destroyUnitModels() {
    // The wound effect hangs below transform, so it goes first. Then transform is set back to
    // unitObj, so that it doesn't point into the model that is about to be destroyed.
    updateInjuredEffect(false);
    transform = unitObj;
    DynamicUnit::destroyUnitModels();
    // The exchange empties the member as it hands the resource over, so a second call unloads
    // nothing.
    if (_injuredEffect) ResourceManager::instance()->unloadResource(std::exchange(_injuredEffect, nullptr));
    _injuredEffectActive = false;
}

void VillagerUnit::cloneFrom(VillagerUnit* target) {
    destroyUnitModels();
    if (!target) return;
    unitObj->setLocalPose({}, {});
    unitObj->setLocalScale(Vector3::one);
    unitGUID = target->unitGUID;
    villager = target->villager;
    temporary = target->temporary;
    if (target->unitModels) {
        unitModels = engine::Scene::instantiate(target->unitModels);
        unitModels->setParent(unitObj, engine::Keep::LocalPose);
        unitModels->name = target->unitModels->name;
        // The copy carries a duplicate of what the villager holds, found by its name and removed
        // at once.
        if (target->getPropObject())
            if (engine::SceneObject* prop =
                    ClientCore::Util::findChildByName(unitModels, target->getPropObject()->name))
                prop->destroyNow();
        // With materials of its own the copy can be tinted without the original changing colour as
        // well.
        if (auto* renderer = unitModels->getBelow<engine::Renderer>(engine::Inactive::Include))
            renderer->ownMaterials();
    }
    _findUnitRenderers();
    // Calls the base version on purpose: the override in this class would cancel the actions and
    // put the ordinary shader back on.
    DynamicUnit::postInitUnitModels();
    setPosition(target->localPosition);
}

void VillagerUnit::cleanupClone() {
    destroyUnitModels();
    unitGUID = {};
    villager = nullptr;
    temporary = true;
}

void VillagerUnit::updateTransform() {
    DynamicUnit::updateTransform();
    if (!transform) return;
    float size = cityDefs().villagerScale;
    if (_moving && GameCamera::instance()) {
        // Moves him along the line to the camera, so he is drawn before the things around him and
        // stays at nearly the same place on the screen.
        const Vector3 toCamera = (GameCamera::instance()->getPosition() - transform->localPosition()).normalized();
        transform->setLocalPosition(transform->localPosition() + toCamera * kDraggedNearer);
        size *= cityDefs().villagerAssignScale;
    }
    // Multiplies the scale it finds, so it counts on the base updateTransform having set it
    // afresh; otherwise he would grow with each call. With a villagerScale of 1.5 and a
    // villagerAssignScale of 2, a dragged villager is 3 times that size.
    if (unitModels) transform->setLocalScale(transform->localScale() * size);
}

engine::Renderer* VillagerUnit::getFirstRenderer() const {
    return unitModels ? unitModels->getBelow<engine::Renderer>() : nullptr;
}

// ---- light

void VillagerUnit::initWorkerProperties() {
    // An assignment counts only if its unit can still be found in the city.
    const bool works = villager && city->getUnit(villager->unit);
    tintVillager(works ? ToColor(cityDefs().villagerAssignedColour) : engine::Color::white);
}

void VillagerUnit::tintVillager(const engine::Color& dirColor) {
    tintVillager(dirColor, ToColor(cityDefs().villagerAmbient));
}

void VillagerUnit::tintVillager(const engine::Color& dirColor, const engine::Color& ambientColor) {
    // Only the directed colour is remembered, not the ambient one.
    tintColour = dirColor;
    _setModelShaderColor("_dirColor", dirColor);
    _setModelShaderColor("_ambientColor", ambientColor);
}

// ---- dragged

void VillagerUnit::beginMove() {
    DynamicUnit::beginMove();
    // Has to be set before updateTransform, which brings him nearer on account of it, and before
    // setDragOutline, which does nothing without it.
    _moving = true;
    updateTransform();
    _enableDropShadow(false);
    cancelActions(true);
    // Starts where he stands, so there is no lag and no swing in the first moment.
    _dragEffectSmoothedPos = localPosition;
    _dragEffectVelRate = 0;
    tintVillager(ToColor(cityDefs().villagerDragDirColor), ToColor(cityDefs().villagerDragAmbientColor));
    // The drag shader has to be on before its values and the outline are set. The former shader is
    // kept for endMove.
    _dragEffectOldShader = _setModelShader(cityDefs().villagerDragShader);
    _setModelShaderProps(cityDefs().villagerDragShaderProps);
    setDragOutline(DragState::Normal);
    playOccupied(cityDefs().villagerDragBaseAnimName);
}

// He hangs behind the finger, turns with it, and kicks the more the faster it moves.
void VillagerUnit::updateDragEffect(float dt) {
    // The smoothed point covers a fixed share of the gap per call. At a rate of 0.2 and a gap of
    // 10 it moves by 2, which leaves a lag of 8 to work with.
    _dragEffectSmoothedPos = lerp(_dragEffectSmoothedPos, localPosition, cityDefs().villagerDragSmoothedPosRate);
    Vector3 lag = localPosition - _dragEffectSmoothedPos;
    lag.y = 0;
    const float length = lag.length();
    if (length > engine::kSmallest && dt > engine::kSmallest) {
        const float span = cityDefs().villagerDragMaxVel - cityDefs().villagerDragMinVel;
        // Maps the speed to 0 to 1. With limits of 2 and 10, a lag of 3 in a dt of 0.5 is a speed
        // of 6, so (6 - 2) / 8 = 0.5. Equal limits would divide by zero and give 0 instead.
        const float wanted = span != 0 ? engine::clamp01((length / dt - cityDefs().villagerDragMinVel) / span) : 0;
        _dragEffectVelRate = engine::lerp(_dragEffectVelRate, wanted,
                                          wanted >= _dragEffectVelRate ? cityDefs().villagerDragChangeVelRateUp
                                                                       : cityDefs().villagerDragChangeVelRateDown);
        // The minus makes him face against the movement. The rate is squared, so at 0.5 he turns
        // at only a quarter of the full pace and slow drags hardly turn him.
        setRotation(engine::rotateTowards(localRotation, Quaternion::look(lag / -length),
                                          cityDefs().villagerDragTurnFacingRate * dt * _dragEffectVelRate *
                                              _dragEffectVelRate));
    } else {
        // At rest the lag has no direction to look in, so the facing stays and only the kicking
        // dies down.
        _dragEffectVelRate = engine::lerp(_dragEffectVelRate, 0, cityDefs().villagerDragChangeVelRateDown);
    }
    if (getAnimInstance())
        getAnimInstance()->blendSecondaryAnim(
            cityDefs().villagerDragMoveAnimName, cityDefs().villagerDragMoveAnimMaxWeight * _dragEffectVelRate,
            engine::lerp(cityDefs().villagerDragMoveAnimMinSpeed, cityDefs().villagerDragMoveAnimMaxSpeed,
                         _dragEffectVelRate));
}

void VillagerUnit::endMove() {
    DynamicUnit::endMove();
    if (getAnimInstance()) getAnimInstance()->blendSecondaryAnim(cityDefs().villagerDragMoveAnimName, 0, 1);
    // With one colour given, the ambient light goes back to its usual value too.
    tintVillager(engine::Color::white);
    if (const auto before = std::exchange(_dragEffectOldShader, nullptr)) _setModelShader(before);
    // Somebody who was let go with a place to walk to keeps that order; anybody else drops the
    // drag animation.
    if (!hasTarget()) cancelActions(true);
    // Cleared before updateTransform, so that he gets his ordinary size and place back.
    _moving = false;
    updateTransform();
}

void VillagerUnit::setDragOutline(DragState state) {
    if (!_moving) return;
    _setModelShaderColor("_outlineColor",
                         ToColor(state == DragState::Success   ? cityDefs().villagerDragOutlineSuccessColor
                                 : state == DragState::Failure ? cityDefs().villagerDragOutlineFailureColor
                                                               : cityDefs().villagerDragOutlineNormalColor));
}

void VillagerUnit::onDragFromStart() {
    _setModelShader(cityDefs().villagerSelectedShader);
    _setModelShaderProps(cityDefs().villagerSelectedShaderProps);
}

void VillagerUnit::onDragFromEnd() {
    _setModelShader(cityDefs().villagerBaseShader);
    _setModelShaderProps(cityDefs().villagerBaseShaderProps);
}

// ---- wounds

void VillagerUnit::updateInjuredEffect(bool isShown) {
    // Does nothing when the state is unchanged, so it can be called over and over.
    if (isShown == _injuredEffectActive) return;
    if (!isShown) {
        if (_shownInjury) ResourceManager::instance()->destroyGameObject(*_shownInjury);
        _shownInjury = nullptr;
        _injuredEffectActive = false;
        return;
    }
    const auto source = _injuredEffect ? _injuredEffect->peek<engine::Template>() : nullptr;
    // The flag is still false here, so the next call tries again if the effect wasn't there yet.
    if (!source) return;
    _injuredEffectActive = true;
    // The flag is already true though nothing is shown, which is why hiding checks _shownInjury
    // before it destroys it.
    if (villager->gateUnit) return; // those who wait hide it
    _shownInjury = ResourceManager::instance()->instantiateGameObject(source->root());
    _shownInjury->setParent(transform, engine::Keep::LocalPose);
    _shownInjury->name = source->root()->name;
}

// ---- what he feels

std::string VillagerUnit::chooseEmojiEffect(ConversationType convoType) const {
    if (!villager || !villager->archetype) return {};
    const VillagerArchetype& archetype = *villager->archetype;
    // A fitting answer is returned without chance. If the archetype has none for this emoji, the
    // ordinary draw below decides.
    if (convoType == ConversationType::Response && !responseEmoji.empty())
        if (const std::string* answer = archetype.response.find(responseEmoji)) return *answer;
    // A copy, since the modifiers are added to it and the archetype must stay as it is.
    ASMap<std::string, float> weights = archetype.emoji;
    for (const std::string& modifier : getEmojiModifiers()) {
        const auto* more = cityDefs().emojiModifiers.find(modifier);
        if (!more) {
            Log::Error("Missing emoji modifier " + modifier);
            continue;
        }
        // Weights add up: an emoji with 2 from the archetype and 3 from a modifier is offered with
        // 5, and a second modifier adds to that.
        for (const auto& [emoji, weight] : *more) weights.put(emoji, weights[emoji] + weight);
    }
    RandomChoice<std::string> choice({});
    for (const auto& [emoji, weight] : weights) choice.offer(emoji, weight);
    return choice.chosen();
}

// Gathers the keys under which cityDefs().emojiModifiers is searched, so each name built here
// needs an entry there. It reads villager without a check, and chooseEmojiEffect has made sure of
// him first.
std::vector<std::string> VillagerUnit::getEmojiModifiers() const {
    const CityContext& context = *city->getContext();
    std::vector<std::string> modifiers;
    for (const auto& [resource, def] : cityDefs().resourceDefs) {
        if (!context.isResourceEnabled(resource)) continue;
        const std::int64_t amount = context.cityData.resources[resource];
        if (resource != "morale") {
            if (amount < context.cityData.minResources[resource]) modifiers.push_back("Low_" + resource);
        } else if (amount / cityDefs().resourceUnitScale < cityDefs().moraleForSadIcon) {
            modifiers.push_back("Low_morale");
        } else if (amount / cityDefs().resourceUnitScale > cityDefs().moraleForHappyIcon) {
            modifiers.push_back("High_morale");
        }
    }
    if (const auto attack = context.findActivityOfType<DefendEventActivity>();
        attack && context.getDefendEventCount() > 0)
        modifiers.push_back("Event_" + attack->eventId);
    if (float(villager->health) < cityDefs().villagerInjuredFlatVal) modifiers.push_back("Injured");
    if (isNearDeadBody()) modifiers.push_back("Near_body");
    // Someone without a building gets neither of the two.
    if (const CityUnit* building = city->getUnit(villager->unit))
        modifiers.push_back(villager->isCorrectlyAssigned(building->unitDef) ? "Assigned_correct"
                                                                             : "Assigned_incorrect");
    return modifiers;
}

} // namespace ZOL
