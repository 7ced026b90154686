// The city comes into being item by item, so that its screen can open meanwhile.
#include "city/activities/ReliefActivity.h"
#include "city/activities/ZombieSpawnActivity.h"
#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/scene/CityEffect.h"
#include "city/scene/CitySequenceAction.h"
#include "city/scene/VillagerMeshGen.h"
#include "city/state/CityContext.h"
#include "client/FileCache.h"
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "core/Log.h"
#include "platform/engine/MainThread.h"
#include "render/fx/ParticleManager.h"

#include <algorithm>
#include <set>

namespace ZOL {

using namespace QuenCore;
using CityGridFlags::Building;

namespace {

void pool(const std::string& effect, ResourceLoadFlags flags = ResourceLoadFlags::Default) {
    if (effect.empty()) return;
    if (const ResourcePtr resource = ResourceManager::instance()->loadResource(effect, flags))
        ParticleManager::instance()->poolResource(resource);
}

template<class Use>
void eachUnitDef(const Use& use) {
    for (const auto& [type, levels] : cityDefs().unitDefs)
        for (const CityUnitDef& def : levels) use(def);
}

CityUnitPtr entryOf(const TempCityUnitDef& unit) {
    const auto entry = std::make_shared<UserCityDef::Unit>();
    entry->unitGUID = SGuid::newSGuid(unit.id, SGuid::kTypeUnit);
    entry->unitType = cityDefs().getUnitDef(unit.t);
    entry->x = unit.x;
    entry->z = unit.z;
    entry->region = unit.r;
    return entry;
}

} // namespace

// ---- the queue

void City::queueLoadItems() {
    _loadItems.push_back([this] { loadGrid(); });
    std::set<std::string> customGrids;
    for (const auto& [id, record] : _context->cityDef.units) {
        if (!record->unitType) continue; // of a kind that the data no longer have
        _loadItems.push_back([this, unit = record] { loadBuilding(unit, false); });
        if (!record->unitType->customGrid.empty()) customGrids.insert(record->unitType->customGrid);
    }
    queueForcedUnits();
    const auto& rubble = cityDefs().cityRubble;
    for (auto i = std::size_t(std::max(_context->cityData.cityStage, 0)); i < rubble.size(); ++i)
        _loadItems.push_back([this, entry = entryOf(rubble[i])] { loadBuilding(entry, false); });
    for (const auto& [id, villager] : _context->villagers)
        _loadItems.push_back([this, who = villager] { addVillager(who, true, kRegion_City); });
    if (const auto zombies = _context->findActivityOfType<ZombieSpawnActivity>())
        for (int i = 0; i < zombies->zombies; ++i)
            _loadItems.push_back([this, zombies] {
                addZombie(zombies, int(getUnitsByType("zombie", true).size()), zombies->paused, true);
            });
    for (const std::string& name : customGrids) _loadItems.push_back([this, name] { loadCustomGridData(name); });
    for (const CityStaticObject& object : cityDefs().villageStaticObjects)
        if (!object.loadAsync) _loadItems.push_back([this, &object] { loadStaticObject(object); });
}

// What the data put into every city until the player has built it.
void City::queueForcedUnits() {
    for (const TempCityUnitDef& unit : cityDefs().forcedUnits) {
        if (unit.id.empty()) {
            Log::Error("Forced unit is missing id");
            continue;
        }
        const CityUnitPtr entry = entryOf(unit);
        if (_context->cityDef.getUnit(entry->unitGUID)) continue;
        if (!entry->unitType)
            Log::Error("Forced unit has unknown type " + unit.t);
        else
            _loadItems.push_back([this, entry] { loadBuilding(entry, true); });
    }
}

bool City::loadNextItem() {
    if (_loadItems.empty()) return false;
    const LoadItem item = std::move(_loadItems.front());
    item();
    if (_loadItems.empty()) return false; // it has failed: the game starts over
    _loadItems.pop_front();
    if (_loadItems.empty()) finishLoad();
    return true;
}

void City::finishLoad() {
    _initVillagers();
    _initNpcs();
    for (const auto& relief : _context->activitiesOfType<ReliefActivity>())
        if (relief->evt) _triggerReliefSequence(*relief, relief->evt.get(), "load");
    if (_context->getGameEvent() == CityBlockMode::DefendEventOutcome) startLooting();
    Log::InfoFormat("VillagerMesh gen: {0} unique, {1} shared", villagerMeshGen->numUnique(),
                    villagerMeshGen->numShared());
}

// ---- its items

std::string City::_getGridName() const {
    const auto& stages = cityDefs().gridStages;
    if (stages.empty()) return {};
    return stages[std::size_t(std::clamp(_context->cityData.cityStage, 0, int(stages.size()) - 1))];
}

void City::loadGrid() {
    const auto data = loadCustomGridData(_getGridName());
    if (!data) { // nothing can stand anywhere
        _loadItems.clear();
        engine::callOnMainThread([] { // then nobody is loading the city that ends with it
            Shell::onFatalError({.message = "The city's ground is missing.", .showRestart = true});
        });
        return;
    }
    grid.setGrid(data);
    pathFinder.init(grid);
    _regionPlane->init(grid);
}

void City::loadBuilding(const CityUnitPtr& record, bool temporary) {
    CityUnit* unit = createUnit(record->unitType, record->x, record->z, record->region, {}, record->unitGUID,
                                {.cityDef = record, .activities = _context->getActivitiesForUnit(record->unitGUID)},
                                false, !temporary);
    auto* building = dynamic_cast<BuildingUnit*>(unit);
    if (!building) return;
    building->createFootprint();
    markBuilding(*building, true);
    if (building->unitDef->hasSubType(CityUnitDef::kType_Exit)) grid.markExitTile(building->localPosition);
}

void City::markBuilding(const BuildingUnit& building, bool isThere) {
    const auto plan = building.getGridData(); // held while it is read
    grid.markUnit(building.footprintOnGrid(), isThere, isThere ? Building : CityGridFlags::None);
}

void City::loadStaticObject(const CityStaticObject& object) {
    const ResourcePtr resource = ResourceManager::instance()->loadResource(object.path);
    const auto source = resource ? resource->peek<engine::Template>() : nullptr;
    if (!source) return;
    addStaticObject(object, *source);
}

void City::addStaticObject(const CityStaticObject& object, const engine::Template& source) {
    engine::SceneObject* copy = ResourceManager::instance()->instantiateGameObject(source.root());
    copy->setParent(staticRoot, engine::Keep::LocalPose);
    _staticObjects[&object] = copy;
    updateStaticObjects(); // where it is to be at this distance
}

void City::packVillagerTextures() {
    for (const auto& [id, villager] : _context->villagers) villagerMeshGen->mapTextures(*villager);
}

void City::setupVillagerMeshes(engine::SceneObject& model) {
    auto* setup = model.getBelow<VillagerMeshSetup>();
    if (setup && villagerMeshGen) setup->setupModel(*villagerMeshGen);
}

// The content loader has fetched them all; nothing is downloaded here.
std::shared_ptr<const GridData> City::loadCustomGridData(const std::string& gridName) {
    if (const auto known = _customGrids.find(gridName); known != _customGrids.end()) return known->second;
    const std::string url = LoadProxy::instance()->makeUrl("kUrlCDN", "city/grids/" + gridName + ".bin");
    if (!ClientCore::FileCache::hasCachedFile(url)) {
        Log::Error("Invalid grid asset: " + gridName);
        return nullptr;
    }
    const auto file = ClientCore::FileCache::getCachedFile(url);
    if (!file) return nullptr;
    try {
        const auto data = std::make_shared<GridData>(GridUtility::decodeGrid(*file));
        _customGrids.emplace(gridName, data);
        return data;
    } catch (const QuenCore::Error& error) {
        Log::Error("Invalid grid asset: " + gridName + ": " + error.what());
        return nullptr;
    }
}

std::unique_ptr<CityGridMesh> City::loadStandardGrid(int width, int length) {
    auto& mesh = _standardGrids[{width, length}];
    if (!mesh) {
        GridData free;
        free.width = std::uint16_t(width);
        free.length = std::uint16_t(length);
        free.data.resize(std::size_t(width * length));
        mesh = std::make_unique<CityGridMesh>(free);
    }
    return mesh->cloneMeshRef();
}

// ---- what comes later

void City::startAsyncPreloading() {
    for (const CityStaticObject& object : cityDefs().villageStaticObjects) {
        if (!object.loadAsync) continue;
        ResourceManager::instance()->loadResource(object.path, ResourceLoadFlags::AsyncLoad);
        _delayLoadObjects.push_back(&object);
    }
    _preloadDelayedResources();
}

void City::showDelayedObjects() {
    std::erase_if(_delayLoadObjects, [this](const CityStaticObject* object) {
        const ResourcePtr resource = ResourceManager::instance()->getResource(object->path);
        if (resource && !resource->checkIfLoaded()) return false;
        const auto source = resource ? resource->peek<engine::Template>() : nullptr;
        if (!source) return true;
        Log::Info("Instantiating " + source->root()->name);
        addStaticObject(*object, *source);
        return true;
    });
}

// ---- resources that are ready before they are wanted

void City::_preloadInitialResources() {
    eachUnitDef([](const CityUnitDef& def) {
        for (const auto& [state, names] : def.materials)
            for (const std::string& name : names)
                if (!name.empty()) ResourceManager::instance()->loadResource(CityDefs::kBuildingMaterialPrefix + name);
        if (cityDefs().preloadAsyncAssets == 0) return;
        pool(def.createEffect);
        pool(def.destroyEffect);
    });
    for (const auto& [id, prop] : cityDefs().propDefs)
        ResourceManager::instance()->loadResource(CityDefs::kPropPrefix + prop.meshName);
    if (!cityDefs().villagerPanelShader.empty())
        ResourceManager::instance()->loadResource(cityDefs().villagerPanelShader);
}

void City::_unloadInitialResources() {
    const auto unload = [](const std::string& name) {
        if (!name.empty() && ResourceManager::instance()->getResource(name))
            ResourceManager::instance()->unloadResource(name);
    };
    eachUnitDef([&](const CityUnitDef& def) {
        for (const auto& [state, names] : def.materials)
            for (const std::string& name : names)
                if (!name.empty()) unload(CityDefs::kBuildingMaterialPrefix + name);
        unload(def.createEffect);
        unload(def.destroyEffect);
    });
    for (const auto& [id, prop] : cityDefs().propDefs) unload(CityDefs::kPropPrefix + prop.meshName);
    unload(cityDefs().villagerPanelShader);
}

template<class Use>
void City::eachDelayedEffect(const Use& use) const {
    eachUnitDef([&](const CityUnitDef& def) {
        for (const auto& [state, effect] : def.effects) use(effect);
    });
    std::set<std::string> names;
    for (const auto& [id, archetype] : cityDefs().archetypes)
        for (const auto& [emoji, weight] : archetype.emoji) names.insert(CityDefs::kEmojiResourceName + emoji);
    for (const CityEffect* effect : staticRoot->getAllBelow<CityEffect>(engine::Inactive::Include))
        if (!effect->particleName.empty()) names.insert(effect->particleName);
    for (const std::string& name : names) use(name);
}

void City::_preloadDelayedResources() {
    Log::Info("City preload delayed resources setting = " + std::to_string(cityDefs().preloadAsyncAssets));
    if (cityDefs().preloadAsyncAssets == 0) return;
    for (const auto& sequence : CitySequences::all())
        for (const auto& action : sequence->actions) action->preloadResources();
    eachDelayedEffect([](const std::string& effect) { pool(effect, ResourceLoadFlags::AsyncLoad); });
}

void City::_unloadDelayedResources() {
    if (cityDefs().preloadAsyncAssets == 0) return;
    for (const auto& sequence : CitySequences::all())
        for (const auto& action : sequence->actions) action->unloadResources();
    eachDelayedEffect([](const std::string& effect) {
        if (ResourceManager::instance()->getResource(effect)) ResourceManager::instance()->unloadResource(effect);
    });
}

} // namespace ZOL
