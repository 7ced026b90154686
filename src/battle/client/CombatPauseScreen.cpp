#include "battle/client/CombatPauseScreen.h"

#include "battle/client/BattleScreen.h"
#include "render/GameAudioManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(CombatPauseScreen);

static constexpr const char* kPausedSounds[] = {GameAudioManager::kSoundGroup_Music, "SFX/battle"};

std::shared_ptr<CombatPauseScreen> CombatPauseScreen::factory(BattleScreen& battleScreen) {
    return UIUtil::createScreen<CombatPauseScreen>(
        "UI/Global_Settings.swf:Settings_Pause_CA", true,
        CombatPauseScreenCreationParams{.parentBattleScreen = &battleScreen});
}

void CombatPauseScreen::onMovieLoaded() {
    MissionPauseScreen::onMovieLoaded();
    for (const char* group : kPausedSounds) GameAudioManager::instance()->pauseSoundGroup(group, true);
}

void CombatPauseScreen::onDestroy() {
    if (GameAudioManager* audio = GameAudioManager::instance())
        for (const char* group : kPausedSounds) audio->pauseSoundGroup(group, false);
}

void CombatPauseScreen::resumeMission() {
    BattleScreen* battle = params<CombatPauseScreenCreationParams>().parentBattleScreen;
    if (!battle || battle->destroyed()) return;
    battle->pauseScreen(false);
    battle->gamePaused = false;
}

void CombatPauseScreen::forfeitMission() {
    BattleScreen* battle = params<CombatPauseScreenCreationParams>().parentBattleScreen;
    const bool plays = battle && battle->screenMode() == BattleScreen::ScreenMode::Play;
    resumeMission(); // where the battle's screen stays, it goes on
    if (plays) battle->_backFromBattleButton();
}

CostSet CombatPauseScreen::paidForMission() const {
    const BattleScreen* battle = params<CombatPauseScreenCreationParams>().parentBattleScreen;
    return battle ? battle->cost() : CostSet();
}

} // namespace ZOL
