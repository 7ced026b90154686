// Where the player can find an item: in the missions of one mode, and in the store.
#pragma once

#include "core/Joint.h"
#include "defs/StoreDefs.h"
#include "net/User.h"
#include "ui/BaseScreen.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace ZOL::ItemSources {

enum class Flavour { SHOOTER = 0, COMBAT_ARMY = 1 };

// A mission as lists show it.
struct Mission {
    std::string campaignID;
    std::string chapter, name;
    std::string attempts; // how many are left today; empty without a limit
    std::int64_t energy = 0;
    std::int32_t sortHint = 0; // its place in the data
    bool isUnlocked = false, isElite = false;
    bool isRaidable = false; // now

    std::string iconPath() const;
};

// Missions that can pay it and haven't given all their stars, the open and cheap ones first. What only the repetition
// of a mission pays is found in that mission.
std::vector<Mission> missionsPaying(Flavour flavour, std::string_view item);
// Elite missions whose raids can bring it, the best ones first.
std::vector<Mission> eliteMissionsRaidedFor(Flavour flavour, std::string_view item);

// The mission's briefing, above that screen.
void openMission(BaseScreen& parent, Flavour flavour, const std::string& campaignID);
// A row that tells of it and opens its briefing above that screen; the child "bg" is as high as the row.
MovieClipPtr makeRow(BaseScreen& parent, Flavour flavour, const Mission& mission);

struct StorePlace {
    HubLoop loop = HubLoop::Invalid;
    std::string group;
};
inline Joint<std::optional<StorePlace>(std::string_view item)> storeSelling{"ItemSources.storeSelling"};

} // namespace ZOL::ItemSources
