// For developers, in a screen that was opened with {"isDebug": true}: the battle's speed, its start anew, and a panel
// of layers that show what players don't see.
#include "battle/client/BattleScreen.h"
#include "battle/sim/BattleUnit.h"
#include "core/Date.h"
#include "core/Log.h"
#include "defs/BattleTiming.h"
#include "render/camera/GameCamera.h"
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
    {"dbg_opcards", "OP CARDS", {BattleScreen::OpCards}},
    {"dbg_log", "LOG", {BattleScreen::BotLog}},
    {"dbg_opgroups", "OP GRPS", {BattleScreen::OpTargetGroups}},
    {"dbg_atkgroups", "ATK GRPS", {BattleScreen::AtkTargetGroups}},
    {"dbg_atkdeploy", "ATK DEPLOY", {BattleScreen::AtkDeploy}},
    {"dbg_atkdelay", "ATK DELAY", {BattleScreen::AtkDelay}},
    {"dbg_pathhints", "PATH HINTS", {BattleScreen::PathHints}},
    {"dbg_enemyenergy", "ENEMY BAR", {BattleScreen::EnemyEnergy}},
    {"dbg_deathcounter", "DEATH CNT", {BattleScreen::DeathCounter}},
    {"dbg_atkdamage", "ATK DMG", {BattleScreen::AttackDamage}},
    {"dbg_opdamage", "OP DMG", {BattleScreen::OpDamage}},
    {"dbg_mapgrid", "MAP GRID", {BattleScreen::MapGrid}},
    {"dbg_vis1", "VIS ANIM", {BattleScreen::ShowAnimName}},
    {"dbg_vis2", "VIS UNIT", {BattleScreen::ShowUnitName, BattleScreen::ShowDebugAOE}}};

void BattleScreen::createDebugControls() {
    const MovieClipPtr panel = find("root_play_bottom/debug_panel");
    const auto add = [](const MovieClipPtr& root, const char* path, UIUtil::Click click, const std::string& label) {
        UIUtil::keepButton(UIUtil::createButton(root, path, std::move(click), {}, label));
        UIUtil::setUIVisible(root, path, true);
    };
    _speedButton = UIUtil::createButton(
        _rootPlayTop, "spd_btn", [this] { speedBtnPressed(); }, {}, "X1");
    _speedButton->setVisible(true);
    add(
        _rootPlayTop, "restart_battle_btn",
        [this] {
            if (_dbgSimReplay) return _dbgSimReplay->startPlayback();
            resetBattleBtnPressed();
            startBtnPressed(Date::currentTimeMillis());
        },
        "RESTART");
    add(
        _rootPlayBottom, "debug_btn", [this] { _showDebugPanel(true); }, "DEBUG");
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

// ---- layers

void BattleScreen::_enableDebugLayer(int layer, bool enable) {
    _debugLayers = enable ? _debugLayers | layer : _debugLayers & ~layer;
    _refreshDebugLayerButtons();
    if (_battle) _battle->setDebugLayers(_debugLayers);
    if (layer == EnemyEnergy)
        for (const char* part : {"op_energy_bar", "op_energy_title"}) UIUtil::setUIVisible(_rootPlayTop, part, enable);
    if (layer == BotLog) UIUtil::setUIVisible(_rootPlayTop, "play_debug_info", enable);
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

// ---- what is read

void BattleScreen::_updatePlayDebugInfo() {
    if (!(_debugLayers & BotLog)) return;
    const auto number = [](float value) { return std::to_string(static_cast<int>(std::lround(value))); };
    std::string info = "height: " + number(_targetCamHeight) + ", rot: " + number(_targetCamRotEuler.x) +
                       ", fov: " + number(_targetCamFOV);
    if (_args.eventMatchInfo && !_args.eventMatchInfo->_opUserInfo._aiShift.isNull())
        info += ", AIShift: " + _args.eventMatchInfo->_opUserInfo._aiShift.str();
    const ZOLBattle::BattleSim& sim = _battle->getBattleSim();
    info += "\nrband: " + (sim._runParams._rband * Fix64(100)).ToString("0.0");
    UIUtil::setUIText(_rootPlayTop, "play_debug_info/cam_info", info);

    constexpr int kMaxDebugInfoLines = 8;
    std::string lines;
    int count = 0;
    const auto& entries = sim._dbgLog._logEntries;
    for (auto entry = entries.rbegin(); entry != entries.rend() && count < kMaxDebugInfoLines; ++entry, ++count) {
        const float time = Battle::convBattleTimeSecs(entry->_frame);
        char clock[24];
        std::snprintf(clock, sizeof clock, "%d:%05.2f", static_cast<int>(time) / 60, std::fmod(time, 60.0f));
        lines += std::string(clock) + " - " + entry->_s + "\n";
    }
    UIUtil::setUIText(_rootPlayTop, "play_debug_info/log_info", lines);
}

} // namespace ZOL
