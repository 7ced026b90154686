/*
 * Asks whether one piece of an item is to be sold, showing its name, icon and price, and sells it
 * at a press of the button. The item comes in through the parameters and must not be null, since
 * it is used as soon as the movie has loaded. The window closes itself after the press, which lets
 * the screen that opened it refresh its list.
 */
#include "city/inventory/SellItemScreen.h"

#include "player/UserManager.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(SellItemScreen);

namespace {

constexpr const char* kIcons = "UI/ComponentsGlobal.swf";

} // namespace

std::shared_ptr<SellItemScreen> SellItemScreen::factory(InventoryDefs::ItemRef item) {
    return UIUtil::createScreen<SellItemScreen>("UI/CS_ModalSellItem.swf:CS_ModalSellItem", true,
                                                {.item = std::move(item)});
}

void SellItemScreen::onMovieLoaded() {
    keepMovie(kIcons);
    const ItemDef& item = *params<Params>().item;
    UIUtil::setUIText(_movie, "message/txt", LocaleManager::text(item.name.str()));
    // The inner brackets matter: they make a string first, for two plain character pointers can't
    // be added.
    if (!item.icon.empty()) GlobalUI::putIcon(find("message/icon_anchor"), kIcons + (":" + item.icon.str()));
    _button = UIUtil::createButton(_movie, "btn_sc", LocaleManager::text("inventory_sell_button"),
                                   [this] { _onButtonPressed(); });
    _button->setPrice(item.sellValue.cSoftC().val, Button::Currency::CS);
    UIUtil::setUIVisible(_movie, "btn_hc", false);
    openWindow(LocaleManager::text("sell_item_hdr"));
}

void SellItemScreen::_onButtonPressed() {
    ASMap<std::string, std::int64_t> one;
    // One piece by its full name, even when the card it was opened from stands for a whole stack.
    one.put(params<Params>().item->itemNameFull(), 1);
    UserManager::instance()->sellItems(one, "cs");
    destroyScreen();
}

} // namespace ZOL
