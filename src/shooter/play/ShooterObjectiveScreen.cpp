#include "shooter/play/ShooterObjectiveScreen.h"

#include "shooter/play/ShooterScreen.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(ShooterObjectiveScreen);

void ShooterObjectiveScreen::onMovieLoaded() {
    _start = UIUtil::createButton(_movie, "c_bot/start_btn", "START", [this] { _onStartClicked(); });
    for (const char* text : {"c_top/t_objective", "c_top/t_objective_desc"}) UIUtil::setUIText(_movie, text, "");
}

void ShooterObjectiveScreen::init(ShooterScreen& parentScreen) {
    parentShooterScreen = &parentScreen;
    const auto& campaign = parentScreen.campaignDef();
    if (!campaign) return;
    UIUtil::setUIText(_movie, "c_top/t_objective", LocaleManager::text(campaign->id));
    UIUtil::setUIText(_movie, "c_top/t_objective_desc", parentScreen.objectiveText());
}

void ShooterObjectiveScreen::_onStartClicked() {
    destroyScreen();
    if (parentShooterScreen) parentShooterScreen->initShooter();
}

} // namespace ZOL
