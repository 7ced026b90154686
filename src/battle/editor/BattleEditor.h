// The editor of battle maps and their presets. The battle's screen shows it instead of its play controls, and tells it
// of touches on the field:
//     const auto editor = std::make_shared<BattleEditor>(*this, find("root_edit"));
//     editor->_setEditMode();
// This class has what all its parts share: the panels, the buttons and arrows on them, questions, layers. Each part
// binds what its panels hold:
//     EditorPresets    maps that the server keeps: choosing, saving, deleting, playing
//     EditorSettings   waves and their settings, the map's size
//     EditorPainting   what is painted on the map's cells
//     EditorSquads     who stands on it from the start
//     EditorPatrols    the ways that some of them walk
#pragma once

#include "battle/editor/BattleEditorHost.h"
#include "battle/editor/EditState.h"
#include "battle/editor/EditorPainting.h"
#include "battle/editor/EditorPatrols.h"
#include "battle/editor/EditorPresets.h"
#include "battle/editor/EditorSettings.h"
#include "battle/editor/EditorSquads.h"
#include "platform/movie/MovieClip.h"
#include "platform/movie/TextField.h"
#include "ui/UIUtil.h"

#include <functional>
#include <map>
#include <memory>
#include <string>

namespace ZOL {

class BattleEditor : public std::enable_shared_from_this<BattleEditor> {
public:
    BattleEditor(BattleEditorHost& host, MovieClipPtr rootEdit);
    ~BattleEditor();
    BattleEditor(const BattleEditor&) = delete;
    BattleEditor& operator=(const BattleEditor&) = delete;

    // ---- for the screen
    void _setEditMode(); // opens it, when the presets' names are there
    void onEditModeEntered();
    void onSetupWaveChanged();
    void onBackPressed();
    void onUpdate(); // every frame while it is shown
    // Touches on the map, as points on the ground.
    void _checkEditTapInput(const engine::Vector3& point);
    bool _onEditInputDragBegin(const engine::Vector3& point); // whether it takes something along
    void _onEditInputDragging(const engine::Vector3& point);
    void _onEditInputDragEnd(const engine::Vector3& point);
    void onDragGivenUp(); // what was taken along goes back; what was painted stays

    // ---- for its parts: what is edited
    BattleEditorHost& host() const { return _host; }
    Battle& battle() const { return *_host.getBattle(); }
    ZOLBattle::BattleDef& def() const { return _host.battleDef(); }
    std::shared_ptr<ZOLBattle::BattleWaveDef> wave() const { return def().getWave(_host.setupWave()); }
    ZOLBattle::BattleState& setupState() const { return battle().getBattleSim().getSetupState(_host.setupWave()); }
    BattleVisDebug2D& vis() const { return *battle().vis2D(); }
    void _updateBattleDef(); // shows what was changed; choices stay
    void _clearBattleDef();  // begins an empty map
    bool canEdit() const;    // no battle runs; one that is over is reset

    // ---- states and panels
    EditState editState() const { return _editState; }
    void _setEditState(EditState state) { _editState = state; }
    void _asShowEditActionButtons(bool show);
    void showEditParamsPanel(bool show);
    void _showPopup(const std::string& text); // what is to be touched next; empty: nothing

    // ---- what panels hold. Paths lead from the editor's clip.
    using Action = std::function<void()>;
    MovieClipPtr clip(const std::string& path) const { return UIUtil::findUIElem<movie::MovieClip>(_rootEdit, path); }
    std::shared_ptr<movie::TextField> field(const std::string& path) const {
        return UIUtil::findUIElem<movie::TextField>(_rootEdit, path);
    }
    void show(const std::string& path, bool visible) const { UIUtil::setUIVisible(_rootEdit, path, visible); }
    void setText(const std::string& path, const std::string& text) const { UIUtil::setUIText(_rootEdit, path, text); }
    void mark(const std::string& button, bool selected) const { show(button + "/selected", selected); }
    // With that text, or without one. The button may be the child "btn" of the clip, beside its mark.
    void addButton(const std::string& path, const char* label, Action action);
    // Two arrows, `path` with "_prev_btn" and "_next_btn" behind it. Held ones go on.
    using Step = std::function<void(int step)>;
    void addArrows(const std::string& path, const std::string& key, Step step);
    void _incrSettingsValue(const std::string& key, int step) { _steps.at(key)(step); }

    // A question above everything. Until it is answered the editor takes no touches.
    void ask(const std::string& heading, const std::string& body, unsigned answers,
             std::function<void(unsigned answer)> onAnswer);
    void _enableInputHACK(bool enable);

    EditorPresets presets;
    EditorSettings settings;
    EditorPainting painting;
    EditorSquads squads;
    EditorPatrols patrols;

private:
    void bindLayers();
    void onClick(const std::string& name, const Action& action);
    void _onArrowSelectionChanged(const std::string& key, bool pressed, int step);
    void _toggleEditVisLayer(std::int64_t layer);
    void _refreshEditLayerButtons();

    BattleEditorHost& _host;
    const MovieClipPtr _rootEdit;
    EditState _editState = EditState::Default;
    std::int64_t _editVisLayers = EditLayers::kAll;
    bool _disableEditorInputHack = false;
    UIUtil::ArrowPresses _pressTimes;
    std::map<std::string, Step> _steps; // by setting
};

} // namespace ZOL
