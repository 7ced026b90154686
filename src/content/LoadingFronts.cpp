/*
 * Queues files in named bulk loaders, hands out promises for their end, and stops the game with a
 * message when files it can't do without are missing. A loading call either resolves at once,
 * because its loader has nothing left to do, or hangs a Waiting on the loader and only then lets
 * it run. Failures reach the caller as a rejection that carries the loader; onFilesMissing takes
 * such a loader and picks the message from its storage error.
 */
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "core/Log.h"
#include "core/Strings.h"

namespace ZOL {

using ClientCore::LoadingItemPtr;

namespace {

// Settles with the loader's next end, whichever it is.
class Waiting : public std::enable_shared_from_this<Waiting> {
public:
    using Resolve = std::function<void(Deferred&, const BulkLoaderPtr&)>;

    static PromisePtr on(BulkLoader& loader, Resolve resolve) {
        const auto waiting = std::make_shared<Waiting>();
        waiting->loaded_ = loader.Loaded.add([=](BulkLoader& loader) {
            const BulkLoaderPtr kept = waiting->end(loader);
            resolve(*waiting->done_, kept);
        });
        // A rejection passes on the loader, so that the caller can ask it for failedItems and
        // storageError.
        waiting->error_ =
            loader.Error.add([=](BulkLoader& loader) { waiting->done_->reject(BulkLoaderPtr(waiting->end(loader))); });
        waiting->progress_ =
            loader.Progress.add([=](BulkLoader& loader) { waiting->done_->notify(loader.shared_from_this()); });
        return waiting->done_;
    }

private:
    BulkLoaderPtr end(BulkLoader& loader) {
        // The listeners own this object. Without the extra reference, removing the last of them
        // could destroy it in the middle of this method.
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

PromisePtr LoadProxy::load(const FileEntry& file, const std::string& loaderId) {
    const BulkLoaderPtr loader = BulkLoader::create(loaderId.empty() ? file.url : loaderId);
    loader->pauseAll();
    const LoadingItemPtr item = loader->add(file);
    // True when the file was already loaded under this loader's name: the promise then comes back
    // resolved, with the item found there.
    if (loader->isFinished()) {
        Log::Info("LoaderProxy.load: reusing url [" + file.url + "] from loader [" + loader->name() + "]");
        return Deferred::create()->resolve(loader, item);
    }
    const PromisePtr done =
        Waiting::on(*loader, [item](Deferred& done, const BulkLoaderPtr& loader) { done.resolve(loader, item); });
    loader->resumeAll();
    return done;
}

PromisePtr LoadProxy::loadFiles(std::vector<FileEntry> files, const std::string& loaderId, bool background,
                                bool autoStart) {
    const BulkLoaderPtr loader = BulkLoader::create(loaderId);
    loader->backgroundCPU = background;
    for (FileEntry& file : files) {
        // Lowered by default to match the lower-case names used elsewhere; caseKeep is for URLs
        // whose case matters. The id falls back to the URL as it stands after this step.
        if (!file.props.caseKeep) file.url = Strings::toLower(file.url);
        if (file.props.id.empty()) file.props.id = file.url;
        loader->add(std::move(file));
    }
    if (!loader->hasPendingItems()) {
        Log::Info("LoaderProxy.load: reusing loader [" + loaderId + "]");
        return Deferred::create()->resolve(loader);
    }
    const PromisePtr done =
        Waiting::on(*loader, [](Deferred& done, const BulkLoaderPtr& loader) { done.resolve(loader); });
    // With autoStart off, the files only stand in the queue, and the promise stays open until the
    // loader is run by someone else.
    if (autoStart) loader->start();
    return done;
}

void LoadProxy::onFilesMissing(const BulkLoader& loader, const std::string& message) {
    for (const std::string& url : loader.failedItems()) Log::Error("not loaded: " + url);
    // Comes before the error is shown, as that offers a restart, which should fetch the table
    // anew.
    forgetToc();
    // A storage error outranks the caller's message: when files can't be written, that is what the
    // player has to know.
    if (const std::string error = loader.storageError(); !error.empty())
        onStorageError(error);
    else
        Shell::onFatalError({.message = message, .showRestart = true});
}

void LoadProxy::onStorageError(std::string_view error) {
    Log::Error(error);
    // Decided by the error's wording, case included; any other text gives the general storage
    // message.
    const bool isFull = error.find("Disk full") != error.npos;
    Shell::onFatalError({.message = isFull ? kStorageFull : kStorageFails, .showRestart = true});
}

LoadingItemPtr LoadProxy::getItem(const std::string& loaderId, std::string_view itemId) {
    const BulkLoaderPtr loader = BulkLoader::getLoader(loaderId);
    return loader ? loader->get(itemId) : nullptr;
}

LoadingItemPtr LoadProxy::getLoaderFromId(std::string_view itemId) {
    const BulkLoaderPtr loader = BulkLoader::whichLoaderHasItem(itemId);
    return loader ? loader->get(itemId) : nullptr;
}

void LoadProxy::deleteLoader(const std::string& name) {
    if (const BulkLoaderPtr loader = BulkLoader::getLoader(name)) loader->clear();
}

} // namespace ZOL
