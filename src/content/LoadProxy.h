// Where content comes from: it knows the names under which the content server keeps files, loads them, and brings the
// game's data and assets in at start-up.
//     LoadProxy::instance()->makeUrl("kUrlCDN", "city/grids/start.bin")
#pragma once

#include "client/FileCache.h"
#include "client/VexoSingleton.h"
#include "content/LoadProxyBase.h"
#include "core/ASObject.h"
#include "core/Joint.h"
#include "core/Promise.h"
#include "core/Worker.h"

#include <atomic>
#include <exception>
#include <map>
#include <set>

namespace ZOLCore {
class DataSet;
}

namespace ZOL {

using namespace QuenCore;
using ClientCore::BulkLoader;
using ClientCore::BulkLoaderPtr;
using ClientCore::FileEntry;

class LoadProxy : public ClientCore::VexoSingleton<LoadProxy>, public Quillet::LoadProxyBase {
public:
    static constexpr const char *kDataLoadID = "data", *kAssetLoadID = "assets";
    static constexpr const char* kHasDoneFirstLoad = "hasOnboarded"; // a preference
    static constexpr float kTOCProgressWeight = 0.3f;
    static constexpr const char* kStorageFull =
        "Device storage is full.\nThis game requires atleast 500mb of disk space free to play.";
    static constexpr const char* kStorageFails = "This device doesn't let the game store its files.";

    // ---- the game data's readers
    // Who reads a data file: reader("store").add([](const ObjectRef& data) { ... });
    // Called in the order of the list in GameData.cpp, on the decoding thread, where nothing but definitions may be
    // touched; "city" and "tutorial" on the main thread, after all others.
    using Reader = Joint<void(const ObjectRef& data)>;
    static Reader& reader(std::string_view file);
    // Before the first file, on the decoding thread: registers what the definitions name, unit modules and triggers.
    inline static Joint<void(ZOLCore::DataSet&)> prepareData{"LoadProxy.prepareData"};
    // Whether the introduction is about to run: the game then starts with the files that it needs.
    inline static Joint<bool()> runsIntro{"LoadProxy.runsIntro"};
    // Adds the paths of textures and sounds that the game needs.
    inline static Joint<void(std::vector<std::string>& paths)> addAssets{"LoadProxy.addAssets"};

    LoadProxy();
    ~LoadProxy() override;

    void Init() override;
    // Finishes on the main thread what the decoding thread has done. What went wrong there is thrown here.
    void update();
    // Waits until the decoding thread lets go of the managers and definitions: before these are taken away.
    void stopDecoding();
    void onDisabled() override { stopDecoding(); }

    // ---- tables of contents (TableOfContents.cpp)
    // Makes the cache's folder and loads the tables. Resolved when the server's is there.
    PromisePtr init(bool enableGZIP);
    PromisePtr debugReloadTOC(bool enableGZIP) { return _loadTOC(enableGZIP); }
    void setTOCPath(const Value& tocPath, const Value& toc);
    std::string getVerifyHash(std::string_view urlType, std::string_view url) const;
    // The full URL. Files that came with the game and are up to date are read from there.
    std::string makeUrl(std::string_view urlType, std::string_view relativeUrl, bool preventCache = false) const;
    FileEntry entry(std::string_view path) const; // of the content server, with its digest and the path as id
    float initLoadProgress() const { return _initLoadProgress; }

    // ---- game data (GameData.cpp)
    // Resolved when all files are there and their decoding has begun.
    PromisePtr loadGameData();

    // ---- assets (Assets.cpp)
    // All that the game may need; or with a pack, only what that names, and the rest in the background.
    void loadAssets(const std::string& initialPack);
    bool isContentPackDownloaded(const std::string& id) const { return _loadedContentPacks.contains(id); }
    bool allAssetsLoaded() const { return _doneFinalLoad; }

    // ---- which assets belong into a pack: notes what is loaded from now on, and writes it to "Assets/NAME.log".
    // Nothing is noted by itself; call trackResourceLoad where you want to know.
    void StartTrackingAssetPack(const std::string& name);
    void trackResourceLoad(const std::string& resource, const std::string& fullUrl = {}); // only what is in the cache
    void DumpAssetPack() const;

    // The game data is there but for "city" and "tutorial", which are read next.
    Listeners<> onDataDecoded;
    // Start-up can go on: data and the first assets are there.
    Listeners<> onReady;
    // Everything is there.
    Listeners<> onAllAssetsLoaded;

private:
    struct InitGameDataState;

    // The game can't go on without these files. The player reads why, then it starts over.
    void onFilesMissing(const BulkLoader& loader, const std::string& message);
    static void onStorageError(std::string_view error);
    // A damaged table would name the wrong files at each start.
    void forgetToc() const { ClientCore::FileCache::removeCachedFile(_tocUrl); }

    PromisePtr _loadTOC(bool enableGZIP);
    void loadLocalToc();
    void onTocLoaded(const std::string& content);
    void _initGameData();
    static void _initGameDataProc(InitGameDataState& decoding, const std::stop_token& stop);

    PromisePtr _checkCachedAssets(const std::string& assetPackName);
    void loadAll();

    std::string _tocUrl;
    std::string localFilePath;
    float _initLoadProgress = 0;

    std::unique_ptr<InitGameDataState> _initGameDataState;
    std::map<std::string, ObjectRef> _assetPacks;
    std::set<std::string> _loadedContentPacks;
    bool _doneFinalLoad = false;
    std::string _trackedAssetsName; // empty: none
    std::set<std::string> _trackedAssets;
    static constexpr float kFirstPause = 10, kLongestPause = 600; // s
    float _retryTime = 0; // when the background load is tried again; 0: it isn't
    float _retryPause = kFirstPause;
};

} // namespace ZOL
