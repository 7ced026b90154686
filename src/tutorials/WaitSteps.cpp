// What waits for time and for fingers.
#include "core/Log.h"
#include "defs/TutorialInterests.h"
#include "platform/engine/Clock.h"
#include "platform/movie/DisplayContainer.h"
#include "tutorials/PopupSteps.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/AnimatedPopupScreen.h"
#include "ui/InputHandler.h"
#include "ui/ScreenManager.h"

namespace ZOL {

namespace {

float realTime() { return ScreenManager::instance()->getRealDeltaTime(); }

} // namespace

// ---- a clock that a state has started

class TimerFireCommand : public TutorialCommand {
public:
    std::string event;
    float timer = 0; // s that are left
    bool fired = false, ignoreScale = false;

    void execute(StateData&) override {
        if (fired) return;
        timer -= ignoreScale ? realTime() : engine::Clock::frameTime();
        if (timer > 0) return;
        fired = true;
        TutorialManager::sendInterest(TutorialInterests::kTimerHit, ASObject::make({{"target", event}}));
    }
};

// {"n": "timer", "event": "read", "time": 5}. Without "ignoreScale" it stands while the game does.
TUTORIAL_STEP(TimedEventCommands, "timer") {
    if (!data.state) return;
    const auto countdown = std::make_shared<TimerFireCommand>();
    countdown->event = text("event");
    countdown->timer = number("time");
    countdown->ignoreScale = flag("ignoreScale");
    data.state->runtimeUpdateCommands.push_back(countdown);
}

// ---- what was pressed

// The pressed thing or one above it has the name. With a negative condition: none of them has.
class InputListener : public TutorialListener {
public:
    bool capture = false; // keeps the press from the thing itself
    std::int32_t searchParents = 3;

    std::string_view checkCondition(std::string_view eventName, ASObject* data) override {
        if (!data || eventName != e) return "";
        const bool isPositive = condition == Equal || condition == Contains;
        const Value& pressed = data->get("dispObj");
        const movie::DisplayObject* object = pressed.is<std::shared_ptr<const movie::DisplayObject>>()
                                                 ? pressed.as<std::shared_ptr<const movie::DisplayObject>>().get()
                                                 : nullptr;
        for (; object && searchParents >= 1; object = object->parent()) {
            if (object->name.empty()) continue;
            const std::string_view answer = compare(eventName, object->name.text());
            if (isPositive && !answer.empty()) return take(*data);
            if (!isPositive && answer.empty()) return "";
        }
        return isPositive ? "" : take(*data);
    }
    REFLECTED_VIRTUAL(InputListener);

private:
    std::string_view take(ASObject& data) const {
        if (capture) data.put("capture", true);
        return a;
    }
};
TUTORIAL_LISTENER(InputListener, "inp", FIELD(capture), FIELD(searchParents));

class DragListener : public TutorialListener {
public:
    float dist = 0;

    std::string_view checkCondition(std::string_view eventName, ASObject*) override {
        if (eventName != e) return "";
        _curDist += std::exchange(InputHandler::instance()->lastDragDist, 0.0f);
        return _curDist >= dist ? std::string_view(a) : "";
    }
    REFLECTED_VIRTUAL(DragListener);

private:
    float _curDist = 0;
};
TUTORIAL_LISTENER(DragListener, "drag", FIELD(dist));

// ---- time to read

// Answers after a while, and says so: "tap to continue".
class DelayListener : public TutorialListener {
public:
    float delay = 1; // s of real time
    std::string yOffset = "15%";

    void startListener(StateData&) override { _timer = 0; }
    void updateListener(StateData& data) override {
        if (_timer >= delay) return;
        _timer += realTime();
        if (_timer >= delay) raiseTapToContinue(data);
    }
    std::string_view checkCondition(std::string_view eventName, ASObject* data) override {
        return _timer < delay ? "" : TutorialListener::checkCondition(eventName, data);
    }
    REFLECTED_VIRTUAL(DelayListener);

protected:
    void raiseTapToContinue(StateData& data) const {
        constexpr const char* kId = "tap_to_continue";
        ShowPopupCommand show;
        show.createData = ASObject::make({{"id", kId},
                                          {"asset", "UI/KestroComponents_shared.swf:TapContinue_Popup"},
                                          {"type", "animated"},
                                          {"yOffset", yOffset},
                                          {"alphaFadeIn", true}});
        show.execute(data);
        const Value& popup = data.values->get(kId);
        if (popup.is<std::shared_ptr<PopupScreen>>())
            if (auto* shown = dynamic_cast<AnimatedPopupScreen*>(popup.as<std::shared_ptr<PopupScreen>>().get()))
                shown->forcePlayState();
        const auto close = std::make_shared<ClosePopupCommand>();
        close->createData->put("id", kId);
        if (data.state) data.state->cleanupCommands.push_back(close);
    }
    float _timer = 0;
};
TUTORIAL_LISTENER(DelayListener, "delay", FIELD(delay), FIELD(yOffset));

// Beside somebody who speaks: the first tap finishes his words, another one goes on.
class PopupDelayListener : public DelayListener {
public:
    void startListener(StateData& data) override {
        DelayListener::startListener(data);
        _popupFinished = _raisedTapToContinue = false;
    }
    void updateListener(StateData& data) override {
        if (_timer < delay) _timer += realTime();
        if (_timer < delay || !_popupFinished || std::exchange(_raisedTapToContinue, true)) return;
        raiseTapToContinue(data);
    }
    std::string_view checkCondition(std::string_view eventName, ASObject* data) override {
        if (!_popupFinished && eventName == TutorialInterests::kAnimatedPopupTextComplete) {
            _popupFinished = true;
            return "";
        }
        const std::string_view answer = TutorialListener::checkCondition(eventName, data);
        if (answer.empty()) return "";
        if (_popupFinished) return _timer >= delay ? answer : "";
        _popupFinished = true;
        if (auto* popup = ScreenManager::instance()->getFirstScreen<AnimatedPopupScreen>())
            popup->forceCompleteText();
        else
            Log::Error("Using a popupDelay listener without an AnimatedPopupScreen! Do you want a delay listener?");
        return "";
    }
    REFLECTED_VIRTUAL(PopupDelayListener);

private:
    bool _popupFinished = false, _raisedTapToContinue = false;
};
TUTORIAL_LISTENER(PopupDelayListener, "popupDelay", FIELD(delay), FIELD(yOffset));

} // namespace ZOL
