/*
 * Offers the items of a list in a few slots and leaves their use to the owner's Actions. Loading
 * builds the slots once; after that update rereads the counts from the inventory, so nothing here
 * keeps count itself. A use that succeeds leads to onUsed, which refreshes the slots, the owner
 * and the progress in that order. A use that cannot happen leads to refuse, which tells the player
 * why.
 */
#include "cards/screens/ItemSelectionScreen.h"

#include "core/WhileAlive.h"
#include "player/Inventory.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ItemSelectionScreen);

using movie::MovieClip;

namespace {

const Inventory& inventory() { return *UserManager::user->inventory; }

} // namespace

std::shared_ptr<ItemSelectionScreen> ItemSelectionScreen::factoryFromList(const std::vector<std::string>& itemList,
                                                                          Actions actions) {
    return UIUtil::createScreen<ItemSelectionScreen>(
        "UI/Global_CardModal_XPAdd.swf:Global_CardModal_XPAdd", false,
        CreationParams{.itemList = itemList, .actions = std::move(actions)});
}

bool ItemSelectionScreen::hasConsumableItems(std::span<const std::string> itemList) {
    // Only the names that would get a slot are asked about. The minimum is needed because a span
    // must not be asked for more elements than it has: with two names, two are checked.
    return std::ranges::any_of(itemList.first(std::min(kMaxItems, itemList.size())),
                               [](const std::string& name) { return inventory().getItemCount(name) > 0; });
}

std::vector<std::string> ItemSelectionScreen::itemsOfType(std::string_view type) {
    std::vector<std::string> names;
    // The first level speaks for the whole item; one without levels has no type to compare and is
    // left out.
    for (const auto& [name, levels] : InventoryDefs::instance()->itemDefs)
        if (!levels.empty() && levels.front()->type == type) names.push_back(name);
    return names;
}

void ItemSelectionScreen::onMovieLoaded() {
    constexpr const char* kMovies[] = {"UI/ComponentsGlobal.swf", "UI/ComponentsCards_shared.swf"};
    keepMovies(kMovies);
    if (const auto vignette = find("vignette"))
        vignette->add("click", movie::Listener(life(), [this] { destroyScreen(); }));
    _btnClose = UIUtil::createButton(_movie, "content/header/close_button", [this] { destroyScreen(); });
    UIUtil::setUIText(_movie, "content/header/header_text", LocaleManager::text("item_selection_heading"));
    UIUtil::setUIText(_movie, "content/header/header_subtitle", LocaleManager::text("item_selection_subheading"));
    _btnMax = UIUtil::createButton(
        _movie, "content/main/btn_use", LocaleManager::text("use_max_button"), [this] { _onBtnMaxClick(); },
        [this] { refuse(hasAny()); });
    _btnMax->setVisible(bool(params<CreationParams>().actions.maxAction));
    populateItems();
    showProgress();
    UiEvents::playSound("kUIModalOpen");
}

void ItemSelectionScreen::populateItems() {
    const auto& names = params<CreationParams>().itemList;
    for (std::size_t i = 0; i < kMaxItems; i++) {
        ItemSlot slot{.movie = find("content/main/slot_" + std::to_string(i))};
        // A slot that the movie lacks is skipped, so update can rely on each stored slot having a
        // clip. Slots beyond the list, or without a definition, are stored without a card and a
        // button.
        if (!slot.movie) continue;
        if (i < names.size()) slot.item = InventoryDefs::instance()->getItemDef(names[i]);
        if (slot.item) {
            slot.card = RewardCard::factory(*slot.item).Clip();
            // The card lies on the slot and must not take the presses meant for the button below
            // it.
            slot.card->mouseEnabled = false;
            RewardCard::PlaceCardInAnchor(slot.card, slot.movie);
            // The item is captured by value, as the slot is moved into the list right after this.
            slot.button = UIUtil::createButton(
                slot.movie, "bg", [this, item = slot.item] { onItemClick(item); }, [this] { refuse(false); });
        }
        _itemSlots.push_back(std::move(slot));
    }
    update();
}

void ItemSelectionScreen::update() {
    for (const ItemSlot& slot : _itemSlots) {
        const std::int64_t count = inventory().getItemCount(slot.item);
        if (slot.card) RewardCard::SetAmountText(slot.card, count, true);
        if (slot.button) slot.button->setEnabled(count > 0);
        slot.movie->alpha = count > 0 ? 1 : 0.5f;
    }
    // It is only ever switched off here; nothing in this screen enables it again.
    if (!hasAny()) _btnMax->setEnabled(false);
}

void ItemSelectionScreen::showProgress() {
    const MovieClipPtr clip = find("content/main/progress");
    const auto& progress = params<CreationParams>().actions.progress;
    if (!clip || !progress) return UIUtil::setUIVisible(_movie, "content/main/progress", false);
    const Progress now = progress();
    UIUtil::setUIText(clip, "level_txt", LocaleManager::text("combat_card_lvl_battle", {{"val", now.level}}));
    UIUtil::setUIText(clip, "xp_txt", now.experience);
    UIUtil::setProgressBar(clip->child<MovieClip>("bar"), now.share);
    // No level is remembered when the screen opens, so the first call plays nothing. From then on
    // a changed text plays the animation: "4" to "5" does, "5" to "5" does not.
    const bool isHigher = !_shownLevel.empty() && _shownLevel != now.level;
    if (isHigher) clip->gotoAndPlay("gained");
    _shownLevel = now.level;
}

void ItemSelectionScreen::onUsed() {
    update();
    // The owner comes before showProgress, so that progress() can read what the owner has just
    // brought up to date.
    if (const auto& parentUpdate = params<CreationParams>().actions.parentUpdate) parentUpdate();
    showProgress();
}

bool ItemSelectionScreen::hasAny() const { return hasConsumableItems(params<CreationParams>().itemList); }

void ItemSelectionScreen::refuse(bool isFull) {
    UIUtil::InfoPanelFormated(this, "item_selection_heading",
                              isFull ? params<CreationParams>().actions.fullText : "item_selection_none");
}

void ItemSelectionScreen::onItemClick(const ItemRef& item) {
    const Actions& actions = params<CreationParams>().actions;
    // Counted anew at the press, since the inventory may have changed after the last update.
    if (!actions.useAction || inventory().getItemCount(item) <= 0) return;
    // A failed use is reported as a full target. whileAlive keeps both answers from reaching a
    // screen that was closed in the meantime.
    actions.useAction(item)->then(whileAlive(this, [this] { onUsed(); }), whileAlive(this, [this] { refuse(true); }));
}

void ItemSelectionScreen::_onBtnMaxClick() {
    std::vector<ItemRef> items;
    for (const ItemSlot& slot : _itemSlots)
        if (slot.item) items.push_back(slot.item);
    // maxAction is called without a test, because the button is hidden when there is none. It gets
    // every filled slot's item, also those with a count of 0.
    params<CreationParams>().actions.maxAction(items)->done(whileAlive(this, [this] {
        onUsed();
        // Off even when items are left; hasAny is then true, and the reason given is that the
        // target is full.
        _btnMax->setEnabled(false);
    }));
}

} // namespace ZOL
