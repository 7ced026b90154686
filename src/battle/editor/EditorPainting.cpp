#include "battle/editor/EditorPainting.h"

#include "battle/editor/BattleEditor.h"
#include "battle/units/BattleMapDef.h"
#include "battle/units/BattleWaveDef.h"
#include "platform/gestures/Input.h"
#include "ui/LocaleManager.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace ZOL {

using engine::Vector3;
using ZOLBattle::BattleMapDef, ZOLBattle::GridNode;

struct EditorPainting::PaintButton {
    const char *name, *label;
    int mode;
};
const std::vector<EditorPainting::PaintButton> EditorPainting::kPaintButtons{
    {"path_edit_panel/path_unwalkable_btn", "path block", GridNode::kGridFlag_Unwalkable},
    {"path_edit_panel/path_atk_btn", "path atk", GridNode::kGridFlag_PathHintAtk},
    {"path_edit_panel/path_op_btn", "path op", GridNode::kGridFlag_PathHintOp},
    {"path_edit_panel/path_zone_btn", "path zone", kPathEditMode_Zone},
    {"path_edit_panel/path_ter_btn", "terrain", kPathEditMode_Terrain},
    {"path_edit_panel/path_ramp_btn", "ramp", kPathEditMode_Ramp},
    {"path_edit_panel/deploy_atk_btn", "deploy atk", kPathEditMode_DeployAtk},
    {"path_edit_panel/deploy_op_btn", "deploy op", kPathEditMode_DeployOp},
    {"path_edit_panel/area_hint_btn", "area hint", kPathEditMode_AreaHint}};

static constexpr std::array kRampTypeFlags{GridNode::kGridFlag_RampPosY, GridNode::kGridFlag_RampNegY,
                                           GridNode::kGridFlag_RampPosX, GridNode::kGridFlag_RampNegX};
static constexpr std::array kRampTypeNames{"posY", "negY", "posX", "negX"};
static constexpr std::array kBlockerFlags{GridNode::kGridFlag_Unwalkable, GridNode::kGridFlag_LOS1,
                                          GridNode::kGridFlag_LOS2, GridNode::kGridFlag_LOS3};

void EditorPainting::bind() {
    _editor.addButton("path_btn", "path", [this] { pathBtnPressed(); });
    _editor.addButton("rot_180_btn", "180", [this] { rotateField180BtnPressed(); });
    for (const PaintButton& button : kPaintButtons)
        _editor.addButton(button.name, button.label, [this, &button] { pathTypePressed(button.mode); });
    _editor.addButton("path_edit_panel/clear_mode_btn", "erase mode", [this] { clearModeBtnPressed(); });
    _editor.addButton("path_edit_panel/clear_zone_btn", "clear zone", [this] { _clearZoneBtnPressed(); });
    _editor.addButton("path_edit_panel/order_zones_btn", "re-order", [this] { _reOrderZoneBtnPressed(); });

    const auto steps = [this](const char* key, int& value, int most) {
        _editor.addArrows(std::string("path_edit_panel/") + key, key, [this, &value, most](int step) {
            value = std::clamp(value + step, 0, most);
            highlight();
        });
    };
    steps("pzone", _curPathEditZone, BattleMapDef::kMaxPathZones - 1);
    steps("brush", _brushSize, kMaxBrushSize);
    steps("blkheight", _blkHeight, GridNode::kMaxBlockHeight);
    steps("terheight", _terHeight, GridNode::kMaxTerrainHeight);
    steps("ramp", _curRampType, static_cast<int>(kRampTypeFlags.size()) - 1);
    _editor.addArrows("path_edit_panel/deploy_elem/deploy", "deploy", [this](int step) {
        if (int* area = areaOf(_pathPaintMode)) *area = std::clamp(*area + step, 0, BattleMapDef::kMaxDeployAreas - 1);
        highlight();
    });
    showBlockPathBtns(false);
}

int* EditorPainting::areaOf(int mode) {
    switch (mode) {
    case kPathEditMode_DeployAtk: return &_curDeployAtkID;
    case kPathEditMode_DeployOp: return &_curDeployOpID;
    case kPathEditMode_AreaHint: return &_curAreaHintID;
    default: return nullptr;
    }
}

