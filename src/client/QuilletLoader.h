// A loader that leaves the download to the device's downloader, which can write it into the file cache by itself:
// server calls and nearly all content. After a failure it waits, each time twice as long up to some seconds: a phone in
// a lift or a tunnel has no network. A server that takes the call and says nothing gets a second try.
#pragma once

#include "client/Loader.h"
#include "core/ASObject.h"

#include <functional>

namespace ClientCore {

// One download of the device's.
class InternalLoader {
public:
    enum class LoadState { STATE_PENDING = 0, STATE_STARTED = 1, STATE_ERROR = 2, STATE_COMPLETE = 3 };

    explicit InternalLoader(int loaderID) : loaderID(loaderID) {}
    ~InternalLoader();
    InternalLoader(const InternalLoader&) = delete;

    const int loaderID;
    LoadState loadState = LoadState::STATE_PENDING;
};

class QuilletLoader : public Loader {
public:
    // `serializeOnly`: into the cache alone, no bytes are kept.
    explicit QuilletLoader(bool allowCacheWrite = true, bool serializeOnly = false)
        : Loader(allowCacheWrite), _serializeOnly(serializeOnly) {
        _useReadCache = false;
    }

    void setSerializeMode(bool serializeOnly) { _serializeOnly = serializeOnly; }
    void setBackgroundMode(bool background) { _backgroundCPUUsage = background; }

    void dispose() override;
    void retry() override;
    bool checkIfComplete() override;
    const QuenCore::Bytes* bytes() override;
    std::int32_t bytesLoaded() const override { return std::int32_t(_bytesLoaded); }

    int internalID() const { return m_loader ? m_loader->loaderID : -1; }

    // The device's messages, by way of the load manager.
    void didReceiveResponse(const QuenCore::ASObject& response);
    void didReceiveError(const QuenCore::ASObject& response);
    void didComplete(const QuenCore::ASObject& response);

    double timeOut = 60; // seconds without progress
    // Whether this is what was asked for. What isn't counts as a failure, and comes from somebody on the way.
    std::function<bool(QuenCore::ByteView)> isExpected;

protected:
    void _createLoader(bool allowCache) override;

private:
    static constexpr double kFirstPause = 0.5, kLongestPause = 4; // s
    static constexpr double kPatience = 28; // s: who is silent for so much longer than one try may take has gone

    bool isVerified();

    std::unique_ptr<InternalLoader> m_loader;
    bool _serializeOnly;
    bool _backgroundCPUUsage = false;
    std::string cachePath_; // where this download goes; empty for nowhere
    std::int64_t _bytesLoaded = 0;
    double _silentSince = 0; // by the load manager's time
    std::optional<double> _retryAt;
};

} // namespace ClientCore
