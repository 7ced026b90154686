// The ways that squads of a map walk: sets of nodes, each with a pause, and who walks them.
#pragma once

#include "battle/editor/EditState.h"
#include "battle/editor/EditorSquads.h"
#include "platform/engine/Maths.h"

#include <array>
#include <string>

namespace ZOLBattle {
class PatrolDef;
}

namespace ZOL {

class BattleEditor;

class EditorPatrols {
public:
    explicit EditorPatrols(BattleEditor& editor) : _editor(editor) {}
    void bind();
    void updateTexts();

    bool isOpen() const;
    void _showPatrolPanel(bool show);
    void resetPatrolIndexes(); // for another wave
    void showSelection();      // again, after the map has changed

    void _checkEditTapInput(const engine::Vector3& point);
    bool _onEditPatrolNodeDragBegin(const engine::Vector3& point);
    void _onEditPatrolNodeDragging(const engine::Vector3& point);
    void _onEditPatrolNodeDragEnd(const engine::Vector3& point);
    void onDragGivenUp();

private:
    static constexpr int kMaxPatrolSets = 100, kMaxPatrolUIParams = 2;
    struct Param {
        const char *key = nullptr, *title = nullptr; // null: none
    };

    ZOLBattle::PatrolDef* getCurPatrolDef() const; // null when there is none
    void _setCurPatrolSet(int set);
    void patrolSetDelBtnPressed();
    void _setSelectedPatrolNodeID(int node);
    void beginMode(EditState state, const char* hint); // until it is finished
    void patrolEditModeFinish();
    void _showEditPatrolModes(bool show);
    void _updateEditorPlacePatrolNode(const engine::Vector3& point, bool between);
    void _updateEditorDelPatrolNode(const engine::Vector3& point);
    void _updateEditorPlacePatrolUnit(const engine::Vector3& point);
    void nodesChanged();
    void _setupPatrolParamUI();
    void _updatePatrolParamUI();
    void onPatrolParamBtnPressed(int slot, int delta);

    BattleEditor& _editor;
    int _curPatrolSet = 0;
    int _curPatrolNode = -1; // −1: none
    int _movingPatrolNodeID = -1;
    engine::Vector3 _movingPatrolNodeStartPos;   // of the finger
    engine::Vector3 _movingPatrolNodeDragOffset; // from there to the node
    std::array<Param, kMaxPatrolUIParams> _patrolEditParams;
    EditorChoice _patrolUnitTypes;
    EditorSides _patrolSide;
};

} // namespace ZOL
