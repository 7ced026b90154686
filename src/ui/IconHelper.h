// Makes the icons of what the game has: a new clip each time. Placing it is the caller's business: see GlobalUI.h.
#pragma once

#include "core/Joint.h"
#include "defs/CurrencySet.h"
#include "defs/RewardSet.h"
#include "platform/movie/MovieClip.h"

#include <functional>
#include <string>
#include <string_view>

namespace ZOLCore {
class CardDef;
}

namespace ZOL {
class StoreContent;
class StoreItem;
} // namespace ZOL

namespace ZOL::IconHelper {

using Clip = std::shared_ptr<movie::MovieClip>;
using CurrencyType = ZOLCore::CurrencySet::CurrencyType;

inline constexpr const char* kComponentsGlobalStoreAsset = "UI/Components_Global_Store.swf";
inline constexpr const char* kKestroComponentsAsset = "UI/KestroComponents_shared.swf";
inline constexpr const char* kComponentsGlobalAsset = "UI/ComponentsGlobal.swf";
inline constexpr const char* kCardImagesAsset = "UI/Components_CA_CardImages_shared.swf";

// Stand-ins, in the movie above.
inline constexpr const char* kPartFallbackIcon = "Reward02_shared";
inline constexpr const char* kDnaFallbackIcon = "Reward03_shared";
inline constexpr const char* kDefaultFallbackIcon = "Reward04_shared";
inline constexpr const char *kItemFallbackIcon = kDefaultFallbackIcon, *kVillagerFallbackIcon = kDefaultFallbackIcon;
inline constexpr const char* kcardFallbackIcon = "Reward05_shared";
inline constexpr const char* kWeaponFallbackIcon = "Reward06_shared";
inline constexpr const char* kArmorFallbackIcon = "Reward07_shared";

// What only the definitions of the city and of the shooter know: the symbol of a thing's icon (a resource's without
// "_shared") and the key of its name. Both empty for an unknown one.
struct Look {
    std::string icon, name;
    std::int32_t rarity = -1, rank = 0; // of villagers
    std::int64_t unitScale = 1;         // of resources: so many make one that the player sees
};
inline QuenCore::Joint<Look(std::string_view id)> lookOfResource{"IconHelper.lookOfResource"};
inline QuenCore::Joint<Look(std::string_view id)> lookOfVillager{"IconHelper.lookOfVillager"};
inline QuenCore::Joint<Look(std::string_view id)> lookOfWeapon{"IconHelper.lookOfWeapon"};
inline QuenCore::Joint<Look(std::string_view id)> lookOfArmor{"IconHelper.lookOfArmor"};

// The stand-in, with a line in the log, when the movie isn't loaded or has no such symbol.
Clip createNewIcon(std::string_view iconName, std::string_view swfName = kKestroComponentsAsset,
                   std::string_view fallbackIconName = kDefaultFallbackIcon);

// Plain ones for lists and counters; larger ones for reward cards.
const char* getCurrencyIconName(CurrencyType type);
const char* getCurrencyIconNameRewardCard(CurrencyType type);
std::string getCurrencyLocation(CurrencyType type); // with the movie
std::string getCurrencyLocationRewardCard(CurrencyType type);
Clip getCurrencyIcon(CurrencyType type);
Clip getCurrencyIconRewardCard(CurrencyType type);

inline Clip getXPIcon() { return createNewIcon("IconXP_shared"); }
inline Clip getTeamXPIcon() { return createNewIcon("IconTeamXP_shared"); }
inline Clip getBonusXPIcon() { return createNewIcon("IconXP_S_shared"); }
inline Clip getBonusCoinsIcon() { return createNewIcon("Icon_CoinStack_S_shared"); }
inline Clip getBonusLootIcon() { return createNewIcon("Icon_Crate_Common_S_shared"); }
inline Clip getVillagerIcon() { return createNewIcon("ResourceIconD_shared"); }
Clip getVillagerIcon(std::string_view villagerID);
Clip getResourceIcon(std::string_view resourceID); // of the city
// Null for an unknown one.
Clip getWeaponIcon(std::string_view weaponID, std::string_view fallbackIconName = kWeaponFallbackIcon);
Clip getArmorIcon(std::string_view armorID);

// Null without a card or without its picture. By its type: in the player's own variant, if he has one.
Clip getCardIcon(const ZOLCore::CardDef* cardDef);
Clip getCardIcon(std::string_view cardType);
Clip getCardIconRewardCard(std::string_view cardType); // a stand-in for no card
Clip getCardIconSmall(std::string_view cardType);      // as the small card of the hand

Clip getItemIcon(std::string_view itemID, std::string_view fallbackIconName = kItemFallbackIcon);
Clip getItemDNAIcon(std::string_view itemID); // null when it has none

// What a reward card shows.
Clip getRewardPortraitIcon(const RewardSet::ContentItem& reward);

// What the store shows of an item: its own picture or, for cards, items and villagers from chests, the card of the
// first thing in it, with the count if that isn't negative. `content` may be null.
bool isRewardCardIcon(const StoreItem& item, const StoreContent* content);
Clip getStoreItemIcon(const StoreItem& item, const StoreContent* content, std::int64_t count = -1,
                      bool doDisplayAmountText = true);
// Which tells about the item when it is pressed.
Clip getStoreItemIcon(const StoreItem& item, const StoreContent* content,
                      std::function<void(const Clip& icon, const StoreItem& item)> rewardTooltip);

// As large as fits into `refClip`, times a factor.
void scaleIcon(const Clip& icon, const movie::DisplayObject& refClip, float extraFactor = 1);

} // namespace ZOL::IconHelper
