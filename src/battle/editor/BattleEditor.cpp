#include "battle/editor/BattleEditor.h"

#include "battle/units/BattleMapDef.h"
#include "battle/units/BattleWaveDef.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "platform/engine/App.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"

#include <utility>

namespace ZOL {

using engine::Vector3;

namespace {

struct LayerButton {
    const char *name, *label;
    EditLayers::Bit layer;
};
constexpr LayerButton kLayerButtons[] = {{"layer_pblock", "path block", EditLayers::Path_Block},
                                         {"layer_patk", "path atk", EditLayers::Path_HintAtk},
                                         {"layer_pop", "path op", EditLayers::Path_HintOp},
                                         {"layer_pzone", "path zone", EditLayers::Path_Zone},
                                         {"layer_pdeployatk", "atk deploy", EditLayers::Path_DeployAtk},
                                         {"layer_pdeployop", "op deploy", EditLayers::Path_DeployOp},
                                         {"layer_unitatkrange", "atk range", EditLayers::Unit_AtkRadius},
                                         {"layer_unitatk", "unit atk", EditLayers::Unit_Atk},
                                         {"layer_unitop", "unit op", EditLayers::Unit_Op},
                                         {"layer_unitneutral", "unit neut", EditLayers::Unit_Neutral},
                                         {"layer_terrain", "terrain", EditLayers::Terrain},
                                         {"layer_ramp", "ramp", EditLayers::Ramp},
                                         {"layer_patrol", "patrol", EditLayers::Patrol},
                                         {"layer_areahint", "area hint", EditLayers::AreaHint}};

} // namespace

BattleEditor::BattleEditor(BattleEditorHost& host, MovieClipPtr rootEdit)
    : presets(*this), settings(*this), painting(*this), squads(*this), patrols(*this), _host(host),
      _rootEdit(std::move(rootEdit)) {
    presets.bind();
    settings.bind();
    squads.bind();
    patrols.bind();
    painting.bind();
    addButton("clear_btn", "clear", [this] {
        presets.askToDrop([this] {
            squads._clearSelectedSquadDef();
            _clearBattleDef();
        });
    });
    addButton("extra_btn", "extra", [this] { show("extra", true); });
    for (const char* window : {"layers", "extra"}) {
        addButton(std::string(window) + "/" + window + "_close", nullptr, [this, window] { show(window, false); });
        show(window, false);
    }
    bindLayers();
    _showPopup({});
    engine::App::mayQuit[this] = [this] {
        if (presets.isSaved()) return true;
        presets.askToDrop([this] {
            auto own = engine::App::mayQuit.extract(this);
            engine::App::close();
            engine::App::mayQuit.insert(std::move(own)); // somebody else may say no
        });
        return false;
    };
}

BattleEditor::~BattleEditor() { engine::App::mayQuit.erase(this); }

void BattleEditor::bindLayers() {
    for (const char* button : {"layers_btn", "patrol_panel/layers_btn", "path_edit_panel/layers_btn"})
        addButton(button, "layers", [this] { show("layers", true); });
    for (const LayerButton& row : kLayerButtons)
        addButton(std::string("layers/") + row.name, row.label, [this, &row] { _toggleEditVisLayer(row.layer); });
    _refreshEditLayerButtons();
}

// ---- what is edited

void BattleEditor::_updateBattleDef() {
    _host._updateBattleDef();
    squads.showSelection(); // the view has forgotten both
    patrols.showSelection();
}

void BattleEditor::_clearBattleDef() {
    _host._initNewBattleDef();
    _updateBattleDef();
    squads._clearSelectedSquadDef();
    _host._setSetupWave(0);
}

bool BattleEditor::canEdit() const {
    const ZOLBattle::BattleSim& sim = battle().getBattleSim();
    if (sim._started && sim._complete) battle().resetBattle();
    return !sim._started;
}

// ---- coming and going

void BattleEditor::_setEditMode() {
    if (!_host.getBattle()) return;
    if (presets.isListLoaded()) return _host._setScreenMode(BattleEditorHost::ScreenMode::Edit);
    _host._setScreenMode(BattleEditorHost::ScreenMode::None);
    _host._showLoadingUI(true, LocaleManager::text("editor_opens"));
    presets._retrievePresets(true);
}

void BattleEditor::onEditModeEntered() {
    _editState = EditState::Default;
    onSetupWaveChanged();
    squads._clearSelectedSquadDef();
}

void BattleEditor::onSetupWaveChanged() {
    squads._setSelectedSquadDefID(-1);
    patrols.resetPatrolIndexes();
    const auto shown = wave();
    if (!shown) return;
    _host._setupBattleMapEnv(shown->_mapDef->_mapEnvID);
    _host._setupBattleCamera(shown->_gridX, shown->_gridY);
}

void BattleEditor::onBackPressed() {
    if (_disableEditorInputHack) return;
    for (const char* window : {"layers", "extra"})
        if (const auto opened = clip(window); opened && opened->visible()) return opened->setVisible(false);
    switch (_editState) {
    case EditState::PathZoneReorder: return;
    case EditState::Path: return painting.finishBlockPressed();
    case EditState::PlaceUnit: return squads._onPlaceSquadEnd();
    default:
        if (squads.hasSelection()) return squads._clearSelectedSquadDef();
        if (patrols.isOpen()) return patrols._showPatrolPanel(false);
        presets.returnToPlayModeFromEditor();
    }
}

void BattleEditor::onUpdate() {
    UIUtil::updateArrowSelection(_pressTimes,
                                 [this](const std::string& key, int step) { _incrSettingsValue(key, step); });
    if (!wave()) return;
    presets.updateTexts();
    settings.updateTexts();
    painting.updateTexts();
    squads.updateTexts();
    patrols.updateTexts();
}

// ---- touches on the map

void BattleEditor::_checkEditTapInput(const Vector3& point) {
    if (_disableEditorInputHack || !wave()) return;
    switch (_editState) {
    case EditState::Default: return squads.select(point);
    case EditState::Path: painting._updateEditorBlockPaintInput(point); return;
    case EditState::PathZoneReorder: return painting._updateEditorPathZoneReorderInput(point);
    case EditState::PlaceUnit: return squads._updateEditorPlaceUnitInput(point);
    default: return patrols._checkEditTapInput(point);
    }
}

bool BattleEditor::_onEditInputDragBegin(const Vector3& point) {
    if (_disableEditorInputHack || !wave()) return false;
    switch (_editState) {
    case EditState::Default: return squads._onEditInputDragBegin(point);
    case EditState::Path: return painting.beginLine(point);
    case EditState::Patrol: return patrols._onEditPatrolNodeDragBegin(point);
    default: return false;
    }
}

void BattleEditor::_onEditInputDragging(const Vector3& point) {
    if (_disableEditorInputHack || !wave()) return;
    if (_editState == EditState::Default) squads._onEditInputDragging(point);
    if (_editState == EditState::Path) painting.continueLine(point);
    if (_editState == EditState::Patrol) patrols._onEditPatrolNodeDragging(point);
}

void BattleEditor::_onEditInputDragEnd(const Vector3& point) {
    if (_disableEditorInputHack || !wave()) return;
    if (_editState == EditState::Default) squads._onEditInputDragEnd(point);
    if (_editState == EditState::Path) painting.continueLine(point);
    if (_editState == EditState::Patrol) patrols._onEditPatrolNodeDragEnd(point);
}

void BattleEditor::onDragGivenUp() {
    squads.onDragGivenUp();
    patrols.onDragGivenUp();
}

// ---- panels

void BattleEditor::_asShowEditActionButtons(bool visible) {
    for (const char* button : {"place_unit_btn", "clear_btn", "start_btn", "load_preset_btn", "del_preset_btn",
                               "save_preset_btn", "path_btn", "layers_btn", "extra_btn", "patrol_btn", "rot_180_btn"})
        show(button, visible);
}

void BattleEditor::showEditParamsPanel(bool visible) { show("params_panel", visible); }

void BattleEditor::_showPopup(const std::string& text) {
    setText("popup/content/msg", text);
    show("popup", !text.empty());
}

void BattleEditor::_toggleEditVisLayer(std::int64_t layer) {
    _editVisLayers ^= layer;
    _refreshEditLayerButtons();
    battle().setEditVisLayers(_editVisLayers);
}

void BattleEditor::_refreshEditLayerButtons() {
    for (const LayerButton& row : kLayerButtons) mark(std::string("layers/") + row.name, _editVisLayers & row.layer);
}

// ---- buttons and arrows

void BattleEditor::addButton(const std::string& path, const char* label, Action action) {
    const MovieClipPtr holder = clip(path), inner = clip(path + "/btn");
    if (!holder) return Log::Error("Missing UI Button: " + path);
    mark(path, false);
    const std::string name = path.substr(path.rfind('/') + 1);
    UIUtil::keepButton(UIUtil::createButton(inner ? inner : holder, "",
                                            label ? LocaleManager::text(label) : std::string(),
                                            [this, name, action = std::move(action)] { onClick(name, action); }));
}

void BattleEditor::onClick(const std::string& name, const Action& action) {
    if (_disableEditorInputHack) return;
    Log::Info("BattleScreen onClick: " + name);
    action();
}

void BattleEditor::addArrows(const std::string& path, const std::string& key, Step step) {
    _steps[key] = std::move(step);
    for (const auto& [end, by] : {std::pair("_prev_btn", -1), std::pair("_next_btn", 1)}) {
        const MovieClipPtr arrow = clip(path + end);
        if (!arrow) continue;
        UIUtil::keepButton(
            UIUtil::createButtonPress(arrow, [this, key, by](Button::Animation animation, Button::Status) {
                _onArrowSelectionChanged(key, animation == Button::Animation::PRESSED, by);
            }));
    }
}

void BattleEditor::_onArrowSelectionChanged(const std::string& key, bool pressed, int step) {
    if (_disableEditorInputHack) return;
    UIUtil::onArrowSelectionChanged(key, pressed, step, _pressTimes,
                                    [this](const std::string& name, int by) { _incrSettingsValue(name, by); });
}

// ---- questions

void BattleEditor::ask(const std::string& heading, const std::string& body, unsigned answers,
                       std::function<void(unsigned answer)> onAnswer) {
    _enableInputHACK(false);
    PopupScreen::showMessage(heading, body,
                             whileAlive(this,
                                        [this, onAnswer = std::move(onAnswer)](unsigned answer) {
                                            _enableInputHACK(true);
                                            onAnswer(answer);
                                        }),
                             answers);
}

void BattleEditor::_enableInputHACK(bool enable) {
    _disableEditorInputHack = !enable;
    _pressTimes.clear();
    _rootEdit->mouseEnabled = _rootEdit->mouseChildren = enable;
}

} // namespace ZOL
