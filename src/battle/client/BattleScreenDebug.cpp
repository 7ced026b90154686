// For developers, in a screen that was opened with {"isDebug": true}, and in every battle of a game that was started
// for them. The battle's speed, its start anew, the editor of its map, and a panel of layers that show what players
// don't see.
#include "battle/client/BattleScreen.h"
#include "battle/editor/BattleEditor.h"
#include "battle/sim/BattleUnit.h"
#include "core/Date.h"
#include "core/Log.h"
#include "defs/BattleTiming.h"
#include "platform/engine/Clock.h"
#include "player/UserManager.h"
#include "render/camera/GameCamera.h"
#include "render/fx/DebugLines.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

#include <array>
#include <cstdio>

namespace ZOL {

using movie::MovieClip;

namespace {

struct LayerButton {
    const char *name, *label;
    std::array<int, 2> layers; // the second one has no button of its own
};

} // namespace

static constexpr LayerButton kLayerButtons[] = {
    {"dbg_opcards", "op cards", {BattleScreen::OpCards}},
    {"dbg_log", "log", {BattleScreen::BotLog}},
    {"dbg_opgroups", "op grps", {BattleScreen::OpTargetGroups}},
    {"dbg_atkgroups", "atk grps", {BattleScreen::AtkTargetGroups}},
    {"dbg_atkdeploy", "atk deploy", {BattleScreen::AtkDeploy}},
    {"dbg_atkdelay", "atk delay", {BattleScreen::AtkDelay}},
    {"dbg_pathhints", "path hints", {BattleScreen::PathHints}},
    {"dbg_enemyenergy", "enemy bar", {BattleScreen::EnemyEnergy}},
    {"dbg_deathcounter", "death cnt", {BattleScreen::DeathCounter}},
    {"dbg_atkdamage", "atk dmg", {BattleScreen::AttackDamage}},
    {"dbg_opdamage", "op dmg", {BattleScreen::OpDamage}},
    {"dbg_mapgrid", "map grid", {BattleScreen::MapGrid}},
    {"dbg_vis1", "vis anim", {BattleScreen::ShowAnimName}},
    {"dbg_vis2", "vis unit", {BattleScreen::ShowUnitName, BattleScreen::ShowDebugAOE}}};

static constexpr int kMaxDebugInfoLines = 8;

void BattleScreen::createDebugControls() {
    const MovieClipPtr panel = find("root_play_bottom/debug_panel");
    const auto add = [](const MovieClipPtr& root, const char* path, UIUtil::Click click, const std::string& label) {
        UIUtil::keepButton(UIUtil::createButton(root, path, LocaleManager::text(label), std::move(click)));
        UIUtil::setUIVisible(root, path, true);
    };
    _speedButton = UIUtil::createButton(_rootPlayTop, "spd_btn", "X1", [this] { speedBtnPressed(); });
    _speedButton->setVisible(true);
    add(
        _rootPlayTop, "restart_battle_btn",
        [this] {
            if (_dbgSimReplay) return _dbgSimReplay->startPlayback();
            resetBattleBtnPressed();
            _isTriedAgain = true;
            startBtnPressed(Date::currentTimeMillis());
        },
        "restart");
    _editor = std::make_shared<BattleEditor>(*this, _rootEdit);
    add(
        _rootPlayTop, "edit_btn",
        [this] {
            _dbgSimReplay = nullptr;
            _editor->_setEditMode();
        },
        "edit");
    DebugLines::showDebugOnly(true);
    add(
        _rootPlayCenter, "view_replay_btn", [this] { viewReplayBtnPressed(); }, "replay");
    add(
        panel, "dbg_verify/btn", [this] { verifyDeterminism(); }, "dbg verify");
    add(
        panel, "dbg_recorded/btn", [this] { _startDebugSimReplay(); }, "dbg recorded");
    for (const char* button : {"dbg_verify", "dbg_recorded"})
        UIUtil::setUIVisible(panel, std::string(button) + "/selected", false);
    _showReplayBtn(false);
    add(
        _rootPlayBottom, "debug_btn", [this] { _showDebugPanel(true); }, "dbg");
    add(panel, "debug_close", [this] { _showDebugPanel(false); }, {});
    for (const LayerButton& row : kLayerButtons) {
        const auto holder = panel->child<MovieClip>(row.name);
        if (!holder) {
            Log::Error(std::string("Missing UI Button: ") + row.name);
            continue;
        }
        add(
            holder, "btn",
            [this, &row] {
                for (const int layer : row.layers)
                    if (layer) _enableDebugLayer(layer, !(_debugLayers & layer));
            },
            row.label);
    }
    _refreshDebugLayerButtons();
}

void BattleScreen::_showDebugPanel(bool show) { UIUtil::setUIVisible(_rootPlayBottom, "debug_panel", show); }

void BattleScreen::speedBtnPressed() {
    constexpr std::array kVisMultSet{1, 2, 4, 8};
    _visSpeedMultIdx = (_visSpeedMultIdx + 1) % kVisMultSet.size();
    const int speed = kVisMultSet[_visSpeedMultIdx];
    if (_battle) _battle->setTimeScale(static_cast<float>(speed));
    if (_dbgSimReplay) _dbgSimReplay->setTimeScale(static_cast<float>(speed));
    _speedButton->setText("X" + std::to_string(speed));
}

bool BattleScreen::isTrial() const {
    return _editor && !_args.pvp && (_isTriedAgain || (!_args.eventMatchInfo && !campaignDef()));
}

void BattleScreen::showTrialEnd(const ZOLBattle::BattleResult& result) {
    UIUtil::setUIVisible(_movie, "back_btn", true);
    _result = result;
    _showResultsScreen = false; // the outcome stays instead
    showOutcome(true);
    _showReplayBtn(true);
}

// ---- the editor

void BattleScreen::_setupBattleMapEnv(const Text& mapEnv) {
    const auto map = _resources->_setupBattleMapEnv(mapEnv);
    _camera->setMap(map);
    _enableDebugLayer(PathHints, !map || map->dbgPaths);
}

// Another map than the one that was opened has nothing to do with its mission.
void BattleScreen::playPreset(const std::string& preset) {
    if (_args.preset.view() != preset) {
        _args.preset = Text(preset);
        _args.scenario = nullptr;
        _args.campaignMissionID = {};
    }
    _showLoadingUI(false);
    _setScreenMode(ScreenMode::Play);
    _isTriedAgain = true;
    startBtnPressed(Date::currentTimeMillis());
}

// ---- layers

void BattleScreen::_enableDebugLayer(int layer, bool enable) {
    _debugLayers = enable ? _debugLayers | layer : _debugLayers & ~layer;
    _refreshDebugLayerButtons();
    if (_battle) _battle->setDebugLayers(_debugLayers);
    if (layer == EnemyEnergy)
        for (const char* part : {"op_energy_bar", "op_energy_title"}) UIUtil::setUIVisible(_rootPlayTop, part, enable);
    if (layer == BotLog && _battle) _battle->getBattleSim()._dbgLog._maxEntries = enable ? kMaxDebugInfoLines : 0;
    UIUtil::setUIVisible(_rootPlayTop, "play_debug_info", _debugLayers & (BotLog | DeathCounter));
    if (layer == OpCards) UIUtil::setUIVisible(_rootPlayTop, "op_deck", enable);
}

void BattleScreen::_refreshDebugLayerButtons() {
    for (const LayerButton& row : kLayerButtons)
        UIUtil::setUIVisible(_rootPlayBottom, std::string("debug_panel/") + row.name + "/selected",
                             _debugLayers & row.layers[0]);
}

// Over a unit, what it plays or who it is.
std::string BattleScreen::debugNameOf(const ZOLBattle::BattleUnit& unit) const {
    const VisUnit2D* view = _debugLayers & ShowAnimName ? _battle->vis2D()->getVisUnit(&unit) : nullptr;
    const auto player = view && view->model() ? view->model()->modelAnimInstance() : nullptr;
    if (player && player->hasPrimaryAnim()) return player->primaryAnimName();
    return _debugLayers & ShowUnitName ? unit.ToString() : "";
}

// The damage that each side does is seen on the other one.
bool BattleScreen::showDebugInfo(BattleUnitUI& bar, const ZOLBattle::BattleUnit& unit) {
    constexpr float kShown = 1;
    const int layer = ZOLBattle::BattleUnit::isAttacker(unit._flags) ? OpDamage : AttackDamage;
    const int health = static_cast<int>(unit._health);
    Loss& loss = _losses.try_emplace(unit._idkey, Loss{health}).first->second;
    if (loss.time <= 0) loss.lost = 0;
    if (health < loss.health) {
        loss.lost += loss.health - health;
        loss.time = kShown;
    }
    loss.health = health;
    loss.time -= engine::Clock::frameTime();
    const std::string damage =
        loss.lost > 0 && (_debugLayers & layer) ? "-" + std::to_string(loss.lost) : std::string();
    const std::string name = debugNameOf(unit);
    if (name.empty() && damage.empty()) return false;
    name.empty() ? bar.showInfo(damage, "") : bar.showInfo(name, damage);
    return true;
}

// ---- what is read

void BattleScreen::_updatePlayDebugInfo() {
    if (!(_debugLayers & (BotLog | DeathCounter))) return;
    ZOLBattle::BattleSim& sim = _battle->getBattleSim();
    std::string info;
    if (_debugLayers & DeathCounter) info = "deaths: " + std::to_string(sim.getCurState()._deathCount) + "\n";
    if (_debugLayers & BotLog) {
        const auto percent = [](Fix64 value) { return (value * Fix64(100)).ToString("0.0"); };
        info += _camera->describe();
        if (_args.eventMatchInfo && !_args.eventMatchInfo->_opUserInfo._aiShift.isNull())
            info += ", AIShift: " + _args.eventMatchInfo->_opUserInfo._aiShift.str();
        const ZOLCore::RBandStore& store = UserManager::user->rbandStore;
        info += "\nrband-cur: " + percent(sim._runParams._rband) + " rband-gbl: " + percent(store._rbandGlobal) +
                ", win: " + std::to_string(store._winStreak) +
                ", loseCmd: " + std::to_string(store._loseStreakCmdTower) +
                ", loseTime: " + std::to_string(store._loseStreakTimeOver);
    }
    UIUtil::setUIText(_rootPlayTop, "play_debug_info/cam_info", info);

    std::string lines;
    const auto& entries = sim._dbgLog._logEntries;
    for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry) { // the newest one first
        const auto hundredths = static_cast<int>(Battle::convBattleTimeSecs(entry->_frame) * 100);
        char clock[24];
        std::snprintf(clock, sizeof clock, "%d:%02d:%02d", hundredths / 6000, hundredths / 100 % 60, hundredths % 100);
        lines += std::string(clock) + " - " + entry->_s + "\n";
    }
    UIUtil::setUIText(_rootPlayTop, "play_debug_info/log_info", lines);
}

} // namespace ZOL
