// The fingers on the 3D world: taps, drags and pinches that began neither on the screens nor while input is ignored.
// Its recognizers sit on the same object.
//     InputHandler::instance()->onTap.add(this, &City::onTap);
#pragma once

#include "client/VexoSingleton.h"
#include "core/Listeners.h"
#include "platform/gestures/Recognizer.h"

#include <functional>

namespace ZOL {

class InputHandler : public ClientCore::VexoSingleton<InputHandler> {
public:
    // Gestures may begin on the screens too, as long as one of these lives: what shows a movie's 3D view holds it.
    class AlwaysCapture {
    public:
        AlwaysCapture() { _count++; }
        ~AlwaysCapture() { _count--; }
        AlwaysCapture(const AlwaysCapture&) = delete;
        static bool isOn() { return _count > 0; }

    private:
        inline static int _count = 0;
    };

    QuenCore::Listeners<gestures::TapGesture&> onTap;
    QuenCore::Listeners<gestures::DragGesture&> onDrag;
    QuenCore::Listeners<gestures::PinchGesture&> onPinch;

    bool locked = false; // nobody hears of gestures
    std::int64_t lastActiveTimeMS = -1;
    float lastDragDist = 0; // movement to the right and up in the last event, summed
    // Decides what belongs to the screens while a battle has its own idea of that.
    using GuiDelegateFunc = std::function<bool(engine::Vector2 screenPos, bool filterAllowUI)>;
    GuiDelegateFunc customGuiDelegate;

    bool getIgnoreInput() const { return _ignoreInput; }
    void setIgnoreInput(bool ignore) { _ignoreInput = ignore; } // no gesture may begin
    void resetLastActiveTime();
    void EnableMultiTouch(bool enabled); // taps of several fingers at once
    void setDragTolerance(float centimeters);
    void setMaxTapDuration(float seconds); // 0: no limit

    // Screen positions are pixels from the lower left corner.
    static bool isOverGUI(engine::Vector2 screenPos, bool filterAllowUI, bool alwaysHitUI);
    // Whether the recognizers may begin a gesture with these fingers.
    static bool mayBegin(std::span<const gestures::Finger> fingers);
    static void cancelPress(int finger); // one that moves the world doesn't press a button too
    // The point of the ground there; the origin where the view misses it.
    static engine::Vector3 screenToWorld(engine::Vector2 screenPos);

    void Init() override;

private:
    template<class Gesture>
    bool pass(Gesture& gesture, QuenCore::Listeners<Gesture&>& listeners);
    void _onTap(gestures::TapGesture& gesture);
    void _onDrag(gestures::DragGesture& gesture);
    void _onPinch(gestures::PinchGesture& gesture);

    class UITapRecognizer* _tapRecognizer = nullptr;
    class UIDragRecognizer* _dragRecognizer = nullptr;
    bool _ignoreInput = false;
};

// The recognizers beside it.
class UITapRecognizer : public gestures::TapRecognizer {
public:
    void GrowGestureSize() { growPool(maxGestures); }

protected:
    bool canBegin(gestures::Gesture& gesture, std::span<const gestures::Finger> fingers) override {
        return TapRecognizer::canBegin(gesture, fingers) && InputHandler::mayBegin(fingers);
    }
};

class UIDragRecognizer : public gestures::DragRecognizer {
public:
    void GrowGestureSize() { growPool(maxGestures); }

protected:
    bool canBegin(gestures::Gesture& gesture, std::span<const gestures::Finger> fingers) override {
        return DragRecognizer::canBegin(gesture, fingers) && InputHandler::mayBegin(fingers);
    }
};

class UIPinchRecognizer : public gestures::PinchRecognizer {
protected:
    bool canBegin(gestures::Gesture& gesture, std::span<const gestures::Finger> fingers) override {
        return PinchRecognizer::canBegin(gesture, fingers) && InputHandler::mayBegin(fingers);
    }
};

} // namespace ZOL
