// Scripted tests collect lines, which go to the server as one dump: also after an error that ends the game.
#include "tests/client/ManagersFixture.h"

#include "core/Json.h"
#include "core/KVR.h"
#include "net/Gateway.h"
#include "platform/device/Transfer.h"
#include "tutorials/model/LogToFileCommand.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::MatchesRegex;

namespace {

class LogStep : public WithManagers {
protected:
    LogStep() {
        globals->createSingleton<Gateway>();
        KVR::envVars().put("kUrlBase", "http://server/");
        device::Transfer::carrier = [this](const std::shared_ptr<device::Transfer>& transfer) {
            sent = transfer->request.url + " " + std::string(textOf(*transfer->request.body));
        };
    }
    ~LogStep() override { device::Transfer::carrier = {}; }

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
    EXPECT_THAT(
        sent,
        MatchesRegex("http://server/gateway/debug/logMessageToDump userID=NONE&device=.*&filename=decks_[0-9]{14}&data="
                     "[0-9]{14}%3A%0Afirst%0A%0A[0-9]{14}%3A%0Asecond&session=.*"));
    EXPECT_TRUE(LogToFileCommand::msgs.empty());

    sent.clear();
    log(R"("commit": true)"); // nothing to send
    EXPECT_FALSE(Gateway::instance()->hasPendingCalls());
    log(R"("msg": "alone", "commit": true)");
    EXPECT_TRUE(Gateway::instance()->hasPendingCalls("debug/logMessageToDump"));
    EXPECT_THAT(sent, testing::StartsWith("http://server/gateway/batch")); // with the other calls
}

} // namespace
