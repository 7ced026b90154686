// In which missions of a mode the player can find an item.
#pragma once

#include "ui/BaseScreen.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOL::ItemSources {

enum class Flavour { SHOOTER = 0, COMBAT_ARMY = 1 };

// A mission as lists show it.
struct Mission {
    std::string campaignId;
    std::string chapterName, levelName;
    std::int64_t energy = 0;
    std::int32_t sortHint = 0; // its place in the data
    bool isUnlocked = false, isElite = false;

    std::string iconPath() const;
};

// Missions that can pay it and haven't given all their stars, in the order of the data. What only the repetition of a
// mission pays is found in that mission.
std::vector<Mission> findCampaignsForItemOtherThanElite(Flavour flavour, std::string_view itemId);
// Elite missions whose raids can bring it, the best ones first.
std::vector<Mission> gatherEliteCampaignsRewardingItem(Flavour flavour, std::string_view itemId);

// A mission's attempts of today and whether it can be won without a fight now: as it is, or as the one that it repeats.
struct RaidState {
    std::int32_t attemptsLeft = 0, maxAttempts = 0; // no limit: 0
    bool isRaidable = false;
};
RaidState raidStateOf(Flavour flavour, const std::string& campaignId);

// The mission's briefing, above that screen.
void openMission(BaseScreen& parent, Flavour flavour, const std::string& campaignId);

} // namespace ZOL::ItemSources
