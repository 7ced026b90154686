#include "battle/editor/EditorSquads.h"

#include "battle/editor/BattleEditor.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/units/BattleWaveDef.h"
#include "core/Convert.h"
#include "defs/TypeHandle.h"
#include "defs/UnitClass.h"
#include "defs/UnitDefs.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ZOL {

using engine::Vector3;
using ZOLBattle::BattleSquadDef, ZOLBattle::BattleUnit;

static constexpr const char* kUnitNameField = "unitinfo_panel/unitinfo_name_label/textField";

void EditorChoice::step(int by) {
    index = std::clamp(index + by, 0, std::max(0, static_cast<int>(entries.size()) - 1));
}

const std::string& EditorChoice::text() const {
    static const std::string kNone;
    return entries.empty() ? kNone : entries[static_cast<std::size_t>(index)];
}

static ZOLCore::UnitClassRef classOf(const BattleSquadDef& squad) {
    const auto* id = squad.getFirstUnitId();
    return id ? DataDefs::data()->unitDefs->getUnitDef(*id, *DataDefs::data()) : nullptr;
}

void EditorSquads::bind() {
    for (const auto& type : DataDefs::data()->unitDefs->getUnitClasses(*DataDefs::data()))
        if (type->battle && type->editPlace) _dbgStructureTypes.entries.push_back(type->id.baseType.str());
    _editor.addButton("place_unit_btn", "place unit", [this] { placeUnitBtnPressed(); });
    _editor.addArrows("params_panel/structure", "structure", [this](int step) { _dbgStructureTypes.step(step); });
    _editor.addArrows("params_panel/unitside", "unitside", [this](int step) { _placeSide.names.step(step); });

    const auto add = [this](const char* name, const char* label, BattleEditor::Action action) {
        _editor.addButton(std::string("unitinfo_panel/") + name, label, std::move(action));
    };
    add("unitname_update", "update", [this] { onUnitNameUpdatedPressed(); });
    add("unit_rot_btn", "dpy rot",
        [this] { changeFirstUnit([](BattleSquadDef& squad, const auto&) { return squad.rotFirstUnit(); }); });
    add("unit_visrot_btn", "vis rot", [this] {
        changeFirstUnit([](BattleSquadDef& squad, const ZOLCore::UnitClassRef& type) {
            return type && squad.visRotFirstUnit(type->footprintW != type->footprintH);
        });
    });
    add("unit_dmgdir_btn", "dmg dir", [this] {
        changeFirstUnit([](BattleSquadDef& squad, const auto& type) { return type && squad.dmgDirRotFirstUnit(); });
    });
    add("unitside_atk_btn", "atk", [this] { onUnitSideBtnPressed(BattleUnit::Flag_Attacker); });
    add("unitside_opp_btn", "opp", [this] { onUnitSideBtnPressed(BattleUnit::Flag_Opponent); });
    add("unitside_neut_btn", "neut", [this] { onUnitSideBtnPressed(BattleUnit::Flag_Neutral); });
    for (int slot = 0; slot < kMaxUnitParams; slot++) {
        const std::string param = "param" + std::to_string(slot + 1) + "/param";
        add((param + "_prev_btn").c_str(), nullptr, [this, slot] { onUnitParamCycle(slot, -1); });
        add((param + "_next_btn").c_str(), nullptr, [this, slot] { onUnitParamCycle(slot, 1); });
    }
    if (const auto name = _editor.field(kUnitNameField)) {
        name->editable = true;
        name->add("focusIn", [this] { _editingName = true; });
        name->add("focusOut", [this] { _editingName = false; });
    }
    _showUnitInfoPanel(false);
}

void EditorSquads::updateTexts() {
    _editor.setText("params_panel/structure_label/label", _dbgStructureTypes.text());
    _editor.setText("params_panel/unitside_label/label", LocaleManager::text(_placeSide.names.text()));
}

// ---- the selected squad

BattleSquadDef* EditorSquads::selected() const {
    const auto wave = _editor.wave();
    return wave && hasSelection() ? wave->getSquadDef(_selectedSquadDefID) : nullptr;
}

void EditorSquads::_setSelectedSquadDefID(int id) {
    _selectedSquadDefID = id;
    showSelection();
}

