// What the store lists for one mode of the game, in its order; and whether there is something new in it.
#pragma once

#include "core/FunctionRef.h"
#include "store/model/Store.h"

namespace ZOL::StoreInfoUtil {

using OnWalk = FunctionRef<bool(const StoreDefs::ItemRef& item)>; // false ends the walk
using GroupRef = std::shared_ptr<StoreGroup>;

struct Section {
    enum class Kind { Special, Rotating, Category };
    Kind kind = Kind::Category;
    std::string id;                        // of the group or of the category
    GroupRef group;                        // null for a category
    std::vector<StoreDefs::ItemRef> items; // as the player's tests change them
};
// All that can be bought now. `includeIAP`: also what the platform's shop hasn't told about.
std::vector<Section> sectionsOf(HubLoop loop, bool includeIAP = false);

std::vector<GroupRef> GetActiveGroups(HubLoop loop);
void WalkStoreGroups(HubLoop loop, OnWalk callback, bool doFixedItems, bool doNonFixedItems, bool doSpecials,
                     bool includeIAP);

bool IsUnlocked(HubLoop loop);      // whether the player has got far enough for that mode's store
const char* unlockID(HubLoop loop); // what he needs for it, in the common settings

// Counted once a session, and again when there are other goods.
int GetNumberOfItemsOnSale_Safe(HubLoop loop, bool fixedItems, bool nonFixedItems, bool includeIAP);
int GetNumberOfSpecialGroups_Safe(HubLoop loop);
bool CheckIfUnviewedStoreSales(HubLoop loop);
void SetViewedStoreSales(HubLoop loop);
void forgetCounts();                         // something has changed
void forgetViewed(std::string_view groupID); // this group has something new

} // namespace ZOL::StoreInfoUtil
