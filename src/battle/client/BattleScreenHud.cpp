// Everything around the field.
#include "battle/client/BattleScreen.h"
#include "battle/editor/BattleEditor.h"
#include "battle/sim/CardDeck.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "platform/engine/Clock.h"
#include "player/UserManager.h"
#include "render/GameAudioManager.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace ZOL {

using movie::MovieClip;

static constexpr float kLastMinute = 60;

// ---- construction

void BattleScreen::onMovieLoaded() {
    useMovies(true);
    _rootEdit = find("root_edit");
    _rootPlayTop = find("root_play_top");
    _rootPlayBottom = find("root_play_bottom");
    _rootPlayCenter = find("root_play_center");
    UIUtil::setUIVisible(_movie, "mission_pvp", false);
    if (_rootPlayBottom) _rootPlayBottom->gotoAndStop("init");

    for (MovieClipPtr* layer : {&_battleUIRoot, &_unitsUIRoot}) {
        *layer = std::make_shared<MovieClip>();
        (*layer)->mouseEnabled = false;
        _movie->addChildAt(*layer, 0); // below everything else
    }
    _previewUnitName = std::make_unique<BattleUnitUI>();
    _previewUnitName->initSize(1, 1, true);
    _previewUnitName->updateUI({});
    initHand();

    _popupMessage = std::make_shared<MovieClip>("UI/Popup.swf:ScreenNotification");
    _popupMessage->mouseEnabled = _popupMessage->mouseChildren = false;
    _popupMessage->looping = false;
    _popupMessage->stopAll();
    _popupMessage->setVisible(false);
    _movie->addChild(_popupMessage);

    const auto hold = [this] { pause(); };
    _pauseButton = UIUtil::createButton(_rootPlayTop, "pause_btn", hold, hold);
    _backButton = UIUtil::createButton(_movie, "back_btn", [this] {
        if (_screenMode == ScreenMode::Play) return _backFromBattleButton();
        if (_screenMode == ScreenMode::Edit) _editor->onBackPressed();
    });
    for (const char* banner : {"defeat", "victory", "draw"})
        UIUtil::setUIText(_rootPlayCenter, std::string(banner) + "/label", LocaleManager::text(banner));
    _hideDebugControls();
    _resetPlayCenterUI();
}

// The top bar keeps the clock, the pause, and at times the objective.
void BattleScreen::_hideDebugControls() {
    for (int i = 0; _rootPlayTop && i < _rootPlayTop->childCount(); i++) {
        movie::DisplayObject& child = *_rootPlayTop->childAt(i);
        if (child.name.text() != "battle_time" && child.name.text() != "pause_btn") child.setVisible(false);
    }
    UIUtil::setUIVisible(_movie, "back_btn", false);
    UIUtil::setUIVisible(_rootPlayBottom, "debug_btn", false);
    UIUtil::setUIVisible(_rootPlayBottom, "debug_panel", false);
}

void BattleScreen::refreshScreenModeUI() {
    const bool play = _screenMode == ScreenMode::Play;
    for (const MovieClipPtr& part : {_rootEdit, find("back_btn")})
        if (part) part->setVisible(_screenMode == ScreenMode::Edit);
    for (const MovieClipPtr& root : {_rootPlayTop, _rootPlayBottom, _rootPlayCenter})
        if (root) root->setVisible(play);
    _resetPlayCenterUI();
}

void BattleScreen::_resetPlayCenterUI() {
    for (const char* banner :
         {"victory", "defeat", "draw", "wave", "battle_begin", "objective", "last_minute", "stars"})
        UIUtil::setUIVisible(_rootPlayCenter, banner, false);
    _showReplayBtn(false);
    updateObjectiveUI(_screenMode == ScreenMode::Play);
}

void BattleScreen::_showReplayBtn(bool show) { UIUtil::setUIVisible(_rootPlayCenter, "view_replay_btn", show); }

void BattleScreen::showOutcome(bool show) {
    _showVictoryUI(show && _result.won);
    _showDrawUI(show && !_result.won && _result.draw);
    _showDefeatUI(show && !_result.won && !_result.draw);
}

