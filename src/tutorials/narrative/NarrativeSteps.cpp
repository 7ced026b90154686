// How stories are told: each of their states has one step, and goes on by itself after a time, with a tap, or with what
// it listens for:
//
//     {"n": "n_character", "characterId": "mara", "animName": "worried", "msg": "story_horde1"}
//     {"n": "n_character", "characterId": "locke", "flipX": true, "msg": "story_horde2", "time": 4}
//     {"n": "n_set_background", "bgId": "gate"}
//
// The same steps in the lists of any tutorial: {"n": "nCharacter", ...}.
#include "content/LoadProxy.h"
#include "defs/CommonDefs.h"
#include "defs/TutorialInterests.h"
#include "tutorials/model/TutorialManager.h"
#include "tutorials/narrative/NarrativePopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

namespace {

using Popup = NarrativePopupScreen;
Popup* openPopup() { return ScreenManager::instance()->getFirstScreen<Popup>(); }

} // namespace

// ---- what all have in common

class NarrativeCommand : public TutorialCommand {
public:
    float time = -1; // s until the story goes on; below 0: it waits
    std::string timeEvent;
    bool tapDisabled = false, forceExit = false;

    void execute(StateData& data) override;
    REFLECTED_VIRTUAL(NarrativeCommand);

protected:
    // The one on the screen, or a new one.
    static Popup& ensurePopup(const StateData& data);
};
DESCRIBE_DERIVED(NarrativeCommand, TutorialCommand, FIELD(time), FIELD(timeEvent), FIELD(tapDisabled),
                 FIELD(forceExit));

class StartNarrativeCommand : public NarrativeCommand {
public:
    void execute(StateData& data) override {
        start(object("screenParams"), data.tutorial);
        NarrativeCommand::execute(data);
    }
    static Popup& start(const ObjectRef& screenParams, const Tutorial* story) {
        std::vector<std::string> told; // it goes on when this one has ended
        if (Popup* open = openPopup()) {
            told = open->stories;
            open->destroyScreen();
        }
        Popup::Params params;
        if (screenParams) Json::reflectJson(*screenParams, params);
        if (story) params.tutorialId = story->id;
        const auto popup =
            UIUtil::createScreen<Popup>("UI/NarrativePopupScreen.swf:NarrativePopup", false, std::move(params));
        ScreenManager::instance()->addScreenAtRoot(popup);
        for (const std::string& id : told) popup->addStory(id);
        if (!popup->getCurrentBackground())
            popup->setupBackground(CommonDefs::instance()->narrativeDefaultBackground.str());
        return *popup;
    }
    REFLECTED_VIRTUAL(StartNarrativeCommand);
};
TUTORIAL_COMMAND_OF(StartNarrativeCommand, NarrativeCommand, "nStart");

class EndNarrativeCommand : public NarrativeCommand {
public:
    void execute(StateData& data) override {
        time = 0;
        if (Popup* popup = openPopup()) popup->exitScreen();
        NarrativeCommand::execute(data);
    }
    REFLECTED_VIRTUAL(EndNarrativeCommand);
};
TUTORIAL_COMMAND_OF(EndNarrativeCommand, NarrativeCommand, "nEnd");

Popup& NarrativeCommand::ensurePopup(const StateData& data) {
    Popup* open = openPopup();
    if (!open || open->isExiting()) return StartNarrativeCommand::start(nullptr, data.tutorial);
    if (data.tutorial) open->addStory(data.tutorial->id);
    return *open;
}

namespace {

// A story that doesn't close its popup itself does so with its end.
void closeWithStory(Tutorial& story) {
    const auto closes = [](const TutorialCommand::Ptr& step) {
        return dynamic_cast<const EndNarrativeCommand*>(step.get()) != nullptr;
    };
    const bool isClosed = std::ranges::any_of(story.exitCommands, closes) ||
                          std::ranges::any_of(story.states, [&](const TutorialState::Ptr& state) {
                              return std::ranges::any_of(state->enterCommands, closes);
                          });
    if (!isClosed) story.exitCommands.push_back(std::make_shared<EndNarrativeCommand>());
}

bool isOfButtons(const TutorialListener::Ptr& listener) { return listener->e == TutorialInterests::kButtonClick; }

} // namespace

