// The squads that stand on a map from the start: choosing, moving and placing them, and what their first unit has.
#pragma once

#include "platform/engine/Maths.h"

#include <string>
#include <vector>

namespace ZOLBattle {
class BattleSquadDef;
}

namespace ZOL {

class BattleEditor;

// A list that is stepped through, and where it stands.
struct EditorChoice {
    std::vector<std::string> entries;
    int index = 0;
    void step(int by);
    const std::string& text() const; // empty for an empty list
};

// Sides of units, as the editor offers them.
struct EditorSides {
    EditorChoice names{{"attacker", "opponent", "neutral"}};
    std::uint32_t flags() const { return 1u << names.index; } // of BattleUnit
};

class EditorSquads {
public:
    explicit EditorSquads(BattleEditor& editor) : _editor(editor) {}
    void bind();
    void updateTexts();

    bool hasSelection() const { return _selectedSquadDefID >= 0; }
    void _setSelectedSquadDefID(int id); // −1: none
    void _clearSelectedSquadDef();
    void showSelection(); // again, after the map has changed
    void select(const engine::Vector3& point);

    void _updateEditorPlaceUnitInput(const engine::Vector3& point);
    void _onPlaceSquadEnd();

    bool _onEditInputDragBegin(const engine::Vector3& point);
    void _onEditInputDragging(const engine::Vector3& point);
    void _onEditInputDragEnd(const engine::Vector3& point);
    void onDragGivenUp();

private:
    static constexpr int kMaxUnitParams = 2;
    struct UnitParam {
        std::string key, title;
    };

    ZOLBattle::BattleSquadDef* selected() const; // null for none
    ZOLBattle::BattleSquadDef* _checkEditUnitSelection(const engine::Vector3& point) const;
    void _refreshUnitSelectionUI();
    void _showUnitInfoPanel(bool show);
    void findParams(const ZOLBattle::BattleSquadDef& squad);
    void _updateUnitParamsUI();
    void onUnitParamCycle(int slot, int delta);
    void onUnitNameUpdatedPressed();
    bool doesUnitNameExist(const std::string& name) const;
    void onUnitSideBtnPressed(std::uint32_t side);
    template<class Change>
    void changeFirstUnit(Change change); // gives whether it has changed
    void placeUnitBtnPressed();
    void drop(ZOLBattle::BattleSquadDef& squad, int x, int y);

    BattleEditor& _editor;
    int _selectedSquadDefID = -1;
    std::vector<UnitParam> _unitEditParams; // that the selected one has
    bool _editingName = false;              // what is typed isn't written over

    int _movingSquadDefID = -1;
    engine::Vector3 _movingSquadGridStartPos; // of the finger
    engine::Vector3 _movingSquadDragOffset;   // from there to the squad

    EditorChoice _dbgStructureTypes; // that can be placed
    EditorSides _placeSide;
};

} // namespace ZOL