void EditorPainting::updateTexts() {
    if (_editor.editState() != EditState::Path) return;
    const auto write = [this](const char* name, const std::string& text) {
        _editor.setText(std::string("path_edit_panel/") + name + "_label/label", text);
    };
    write("pzone", std::to_string(_curPathEditZone));
    write("brush", std::to_string(_brushSize));
    write("blkheight", std::to_string(_blkHeight));
    write("terheight", std::to_string(_terHeight));
    write("ramp", LocaleManager::text(kRampTypeNames[static_cast<std::size_t>(_curRampType)]));
    if (const int* area = areaOf(_pathPaintMode)) write("deploy_elem/deploy", std::to_string(*area));
}

// ---- beginning and end

void EditorPainting::pathBtnPressed() {
    if (_editor.editState() == EditState::Path || !_editor.canEdit()) return;
    _editor.squads._clearSelectedSquadDef();
    _editor._setEditState(EditState::Path);
    _editor._asShowEditActionButtons(false);
    _editor.showEditParamsPanel(false);
    _pathPaintMode = GridNode::kGridFlag_Unwalkable;
    showBlockPathBtns(true);
}

void EditorPainting::pathTypePressed(int mode) {
    if (_editor.editState() == EditState::Path) _pathPaintMode = mode;
    updatePathEditModeBtnSelection();
}

void EditorPainting::finishBlockPressed() {
    _editor._setEditState(EditState::Default);
    _pathPaintMode = 0;
    _curPathEditZone = 0;
    _editor._asShowEditActionButtons(true);
    _editor.showEditParamsPanel(true);
    showBlockPathBtns(false);
    highlight();
}

void EditorPainting::showBlockPathBtns(bool show) {
    _editor.show("path_edit_panel", show);
    if (show) updatePathEditModeBtnSelection();
}

void EditorPainting::updatePathEditModeBtnSelection() {
    for (const PaintButton& button : kPaintButtons) _editor.mark(button.name, button.mode == _pathPaintMode);
    _editor.show("path_edit_panel/deploy_elem", areaOf(_pathPaintMode));
    _editor.setText(
        "path_edit_panel/deploy_elem/deploy_title",
        LocaleManager::text(_pathPaintMode == kPathEditMode_AreaHint ? "editor_hint_id" : "editor_deploy_id"));
    highlight();
}

// The view shows which cells belong to what is painted.
void EditorPainting::highlight() {
    const auto when = [this](int mode, int value) { return _pathPaintMode == mode ? value : -1; };
    _editor.battle().setSetupPathZone(when(kPathEditMode_Zone, _curPathEditZone));
    _editor.battle().setSetupDeployAreaID(when(kPathEditMode_DeployAtk, _curDeployAtkID),
                                          when(kPathEditMode_DeployOp, _curDeployOpID));
    _editor.battle().setSetupAreaHintID(when(kPathEditMode_AreaHint, _curAreaHintID));
}

void EditorPainting::clearModeBtnPressed() {
    _clearMode = !_clearMode;
    _editor.mark("path_edit_panel/clear_mode_btn", _clearMode);
}

// ---- strokes

bool EditorPainting::_updateEditorBlockPaintInput(const Vector3& point) {
    if (!paint(point)) return false;
    _editor._updateBattleDef();
    return true;
}

bool EditorPainting::beginLine(const Vector3& point) {
    _lastPoint = point;
    return _updateEditorBlockPaintInput(point);
}

void EditorPainting::continueLine(const Vector3& point) {
    const Vector3 way = point - _lastPoint;
    const int steps = std::max(1, static_cast<int>(std::ceil(way.length())));
    bool changed = false;
    for (int i = 1; i <= steps; i++)
        changed |= paint(_lastPoint + way * (static_cast<float>(i) / static_cast<float>(steps)));
    _lastPoint = point;
    if (changed) _editor._updateBattleDef();
}