void EditorSquads::showSelection() {
    _editor.vis()._selected.squadDefID = _selectedSquadDefID;
    const BattleSquadDef* squad = selected();
    const auto* type = squad ? squad->getFirstUnitId() : nullptr;
    const std::uint32_t flags = squad ? squad->_unitFlags : 0;
    struct Side {
        const char *suffix, *button;
        bool isIts;
    };
    const Side sides[] = {{" (a)", "unitinfo_panel/unitside_atk_btn", BattleUnit::isAttacker(flags)},
                          {" (o)", "unitinfo_panel/unitside_opp_btn", BattleUnit::isOpponent(flags)},
                          {" (n)", "unitinfo_panel/unitside_neut_btn", BattleUnit::isNeutral(flags)}};
    for (const Side& side : sides) _editor.mark(side.button, side.isIts);
    const auto own = std::ranges::find_if(sides, &Side::isIts);
    _editor.setText("unitinfo_panel/unitinfo_type_label/label",
                    (type ? type->baseType.str() : "?") + (own == std::end(sides) ? "" : own->suffix));
    if (!_editingName) {
        const Text name = squad ? squad->getFirstUnitName() : Text();
        _editor.setText(kUnitNameField, name.isNull() ? std::string() : name.str());
    }
    _updateUnitParamsUI();
}

void EditorSquads::_clearSelectedSquadDef() {
    _setSelectedSquadDefID(-1);
    _refreshUnitSelectionUI();
}

void EditorSquads::_refreshUnitSelectionUI() {
    _showUnitInfoPanel(hasSelection());
    _editor.showEditParamsPanel(!hasSelection());
    _editor._asShowEditActionButtons(!hasSelection());
}

// The nearest one within reach.
BattleSquadDef* EditorSquads::_checkEditUnitSelection(const Vector3& point) const {
    constexpr float kReach = 3;
    if (_editor.battle().getBattleSim()._started) return nullptr;
    const BattleUnit* nearest = nullptr;
    float best = kReach * kReach;
    for (const auto& unit : _editor.setupState()._unitFactory->getUnits()) {
        if (!unit) continue;
        const float dx = float(unit->getPos().x) - point.x, dz = float(unit->getPos().z) - point.z;
        const float distance = dx * dx + dz * dz;
        if (nearest ? distance >= best : distance > best) continue;
        nearest = unit.get();
        best = distance;
    }
    return nearest ? _editor.wave()->getSquadDef(nearest->_squadID) : nullptr;
}

void EditorSquads::select(const Vector3& point) {
    const int before = _selectedSquadDefID;
    const BattleSquadDef* squad = _checkEditUnitSelection(point);
    if (squad && squad->_squadID != before) _editingName = false;
    _setSelectedSquadDefID(squad ? squad->_squadID : -1);
    _refreshUnitSelectionUI();
}

// ---- its panel

// What can be set depends on what the unit does.
void EditorSquads::findParams(const BattleSquadDef& squad) {
    const ZOLCore::UnitClassRef type = classOf(squad);
    if (!type) return;
    const auto* ai = type->moduleTypes[0];
    const std::string_view kind = ai ? ai->name : "";
    if (kind == "RallyAI") _unitEditParams.push_back({"rc", "editor_capacity"});
    if (kind == "GateAI" && type->isDamageGate) _unitEditParams.push_back({"sst", "editor_start_state"});
    _unitEditParams.push_back({std::string(BattleUnit::kInitParam_NonTargetable), "editor_non_targetable"});
}

void EditorSquads::_showUnitInfoPanel(bool show) {
    _editor.show("unitinfo_panel", show);
    _unitEditParams.clear();
    if (const BattleSquadDef* squad = selected()) findParams(*squad);
    for (int slot = 0; slot < kMaxUnitParams; slot++) {
        const bool isFilled = slot < static_cast<int>(_unitEditParams.size());
        const std::string param = "unitinfo_panel/param" + std::to_string(slot + 1);
        _editor.show(param, isFilled);
        if (isFilled)
            _editor.setText(param + "/title",
                            LocaleManager::text(_unitEditParams[static_cast<std::size_t>(slot)].title));
    }
    _updateUnitParamsUI();
}

void EditorSquads::_updateUnitParamsUI() {
    const BattleSquadDef* squad = selected();
    for (std::size_t slot = 0; squad && slot < _unitEditParams.size(); slot++) {
        const Value value = squad->getFirstUnitInitParam(_unitEditParams[slot].key);
        _editor.setText("unitinfo_panel/param" + std::to_string(slot + 1) + "/label/label",
                        value.isNull() ? LocaleManager::text("editor_default") : value.ToString());
    }
}

void EditorSquads::onUnitParamCycle(int slot, int delta) {
    constexpr int kMost = 1000;
    BattleSquadDef* squad = selected();
    if (!squad || slot >= static_cast<int>(_unitEditParams.size())) return;
    const std::string& key = _unitEditParams[static_cast<std::size_t>(slot)].key;
    const int value = std::clamp(Convert::toInt32(squad->getFirstUnitInitParam(key)) + delta, 0, kMost);
    squad->setFirstUnitInitParam(key, value);
    _updateUnitParamsUI();
}

bool EditorSquads::doesUnitNameExist(const std::string& name) const {
    return !name.empty() && std::ranges::any_of(_editor.wave()->_squads, [&](const auto& squad) {
        return squad->getFirstUnitName().view() == name;
    });
}