// The clock runs in real time, since the game's stands still.
void NarrativeCommand::execute(StateData& data) {
    if (!data.state) return;
    TutorialState& state = *data.state;
    if (data.tutorial) closeWithStory(*data.tutorial);
    if (forceExit) time = 0;
    const Value& before = data.values->get("tapDisabled");
    bool waitsForTap = !(has("tapDisabled") || before.isNull() ? tapDisabled : before.as<bool>());
    if (has("tapDisabled")) data.values->put("tapDisabled", tapDisabled);
    if (time == 0) waitsForTap = false;

    if (!waitsForTap)
        std::erase_if(state.listeners, isOfButtons);
    else if (std::ranges::none_of(state.listeners, isOfButtons))
        state.waitFor(TutorialInterests::kNarrativeNext);
    if (time < 0) return;

    if (timeEvent.empty()) {
        const auto place = data.tutorial ? std::ranges::find(data.tutorial->states, &state, &TutorialState::Ptr::get)
                                         : std::vector<TutorialState::Ptr>::iterator();
        timeEvent = "timer_" + std::to_string(data.tutorial ? place - data.tutorial->states.begin() : 0);
    }
    state.waitFor(TutorialInterests::kTimerHit, timeEvent);
    if (time == 0)
        return TutorialManager::sendInterest(TutorialInterests::kTimerHit, ASObject::make({{"target", timeEvent}}));
    TutorialCommand::make(ASObject::make({{"n", "timer"}, {"event", timeEvent}, {"time", time}, {"ignoreScale", true}}))
        ->execute(data);
}

// ---- the place

class SetBackgroundNarrativeCommand : public NarrativeCommand {
public:
    std::string bgId;

    void execute(StateData& data) override {
        ensurePopup(data).setupBackground(bgId);
        forceExit = true;
        NarrativeCommand::execute(data);
    }
    REFLECTED_VIRTUAL(SetBackgroundNarrativeCommand);
};
TUTORIAL_COMMAND_OF(SetBackgroundNarrativeCommand, NarrativeCommand, "nSetBackground", FIELD(bgId));

class RemoveBackgroundNarrativeCommand : public NarrativeCommand {
public:
    void execute(StateData& data) override {
        if (Popup* popup = openPopup()) popup->destroyBackground();
        forceExit = true;
        NarrativeCommand::execute(data);
    }
    REFLECTED_VIRTUAL(RemoveBackgroundNarrativeCommand);
};
TUTORIAL_COMMAND_OF(RemoveBackgroundNarrativeCommand, NarrativeCommand, "nRemoveBackground");

// ---- figures

// Comes, if he isn't there, and speaks. Nobody else stays in his place.
class CharacterNarrativeCommand : public NarrativeCommand {
public:
    std::string characterId, animName, msg, bubble = "round";
    bool animLooping = true, flipX = false;
    float xOffset = 0, scale = 1;
    std::int32_t fontSize = -1;
    std::string textTopExposition, sizeTopExposition, textBotExposition, sizeBotExposition;

    void execute(StateData& data) override {
        Popup& popup = ensurePopup(data);
        popup.showTopExposition(textTopExposition, textTopExposition.empty() ? "" : sizeTopExposition);
        popup.showBottomExposition(textBotExposition, textBotExposition.empty() ? "" : sizeBotExposition);
        if (!characterId.empty()) perform(popup);
        NarrativeCommand::execute(data);
    }
    REFLECTED_VIRTUAL(CharacterNarrativeCommand);

private:
    void perform(Popup& popup) const {
        Popup::CharacterPtr who = popup.getCharacter(characterId);
        if (!who) who = popup.addCharacter(characterId, {xOffset, 1}, {1, 1});
        if (!who) return;
        who->setFlipX(flipX, false);
        who->setNormScreenPos(xOffset, 1);
        who->setScale(scale);
        popup.bringSideToFront(who->getFlipX());
        for (const Popup::CharacterPtr& other : std::vector(popup.characters))
            if (other != who && other->getFlipX() == who->getFlipX() && other->normScreenPos.x == who->normScreenPos.x)
                popup.removeCharacter(other->id);
        if (!animName.empty()) who->playAnim(animName, animLooping);
        if (msg.empty()) return;
        // Low enough to leave the faces free.
        popup.speak({.msg = msg,
                     .bubbleType = bubble,
                     .at = {0.5f, 0.73f},
                     .flipX = who->getFlipX(),
                     .nameBadgeColor = who->nameBadgeColor,
                     .nameBadgeText = who->fullName,
                     .fontSize = fontSize});
    }
};
TUTORIAL_COMMAND_OF(CharacterNarrativeCommand, NarrativeCommand, "nCharacter", FIELD(characterId), FIELD(animName),
                    FIELD(animLooping), FIELD(flipX), FIELD(xOffset), FIELD(scale), FIELD(msg), FIELD(bubble),
                    FIELD(fontSize), FIELD(textTopExposition), FIELD(sizeTopExposition), FIELD(textBotExposition),
                    FIELD(sizeBotExposition));

class RemoveCharacterNarrativeCommand : public NarrativeCommand {
public:
    std::string characterId;

