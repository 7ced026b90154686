#include "battle/editor/EditorSettings.h"

#include "battle/editor/BattleEditor.h"
#include "battle/units/BattleMapDef.h"
#include "battle/units/BattleWaveDef.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/BattleEnv.h"
#include "defs/BattleMode.h"
#include "defs/CardDefs.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"

#include <algorithm>

namespace ZOL {

using ZOLBattle::BattleMapDef, ZOLBattle::BattleWaveDef;

// ---- lists

// All that have such an id, but for the one that stands for none already.
template<class List>
static std::vector<std::string> idsOf(const List& defs, const char* none) {
    std::vector<std::string> ids{none};
    for (const auto& def : defs)
        if (def->id != none) ids.push_back(def->id);
    return ids;
}

std::vector<EditorSettings::Choice> EditorSettings::choices() const {
    constexpr const char *kNone = "_none_", *kDefault = "default";
    using Wave = BattleWaveDef;
    const ZOLCore::DataSet& data = *DataDefs::data();
    const auto& defs = *data.battleDefs;
    return {
        {"script",
         "extra/script",
         {kNone},
         [](const Wave& w) { return w.getScript(); },
         [](Wave& w, Text id) { w.setScript(std::move(id)); }},
        {"btlMode", "extra/btlmode", idsOf(defs.battleModes, kDefault),
         [](const Wave& w) { return w.getBattleModeID(); }, [](Wave& w, Text id) { w.setBattleModeID(std::move(id)); }},
        {"map", "extra/map", idsOf(defs.battleEnvs, kDefault), [](const Wave& w) { return w._mapDef->_mapEnvID; },
         [](Wave& w, Text id) { w._mapDef->_mapEnvID = std::move(id); }},
        {"aideck", "extra/aideck", idsOf(data.cardDefs->cardDeckDefsList, kNone),
         [](const Wave& w) { return w.getAIDeckID(); }, [](Wave& w, Text id) { w.setAIDeck(std::move(id)); }},
        {"btree", "extra/btree", idsOf(defs.battleBTreeDefsList, kNone), [](const Wave& w) { return w.getBTree(); },
         [](Wave& w, Text id) { w.setBTree(std::move(id)); }},
    };
}

// Of the first one for null and for what isn't there.
static int _findListIdx(const Text& value, const std::vector<std::string>& list) {
    const auto found = std::ranges::find(list, value.view());
    return found == list.end() ? 0 : static_cast<int>(found - list.begin());
}

void EditorSettings::choose(const Choice& choice, int step) {
    const auto wave = _editor.wave();
    const int place = _findListIdx(choice.get(*wave), choice.entries);
    const int next = std::clamp(place + step, 0, static_cast<int>(choice.entries.size()) - 1);
    choice.set(*wave, next == 0 ? Text() : Text(choice.entries[static_cast<std::size_t>(next)]));
    _editor._updateBattleDef();
    if (choice.key == std::string_view("map")) _editor.host()._setupBattleMapEnv(wave->_mapDef->_mapEnvID);
}

// ---- binding

void EditorSettings::bind() {
    _choices = choices();
    for (const Choice& choice : _choices)
        _editor.addArrows(choice.path, choice.key, [this, &choice](int step) { choose(choice, step); });
    _editor.addArrows("params_panel/grid_x", "gridX", [this](int step) { _changeGridSize(step, 0); });
    _editor.addArrows("params_panel/grid_y", "gridY", [this](int step) { _changeGridSize(0, step); });
    _editor.addArrows("params_panel/wave", "wave", [this](int step) {
        const int wave = std::clamp(_editor.host().setupWave() + step, 0, _editor.def().numWaves() - 1);
        _editor._updateBattleDef(); // or the former wave would stay laid out
        _editor.host()._setSetupWave(wave);
    });
    _editor.addButton("params_panel/wave_cnt_prev_btn", nullptr, [this] { askWaveCount("editor_remove_wave", -1); });
    _editor.addButton("params_panel/wave_cnt_next_btn", nullptr, [this] { askWaveCount("editor_add_wave", 1); });
}

void EditorSettings::updateTexts() {
    const auto wave = _editor.wave();
    const auto number = [this](const char* label, int value) { _editor.setText(label, std::to_string(value)); };
    number("params_panel/grid_x_label/label", wave->_gridX);
    number("params_panel/grid_y_label/label", wave->_gridY);
    number("params_panel/wave_label/label", _editor.host().setupWave() + 1);
    number("params_panel/wave_cnt_label/label", _editor.def().numWaves());
    for (const Choice& choice : _choices) {
        const Text id = choice.get(*wave);
        _editor.setText(std::string(choice.path) + "_label/label", id.isNull() ? choice.entries.front() : id.str());
    }
}

// ---- waves

// As large as a battle can be.
void EditorSettings::_changeGridSize(int stepX, int stepY) {
    const auto wave = _editor.wave();
    const int width = std::clamp(wave->_gridX + stepX, 1, BattleMapDef::kMaxSide);
    const int depth = std::clamp(wave->_gridY + stepY, 1, BattleMapDef::kMaxSide);
    if (width * depth > BattleMapDef::kMaxCells) return;
    wave->setGridSize(width, depth);
    _editor._updateBattleDef();
    _editor.host()._setupBattleCamera(width, depth);
}

void EditorSettings::_changeWaveCount(int count) {
    constexpr int kMostWaves = 100, kWidth = 18, kDepth = 30;
    ZOLBattle::BattleDef& def = _editor.def();
    const int before = def.numWaves();
    def.setNumWaves(std::clamp(count, 1, kMostWaves));
    for (int w = before; w < def.numWaves(); w++) def.getWave(w)->setGridSize(kWidth, kDepth);
    _editor._updateBattleDef();
    if (_editor.host().setupWave() >= def.numWaves()) _editor.host()._setSetupWave(def.numWaves() - 1);
}

void EditorSettings::askWaveCount(const char* heading, int step) {
    _editor.ask(LocaleManager::text(heading), LocaleManager::text("editor_sure"),
                PopupScreen::kShowYesButton | PopupScreen::kShowNoButton, [this, step](unsigned answer) {
                    if (answer == PopupScreen::kActionYes) _changeWaveCount(_editor.def().numWaves() + step);
                });
}

} // namespace ZOL
