// One run of a tutorial: a few states, one of which is entered at a time. tutorial.jsn says what each does and hears:
//
//     {"jumpPoint": [{"t": "d", "c": "cookie", "target": "intro"}],          done once the player has the cookie
//      "states": [{"enter": [{"n": "showPopup", ...}], "exit": [...],
//                  "listeners": [{"e": "popupClose", "a": "next"}]}, ...]}
//
// Steps may send interests that move the tutorial on, or end it, while the list to which they belong still runs.
#pragma once

#include "tutorials/model/TutorialListener.h"

#include <map>

namespace ZOL {

class Tutorial {
public:
    Tutorial() = default;
    Tutorial(const Tutorial&) = delete;

    void init(const ASObject& tutDef);
    // False when one of its jump points says that there is nothing left to do. They may ask for the context.
    bool shouldRun(const ObjectRef& context = nullptr);
    void start(); // in the last state whose jump points hold, or in the first one
    void onUpdate();
    // "next", "nextjump", "prev" or "exit" when it has left its states, "repeat" when it has begun one again; else "".
    std::string_view handleInterest(std::string_view name, ASObject* data);
    bool toNextState(); // false behind the last one
    bool toNextJumpState();
    void destroy();
    void abandon(); // leaves its state, and that is all: it is about to begin anew
    void resume();  // in a game that has started over: it stays in its state, without taking its steps again

    std::string id; // none for one inside another
    std::vector<std::shared_ptr<TutorialState>> states;
    int curState = -1; // -1: it has left its states
    bool active = false;
    ObjectRef flags = ASObject::make(); // what it forbids meanwhile: TutorialManager::kBlockQuests and so on
    std::vector<TutorialCommand::Ptr> enterCommands, exitCommands;

private:
    TutorialState* current() const;
    bool enter(int state);
    void leave();
    void run(const std::vector<TutorialCommand::Ptr>& commands);

    std::vector<JumpPoint> jumpPoints;
    StateData tutorialObj;
    bool _isLeaving = false; // what is cleared away now moves it no further
};
using TutorialPtr = std::shared_ptr<Tutorial>;

class TutorialState {
public:
    virtual ~TutorialState() = default;

    virtual void onCreate(const ASObject& obj, Tutorial& parent);
    virtual void onEnter();
    virtual std::string_view handleInterest(std::string_view name, ASObject* data);
    virtual void onUpdate();
    virtual void onExit();
    virtual void resume();
    bool checkJump();
    // From now on the tutorial goes on with this, if it doesn't already: for steps that take their time.
    void waitFor(const char* interest, const std::string& target = {});

    std::vector<TutorialCommand::Ptr> enterCommands, updateCommands, exitCommands;
    std::vector<TutorialCommand::Ptr> cleanupCommands, runtimeUpdateCommands; // steps add these; they go with the visit
    std::vector<TutorialListener::Ptr> listeners;
    std::vector<JumpPoint> jumpPoints;
    StateData stateData; // new for each visit
    Tutorial* tutorial = nullptr;
    bool active = false;

    using Ptr = std::shared_ptr<TutorialState>;
    static Ptr stateFromName(std::string_view kind); // a plain one for an unknown kind
    static void add(std::string_view kind, Ptr (*make)());

protected:
    void renewData();
    void makeListeners(const ASObject& obj);
    // Stops when `goesOn` says no.
    static void run(const std::vector<TutorialCommand::Ptr>& commands, StateData& data, const bool* goesOn = nullptr);
    friend class Tutorial;
};

// Runs a whole tutorial as one of its states. "handler" tells what its end means here: {"next": "next"}.
class SubTutorialState : public TutorialState {
public:
    void onCreate(const ASObject& obj, Tutorial& parent) override;
    void onEnter() override;
    std::string_view handleInterest(std::string_view name, ASObject* data) override;
    void onUpdate() override;
    void onExit() override;
    void resume() override { tut.resume(); }

private:
    Tutorial tut;
    std::map<std::string, std::string, std::less<>> handler;
};

} // namespace ZOL

#define TUTORIAL_STATE(Class, kind)                                                                                    \
    [[maybe_unused]] static const bool is##Class##Known =                                                              \
        (::ZOL::TutorialState::add(kind, []() -> ::ZOL::TutorialState::Ptr { return std::make_shared<Class>(); }),     \
         true)
