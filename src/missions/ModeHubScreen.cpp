#include "missions/ModeHubScreen.h"

#include "client/Devices.h"
#include "missions/SpendingEvent.h"
#include "render/GameAudioManager.h"
#include "ui/LocaleManager.h"
#include "ui/PopupDefs.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <utility>

namespace ZOL {

void ModeHubScreen::initHub(Look look) {
    _look = std::move(look);
    keepMovie("UI/ComponentsCards_shared.swf");
    _backgroundAsset = HubKavelBackground::factory(_look.background);
    _updateSpendingEvent = announceSpendingEvent(find("btn_specialoffer"), _look.loop);
    _art = _movie->child<movie::MovieClip>("art");
    UIUtil::setUIVisible(_movie, "debug_button", false);
    if (const MovieClipPtr leader = find("char")) {
        leader->mouseEnabled = leader->mouseChildren = false;
        UIUtil::setUIText(leader, "txt", LocaleManager::text(_look.leaderName));
    }
    for (const auto& [clip, key] : _look.headers)
        UIUtil::setUIText(_movie, std::string("buttons/") + clip, LocaleManager::text(key));
}

Button& ModeHubScreen::addButton(Label label, std::function<void()> onClick, std::function<void()> onClickDisabled) {
    _buttons.push_back(UIUtil::createButton(find("buttons"), label.clip, LocaleManager::text(label.key),
                                            std::move(onClick), std::move(onClickDisabled)));
    return *_buttons.back();
}

void ModeHubScreen::addShutButtons(const std::vector<Label>& labels) {
    for (const Label& label : labels) addButton(label, {}, [this] { onUnfinishedFeature(); }).setEnabled(false);
}

void ModeHubScreen::openInstead(const ScreenPtr& screen) {
    if (!screen) return;
    addChild(screen);
    setShowScreen(false);
}

void ModeHubScreen::setShowScreen(bool show) {
    showScreen(show);
    if (_backgroundAsset) _backgroundAsset->SetVisible(show);
}

void ModeHubScreen::onUpdate(float) {
    if (_updateSpendingEvent) _updateSpendingEvent();
    letArtMove(ScreenManager::instance()->front() == this);
}

// Below a window each of its steps would be drawn for nobody, with all that lies above. Somebody may just have blinked:
// it rests as it began.
void ModeHubScreen::letArtMove(bool moves) {
    if (!_art || std::exchange(_artMoves, moves) == moves) return;
    if (moves)
        _art->playAll();
    else
        _art->rewindAll();
}

void ModeHubScreen::onNavFocusAdded() {
    setShowScreen(true);
    MainHudTopWrapper::show(*this, _look.loop, _look.hud);
    PopupDefs::instance()->enqueueUnseenPopups();
}

void ModeHubScreen::onChildDestroyed(BaseScreen& screen) {
    if (screen.isNavFocus() && !destroyed()) ScreenManager::instance()->setNavScreen(this);
}

void ModeHubScreen::onBackPressed() {
    UIUtil::ConfirmationPanelFormated(this, "Exit", "confirm_exit_message", [] { ClientCore::bridge().goToHome(); });
}

void ModeHubScreen::onDestroy() {
    GameAudioManager::instance()->fadeMusic();
    _updateSpendingEvent = {};
    _backgroundAsset.reset();
}

} // namespace ZOL
