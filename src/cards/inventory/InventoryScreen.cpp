/*
 * Shows items as cards in rows of four, to look at, to sell or to put into a villager's slot,
 * depending on the params that the factories fill in. fillItems() builds _items from the
 * inventory, then setFilter() sorts it and redraws; this pair runs on load and again when a child
 * screen closes. The list's rows hold just the index of their first entry and read _items whenever
 * they are drawn. Taps arrive in selectItem(), which equips, marks for sale or opens the sale of a
 * single piece.
 */
#include "cards/inventory/InventoryScreen.h"

#include "cards/inventory/SellItemScreen.h"
#include "cards/model/Inventory.h"
#include "city/state/CityDefs.h"
#include "core/Culture.h"
#include "hub/HubScreen.h"
#include "net/UserManager.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/TextField.h"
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
constexpr std::size_t kRowItems = 4;
constexpr float kBeginPadding = 20, kBesideIcon = 50;

enum class ItemDisplayType { CityItem };

const Inventory& inventory() { return *UserManager::user->inventory; }

// Above 0 when `b` comes first. The larger values come first, and what has none comes last.
template<class Number>
int byValue(Number a, Number b) {
    // Rarity 5 against 3 gives −1, so the 5 stands in front.
    return a == b ? 0 : a > b ? -1 : 1;
}

} // namespace

InventoryScreen::ScreenRef InventoryScreen::create(const std::shared_ptr<Params>& params) {
    return UIUtil::createScreen<InventoryScreen>("UI/InventoryScreen.swf:InventoryScreen", true, params);
}

// With `isForced`, back does not close the screen. `onDestroyed` runs at its end whether something
// was sold or not.
InventoryScreen::ScreenRef InventoryScreen::factoryToSell(bool isForced, std::function<void()> onDestroyed) {
    const auto params = std::make_shared<Params>();
    params->sellMode = true;
    params->forceSellMode = isForced;
    params->onDestroyed = std::move(onDestroyed);
    return create(params);
}

// `onChosen` gets the tapped item after the screen has been destroyed. Leaving by back does not
// call it.
InventoryScreen::ScreenRef InventoryScreen::factoryToEquip(VillagerPtr villager, int slot, EquipCallback onChosen) {
    const auto params = std::make_shared<Params>();
    params->villager = std::move(villager);
    params->equipSlot = slot;
    params->equipCallback = std::move(onChosen);
    return create(params);
}

void InventoryScreen::onMovieLoaded() {
    // Each load is paired with an unload in onDestroy(). Both walk kMovies, so a file added there
    // is covered on both sides.
    for (const char* file : kMovies) movie::MovieLibrary::shared().load(file);
    // From the last filter, (3 + 1) % 4 = 0 leads back to the first. The 4 has to follow the
    // number of filters, as do the names in setFilter().
    _filterBtn = UIUtil::createButton(_movie, "header/filter_button",
                                      [this] { setFilter(InventoryFilter((int(_filter) + 1) % 4)); });
    _sellBtn = UIUtil::createButton(
        _movie, "footer/block/filter_button", [this] { sell(); }, {}, LocaleManager::text("inventory_sell_button"));
    // Two texts that populateHeader() fills by index: 0 is the space in use, larger and white, 1
    // the capacity.
    _capacity = UIFlexLayout::factoryNTextUnderText(find<movie::TextField>("header/num_CollectionFound"),
                                                    UIFlexLayout::Alignment::Left, 2, 0,
                                                    UIFlexLayout::ItemAlignmentVertical::Bottom);
    _capacity.changeSize(1.3f, 0);
    _capacity.changeColor({1, 1, 1, 1}, 0);

    const MovieClipPtr footer = find("footer");
    footer->setVisible(isSelling());
    if (isSelling()) HubScreen::setHudVisible(false); // the footer lies there
    // The footer covers the lower end of the list when selling. Its height is added as padding so
    // that the last row can be scrolled clear of it.
    _list = std::make_unique<ScrollAreaMultiPool>(
        find("inventory/scroll"), ScrollArea::Direction::VERTICAL,
        ScrollListLayout{.beginPadding = kBeginPadding, .endPadding = isSelling() ? footer->height() : 0});
    _list->registerItemType<std::size_t>(
        ItemDisplayType::CityItem, "UI/InventoryScreen.swf:ListRow",
        [this](const MovieClipPtr& row, std::size_t first, int) { renderRow(row, first); });
    // Comes last, as setFilter() writes to the button, the capacity texts and the list made above.
    fillItems();
    setFilter(_filter);
}

