#include "shooter/targets/Target.h"

#include "client/Util.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "platform/engine/Clock.h"
#include "render/fx/ParticleManager.h"
#include "shooter/level/SGroup.h"
#include "shooter/targets/ActionIconGroup.h"
#include "shooter/targets/ActiveTarget.h"
#include "shooter/targets/MovementSlots.h"
#include "ui/LocaleManager.h"

#include <numbers>

namespace ZOL {

using namespace engine;

Target::Target(ShooterManager& manager, DefRef def) : BaseTarget(manager), targetDef(std::move(def)) {}
Target::~Target() = default;

// ---- what mission and definition say

bool Target::isSet(std::string_view key) const { return Convert::toBool(inputData->get(key)); }
std::int32_t Target::wholeNumber(std::string_view key) const { return Convert::toInt32(inputData->get(key)); }
float Target::number(std::string_view key) const { return Convert::toFloat(inputData->get(key)); }
Text Target::text(std::string_view key) const {
    const Value& value = inputData->get(key);
    return value.isText() ? Text(value.text()) : Text();
}

// The mission's record of this one counts most, then what its kind has for all missions.
void Target::mergeInput() {
    const auto inputOf = [](const ObjectRef& record) {
        const Value* input = record ? record->find("i") : nullptr;
        return input && input->isObject() ? input->as<ObjectRef>() : ObjectRef();
    };
    if (const ObjectRef common = inputOf(targetDef->defaultRules)) inputData = common->copyDeep();
    if (const ObjectRef own = inputOf(rules)) inputData->mergeWith(own->copyDeep().get());
    if (targetDef->param)
        inputData->mergeWith(targetDef->param->copyDeep().get(),
                             [](const Value& known, const Value&) { return known; });
}

// ---- coming

// Chance is asked in this order.
void Target::init(std::uint16_t givenID, const ObjectRef& placed, const FixedVector3& pos, const Vector3& rot,
                  ShooterID forcedId) {
    rules = placed;
    id = givenID;
    mergeInput();
    logicId = forcedId ? registerID(forcedId) : registerID(rules ? rules->get("id") : Value());
    if (const Value* name = rules ? rules->find("name") : nullptr; name && name->isText()) editorName = name->text();
    curPos = pos;
    curRot = Quaternion::euler(rot);
    lastPos = interpPos = position();
    lastRot = interpRot = curRot;

    enableActionIcons = isSet("enableActionIcons");
    enableWeakspots = isSet("enableWeakspots");
    numWeakspots = std::max(1, wholeNumber("numWeakspots"));
    constexpr std::string_view kActionIDs = "actionIDs_";
    for (const auto& [key, value] : *inputData) {
        const std::size_t at = key.find(kActionIDs);
        if (at != key.npos)
            actionIDs[std::string(key.substr(at + kActionIDs.size()))] = value.isText() ? Text(value.text()) : Text();
    }
    if (enableActionIcons) {
        actionGroup = std::make_shared<SHGameComps::ActionIconGroup>(*this);
        actionGroup->spawnNext(actionIDs["initialWeakspots"]);
    }
    readHealth();
    resetMultipliers();

    constexpr float kHalfTurn = std::numbers::pi_v<float>;
    moveSlots = std::make_shared<MovementSlots>(
        shooterManager, *this, targetDef->numMoveSlots, targetDef->numPinSlots,
        inputData->hasOwnProperty("slotRadius") ? number("slotRadius") : targetDef->slotRadius,
        targetDef->slotSearchRadius, targetDef->enableMoveSlotCollisionTest, 0, -kHalfTurn, kHalfTurn);
    readScreenInput();
    targetingCategory = EnumTable::parseOr(inputData->get("targetingCategory").ToString(), TargetingCategory::Default);
    alertDuration = shooterManager.random.fixRange(targetDef->alertDuration);
    alertAnimStartTime = shooterManager.random.fixRange(targetDef->alertAnimStartTime);
    onExitGroupSpawns = _deserialiseGroupSpawn("onExitGroupSpawns");
    attackGroupSpawns = _deserialiseGroupSpawn("attackGroupSpawns");
    _feedingPropType = wholeNumber("feedingProp");
    if (inputData->hasOwnProperty("canAttackCategories")) canAttackCategories = wholeNumber("canAttackCategories");

    chooseModels();
    _initModels();
    if (const ShooterModelDef* body = primaryModelDef(); body && !body->aliveSfxDelay.isZero()) {
        aliveSfxTimer.emplace(shooterManager.random.fixRange(body->aliveSfxDelay));
        aliveSfxTimer->paused = body->aliveSfxOnlyAlert;
    }
    posUpdate(SFix::Zero);
    loadEffects(true);
}

void Target::readHealth() {
    const SFix mult = isEnemy() ? shooterManager.enemyHealthMult : shooterManager.friendHealthMult;
    const SFix health = SFix::Parse(inputData->get("healthMult")) * mult;
    curHealth = maxHealth = projectedHealth = std::max(health, SFix::MinPositive);
}

void Target::readScreenInput() {
    canShowAlertIcon = isSet("enableParamAlertIcon");
    if (canShowAlertIcon) alertIconInfo = std::make_shared<SHGameComps::AlertIconInfo>(*inputData);
    _originLocaleName = text("localeName");
    _displayLevel = std::max(1, shooterManager.getMissionDisplayLevel() + wholeNumber("levelMod"));
    const Vec3 bar = Vec3::newFromFloatASArray(inputData->getArray("fixPropBarOffset"));
    fixPropBarOffset = {bar.x, bar.y, bar.z};
}

std::vector<Target::GroupSpawn> Target::_deserialiseGroupSpawn(std::string_view key) const {
    std::vector<GroupSpawn> spawns;
    const Value& groups = inputData->get(key);
    if (!groups.isObject()) return spawns;
    for (const auto& [group, count] : *groups.object())
        if (SGroup* found = shooterManager.getGroupByID(ShooterID::Factory::Deserialize(group)))
            spawns.push_back({found, Convert::toInt32(count)});
    return spawns;
}

// ---- going

std::vector<std::string> Target::ownEffects() const {
    std::vector<std::string> names;
    for (const ArrayRef& list : {targetDef->impactEffects, targetDef->bigImpactEffects})
        if (list)
            for (const Value& name : *list) names.push_back(Convert::toText(name).str());
    if (const ShooterModelDef* body = primaryModelDef(); body && !body->decapEffect.empty())
        names.push_back(body->decapEffect.str());
    return names;
}

void Target::loadEffects(bool isNeeded) {
    ResourceManager* resources = ResourceManager::instance();
    if (!resources) return;
    for (const ResourcePtr& effect : std::exchange(_effects, {})) resources->unloadResource(effect);
    if (!isNeeded) return;
    for (const std::string& name : ownEffects()) {
        const ResourcePtr effect = resources->loadResource(name);
        if (!effect) continue;
        if (ParticleManager* effects = ParticleManager::instance()) effects->poolResource(effect);
        _effects.push_back(effect);
    }
}

void Target::Destroy() {
    const std::vector<ShooterModelPtr> own = models;
    forgetModels();
    for (auto model = own.rbegin(); model != own.rend(); ++model) (*model)->destroy();
    loadEffects(false);
}

void Target::Disable() {
    disabled = true;
    if (actionGroup) {
        actionGroup->removeAll();
        actionGroup->setEnabled(false);
    }
    if (!IsDead()) return;
    // The body is gone, and its model may have become someone else. What stands for itself stays there.
    for (const ShooterModelPtr& model : models)
        if (!model->allowPooling) shooterManager.looseModels.push_back(model);
    forgetModels();
}

void Target::Enable() {
    disabled = false;
    if (!actionGroup) return;
    actionGroup->setEnabled(true);
    actionGroup->spawnNext(actionIDs["initialWeakspots"]);
}

void Target::setActive(bool active) {
    if (actionGroup) actionGroup->setEnabled(active);
}

void Target::escape() {
    escaped = true;
    retreatEscaped = shooterManager.globalRetreatActive;
    Disable();
    shooterManager.notifyEscape(*this);
    shooterManager.addEvent(std::make_shared<SEventTargetEscaped>(this));
    giveModelsBack();
    activateGroupSpawns(onExitGroupSpawns);
    onEscape();
}

void Target::activateGroupSpawns(const std::vector<GroupSpawn>& spawns) {
    for (const GroupSpawn& spawn : spawns) spawn.group->activateGroupSpawn(this, spawn.spawnCount);
}

void Target::giveModelsBack() {
    for (const ShooterModelPtr& model : std::vector(models)) shooterManager.poolModel(model, this);
    forgetModels();
}

void Target::StealAssets() {
    for (const ShooterModelPtr& model : staticModels) // what stands by itself; it comes anew, too
        if (std::erase(shooterManager.looseModels, model)) model->destroy();
    giveModelsBack();
}

void Target::RestoreAssets() {
    if (!models.empty()) return;
    _initModels();
    if (aliveSfxTimer) aliveSfxTimer->reset();
}

// ---- each step

void Target::update(SFix dt) {
    if (_isRagdolled) return;
    if (IsDead())
        stepDead(dt);
    else
        live(dt);
    posUpdate(dt);
    _drawShadow();
}

void Target::live(SFix dt) {
    if (aliveSfxTimer) {
        aliveSfxTimer->update(dt);
        if (aliveSfxTimer->isComplete()) {
            aliveSfxTimer->reset(shooterManager.random.fixRange(primaryModelDef()->aliveSfxDelay));
            playSoundFromPool("alive");
        }
    }
    updateSlots();
    logicUpdate(dt);
}

void Target::logicUpdate(SFix dt) {
    _stateTimer -= dt;
    lastUpdatePos = curPos;
}

void Target::posUpdate(SFix dt) {
    for (std::size_t i = 0; i < models.size(); i++) {
        const ShooterModelPtr model = models[i];
        if (!model->getModel()) continue;
        if (!_isRagdolled && !model->parentTransform()) model->getModel()->setPose(position(), curRot);
        model->update(dt);
    }
}

void Target::visUpdate(SFix interpVal) {
    const float share = float(interpVal);
    interpPos = lerp(lastPos, position(), share);
    interpRot = slerp(lastRot, curRot, share);
    for (InternalRenderer& inner : _internalRenderers) inner.Update(SFix(Clock::unscaledFrameTime()));
    if (_falling) watchFall();
    const ShooterModel* body = getPrimaryModel();
    if (!body || !body->isSpecialRootActive() || !body->getWorldBone()) return;
    interpPos += curRot * body->getWorldBone()->localPosition();
    interpRot = interpRot * body->getWorldBone()->localRotation();
}

// Whoever held it down has let go: the first of those who stand around takes his place.
void Target::updateSlots() {
    MoveSlot* pin = moveSlots->getFirstOccupiedSlot(MoveSlotType::Pin);
    const bool wasPinned = pin && !pin->attackPending;
    moveSlots->update(false);
    if (!wasPinned || pin->occupied || moveSlots->isSlotOccupied(MoveSlotType::Pin)) return;
    const MoveSlot* next = moveSlots->getFirstOccupiedSlot(MoveSlotType::Melee);
    auto* attacker = next ? dynamic_cast<ActiveTarget*>(next->occupyTarget) : nullptr;
    if (attacker && attacker->trySwitchToPinnedAttack()) pin->occupy(attacker);
}

void Target::tagUpdate(SFix dt) {
    if (IsDead() || !targetDef->canTag) return;
    if (tagging) {
        tagMeter += shooterManager.defs->tagIncSpeed * dt;
        if (tagMeter >= SFix::One) {
            tagMeter = SFix::One;
            tagged = true;
        }
        return;
    }
    if (tagMeter < SFix::One) tagMeter = std::max(tagMeter - shooterManager.defs->tagDecSpeed * dt, SFix::Zero);
    tagged = false;
}

// ---- place

FixedVector3 Target::getCenterPosition() const {
    return curPos + FixedVector3(Vector3::up * (targetDef->height * 0.5f));
}

FixedVector3 Target::getHeadPosition() const {
    return _headBone ? FixedVector3(_headBone->position()) : curPos + FixedVector3(Vector3::up * targetDef->height);
}

bool Target::rotateTowardsTarget(const BaseTarget* target, SFix dt) {
    if (!target) return false;
    return rotateTowards(Quaternion::look((Vector3(target->curPos) - position()).normalized()), dt);
}

bool Target::rotateTowards(const Quaternion& rotation, SFix dt, float speedDegrees) {
    const float left = Util::deltaAngleSignedY(curRot, rotation), step = float(dt) * speedDegrees;
    const bool isThere = std::abs(left) <= step;
    const float turn = isThere ? left : left > 0 ? step : -step;
    curRot = curRot * Quaternion::aboutAxis(turn, Vector3::up);
    return isThere;
}

bool Target::isFacingTarget(const BaseTarget& target) const {
    Vector3 way = Vector3(target.curPos) - position();
    way.y = 0;
    return angle(getForwardDir(), way.normalized()) <= shooterManager.defs->targetFacingDegrees;
}

// ---- the rest

const TargetAttackDef* Target::getAttackByName(std::string_view name) const {
    for (const TargetAttackRef& attack : targetDef->attackDefs)
        if (attack->name == name) return attack.get();
    return nullptr;
}

const std::string& Target::localeName() {
    if (_localeName.empty() && !_originLocaleName.empty())
        _localeName = LocaleManager::instance()->getAutoFormatString(_originLocaleName);
    return _localeName;
}

STimer* Target::getAlertTimer() {
    logErrorTarget("Not implemented for this target!");
    return nullptr;
}

STimer* Target::getAbilityTimer() {
    logErrorTarget("Not implemented for this target!");
    return nullptr;
}

void Target::logErrorTarget(const std::string& message) const { Log::Error("(" + editorName + "): " + message); }

void Target::throwError(const std::string& message) {
    logErrorTarget("[Fatal error] " + message);
    throwError();
}

} // namespace ZOL
