// The outside game service on this device: sign-in, friends, achievements. Answers come as messages from the phone's
// own side, once init() has joined in.
#pragma once

#include "core/Listeners.h"
#include "core/Promise.h"

#include <string>
#include <vector>

namespace ZOL::GameServicesManager {

extern bool initialized, authenticated;
extern std::string playerId; // on the service; empty: none

void init(); // at start-up

// `d` is settled by the service's first answer: resolved with the player's id, or rejected. It reports progress when
// the player must sign in himself. With `authOnly` nobody is asked to; without, the game offers it by itself once.
void authenticate(bool buttonPress, const QuenCore::DeferredPtr& d, bool authOnly);
void disconnect();

void loadFriends();
int friendCount();
extern QuenCore::Listeners<> FriendsLoaded;

void reportAchievementPercentage(const std::string& achievementId, float progress);
void reportAchievementsComplete(const std::vector<std::string>& achievementIds,
                                const std::vector<std::string>& stepList, const std::vector<int>& stepCounts);
void showAchievements();
bool isServiceConnected();

enum class GameService { GameCenter = 0, GooglePlay = 1, Unknown = 2 };
inline GameService getGameService() { return GameService::GooglePlay; }
inline const char* getGameServiceName() { return "googleplay"; }  // for the login
inline const char* getGameServicesStr() { return "google_play"; } // for linked accounts
inline bool canDisconnectFromService() { return true; }

} // namespace ZOL::GameServicesManager
