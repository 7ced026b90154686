// Loads files, and knows the names under which a server keeps them. LoadProxy adds the game's own tables, data and
// assets; a tool that needs none of these can do with this much.
#pragma once

#include "content/BulkLoader.h"
#include "core/ASObject.h"
#include "core/Promise.h"

#include <string>
#include <string_view>
#include <vector>

namespace Quillet {

using namespace ClientCore;

class LoadProxyBase {
public:
    virtual ~LoadProxyBase() = default;

    // ---- tables of contents: from a path to its file's name, one for each kind of URL ("kUrlCDN"). Case is ignored.
    void registerToc(std::string_view urlType, const QuenCore::ObjectRef& toc);
    QuenCore::ObjectRef getToc(std::string_view urlType) const; // null when there is none
    const QuenCore::ASObject& getTocs() const { return *_tocs; }
    // Empty when the table lacks the path. With gzip, the packed file's name where there is one.
    std::string getTocUrl(std::string_view urlType, std::string_view url, bool allowGZip) const;
    std::string getLocalTocUrl(std::string_view urlType, std::string_view url) const;
    void enableGZip(bool enable) { _gzipEnabled = enable; }
    bool gzipEnabled() const { return _gzipEnabled; }

    // ---- loading. Both fail with the loader. What has failed before in a loader of that name is given up.
    // Resolves with (BulkLoaderPtr, LoadingItemPtr).
    QuenCore::PromisePtr load(const FileEntry& file, const std::string& loaderId = {});
    // Resolves with (BulkLoaderPtr). Files of one loader share its queue.
    QuenCore::PromisePtr loadFiles(std::vector<FileEntry> files, const std::string& loaderId, bool background = false,
                                   bool autoStart = true);
    static LoadingItemPtr getItem(const std::string& loaderId, std::string_view itemId);
    static LoadingItemPtr getLoaderFromId(std::string_view itemId);
    static void deleteLoader(const std::string& name);

protected:
    // Each file, once it stands in its queue.
    virtual void onLoadingItemAdded(LoadingItem& /*item*/) {}

private:
    LoadingItemPtr add(BulkLoader& loader, FileEntry file);

    QuenCore::ObjectRef _tocs = QuenCore::ASObject::make();
    bool _gzipEnabled = false;
};

} // namespace Quillet
