// Fetches one URL: a GET, a POST or a local file ("file://"). It can answer from the file cache, fill it, check a
// digest, and tries again when a download fails. The load manager polls it once a frame; that is where the
// notifications come from.
//     auto loader = std::make_shared<QuilletLoader>();
//     loader->Loaded.add([](Loader& loader) { show(loader.asText()); });
//     loader->startLoad(url);
// Subscribe first: what is cached may be there before startLoad returns.
#pragma once

#include "core/Bytes.h"
#include "core/Listeners.h"
#include "platform/device/Transfer.h"

#include <atomic>
#include <memory>
#include <optional>
#include <string>

namespace ClientCore {

class Loader;
using LoaderPtr = std::shared_ptr<Loader>;

class Loader : public std::enable_shared_from_this<Loader> {
public:
    explicit Loader(bool writeCache) : _allowWriteCache(writeCache), maxRetries(maxRetriesConfig) {}
    virtual ~Loader() = default;
    Loader(const Loader&) = delete;

    static std::atomic<int> maxRetriesConfig; // attempts in all, from the common settings

    QuenCore::Listeners<Loader&> Loaded, Error, Progress;

    void startLoad(const std::string& url, std::optional<QuenCore::Bytes> postData = {}, device::Headers headers = {},
                   bool allowCache = true, const std::string& verifyHash = {});
    // Gives everything up. Nothing is told any more.
    virtual void dispose();
    // After an error: the same once more, with all its attempts.
    virtual void retry();
    void disableRetries() { _retries = maxRetries; } // the next failure is final

    // Called every frame while it runs; whether it has ended.
    virtual bool checkIfComplete() { return false; }

    // Once it has loaded.
    virtual const QuenCore::Bytes* bytes() { return nullptr; }
    std::optional<std::string> asText(); // UTF-8
    virtual std::int32_t bytesTotal() const { return 0; }
    virtual std::int32_t bytesLoaded() const { return 0; }
    virtual float progress() const { return 0; }

    const std::string& url() const { return _url; }
    const std::string& lastError() const { return _lastError; } // what went wrong last
    bool isComplete() const { return m_complete; }

    static device::Headers buildCookieHeader(const std::string& cookie) { return {{"Cookie", cookie}}; }

protected:
    static constexpr float kProgressStep = 0.1f;

    virtual void _createLoader(bool allowCache) = 0;
    void logError(const std::string& error) const;
    // Counts a failure. False when it was the last one allowed; the error has been told then.
    bool failed(const std::string& error);

    bool m_complete = false, m_loading = false;
    float m_lastProgress = 0; // when it was last told
    std::optional<QuenCore::Bytes> _postData;
    device::Headers _headers;
    std::string _url; // of the cached file, where there is one
    int _retries = 0; // failures so far
    std::string _lastError;
    bool _allowWriteCache, _useReadCache = true;
    std::string _verifyHash; // 32 lower-case digits, or empty
    std::optional<QuenCore::Bytes> m_respbytes;
    const int maxRetries;
};

} // namespace ClientCore
