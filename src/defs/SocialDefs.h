// What the game data say of chat and clans.
#pragma once

#include "core/ASArray.h"
#include "core/Reflected.h"

#include <string>
#include <vector>

namespace ZOL {

class ChatDefs {
public:
    QuenCore::ArrayRef permissions;
    float chatRefreshRate = 0; // seconds between two polls
    std::int32_t maxCharsPerMsg = 0;

    REFLECTED(ChatDefs);
};

} // namespace ZOL

namespace ZolCore::Clan {

class ClanDefs {
public:
    std::int64_t memberLimit = 0;
    std::int64_t minDaysBetweenRequests = 0, maxRequestAge = 0, maxPendingRequests = 0;
    std::int64_t minSuggestedClansSeconds = 0; // how long suggested clans are kept
    std::vector<std::string> crests;

    REFLECTED(ClanDefs);
};

} // namespace ZolCore::Clan
