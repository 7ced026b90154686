#include "city/villagers/VillagerReviveScreen.h"

#include "city/activities/VillagerGenActivity.h"
#include "city/portraits/VillagerScreenUtil.h"
#include "city/state/CityContext.h"
#include "city/windows/CityWindows.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(VillagerReviveScreen);

std::shared_ptr<VillagerReviveScreen> VillagerReviveScreen::factory(City& city, const VillagerPtr& villager) {
    return UIUtil::createScreen<VillagerReviveScreen>("UI/Modal_CurrencyConfirm.swf:Modal_CurrencyConfirm", true,
                                                      {.city = &city, .villager = villager});
}

void VillagerReviveScreen::onMovieLoaded() {
    _villager = params<VillagerReviveScreenParams>().villager;
    const CityContext& context = *city().getContext();
    _genActivity = context.findActivityOfType<VillagerGenActivity>();
    const std::string price = std::to_string(CityWindows::coins(_villager->getReviveCost()));
    const auto words = ASObject::make({{"name", _villager->name}, {"cost", price}});

    for (const char* other : {"buymidhc_btn", "buyrighthc_btn", "buymidsc_btn"})
        UIUtil::setUIVisible(_movie, std::string("modal_content/") + other, false);
    UIUtil::setUITextMultiline(_movie, "modal_content/message/txt", true);
    const bool canRevive = context.canReviveVillager(_villager->id, true, _genActivity ? _genActivity->id : SGuid());
    UIUtil::setUIText(_movie, "modal_content/message/txt",
                      LocaleManager::text(canRevive ? "revive_villager_body" : "revive_villager_late", words.get()));
    _reviveButton = UIUtil::createButton(_movie, "modal_content/buyrightsc_btn",
                                         LocaleManager::text("revive_confirm_button"), [this] { onRevivePressed(); });
    _reviveButton->setCurrency(Button::Currency::CS);
    CityWindows::showPrice(*_reviveButton, _villager->getReviveCost());
    _reviveButton->setEnabled(canRevive);
    _rejectButton = UIUtil::createButton(_movie, "modal_content/negative_btn",
                                         LocaleManager::text("revive_reject_button"), [this] { onRejectPressed(); });
    reviveInputDelayTimer = cityDefs().villagerReviveInputDelay;
    for (Button* button : {_reviveButton.get(), _rejectButton.get()})
        button->setInteractive(reviveInputDelayTimer <= 0);
    openWindow(LocaleManager::text("revive_villager_heading", words.get()));
}

void VillagerReviveScreen::onUpdate(float dt) {
    if (!VillagerScreenUtil::isInCity(*_villager)) return destroyScreen();
    if (reviveInputDelayTimer <= 0 || (reviveInputDelayTimer -= dt) > 0) return;
    for (Button* button : {_reviveButton.get(), _rejectButton.get()}) button->setInteractive(true);
}

void VillagerReviveScreen::onRevivePressed() {
    if (VillagerScreenUtil::refuseWhileBlocked(*city().getContext())) return;
    _reviveButton->setEnabled(false); // he may be asked for money meanwhile
    city()
        .getContext()
        ->reviveVillager(_villager->id, _genActivity ? _genActivity->id : SGuid())
        ->always(whileAlive(this, [this] { close(); }));
}

void VillagerReviveScreen::onRejectPressed() {
    if (!_villager->gateUnit)
        city().getContext()->clearDeadVillager(_villager->id);
    else if (_genActivity)
        _genActivity->hireVillager(&city(), _villager, false);
    close();
}

} // namespace ZOL