// A square of cells; an even one reaches further to the right and to the near side.
bool EditorPainting::paint(const Vector3& point) {
    if (_pathPaintMode <= 0) return false;
    const int size = _pathPaintMode == kPathEditMode_Ramp ? 1 : _brushSize;
    const int left = static_cast<int>(std::floor(point.x)) - (size - 1) / 2;
    const int near = static_cast<int>(std::floor(point.z)) - size / 2;
    bool changed = false;
    for (int z = near; z < near + size; z++)
        for (int x = left; x < left + size; x++) changed |= paintCell(x, z);
    return changed;
}

bool EditorPainting::erases() const { return _clearMode || gestures::Input::isHeld(1); }

bool EditorPainting::paintCell(int x, int z) {
    const auto wave = _editor.wave();
    ZOLBattle::BattleState& state = _editor.setupState();
    const auto when = [this](int mode, int value) { return _pathPaintMode == mode ? value : -1; };
    if (_pathPaintMode == kPathEditMode_AreaHint) return wave->updateAreaHint(x, z, _curAreaHintID, !erases());
    if (areaOf(_pathPaintMode)) {
        const int atk = when(kPathEditMode_DeployAtk, _curDeployAtkID),
                  op = when(kPathEditMode_DeployOp, _curDeployOpID);
        if (!state.editorUpdateDeployArea(x, z, atk, op, !erases())) return false;
        wave->updateDeployArea(x, z, atk, op, !erases());
        return true;
    }
    const int zone = when(kPathEditMode_Zone, _curPathEditZone), height = when(kPathEditMode_Terrain, _terHeight);
    const int flag = _pathPaintMode == kPathEditMode_Ramp ? kRampTypeFlags[static_cast<std::size_t>(_curRampType)]
                     : _pathPaintMode == GridNode::kGridFlag_Unwalkable
                         ? kBlockerFlags[static_cast<std::size_t>(_blkHeight)]
                         : _pathPaintMode;
    if (erases()) {
        if (!state.editorTryClearGridFlag(x, z, flag, zone, height, true)) return false;
        wave->clearGridFlag(x, z, flag, zone, height);
    } else {
        if (!state.editorTrySetGridFlag(x, z, flag, zone, height, true)) return false;
        wave->setGridFlag(x, z, flag, zone, height);
    }
    return true;
}

// ---- the whole map

void EditorPainting::rotateField180BtnPressed() {
    _editor.def().debugRotateWave180(*DataDefs::data());
    _editor._updateBattleDef();
}

void EditorPainting::_clearZoneBtnPressed() {
    if (!_editor.setupState().clearPathZone(_curPathEditZone)) return;
    _editor.wave()->clearPathZone(_curPathEditZone);
    _editor._updateBattleDef();
}

// ---- new numbers for the zones, in the order in which they are touched

void EditorPainting::_reOrderZoneBtnPressed() {
    _reorderZoneList = _editor.wave()->_mapDef->calcZoneList();
    if (_reorderZoneList.size() < 2) return;
    _reorderMap.clear();
    _curReorderIdx = 0;
    askForZone();
    showBlockPathBtns(false);
    _editor._setEditState(EditState::PathZoneReorder);
}

void EditorPainting::askForZone() {
    _editor._showPopup(LocaleManager::text("editor_select_zone", {{"zone", _curReorderIdx}}));
}

void EditorPainting::_updateEditorPathZoneReorderInput(const Vector3& point) {
    const int zone =
        _editor.setupState().getPathZone(static_cast<int>(std::floor(point.x)), static_cast<int>(std::floor(point.z)));
    if (std::erase(_reorderZoneList, zone) == 0) return;
    _reorderMap[zone] = _curReorderIdx++;
    if (_reorderZoneList.size() > 1) return askForZone();
    _reorderMap[_reorderZoneList.front()] = _curReorderIdx; // the last one is clear
    endReorder();
}

void EditorPainting::endReorder() {
    _editor.wave()->_mapDef->reorderPathZones(_reorderMap);
    _editor._updateBattleDef();
    _editor._showPopup({});
    _editor._setEditState(EditState::Path);
    _pathPaintMode = 0;
    _curPathEditZone = 0;
    showBlockPathBtns(true);
}

} // namespace ZOL
