// Reports how far the player has come.
#pragma once

#include "tutorials/model/Tutorial.h"

namespace ZOL {

// What is missing comes from the tutorial and its state, and then stays.
class LogTutorialCommand : public TutorialCommand {
public:
    float section = -1;
    std::string step;
    bool isFinal = false;
    std::string loop; // "ca", "cs" or "sh"

    void execute(StateData& data) override;
    static void doLog(float section, const std::string& step, bool isFinal, const std::string& loop);

    REFLECTED_VIRTUAL(LogTutorialCommand);
};

} // namespace ZOL