void BattleScreen::_resetUI() {
    _atkEnergybar->setChargeAmount(0, 1);
    _opEnergybar->setChargeAmount(0, 1);
    _resetCards();
    _resetPlayCenterUI();
    _resetUnitsUI();
    for (const char* part : {"op_energy_bar", "op_energy_title"})
        UIUtil::setUIVisible(_rootPlayTop, part, _debugLayers & EnemyEnergy);
}

// ---- frames

void BattleScreen::updateHud(ZOLBattle::BattleState& bstate) {
    updateHand(bstate);
    _updateStarsUI(bstate);
    _updatePlayDebugInfo();
    bool countDown = false;
    const auto time = static_cast<float>(bstate.getBattleDisplayTimeSecs(countDown));
    if (countDown) _updateBattleTimeUI(time, countDown);
    updateObjectiveUI(_battle->getBattleSim()._simState == ZOLBattle::BattleSim::SimState::Battle);
    if (!_args.pvp && !_args.eventMatchInfo) _pauseButton->setVisible(!isLesson());
}

// Against another player each star shows for a moment when it is won.
void BattleScreen::_updateStarsUI(const ZOLBattle::BattleState& bstate) {
    const auto clip = UIUtil::findUIElem<MovieClip>(_rootPlayCenter, "stars");
    if (!clip || !_args.scenario || _args.scenario->missionType != ZOLCore::BattleScenario::MissionType::PVP) return;
    const int stars = ZOLBattle::BattleState::getNumStars(bstate.getStarValueUser(_isAttacker()));
    if (stars > _curNumStarsAtk) {
        _starsUITime = 1;
        clip->gotoAndStop(stars + 1);
    }
    _curNumStarsAtk = stars;
    _starsUITime -= engine::Clock::frameTime();
    clip->setVisible(_starsUITime > 0);
}

// The clock blinks red once a second when time runs out.
void BattleScreen::_updateBattleTimeUI(float battleTime, bool countDown) {
    const int seconds = static_cast<int>(battleTime);
    const bool isRed = countDown && battleTime <= DataDefs::data()->battleDefs->hudTimeRedThreshold && seconds % 2 == 1;
    char text[16];
    std::snprintf(text, sizeof text, "%d:%02d", seconds / 60, seconds % 60);
    UIUtil::setUIText(_rootPlayTop, "battle_time/time_label/label", text);
    UIUtil::setUITextColor(_rootPlayTop, "battle_time/time_label/label",
                           isRed ? movie::Color(1, 0, 0) : movie::Color(1, 1, 1));
    const auto clock = UIUtil::findUIElem<MovieClip>(_rootPlayTop, "battle_time");
    if (clock && isRed && clock->currentLabel().text() == "init") clock->gotoAndPlay("pulse");
    if (clock && gamePaused) clock->stop();
    if (clock && !gamePaused && !clock->isPlaying() && clock->currentLabel().text() == "pulse") clock->play();
    playMusic(battleTime);
    _isLastMinute |= countDown && battleTime <= kLastMinute;
}

// Each piece begins when that many seconds are left, the last one once more when time is added after the end.
void BattleScreen::playMusic(float battleTime) {
    constexpr float kBattleMusicVolume = 0.75f;
    constexpr std::array musicTracks{"kMUCABattle", "kMUCA60secs"};
    constexpr std::array musicTrackStartPoints{180.0f, 60.0f};
    constexpr int kMusicTrackCount = musicTracks.size();
    const bool isAdded = battleTime > std::exchange(_lastBattleTimeAtUIUpdate, battleTime);
    if (isAdded && !std::exchange(_hasPlayedSuddenDeathMusic, true))
        _trackIndex = kMusicTrackCount - 1;
    else if (_trackIndex + 1 < kMusicTrackCount && battleTime <= musicTrackStartPoints[std::size_t(_trackIndex + 1)])
        _trackIndex++;
    else
        return;
    GameAudioManager::instance()->playMusic(musicTracks[std::size_t(_trackIndex)], kBattleMusicVolume);
}

