// Events for the game's own statistics; and the milestones of a player, for the kits that tell where players come from.
#pragma once

#include "core/ASObject.h"

#include <string>

namespace ZOL::AnalyticsManager {

using namespace QuenCore;

// Into the table of that name, on the server.
void sendEvent(const std::string& eventName, const ObjectRef& paramData = nullptr);

void onUserIDLoad(bool install); // after a login; `install`: it has made the account
void RestartSession();           // the game is back from the background

void sendTutorialComplete(const std::string& loop);
void sendLevelComplete(std::int32_t level); // the team's
void sendRevenue(const std::string& id, float amount, const std::string& currency);

} // namespace ZOL::AnalyticsManager

namespace ZOL::SDKSettings {

// Which outside kits are on: the login says so under these names.
inline constexpr const char *kFacebookEnabled = "facebookEnabled", *kAnalyticsEnabled = "analyticsEnabled",
                            *kAttributionAEnabled = "attributionAEnabled",
                            *kAttributionBEnabled = "attributionBEnabled";

bool checkIfSDKEnabled(const char* setting);

} // namespace ZOL::SDKSettings