    void execute(StateData& data) override {
        Popup* popup = openPopup();
        if (!popup) return;
        popup->removeCharacter(characterId);
        NarrativeCommand::execute(data);
    }
    REFLECTED_VIRTUAL(RemoveCharacterNarrativeCommand);
};
TUTORIAL_COMMAND_OF(RemoveCharacterNarrativeCommand, NarrativeCommand, "nRemoveCharacter", FIELD(characterId));

class PlayAnimationNarrativeCommand : public NarrativeCommand {
public:
    std::string characterId, animName;
    bool animLooping = false;

    void execute(StateData& data) override {
        if (const auto who = ensurePopup(data).getCharacter(characterId)) who->playAnim(animName, animLooping);
        NarrativeCommand::execute(data);
    }
    REFLECTED_VIRTUAL(PlayAnimationNarrativeCommand);
};
TUTORIAL_COMMAND_OF(PlayAnimationNarrativeCommand, NarrativeCommand, "nPlayAnimation", FIELD(characterId),
                    FIELD(animName), FIELD(animLooping));

class StopAnimationNarrativeCommand : public NarrativeCommand {
public:
    std::string characterId;

    void execute(StateData& data) override {
        const Popup* popup = openPopup();
        if (!popup) return;
        if (const auto who = popup->getCharacter(characterId)) who->stopAnim();
        NarrativeCommand::execute(data);
    }
    REFLECTED_VIRTUAL(StopAnimationNarrativeCommand);
};
TUTORIAL_COMMAND_OF(StopAnimationNarrativeCommand, NarrativeCommand, "nStopAnimation", FIELD(characterId));

// ---- words without a figure

class ShowMessageNarrativeCommand : public NarrativeCommand {
public:
    std::string msg, bubble;
    float x = 0, y = 0; // shares of the screen
    std::int32_t fontSize = -1;

    void execute(StateData& data) override {
        ensurePopup(data).speak(
            {.msg = msg, .bubbleType = bubble, .at = {x, y}, .flipX = x > 0.5f, .fontSize = fontSize});
        NarrativeCommand::execute(data);
    }
    REFLECTED_VIRTUAL(ShowMessageNarrativeCommand);
};
TUTORIAL_COMMAND_OF(ShowMessageNarrativeCommand, NarrativeCommand, "nShowMessage", FIELD(msg), FIELD(bubble), FIELD(x),
                    FIELD(y), FIELD(fontSize));

class HideMessageNarrativeCommand : public NarrativeCommand {
public:
    void execute(StateData& data) override {
        Popup* popup = openPopup();
        if (!popup) return;
        popup->stopSpeaking();
        NarrativeCommand::execute(data);
    }
    REFLECTED_VIRTUAL(HideMessageNarrativeCommand);
};
TUTORIAL_COMMAND_OF(HideMessageNarrativeCommand, NarrativeCommand, "nHideMessage");

// ---- the same steps as states

// Its own step comes behind those of "enter". "n_set_background" does "nSetBackground".
class NarrativeState : public TutorialState {
public:
    void onCreate(const ASObject& obj, Tutorial& parent) override {
        TutorialState::onCreate(obj, parent);
        std::string name;
        for (const char letter : obj.get("n").ToString())
            if (name.ends_with('_'))
                name.back() = char(std::toupper(letter));
            else
                name += letter;
        const ObjectRef step = obj.shallowClone();
        step->put("n", name);
        enterCommands.push_back(TutorialCommand::make(step));
    }
};

using NarrativeStartState = NarrativeState;
using NarrativeEndState = NarrativeState;
using NarrativeSetBackgroundState = NarrativeState;
using NarrativeRemoveBackgroundState = NarrativeState;
using NarrativeCharacterState = NarrativeState;
using NarrativeRemoveCharacterState = NarrativeState;
using NarrativePlayAnimationState = NarrativeState;
using NarrativeStopAnimationState = NarrativeState;
using NarrativeShowMessageState = NarrativeState;
using NarrativeHideMessageState = NarrativeState;
using NarrativeLaunchState = NarrativeState;
TUTORIAL_STATE(NarrativeStartState, "n_start");
TUTORIAL_STATE(NarrativeEndState, "n_end");
TUTORIAL_STATE(NarrativeSetBackgroundState, "n_set_background");
TUTORIAL_STATE(NarrativeRemoveBackgroundState, "n_remove_background");
TUTORIAL_STATE(NarrativeCharacterState, "n_character");
TUTORIAL_STATE(NarrativeRemoveCharacterState, "n_remove_character");
TUTORIAL_STATE(NarrativePlayAnimationState, "n_play_animation");
TUTORIAL_STATE(NarrativeStopAnimationState, "n_stop_animation");
TUTORIAL_STATE(NarrativeShowMessageState, "n_show_message");
TUTORIAL_STATE(NarrativeHideMessageState, "n_hide_message");
TUTORIAL_STATE(NarrativeLaunchState, "n_launch_narrative");

} // namespace ZOL
