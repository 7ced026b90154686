/*
 * Runs a tutorial as a row of states, one of them current. Interests reach the listeners of the
 * current state, and the action they answer with moves curState, by leave and then enter. An
 * action that leads out of the row is returned to the caller, which is how SubTutorialState learns
 * that the tutorial inside it has ended. Steps of all kinds go through TutorialState::run, which
 * catches their errors and stops endless nesting. As steps can move or end the tutorial
 * themselves, active is checked again after them.
 */
#include "tutorials/model/Tutorial.h"

#include "core/Errors.h"
#include "core/Log.h"
#include "defs/TutorialInterests.h"
#include "tutorials/model/Kinds.h"
#include "tutorials/model/TutorialManager.h"

#include <algorithm>
#include <utility>

namespace ZOL {

// ---- a whole tutorial

void Tutorial::init(const ASObject& tutDef) {
    flags = ASObject::make();
    // This data and the states made below keep a plain pointer to the tutorial, so it must stay at
    // its address after init.
    tutorialObj = {.tutorial = this};
    states.clear();
    if (const Value& records = tutDef.get("states"); records.isArray()) {
        for (const Value& record : *records.array()) {
            if (!record.isObject()) {
                Log::Error("a tutorial's state is no object: " + record.ToString());
                // The states after a skipped record move up by one place.
                continue;
            }
            states.push_back(TutorialState::stateFromName(record.object()->get("n").ToString()));
            states.back()->onCreate(*record.object(), *this);
        }
    }
    enterCommands = TutorialCommand::makeAll(tutDef.get("enter"));
    exitCommands = TutorialCommand::makeAll(tutDef.get("exit"));
    jumpPoints = JumpPoint::makeAll(tutDef.get("jumpPoint"));
}

// The tutorial's own jump points tell that it is already done: one that holds is enough, and
// without any it should run. The context is lent to the conditions for this check only.
bool Tutorial::shouldRun(const ObjectRef& context) {
    if (context) tutorialObj.values->put("context", context);
    const bool isDone =
        std::ranges::any_of(jumpPoints, [this](const JumpPoint& point) { return point.checkCondition(tutorialObj); });
    if (context) tutorialObj.values->delete_("context");
    return !isDone;
}

void Tutorial::start() {
    tutorialObj = {.tutorial = this};
    active = true;
    curState = 0;
    // Searches from the back for the furthest state whose jump points hold: if those of states 1
    // and 2 of four hold, it begins at 2, and neither 0 nor 1 is entered. State 0 is the fallback
    // and isn't checked.
    for (int i = int(states.size()) - 1; i > 0; i--) {
        if (!states[std::size_t(i)]->checkJump()) continue;
        curState = i;
        break;
    }
    run(enterCommands);
    if (active && current()) current()->onEnter();
}

TutorialState* Tutorial::current() const {
    return curState >= 0 && curState < std::ssize(states) ? states[std::size_t(curState)].get() : nullptr;
}

void Tutorial::run(const std::vector<TutorialCommand::Ptr>& commands) { TutorialState::run(commands, tutorialObj); }

void Tutorial::onUpdate() {
    if (active && current()) current()->onUpdate();
}

// Returns "" when nothing was done or the move stayed inside the tutorial. In the last state
// "next" finds no successor, so curState becomes -1 and the action is returned. A repeat is
// returned too, although the state has been entered again. While a state is being left interests
// are ignored, so that its exit steps can't set off a second move.
std::string_view Tutorial::handleInterest(std::string_view name, ASObject* data) {
    TutorialState* state = _isLeaving ? nullptr : current();
    const std::string_view action = state ? state->handleInterest(name, data) : "";
    if (action.empty()) return "";
    Log::Info("interest " + std::string(name) + " action: " + std::string(action));
    using Actions = TutorialActions;
    if (action == Actions::kActionNext) return toNextState() ? "" : Actions::kActionNext;
    if (action == Actions::kActionNextJump) return toNextJumpState() ? "" : Actions::kActionNextJump;
    if (action == Actions::kActionPrev) {
        leave();
        return enter(curState - 1) ? "" : Actions::kActionPrev;
    }
    if (action == Actions::kActionExit) {
        leave();
        curState = -1;
        return Actions::kActionExit;
    }
    if (action == Actions::kActionRepeat) {
        leave();
        enter(curState);
        return Actions::kActionRepeat;
    }
    return "";
}

void Tutorial::leave() {
    _isLeaving = true;
    if (current()) current()->onExit();
    _isLeaving = false;
}

// Any place outside the row becomes -1, for which current() is null. Returns false then, as a sign
// that the tutorial has run out.
bool Tutorial::enter(int state) {
    if (!active) return true; // the state that was left has ended it
    curState = state < std::ssize(states) ? std::max(state, -1) : -1;
    if (!current()) return false;
    current()->onEnter();
    return true;
}

bool Tutorial::toNextState() {
    leave();
    return enter(curState + 1);
}

// Passes over states without jump points, which are neither entered nor left. From state 1, with
// the next jump points in state 3, it goes to 3; if none follow, the tutorial has run out.
bool Tutorial::toNextJumpState() {
    leave();
    int next = curState + 1;
    while (next < std::ssize(states) && states[std::size_t(next)]->jumpPoints.empty()) next++;
    return enter(next);
}

void Tutorial::destroy() {
    active = false; // what its last steps do doesn't end it once more
    // A state that was left already is not active, so its exit steps aren't taken twice.
    if (current() && current()->active) leave();
    _isLeaving = true;
    run(exitCommands);
    _isLeaving = false;
    // Told last, when all exit steps are done. Without an id, as for a tutorial inside a state,
    // the target is empty.
    TutorialManager::sendInterest(TutorialInterests::kTutorialEnd,
                                  ASObject::make({{"target", id.empty() ? Value() : Value(id)}}));
}

// Unlike destroy, takes only the state's exit steps, not the tutorial's own, and tells no end.
void Tutorial::abandon() {
    if (current() && current()->active) leave();
    active = false;
}

void Tutorial::resume() {
    if (current()) current()->resume();
}

// ---- kinds of states

TUTORIAL_STATE(TutorialState, "def");
TUTORIAL_STATE(SubTutorialState, "sub_tut");

void TutorialState::add(std::string_view kind, Ptr (*make)()) { kindsOf<TutorialState>()[std::string(kind)] = make; }

TutorialState::Ptr TutorialState::stateFromName(std::string_view kind) {
    const auto known = kindsOf<TutorialState>().find(kind);
    if (known != kindsOf<TutorialState>().end()) return known->second();
    if (!kind.empty()) Log::Info("cant find state def " + std::string(kind));
    return std::make_shared<TutorialState>();
}

// ---- a state

namespace {

// Steps that are being taken, each within another one. Those of a lesson that opens itself, or that answers itself,
// have no end: then all of them stop.
struct Nested {
    static constexpr int kDeepest = 100;
    Nested() { depth++; }
    // The mark stays until the outermost run is over, so that every level in between stops as
    // well.
    ~Nested() {
        if (--depth == 0) isEndless = false;
    }
    inline static int depth = 0;
    inline static bool isEndless = false;
};

} // namespace

void TutorialState::renewData() { stateData = {.tutorial = tutorial, .state = this}; }

void TutorialState::makeListeners(const ASObject& obj) {
    if (const Value& records = obj.get("listeners"); records.isArray())
        for (const Value& record : *records.array())
            if (record.isObject()) listeners.push_back(TutorialListener::make(record.as<ObjectRef>()));
    jumpPoints = JumpPoint::makeAll(obj.get("jumpPoint"));
}

void TutorialState::onCreate(const ASObject& obj, Tutorial& parent) {
    tutorial = &parent;
    renewData();
    enterCommands = TutorialCommand::makeAll(obj.get("enter"));
    updateCommands = TutorialCommand::makeAll(obj.get("update"));
    exitCommands = TutorialCommand::makeAll(obj.get("exit"));
    makeListeners(obj);
}

// A step that fails is passed over: the tutorial goes on, and nobody is held in it.
void TutorialState::run(const std::vector<TutorialCommand::Ptr>& commands, StateData& data, const bool* goesOn) {
    const auto fail = [&data](const std::string& how) {
        Log::Error("tutorial " + (data.tutorial ? data.tutorial->id : "") + how);
    };
    const Nested steps;
    if (Nested::depth > Nested::kDeepest && !std::exchange(Nested::isEndless, true)) fail(" goes round in circles");
    // A step may change the list that is being run, as onExit does when it clears the runtime
    // steps. Hence the index, the size read anew and, below, a pointer of its own that keeps the
    // step alive. goesOn stops the rest once the state is left; exit steps pass none, since active
    // is already false for them.
    for (std::size_t i = 0; i < commands.size() && !Nested::isEndless && (!goesOn || *goesOn); i++) {
        const TutorialCommand::Ptr command = commands[i];
        try {
            command->execute(data);
        } catch (const Error& error) {
            fail(": " + command->text("n") + " fails: " + error.text());
        }
    }
}

// Listeners start after the enter steps, including those that waitFor has added meanwhile. If a
// step has left the state, none are started.
void TutorialState::onEnter() {
    active = true;
    run(enterCommands, stateData, &active);
    for (std::size_t i = 0; i < listeners.size() && active; i++) listeners[i]->startListener(stateData);
}

std::string_view TutorialState::handleInterest(std::string_view name, ASObject* data) {
    // The first listener with an action decides, and those behind it don't hear of the interest.
    for (std::size_t i = 0; i < listeners.size(); i++)
        if (const std::string_view action = listeners[i]->checkCondition(name, data); !action.empty()) return action;
    return "";
}

void TutorialState::onUpdate() {
    if (!active) return;
    run(updateCommands, stateData, &active);
    run(runtimeUpdateCommands, stateData, &active);
    for (std::size_t i = 0; i < listeners.size() && active; i++) listeners[i]->updateListener(stateData);
}

void TutorialState::onExit() {
    // Cleared first, to stop any steps of this state still running further out. The data are
    // renewed last, because exit and cleanup steps still work with them.
    active = false;
    run(exitCommands, stateData);
    run(cleanupCommands, stateData);
    cleanupCommands.clear();
    runtimeUpdateCommands.clear();
    renewData();
}

// What it has shown went with the game before.
void TutorialState::resume() {
    // The enter steps aren't taken again; only the listeners start anew, on fresh data.
    renewData();
    for (std::size_t i = 0; i < listeners.size() && active; i++) listeners[i]->startListener(stateData);
}

bool TutorialState::checkJump() {
    return std::ranges::any_of(jumpPoints, [this](const JumpPoint& point) { return point.checkCondition(stateData); });
}

void TutorialState::waitFor(const char* interest, const std::string& target) {
    const auto isSame = [&](const TutorialListener::Ptr& known) {
        return known->e == interest && known->target == target;
    };
    // Listeners outlast onExit, so one from an earlier visit to the state is still there.
    if (std::ranges::any_of(listeners, isSame)) return;
    const auto listener = std::make_shared<TutorialListener>();
    listener->e = interest;
    listener->a = TutorialActions::kActionNext;
    listener->target = target;
    listeners.push_back(listener);
}

// ---- a tutorial inside a state

void SubTutorialState::onCreate(const ASObject& obj, Tutorial& parent) {
    tutorial = &parent;
    renewData();
    if (const Value& answers = obj.get("handler"); answers.isObject())
        for (const auto& [ending, action] : *answers.object()) handler[std::string(ending)] = action.ToString();
    // The same record serves both: its "enter", "exit" and "states" belong to the inner tutorial,
    // while its listeners are the state's own. "jumpPoint" is read by both, but the outer tutorial
    // asks only the state's.
    tut.init(obj);
    makeListeners(obj);
}

void SubTutorialState::onEnter() {
    renewData();
    active = true;
    tut.start();
}

// The state's own listeners come first, and if they answer, the inner tutorial isn't asked.
// Otherwise an ending of the inner one is translated by handler into an action for the outer one;
// an ending that isn't listed there moves nothing.
std::string_view SubTutorialState::handleInterest(std::string_view name, ASObject* data) {
    if (const std::string_view action = TutorialState::handleInterest(name, data); !action.empty()) return action;
    const std::string_view ending = tut.handleInterest(name, data);
    if (ending.empty()) return "";
    Log::Info("[Tutorial] tut substate handle action = " + std::string(name) + " action = " + std::string(ending));
    const auto action = handler.find(ending);
    return action == handler.end() ? std::string_view() : action->second;
}

void SubTutorialState::onUpdate() {
    if (active) tut.onUpdate();
}

void SubTutorialState::onExit() {
    active = false;
    // Takes the inner tutorial's exit steps even if it has already run out of states.
    tut.destroy();
    renewData();
}

} // namespace ZOL