// ---- the list

bool InventoryScreen::isListed(const ItemDef& item) const {
    const Params& own = params<Params>();
    // Without a villager to equip, the storage decides, and when selling also whether the item can
    // be sold.
    if (!isEquipping()) return item.storageType == kStorage && (!isSelling() || item.sellable);
    // For a slot, the item already worn there is left out, as choosing it would change nothing. A
    // villager without a def, or a slot beyond the end of his list, gets an empty screen.
    const auto worn = own.villager->getSlotItem(own.equipSlot);
    const auto* slots = own.villager->def ? own.villager->def->getSlotTypes(own.villager->rarity) : nullptr;
    return (!worn || worn->itemName != item.itemName) && slots && own.equipSlot < std::ssize(*slots) &&
           item.isValidForSlot((*slots)[std::size_t(own.equipSlot)]);
}

// What was selected stays so, as far as it is still there.
void InventoryScreen::fillItems() {
    // Marks are remembered as counts per name, since the entries are about to be made anew and
    // copies of an item are interchangeable.
    std::map<std::string, std::int64_t> selected;
    for (const Entry& entry : _items)
        if (entry.isSelected) selected[entry.item->itemNameFull()]++;
    _items.clear();
    for (const auto& [name, held] : inventory().items) {
        if (!held.itemDef || held.count <= 0 || !isListed(*held.itemDef)) continue;
        // When selling, each piece gets its own card so that it can be marked alone: three of a
        // stacking item make three cards of 1 there, but one card of 3 elsewhere.
        const bool isStack = held.itemDef->displayStack && !isSelling();
        // The remembered marks are handed out until they run out. With two marked and three held,
        // the tests are 2 > 0, 1 > 0 and 0 > 0, so the first two cards are marked again.
        for (std::int64_t i = 0; i < (isStack ? 1 : held.count); i++)
            _items.push_back({held.itemDef, isStack ? held.count : 1, selected[name]-- > 0});
    }
    // The number of rows may have changed, so they are all made again: nine entries give rows that
    // begin at 0, 4 and 8. The entries are unsorted until setFilter() runs.
    _list->clear();
    for (std::size_t first = 0; first < _items.size(); first += kRowItems)
        _list->addItemEnd(ItemDisplayType::CityItem, first);
}

// Also serves to redraw everything after a refill, called with the current filter.
void InventoryScreen::setFilter(InventoryFilter filter) {
    constexpr const char* kNames[] = {"inventory_filter_rarity", "inventory_filter_stats", "inventory_filter_health",
                                      "inventory_filter_type"};
    _filter = filter;
    // Below 0 when `a` comes first. Equal values fall back to `sort`, and after that to the name.
    const auto order = [filter](const ItemDef& a, const ItemDef& b) {
        int order = 0;
        switch (filter) {
        case InventoryFilter::Rarity: order = byValue(a.rarity, b.rarity); break;
        case InventoryFilter::Stats: order = byValue(a.highestVillagerStat, b.highestVillagerStat); break;
        case InventoryFilter::Health: order = byValue(a.villagerHealth, b.villagerHealth); break;
        case InventoryFilter::Type: order = byValue(a.typeSort, b.typeSort); break;
        }
        if (order == 0) order = byValue(a.sort, b.sort);
        return order != 0 ? order : -Culture::compare(a.name.view(), b.name.view());
    };
    // Copies of one item compare equal. The stable sort keeps them in their sequence, so marked
    // and unmarked ones do not change places.
    std::ranges::stable_sort(_items, [&](const Entry& a, const Entry& b) { return order(*a.item, *b.item) < 0; });
    // The rows' indices now stand for other entries, so each row has to be drawn again.
    _list->refreshAllItems();
    _filterBtn->setText(LocaleManager::text(kNames[int(filter)]));
    populateHeader();
    populateFooter();
}

// ---- around it

