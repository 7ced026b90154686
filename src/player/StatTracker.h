// How the game runs on the player's device, told to the server in the background and to the monitoring kit. Nobody
// waits for an answer.
#pragma once

#include "core/ASObject.h"
#include "core/Joint.h"
#include "platform/device/OutsideSdks.h"

#include <optional>
#include <string>

namespace ZOL::StatTracker {

using namespace QuenCore;

void init(); // with the managers: what a game before has left is forgotten
void setUserId(const std::string& userId);
device::Monitoring& monitoring();
void addDeviceDetails(device::EventParameters& parameters);

// Once a frame, with its real length in seconds.
void recordPrintFrameStats(float frameTime, bool isLoadingScreenOpen);

// ---- stretches of play ("battle", "city") of which every frame counts. One at a time: a new one takes the place of
// the last, which is not reported then.
void startCriticalPoint(std::string name, ObjectRef criticalMetaData = nullptr);
void pauseCriticalPoint(bool paused);
void endCriticalPoint(bool logToS3); // also into the server's dump

// ---- downloads: first the game's data, then assets
void startLoadPoint(std::string id, bool firstTimeLoad);
void endDataLoad(int dataCount, std::int64_t dataBytes);
void endAssetLoad(int assetCount, std::int64_t assetBytes);
void endLoadPoint();
void abortLoadPoint(); // reports nothing
// Whether the load of that name is over, and how far it is.
void recordLoadCheck(const std::string& id);

struct LoaderState {
    bool isFinished = false, isRunning = false;
    int itemsLoaded = 0, totalItems = 0;
    std::int64_t bytesLoaded = 0;
};
// Of the loaders "data" and "assets"; none while there is no such loader.
inline Joint<std::optional<LoaderState>(const char* loader)> loaderState{"StatTracker.loaderState"};
float getProgressOnLoader(const std::optional<LoaderState>& loader); // percent

// ---- single measurements, in seconds
void recordUIResponseTime(float responseTime, const std::string& screen);
void recordAppRestoreTime(float restoreTime);
void startCriticalInteraction(const std::string& id);
void endCriticalInteration(const std::string& id);
void recordError(const std::string& message, const std::string& trace);
void recordMemoryWarning();
void recordAppBackground();

} // namespace ZOL::StatTracker
