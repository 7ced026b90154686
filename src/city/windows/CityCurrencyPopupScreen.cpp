#include "city/windows/CityCurrencyPopupScreen.h"

#include "city/windows/CityWindows.h"
#include "core/Reflect.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(CityCurrencyPopupScreen);
DESCRIBE(CityCurrencyPopupScreen::CityCurrencyPopupCreateParams, FIELD(cityUnit), FIELD(showUpgrade),
         FIELD(useCurrentUnitLevelCost));

using ZOLCore::CurrencySet;

std::shared_ptr<CityCurrencyPopupScreen> CityCurrencyPopupScreen::factory(CityCurrencyPopupCreateParams params) {
    return UIUtil::createScreen<CityCurrencyPopupScreen>("UI/CityCurrencyPopup.swf:CityCurrencyPopup", true,
                                                         std::move(params));
}

void CityCurrencyPopupScreen::onMovieLoaded() {
    const MovieClipPtr content = find("content");
    UIUtil::setUIText(content, "header", LocaleManager::text("currency_popup_heading"));
    if (const auto header = UIUtil::findUIElem<movie::MovieClip>(content, "section_header"))
        header->gotoAndStop("NO_STAT");
    _cancel = UIUtil::createButton(content, "cancel_button", LocaleManager::text("currency_popup_cancel_button"),
                                   [this] { destroyScreen(); });
    _submit = UIUtil::createButton(content, "submit_button", LocaleManager::text("currency_popup_submit_button"), {});
    _submit->setEnabled(false);
    if (const auto ground = find<movie::DisplayObject>("bg_collider"))
        ground->add("click", movie::Listener(life(), [this] { destroyScreen(); }));
    _prepareResourceUI();
}

CurrencySet CityCurrencyPopupScreen::price() const {
    const auto& own = params<CityCurrencyPopupCreateParams>();
    if (own.currencySet) {
        CurrencySet coins;
        coins.setCurrency(CurrencySet::CurrencyType::cSoftC, own.currencySet->cSoftC().val);
        return coins;
    }
    const CityUnitPtr unit = CityWindows::city().cityDef.getUnit(own.cityUnit);
    if (!own.showUpgrade || !unit || !unit->unitType || !unit->unitType->nextLevel) return {};
    return (own.useCurrentUnitLevelCost ? unit->unitType : unit->unitType->nextLevel)->cost.cur;
}

void CityCurrencyPopupScreen::_prepareResourceUI() {
    const auto line = [this](int i) { return find("content/res" + std::to_string(i)); };
    for (int i = 1; i <= kMaxResourceLines; i++)
        if (const auto clip = line(i)) clip->setVisible(false);

    int used = 0;
    const auto showLine = [&](std::int64_t owned, std::int64_t needed, const char* icon) {
        if (needed <= 0) return;
        const MovieClipPtr clip = line(++used);
        if (!clip) return;
        clip->setVisible(true);
        UIUtil::setUIText(clip, "txt", std::to_string(owned) + " / " + std::to_string(needed));
        UIUtil::setUITextColor(clip, "txt", owned < needed ? movie::Color{1, 0, 0, 1} : movie::Color{1, 1, 1, 1});
        CityWindows::showPicture(UIUtil::findUIElem<movie::MovieClip>(clip, "icon"), icon);
    };
    const CurrencySet needed = price(), owned = CityWindows::city().currency().getCurrencySet(
                                            CommonDefs::instance()->currencyDef, ServerClock::getOffsetNowFrame());
    showLine(owned.cSoftC().val, needed.cSoftC().val, "UI/Popup.swf:IconCoin");
    showLine(owned.hardC().val, needed.hardC().val, "UI/Popup.swf:IconGem");
}

} // namespace ZOL