void EditorSquads::onUnitNameUpdatedPressed() {
    _editingName = false;
    BattleSquadDef* squad = selected();
    const auto field = _editor.field(kUnitNameField);
    if (!squad || !field) return;
    const std::string name = field->text();
    if (doesUnitNameExist(name))
        return _editor.ask(LocaleManager::text("editor_error"), LocaleManager::text("editor_unit_name_exists"),
                           PopupScreen::kShowOKButton, [](unsigned) {});
    if (squad->setFirstUnitName(name.empty() ? Text() : Text(name))) _editor._updateBattleDef();
}

template<class Change>
void EditorSquads::changeFirstUnit(Change change) {
    BattleSquadDef* squad = selected();
    if (squad && change(*squad, classOf(*squad))) _editor._updateBattleDef();
}

void EditorSquads::onUnitSideBtnPressed(std::uint32_t side) {
    constexpr std::uint32_t kSides = BattleUnit::Flag_Attacker | BattleUnit::Flag_Opponent | BattleUnit::Flag_Neutral;
    BattleSquadDef* squad = selected();
    if (!squad) return;
    squad->_unitFlags = (squad->_unitFlags & ~kSides) | side;
    _editor._updateBattleDef();
}

// ---- placing

void EditorSquads::placeUnitBtnPressed() {
    if (!_editor.canEdit()) return;
    _clearSelectedSquadDef();
    _editor._setEditState(EditState::PlaceUnit);
    _editor._asShowEditActionButtons(false);
    _editor._showPopup(LocaleManager::text("editor_place"));
}

void EditorSquads::_updateEditorPlaceUnitInput(const Vector3& point) {
    const std::string& type = _dbgStructureTypes.text();
    const int x = static_cast<int>(std::floor(point.x)), y = static_cast<int>(std::floor(point.z));
    const auto& units = DataDefs::units();
    if (type.empty() ||
        !_editor.battle().getBattleSim()._editorCanPlaceUnit(units, type, x, y, 0, true, _editor.host().setupWave()))
        return;
    _editor.wave()->addSquadDef(x, y, _placeSide.flags()).addSquadUnits(type, 1);
    _editor._updateBattleDef();
    _onPlaceSquadEnd();
}

void EditorSquads::_onPlaceSquadEnd() {
    _editor._setEditState(EditState::Default);
    _editor._asShowEditActionButtons(true);
    _editor._showPopup({});
}

// ---- moving

bool EditorSquads::_onEditInputDragBegin(const Vector3& point) {
    const BattleSquadDef* squad = _checkEditUnitSelection(point);
    if (!squad) return false;
    if (squad->_squadID != _selectedSquadDefID) _editingName = false;
    _setSelectedSquadDefID(squad->_squadID);
    _movingSquadDefID = squad->_squadID;
    _movingSquadGridStartPos = point;
    _movingSquadDragOffset = Vector3(float(squad->_posX), 0, float(squad->_posY)) - point;
    _editor.vis()._selected.movingSquadDefID = _movingSquadDefID;
    _editor.vis()._selected.movingSquadDeltaGridPos = {};
    return true;
}

void EditorSquads::_onEditInputDragging(const Vector3& point) {
    if (_movingSquadDefID < 0) return;
    const Vector3 way = point - _movingSquadGridStartPos;
    _editor.vis()._selected.movingSquadDeltaGridPos = {Fix64(way.x), Fix64(way.z)};
}

void EditorSquads::onDragGivenUp() { _movingSquadDefID = _editor.vis()._selected.movingSquadDefID = -1; }

void EditorSquads::_onEditInputDragEnd(const Vector3& point) {
    const int id = _movingSquadDefID;
    onDragGivenUp();
    const Vector3 place = point + _movingSquadDragOffset;
    if (BattleSquadDef* squad = id < 0 ? nullptr : _editor.wave()->getSquadDef(id))
        drop(*squad, static_cast<int>(place.x), static_cast<int>(place.z));
    _refreshUnitSelectionUI();
}

// Beside the map it is gone. Where nobody can stand it goes back.
void EditorSquads::drop(BattleSquadDef& squad, int x, int y) {
    constexpr int kBeside = 2;
    const auto wave = _editor.wave();
    const auto isNear = [](int at, int size) { return at >= -kBeside && at < size + kBeside; };
    if (!isNear(x, wave->_gridX) || !isNear(y, wave->_gridY)) {
        wave->removeSquadDef(squad._squadID);
        _selectedSquadDefID = -1;
    } else if (_editor.battle().getBattleSim()._editorCanPlaceSquad(DataDefs::units(), squad, true,
                                                                    _editor.host().setupWave(), true, x, y,
                                                                    squad.getVisRotFirstUnit())) {
        squad._posX = x;
        squad._posY = y;
    }
    _editor._updateBattleDef();
}

} // namespace ZOL
