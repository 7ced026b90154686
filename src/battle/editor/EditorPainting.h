// What is painted on the cells of a map: blockers and walls, heights and ramps, zones and hints, and where each side
// deploys. The wave is changed for good, and its layout in the simulation along with it.
#pragma once

#include "platform/engine/Maths.h"

#include <map>
#include <vector>

namespace ZOL {

class BattleEditor;

class EditorPainting {
public:
    explicit EditorPainting(BattleEditor& editor) : _editor(editor) {}
    void bind();
    void updateTexts();

    // Beside these, modes are flags of a cell.
    static constexpr int kPathEditMode_Zone = 1, kPathEditMode_Terrain = 2, kPathEditMode_Ramp = 3,
                         kPathEditMode_DeployAtk = 4, kPathEditMode_DeployOp = 5, kPathEditMode_AreaHint = 6;
    void pathBtnPressed(); // begins to paint
    void pathTypePressed(int mode);
    void clearModeBtnPressed(); // erases from now on, or no more
    void finishBlockPressed();

    // ---- touches
    bool _updateEditorBlockPaintInput(const engine::Vector3& point); // whether anything has changed
    bool beginLine(const engine::Vector3& point);
    void continueLine(const engine::Vector3& point); // without gaps, however fast the finger is
    void _reOrderZoneBtnPressed();
    void _updateEditorPathZoneReorderInput(const engine::Vector3& point);

private:
    static constexpr int kMaxBrushSize = 20;
    struct PaintButton;
    static const std::vector<PaintButton> kPaintButtons;

    void showBlockPathBtns(bool show);
    void updatePathEditModeBtnSelection();
    void highlight();
    int* areaOf(int mode); // the area that the mode paints; null for others
    bool paint(const engine::Vector3& point);
    bool paintCell(int x, int z);
    bool erases() const; // in that mode, or while the mouse's second button is held, too
    void rotateField180BtnPressed();
    void _clearZoneBtnPressed();
    void askForZone();
    void endReorder();

    BattleEditor& _editor;
    int _pathPaintMode = 0; // 0: none
    bool _clearMode = false;
    int _brushSize = 1; // cells
    int _blkHeight = 0, _terHeight = 0, _curRampType = 0;
    int _curPathEditZone = 0, _curDeployAtkID = 0, _curDeployOpID = 0, _curAreaHintID = 0;
    engine::Vector3 _lastPoint; // of a line

    std::vector<int> _reorderZoneList; // that wait for their new number
    std::map<int, int> _reorderMap;
    int _curReorderIdx = 0;
};

} // namespace ZOL
