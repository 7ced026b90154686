/*
 * Chooses which content files the client needs, has the cache sort out those still missing, and
 * downloads them. loadAssets comes first: given a pack it loads only that pack's files, reports
 * ready and leaves the rest to loadAll; without one it loads everything at once. loadAll works in
 * the background and, after a failure, sets the time for another try. Apart from this, the
 * tracking methods record the names of used resources and write them out as a list for a pack.
 */
#include "client/FileCache.h"
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Preferences.h"
#include "platform/engine/WhileAlive.h"
#include "player/StatTracker.h"

#include <algorithm>

namespace ZOL {

namespace {

using FileEntries = std::vector<FileEntry>;

// The folders must stand at the start of the path, the ui folder may stand anywhere in it, and
// "gzip" anywhere rules a path out. The comparison is exact, so paths have to come in lower case.
bool isAsset(std::string_view path) {
    constexpr std::string_view kFolders[] = {"data",
                                             "city",
                                             "shooter",
                                             "narrative/",
                                             "tests/",
                                             "bundles/",
                                             "assets/streamingassets/lighting/",
                                             "assets/streamingassets/anims/"};
    if (path.find("gzip") != path.npos) return false;
    return path.find("assets/resources/ui") != path.npos ||
           std::ranges::any_of(kFolders, [path](std::string_view folder) { return path.starts_with(folder); });
}

// Into the cache, with the letters of their names as they are.
FileEntries forCache(FileEntries files) {
    // Works on a copy of its own, since the callbacks get the list of missing files as const.
    for (FileEntry& file : files) {
        file.props.releaseOnLoad = true;
        file.props.caseKeep = true;
    }
    return files;
}

} // namespace

PromisePtr LoadProxy::_checkCachedAssets(const std::string& assetPackName) {
    const ObjectRef pack = assetPackName.empty() ? nullptr : _assetPacks.at(assetPackName);
    const ObjectRef toc = getToc("kUrlCDN");
    FileEntries files;
    std::set<std::string> seen;
    const auto add = [&](std::string_view path) {
        // Without a pack every path passes; with one, only the paths it lists.
        if (pack && !pack->hasOwnProperty(path)) return;
        FileEntry file = entry(path);
        // Told apart by URL, not by path: two paths that lead to the same URL give one download.
        if (seen.insert(file.url).second) files.push_back(std::move(file));
    };
    if (toc) {
        std::vector<std::string> needed;
        addAssets(needed);
        // These go in first and so stand at the front of the list. The second loop may meet them
        // again, and the set of URLs then drops them.
        for (const std::string& path : needed)
            if (toc->hasOwnProperty(path)) add(path);
        for (const auto& [path, name] : *toc)
            if (isAsset(path)) add(path);
    }
    return ClientCore::FileCache::hasCachedFiles(std::move(files));
}

void LoadProxy::loadAssets(const std::string& initialPack) {
    // The copying capture matters: initialPack is a reference, and the caller's string may be gone
    // when the download ends.
    const auto loaded = engine::whileAlive(this, [=, this](const BulkLoaderPtr& loader) {
        // The counts have to be read before resetStats below.
        StatTracker::endAssetLoad(loader->itemsLoaded(), loader->bytesLoaded());
        StatTracker::endLoadPoint();
        loader->resetStats();
        engine::Preferences::set(kHasDoneFirstLoad, 1);
        if (initialPack.empty()) {
            _doneFinalLoad = true;
            onAllAssetsLoaded();
        } else {
            _loadedContentPacks.insert(initialPack);
            // Opened before loadAll, whose callbacks end or abort this load point.
            StatTracker::startLoadPoint("secondLoad", true);
            loadAll();
        }
        // Reached in both cases. With an initial pack the game is thus ready while the other files
        // are still on their way.
        onReady();
    });
    _checkCachedAssets(initialPack)->done(engine::whileAlive(this, [=, this](const FileEntries& missing) {
        loadFiles(forCache(missing), kAssetLoadID)
            ->done(loaded)
            ->fail(engine::whileAlive(this, [this](const BulkLoaderPtr& loader) {
                StatTracker::abortLoadPoint();
                onFilesMissing(*loader, "Downloading assets failed. Please check internet connection and retry");
            }));
    }));
}

// In the background, until it succeeds.
void LoadProxy::loadAll() {
    // Cleared while a try is running; only a failure sets a new time.
    _retryTime = 0;
    _checkCachedAssets("")->done(engine::whileAlive(this, [this](const FileEntries& missing) {
        loadFiles(forCache(missing), kAssetLoadID, true)
            ->done(engine::whileAlive(this,
                                      [this](const BulkLoaderPtr&) {
                                          StatTracker::endLoadPoint();
                                          Log::Info("Done second load");
                                          _doneFinalLoad = true;
                                          // A success takes the pause back to its first length, so
                                          // a later failure does not start with a long wait.
                                          _retryPause = kFirstPause;
                                          onAllAssetsLoaded();
                                      }))
            ->fail(engine::whileAlive(this, [this](const BulkLoaderPtr& loader) {
                forgetToc();
                StatTracker::abortLoadPoint();
                loader->removeAll(); // it would keep what has failed
                loader->resetStats();
                // A file that the server lacks stays missing, and each try reads all others again.
                _retryTime = engine::Clock::realTime() + _retryPause;
                // Doubled after its use above: the first failure waits kFirstPause, the second
                // twice that, and so on up to kLongestPause.
                _retryPause = std::min(_retryPause * 2, kLongestPause);
            }));
    }));
}

// ---- for makers of packs

void LoadProxy::StartTrackingAssetPack(const std::string& name) {
    // Names gathered for an earlier pack are dropped. An empty name turns the tracking off, as
    // trackResourceLoad then returns at once.
    _trackedAssetsName = name;
    _trackedAssets.clear();
}

void LoadProxy::trackResourceLoad(const std::string& resource, const std::string& fullUrl) {
    // A resource with a URL counts only if the cache has its file; one without a URL is always
    // taken.
    if (_trackedAssetsName.empty() || (!fullUrl.empty() && !ClientCore::FileCache::hasCachedFile(fullUrl))) return;
    // In lower case, so that spellings that differ only in capitals give the same name.
    _trackedAssets.insert(Strings::toLower(resource));
}

void LoadProxy::DumpAssetPack() const {
    std::string names;
    // One name on each line. The tracking goes on afterwards, and a later dump under the same name
    // has the same path.
    for (const std::string& name : _trackedAssets) names += name + '\n';
    ClientCore::FileCache::writeCacheFile("Assets/" + _trackedAssetsName + ".log", bytesOf(names));
}

} // namespace ZOL
