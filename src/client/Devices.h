// The device's services, whose answers arrive through the engine's queue for the main thread.
#pragma once

#include "platform/device/Downloader.h"
#include "platform/device/PlatformBridge.h"

namespace ClientCore {

device::MainThread mainThread();
device::Downloader& downloader();
device::PlatformBridge& bridge();

} // namespace ClientCore