void InventoryScreen::populateHeader() {
    // Slot 2, for example, takes its title from "slot_title_2".
    UIUtil::setUIText(_movie, "header/card_collection_text",
                      LocaleManager::text(isEquipping() ? "slot_title_" + std::to_string(params<Params>().equipSlot)
                                                        : "inventory_title"));
    _capacity.changeText(std::to_string(inventory().getCapacityUsed(kStorage)), 0);
    _capacity.changeText("/" + std::to_string(inventory().getItemCapacity(kStorage)), 1);
}

void InventoryScreen::populateFooter() {
    if (!isSelling()) return;
    std::int64_t worth = 0, space = 0;
    for (const Entry& entry : _items) {
        if (!entry.isSelected) continue;
        worth += entry.item->sellValue.cSoftC().val;
        space += entry.item->space;
    }
    // What would be in use after the sale, and how much is still over the limit. With 105 used, a
    // limit of 100 and 3 marked, newUsed is 102 and remaining 2; with 5 marked, remaining is 0 and
    // the text changes to sufficient.
    const std::int64_t used = inventory().getCapacityUsed(kStorage), max = inventory().getItemCapacity(kStorage),
                       newUsed = used - space, remaining = newUsed - max;
    UIUtil::setUIText(_movie, "footer/txt_amount", Culture::number(worth));
    UIUtil::setUIText(_movie, "footer/block/card_collection_text", LocaleManager::text("inventory_sell_info"));
    UIUtil::setUIText(
        _movie, "footer/block/num_CollectionFound",
        LocaleManager::text(
            remaining > 0 ? "inventory_sell_remaining" : "inventory_sell_sufficient",
            ASObject::make({{"used", used}, {"newUsed", newUsed}, {"max", max}, {"remaining", remaining}}).get()));
    // The rest has to fit after the sale. With nothing marked both sums are 0 and the button stays
    // off, even if everything fits already.
    _sellBtn->setEnabled(remaining <= 0 && (space > 0 || worth > 0));
}

// ---- a shelf

void InventoryScreen::renderRow(const MovieClipPtr& row, std::size_t first) {
    for (std::size_t i = 0; i < kRowItems; i++) {
        const auto cell = row->child<MovieClip>("item_" + std::to_string(i));
        const std::size_t index = first + i;
        // The last row may be short: with six entries, the row from 4 on shows two cells and hides
        // two. Visibility is set both ways because a row can be drawn again with other entries.
        cell->setVisible(index < _items.size());
        if (index >= _items.size()) continue;
        renderCard(cell, _items[index]);
        // Rows are drawn repeatedly. Without this the listeners would pile up, and one tap would
        // mark a card and unmark it again.
        cell->removeAll("click"); // no button: its looks would take the place of the selection
        cell->add("click", movie::Listener(life(), [this, index] { selectItem(index); }));
    }
}

void InventoryScreen::renderCard(const MovieClipPtr& cell, const Entry& entry) const {
    const ItemDef& item = *entry.item;
    // A marked card shows its price in place of its values, so the branch at the end has to agree
    // with the frame chosen here.
    cell->gotoAndStop(!isSelling() ? "init" : entry.isSelected ? "sell_selected" : "sell_init");
    UIUtil::setUIText(cell, "item_name_text", LocaleManager::text(item.name.str()));
    const MovieClipPtr card = RewardCard::factory(item).Clip();
    RewardCard::SetAmountText(card, entry.count, entry.count > 1);
    // The card takes no mouse events, so that a tap goes to the cell, which has the listener.
    card->mouseEnabled = false;
    const auto anchor = cell->child<MovieClip>("ref_icon");
    // The icon of the entry drawn here before has to go first.
    anchor->removeAllChildren();
    RewardCard::PlaceCardInAnchor(card, anchor);
    if (entry.isSelected)
        UIUtil::setUIText(cell, "txt_amount", Culture::number(item.sellValue.cSoftC().val));
    else
        showValues(cell->child<MovieClip>("stats"), item);
}

