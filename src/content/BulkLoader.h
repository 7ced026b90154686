// A named queue of downloads: a few run at the same time, the rest waits in order. It tells its progress, when all are
// there, and which ones can't be had. Loaders are found by name and kept until they are cleared.
#pragma once

#include "content/LoadingItem.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

namespace ClientCore {

class BulkLoader;
using BulkLoaderPtr = std::shared_ptr<BulkLoader>;

class BulkLoader : public std::enable_shared_from_this<BulkLoader> {
public:
    static constexpr int DEFAULT_NUM_CONNECTIONS = 10;
    static constexpr int maxConnectionsPerHost = 32;

    // The loader of that name, made if need be.
    static BulkLoaderPtr create(const std::string& name);
    static BulkLoaderPtr getLoader(const std::string& name); // or null
    // The first one that has loaded such an item, by id or URL.
    static BulkLoaderPtr whichLoaderHasItem(std::string_view key);
    static void removeAllLoaders();
    static void pauseAllLoaders();

    // One that has the id already stays, or makes way when it may not come from the cache.
    LoadingItemPtr add(FileEntry file);
    LoadingItemPtr get(std::string_view key) const; // by id or URL
    bool remove(std::string_view key);
    void removeAll();
    void removeFailedItems(); // the loader never ends as long as it has one
    void clear();             // and forgets the loader

    void start();
    void pauseAll();
    void resumeAll();
    // One item alone; false for an unknown one. Another may take its place at once.
    bool pause(std::string_view key, bool loadsNext = false);
    bool resume(std::string_view key);
    bool changeItemPriority(std::string_view key, int priority);
    bool loadNow(std::string_view key); // ahead of all others
    bool reload(std::string_view key);

    // Told with this loader: all are loaded; one has failed for good; the progress has changed.
    QuenCore::Listeners<BulkLoader&> Loaded, Error, Progress;

    const std::string& name() const { return _name; }
    const std::vector<LoadingItemPtr>& items() const { return _items; }
    bool isFinished() const { return _isFinished; }
    bool isRunning() const { return _isRunning; }
    bool hasPendingItems() const { return _itemsTotal > _itemsLoaded; }
    int totalNumberOfItems() const { return _itemsTotal; } // since the last resetStats, as all that follows
    int itemsLoaded() const { return _itemsLoaded; }
    std::int64_t bytesLoaded() const { return _bytesLoaded; }
    float weightPercent() const { return _totalWeight > 0 ? _weightOfItemsLoaded / float(_totalWeight) : 0; }
    std::vector<std::string> failedItems() const;
    // Of a file that couldn't be written here; empty when that isn't why one has failed.
    std::string storageError() const;
    void resetStats();

    // What has been loaded, by id or URL; none of another kind. The item can go with it.
    std::optional<std::string> getText(std::string_view key, bool clearMemory = false);
    std::optional<QuenCore::Bytes> getContent(std::string_view key, bool clearMemory = false);
    float getProgressRatioForItems(const std::vector<std::string>& keys) const; // 0 to 1
    // Of all that has been loaded: kilobytes a second, and seconds from the start of an item to its end.
    float speedAvg() const;
    float avgLatency() const;

    // Files with this ending are of that type from now on. False when they are already.
    static bool registerNewType(std::string_view extension, std::string_view type);
    // "image", "sound", "video", "xml", "movieclip", "binary" or "text", by the extension.
    static std::string guessType(std::string_view url);

    bool backgroundCPU = false;

private:
    explicit BulkLoader(std::string name) : _name(std::move(name)) {}

    void route(LoadingItem& item);
    void loadNext();
    bool isFull() const;                         // as many are open as may be
    bool canOpen(const LoadingItem& item) const; // on its host
    void finishIfAllLoaded();
    void drop(LoadingItemPtr item);
    template<class Content>
    std::optional<Content> take(std::string_view key, bool clearMemory, const Content* (LoadingItem::*content)() const);

    std::string _name;
    std::vector<LoadingItemPtr> _items;
    std::unordered_set<std::string> _keys; // ids and URLs that it has or had: most new ones are none of them
    int _additionIndex = 0;
    int _itemsTotal = 0, _itemsLoaded = 0, _totalWeight = 0;
    std::int64_t _bytesLoaded = 0;
    float _weightOfItemsLoaded = 0;
    bool _isRunning = false, _isFinished = false, _isPaused = true;
    bool _isScheduling = false;
};

} // namespace ClientCore
