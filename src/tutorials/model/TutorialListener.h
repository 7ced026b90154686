// What a state of a tutorial waits for, and under which conditions a tutorial is done or goes on somewhere.
#pragma once

#include "tutorials/model/TutorialCommand.h"

namespace ZOL {

// How a tutorial goes on when a listener has answered.
struct TutorialActions {
    static constexpr std::string_view kActionNext = "next", kActionPrev = "prev", kActionExit = "exit",
                                      kActionRepeat = "repeat", kActionNextJump = "nextjump";
};

// {"e": "screenFocused", "target": "BattleScreen", "a": "next"}
class TutorialListener : public reflect::Polymorphic {
public:
    std::string e; // the interest that it waits for
    std::string a; // its answer
    std::string target;
    std::int32_t condition = 0; // how the interest's target compares with it: see Condition

    enum Condition : std::int32_t { Equal = 0, Unequal = 1, Contains = 2, ContainsNot = 3 };

    virtual void startListener(StateData& /*data*/) {}  // the state has been entered
    virtual void updateListener(StateData& /*data*/) {} // each frame
    // The answer, or "". Who captures a press puts "capture" into the data.
    virtual std::string_view checkCondition(std::string_view eventName, ASObject* data);

    REFLECTED_VIRTUAL(TutorialListener);

    using Ptr = std::shared_ptr<TutorialListener>;
    static Ptr make(const ObjectRef& record); // of the kind that "t" names, else a plain one
    static void add(std::string_view kind, Ptr (*make)());

protected:
    // Of the text that the interest brought; null without one.
    std::string_view compare(std::string_view eventName, const Value& value) const;
};

// {"t": "d", "c": "cookie", "target": "intro"}: holds when the named check does (player/ConditionChecks.h).
class JumpPoint {
public:
    std::string c, target, op;
    std::int32_t count = 1;

    bool checkCondition(StateData& data) const;

    REFLECTED(JumpPoint);
    static std::vector<JumpPoint> makeAll(const Value& records);
};

} // namespace ZOL

#define TUTORIAL_LISTENER(Class, kind, ...)                                                                            \
    DESCRIBE_DERIVED(Class, ::ZOL::TutorialListener __VA_OPT__(, ) __VA_ARGS__);                                       \
    [[maybe_unused]] static const bool is##Class##Known =                                                              \
        (::ZOL::TutorialListener::add(kind,                                                                            \
                                      []() -> ::ZOL::TutorialListener::Ptr { return std::make_shared<Class>(); }),     \
         true)
