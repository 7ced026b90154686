/*
 * Looks up file names in tables, one for each kind of URL, and loads files through named bulk
 * loaders, with a promise for the caller. Both loading methods get the loader by its name, queue
 * their files, and resolve at once when nothing is left to load. Otherwise a Waiting turns the
 * loader's events into the promise's outcome. It has to listen before the loader is started or
 * resumed, or an early end could be missed.
 */
#include "content/LoadProxyBase.h"

#include "core/Log.h"
#include "core/Strings.h"

namespace Quillet {

using namespace QuenCore;

// ---- tables of contents

void LoadProxyBase::registerToc(std::string_view urlType, const ObjectRef& toc) {
    _tocs->put(Strings::toLower(urlType), toc);
}

ObjectRef LoadProxyBase::getToc(std::string_view urlType) const {
    return _tocs->get(Strings::toLower(urlType)).as<ObjectRef>();
}

// A missing table, a missing path and an entry that isn't text all give an empty string, which
// getTocUrl takes as "not there". The path is lowered before the lookup, so the table's keys have
// to be in lower case.
std::string LoadProxyBase::getLocalTocUrl(std::string_view urlType, std::string_view url) const {
    const ObjectRef toc = getToc(urlType);
    const Value name = toc ? toc->get(Strings::toLower(url)) : Value();
    return name.isText() ? std::string(name.text()) : "";
}

std::string LoadProxyBase::getTocUrl(std::string_view urlType, std::string_view url, bool allowGZip) const {
    if (_gzipEnabled && allowGZip) {
        // With gzip on, "city/a.bin" is first looked up as "city/a.bin.gzip"; the plain path
        // counts only when that has no entry.
        std::string packed = getLocalTocUrl(urlType, std::string(url) + ".gzip");
        if (!packed.empty()) return packed;
    }
    return getLocalTocUrl(urlType, url);
}

// ---- loading

namespace {

// Settles with the loader's next end, whichever it is.
class Waiting : public std::enable_shared_from_this<Waiting> {
public:
    using Resolve = std::function<void(Deferred&, const BulkLoaderPtr&)>;

    static PromisePtr on(BulkLoader& loader, Resolve resolve) {
        const auto waiting = std::make_shared<Waiting>();
        // The three listeners share ownership of the Waiting: nobody else holds it once this
        // method has returned.
        waiting->loaded_ = loader.Loaded.add([=](BulkLoader& loader) {
            const BulkLoaderPtr kept = waiting->end(loader);
            resolve(*waiting->done_, kept);
        });
        waiting->error_ =
            loader.Error.add([=](BulkLoader& loader) { waiting->done_->reject(BulkLoaderPtr(waiting->end(loader))); });
        waiting->progress_ =
            loader.Progress.add([=](BulkLoader& loader) { waiting->done_->notify(loader.shared_from_this()); });
        return waiting->done_;
    }

private:
    BulkLoaderPtr end(BulkLoader& loader) {
        // Removing the listeners drops the references they hold, so this one keeps the object, and
        // with it the remaining keys, until all three are gone.
        const auto kept = shared_from_this();
        loader.Loaded.remove(loaded_);
        loader.Error.remove(error_);
        loader.Progress.remove(progress_);
        return loader.shared_from_this();
    }

    const DeferredPtr done_ = Deferred::create();
    Listeners<BulkLoader&>::Key loaded_, error_, progress_;
};

} // namespace

LoadingItemPtr LoadProxyBase::add(BulkLoader& loader, FileEntry file) {
    const LoadingItemPtr item = loader.add(std::move(file));
    onLoadingItemAdded(*item);
    return item;
}

PromisePtr LoadProxyBase::load(const FileEntry& file, const std::string& loaderId) {
    const BulkLoaderPtr loader = BulkLoader::create(loaderId.empty() ? file.url : loaderId);
    loader->removeFailedItems();
    // Held back until the listeners below are in place; resumeAll then lets the queue go on.
    loader->pauseAll();
    const LoadingItemPtr item = add(*loader, file);
    if (loader->isFinished()) {
        Log::Info("LoaderProxy.load: reusing url [" + file.url + "] from loader [" + loader->name() + "]");
        return Deferred::create()->resolve(loader, item);
    }
    const PromisePtr done =
        Waiting::on(*loader, [item](Deferred& done, const BulkLoaderPtr& loader) { done.resolve(loader, item); });
    loader->resumeAll();
    return done;
}

PromisePtr LoadProxyBase::loadFiles(std::vector<FileEntry> files, const std::string& loaderId, bool background,
                                    bool autoStart) {
    const BulkLoaderPtr loader = BulkLoader::create(loaderId);
    loader->removeFailedItems();
    loader->backgroundCPU = background;
    for (FileEntry& file : files) {
        if (!file.props.caseKeep) file.url = Strings::toLower(file.url);
        // Set after the URL was lowered: "City/Start.bin" without an id is found by getItem as
        // "city/start.bin", unless caseKeep is set.
        if (file.props.id.empty()) file.props.id = file.url;
        add(*loader, std::move(file));
    }
    // With nothing pending, no further Loaded event can be counted on, so the promise is resolved
    // here.
    if (!loader->hasPendingItems()) {
        Log::Info("LoaderProxy.load: reusing loader [" + loaderId + "]");
        return Deferred::create()->resolve(loader);
    }
    const PromisePtr done =
        Waiting::on(*loader, [](Deferred& done, const BulkLoaderPtr& loader) { done.resolve(loader); });
    if (autoStart) loader->start();
    return done;
}

LoadingItemPtr LoadProxyBase::getItem(const std::string& loaderId, std::string_view itemId) {
    const BulkLoaderPtr loader = BulkLoader::getLoader(loaderId);
    return loader ? loader->get(itemId) : nullptr;
}

// Gives the item itself, not its loader, from whichever loader has that id; null when none has.
LoadingItemPtr LoadProxyBase::getLoaderFromId(std::string_view itemId) {
    const BulkLoaderPtr loader = BulkLoader::whichLoaderHasItem(itemId);
    return loader ? loader->get(itemId) : nullptr;
}

void LoadProxyBase::deleteLoader(const std::string& name) {
    if (const BulkLoaderPtr loader = BulkLoader::getLoader(name)) loader->clear();
}

} // namespace Quillet
