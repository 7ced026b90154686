// Recording and broadcasting of the screen. There is no recorder on this platform: every question is answered with no,
// and every attempt is logged.
#pragma once

#include "core/Log.h"

namespace ZOL::ReplayKitManager {

inline constexpr const char* kError = "Not available to this platform";

inline bool isRecordingSupported() { return false; }
inline bool isBroadcastingSupported() { return false; }
inline bool isRecording() { return false; }
inline bool isBroadcasting() { return false; }
inline bool isPreviewReady() { return false; }
inline void startRecording() { QuenCore::Log::Error(kError); }
inline void stopRecording() { QuenCore::Log::Error(kError); }
inline void showPreview() { QuenCore::Log::Error(kError); }
inline void destroyPreview() { QuenCore::Log::Error(kError); }
inline void startBroadcasting() { QuenCore::Log::Error(kError); }
inline void stopBroadcasting() { QuenCore::Log::Error(kError); }

} // namespace ZOL::ReplayKitManager
