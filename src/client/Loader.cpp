/*
 * Holds what loaders have in common, while a subclass does the fetching. startLoad resets the
 * state, puts the loader on the manager's list and calls _createLoader; from then on the polls of
 * the manager drive it. Subclasses report failures to failed, which decides between another try
 * and the final Error.
 */
#include "client/Loader.h"

#include "client/FileCache.h"
#include "client/LoadManager.h"
#include "core/Log.h"
#include "core/Util.h"

namespace ClientCore {

using QuenCore::Log::Info;

std::atomic<int> Loader::maxRetriesConfig = 5;

void Loader::startLoad(const std::string& url, std::optional<QuenCore::Bytes> postData, device::Headers headers,
                       bool allowCache, const std::string& verifyHash) {
    if (m_loading && !m_complete) {
        QuenCore::Log::Error("[Loader] trying to load new url (" + url + ") when one is in pogress (" + _url + ")");
    }
    _url = url;
    _verifyHash = verifyHash;
    if (postData || !allowCache) {
        _allowWriteCache = false;
    } else if (_useReadCache && FileCache::hasCachedFile(url, verifyHash)) {
        _url = "file://" + FileCache::getCacheFilePathName(url)->path;
        _allowWriteCache = false;
    }
    Info("loading: " + _url);

    m_lastProgress = 0;
    m_complete = false;
    _retries = 0;
    _lastError.clear();
    _postData = std::move(postData);
    _headers = std::move(headers);
    const LoaderPtr kept = shared_from_this(); // whoever hears that it has loaded may drop it
    // Listed before _createLoader, which may tell Loaded at once: a listener that disposes of the
    // loader then finds it on the list and can take it off.
    LoadManager::instance()->addLoader(kept);
    _createLoader(allowCache);
}

void Loader::dispose() {
    if (LoadManager* manager = LoadManager::instance()) manager->removeLoader(*this);
    m_respbytes.reset();
    _postData.reset();
    _headers.clear();
    _url.clear();
    m_loading = false;
}

// Starts nothing by itself, it only lets the polls go on. Called within the Error notification it
// keeps the loader on the manager's list, as m_complete is false again when the poll returns.
void Loader::retry() {
    m_lastProgress = 0;
    m_complete = false;
    _retries = 0;
}

std::optional<std::string> Loader::asText() {
    const QuenCore::Bytes* content = bytes();
    if (!content) return std::nullopt;
    return QuenCore::Util::ByteArrayToString(*content);
}

void Loader::logError(const std::string& error) const { Info("[LoadError] url: " + _url + " error: " + error); }

// With maxRetries at 5, four failures return true and the fifth tells Error. An empty text keeps
// the earlier _lastError. m_complete is set before Error is told, so that a retry by a listener
// can clear it.
bool Loader::failed(const std::string& error) {
    if (!error.empty()) _lastError = error;
    if (++_retries < maxRetries) {
        logError(error + ", Retrying... " + std::to_string(_retries));
        m_lastProgress = 0;
        return true;
    }
    m_complete = true;
    logError(error);
    Error(*this);
    return false;
}

} // namespace ClientCore
