/*
 * Gathers the items, cards and currencies of the data and lays them out as cards on shelves, a
 * page at a time. A click on the filter moves on to the next item group or page; GetInventory then
 * collects that page into curInventory, _addItemsToScrollArea adds the boards, and _renderListItem
 * fills them. Boards know their entries only by index, so curInventory must be filled before they
 * are added or refreshed.
 */
#include "devtools/screens/InventoryScreen_DebugAll.h"

#include "core/Log.h"
#include "defs/DataDefs.h"
#include "defs/InventoryDefs.h"
#include "defs/UnitDefs.h"
#include "ui/LocaleManager.h"
#include "ui/RewardCard.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(InventoryScreen_DebugAll);

using movie::MovieClip;

namespace {

constexpr const char* kMovies[] = {"UI/ComponentsCombat_shared.swf", "UI/ComponentsCards_shared.swf",
                                   "UI/ComponentsGlobal.swf", "UI/Components_CA_CardImages_shared.swf"};
constexpr std::size_t kRowItems = 4;

// The subtype is the group where there is one, else the type. The reference points into the item
// and must not outlive it.
const Text& groupOf(const ItemDef& item) { return item.subType.empty() ? item.type : item.subType; }

} // namespace

void InventoryScreen_DebugAll::onMovieLoaded() {
    keepMovies(kMovies);
    // Set before the base class does its loading, so that an override which it may call finds the
    // groups.
    itemGroups = itemGroupsOf(*InventoryDefs::instance());
    if (!itemGroups.empty()) _curItemGroup = itemGroups.front();
    InventoryScreen::onMovieLoaded();
}

// ---- what there is

std::vector<std::string> InventoryScreen_DebugAll::itemGroupsOf(const InventoryDefs& defs) {
    std::vector<std::string> groups;
    // Looking through the groups found so far keeps them unique: items of A, B, A give A, B.
    for (const auto& [name, levels] : defs.itemDefs)
        for (const auto& item : levels)
            if (std::ranges::find(groups, groupOf(*item).view()) == groups.end())
                groups.push_back(groupOf(*item).str());
    return groups;
}

InventoryScreen_DebugAll::Content InventoryScreen_DebugAll::GetInventory(DebugInventoryTypes type,
                                                                         const std::string& itemGroup) {
    using enum DebugInventoryTypes;
    Content content;
    const auto has = [type](DebugInventoryTypes page) { return type == page || type == All; };
    if (has(Cards)) {
        const auto data = DataDefs::data();
        for (const std::string& card : data->unitDefs->getCardTypes()) {
            const ZOLCore::UnitClassIdentifier id{Text(card)};
            if (data->unitDefs->getCardDef(id, *data))
                content.push_back(RewardCard::createRewardContentItem(id));
            else
                Log::Warn("card def was empty");
        }
    }
    if (has(Currency))
        for (const auto& currency : CurrencySet().curs)
            content.push_back(RewardCard::createRewardContentItem(currency));
    // The group narrows the items on the All page too; cards and currencies ignore it.
    if (has(Items))
        for (const auto& [name, levels] : InventoryDefs::instance()->itemDefs)
            for (const auto& item : levels)
                if (groupOf(*item) == itemGroup) content.push_back(RewardCard::createRewardContentItem(*item));
    return content;
}

// ---- shelves

void InventoryScreen_DebugAll::_fillItemsList() {
    curInventory.clear();
    if (_firstFilter) curInventory = GetInventory(_curInventory, _curItemGroup);
}

void InventoryScreen_DebugAll::_addItemsToScrollArea() {
    _scrollMulti->clear();
    // With 10 entries the boards start at 0, 4 and 8, and the last one has two.
    for (std::size_t first = 0; first < curInventory.size(); first += kRowItems) addBoard(first);
}

void InventoryScreen_DebugAll::_renderListItem(const MovieClipPtr& row, std::size_t first) {
    // The count is what remains from first on: 10 entries and first 8 give 2. The min keeps the
    // unsigned difference from wrapping if first lies past the end.
    UIUtil::fillPlaces(row, "item_", curInventory.size() - std::min(first, curInventory.size()),
                       [&](const MovieClipPtr& place, std::size_t i) {
                           const auto& item = curInventory[first + i];
                           place->gotoAndStop("init");
                           UIUtil::setUIText(place, "item_name_text", LocaleManager::text(item.id.view()));
                           UIUtil::setUIVisible(place, "stats", false);
                           const auto anchor = place->child<MovieClip>("ref_icon");
                           // A place that is filled again would otherwise keep its former card as
                           // well.
                           anchor->removeAllChildren();
                           if (const auto card = RewardCard::factory(item).Clip()) anchor->addChild(card);
                       });
}

// ---- pages

void InventoryScreen_DebugAll::_onFilterClicked() {
    constexpr int kCount = int(DebugInventoryTypes::Currency) + 1;
    _firstFilter = true;
    // With groups A and B the clicks lead from the start to Items A, Items B, Cards, Currency,
    // All, then Items A again.
    if (_curInventory != DebugInventoryTypes::Items || !setNextInventoryGroup())
        _curInventory = DebugInventoryTypes((int(_curInventory) + 1) % kCount);
    _fillItemsList();
    _addItemsToScrollArea();
    _setFilter(InventoryFilter::Health);
}

bool InventoryScreen_DebugAll::setNextInventoryGroup() {
    if (itemGroups.empty()) return false;
    // The step past the hit needs _curItemGroup to be in the list, as onMovieLoaded and this
    // method leave it. After the last group it is back at the first, ready for the next round.
    const auto next = std::ranges::find(itemGroups, _curItemGroup) + 1;
    const bool isLast = next == itemGroups.end();
    _curItemGroup = isLast ? itemGroups.front() : *next;
    return !isLast;
}

void InventoryScreen_DebugAll::_setFilter(InventoryFilter) {
    // Indexed by DebugInventoryTypes, so the order must match. The slot of Items is empty because
    // its label is made from the group.
    constexpr const char* kNames[] = {"All", "", "Cards", "Currency"};
    _scrollMulti->refreshAllItems();
    _filterBtn->setText(_curInventory == DebugInventoryTypes::Items ? "Inv: " + _curItemGroup
                                                                    : kNames[int(_curInventory)]);
}

} // namespace ZOL