// Counts down the seconds, begun ones too.
void BattleScreen::_showPreBattleElem(bool show, float timeRemain) {
    UIUtil::setUIVisible(_rootPlayCenter, "battle_begin", show);
    if (!show) return;
    const bool isWave = _args.scenario && _args.scenario->shouldShowWaveUI();
    const int seconds = static_cast<int>(std::ceil(timeRemain));
    UIUtil::setUIText(_rootPlayCenter, "battle_begin/label",
                      LocaleManager::text(isWave ? "battle_next_wave" : "battle_begins_in", {{"time", seconds}}));
    if (!isWave && std::exchange(_lastTimePlayedCountSound, seconds) != seconds) UiEvents::playSound("kCACountdown");
}

// ---- what is to be done

// How much each side has destroyed of the other one's.
void BattleScreen::updateRivals(const ZOLBattle::MissionState& mission) {
    const std::pair<const char*, int> sides[] = {{"ally", mission._opStats.buildingsLost()},
                                                 {"op", mission._atkStats.buildingsLost()}};
    for (std::size_t i = 0; i < 2; i++) {
        const auto& [name, kills] = sides[i];
        const int before = std::exchange(_shownKills[i], kills);
        if (before == kills) continue;
        const MovieClipPtr side = find("mission_pvp")->child<MovieClip>(name),
                           content = side->child<MovieClip>("content");
        UIUtil::setUIText(content, "objective_num_red", std::to_string(kills));
        if (before >= 0) {
            side->gotoAndPlay("bump");
            continue;
        }
        content->gotoAndStop(name);
        const Text& player = i == 0 ? UserManager::user->name : _args.eventMatchInfo->_opUserInfo._name;
        if (!player.empty()) UIUtil::setUIText(content, "side_name", LocaleManager::fromPlayer(player.view()));
        UIUtil::setUIText(_movie, "mission_pvp/objective_text", LocaleManager::text("pvp_ca_objective"));
    }
}

// Text and counter by the kind of mission.
void BattleScreen::updateObjectiveUI(bool show) {
    show = show && _battle && _battle->getBattleSim()._started; // before, it would be empty
    UIUtil::setUIVisible(_rootPlayTop, "mission", show && _args.scenario && !_args.eventMatchInfo);
    UIUtil::setUIVisible(_movie, "mission_pvp", show && _args.eventMatchInfo);
    if (!show) return;
    if (_args.eventMatchInfo) return updateRivals(_battle->getBattleSim().getCurState()._missionState);
    if (!_args.scenario) return;
    using Type = ZOLCore::BattleScenario::MissionType;
    const ZOLBattle::BattleState& state = _battle->getBattleSim().getCurState();
    const ZOLBattle::MissionState& mission = state._missionState;
    struct Row {
        const char *frame, *text;
        int done, all;
    };
    const auto row = [&]() -> std::optional<Row> {
        switch (_args.scenario->missionType) {
        case Type::Destroy:
        case Type::PVP: {
            const auto& theirs = _isAttacker() ? mission._opStats : mission._atkStats;
            return Row{"tank", "combat_objective_destroy", theirs._commandVehiclesDead, theirs._commandVehicleCount};
        }
        case Type::Waves:
            return Row{"survive", "combat_objective_waves",
                       std::clamp(mission._phaseIndex + 1, 1, std::max(1, mission._numberOfPhases)),
                       mission._numberOfPhases};
        case Type::Escort:
            return Row{"escort", "combat_objective_escort", mission._atkStats._escortsRescued,
                       _args.scenario->escortsTotal};
        default: return std::nullopt;
        }
    }();
    const auto content = UIUtil::findUIElem<MovieClip>(_rootPlayTop, "mission/content");
    const ObjectRef counts = row ? ASObject::make({{"val", row->done}, {"max", row->all}}) : nullptr;
    const std::string counter =
        row ? LocaleManager::text(std::string(row->text) + "_count", counts.get()) : std::to_string(state._deathCount);
    if (row && content) content->gotoAndStop(row->frame);
    if (std::exchange(_objectiveCounter, counter) == counter) return;
    UIUtil::setUIText(content, "objective_text", row ? LocaleManager::text(row->text) : "Deaths");
    UIUtil::setUIText(content, "objective_num", counter);
    if (const auto strip = UIUtil::findUIElem<MovieClip>(_rootPlayTop, "mission")) strip->gotoAndPlay("bump");
}

} // namespace ZOL
