#include "client/DeviceSettings.h"
#include "client/LoadManager.h"
#include "client/ProfileDefs.h"
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/BattleItemDefs.h"
#include "defs/CardDefs.h"
#include "defs/CommonDefs.h"
#include "defs/DataDefs.h"
#include "defs/DataError.h"
#include "defs/UnitDefs.h"
#include "net/UserSettings.h"
#include "platform/engine/Clock.h"
#include "platform/engine/WhileAlive.h"
#include "player/StatTracker.h"

#include <algorithm>

namespace ZOL {

namespace {

struct DataFile {
    const char *path, *id;
};
// The game starts with all of them or not at all.
constexpr DataFile kFiles[] = {{"profiles.jsn", "profiles"},
                               {"common.jsn", "common"},
                               {"zo_battle.jsn", "zo_battle"},
                               {"zo_units.jsn", "zo_units"},
                               {"city.jsn", "city"},
                               {"tutorial.jsn", "tutorial"},
                               {"activities.jsn", "activities"},
                               {"inventory.jsn", "inventory"},
                               {"shooter.jsn", "shooter"},
                               {"weapons.jsn", "weapons"},
                               {"armor.jsn", "armor"},
                               {"sounds.jsn", "soundslegacy"}, // older versions of the game read it
                               {"sounds/ZOL.fdp", "sounds"},
                               {"anims.jsn", "anims"},
                               {"narrative.jsn", "narrative"},
                               {"quests.jsn", "quests"},
                               {"store.jsn", "store"},
                               {"textures.jsn", "textures"},
                               {"ftueAssetPack.jsn", "ftueAssetPack"},
                               {"leaderboards.jsn", "leaderboards"},
                               {"devices.jsn", "devices"}};

// Read on the decoding thread, in this order; each after all that it builds on.
constexpr const char* kDecoded[] = {"common",    "textures", "zo_battle", "zo_units",    "activities", "inventory",
                                    "shooter",   "weapons",  "armor",     "sounds",      "locales",    "anims",
                                    "narrative", "quests",   "store",     "leaderboards"};
// Then, on the main thread.
constexpr const char* kFinished[] = {"city", "tutorial"};

// The battle's own files are read here; who wants more of them comes after that.
using Reader = LoadProxy::Reader;
Reader readers[] = {Reader{"common"},    Reader{"textures"}, Reader{"zo_units"},     Reader{"activities"},
                    Reader{"inventory"}, Reader{"shooter"},  Reader{"weapons"},      Reader{"armor"},
                    Reader{"sounds"},    Reader{"locales"},  Reader{"anims"},        Reader{"narrative"},
                    Reader{"quests"},    Reader{"store"},    Reader{"leaderboards"}, Reader{"city"},
                    Reader{"tutorial"}};

Reader* findReader(std::string_view file) {
    const auto reader = std::ranges::find(readers, file, &Reader::name);
    return reader == std::end(readers) ? nullptr : reader;
}

} // namespace

LoadProxy::Reader& LoadProxy::reader(std::string_view file) {
    if (Reader* found = findReader(file)) return *found;
    throw KeyNotFoundError("there is no data file " + std::string(file));
}

// Shared by the main thread, which looks at nothing but `done` meanwhile, and the decoding thread.
struct LoadProxy::InitGameDataState {
    std::map<std::string, std::string> texts; // by file id
    std::shared_ptr<CommonDefs> commonDefs = std::make_shared<CommonDefs>();
    ObjectRef profileObj, ftuePack;
    StatTracker::LoaderState loader; // how it was when all had come
    std::exception_ptr exception;
    std::atomic<bool> done = false;
    Worker thread;

