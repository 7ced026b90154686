// Scripted tests collect lines, which go to the server as one dump: also after an error that ends the game.
#include "tests/client/ManagersFixture.h"

#include "core/Json.h"
#include "net/Gateway.h"
#include "tutorials/model/LogToFileCommand.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::MatchesRegex;

namespace {

class LogStep : public WithManagers {
protected:
    LogStep() {
        globals->createSingleton<Gateway>();
        Gateway::sendReport = [this](const std::string& path, const Bytes& form) {
            sent = path + " " + std::string(textOf(form));
        };
    }
    ~LogStep() override { Gateway::sendReport = nullptr; }

    static void log(const std::string& step) {
        StateData state;
        TutorialCommand::make(Json::decode(R"({"n": "log", )" + step + "}").as<ObjectRef>())->execute(state);
    }

    std::string sent;
};

TEST_F(LogStep, CollectsUntilItIsSent) {
    log(R"("msg": "of the test before")");
    log(R"("reset": true, "name": "nameless")");
    EXPECT_TRUE(LogToFileCommand::name.empty()); // a reset forgets it too
    log(R"("name": "decks", "msg": "first")");
    log(R"("msg": "second")");
    LogToFileCommand::doCommit(true);
    EXPECT_THAT(sent, MatchesRegex("gateway/debug/logMessageToDump userID=NONE&device=.*&filename=decks_[0-9]{14}&data="
                                   "[0-9]{14}%3A%0Afirst%0A%0A[0-9]{14}%3A%0Asecond&session=.*"));
    EXPECT_TRUE(LogToFileCommand::msgs.empty());

    sent.clear();
    log(R"("commit": true)"); // nothing to send
    EXPECT_FALSE(Gateway::instance()->hasPendingCalls());
    log(R"("msg": "alone", "commit": true)");
    EXPECT_TRUE(Gateway::instance()->hasPendingCalls("debug/logMessageToDump"));
    EXPECT_TRUE(sent.empty()); // it goes with the other calls
}

} // namespace
