// Opens screens, whatever lies open.
#pragma once

#include "tutorials/model/Tutorial.h"

namespace ZOL {

class LaunchScreenCommand : public TutorialCommand {
public:
    std::string swfPath; // of screens that are opened by their class alone
    bool navScreen = true, debug = false, allowSlowReflect = false;

    void execute(StateData& data) override;
    REFLECTED_VIRTUAL(LaunchScreenCommand);

protected:
    // In place of all others. Without such a battle or mission, nothing happens.
    // `more`: what else the battle's screen may be told.
    static void openBattle(const std::string& campaignMissionID, const std::string& scenario,
                           const ObjectRef& more = nullptr);
    static void openMission(const std::string& campaignID, bool debug);
};

// Opens one entry of a list each time the step runs. When none is left it tells "repeatsDone", and begins anew.
class Series {
public:
    // "" at the end.
    std::string next(const std::vector<std::string>& entries);

private:
    std::vector<std::string> _left;
    bool _inProgress = false;
};

} // namespace ZOL