    // A file's content, with the settings for this device laid over it. Sounds are the same on all.
    ObjectRef decode(const std::string& id) const {
        return Json::decodeAndMerge(texts.at(id), id.starts_with("sounds") ? nullptr : profileObj.get(), id);
    }
    ObjectRef needed(const std::string& id) const {
        const ObjectRef data = decode(id);
        if (!data) throw FormatError("the data file \"" + id + "\" is empty");
        return data;
    }
};

LoadProxy::LoadProxy() = default;
LoadProxy::~LoadProxy() { ClientCore::FileCache::stopChecking(); }

namespace {

StatTracker::LoaderState stateOf(const BulkLoader& loader) {
    return {loader.isFinished(), loader.isRunning(), loader.itemsLoaded(), loader.totalNumberOfItems(),
            loader.bytesLoaded()};
}

} // namespace

void LoadProxy::Init() {
    StatTracker::loaderState = [](const char* name) {
        const BulkLoaderPtr loader = BulkLoader::getLoader(name);
        return loader ? std::optional(stateOf(*loader)) : std::nullopt;
    };
    BulkLoader::removeAllLoaders(); // of the game before: one with a failed file would never end
}

PromisePtr LoadProxy::loadGameData() {
    std::vector<FileEntry> files;
    for (const DataFile& file : kFiles) {
        files.push_back(entry(file.path));
        files.back().props.id = file.id;
    }
    if (const ObjectRef toc = getToc("kUrlCDN")) {
        const std::string own = "locale/" + UserSettings::getLanguage() + ".jsn";
        files.push_back(entry(toc->hasOwnProperty(own) ? own : "locale/en.jsn"));
        files.back().props.id = "locales";
    }
    const DeferredPtr done = Deferred::create();
    loadFiles(std::move(files), kDataLoadID)
        ->done(engine::whileAlive(this,
                                  [=, this](const BulkLoaderPtr&) {
                                      _initGameData();
                                      Log::Info("Game Data Loaded");
                                      done->resolve();
                                  }))
        ->fail(engine::whileAlive(this, [=, this](const BulkLoaderPtr& loader) {
            done->reject();
            onFilesMissing(*loader, "load data error: Game Data failed. Please check internet connection and retry");
        }));
    return done;
}

void LoadProxy::_initGameData() {
    _initGameDataState = std::make_unique<InitGameDataState>();
    InitGameDataState& decoding = *_initGameDataState;
    const BulkLoaderPtr loader = BulkLoader::getLoader(kDataLoadID);
    for (const auto& item : loader->items()) decoding.texts[item->id()] = item->text() ? *item->text() : "";
    decoding.loader = stateOf(*loader); // it stays until the data are read: so far the game is loading data
    DeviceSettings::parseDeviceCategorisationInfo(*decoding.needed("devices"));
    DeviceSettings::determineCategories();
    decoding.thread.start("game data", [&decoding](const std::stop_token& stop) {
        try {
            _initGameDataProc(decoding, stop);
        } catch (const std::exception& error) {
            Log::Error("Exception thrown from initGameData thread: " + std::string(error.what()));
            DataDefs::reset(); // nothing half read stays in use
            decoding.exception = std::current_exception();
        }
        decoding.done.store(true, std::memory_order_release);
    });
}

void LoadProxy::stopDecoding() { _initGameDataState.reset(); }

void LoadProxy::_initGameDataProc(InitGameDataState& decoding, const std::stop_token& stop) {
    DataDefs::reset();
    const ZOLCore::DataSetRef set = DataDefs::data();
    decoding.profileObj = ProfileDefs::buildProfileSettings(decoding.decode("profiles"));

    const auto units = std::make_shared<ZOLCore::UnitDefs>();
    const auto battle = std::make_shared<ZOLCore::BattleDefs>();
    set->unitDefs = units;
    set->battleDefs = battle;
    prepareData(*set);
    const auto read = [&](const std::string& id) {
        const ObjectRef data = decoding.needed(id);
        if (id == "common") {
            decoding.commonDefs->setFromJSONObject(*data);
        } else if (id == "zo_battle") {
            battle->setFromJSONObject(*data);
        } else if (id == "zo_units") {
            units->setFromJSONObject(*data);
            set->cardDefs = std::make_shared<ZOLCore::CardDefs>();
            set->cardDefs->setFromJSONObject(*data);
            set->itemDefs = std::make_shared<ZOLCore::BattleItemDefs>();
            set->itemDefs->setFromJSONObject(*data);
        }
        if (const Reader* reader = findReader(id)) (*reader)(data);
    };
    for (const std::string id : kDecoded) {
        if (stop.stop_requested()) return;
        ZOLCore::at(id, [&] { read(id); });
    }
    decoding.ftuePack = decoding.decode("ftueAssetPack");
}

void LoadProxy::update() {
    if (_retryTime > 0 && engine::Clock::realTime() > _retryTime) loadAll();
    if (!_initGameDataState || !_initGameDataState->done.load(std::memory_order_acquire)) return;
    const std::unique_ptr<InitGameDataState> decoding = std::move(_initGameDataState);
    if (decoding->exception) std::rethrow_exception(decoding->exception);

    CommonDefs::setInstance(decoding->commonDefs);
    _assetPacks["FTUE"] = decoding->ftuePack;
    onDataDecoded();
    for (const char* id : kFinished) reader(id)(decoding->needed(id));
    StatTracker::endDataLoad(decoding->loader.itemsLoaded, decoding->loader.bytesLoaded);
    if (const BulkLoaderPtr loader = BulkLoader::getLoader(kDataLoadID)) {
        loader->removeAll();
        loader->resetStats();
    }
    const CommonDefs& common = *decoding->commonDefs;
    ClientCore::LoadManager::instance()->setLoaderThreadCounts(common.foregroundDownloadThreads,
                                                               common.backgroundDownloadThreads);
    loadAssets(common.useAssetPacks == 1 && runsIntro() ? "FTUE" : "");
}

} // namespace ZOL
