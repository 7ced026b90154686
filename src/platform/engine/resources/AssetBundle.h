// A downloaded file that holds assets: a ZIP archive of the same files as the packaged ones, called by their whole
// paths
// ("assets/resourcesbundled/Units/Wolf.kitpart").
#pragma once

#include "platform/engine/resources/AssetStore.h"

namespace engine {

class AssetBundle {
public:
    // None when there is no such file, and with a line in the log when it is broken.
    static std::unique_ptr<AssetBundle> open(const std::string& path);

    std::vector<std::string> names() const { return store_->names(); }
    Ref<Asset> load(std::string_view name) { return store_->load(name); }
    std::shared_ptr<AssetRequest> loadLater(std::string_view name) { return store_->loadLater(name); }

    // Destroys everything that came from it. Without this, its assets outlive it.
    void unloadAll() { store_->unloadAll(); }

private:
    explicit AssetBundle(std::unique_ptr<const AssetFiles> files)
        : store_(std::make_shared<AssetStore>(std::move(files), AssetStore::Names::Whole)) {}

    std::shared_ptr<AssetStore> store_;
};

} // namespace engine
