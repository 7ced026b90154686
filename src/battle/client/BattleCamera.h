// Where a battle is seen from: slantwise from the player's own side, or in the editor from straight above. The game's
// camera goes smoothly to a target, which the map, the mode and two fingers change. Heights and places are the field's.
#pragma once

#include "platform/engine/Maths.h"
#include "platform/gestures/Gesture.h"

#include <memory>
#include <string>

namespace ZOLCore {
class BattleEnv;
}

namespace ZOL {

class BattleCamera {
public:
    BattleCamera();  // takes the game's camera
    ~BattleCamera(); // and gives it back
    BattleCamera(const BattleCamera&) = delete;

    // What the map allows; null for one without scenery. Counts from the next show... on.
    void setMap(std::shared_ptr<const ZOLCore::BattleEnv> map);
    void showFromSide(float width, float depth, bool isAttacker);
    // Into the band of the picture between these two, in pixels from its upper edge.
    void showFromAbove(float width, float depth, float top, float bottom);
    void approach(); // a battle begins with a flight to the field

    void update(bool stands);       // once a frame, late
    float _calcUnitUIScale() const; // nearer units have larger bars
    std::string describe() const;

    // ---- two fingers
    bool isFree() const; // the map lets them move it
    void pinch(const gestures::PinchGesture& gesture);
    bool isPinched() const { return _isPinched; }
    void stop() { _dragDecel = false; }

private:
    void follow(engine::Vector2 middle, float spread);
    void _updateDragDecel();
    void _calcTargetCamParams();
    void _clipTargetCamValues();
    void _forceUpdateCam(); // to the target at once

    std::shared_ptr<const ZOLCore::BattleEnv> _battleEnv;
    float _minCamHeight = 10, _maxCamHeight = 50, _startCamHeight = 40;
    // Tilt and view at the lowest height and at the highest.
    float _minCamRot = 45, _maxCamRot = 90, _minCamFOV = 50, _maxCamFOV = 30;

    bool _camPerspective = true; // slantwise; else from straight above
    engine::Vector3 _targetCamPos, _targetCamRotEuler{60, 0, 0};
    float _targetCamHeight = 20, _targetCamFOV = 30;
    float _targetOrthoSize = 10; // half of what is seen from above, from top to bottom
    float _fieldWidth = 18;

    bool _isPinched = false;
    float _prevPinch = 0;               // pixels between the fingers
    engine::Vector2 _pinchDragLast;     // the middle between them
    engine::Vector3 _pinchMidLastWorld; // the ground that lay there at first
    engine::Vector3 _dragDist;          // the last step over the ground
    bool _dragDecel = false;            // the camera goes on by it, slower and slower
};

} // namespace ZOL
