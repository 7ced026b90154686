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

    void update(bool stands); // once a frame, late
    float barScale() const;   // nearer units have larger bars
    std::string describe() const;

    // ---- two fingers
    bool isFree() const; // the map lets them move it
    void pinch(const gestures::PinchGesture& gesture);
    bool isPinched() const { return _isPinched; }
    void stop() { _glides = false; }

private:
    void follow(engine::Vector2 middle, float spread);
    void glide();
    void tilt();
    void clip();
    void jump(); // to the target

    std::shared_ptr<const ZOLCore::BattleEnv> _map;
    // Tilt and view at the lowest height and at the highest.
    float _minHeight = 10, _maxHeight = 50, _startHeight = 40;
    float _minTilt = 45, _maxTilt = 90, _minView = 50, _maxView = 30;

    // The target.
    bool _isSlanted = true;
    engine::Vector3 _place, _turn{60, 0, 0};
    float _height = 20, _view = 30, _size = 10; // size: half of what is seen from above, from top to bottom
    float _fieldWidth = 18;

    bool _isPinched = false, _glides = false;
    float _spread = 0;        // between the fingers, in pixels
    engine::Vector2 _middle;  // of them
    engine::Vector3 _between; // the ground that lay there at first
    engine::Vector3 _step;    // the last one over the ground; it glides on
};

} // namespace ZOL
