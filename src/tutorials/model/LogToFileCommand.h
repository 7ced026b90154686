// The step "log" of tutorials collects lines, and sends them to the server under one name:
//     {"n": "log", "reset": true}   {"n": "log", "name": "decks", "msg": "opened"}   {"n": "log", "commit": true}
// A reset forgets the name, too.
#pragma once

#include "tutorials/model/TutorialCommand.h"

#include <string>
#include <vector>

namespace ZOL {

class LogToFileCommand : public TutorialCommand {
public:
    void execute(StateData& data) override;
    // Sends all lines, and forgets them. `directCall`: at once, when the other calls to the server are given up.
    static void doCommit(bool directCall);

    // Of all steps; they outlive the game in progress.
    inline static std::string name;
    inline static std::vector<std::string> msgs;

    REFLECTED_VIRTUAL(LogToFileCommand);

private:
    std::string msg;
    bool reset = false, commit = false;
};

} // namespace ZOL
