#include "client/Devices.h"

#include "platform/engine/MainThread.h"

namespace ClientCore {

device::MainThread mainThread() { return {engine::postMessage, engine::callOnMainThread}; }

device::Downloader& downloader() {
    static device::Downloader downloader(mainThread());
    return downloader;
}

device::PlatformBridge& bridge() {
    static device::PlatformBridge bridge(mainThread());
    return bridge;
}

} // namespace ClientCore
