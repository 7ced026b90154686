/*
 * Runs a download at the device's downloader as a small state machine. _createLoader answers from
 * the cache or starts the download, the messages set its loadState, and checkIfComplete turns that
 * state into Loaded, Error or a later try when the manager polls. All times are the manager's
 * clock, which moves with the frames.
 */
#include "client/QuilletLoader.h"

#include "client/Devices.h"
#include "client/FileCache.h"
#include "client/LoadManager.h"
#include "core/Digest.h"
#include "core/Log.h"

#include <algorithm>
#include <cmath>

namespace ClientCore {

using LoadState = InternalLoader::LoadState;

// Ties the downloader's side to this object: resetting m_loader is enough to give a download up.
InternalLoader::~InternalLoader() { downloader().destroyInternalLoader(loaderID); }

void QuilletLoader::_createLoader(bool allowCache) {
    m_loading = true;
    m_loader.reset();
    m_respbytes.reset();
    _retryAt.reset();
    // Later tries keep the first one's start, so the silence is measured across all of them.
    if (_retries == 0) _silentSince = LoadManager::instance()->now();
    if (allowCache && !_postData && FileCache::hasCachedFile(_url, _verifyHash)) {
        m_complete = true;
        if (!_serializeOnly) m_respbytes = FileCache::getCachedFile(_url);
        Loaded(*this);
        return;
    }
    // For a local place cachePath_ stays empty, and isVerified then checks the bytes instead of
    // the cache's entry.
    const auto place = _allowWriteCache ? FileCache::getCacheFilePathName(_url) : std::nullopt;
    cachePath_ = place && !place->isLocal ? place->path : "";
    m_loader = std::make_unique<InternalLoader>(downloader().createInternalLoader({.url = _url,
                                                                                   .body = _postData,
                                                                                   .headers = _headers,
                                                                                   .timeout = timeOut,
                                                                                   .cachePath = cachePath_,
                                                                                   .serializeOnly = _serializeOnly,
                                                                                   .background = _backgroundCPUUsage}));
}

void QuilletLoader::dispose() {
    Loader::dispose();
    m_loader.reset();
}

void QuilletLoader::retry() {
    Loader::retry();
    _silentSince = LoadManager::instance()->now();
}

// Only the state is noted; the listeners hear of it from the next poll, not from within the
// message.
void QuilletLoader::didReceiveResponse(const QuenCore::ASObject&) { m_loader->loadState = LoadState::STATE_STARTED; }

void QuilletLoader::didReceiveError(const QuenCore::ASObject& response) {
    m_loader->loadState = LoadState::STATE_ERROR;
    const QuenCore::Value& error = response.get("error");
    if (!error.isText()) return;
    _lastError = error.text();
    QuenCore::Log::Error("QuilletLoader response error: " + _lastError);
}

void QuilletLoader::didComplete(const QuenCore::ASObject& response) {
    m_loader->loadState = LoadState::STATE_COMPLETE;
    _bytesLoaded = response.getLong("size", 0);
}

bool QuilletLoader::checkIfComplete() {
    if (m_complete || !m_loader) return m_complete;
    const double now = LoadManager::instance()->now();
    // During the pause the old state is still STATE_ERROR. Returning here keeps each frame from
    // counting it as another failure.
    if (_retryAt) {
        if (now >= *_retryAt) _createLoader(false);
        return false;
    }
    // Missing bytes count as unexpected too. Either way the answer takes the path of a failed
    // download, with its retries.
    if (m_loader->loadState == LoadState::STATE_COMPLETE && isExpected && !(bytes() && isExpected(*bytes())))
        m_loader->loadState = LoadState::STATE_ERROR;
    if (m_loader->loadState == LoadState::STATE_COMPLETE) {
        m_complete = true;
        if (isVerified()) {
            Loaded(*this);
        } else {
            // A retry inside the notification makes a new download.
            m_loader->loadState = LoadState::STATE_ERROR;
            // With the state at error, the first poll after a retry counts a failure and sets the
            // time for the new download.
            logError("failed to verify hash");
            Error(*this);
        }
    } else if (m_loader->loadState == LoadState::STATE_ERROR) {
        // With a timeOut of 60, a load begun at 0 that first fails at 200 counts as silent since
        // 140. A failure at 228 or later is then final, 88 seconds being 60 + 28.
        if (_retries == 0)
            _silentSince = std::max(_silentSince, now - timeOut); // until then it has loaded, or waited for others
        else if (now - _silentSince >= timeOut + kPatience)
            disableRetries();
        // The pauses are 0.5, 1, 2 and 4 seconds, and stay at 4 from there on.
        if (failed("")) _retryAt = now + std::min(std::ldexp(kFirstPause, _retries - 1), kLongestPause);
    }
    return m_complete;
}

// Without a cache file the bytes themselves are hashed. A cached file with another hash is
// removed, so that it can't answer a later load.
bool QuilletLoader::isVerified() {
    if (_verifyHash.empty()) return true;
    if (cachePath_.empty()) return bytes() && QuenCore::Util::MD5Hash(*bytes()) == _verifyHash;
    if (FileCache::hasCachedFileKey(cachePath_, _verifyHash)) return true;
    FileCache::removeCachedFile(_url);
    return false;
}

// The first successful call copies the downloader's bytes; later calls return that copy until it
// is reset.
const QuenCore::Bytes* QuilletLoader::bytes() {
    if (!m_respbytes && m_loader && !_serializeOnly) {
        if (const QuenCore::Bytes* content = downloader().getInternalLoaderBytes(m_loader->loaderID))
            m_respbytes = *content;
    }
    return m_respbytes ? &*m_respbytes : nullptr;
}

} // namespace ClientCore
