/*
 * Fetches the table that maps asset paths to file names, and turns paths into addresses with its
 * help. setTOCPath has to come before init, because _loadTOC reads both values back from the
 * environment. The packaged table is registered first, then the server's, and makeUrl compares the
 * two to decide whether a file can be read from the device. Failures end either in a rejected
 * promise, for the caller to handle, or in a fatal error shown to the player.
 */
#include "client/FileCache.h"
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "core/Digest.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "core/Util.h"
#include "core/WhileAlive.h"
#include "platform/engine/Preferences.h"
#include "platform/engine/WhileAlive.h"
#include "player/StatTracker.h"

#include <cctype>

namespace ZOL {

namespace {

// These are the keys of the base addresses in the environment, and also the names under which the
// tables are registered. The prefix below sets the packaged ones apart, as in "kLocalToc_kUrlCDN".
constexpr const char *kContent = "kUrlCDN", *kPlain = "kUrlNoCDN";
const std::string kLocalTocPrefix = "kLocalToc_";

std::string environment(std::string_view key) {
    const Value& value = KVR::envVars().get(key);
    return value.isText() ? std::string(value.text()) : "";
}

// The packaged table has one name, whatever number the server's carries: "toc_3_x" is "toc_0_x".
std::string packagedName(std::string name) {
    // Only a single digit between two underscores is replaced: "toc_12_x" stays as it is, and
    // "a_1_2_3" becomes "a_0_2_3", since the underscore after the 1 is already used up. The cast
    // is needed because isdigit is undefined for negative characters.
    for (std::size_t i = 0; i + 2 < name.size(); i++) {
        if (name[i] != '_' || !std::isdigit(static_cast<unsigned char>(name[i + 1])) || name[i + 2] != '_') continue;
        name[i + 1] = '0';
        i += 2; // a "_" belongs to one number only
    }
    return name;
}

} // namespace

void LoadProxy::setTOCPath(const Value& tocPath, const Value& toc) {
    // Values that aren't text later count as empty. Without toc the plain "toc.jsn" is fetched,
    // and without tocPath no packaged table is read.
    KVR::envVars().put("tocpath", tocPath);
    KVR::envVars().put("toc", toc);
}

PromisePtr LoadProxy::init(bool enableGZIP) {
    try {
        ClientCore::FileCache::initCacheDir();
    } catch (const Error& error) {
        // The player is told, but loading goes on and the promise is still returned.
        onStorageError(error.what());
    }
    localFilePath = ClientCore::FileCache::kDataPath + "/Raw/local_assets/";
    StatTracker::startLoadPoint("initialLoad", !engine::Preferences::has(kHasDoneFirstLoad));
    return _loadTOC(enableGZIP);
}

PromisePtr LoadProxy::_loadTOC(bool enableGZIP) {
    enableGZip(enableGZIP);
    const std::string toc = environment("toc");
    // A named table is asked for under its name, with ".gzip" added if wanted. The unnamed one is
    // always called the same, so its address is made to get past caches.
    const std::string url = _tocUrl = toc.empty() ? Util::makeNoCacheUrl(environment(kPlain) + "toc.jsn")
                                                  : environment(kContent) + toc + (enableGZIP ? ".gzip" : "");
    loadLocalToc();
    Log::Info("Loading TOC: " + url);

    const DeferredPtr done = Deferred::create();
    const auto loaded =
        engine::whileAlive(this, [=, this](const BulkLoaderPtr& loader, const ClientCore::LoadingItemPtr& item) {
            const std::string content = item->text() ? *item->text() : "";
            loader->clear();
            // It may be damaged, or the page of a network that wants the player to sign in. A server may give it
            // another name than its digest.
            constexpr std::size_t kDigest = 32;
            // Only a name of 32 characters before the first dot is compared with the digest.
            // "toc_3_x.jsn" gives 7 characters, so such a table is rejected here only if it is
            // empty.
            const std::string name = toc.substr(0, toc.find('.'));
            if (content.empty() || (name.size() == kDigest && Util::MD5Hash(content) != name)) {
                ClientCore::FileCache::removeCachedFile(url); // both forms have one name there
                // The second attempt runs with gzip off and ends here if it fails too, so there
                // are at most two.
                if (!gzipEnabled()) {
                    done->reject(); // there is no table at all
                    return;
                }
                Log::Warn("gzip not supported");
                // The outcome of the second attempt is passed to the first promise, which is the
                // one the caller of init holds.
                _loadTOC(false)->done([done] { done->resolve(); })->fail([done] { done->reject(); });
                return;
            }
            try {
                onTocLoaded(content);
            } catch (const Error& error) {
                // Left in the cache, the unusable table could be read again at the next start. The
                // promise stays open after this, as the fatal error takes over.
                ClientCore::FileCache::removeCachedFile(url);
                Shell::onFatalError({std::string(error.what()) + " Source:\n" + content});
                return;
            }
            done->resolve();
        });
    load({url, {.id = "toc_server"}})
        ->progress(engine::whileAlive(
            this,
            [this](const BulkLoaderPtr& loader) { _initLoadProgress = loader->weightPercent() * kTOCProgressWeight; }))
        ->done(loaded)
        ->fail(engine::whileAlive(this, [=, this](const BulkLoaderPtr& loader) {
            Log::Info("toc didn't load");
            // The error is copied because the loader is cleared before it is tested again.
            const std::string storageError = loader->storageError();
            if (!storageError.empty()) onFilesMissing(*loader, "");
            loader->clear();
            if (storageError.empty()) done->reject(); // else the player knows already
        }));
    return done;
}

void LoadProxy::loadLocalToc() {
    const std::string name = packagedName(environment("tocpath"));
    if (name.empty() || name.find("..") != name.npos) return; // the server mustn't lead out of the folder
    // A missing or unreadable packaged table is no error: without its entries, makeUrl points to
    // the server for everything.
    const auto content = ClientCore::FileCache::getCachedFileKey(localFilePath + name);
    if (!content) return;
    const ObjectRef toc = Json::decode(Util::ByteArrayToString(*content)).as<ObjectRef>();
    if (!toc) return;
    registerToc(kLocalTocPrefix + kPlain, toc);
    registerToc(kLocalTocPrefix + kContent, toc);
    ObjectRef names = ASObject::make();
    // This gathers the file names, not the paths, as keys for the file cache.
    for (const auto& [path, file] : *toc) names->put(file.text(), true);
    ClientCore::FileCache::_localCacheList = names;
}

void LoadProxy::onTocLoaded(const std::string& content) {
    // makeUrl looks paths up in lower case, so the whole table is converted before decoding, file
    // names included.
    const ObjectRef toc = Json::decode(Strings::toLower(content)).as<ObjectRef>();
    // _loadTOC catches this and shows it as a fatal error.
    if (!toc) throw FormatError("the table of contents is empty");
    registerToc(kPlain, toc);
    registerToc(kContent, toc);
    const std::string lookup = environment("kTocCDNLookup");
    if (!lookup.empty() && toc->get(lookup).isText()) {
        const std::string other(toc->get(lookup).text());
        Log::Info("Overriding default CDN [" + environment(kContent) + "] with [" + other + "]");
        // makeUrl reads the base address at each call, so addresses made from now on use the new
        // one, while those made earlier keep the old.
        KVR::envVars().put(kContent, other);
    }
    Log::Info("CDN used is: " + environment(kContent));
}

std::string LoadProxy::getVerifyHash(std::string_view urlType, std::string_view url) const {
    const std::string name = getLocalTocUrl(urlType, url);
    // "ab12.png" gives "ab12". A name without a dot, or one that starts with a dot, is returned
    // whole, and a path without an entry gives an empty string.
    const std::size_t dot = name.find('.');
    return dot == 0 ? name : name.substr(0, dot);
}

std::string LoadProxy::makeUrl(std::string_view urlType, std::string_view relativeUrl, bool preventCache) const {
    const std::string path = Strings::toLower(relativeUrl);
    const std::string packaged = getLocalTocUrl(kLocalTocPrefix + std::string(urlType), path);
    // The packaged file is used only if both tables give the same name for the path. If the server
    // has "cd34.png" where the package has "ab12.png", the server's is fetched. preventCache has
    // no effect on a local file.
    if (!packaged.empty() && packaged == getTocUrl(urlType, path, false)) return "file://" + localFilePath + packaged;

    const Value& base = KVR::envVars().get(urlType);
    if (!base.isText()) throw KeyNotFoundError("no address for " + std::string(urlType));
    // A path that the table doesn't know is appended to the base address as it is, in lower case.
    const std::string name = getTocUrl(urlType, path, true);
    return Strings::toLower(base.text()) + (name.empty() ? path : name) +
           (preventCache ? '?' + Util::makeNoCacheString() : "");
}

FileEntry LoadProxy::entry(std::string_view path) const {
    const std::string lower = Strings::toLower(path);
    // The id is the path in lower case, so a loaded item has to be looked up in that form.
    return {makeUrl(kContent, lower), {.id = lower, .verify = getVerifyHash(kContent, lower)}};
}

// ---- what can't be had

void LoadProxy::onFilesMissing(const BulkLoader& loader, const std::string& message) {
    for (const std::string& url : loader.failedItems()) Log::Error("not loaded: " + url);
    forgetToc();
    // A storage error takes precedence, and the message passed in is dropped then.
    if (const std::string error = loader.storageError(); !error.empty())
        onStorageError(error);
    else
        Shell::onFatalError({.message = message, .showRestart = true});
}

void LoadProxy::onStorageError(std::string_view error) {
    Log::Error(error);
    // The kind of failure is told by its wording alone, so the text "Disk full" has to match
    // exactly; anything else is shown as a general storage failure.
    const bool isFull = error.find("Disk full") != error.npos;
    Shell::onFatalError({.message = isFull ? kStorageFull : kStorageFails, .showRestart = true});
}

} // namespace ZOL
