// Assets by name, each made from its file when first asked for and shared from then on. The packaged resources are one
// store, each downloaded bundle another.
#pragma once

#include "platform/engine/Asset.h"
#include "platform/engine/resources/AssetFiles.h"

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class AssetStore;

// The second half of loading, on the main thread: makes the asset of what was read and decoded before. It may load
// others through the store, and shows itself to these by `publish`.
using FinishAsset = std::function<Ref<Asset>(AssetStore& store, const std::string& key)>;

// An asset that is read and decoded in the background. Ask `isDone` now and then: the main thread's part is done there.
class AssetRequest {
public:
    explicit AssetRequest(Ref<Asset> asset = nullptr) : asset_(std::move(asset)) {} // done already

    bool isDone();
    const Ref<Asset>& asset() const { return asset_; } // none until then, and when it is missing or broken

private:
    friend class AssetStore;

    // Shared with the background.
    struct Decoded {
        FinishAsset finish;
        std::atomic<bool> isReady = false;
    };

    std::shared_ptr<AssetStore> store_; // none once it is done
    std::string key_;
    std::shared_ptr<Decoded> decoded_;
    Ref<Asset> asset_;
};

class AssetStore : public std::enable_shared_from_this<AssetStore> {
public:
    // How assets are called: the packaged ones without the ending that tells their kind, those of bundles with it.
    enum class Names { Short, Whole };
    AssetStore(std::unique_ptr<const AssetFiles> files, Names names);

    // None when there is no such asset, and with a line in the log when its file is broken. Case doesn't count.
    Ref<Asset> load(std::string_view name);
    std::shared_ptr<AssetRequest> loadLater(std::string_view name);
    // For what one asset says of another: from this store, else from the packaged resources.
    Ref<Asset> loadFor(std::string_view name);

    std::vector<std::string> names() const;                              // sorted
    std::vector<std::string> templatesIn(std::string_view folder) const; // and in folders below it

    void unload(const Asset* asset); // destroys it, whoever refers to it
    void unloadUnused();             // drops those that nobody refers to any more
    void unloadAll();

    void publish(const std::string& key, Ref<Asset> asset) { loaded_[key] = std::move(asset); }

private:
    friend class AssetRequest;

    struct File {
        std::string name, path;
    };

    Ref<Asset> finish(const std::string& key, const FinishAsset& finish);

    std::shared_ptr<const AssetFiles> files_;
    std::map<std::string, File> byKey_; // lower case
    std::map<std::string, Ref<Asset>> loaded_;
    std::set<std::string> unfinished_; // while the assets that they need are loaded
};

} // namespace engine
