#include "battle/editor/EditorPatrols.h"

#include "battle/editor/BattleEditor.h"
#include "battle/units/BattleWaveDef.h"
#include "defs/UnitClass.h"
#include "defs/UnitDefs.h"
#include "ui/LocaleManager.h"

#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>

namespace ZOL {

using engine::Vector3;
using ZOLBattle::PatrolDef;

static const Fix64 kPatrolNodeSelectRadius(2);

static FPVec3 fixed(const Vector3& point) { return {point.x, 0.0f, point.z}; }

void EditorPatrols::bind() {
    for (const auto& type : DataDefs::data()->unitDefs->getUnitClasses(*DataDefs::data()))
        if (type->battle && type->editPatrol) _patrolUnitTypes.entries.push_back(type->id.baseType.str());
    const auto add = [this](const char* name, const char* label, BattleEditor::Action action) {
        _editor.addButton(std::string("patrol_panel/") + name, label, std::move(action));
    };
    _editor.addButton("patrol_btn", "patrol", [this] { _showPatrolPanel(true); });
    add("patrolset_del_btn", "del set", [this] { patrolSetDelBtnPressed(); });
    add("editpatrolmode_finish", "finish", [this] { patrolEditModeFinish(); });
    add("patrolunit_place_btn", "place", [this] { beginMode(EditState::PatrolPlaceUnit, "editor_place"); });
    add("editpatrolmodes_panel/patrolnode_del_btn", "del nodes",
        [this] { beginMode(EditState::PatrolNodeDel, "editor_del_nodes"); });
    add("editpatrolmodes_panel/patrolnode_add_btn", "add nodes",
        [this] { beginMode(EditState::PatrolNodeAdd, "editor_add_nodes"); });
    add("editpatrolmodes_panel/patrolnode_insert_btn", "ins nodes",
        [this] { beginMode(EditState::PatrolNodeInsert, "editor_ins_nodes"); });
    _editor.addArrows("patrol_panel/patrolset", "patrolset",
                      [this](int step) { _setCurPatrolSet(std::clamp(_curPatrolSet + step, 0, kMaxPatrolSets)); });
    _editor.addArrows("patrol_panel/patrolunittype", "patrolunittype",
                      [this](int step) { _patrolUnitTypes.step(step); });
    _editor.addArrows("patrol_panel/punitside", "punitside", [this](int step) { _patrolSide.names.step(step); });
    for (int slot = 0; slot < kMaxPatrolUIParams; slot++)
        _editor.addArrows("patrol_panel/param" + std::to_string(slot + 1) + "/param",
                          "patrolparam_" + std::to_string(slot),
                          [this, slot](int step) { onPatrolParamBtnPressed(slot, step); });
    _showEditPatrolModes(true);
    _editor.show("patrol_panel", false);
}

// ---- the panel

bool EditorPatrols::isOpen() const {
    const auto panel = _editor.clip("patrol_panel");
    return panel && panel->visible();
}

void EditorPatrols::_showPatrolPanel(bool show) {
    _editor.show("patrol_panel", show);
    _editor.showEditParamsPanel(!show);
    _editor._asShowEditActionButtons(!show);
    _editor._setEditState(show ? EditState::Patrol : EditState::Default);
    _editor._showPopup({});
    _showEditPatrolModes(true);
    _setSelectedPatrolNodeID(-1);
}

void EditorPatrols::updateTexts() {
    if (!isOpen()) return;
    _editor.setText("patrol_panel/patrolset_label/label", std::to_string(_curPatrolSet));
    _editor.setText("patrol_panel/patrolunittype_label/label", _patrolUnitTypes.text());
    _editor.setText("patrol_panel/punitside_label/label", LocaleManager::text(_patrolSide.names.text()));
    _updatePatrolParamUI();
}

void EditorPatrols::_showEditPatrolModes(bool show) {
    _editor.show("patrol_panel/editpatrolmodes_panel", show);
    _editor.show("patrol_panel/editpatrolmode_finish", !show);
}

void EditorPatrols::beginMode(EditState state, const char* hint) {
    _setSelectedPatrolNodeID(-1);
    _editor._setEditState(state);
    _showEditPatrolModes(false);
    _editor._showPopup(LocaleManager::text(hint));
}

void EditorPatrols::patrolEditModeFinish() {
    _editor._setEditState(EditState::Patrol);
    _showEditPatrolModes(true);
    _editor._showPopup({});
}

// ---- sets

// The first one is made when it is needed.
PatrolDef* EditorPatrols::getCurPatrolDef() const {
    const auto wave = _editor.wave();
    if (_curPatrolSet == 0 && wave->_patrols.empty()) return &wave->addNewPatrolDef();
    const auto set = static_cast<std::size_t>(_curPatrolSet);
    return set < wave->_patrols.size() ? wave->_patrols[set].get() : nullptr;
}

void EditorPatrols::_setCurPatrolSet(int set) {
    _curPatrolSet = set;
    const auto wave = _editor.wave();
    if (static_cast<std::size_t>(set) >= wave->_patrols.size()) {
        wave->addPatrolDef(set);
        _editor._updateBattleDef();
    }
    _setSelectedPatrolNodeID(-1);
}

void EditorPatrols::patrolSetDelBtnPressed() {
    const auto wave = _editor.wave();
    if (!getCurPatrolDef()) return;
    wave->delPatrolDef(_curPatrolSet);
    _curPatrolSet = std::clamp(_curPatrolSet, 0, std::max(0, static_cast<int>(wave->_patrols.size()) - 1));
    _editor._updateBattleDef();
    _setSelectedPatrolNodeID(-1);
}

void EditorPatrols::resetPatrolIndexes() {
    _curPatrolSet = 0;
    _movingPatrolNodeID = -1;
    _setSelectedPatrolNodeID(-1);
}

void EditorPatrols::_setSelectedPatrolNodeID(int node) {
    _curPatrolNode = node;
    showSelection();
    _setupPatrolParamUI();
}

void EditorPatrols::showSelection() {
    BattleVisDebug2D& view = _editor.vis();
    view._selectedPatrolSetID = isOpen() ? _curPatrolSet : -1;
    view._selected.patrolNodeID = _curPatrolNode;
    view._selected.movingNodeID = _movingPatrolNodeID;
}

// ---- touches

void EditorPatrols::_checkEditTapInput(const Vector3& point) {
    const PatrolDef* patrol = getCurPatrolDef();
    if (!patrol) return;
    switch (_editor.editState()) {
    case EditState::Patrol:
        return _setSelectedPatrolNodeID(patrol->findClosestNode(fixed(point), kPatrolNodeSelectRadius));
    case EditState::PatrolNodeAdd: return _updateEditorPlacePatrolNode(point, false);
    case EditState::PatrolNodeInsert: return _updateEditorPlacePatrolNode(point, true);
    case EditState::PatrolNodeDel: return _updateEditorDelPatrolNode(point);
    case EditState::PatrolPlaceUnit: return _updateEditorPlacePatrolUnit(point);
    default: return;
    }
}

// Who walks the way joins it where that is nearest.
void EditorPatrols::nodesChanged() {
    _editor.wave()->refreshUnitPatrolNodes();
    _editor._updateBattleDef();
}

void EditorPatrols::_updateEditorPlacePatrolNode(const Vector3& point, bool between) {
    PatrolDef& patrol = *getCurPatrolDef();
    between ? patrol.insertNode(fixed(point)) : patrol.addNode(fixed(point));
    nodesChanged();
}

void EditorPatrols::_updateEditorDelPatrolNode(const Vector3& point) {
    if (getCurPatrolDef()->delClosestNode(fixed(point), kPatrolNodeSelectRadius) >= 0) nodesChanged();
}

void EditorPatrols::_updateEditorPlacePatrolUnit(const Vector3& point) {
    const std::string& type = _patrolUnitTypes.text();
    const int x = static_cast<int>(std::floor(point.x)), y = static_cast<int>(std::floor(point.z));
    if (type.empty() || !_editor.battle().getBattleSim()._editorCanPlaceUnit(DataDefs::units(), type, x, y, 0, true,
                                                                             _editor.host().setupWave()))
        return;
    ZOLBattle::BattleSquadDef& squad = _editor.wave()->addSquadDef(x, y, _patrolSide.flags());
    squad.addSquadUnits(type, 1);
    getCurPatrolDef()->assignUnitNode(_curPatrolSet, squad);
    _editor._updateBattleDef();
    patrolEditModeFinish();
}

bool EditorPatrols::_onEditPatrolNodeDragBegin(const Vector3& point) {
    const PatrolDef* patrol = getCurPatrolDef();
    const int node = patrol ? patrol->findClosestNode(fixed(point), kPatrolNodeSelectRadius) : -1;
    if (node < 0) return false;
    const FPVec3& place = patrol->getNode(node)->_pos;
    _movingPatrolNodeStartPos = point;
    _movingPatrolNodeDragOffset = Vector3(float(place.x), 0, float(place.z)) - point;
    _movingPatrolNodeID = node;
    _editor.vis()._selected.movingNodeDeltaGridPos = {};
    _setSelectedPatrolNodeID(node);
    return true;
}

void EditorPatrols::_onEditPatrolNodeDragging(const Vector3& point) {
    if (_movingPatrolNodeID < 0) return;
    const Vector3 way = point - _movingPatrolNodeStartPos;
    _editor.vis()._selected.movingNodeDeltaGridPos = {Fix64(way.x), Fix64(way.z)};
}

void EditorPatrols::onDragGivenUp() {
    _movingPatrolNodeID = -1;
    showSelection();
}

void EditorPatrols::_onEditPatrolNodeDragEnd(const Vector3& point) {
    const int moved = std::exchange(_movingPatrolNodeID, -1);
    PatrolDef* patrol = getCurPatrolDef();
    if (PatrolDef::Node* node = patrol ? patrol->getNode(moved) : nullptr) {
        const Vector3 place = point + _movingPatrolNodeDragOffset;
        node->_pos.x = Fix64(place.x);
        node->_pos.z = Fix64(place.z);
        nodesChanged();
    }
    showSelection();
}

// ---- parameters: of the node that is chosen, else of the whole set

void EditorPatrols::_setupPatrolParamUI() {
    if (!isOpen()) return;
    const bool isNode = _curPatrolNode >= 0;
    _patrolEditParams = isNode ? std::array{Param{"nodePause", "editor_node_pause"}, Param{"nodeID", "editor_node_id"}}
                               : std::array{Param{"patrolExitRadius", "editor_exit_radius"}, Param{}};
    for (std::size_t slot = 0; slot < _patrolEditParams.size(); slot++) {
        const Param& param = _patrolEditParams[slot];
        const std::string row = "patrol_panel/param" + std::to_string(slot + 1);
        _editor.show(row, param.key);
        if (param.key) _editor.setText(row + "/title", LocaleManager::text(param.title));
    }
    _editor.setText("patrol_panel/params_title",
                    LocaleManager::text(isNode ? "editor_node_params" : "editor_patrol_params"));
}

void EditorPatrols::_updatePatrolParamUI() {
    const PatrolDef* patrol = getCurPatrolDef();
    if (!patrol) return;
    const PatrolDef::Node* node = patrol->getNode(_curPatrolNode);
    const auto valueOf = [&](std::string_view key) -> std::string {
        if (key == "nodeID") return std::to_string(node ? node->_nodeID : -1);
        if (key == "nodePause") return node ? std::to_string(static_cast<int>(node->_pauseSecs)) : "";
        return std::to_string(static_cast<int>(patrol->_exitRadius));
    };
    for (std::size_t slot = 0; slot < _patrolEditParams.size(); slot++)
        if (const char* key = _patrolEditParams[slot].key)
            _editor.setText("patrol_panel/param" + std::to_string(slot + 1) + "/label/label", valueOf(key));
}

void EditorPatrols::onPatrolParamBtnPressed(int slot, int delta) {
    const char* key = _patrolEditParams[static_cast<std::size_t>(slot)].key;
    PatrolDef* patrol = key ? getCurPatrolDef() : nullptr;
    if (!patrol) return;
    PatrolDef::Node* node = patrol->getNode(_curPatrolNode);
    const auto stepped = [delta](Fix64 value) { return Fix64::Max(value + Fix64(delta), Fix64::Zero); };
    const std::string_view param = key;
    if (param == "patrolExitRadius") patrol->_exitRadius = stepped(patrol->_exitRadius);
    if (param == "nodePause" && node) node->_pauseSecs = stepped(node->_pauseSecs);
    if (param == "nodeID" && node) node->_nodeID = std::max(node->_nodeID + delta, -1);
}

} // namespace ZOL