// What it gives to whom wears it; else what it is for.
void InventoryScreen::showValues(const MovieClipPtr& stats, const ItemDef& item) {
    if (!stats) return;
    const auto& defs = *CityDefs::instance();
    struct Value {
        std::string text, icon;
    };
    std::vector<Value> values;
    // Health takes the first place, ahead of the stats.
    if (item.villagerHealth != 0) values.push_back({std::to_string(item.villagerHealth), defs.scavengeHealthIcon});
    for (const auto& [id, value] : item.villagerStats) {
        const StatDef* stat = defs.getStatDef(id);
        values.push_back({std::to_string(value), stat ? stat->icon : ""});
    }
    // An item without values is described instead: a training manual by the stat it trains, a
    // material by a fixed text. Anything else gets one empty text, which overwrites what the cell
    // showed before.
    if (values.empty()) {
        for (const auto& [id, manual] : defs.trainingManual)
            if (const StatDef* stat = manual == item.itemName ? defs.getStatDef(id) : nullptr)
                values.push_back({LocaleManager::text("title_stat_" + id), stat->icon});
        if (values.empty())
            values.push_back({item.type == "material" ? LocaleManager::text("inventory_scrap_desc") : "", ""});
        stats->gotoAndStop("descrip");
    } else {
        // There are frames for one and two values; three or more use "two" as well.
        stats->gotoAndStop(values.size() > 1 ? "two" : "one");
    }
    for (std::size_t i = 0; i < values.size(); i++) {
        const auto place = stats->child<MovieClip>("stat" + std::to_string(i));
        // Values for which the frame has no place are dropped.
        if (!place) break;
        const auto text = place->child<movie::TextField>("count_text");
        const bool hasIcon = !values[i].icon.empty();
        text->setText(values[i].text);
        // Without an icon the text is centred: a place 120 wide and a text 40 wide give x = 40.
        text->setX(hasIcon ? kBesideIcon : (place->sourceWidth() - text->width()) / 2);
        UIUtil::setUITextAlign(place, "count_text", hasIcon ? movie::Align::LEFT : movie::Align::CENTER, {});
        GlobalUI::setIconHelperClearIconScale(
            place->child<MovieClip>("icon"),
            values[i].icon.empty() ? "" : "UI/KestroComponents_shared.swf:" + values[i].icon + "_shared", 0);
    }
}

// ---- what a tap does

void InventoryScreen::selectItem(std::size_t index) {
    // The listener keeps an index, not an entry, and the list may have become shorter since.
    if (index >= _items.size()) return;
    Entry& entry = _items[index];
    if (isEquipping()) {
        // Both are copied first because the params and `entry` belong to the screen, which is
        // destroyed before the callback runs.
        const EquipCallback equip = params<Params>().equipCallback;
        const ItemRef item = entry.item;
        destroyScreen();
        if (equip) equip(item);
    } else if (isSelling()) {
        entry.isSelected = !entry.isSelected;
        // Marking changes no order, so one row and the footer are enough: index 6 lies in row 6 /
        // 4 = 1.
        _list->refreshItem(int(index / kRowItems));
        populateFooter();
    } else if (entry.item->sellable) {
        // When this child closes, onChildDestroyed() reads the inventory again.
        addChild(SellItemScreen::factory(entry.item));
    }
}

void InventoryScreen::sell() {
    ASMap<std::string, std::int64_t> sold;
    // Every card is a single piece here, so each mark adds 1: two marked copies become one name
    // with the count 2.
    for (const Entry& entry : _items)
        if (entry.isSelected) sold.put(entry.item->itemNameFull(), sold[entry.item->itemNameFull()] + 1);
    // If the sale is refused the screen stays open with its marks.
    if (UserManager::instance()->sellItems(sold, "cs")) destroyScreen();
}

// ---- life

void InventoryScreen::onNavFocusAdded() {
    BaseScreen::onNavFocusAdded();
    if (auto* hud = MainHudTopWrapper::instance())
        hud->set(this, HubLoop::City, MainHudTop::Mode::SUB_SML, !params<Params>().forceSellMode, false, true, false);
}

void InventoryScreen::onChildDestroyed(BaseScreen& screen) {
    BaseScreen::onChildDestroyed(screen);
    // A child can also go down together with this screen, and then there is nothing left to
    // refill.
    if (destroyed()) return;
    fillItems();
    setFilter(_filter);
}

void InventoryScreen::onBackPressed() {
    if (!params<Params>().forceSellMode) destroyScreen();
}

void InventoryScreen::onDestroy() {
    for (const char* file : kMovies) movie::MovieLibrary::shared().unload(file);
    if (isSelling()) HubScreen::setHudVisible(true);
    // Runs last, so the caller finds the HUD visible again and the movies released.
    if (const auto& onDestroyed = params<Params>().onDestroyed) onDestroyed();
}

} // namespace ZOL
