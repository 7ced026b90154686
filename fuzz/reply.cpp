// Whatever the server answers, to the login and to the commands after it: the game goes on, or one error ends it.
#include "client/Shell.h"
#include "core/Errors.h"
#include "player/UserManager.h"
#include "tests/client/FakeServer.h"

using namespace ZOL;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static FakeServer server;
    server.answer = [=](const std::string&) { return Bytes(data, data + size); };
    ClientCore::Globals& globals = server.startGame();
    auto* gateway = globals.createSingleton<Gateway>();
    auto* users = globals.createSingleton<UserManager>();
    server.runFrame();
    Shell::onFatalError = [=](const FatalError&) { gateway->discardAllCalls(); };

    int answers = 0;
    const auto count = [&](GatewayCall& call, const Value& result) {
        answers++;
        result.ToString();
        call.successful = true;
    };
    try {
        users->login();
        for (int i = 0; i < 3; i++) server.runFrame();
        gateway->call("city/catchup", {{"userID", UserManager::user->userID()}}, count, count);
        users->setName("Ada");
        users->checkName("Ada", true);
        users->setCookie("fresh");
        for (int i = 0; i < 6; i++) server.runFrame();
    } catch (const QuenCore::Error&) {
        // ends in the restart popup
    }
    if (answers > 1) std::abort();
    SGuid::resetGuidList();
    return 0;
}
