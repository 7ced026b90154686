/*
 * Offers one piece of an item for sale at the price on its button. The params carry the item from
 * factory() to onMovieLoaded(), which shows it, and to the button's handler, which sells it.
 */
#include "cards/inventory/SellItemScreen.h"

#include "core/Culture.h"
#include "net/UserManager.h"
#include "platform/movie/MovieLibrary.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(SellItemScreen);

namespace {

constexpr const char* kIcons = "UI/ComponentsGlobal.swf";

} // namespace

// `item` must not be null, as onMovieLoaded() dereferences it.
std::shared_ptr<SellItemScreen> SellItemScreen::factory(InventoryDefs::ItemRef item) {
    const auto params = std::make_shared<Params>();
    params->item = std::move(item);
    return UIUtil::createScreen<SellItemScreen>("UI/CS_ModalSellItem.swf:CS_ModalSellItem", true, params);
}

void SellItemScreen::onMovieLoaded() {
    // Loaded before the icon below is taken from it; onDestroy() gives it back.
    movie::MovieLibrary::shared().load(kIcons);
    const ItemDef& item = *params<Params>().item;
    UIUtil::setUIText(_movie, "message/txt", LocaleManager::text(item.name.str()));
    if (!item.icon.empty())
        GlobalUI::setIconHelperClearIconScale(find("message/icon_anchor"), kIcons + (":" + item.icon.str()), 1);
    _button = UIUtil::createButton(
        _movie, "btn_sc", [this] { _onButtonPressed(); }, {}, LocaleManager::text("inventory_sell_button"));
    _button->setTextAmount(Culture::number(item.sellValue.cSoftC().val));
    _button->setCurrency(Button::Currency::CS);
    // The sale pays in one currency, so the movie's second button is hidden.
    UIUtil::setUIVisible(_movie, "btn_hc", false);
    wrapInTemplateModal(LocaleManager::text("sell_item_hdr"), [this] { onBackPressed(); });
    show();
}

void SellItemScreen::_onButtonPressed() {
    ASMap<std::string, std::int64_t> one;
    one.put(params<Params>().item->itemNameFull(), 1);
    // Closes whatever the result, and the inventory screen beneath then fills its list again.
    UserManager::instance()->sellItems(one, "cs");
    destroyScreen();
}

void SellItemScreen::onDestroy() { movie::MovieLibrary::shared().unload(kIcons); }

} // namespace ZOL
