// Fingers on the field: they place cards, and move the camera where the map leaves it free.
#include "battle/client/BattlePlaces.h"
#include "battle/client/BattleScreen.h"
#include "battle/editor/BattleEditor.h"
#include "platform/gestures/Gestures.h"
#include "ui/InputHandler.h"

#include <utility>

namespace ZOL {

using engine::Vector2;
using engine::Vector3;
using GestureState = gestures::Gesture::State;

void BattleScreen::_initInput() {
    InputHandler& input = *InputHandler::instance();
    input.onTap.add(this, &BattleScreen::onTapGesture);
    input.onDrag.add(this, &BattleScreen::onDragGesture);
    input.onPinch.add(this, &BattleScreen::onPinchGesture);
    input.customGuiDelegate = [](Vector2 point, bool) { return _isGuiTouch(point); };
    gestures::Gestures::filter = [](int, Vector2 point) { return !_isGuiTouch(point); };
}

void BattleScreen::_deinitInput() {
    gestures::Gestures::filter = nullptr;
    InputHandler* input = InputHandler::instance();
    if (!input) return;
    input->onTap.remove(this, &BattleScreen::onTapGesture);
    input->onDrag.remove(this, &BattleScreen::onDragGesture);
    input->onPinch.remove(this, &BattleScreen::onPinchGesture);
    input->customGuiDelegate = nullptr;
}

// Cards hear of touches themselves, and can be dragged onto the field all the same.
bool BattleScreen::_isSpecialUIElement(const movie::DisplayObject& object) {
    static const movie::Name kCardPlace = "card_anchor";
    return object.name == kCardPlace || (object.parent() && object.parent()->name == kCardPlace);
}

bool BattleScreen::_isGuiTouch(Vector2 screenPoint) {
    const ScreenManager* screens = ScreenManager::instance();
    const auto under = screens->mainClip()->stage()->objectUnder(BattlePlaces::toStage(screenPoint));
    return under && !_isSpecialUIElement(*under);
}

void BattleScreen::onTapGesture(gestures::TapGesture& gesture) {
    if (!_battle) return;
    if (gesture.state == GestureState::Started) {
        _tapFinger = gesture.fingers.front().index;
        _camera->stop();
    } else if (gesture.state == GestureState::Ended && std::exchange(_tapFinger, -1) >= 0) {
        const Vector2 point = gesture.position();
        if (_screenMode == ScreenMode::Edit) _editor->_checkEditTapInput(BattlePlaces::screenToWorld(point));
        if (_screenMode == ScreenMode::Play && !gamePaused && !_drag && !isOverHand(point))
            _checkUserBattleCommandInput(BattlePlaces::screenToTerrain(_battle->getBattleSim().getCurState(), point),
                                         true);
    }
}

// Only cards are dragged: two fingers move the camera.
void BattleScreen::onDragGesture(gestures::DragGesture& gesture) {
    if (!_battle) return;
    if (_screenMode == ScreenMode::Edit) return dragInEditor(gesture);
    if (_camera->isPinched()) return;
    _camera->stop();
    if (gesture.state == GestureState::Started) _dragged = true;
    dragCards(gesture);
}

// The first event comes when the finger has left its place already. Once a second finger is there it is no drag any
// more, until both are up.
void BattleScreen::dragInEditor(const gestures::DragGesture& gesture) {
    _tapFinger = -1;
    const bool isStart = gesture.state == GestureState::Started;
    if (gesture.fingers.size() > 1) {
        if (std::exchange(_draggingInEditor, false)) _editor->onDragGivenUp();
        return;
    }
    if (isStart) _draggingInEditor = true;
    if (!_draggingInEditor) return;
    _camera->stop();
    const Vector3 point = BattlePlaces::screenToWorld(gesture.position());
    if (isStart)
        _editor->_onEditInputDragBegin(BattlePlaces::screenToWorld(gesture.fingers.front().startPosition));
    else if (gesture.state == GestureState::InProgress)
        _editor->_onEditInputDragging(point);
    else
        _editor->_onEditInputDragEnd(point);
}

void BattleScreen::onPinchGesture(gestures::PinchGesture& gesture) {
    if (!_battle || (_screenMode == ScreenMode::Play && !_camera->isFree())) return;
    _tapFinger = -1;
    _camera->pinch(gesture);
}

} // namespace ZOL
