// Steps that steer tutorials: conditions, choices, flags, other tutorials.
#include "core/Log.h"
#include "defs/TutorialInterests.h"
#include "net/ConditionChecks.h"
#include "net/StatTracker.h"
#include "net/UserManager.h"
#include "quests/TutorialManager.h"

#include <algorithm>

namespace ZOL {

namespace {

TutorialManager& tutorials() { return *TutorialManager::instance(); }

void tellTarget(const char* interest, const Value& target) {
    TutorialManager::sendInterest(interest, ASObject::make({{"target", target}}));
}

} // namespace

// ---- other tutorials

// Moves a state on as soon as it has been set up.
class CheckListenersCommand : public TutorialCommand {
public:
    void execute(StateData&) override { TutorialManager::sendInterest(TutorialInterests::kCheckListeners, nullptr); }
    REFLECTED_VIRTUAL(CheckListenersCommand);
};
TUTORIAL_COMMAND(CheckListenersCommand, "checkListeners");

class QueueTutorialCommand : public TutorialCommand {
public:
    std::string id;

    void execute(StateData&) override { tutorials().queueActiveTutorial(id); }
    REFLECTED_VIRTUAL(QueueTutorialCommand);
};
TUTORIAL_COMMAND(QueueTutorialCommand, "queueTutorial", FIELD(id));

// In place of the one that leads the player, be it this one.
class OpenTutorialCommand : public TutorialCommand {
public:
    void execute(StateData&) override { tutorials().startTutorial(text("id"), true); }
    REFLECTED_VIRTUAL(OpenTutorialCommand);
};
TUTORIAL_COMMAND(OpenTutorialCommand, "openTutorial");

// The state goes on when the other one has ended.
class LaunchTutorialCommand : public TutorialCommand {
public:
    std::string id;
    bool active = false;

    void execute(StateData& data) override {
        if (!data.state) return;
        data.state->waitFor(TutorialInterests::kTutorialEnd, id);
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
    void execute(StateData& data) override {
        bool passed = true;
        if (const Value& checks = createData->get("check"); checks.isArray()) {
            for (const Value& check : *checks.array()) {
                if (!check.isObject()) continue;
                const ASObject& c = *check.object();
                const Value& expected = c.get("v");
                passed &= ConditionChecks::checkConditionScoped(c.get("c").ToString(), c.get("s").ToString(),
                                                                expected.isObject() ? expected : Value());
            }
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
class ChooseCommand : public TutorialCommand {
public:
    void execute(StateData& data) override {
        const Value& tests = createData->get("test");
        if (!data.state || !tests.isArray()) return;
        for (const Value& test : *tests.array()) {
            if (!test.isObject()) continue;
            makeUnfilled(test.as<ObjectRef>())->execute(data);
            if (!data.state->active) return;
            if (!data.values->tryGet("passed", false)) continue;
            const Value steps = test.object()->get("a");
            if (!steps.isArray()) return;
            for (const Value& step : *steps.array()) {
                if (step.isObject()) makeUnfilled(step.as<ObjectRef>())->execute(data);
                if (!data.state->active) return;
            }
            return;
        }
    }
    REFLECTED_VIRTUAL(ChooseCommand);
};
TUTORIAL_COMMAND(ChooseCommand, "choose");

// ---- marks

class SetTutorialFlags : public TutorialCommand {
public:
    void execute(StateData& data) override {
        if (!data.tutorial) return;
        const ObjectRef flags = object("flags");
        if (!flags) {
            data.tutorial->flags = ASObject::make();
            return;
        }
        for (const auto& [name, value] : *flags) data.tutorial->flags->put(name, value);
    }
    REFLECTED_VIRTUAL(SetTutorialFlags);
};
TUTORIAL_COMMAND(SetTutorialFlags, "setTutorialFlags");

// The server keeps it.
class SetCookieCommand : public TutorialCommand {
public:
    void execute(StateData&) override {
        if (has("id")) UserManager::instance()->setCookie(text("id"));
    }
    REFLECTED_VIRTUAL(SetCookieCommand);
};
TUTORIAL_COMMAND(SetCookieCommand, "setCookie");

// How the game opens after its next start.
class SetLaunchFlagsCommand : public TutorialCommand {
public:
    void execute(StateData&) override {
        if (const ObjectRef wanted = object("launchParams"))
            Json::reflectJson(*wanted, UserManager::instance()->launchParams);
    }
    REFLECTED_VIRTUAL(SetLaunchFlagsCommand);
};
TUTORIAL_COMMAND(SetLaunchFlagsCommand, "setLaunchFlags");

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

class EndCriticalPoint : public TutorialCommand {
public:
    void execute(StateData&) override { StatTracker::endCriticalPoint(true); }
    REFLECTED_VIRTUAL(EndCriticalPoint);
};
TUTORIAL_COMMAND(EndCriticalPoint, "endCriticalPoint");

} // namespace ZOL
