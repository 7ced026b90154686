/*
 * Unfolds an item into a tree of panel data: its stock, the missions where it is found, its price,
 * and its ingredients, each unfolded the same way. _getPanelData fills the heading and sources,
 * _getPanelSubData adds price and button, and partsOf calls _getPanelData again for the
 * ingredients. This ends at an item without a cost or at one that is already being taken apart.
 * Stock is read during the call, so the tree is a snapshot and has to be built anew after a
 * change.
 */
#include "cards/gear/GadgetEquipHelper.h"

#include "core/Culture.h"
#include "core/Log.h"
#include "player/Inventory.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"

#include <algorithm>

namespace ZOL::GadgetEquipHelper {

using ItemSources::Flavour;
using ArrowToParent = GadgetEquipScreen::ArrowToParent;
using CollectData = GadgetEquipScreen::CollectData;
using CollectSubData = GadgetEquipScreen::CollectSubData;
using PartsNeededData = GadgetEquipScreen::PartsNeededData;
using PartsNeededSubData = GadgetEquipScreen::PartsNeededSubData;

namespace {

// The arrow's place in partsOf and the row length in _splitFirstItems both come from this number.
// The places run from PART_0 to PART_3, so a larger one would run past them.
constexpr std::size_t kPartsInRow = 4;

// The items that are being taken apart, outermost first: a recipe that leads back to one of them goes no further.
using Chain = std::vector<std::string>;

std::string iconOf(const ItemDef& item) {
    return item.icon.empty() ? "" : "UI/ComponentsGlobal.swf:" + item.icon.str();
}

// "3/5", another text when it is enough.
std::string countText(const std::string& key, std::int64_t inventory, std::int64_t cost) {
    // Exactly enough counts as enough: 5 of 5 takes the "_afford" text, 4 of 5 the plain one.
    return LocaleManager::text(inventory < cost ? key : key + "_afford", {{"inventory", inventory}, {"cost", cost}});
}

// What is open and cheap comes first.
bool isBefore(const CollectSubData& a, const CollectSubData& b) {
    const auto order = [](const CollectSubData& tile) {
        return std::tuple(tile.locked, tile.sortHint, tile.sortHintMinor);
    };
    // Being locked outweighs the price: an open mission for 12 comes before a locked one for 6.
    if (order(a) != order(b)) return order(a) < order(b);
    if (a.chappterText != b.chappterText) return Culture::compare(a.chappterText, b.chappterText) < 0;
    return Culture::compare(a.missionText, b.missionText) < 0;
}

std::unique_ptr<CollectData> _getCollectData(Flavour flavour, const ItemDef& item, ArrowToParent arrow) {
    auto data = std::make_unique<CollectData>();
    data->arrowToParent = arrow;
    data->itemID = item.itemName.str();
    data->itemName = LocaleManager::text(item.name.str());
    for (const auto& mission : ItemSources::findCampaignsForItemOtherThanElite(flavour, item.itemName.view()))
        data->arraySubData.push_back({.type = GadgetEquipScreen::CollectSubDataType::MISSION,
                                      .locked = !mission.isUnlocked,
                                      .isHunt = flavour == Flavour::SHOOTER,
                                      .iconPath = mission.iconPath(),
                                      .chappterText = mission.chapterName,
                                      .missionText = mission.levelName,
                                      .buttonText = std::to_string(mission.energy),
                                      .campaignID = mission.campaignId,
                                      .sortHint = mission.energy,
                                      .sortHintMinor = mission.sortHint});
    // Null instead of an empty list, so that the panel gets no block of sources at all.
    if (data->arraySubData.empty()) return nullptr;
    std::ranges::stable_sort(data->arraySubData, isBefore);
    // Runs after the sort, so the ids keep the order of the tiles.
    for (const CollectSubData& tile : data->arraySubData)
        if (!tile.locked) data->arrayRaidCampaignID.push_back(tile.campaignID);
    return data;
}

// The chain is passed by value: each branch extends its own copy, so an ingredient that two
// siblings share is unfolded under both and isn't mistaken for a loop.
std::unique_ptr<PartsNeededData> _getPanelData(Flavour flavour, const std::string& itemID, std::int64_t itemRequired,
                                               ArrowToParent arrow, Chain usedIn);

std::vector<PartsNeededSubData> partsOf(Flavour flavour, const CostSet& cost, const Chain& usedIn) {
    std::vector<PartsNeededSubData> parts;
    for (const std::string_view name : cost.items->keys()) {
        const auto item = Inventory::definitionOf(name);
        if (!item) continue;
        // The amount is what the recipe asks for once; it isn't multiplied by how many of the item
        // above are missing.
        const std::int64_t needed = cost.items->getLong(name, 0),
                           held = UserManager::user->inventory->getItemCount(item);
        // Skipped items don't count. The sixth part kept has index 5, and 5 % 4 = 1 gives PART_1,
        // its place in the second row.
        const auto arrow = ArrowToParent(int(ArrowToParent::PART_0) + int(parts.size() % kPartsInRow));
        parts.push_back({.lable = countText("gadget_equipt_parts_needed_lable", held, needed),
                         .iconPath = iconOf(*item),
                         .state = held >= needed ? GearSlot::Status::EQUIPPED : GearSlot::Status::GET,
                         .rarity = item->rarity,
                         .partsNeededData = _getPanelData(flavour, std::string(name), needed, arrow, usedIn)});
    }
    return parts;
}

// Up to four ingredients in each row.
void _splitFirstItems(PartsNeededData& data, std::vector<PartsNeededSubData> parts) {
    PartsNeededData* row = &data;
    for (PartsNeededSubData& part : parts) {
        // Six parts make a row of four and one of two. A row is added only when another part is
        // waiting, so exactly four leave no empty row behind.
        if (row->arraySubData.size() == kPartsInRow) {
            row->overflowData = std::make_unique<PartsNeededData>();
            row = row->overflowData.get();
            // The further row repeats the heading, which must therefore be filled in before the
            // split. The sources aren't copied and so appear only once.
            row->iconPath = data.iconPath;
            row->itemID = data.itemID;
            row->rarity = data.rarity;
            row->lableText = data.lableText;
            row->avaliableText = data.avaliableText;
            row->hasEnough = data.hasEnough;
        }
        row->arraySubData.push_back(std::move(part));
    }
}

void _getPanelSubData(Flavour flavour, PartsNeededData& data, const ItemDef& item, const Chain& usedIn) {
    if (!item.cost) return;
    const CurrencySet& price = item.cost->cur;
    const bool isCombat = flavour == Flavour::COMBAT_ARMY;
    data.buttonEnabled = UserManager::user->canAffordCostSet(*item.cost, true);
    data.canPay = UserManager::user->canAffordCostSet(*item.cost, false);
    data.buttonTextA = LocaleManager::text("gadget_equipt_parts_needed_button");
    data.buttonTextB = Culture::number(std::int64_t(isCombat ? price.caSoftC().val : price.sSoftC().val));
    data.buttonCurrency = isCombat ? Button::Currency::CA : Button::Currency::SH;
    auto parts = partsOf(flavour, *item.cost, usedIn);
    data.buttonVisible = !parts.empty();
    _splitFirstItems(data, std::move(parts));
}

std::unique_ptr<PartsNeededData> _getPanelData(Flavour flavour, const std::string& itemID, std::int64_t itemRequired,
                                               ArrowToParent arrow, Chain usedIn) {
    const auto item = Inventory::definitionOf(itemID);
    if (!item) return nullptr;
    auto data = std::make_unique<PartsNeededData>();
    data->arrowToParent = arrow;
    data->iconPath = iconOf(*item);
    data->itemID = itemID;
    data->rarity = item->rarity;
    data->lableText = LocaleManager::text(item->name.str());
    const std::int64_t held = UserManager::user->inventory->getItemCount(item);
    data->avaliableText = countText("gadget_equipt_info_avaliable", held, itemRequired);
    data->hasEnough = held >= itemRequired;
    data->collectData = _getCollectData(flavour, *item, arrow);
    // With A made of B and B of A, the chain at the second A is {A, B}. That A still shows its
    // stock and sources but gets no parts, which ends the recursion.
    if (std::ranges::find(usedIn, itemID) != usedIn.end()) {
        Log::Error("the recipe of " + itemID + " asks for itself");
        return data;
    }
    usedIn.push_back(itemID);
    _getPanelSubData(flavour, *data, *item, usedIn);
    return data;
}

} // namespace

std::unique_ptr<PartsNeededData> getPanelData(Flavour flavour, const std::string& itemID, std::int64_t itemCost) {
    return _getPanelData(flavour, itemID, itemCost, ArrowToParent::CENTRED, {});
}

} // namespace ZOL::GadgetEquipHelper
