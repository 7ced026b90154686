/*
 * Shows the stored items as cards on scrolling boards of four, in one of three modes that the
 * creation parameters choose: looking, selling or equipping. The path is the same in each:
 * _fillItemsList turns the inventory into _items, _addItemsToScrollArea lays out boards that know
 * only the index of their first card, and _setFilter sorts _items and redraws. Boards and click
 * listeners therefore refer to cards by position, so a change of order has to be followed by a
 * refresh. Selection lives in the entries and feeds both the footer's sums and the sale. When a
 * child screen closes, the list is built anew from the inventory.
 */
#include "city/inventory/InventoryScreen.h"

#include "city/inventory/SellItemScreen.h"
#include "city/state/CityDefs.h"
#include "core/Culture.h"
#include "platform/movie/TextField.h"
#include "player/Inventory.h"
#include "player/UserManager.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/RewardCard.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <map>

namespace ZOL {

DESCRIBE(InventoryScreen::InventoryScreenCreateParams, FIELD(sellMode), FIELD(forceSellMode));
SCREEN_TYPE(InventoryScreen);

using movie::MovieClip;

namespace {

constexpr const char* kMovies[] = {"UI/ComponentsGlobal.swf", "UI/ComponentsCards_shared.swf"};
constexpr const char* kStorage = InventoryDefs::kStorageType_csItem;
constexpr const char *cManualName = "inventory_manual_name", *cScrapDesc = "inventory_scrap_desc";
const std::string cManualDescPreFix = "title_stat_";
constexpr std::size_t kRowItems = 4, kLeastItems = 3 * kRowItems; // in sight, if only as empty boards
constexpr float kBeginPadding = 20, kBesideIcon = 50, kTabs = 240;

enum class ItemDisplayType { CityItem };

// Read afresh at each call, so the counts and capacity shown are those of the moment.
const Inventory& inventory() { return *UserManager::user->inventory; }

// Above 0 when `b` comes first. The larger values come first, and what has none comes last.
template<class Number>
int byValue(Number a, Number b) {
    return a == b ? 0 : a > b ? -1 : 1;
}

} // namespace

InventoryScreen::ScreenRef InventoryScreen::create(Params params) {
    return UIUtil::createScreen<InventoryScreen>("UI/InventoryScreen.swf:InventoryScreen", true, std::move(params));
}

InventoryScreen::ScreenRef InventoryScreen::factoryToSell(bool isForced, std::function<void()> onDestroyed) {
    // forceSellMode alone is enough for _isSelling(); what it adds is that the back button and
    // back key no longer close the screen.
    return create({.sellMode = true, .forceSellMode = isForced, .onDestroyed = std::move(onDestroyed)});
}

InventoryScreen::ScreenRef InventoryScreen::factoryToEquip(VillagerPtr villager, int slot, EquipCallback onChosen) {
    // A villager that isn't null is what makes this the equipping mode; with null the screen
    // behaves as the plain inventory.
    return create({.villager = std::move(villager), .equipSlot = slot, .equipCallback = std::move(onChosen)});
}

void InventoryScreen::onMovieLoaded() {
    keepMovies(kMovies);
    _filterBtn = UIUtil::createButton(_movie, "header/filter_button", [this] { _onFilterClicked(); });
    _sellBtn = UIUtil::createButton(_movie, "footer/block/filter_button", LocaleManager::text("inventory_sell_button"),
                                    [this] { _onSellClicked(); });
    // Makes two texts in a row: number 0 is the capacity in use and number 1 the limit with its
    // slash, both written by _populateHeader.
    _flexLayout = UIFlexLayout::factoryNTextUnderText(find<movie::TextField>("header/num_CollectionFound"),
                                                      UIFlexLayout::Alignment::Left, 2, 0,
                                                      UIFlexLayout::ItemAlignmentVertical::Bottom);
    _flexLayout.changeSize(1.3f, 0);
    _flexLayout.changeColor({1, 1, 1, 1}, 0);

    const MovieClipPtr footer = find("footer");
    footer->setVisible(_isSelling());
    if (_isSelling()) _noHud.emplace();
    // The end padding keeps the last board clear of what covers the bottom: the footer while
    // selling, a fixed height otherwise.
    _scrollMulti = std::make_unique<ScrollAreaMultiPool>(
        find("inventory/scroll"), ScrollArea::Direction::VERTICAL,
        ScrollListLayout{.beginPadding = kBeginPadding, .endPadding = _isSelling() ? footer->height() : kTabs});
    _scrollMulti->registerItemType<std::size_t>(
        ItemDisplayType::CityItem, "UI/InventoryScreen.swf:ListRow",
        [this](const MovieClipPtr& row, std::size_t first, int) { _renderListItem(row, first); });
    // These three come last and in this order. The boards are counted from _items, and _setFilter
    // writes to the filter button, the header texts, the scroll area and, while selling, the sell
    // button, so all of them must exist by now.
    _fillItemsList();
    _addItemsToScrollArea();
    _setFilter(_filter);
}

// ---- the list

bool InventoryScreen::_filterItem(const ItemDef& item) const {
    const Params& own = params<Params>();
    // While selling, what can't be sold is hidden rather than shown disabled. Equipping asks for
    // neither the storage type nor sellable, only whether the item fits the slot.
    if (!_isEquipping()) return item.storageType == kStorage && (!_isSelling() || item.sellable);
    const auto worn = own.villager->getSlotItem(own.equipSlot);
    const auto* slots = own.villager->def ? own.villager->def->getSlotTypes(own.villager->rarity) : nullptr;
    // The item already worn is not offered again. The slots depend on the villager's rarity, so
    // the slot may be beyond the list, and then nothing is offered.
    return (!worn || worn->itemName != item.itemName) && slots && own.equipSlot < std::ssize(*slots) &&
           item.isValidForSlot((*slots)[std::size_t(own.equipSlot)]);
}

// What was selected stays so, as far as it is still there.
void InventoryScreen::_fillItemsList() {
    // Counted by name before the entries are cleared, because the new entries have no tie to the
    // old ones. With three of a kind selected and two left in the inventory, both come back
    // selected.
    std::map<std::string, std::int64_t> selected;
    for (const Entry& entry : _items)
        if (entry.isSelected) selected[entry.item->itemNameFull()]++;
    _items.clear();
    for (const auto& [name, held] : inventory().items) {
        if (!held.itemDef || held.count <= 0 || !_filterItem(*held.itemDef)) continue;
        // Five pieces of a stacking item make one card that says 5. While selling they make five
        // cards of 1, so that each piece can be chosen by itself.
        const bool isStack = held.itemDef->displayStack && !_isSelling();
        for (std::int64_t i = 0; i < (isStack ? 1 : held.count); i++)
            _items.push_back({held.itemDef, isStack ? held.count : 1, selected[name]-- > 0});
    }
}

void InventoryScreen::_addItemsToScrollArea() {
    _scrollMulti->clear();
    // There is always room for more.
    for (std::size_t first = 0; first <= std::max(_items.size(), kLeastItems); first += kRowItems) addBoard(first);
}

void InventoryScreen::addBoard(std::size_t first) { _scrollMulti->addItemEnd(ItemDisplayType::CityItem, first); }

InventoryScreen::InventoryFilter InventoryScreen::_getNextFilter(InventoryFilter filter) const {
    // Goes round in the order of the enum, from the last filter back to the first.
    return filter == InventoryFilter::Type ? InventoryFilter::Rarity : InventoryFilter(int(filter) + 1);
}

void InventoryScreen::_setFilter(InventoryFilter filter) {
    // Indexed by the filter's number, so the order must follow the InventoryFilter enum.
    constexpr const char* kNames[] = {"inventory_filter_rarity", "inventory_filter_stats", "inventory_filter_health",
                                      "inventory_filter_type"};
    _filter = filter;
    const auto order = [filter](const ItemDef& a, const ItemDef& b) {
        int order = 0;
        switch (filter) {
        case InventoryFilter::Rarity: order = byValue(a.rarity, b.rarity); break;
        case InventoryFilter::Stats: order = byValue(a.highestVillagerStat, b.highestVillagerStat); break;
        case InventoryFilter::Health: order = byValue(a.villagerHealth, b.villagerHealth); break;
        case InventoryFilter::Type: order = byValue(a.typeSort, b.typeSort); break;
        }
        // A tie in the chosen value falls to the item's own sort number, and only then to the
        // name.
        if (order == 0) order = byValue(a.sort, b.sort);
        return order != 0 ? order : -Culture::compare(a.name.view(), b.name.view());
    };
    // Stable, so that cards of the same item, which compare as equal, keep their places among each
    // other from one sort to the next.
    std::ranges::stable_sort(_items, [&](const Entry& a, const Entry& b) { return order(*a.item, *b.item) < 0; });
    // The boards keep their first index while other cards have moved there, so each is drawn
    // again; this also gives the click listeners a fresh start.
    _scrollMulti->refreshAllItems();
    _filterBtn->setText(LocaleManager::text(kNames[int(filter)]));
    _populateHeader();
    _populateFooter();
}

// ---- around it

void InventoryScreen::_populateHeader() {
    UIUtil::setUIText(_movie, "header/card_collection_text",
                      LocaleManager::text(_isEquipping() ? "slot_title_" + std::to_string(params<Params>().equipSlot)
                                                         : "inventory_title"));
    _flexLayout.changeText(std::to_string(inventory().getCapacityUsed(kStorage)), 0);
    _flexLayout.changeText("/" + std::to_string(inventory().getItemCapacity(kStorage)), 1);
}

std::int64_t InventoryScreen::getSelectedCapacity() const {
    std::int64_t space = 0;
    // Selection happens only while selling, where each card stands for one piece, so the count
    // needn't be multiplied in.
    for (const Entry& entry : _items)
        if (entry.isSelected) space += entry.item->space;
    return space;
}

void InventoryScreen::_populateFooter() {
    if (!_isSelling()) return;
    std::int64_t worth = 0;
    for (const Entry& entry : _items)
        if (entry.isSelected) worth += entry.item->sellValue.cSoftC().val;
    // With 105 used of 100 and 3 selected, newUsed is 102 and remaining 2, so the sale stays
    // closed. Two more bring remaining to 0 and open it. A negative value means room to spare.
    const std::int64_t used = inventory().getCapacityUsed(kStorage), max = inventory().getItemCapacity(kStorage),
                       newUsed = used - getSelectedCapacity(), remaining = newUsed - max;
    UIUtil::setUIText(_movie, "footer/txt_amount", Culture::number(worth));
    UIUtil::setUIText(_movie, "footer/block/card_collection_text", LocaleManager::text("inventory_sell_info"));
    UIUtil::setUIText(
        _movie, "footer/block/num_CollectionFound",
        LocaleManager::text(remaining > 0 ? "inventory_sell_remaining" : "inventory_sell_sufficient",
                            {{"used", used}, {"newUsed", newUsed}, {"max", max}, {"remaining", remaining}}));
    _sellBtn->setEnabled(remaining <= 0); // with nothing chosen it is the way out
}

// ---- a shelf

void InventoryScreen::_renderListItem(const MovieClipPtr& row, std::size_t first) {
    UIUtil::fillPlaces(
        row, "item_", _items.size() - std::min(first, _items.size()), [&](const auto& cell, std::size_t i) {
            // Both the card and the listener use the position in _items, which holds until the
            // next sort or filling; either of those ends in a refresh.
            renderCard(cell, _items[first + i]);
            cell->removeAll("click"); // no button: its looks would take the place of the selection
            cell->add("click", movie::Listener(life(), [this, index = first + i] { _selectItem(index); }));
        });
}

void InventoryScreen::renderCard(const MovieClipPtr& cell, const Entry& entry) const {
    const ItemDef& item = *entry.item;
    cell->gotoAndStop(!_isSelling() ? "init" : entry.isSelected ? "sell_selected" : "sell_init");
    const bool isManual = item.displayStack && item.type == "manual"; // whose tag tells what it teaches
    UIUtil::setUIText(cell, "item_name_text", LocaleManager::text(isManual ? cManualName : item.name.str()));
    // The card is only a picture here: it ignores the mouse so that the click belongs to the cell.
    const MovieClipPtr card = RewardCard::factory(item).Clip();
    RewardCard::SetAmountText(card, entry.count, entry.count > 1);
    card->mouseEnabled = false;
    const auto anchor = cell->child<MovieClip>("ref_icon");
    // Cells are drawn again and again while sorting and selecting, so the former card has to go
    // first or they would pile up.
    anchor->removeAllChildren();
    anchor->addChild(card);
    // On the selected frame the price takes the place of the stats, so the rest is skipped.
    if (entry.isSelected) return UIUtil::setUIText(cell, "txt_amount", Culture::number(item.sellValue.cSoftC().val));

    const auto stats = cell->child<MovieClip>("stats");
    // Health counts as one more value beside the stats. An item with none of them gets a
    // description instead.
    const std::size_t values = item.villagerStats.size() + (item.villagerHealth != 0);
    if (!stats || values == 0) return _setupStackItemDesc(stats, item);
    stats->gotoAndStop(values > 1 ? "two" : "one");
    const auto& defs = cityDefs();
    int statIdx = 0;
    // Health comes first and takes "stat0", moving the stats along by one.
    if (item.villagerHealth != 0)
        _setupStat(stats, statIdx, std::to_string(item.villagerHealth), defs.scavengeHealthIcon);
    for (const auto& [id, value] : item.villagerStats) {
        const StatDef* stat = defs.getStatDef(id);
        _setupStat(stats, statIdx, std::to_string(value), stat ? stat->icon : "");
    }
}

// What it is for.
void InventoryScreen::_setupStackItemDesc(const MovieClipPtr& stats, const ItemDef& item) {
    if (!stats) return;
    stats->gotoAndStop("descrip");
    std::string text, icon;
    // The cases are tried in turn and a later one overwrites the text of an earlier one, so a
    // resource wins over a manual, a manual over XP and XP over the material's text. Only manuals
    // and resources bring an icon.
    if (item.type == "material") text = LocaleManager::text(cScrapDesc);
    if (item.villagerXP > 0) text = LocaleManager::text("inventory_xp_desc", {{"val", item.villagerXP}});
    const auto& defs = cityDefs();
    for (const auto& [id, manual] : defs.trainingManual)
        if (const StatDef* stat = manual == item.itemName ? defs.getStatDef(id) : nullptr) {
            text = LocaleManager::text(cManualDescPreFix + id);
            icon = stat->icon;
        }
    for (const auto& [id, amount] : item.resources)
        if (const ResourceDef* resource = defs.resourceDefs.find(id)) {
            text = std::to_string(amount / defs.resourceUnitScale);
            icon = resource->icon;
        }
    int statIdx = 0;
    _setupStat(stats, statIdx, text, icon);
}

void InventoryScreen::_setupStat(const MovieClipPtr& stats, int& statIdx, const std::string& text,
                                 const std::string& icon) {
    // The index moves on even when there is no such place, so a value beyond the places on this
    // frame is silently left out.
    const auto place = stats->child<MovieClip>("stat" + std::to_string(statIdx++));
    const auto label = place ? place->child<movie::TextField>("count_text") : nullptr;
    if (!label) return;
    label->setText(text);
    // Without an icon the text is centred in the place, using the width it has after setText; with
    // one it starts beside the icon. The alignment below follows the same choice.
    label->setX(icon.empty() ? (place->sourceWidth() - label->width()) / 2 : kBesideIcon);
    UIUtil::setUITextAlign(place, "count_text", icon.empty() ? movie::Align::CENTER : movie::Align::LEFT, {});
    GlobalUI::putIcon(place->child<MovieClip>("icon"),
                      icon.empty() ? "" : "UI/KestroComponents_shared.swf:" + icon + "_shared", {.offset = 0});
}

// ---- what a tap does

void InventoryScreen::_selectItem(std::size_t index) {
    // The list may have become shorter since the listener was made.
    if (index >= _items.size()) return;
    Entry& entry = _items[index];
    if (_isEquipping()) {
        // Callback and item are copied first because both belong to this screen, and the callback
        // is called after it has been told to close.
        const EquipCallback equip = params<Params>().equipCallback;
        const ItemRef item = entry.item;
        destroyScreen();
        if (equip) equip(item);
    } else if (_isSelling()) {
        entry.isSelected = !entry.isSelected;
        // Only the board of this card is drawn again: card 9 is on board 2. Selecting doesn't
        // change the order, so no sort is needed.
        _scrollMulti->refreshItem(int(index / kRowItems));
        _populateFooter();
    } else if (entry.item->sellable) {
        addChild(SellItemScreen::factory(entry.item));
    }
}

void InventoryScreen::_onSellClicked() {
    ASMap<std::string, std::int64_t> sold;
    // Cards of the same name are added up into one amount: three selected cards of one item become
    // a single entry of 3.
    for (const Entry& entry : _items)
        if (entry.isSelected) sold.put(entry.item->itemNameFull(), sold[entry.item->itemNameFull()] + 1);
    // If the sale is refused the screen stays open with the selection as it was.
    if (UserManager::instance()->sellItems(sold, "cs")) destroyScreen();
}

// ---- life

void InventoryScreen::onNavFocusAdded() {
    MainHudTopWrapper::show(*this, HubLoop::City,
                            {.backButton = !params<Params>().forceSellMode,
                             .avatar = false,
                             .pveEnergy = true,
                             .mode = MainHudTop::Mode::SUB_SML});
}

void InventoryScreen::onChildDestroyed(BaseScreen& screen) {
    BaseScreen::onChildDestroyed(screen);
    // A child may close because this screen is closing, and then there is nothing left to refresh.
    if (destroyed()) return;
    const std::size_t before = _items.size();
    _fillItemsList();
    if (_items.size() != before) _addItemsToScrollArea(); // else the list stays where it was
    // Needed in either case: the new entries are in the inventory's order, and the header and
    // footer must show the new capacity.
    _setFilter(_filter);
}

void InventoryScreen::onBackPressed() {
    if (!params<Params>().forceSellMode) destroyScreen();
}

void InventoryScreen::onDestroy() {
    // Runs whichever way the screen was closed, not only after a sale.
    if (const auto& onDestroyed = params<Params>().onDestroyed) onDestroyed();
}

} // namespace ZOL
