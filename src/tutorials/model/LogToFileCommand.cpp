/*
 * Gathers time-stamped messages from separate steps in static storage and sends them as one dump.
 * execute takes in a step's settings, adds its message and, on a commit, calls doCommit, which
 * empties the store once the lines have been handed to the gateway.
 */
#include "tutorials/model/LogToFileCommand.h"

#include "client/DeviceSettings.h"
#include "core/Date.h"
#include "net/Gateway.h"
#include "player/UserManager.h"

namespace ZOL {

namespace {

std::string timeStamp() { return Date(true).formatTimeStrLocal("yyyyMMddHHmmss"); }

} // namespace

void LogToFileCommand::execute(StateData&) {
    // The name is shared, so later steps needn't repeat it. It is read before the reset, so a step
    // with both ends up without a name.
    if (has("name")) name = text("name");
    reset = flag("reset", reset);
    msg = text("msg", msg);
    commit = flag("commit", commit);
    if (reset) {
        msgs.clear();
        name.clear();
    }
    if (!msg.empty()) {
        msg = timeStamp() + ":\n" + msg;
        msgs.push_back(msg);
    }
    if (commit && !msgs.empty()) doCommit(false);
}

void LogToFileCommand::doCommit(bool directCall) {
    constexpr const char* kCommand = "debug/logMessageToDump";
    Gateway* gateway = Gateway::instance();
    if (!gateway) return; // they wait for the next game
    std::string lines;
    for (const std::string& line : msgs) lines += (lines.empty() ? "" : "\n\n") + line;
    const std::string user = UserManager::user ? UserManager::user->userID() : "";
    // The file is named by the time of sending, with a name in front if there is one: "decks"
    // gives "decks_" and fourteen digits.
    const CallArgs dump{{"userID", user.empty() ? "NONE" : user},
                        {"device", DeviceSettings::getOSVersion()},
                        {"filename", (name.empty() ? "" : name + "_") + timeStamp()},
                        {"data", lines}};
    if (directCall)
        gateway->logError(kCommand, dump);
    else
        gateway->call(kCommand, dump);
    msgs.clear();
    name.clear();
}

TUTORIAL_COMMAND(LogToFileCommand, "log");

} // namespace ZOL
