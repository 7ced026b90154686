#include "battle/client/CombatPauseScreen.h"

#include "battle/client/BattleScreen.h"
#include "render/GameAudioManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(CombatPauseScreen);

std::shared_ptr<CombatPauseScreen> CombatPauseScreen::factory(BattleScreen& battleScreen) {
    return UIUtil::createScreen<CombatPauseScreen>(
        "UI/Global_Settings.swf:Settings_Pause_CA", true,
        CombatPauseScreenCreationParams{.parentBattleScreen = &battleScreen});
}

void CombatPauseScreen::onMovieLoaded() {
    _volumes = std::make_unique<VolumeBars>(find("audio"));
    forfeitButton = UIUtil::createButton(_movie, "btn_quit", LocaleManager::text("combat_pause_forfeit"),
                                         [this] { _onForfeitPressed(); });
    _resumeButton =
        UIUtil::createButton(_movie, "btn_resume", LocaleManager::text("s_pause_resume"), [this] { onBackPressed(); });
    openWindow(LocaleManager::text("combat_pause_header"));
    GameAudioManager::instance()->pauseSoundGroup("music", true);
}

void CombatPauseScreen::enableForfeit(bool enable) {
    if (forfeitButton) forfeitButton->setEnabled(enable);
}

void CombatPauseScreen::resume() {
    BattleScreen* battle = params<CombatPauseScreenCreationParams>().parentBattleScreen;
    if (!battle || battle->destroyed()) return;
    battle->pauseScreen(false);
    battle->gamePaused = false;
}

void CombatPauseScreen::onBackPressed() {
    resume();
    TemplateModalScreen::onBackPressed();
}

void CombatPauseScreen::_onForfeitPressed() {
    BattleScreen* battle = params<CombatPauseScreenCreationParams>().parentBattleScreen;
    const bool plays = battle && battle->screenMode() == BattleScreen::ScreenMode::Play;
    resume(); // where the battle's screen stays, it goes on
    if (plays) battle->_backFromBattleButton();
    destroyScreen();
}

void CombatPauseScreen::onDestroy() {
    if (GameAudioManager* audio = GameAudioManager::instance()) audio->pauseSoundGroup("music", false);
}

} // namespace ZOL
