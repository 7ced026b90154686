// The server's program itself, as it runs for weeks.
#include "core/ASArray.h"
#include "core/Date.h"
#include "tests/TempFolder.h"
#include "tests/localserver/Requests.h"

#include <gmock/gmock.h>
#include <httplib.h>

#include <csignal>
#include <cstdio>
#include <fstream>
#include <sstream>

using namespace QuenCore;

namespace {

class ServerProgram : public testing::Test {
protected:
    static constexpr const char* kSecret = "2f8a7a0e-6a3d-4b7f-9c21-5d0e8a4b6f37";

    explicit ServerProgram(const std::string& options) {
        const std::string command = "echo $$; ZOL_SESSION_SECRET=" + std::string(kSecret) +
                                    " exec " ZOL_BUILD_DIR "/localserver/localserver --content assets/data" +
                                    " --new-state " + folder / "state" + " " + options + " 2>" + folder / "log";
        program = popen(command.c_str(), "r");
        EXPECT_EQ(std::fscanf(program, "%d listening on %d", &process, &port), 2) << log();
    }
    ~ServerProgram() override {
        kill(process, SIGTERM);
        EXPECT_EQ(pclose(program), 0) << log();
    }

    std::string log() {
        std::stringstream text;
        text << std::ifstream(folder / "log").rdbuf();
        return text.str();
    }
    // As the game does it: when there is no answer, the same comes again.
    ObjectRef send(const std::string& body) {
        httplib::Client client("127.0.0.1", port);
        client.set_read_timeout(std::chrono::minutes(10)); // who gives up doesn't know what a server did before its end
        while (true) {
            const auto answer = client.Post("/gateway/batch", body, "application/x-www-form-urlencoded");
            if (answer && answer->status == 200) return Json::decode(answer->body).as<ObjectRef>();
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    }

    const TempFolder folder;
    std::FILE* program = nullptr;
    int process = 0, port = 0;
};

// What a player brings is soon too much for it. It had more than that from the start.
struct FullServer : ServerProgram {
    FullServer() : ServerProgram("--memory 1") {}
};

} // namespace

// Its disk may not be mounted, and whoever logs in where nobody knows him loses his account.
TEST(Server, BeginsANewFolderOnlyWhenToldTo) {
    const TempFolder folder;
    const std::string command = "ZOL_SESSION_SECRET=x timeout 60 " ZOL_BUILD_DIR
                                "/localserver/localserver --content assets/data --state " +
                                folder / "" + " 2>&1";
    EXPECT_EQ(WEXITSTATUS(std::system(command.c_str())), 1);
    EXPECT_FALSE(std::filesystem::exists(folder / "accounts.sqlite"));
}

TEST_F(FullServer, StartsAnewAndPlayersGoOn) {
    const auto starts = [this] {
        const std::string text = log();
        int count = 0;
        for (auto at = text.find("anew"); at != std::string::npos; at = text.find("anew", at + 1)) count++;
        return count;
    };
    std::this_thread::sleep_for(std::chrono::seconds(2));
    EXPECT_EQ(starts(), 0) << "while nobody plays";
    std::int64_t time = Date::currentTimeMillis();
    const ObjectRef login = send(loginBody("", "", 0, {"", "", kSecret}, time));
    const ASObject& player = *login->get("results").array()->get(0).object()->get("data").object();
    const Sender sender{player.get("userID").ToString(), player.get("sessionID").ToString(), kSecret};
    while (starts() < 3) {
        const std::string calls = R"([{"endpoint":"user","method":"setCookie","params":{"cookie":["played"]}}])";
        const ObjectRef reply = send(requestBody("calls=" + Strings::escapeData(calls) + "&", sender, ++time));
        ASSERT_TRUE(reply->hasOwnProperty("results")) << Json::encode(reply);
    }
}
