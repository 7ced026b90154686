// Steps that steer tutorials: conditions, choices, flags, other tutorials.
#include "core/Log.h"
#include "defs/TutorialInterests.h"
#include "player/ConditionChecks.h"
#include "player/StatTracker.h"
#include "player/UserManager.h"
#include "tutorials/model/TutorialManager.h"

#include <algorithm>

namespace ZOL {

namespace {

TutorialManager& tutorials() { return *TutorialManager::instance(); }

// Sends the target as {"target": ...}, the shape in which Tutorial::destroy tells an end as well.
void tellTarget(const char* interest, const Value& target) {
    TutorialManager::sendInterest(interest, ASObject::make({{"target", target}}));
}

} // namespace

// ---- other tutorials

// Moves a state on as soon as it has been set up.
TUTORIAL_STEP(CheckListenersCommand, "checkListeners") {
    TutorialManager::sendInterest(TutorialInterests::kCheckListeners, nullptr);
}

class QueueTutorialCommand : public TutorialCommand {
public:
    std::string id;

    void execute(StateData&) override { tutorials().queueActiveTutorial(id); }
    REFLECTED_VIRTUAL(QueueTutorialCommand);
};
TUTORIAL_COMMAND(QueueTutorialCommand, "queueTutorial", FIELD(id));

// In place of the one that leads the player, be it this one.
TUTORIAL_STEP(OpenTutorialCommand, "openTutorial") { tutorials().startTutorial(text("id"), true); }

// The state goes on when the other one has ended.
class LaunchTutorialCommand : public TutorialCommand {
public:
    std::string id;
    bool active = false;

    // The wait is set up before the start, so that an end told while the other tutorial is still
    // starting finds its listener. waitFor adds no second listener for the same id, so entering
    // the state again doesn't pile them up. Without a state nothing is started.
    void execute(StateData& data) override {
        if (!data.state) return;
        data.state->waitFor(TutorialInterests::kTutorialEnd, id);
        // A refused start would leave the state waiting, so the end is told here in the other's
        // stead: for id "deck" the target is "deck", the one waited for above.
        if (!tutorials().startTutorial(id, active)) tellTarget(TutorialInterests::kTutorialEnd, id);
    }
    REFLECTED_VIRTUAL(LaunchTutorialCommand);
};
TUTORIAL_COMMAND(LaunchTutorialCommand, "launchTutorial", FIELD(id), FIELD(active));

class LaunchNarrativeCommand : public LaunchTutorialCommand {
public:
    REFLECTED_VIRTUAL(LaunchNarrativeCommand);
};
TUTORIAL_COMMAND_OF(LaunchNarrativeCommand, LaunchTutorialCommand, "nLaunchNarrative");

// ---- conditions

class CheckConditionCommand : public TutorialCommand {
public:
    // Takes either a list in "check", whose conditions must all hold, or a single condition in
    // "c". The outcome goes out as an interest and also stays in the values, where ChooseCommand
    // reads it. With neither form the step passes and sends no interest.
    void execute(StateData& data) override {
        bool passed = true;
        if (const Value& checks = createData->get("check"); checks.isArray()) {
            for (const Value& check : *checks.array()) {
                // Entries that are no objects don't count against the result, so a list without
                // any object passes.
                if (!check.isObject()) continue;
                const ASObject& c = *check.object();
                const Value& expected = c.get("v");
                // A failure doesn't end the loop: the rest are still checked, but passed stays
                // false.
                passed &= ConditionChecks::checkConditionScoped(c.get("c").ToString(), c.get("s").ToString(),
                                                                expected.isObject() ? expected : Value());
            }
            // A list is told under "t"; the single form below uses the value of "c" itself.
            tell(passed, createData->get("t"));
        } else if (has("c")) {
            // What was costly to find out stays in the step.
            passed = ConditionChecks::checkCondition(*createData, text("target"), text("c"),
                                                     createData->getInteger("count", 1), text("op"));
            tell(passed, createData->get("c"));
        }
        data.values->put("passed", passed);
    }
    REFLECTED_VIRTUAL(CheckConditionCommand);

private:
    static void tell(bool passed, const Value& target) {
        tellTarget(passed ? TutorialInterests::kConditionMet : TutorialInterests::kConditionFailed, target);
    }
};
TUTORIAL_COMMAND(CheckConditionCommand, "condition");

// {"test": [{"n": "condition", ..., "a": [steps]}, ...]}: the steps of the first test that passes.
TUTORIAL_STEP(ChooseCommand, "choose") {
    // Tests are tried in order: if the first fails and the second passes, the second's steps are
    // taken and a third isn't tried. Steps are executed directly, not through TutorialState::run,
    // so an Error from one of them gives up the rest of the choice.
    const Value& tests = createData->get("test");
    if (!data.state || !tests.isArray()) return;
    for (const Value& test : *tests.array()) {
        if (!test.isObject()) continue;
        createCommandFromDef(test.as<ObjectRef>())->execute(data);
        // The test tells its outcome as an interest, and a listener may have left the state
        // because of it. Then its steps must not be taken.
        if (!data.state->active) return;
        if (!data.values->tryGet("passed", false)) continue;
        const Value steps = test.object()->get("a");
        if (!steps.isArray()) return;
        for (const Value& step : *steps.array()) {
            if (step.isObject()) createCommandFromDef(step.as<ObjectRef>())->execute(data);
            if (!data.state->active) return;
        }
        return;
    }
}

// ---- marks

TUTORIAL_STEP(SetTutorialFlags, "setTutorialFlags") {
    if (!data.tutorial) return;
    const ObjectRef flags = object("flags");
    // No "flags" means that all are forgotten. Given ones are merged: {"a": 1} and later {"b": 2}
    // leave both, and a name already there gets the new value.
    if (!flags) {
        data.tutorial->flags = ASObject::make();
        return;
    }
    for (const auto& [name, value] : *flags) data.tutorial->flags->put(name, value);
}

// The server keeps it.
TUTORIAL_STEP(SetCookieCommand, "setCookie") {
    if (has("id")) UserManager::instance()->setCookie(text("id"));
}

// How the game opens after its next start.
TUTORIAL_STEP(SetLaunchFlagsCommand, "setLaunchFlags") {
    if (const ObjectRef wanted = object("launchParams"))
        Json::reflectJson(*wanted, UserManager::instance()->launchParams);
}

// ---- parts of the game whose speed the server hears of

class StartCriticalPoint : public TutorialCommand {
public:
    std::string name;
    ObjectRef metaData;

    void execute(StateData&) override { StatTracker::startCriticalPoint(name, metaData); }
    REFLECTED_VIRTUAL(StartCriticalPoint);
};
TUTORIAL_COMMAND(StartCriticalPoint, "startCriticalPoint", FIELD(name), FIELD(metaData));

class PauseCriticalPoint : public TutorialCommand {
public:
    bool pause = false;

    void execute(StateData&) override { StatTracker::pauseCriticalPoint(pause); }
    REFLECTED_VIRTUAL(PauseCriticalPoint);
};
TUTORIAL_COMMAND(PauseCriticalPoint, "pauseCriticalPoint", FIELD(pause));

TUTORIAL_STEP(EndCriticalPoint, "endCriticalPoint") { StatTracker::endCriticalPoint(true); }

} // namespace ZOL
