#include "battle/client/CombatPauseScreen.h"

#include "battle/client/BattleScreen.h"
#include "render/GameAudioManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(CombatPauseScreen);

std::shared_ptr<CombatPauseScreen> CombatPauseScreen::factory(BattleScreen& battleScreen) {
    const auto params = std::make_shared<CombatPauseScreenCreationParams>();
    params->parentBattleScreen = &battleScreen;
    return UIUtil::createScreen<CombatPauseScreen>("UI/Global_Settings.swf:Settings_Pause_CA", true, params);
}

void CombatPauseScreen::onMovieLoaded() {
    _volumes = std::make_unique<VolumeBars>(find("audio"));
    forfeitButton = UIUtil::createButton(
        find("btn_quit"), [this] { _onForfeitPressed(); }, {}, LocaleManager::text("combat_pause_forfeit"));
    _resumeButton = UIUtil::createButton(
        find("btn_resume"), [this] { onBackPressed(); }, {}, LocaleManager::text("s_pause_resume"));
    wrapInTemplateModal(LocaleManager::text("combat_pause_header"), [this] { onBackPressed(); });
    show();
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
