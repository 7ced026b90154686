// Fetches what a battle needs beyond the game data: its preset (map, waves and squads), and the behaviour trees that
// the preset's waves, the scenario and an opponent name.
//     loader->loadBattlePreset("yard1", trees, {}, [this](BattleLoader& loader) {
//         if (!loader.failed()) start(loader.getPresetData("yard1", trees, true));
//     });
#pragma once

#include "battle/sim/BattleDef.h"
#include "core/ASMap.h"
#include "core/ASObject.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class BattleLoader : public std::enable_shared_from_this<BattleLoader> {
public:
    static constexpr const char* kLoaderID = "battledata";
    using Complete = std::function<void(BattleLoader& loader)>;
    using BTreeIDs = std::vector<Text>; // of scenario and opponent; null ones are none

    explicit BattleLoader(ZOLCore::DataSetRef dataSet) : _dataSet(std::move(dataSet)) {}

    // Nothing that still arrives has any effect.
    void destroy();
    bool isDestroyed() const { return _destroyed; }

    struct Options {
        bool allowCache = false;      // the preset that is here already will do
        bool loadDependencies = true; // for that one; those of a fetched preset always come
        ObjectRef applyJsonMods;      // what a replay of that battle had changed in the data
    };
    // False while another load is under way. `onComplete` may be called before this returns.
    bool loadBattlePreset(const std::string& battlePresetID, const BTreeIDs& btrees, Options options,
                          Complete onComplete);
    bool failed() const { return _loadFailed; }
    // Null for a preset that isn't here. Trees that are missing stay out.
    std::shared_ptr<ZOLBattle::BattleData> getPresetData(const std::string& presetID, const BTreeIDs& btrees,
                                                         bool warnMissingData) const;

    // ---- for the editor, which gets its presets from the server
    void setBattlePresetData(const std::string& presetID, std::string presetData) {
        _presetJSONCache.put(presetID, std::move(presetData));
    }
    void removeBattlePresetData(const std::string& presetID) { _presetJSONCache.delete_(presetID); }
    void clearAllBattlePresetData() { _presetJSONCache.clear(); }

private:
    using Texts = ASMap<std::string, std::string>;
    template<class Use>
    static void eachTreeOf(const std::string& preset, const Use& use);

    void _addBtreeToLoadList(const Text& id);
    void _loadPresetList(const std::string& presetID);
    void _onPresetFileLoaded(const std::string& presetID, std::string text);
    void _loadBtreeList();
    void _applyDebugDataJsonMods(const std::string& presetID);
    void fail(const std::string& error);
    void endFetch();
    void _checkComplete();

    const ZOLCore::DataSetRef _dataSet;
    bool _destroyed = false;
    Complete _onComplete;
    Texts _presetJSONCache, _btreeCache; // by id
    std::vector<std::string> _btreeLoadList;
    bool _loadFailed = false;
    int _loadingCount = 0; // fetches under way
    ObjectRef _debugApplyDataJsonMods;
};

} // namespace ZOL
