/*
 * Fetches one URL through a web request of its own, driven by polling. checkIfComplete reports
 * progress, passes a request that ended well to finish, and after an error starts a new one when
 * failed returns true. finish checks the unpacked bytes against the hash before they go to the
 * cache, and only then raises Loaded.
 */
#include "client/VexoLoader.h"

#include "client/FileCache.h"
#include "core/Digest.h"
#include "core/Pack.h"

namespace ClientCore {

void VexoLoader::_createLoader(bool) {
    m_loading = true;
    m_respbytes.reset();
    m_vexoLoader = std::make_unique<device::WebRequest>(_url, _postData, _headers);
}

void VexoLoader::retry() {
    Loader::retry();
    _createLoader(false);
}

void VexoLoader::dispose() {
    Loader::dispose();
    m_vexoLoader.reset();
}

bool VexoLoader::checkIfComplete() {
    if (m_vexoLoader && m_vexoLoader->progress() > m_lastProgress + kProgressStep) {
        m_lastProgress = float(m_vexoLoader->progress());
        Progress(*this);
    }
    if (m_complete || !m_vexoLoader || !m_vexoLoader->isDone()) return m_complete;
    if (m_vexoLoader->error().empty())
        finish();
    else if (failed(m_vexoLoader->error()))
        _createLoader(false);
    return m_complete;
}

void VexoLoader::finish() {
    // Set before the hash check, so a mismatch ends the polling too: Error is raised and no new
    // request starts.
    m_complete = true;
    if (m_needsBytes) {
        const QuenCore::Bytes& content = *bytes();
        if (!_verifyHash.empty() && QuenCore::Util::MD5Hash(content) != _verifyHash) {
            logError("Hash check failed");
            Error(*this);
            return;
        }
        if (_allowWriteCache) FileCache::addCachedFile(_url, content);
    }
    Loaded(*this);
}

const QuenCore::Bytes* VexoLoader::bytes() {
    if (!m_vexoLoader) return nullptr;
    if (!_decrompress) return &m_vexoLoader->bytes();
    // Unpacked at the first call and kept, so finish and later readers share one copy until
    // _createLoader drops it.
    if (!m_respbytes) m_respbytes = QuenCore::Util::inflateGZIP(m_vexoLoader->bytes());
    return &*m_respbytes;
}

std::int32_t VexoLoader::bytesLoaded() const {
    const bool hasLoaded = m_vexoLoader && m_vexoLoader->isDone() && m_vexoLoader->error().empty();
    return hasLoaded ? std::int32_t(m_vexoLoader->size()) : 0;
}

std::optional<std::string> VexoLoader::getCookieResponse() const {
    const std::string* cookie = m_vexoLoader ? m_vexoLoader->header("SET-COOKIE") : nullptr;
    if (!cookie) return std::nullopt;
    // "sid=5; Path=/" gives "sid=5"; without a semicolon find returns npos and the whole text
    // stays.
    return cookie->substr(0, cookie->find(';'));
}

} // namespace ClientCore
