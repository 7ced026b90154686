/*
 * Brings battle presets and the behaviour trees they name into two text caches, and builds battle
 * data from those. A load first gets the preset's text, from a file or the cache, applies any data
 * changes to it, then decodes it to learn which trees to fetch. Fetches are counted in
 * _loadingCount: the count must go up before a fetch can end, and down once through endFetch,
 * because _checkComplete reports when it reaches zero or something failed. getPresetData reads
 * only the caches, so it belongs after a load.
 */
#include "battle/view/BattleLoader.h"

#include "battle/units/BattleWaveDef.h"
#include "content/LoadProxy.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"

#include <algorithm>
#include <utility>

namespace ZOL {

void BattleLoader::destroy() {
    _destroyed = true;
    _onComplete = nullptr;
}

// Decodes the whole preset again on each call and hands over both trees of each wave. The ids can
// be null or repeated, so `use` has to cope with both.
template<class Use>
void BattleLoader::eachTreeOf(const std::string& preset, const Use& use) {
    ZOLBattle::BattleDef def;
    def.decodeJSON(preset);
    for (const auto& wave : def._waves) {
        use(wave->getBTree());
        use(wave->getAtkBTree());
    }
}

// A preset that isn't cached, or may not be taken from the cache, goes through _loadPresetList,
// which finds the trees once the text is there. A cached one skips that fetch. True means the load
// was accepted, not that it succeeded.
bool BattleLoader::loadBattlePreset(const std::string& battlePresetID, const BTreeIDs& btrees, Options options,
                                    Complete onComplete) {
    const auto kept = weak_from_this().lock(); // it may end before this does, and its owner drop it
    if (_loadingCount != 0) return false;
    LoadProxy::deleteLoader(kLoaderID); // a load that has failed may still have files on their way
    _btreeLoadList.clear();
    for (const Text& id : btrees) _addBtreeToLoadList(id);
    _onComplete = std::move(onComplete);
    _loadFailed = false;
    _debugApplyDataJsonMods = std::move(options.applyJsonMods);
    if (!options.allowCache || !_presetJSONCache.find(battlePresetID)) {
        _loadPresetList(battlePresetID);
        return true;
    }
    _applyDebugDataJsonMods(battlePresetID);
    // Without this option the trees given in `btrees` aren't fetched either: they stay in the
    // list, and the load completes at once.
    if (options.loadDependencies) {
        eachTreeOf(_presetJSONCache[battlePresetID], [this](const Text& id) { _addBtreeToLoadList(id); });
        _loadBtreeList();
    }
    // If no tree had to be fetched the count is still 0 and this completes the load. Otherwise the
    // count is 1 and the trees' endFetch does it.
    _checkComplete();
    return true;
}

// Trees that are cached or already listed are skipped, so two waves that share a tree cause one
// fetch.
void BattleLoader::_addBtreeToLoadList(const Text& id) {
    if (id.isNull() || _btreeCache.find(id.view())) return;
    if (std::ranges::find(_btreeLoadList, id.str()) == _btreeLoadList.end()) _btreeLoadList.push_back(id.str());
}

// ---- the preset

void BattleLoader::_loadPresetList(const std::string& presetID) {
    // Counted before the name is checked, since fail() takes one off again.
    _loadingCount++;
    if (presetID.find("..") != presetID.npos) return fail("no preset can be called " + presetID); // another folder
    LoadProxy* proxy = LoadProxy::instance();
    const FileEntry file = proxy->entry("BattlePresets/" + presetID + ".jsn");
    proxy->loadFiles({file}, kLoaderID)
        ->done(whileAlive(this,
                          [=, this, id = file.props.id](const BulkLoaderPtr& loader) {
                              const auto item = loader->get(id);
                              const std::string* text = item ? item->text() : nullptr;
                              if (!text) return loader->removeAll(), fail("failed to load " + presetID);
                              // Copied before the loader is emptied, as `text` points into one of
                              // its items.
                              std::string preset = *text;
                              loader->removeAll();
                              try {
                                  _onPresetFileLoaded(presetID, std::move(preset));
                              } catch (const Error& error) {
                                  return fail("failed to load " + presetID + ": " + error.text());
                              }
                              // By now _loadBtreeList has counted its own fetch, so the count went
                              // 1, 2 and is now 1, and completion waits for the trees. With none
                              // to fetch it drops to 0 here.
                              endFetch();
                          }))
        ->fail(whileAlive(this, [=, this](const BulkLoaderPtr&) { fail("failed to load " + presetID); }));
}

void BattleLoader::_onPresetFileLoaded(const std::string& presetID, std::string text) {
    _presetJSONCache.put(presetID, std::move(text));
    _applyDebugDataJsonMods(presetID);
    eachTreeOf(_presetJSONCache[presetID], [this](const Text& id) { _addBtreeToLoadList(id); });
    _loadBtreeList();
}

// The changed text replaces the cached one, so the trees are looked up in it and getPresetData
// returns it.
void BattleLoader::_applyDebugDataJsonMods(const std::string& presetID) {
    const ASObject* mods = _debugApplyDataJsonMods ? _debugApplyDataJsonMods->get("battle").object() : nullptr;
    if (!mods) return;
    const Value preset = Json::decode(_presetJSONCache[presetID]);
    Json::modJsonObject(preset, mods);
    _presetJSONCache.put(presetID, Json::encode(preset));
}

// ---- behaviour trees

void BattleLoader::_loadBtreeList() {
    std::vector<FileEntry> files;
    std::vector<std::pair<std::string, std::string>> wanted; // the tree and its file
    for (const std::string& id : _btreeLoadList) {
        const auto def = _dataSet->battleDefs->getBTreeDef(id);
        if (!def) {
            // One unknown tree fails the load, yet the rest are still fetched and cached.
            _loadFailed = true;
            continue;
        }
        files.push_back(LoadProxy::instance()->entry("battle/btree/" + def->file.str()));
        wanted.emplace_back(id, files.back().props.id);
    }
    // Nothing is counted here, so the caller's own endFetch or _checkComplete ends the load.
    if (files.empty()) return;
    _loadingCount++;
    LoadProxy::instance()
        ->loadFiles(std::move(files), kLoaderID)
        ->done(whileAlive(this,
                          [=, this](const BulkLoaderPtr& loader) {
                              for (const auto& [id, file] : wanted) {
                                  const auto item = loader->get(file);
                                  if (!item || !item->text()) return loader->removeAll(), fail("failed to load btree");
                                  _btreeCache.put(id, *item->text());
                              }
                              loader->removeAll();
                              endFetch();
                          }))
        ->fail(whileAlive(this, [this](const BulkLoaderPtr&) { fail("failed to load btree data"); }));
}

// ---- the end

void BattleLoader::fail(const std::string& error) {
    // Ends the fetch too, so callers return right after it and must not call endFetch themselves.
    Log::Error(error);
    _loadFailed = true;
    endFetch();
}

void BattleLoader::endFetch() {
    _loadingCount--;
    _checkComplete();
}

// A failure ends the load at once; what else arrives finds nobody waiting.
void BattleLoader::_checkComplete() {
    if (_destroyed || (!_loadFailed && _loadingCount > 0)) return;
    // Emptied before the call, so it runs once per load and may itself start another load, whose
    // new callback isn't overwritten.
    if (const Complete complete = std::exchange(_onComplete, {})) complete(*this);
}

std::shared_ptr<ZOLBattle::BattleData> BattleLoader::getPresetData(const std::string& presetID, const BTreeIDs& btrees,
                                                                   bool warnMissingData) const {
    const std::string* preset = _presetJSONCache.find(presetID);
    if (!preset) return nullptr;
    auto data = std::make_shared<ZOLBattle::BattleData>();
    data->_battleDefID = presetID;
    data->_battleDefStr = *preset;
    const auto add = [&](const Text& id) {
        if (id.isNull()) return;
        if (const std::string* tree = _btreeCache.find(id.view()))
            data->_btreeDataMap.put(id.str(), *tree);
        else if (warnMissingData)
            Log::Error("missing btree: " + id.str());
    };
    for (const Text& id : btrees) add(id);
    eachTreeOf(*preset, add);
    return data;
}

} // namespace ZOL
