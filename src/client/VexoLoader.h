// A loader with a connection of its own that it can look at: sounds, packages, files of the cache.
#pragma once

#include "client/Loader.h"
#include "platform/device/WebRequest.h"

namespace ClientCore {

class VexoLoader : public Loader {
public:
    // Without `needsBytes` nothing is checked, unpacked or cached.
    explicit VexoLoader(bool allowCacheWrite = true, bool needsBytes = true)
        : Loader(allowCacheWrite), m_needsBytes(needsBytes) {}

    void dispose() override;
    void retry() override;
    bool checkIfComplete() override;
    const QuenCore::Bytes* bytes() override;
    std::int32_t bytesTotal() const override { return bytesLoaded(); }
    std::int32_t bytesLoaded() const override;
    float progress() const override { return m_vexoLoader ? float(m_vexoLoader->progress()) : m_lastProgress; }

    std::string errorMessage() const { return m_vexoLoader ? m_vexoLoader->error() : ""; }
    std::optional<std::string> getCookieResponse() const; // the cookie alone, without its attributes

    bool _decrompress = false; // the content is gzip data

protected:
    void _createLoader(bool allowCache) override;

private:
    void finish();

    std::unique_ptr<device::WebRequest> m_vexoLoader;
    bool m_needsBytes;
};

} // namespace ClientCore
