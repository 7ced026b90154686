#include "ui/IconHelper.h"

#include "core/Log.h"
#include "defs/CardDef.h"
#include "defs/CommonDefs.h"
#include "defs/InventoryDefs.h"
#include "defs/StoreDefs.h"
#include "platform/movie/MovieLibrary.h"
#include "ui/CardClipUtil.h"
#include "ui/RewardCard.h"
#include "ui/UIUtil.h"

namespace ZOL::IconHelper {

using movie::MovieClip;

namespace {

// Unlike createNewIcon, this doesn't look at what came out.
Clip sharedIcon(std::string_view name) {
    return std::make_shared<MovieClip>(std::string(kKestroComponentsAsset) + ':' + std::string(name));
}

// The prefix picks the variant: with the icon "ember", "Reward_" gives the symbol "Reward_ember"
// and "" gives "ember".
Clip cardPicture(const ZOLCore::CardDef* card, const char* prefix) {
    if (!card || card->icon.empty()) return nullptr;
    return std::make_shared<MovieClip>(std::string(kCardImagesAsset) + ':' + prefix + std::string(card->icon.view()));
}

struct CurrencyIcons {
    const char *plain, *rewardCard;
};

// The plain set has one symbol for all four energies, which getCurrencyIcon tells apart by frame;
// the reward card set has a symbol for each. A type without a case gets the same general symbol in
// both. The names are literals, so the pointers that the getters hand out stay valid.
CurrencyIcons iconsOf(CurrencyType type) {
    switch (type) {
    case CurrencyType::hardC: return {"IconHardCurrency_shared", "Icon_RewardItem_HardCurrency_shared"};
    case CurrencyType::caSoftC: return {"IconSC_CA_shared", "Icon_RewardItem_SC_CA_shared"};
    case CurrencyType::sSoftC: return {"IconSC_SH_shared", "Icon_RewardItem_SC_SH_shared"};
    case CurrencyType::cSoftC: return {"IconSC_CS_shared", "Icon_RewardItem_SC_CS_shared"};
    case CurrencyType::caEEnergy: return {"IconEnergy_shared", "IconEnergyPVE_CA_shared"};
    case CurrencyType::caPEnergy: return {"IconEnergy_shared", "IconEnergyPVP_CA_shared"};
    case CurrencyType::sEEnergy: return {"IconEnergy_shared", "IconEnergyPVE_SH_shared"};
    case CurrencyType::sPEnergy: return {"IconEnergy_shared", "IconEnergyPVP_SH_shared"};
    case CurrencyType::caETicket:
    case CurrencyType::caPTicket:
    case CurrencyType::sETicket:
    case CurrencyType::sPTicket: return {"IconRaidTicket_shared", "Icon_RewardItem_RaidTicket_shared"};
    case CurrencyType::teamXP: return {"IconTeamXP_shared", "Icon_RewardItem_TeamXP_shared"};
    default: return {"IconResources_shared", "IconResources_shared"};
    }
}

// All tickets share one symbol.
Clip ofItsMode(Clip icon, CurrencyType type) {
    // Other types come back on the frame they had. The icon must not be null.
    if (type == CurrencyType::sETicket || type == CurrencyType::sPTicket) icon->gotoAndStop("sh");
    return icon;
}

} // namespace

Clip createNewIcon(std::string_view iconName, std::string_view swfName, std::string_view fallbackIconName) {
    const std::string name(iconName), movie(swfName), fallback(fallbackIconName);
    if (!name.empty()) {
        Clip icon;
        if (movie::MovieLibrary::shared().isLoaded(movie)) {
            icon = std::make_shared<MovieClip>(movie + ':' + name);
        } else {
            Log::Warn("Cannot load icon (" + name + ") Need To ReLoad : " + movie);
            icon = sharedIcon(fallback);
        }
        // A clip counts as empty only with neither height nor children; having either is enough to
        // be accepted.
        if (icon->height() != 0 || icon->childCount() > 0) return icon;
    }
    Log::Error("Icon Helper was unable to load icon: '" + name + "' correctly from (" + movie +
               "). Using fallback Icon '" + fallback + "'");
    return sharedIcon(fallback);
}

const char* getCurrencyIconName(CurrencyType type) { return iconsOf(type).plain; }
const char* getCurrencyIconNameRewardCard(CurrencyType type) { return iconsOf(type).rewardCard; }
std::string getCurrencyLocation(CurrencyType type) {
    return std::string(kKestroComponentsAsset) + ':' + getCurrencyIconName(type);
}
std::string getCurrencyLocationRewardCard(CurrencyType type) {
    return std::string(kKestroComponentsAsset) + ':' + getCurrencyIconNameRewardCard(type);
}
Clip getCurrencyIcon(CurrencyType type) {
    // The energies differ only by frame: "sh" for sEEnergy, "rivals" for both P energies, while
    // caEEnergy stays where the clip starts. Tickets get their frame from ofItsMode.
    const Clip icon = sharedIcon(getCurrencyIconName(type));
    if (type == CurrencyType::sEEnergy) icon->gotoAndStop("sh"); // so do all energies
    if (type == CurrencyType::caPEnergy || type == CurrencyType::sPEnergy) icon->gotoAndStop("rivals");
    return ofItsMode(icon, type);
}
Clip getCurrencyIconRewardCard(CurrencyType type) {
    // Energies need no frame here, as each has its own symbol in this set.
    return ofItsMode(sharedIcon(getCurrencyIconNameRewardCard(type)), type);
}

// ---- cards

Clip getCardIcon(const ZOLCore::CardDef* cardDef) { return cardPicture(cardDef, ""); }
// The card that getUserCard returns lives until the end of this statement, long enough for
// cardPicture to copy its icon name.
Clip getCardIcon(std::string_view cardType) { return getCardIcon(CardClipUtil::getUserCard(cardType).get()); }

Clip getCardIconRewardCard(std::string_view cardType) {
    const auto card = CardClipUtil::getUserCard(cardType);
    return card ? cardPicture(card.get(), "Reward_") : createNewIcon(kcardFallbackIcon);
}

Clip getCardIconSmall(std::string_view cardType) {
    const auto card = std::make_shared<MovieClip>("UI/ComponentsCards_shared.swf:CardSmall_shared");
    // An unknown card leaves the body as the movie has it. The three parts are hidden last,
    // whatever filling the body did to them.
    if (const auto def = CardClipUtil::getUserCard(cardType)) CardClipUtil::setSmallCardBody(card, *def, false);
    for (const char* part : {"decorative", "energy_battle", "energy"}) UIUtil::setUIVisible(card, part, false);
    return card;
}

// ---- items, gear, villagers

Clip getResourceIcon(std::string_view resourceID) {
    const std::string icon = lookOfResource(resourceID).icon;
    // An empty name must stay empty: with the suffix it would become "_shared" and be looked up as
    // a symbol.
    return createNewIcon(icon.empty() ? icon : icon + "_shared");
}

Clip getVillagerIcon(std::string_view villagerID) {
    return createNewIcon(lookOfVillager(villagerID).icon, kComponentsGlobalStoreAsset, kVillagerFallbackIcon);
}

Clip getWeaponIcon(std::string_view weaponID, std::string_view fallbackIconName) {
    const Look look = lookOfWeapon(weaponID);
    if (look.icon.empty() && look.name.empty()) return nullptr;
    return createNewIcon(look.icon, kComponentsGlobalAsset, fallbackIconName);
}

Clip getArmorIcon(std::string_view armorID) {
    return createNewIcon(lookOfArmor(armorID).icon, kComponentsGlobalAsset, kArmorFallbackIcon);
}

Clip getItemIcon(std::string_view itemID, std::string_view fallbackIconName) {
    const auto item = InventoryDefs::instance()->getItemDef(itemID);
    // For an unknown item the fallback is itself the icon asked for, so kDefaultFallbackIcon
    // stands in if that one turns out empty.
    if (!item) return createNewIcon(fallbackIconName);
    // DNA shows the card it belongs to, even if the item has an icon of its own. A city resource
    // is different: its own icon wins, and the city's look is asked only without one.
    if (item->type == InventoryDefs::kType_DNA) return getCardIconRewardCard(CardClipUtil::getCardOfTags(itemID));
    if (item->type == InventoryDefs::kType_csResource && item->icon.empty()) return getResourceIcon(itemID);
    return createNewIcon(item->icon.view(), kComponentsGlobalAsset, fallbackIconName);
}

Clip getItemDNAIcon(std::string_view itemID) {
    const auto item = InventoryDefs::instance()->getItemDef(itemID);
    return item && !item->dnaIcon.empty() ? createNewIcon(item->dnaIcon.view()) : nullptr;
}

// Weapons, cards and DNA items can give null here, as their own functions do.
Clip getRewardPortraitIcon(const RewardSet::ContentItem& reward) {
    switch (reward.type) {
    case RewardSet::RewardType::ITEM: return getItemIcon(reward.id);
    case RewardSet::RewardType::ARMOR: return getArmorIcon(reward.id);
    case RewardSet::RewardType::WEAPON: return getWeaponIcon(reward.id);
    case RewardSet::RewardType::VILLAGER: return getVillagerIcon(reward.id);
    case RewardSet::RewardType::RESOURCE: return getResourceIcon(reward.id);
    case RewardSet::RewardType::CARD: return getCardIconRewardCard(reward.id);
    case RewardSet::RewardType::CURRENCY: return getCurrencyIconRewardCard(reward.currency.type);
    default: return createNewIcon(kDefaultFallbackIcon);
    }
}

bool isRewardCardIcon(const StoreItem& item, const StoreContent* content) {
    const std::string_view category = item.category.view();
    // Chests count only when their content is known and holds villagers; the null check has to
    // come before the look into the reward.
    return category == "cards" || category == "items" ||
           (category == "gacha" && content && content->reward.villagers->size() > 0);
}

Clip getStoreItemIcon(const StoreItem& item, const StoreContent* content, std::int64_t count,
                      bool doDisplayAmountText) {
    const std::string icon(item.icon.view());
    // An item's own icon is either a full path, known by ".swf:", or a bare symbol of the shared
    // components. Cards and items ignore it and show their content instead.
    if (!icon.empty() && !isRewardCardIcon(item, content))
        return icon.find(".swf:") == std::string::npos ? sharedIcon(icon) : std::make_shared<MovieClip>(icon);
    Clip card;
    // Each call overwrites the card, so the walk has to end at the first reward: that is what
    // false is for.
    const auto takeFirst = [&](const RewardSet::ContentItem& reward) {
        card = RewardCard::factory(reward, {}, doDisplayAmountText).Clip();
        return false;
    };
    const auto defs = CommonDefs::instance();
    if (content) content->reward.walkContent(defs ? defs->rewardTables : RewardTables(), takeFirst, false);
    // A count of 0 is written too; the default of -1 leaves the amount as the factory made it.
    if (card && count >= 0 && doDisplayAmountText)
        RewardCard::SetAmountText(card, count, true, RewardCard::VerticalAlignment::Middle);
    return card ? card : sharedIcon("IconResources_shared");
}

Clip getStoreItemIcon(const StoreItem& item, const StoreContent* content,
                      std::function<void(const Clip&, const StoreItem&)> rewardTooltip) {
    const Clip icon = getStoreItemIcon(item, content);
    // The listener belongs to the icon, so it holds a plain pointer to it: a shared one would make
    // the icon own itself and never be freed. The item is copied, as the click may come long after
    // the caller's reference is gone.
    if (icon && rewardTooltip)
        icon->add("click", movie::Listener([clip = icon.get(), item, tell = std::move(rewardTooltip)] {
                      tell(std::static_pointer_cast<MovieClip>(clip->shared_from_this()), item);
                  }));
    return icon;
}

void scaleIcon(const Clip& icon, const movie::DisplayObject& refClip, float extraFactor) {
    // Sizes of zero would divide by zero below.
    if (!icon || icon->width() <= 0 || icon->height() <= 0) return;
    // The smaller ratio keeps the proportions and fits both sides: 40 x 80 into 100 x 100 gives
    // min(2.5, 1.25) = 1.25, so 50 x 100. The result multiplies the present scale, because the
    // measured size already contains it.
    const float scale = std::min(refClip.width() / icon->width(), refClip.height() / icon->height()) * extraFactor;
    icon->setScale(icon->scaleX() * scale, icon->scaleY() * scale);
}

} // namespace ZOL::IconHelper
