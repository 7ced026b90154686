// Points at a thing on the screen, uncovers it, and may make it the only one that can be pressed.
#pragma once

#include "platform/movie/DisplayObject.h"
#include "tutorials/model/Tutorial.h"

#include <span>

namespace ZOL {

class FocusOnUICommand : public TutorialCommand {
public:
    void execute(StateData& data) override;
    REFLECTED_VIRTUAL(FocusOnUICommand);

    // Steps that find their targets in another way end here. The arrow goes with the state, unless "manual" says
    // otherwise.
    static void doFocus(const std::shared_ptr<movie::DisplayObject>& target, StateData& data,
                        const TutorialCommand& step, const std::string& key);
};

class RemoveFocusCommand : public TutorialCommand {
public:
    void execute(StateData& data) override;
    REFLECTED_VIRTUAL(RemoveFocusCommand);
};

namespace TutorialTargets {

// The clip of the screen that "root" names, else the stage. Null without any.
std::shared_ptr<movie::DisplayObject> rootOf(const TutorialCommand& step);
// By "target", names joined by "/": below the screen, or, when it has none, anywhere.
std::shared_ptr<movie::DisplayObject> find(const TutorialCommand& step);

} // namespace TutorialTargets

} // namespace ZOL
