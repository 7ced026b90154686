// One step of a tutorial: what a state does when it is entered, in each frame, or when it is left. Each kind is a class
// in the library whose things it moves; it makes itself known in its .cpp file:
//
//     class PlaySoundCommand : public TutorialCommand {
//     public:
//         std::string soundID; // filled from the step's key of that name
//         void execute(StateData& data) override { ... }
//         REFLECTED_VIRTUAL(PlaySoundCommand);
//     };
//     TUTORIAL_COMMAND(PlaySoundCommand, "playSound", FIELD(soundID));
//
//     {"n": "playSound", "soundID": "uiReward"}
//
// Keys that mean something only when the step runs are read from `createData`. A step that has no other ones is nothing
// but its deed:
//
//     TUTORIAL_STEP(StopMusicCommand, "stopMusic") { fadeMusic(number("seconds")); }
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Reflect.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class Tutorial;
class TutorialState;

// What the steps and listeners of a state share while it is active.
struct StateData {
    Tutorial* tutorial = nullptr;
    TutorialState* state = nullptr;      // null for the steps of the tutorial itself
    ObjectRef values = ASObject::make(); // popups by their ids, "passed", "picked"; named checks keep theirs here, too
};

class TutorialCommand : public reflect::Polymorphic {
public:
    ObjectRef createData = ASObject::make(); // the step as the data have it
    virtual void execute(StateData& /*data*/) {}

    REFLECTED_VIRTUAL(TutorialCommand);

    // The step's keys, read as leniently as the editor writes them. A missing key gives the default.
    std::string text(std::string_view key, std::string_view otherwise = {}) const;
    float number(std::string_view key, float otherwise = 0) const;
    bool flag(std::string_view key, bool otherwise = false) const;
    bool has(std::string_view key) const { return createData->hasOwnProperty(key); }
    ObjectRef object(std::string_view key) const; // null when it is none
    std::vector<std::string> texts(std::string_view key) const;

    using Ptr = std::shared_ptr<TutorialCommand>;
    // Of the class that the step's "n" names; one that does nothing when it names none.
    static Ptr make(const ObjectRef& step);
    // The same, but its fields keep their defaults.
    static Ptr createCommandFromDef(const ObjectRef& step);
    static std::vector<Ptr> makeAll(const Value& steps);
    static bool isKnown(std::string_view name);
    static void add(std::string_view name, Ptr (*make)());
};

} // namespace ZOL

#define TUTORIAL_COMMAND(Class, name, ...) TUTORIAL_COMMAND_OF(Class, ::ZOL::TutorialCommand, name, __VA_ARGS__)
// One that adds to another kind.
#define TUTORIAL_COMMAND_OF(Class, Base, name, ...)                                                                    \
    DESCRIBE_DERIVED(Class, Base __VA_OPT__(, ) __VA_ARGS__);                                                          \
    [[maybe_unused]] static const bool is##Class##Known =                                                              \
        (::ZOL::TutorialCommand::add(name, []() -> ::ZOL::TutorialCommand::Ptr { return std::make_shared<Class>(); }), \
         true)
#define TUTORIAL_STEP(Class, name)                                                                                     \
    class Class : public ::ZOL::TutorialCommand {                                                                      \
    public:                                                                                                            \
        void execute(::ZOL::StateData& data) override;                                                                 \
        REFLECTED_VIRTUAL(Class);                                                                                      \
    };                                                                                                                 \
    TUTORIAL_COMMAND(Class, name);                                                                                     \
    void Class::execute([[maybe_unused]] ::ZOL::StateData& data)
