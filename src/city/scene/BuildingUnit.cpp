#include "city/scene/BuildingUnit.h"

#include "city/scene/City.h"
#include "city/scene/VillagerUnit.h"
#include "city/state/CityContext.h"
#include "client/Util.h"
#include "core/Log.h"
#include "render/fx/ParticleManager.h"
#include "render/model/AnimDefs.h"
#include "render/model/GPUSkinRenderer.h"

#include <cmath>

namespace ZOL {

using namespace QuenCore;
using VexoUtil::ToColor;

namespace {

constexpr engine::Color kSelectedGround{1, 0.84f, 0.5f, 1};

engine::Color gray(float level) { return {level, level, level, 1}; }

} // namespace

// ---- life

void BuildingUnit::onCreate(const CityUnitData& createData) {
    SequenceUnit::onCreate(createData);
    _sequenceOwner = std::make_unique<CitySequenceOwner>(*city, this);
    const auto models = int(unitDef->models.size());
    if (variation == 0 && models > 1) variation = int(std::hash<SGuid>()(unitGUID) & 0x7FFFFFFF);
    modelVariationIndex = models > 0 ? variation % models : 0;
}

void BuildingUnit::startDestroy() {
    if (footprint) ResourceManager::instance()->destroyGameObject(*footprint);
    destroyGrid();
    CityUnit::startDestroy();
}

void BuildingUnit::destroy(bool instant) {
    const CityUnitRef alive = this;
    const bool wasTemporary = temporary;
    startDestroy();
    ParticleObjectPtr effect;
    if (!wasTemporary && !instant && !unitDef->destroyEffect.empty())
        effect = ParticleManager::instance()->addEffect(unitDef->destroyEffect, nullptr, localPosition, localRotation,
                                                        ParticleCreateFlags::None);
    if (!effect) return finishDestroy();
    _demolishShakeFrom = _demolishShakeTo = 0;
    _demolishShakeTime = 1;
    _transitionLength = cityDefs().demolishBuildingDuration;
    _transitionTime = 0;
}

void BuildingUnit::onUnitBuilt() {
    if (!unitDef->createEffect.empty() && unitModels)
        ParticleManager::instance()->addEffect(unitDef->createEffect, nullptr, localPosition, localRotation,
                                               ParticleCreateFlags::None);
    beginDrop();
}

std::string BuildingUnit::ToString() const {
    return CityUnit::ToString() + " at (" + std::to_string(x) + "," + std::to_string(z) + ")";
}

void BuildingUnit::onUpdate(float dt) {
    SequenceUnit::onUpdate(dt);
    if (!cityDef) return;
    updateSelection(dt);
    _sequenceOwner->walkSpeedMultiplier = rushing ? cityDefs().rushWalkSpeed : 1;
    _sequenceOwner->animSpeedMultiplier = rushing ? cityDefs().rushAnimSpeed : 1;
    _sequenceOwner->update(dt);
    updateScaffold();
    if (destroying ? !updateDemolition(dt) : !updateDrop(dt)) return;

    updateWorkState();
    updatePower(dt);
    const bool works = hasActivityTask();
    updateWorkingAnim(works, dt);
    updateWorkingEffect(works);
    updateNotification();
    works ? playActivitySFX() : stopActivitySFX();
}

// ---- model

void BuildingUnit::initUnitModels() {
    SequenceUnit::initUnitModels();
    if (!unitModels) {
        Log::Error("Missing model for building " + unitObj->name);
        return;
    }
    if (auto* animation = unitModels->getBelow<engine::ClipAnimator>(engine::Inactive::Include)) {
        const ModelAnimDefPtr anims = AnimDefs::instance()->loadDef(unitModels->name, true);
        if (anims->anims.empty()) Log::InfoFormat("Failed to find anim def for '{0}'", unitObj->name);
        _animInstance = std::make_shared<ModelAnimInstance>(animation, anims, this);
    }
    if (auto* renderer = unitModels->getBelow<GPUSkinRenderer>(engine::Inactive::Include)) {
        renderer->localBoneCalculation = true;
        if (_animInstance) {
            _animInstance->sampleMode = ModelAnimInstance::SamplingMode::SampleFromRender;
            renderer->animInstance = _animInstance;
        }
    }
    setMaterialColor(gray(_visualPowered ? cityDefs().powerOnColor : cityDefs().powerOffColor), true);
    setMaterialVariation(_visualPowered ? "powered" : "unpowered");
    const ResourcePtr lowPower = ResourceManager::instance()->loadResource(cityDefs().powerOffParticleKitpart);
    if (const auto source = lowPower ? lowPower->peek<engine::Template>() : nullptr) {
        _lowPowerEffect = ResourceManager::instance()->instantiateGameObject(source->root());
        _lowPowerEffect->setParent(transform, engine::Keep::LocalPose);
        _lowPowerEffect->name = "PowerOffParticle";
        _lowPowerEffect->setActive(!_visualPowered);
    }
}

void BuildingUnit::postInitUnitModels() {
    SequenceUnit::postInitUnitModels();
    if ((_transitionLength != 0 && !destroying) || preview) liftModel(cityDefs().floatingBuildingHeight);
}

void BuildingUnit::destroyUnitModels() {
    _animInstance.reset();
    if (_currentEffect) ParticleManager::instance()->destroyEffect(_currentEffect, true);
    if (_lowPowerEffect) {
        ResourceManager::instance()->destroyGameObject(*_lowPowerEffect);
        _lowPowerEffect = nullptr;
        ResourceManager::instance()->unloadResource(cityDefs().powerOffParticleKitpart);
    }
    SequenceUnit::destroyUnitModels();
}

void BuildingUnit::liftModel(float height) {
    if (unitModels) unitModels->setLocalPosition({0, height, 0});
}

// Entry n of such a list belongs to model n.
void BuildingUnit::setMaterialVariation(const char* variation) {
    const std::vector<std::string>* names = unitDef->materials.find(variation);
    if (!names || unitRenderers.empty() || !unitRenderers.front()) return;
    for (std::size_t i = 0; i < names->size(); ++i) {
        if ((*names)[i].empty() || (modelVariationIndex != -1 && modelVariationIndex != int(i))) continue;
        const ResourcePtr resource =
            ResourceManager::instance()->getResource(CityDefs::kBuildingMaterialPrefix + (*names)[i]);
        if (resource) unitRenderers.front()->setMaterial(resource->peek<engine::Material>());
    }
}

void BuildingUnit::setMaterialColor(const engine::Color& col, bool force) {
    if (col == _currentMaterialColor && !force) return;
    _currentMaterialColor = col;
    eachMaterial([&](engine::Material& material) { material.setMainColor(col); });
}

void BuildingUnit::setAdditiveColour(const engine::Color& colour) {
    for (const auto& renderer : unitRenderers)
        if (renderer && renderer->ownMaterial()) renderer->ownMaterial()->setColor("_AddColor", colour);
}

void BuildingUnit::tintBuilding(const engine::Color& color) {
    for (const auto& renderer : unitRenderers)
        if (renderer && renderer->ownMaterial()) renderer->ownMaterial()->setColor("_Color", color);
}

// Until it is finished it stands dark behind a scaffold.
void BuildingUnit::updateScaffold() {
    engine::SceneObject* scaffold = unitModels ? unitModels->find("Scaffold") : nullptr;
    if (!scaffold) return;
    const bool isConstructing = city->getContext()->unitIsConstructing(unitGUID);
    scaffold->setActive(isConstructing);
    if (engine::SceneObject* livedIn = unitModels->find("LivedIn")) livedIn->setActive(!isConstructing);
}

// ---- power

void BuildingUnit::updatePower(float dt) {
    if (powered() != _visualPowered) {
        _visualPowered = powered();
        _visualPowerChangeTime = 0;
        setMaterialVariation(_visualPowered ? "powered" : "unpowered");
    }
    if (_lowPowerEffect && _lowPowerEffect->isActive() == _visualPowered) _lowPowerEffect->setActive(!_visualPowered);
    _visualPowerChangeTime += dt;
    float level = engine::lerp(cityDefs().powerOffColor, cityDefs().powerOnColor, lightLevel());
    if (selected) level += _visualPowered ? calculatePulse() : -calculatePulse();
    setMaterialColor(gray(level), false);
}

// It flickers after a change, then the light comes or goes.
float BuildingUnit::lightLevel() const {
    const float count = _visualPowered ? cityDefs().powerOnFlashCount : cityDefs().powerOffFlashCount;
    const float cycle = _visualPowered ? cityDefs().powerOnFlashCycleTime : cityDefs().powerOffFlashCycleTime;
    const float active = _visualPowered ? cityDefs().powerOnFlashActiveTime : cityDefs().powerOffFlashActiveTime;
    const float ramp = _visualPowered ? cityDefs().powerOnFlashRampTime : cityDefs().powerOffFlashRampTime;
    const float t = _visualPowerChangeTime, end = count * cycle;
    float share = 1; // of the change
    if (t <= end && cycle > 0)
        share = std::fmod(t, cycle) <= active ? 1 : 0;
    else if (t <= end + ramp && ramp > 0)
        share = (t - end) / ramp;
    return _visualPowered ? share : 1 - share;
}

void BuildingUnit::finishPowerupFlash() {
    _visualPowered = powered();
    _visualPowerChangeTime = _visualPowered ? cityDefs().powerOnFlashCount * cityDefs().powerOnFlashCycleTime +
                                                  cityDefs().powerOnFlashRampTime
                                            : cityDefs().powerOffFlashCount * cityDefs().powerOffFlashCycleTime;
    setMaterialVariation(_visualPowered ? "powered" : "unpowered");
}

// ---- selection and overlays

float BuildingUnit::calculatePulse() const {
    const float strength = cityDefs().buildingSelect.r - cityDefs().buildingAmbient.r;
    return engine::sign(strength) * engine::pingPong(_pulseTime, std::abs(strength));
}

void BuildingUnit::updateSelection(float dt) {
    if (!selected) return;
    const float shade = 1 - (engine::pingPong(_pulseTime, 0.1f) + 0.05f);
    _pulseTime += cityDefs().pulseSpeed * dt;
    const engine::Color& c = footprintColor;
    setFootprintColor({c.r * shade, c.g * shade, c.b * shade, c.a});
}

void BuildingUnit::onSelected() {
    SequenceUnit::onSelected();
    if (city->getContext()->unitIsConstructing(unitGUID)) playCitySound("kCitySelectBuildingUnderConstruction");
    setFootprintColor(footprintColor);
    _pulseTime = 0;
    destroyGrid(); // it may be there with another colour
    if (!unitDef->noFootprint) createGrid(kSelectedGround);
}

void BuildingUnit::onDeselected() {
    SequenceUnit::onDeselected();
    destroyGrid();
    setFootprintColor(footprintColor);
}

void BuildingUnit::createFootprint() {
    if (footprint || unitDef->noFootprint) return;
    const auto load = [](const std::string& name) -> engine::Ref<engine::Template> {
        const ResourcePtr resource = name.empty() ? nullptr : ResourceManager::instance()->loadResource(name);
        return resource ? resource->peek<engine::Template>() : nullptr;
    };
    auto source = load(unitDef->footprint);
    if (!source) source = load(cityDefs().defaultFootprintResource);
    if (!source) return;
    footprint = ResourceManager::instance()->instantiateGameObject(source->root());
    footprint->setParent(unitObj, engine::Keep::LocalPose);
    footprint->name = "Footprint";
    footprint->setLocalScale({float(unitDef->gridWidth), 2, float(unitDef->gridLength)});
    const auto* renderer = footprint->getBelow<engine::Renderer>();
    if (renderer && renderer->material()) footprintColor = renderer->material()->mainColor();
}

void BuildingUnit::setFootprintColor(const engine::Color& color) {
    auto* renderer = footprint ? footprint->getBelow<engine::Renderer>() : nullptr;
    if (renderer && renderer->ownMaterial()) renderer->ownMaterial()->setMainColor(color);
}

bool BuildingUnit::hideFootprint() {
    if (!footprint || !footprint->isActive()) return false;
    footprint->setActive(false);
    return true;
}

bool BuildingUnit::showFootprint() {
    if (!footprint || footprint->isActive()) return false;
    footprint->setActive(true);
    return true;
}

void BuildingUnit::createGrid(const engine::Color& gridColor) {
    if (_grid) return;
    _grid = city->loadStandardGrid(unitDef->gridWidth + 1, unitDef->gridLength + 1);
    _grid->meshObj->setParent(unitObj, engine::Keep::LocalPose);
    _grid->meshObj->setLocalPosition({unitDef->gridOffsetX, GRID_HEIGHT_OFFSET, unitDef->gridOffsetZ});
    _grid->material->setMainColor(gridColor);
}

void BuildingUnit::hideGrid() {
    if (_grid) _grid->meshObj->setActive(false);
}

void BuildingUnit::setGridAlpha(float alpha) {
    if (!_grid) return;
    engine::Color color = _grid->material->mainColor();
    color.a = alpha;
    _grid->material->setMainColor(color);
}

std::shared_ptr<const GridData> BuildingUnit::getGridData() const {
    return unitDef->customGrid.empty() ? nullptr : city->loadCustomGridData(unitDef->customGrid);
}

CityFootprint BuildingUnit::footprintOnGrid() const {
    const auto own = getGridData();
    if (own && (own->width != unitDef->gridWidth || own->length != unitDef->gridLength))
        Log::ErrorFormat("Building {0} has mismatched custom grid size ({1},{2}) vs ({3},{4})", unitDef->name,
                         int(own->width), int(own->length), unitDef->gridWidth, unitDef->gridLength);
    return {x, z, unitDef->gridWidth, unitDef->gridLength, own.get()};
}

// ---- moving, dropping, tearing down

void BuildingUnit::beginMove() {
    hideFootprint();
    setSelectedShader(true);
    for (const auto& villager : villagers) {
        if (!villager) continue;
        villager->pauseAnimation();
        if (isWithinGrid(*villager)) addMoveUnit(*villager);
    }
    for (const auto& npc : city->npcUnits) // they wait at its door and don't follow by themselves
        if (npc && npc->building == this) addMoveUnit(*npc);
    for (const auto& scene : _sequenceOwner->getPlayingInstances()) // and those who play there as long as it lasts
        for (const auto& unit : scene->units)
            if (unit && unit->getUnitGroup() == kUnitGroup_Temp) addMoveUnit(*unit);
    liftModel(cityDefs().floatingBuildingHeight);
    updateMoveUnits(cityDefs().floatingBuildingHeight);
}

void BuildingUnit::addMoveUnit(DynamicUnit& unit) { moveUnits.push_back({&unit, unit.localPosition - localPosition}); }

void BuildingUnit::updateMoveUnits(float floatHeightOffset) {
    for (const Carried& carried : moveUnits)
        if (carried.unit) carried.unit->setPosition(localPosition + carried.offset + Vector3{0, floatHeightOffset, 0});
}

void BuildingUnit::onMovePosition() { updateMoveUnits(cityDefs().floatingBuildingHeight); }

void BuildingUnit::endMove() {
    setAdditiveColour({});
    showFootprint();
    setSelectedShader(true);
    destroyGrid(); // it is still selected
    if (!unitDef->noFootprint) createGrid(kSelectedGround);
    updateMoveUnits(0);
    _inactiveVillagerPoints.clear();
    for (BuildingObstructionInfo& obstruction : obstructions) obstruction.refreshPosition();
    for (const auto& villager : std::vector(villagers)) {
        if (!villager) continue;
        villager->resumeAnimation();
        if (!villager->hasTarget() && villager->isOccupied()) continue;
        if (CitySequenceInstance* playing = villager->sequence();
            playing && !playing->owner->stopSequence(playing, false))
            continue; // he comes as soon as he may
        villager->cancelActions(true);
    }
    moveUnits.clear();
    beginDrop();
}

void BuildingUnit::beginDrop() {
    _transitionLength = cityDefs().floatingBuildingDropDuration;
    _transitionTime = 0;
}

bool BuildingUnit::updateDrop(float dt) {
    if (_transitionLength == 0) return true;
    _transitionTime += dt;
    const float share = engine::clamp01(_transitionTime / _transitionLength);
    liftModel(engine::lerp(cityDefs().floatingBuildingHeight, 0, share * share));
    if (share < 1) return true;
    _transitionLength = _transitionTime = 0;
    return false;
}

bool BuildingUnit::updateDemolition(float dt) {
    _transitionTime += dt;
    const float share = _transitionLength > 0 ? _transitionTime / _transitionLength : 1;
    const float swing = engine::lerp(_demolishShakeFrom, _demolishShakeTo, _demolishShakeTime);
    _demolishShakeTime += cityDefs().demolishBuildingShakeRate * dt;
    if (_demolishShakeTime >= 1) { // back to the other side, more strongly the longer it lasts
        const float strength =
            engine::lerp(cityDefs().demolishBuildingShakeMin, cityDefs().demolishBuildingShakeMax, share);
        _demolishShakeTime = 0;
        _demolishShakeFrom = _demolishShakeTo;
        _demolishShakeTo = _demolishShakeFrom >= 0 ? -strength : strength;
    }
    localPosition =
        Vector3{float(x) + float(unitDef->gridWidth) * 0.5f, 0, float(z) + float(unitDef->gridLength) * 0.5f} +
        VexoUtil::ToVector3(cityDefs().demolishBuildingShakeDir) * swing;
    localPosition.y = engine::lerp(0, -cityDefs().demolishBuildingDrop, share);
    updateTransform();
    if (share < 1) return true;
    finishDestroy();
    return false;
}

// ---- who may use it

bool BuildingUnit::isLocked() const { return city->getContext()->cityData.maxVillagerCount < unitDef->reqVillagers; }

bool BuildingUnit::shouldShowLock() const {
    return unitDef->showLockType == CityUnitDef::kShowLockType_Always ||
           (unitDef->showLockType == CityUnitDef::kShowLockType_WhenTemporary && temporary);
}

} // namespace ZOL
