// Real games against a server in this process, whose records a test can look at and change.
#pragma once

#include "core/Seeds.h"
#include "core/Strings.h"
#include "localserver/HttpServer.h"
#include "tests/TempFolder.h"

#include <gmock/gmock.h>

#include <cstdio>
#include <fstream>
#include <functional>
#include <string>
#include <vector>

using namespace QuenCore;

// Runs a server inside the test process and starts the real game as a child process that reaches
// it over HTTP on the loopback address. A test hands play() a script, then reads or changes the
// records through the same accounts object the gateway was given. Repeated calls within a test
// meet the same server.
class HostedGame : public testing::Test {
protected:
    explicit HostedGame(localserver::Line line = {}) : server(gateway, content, 0, line) {
        gateway.setTemplate("seasoned");
        gateway.hurry();
    }

    // Plays the script on that device, which keeps its state. Calls `onRemark` when the script comes to a line "# ...".
    // Gives the errors that were logged.
    std::vector<std::string> play(const std::string& device, const std::string& script,
                                  const std::function<void()>& onRemark = {}) const {
        // The temporary stream closes at the end of this statement, so the whole script is written
        // before the game starts.
        std::ofstream(folder / (device + ".txt")) << script;
        const std::string address = "http://127.0.0.1:" + std::to_string(server.port()) + "/";
        const std::string command = "ASAN_OPTIONS=detect_leaks=0 ZOL_SESSION_SECRET=" + std::string(kSecret) +
                                    " ZOL_SERVER=" + address + " ZOL_CONTENT=" + address +
                                    "content/ " ZOL_BUILD_DIR "/game --size 270x480 --state " + (folder / device) +
                                    " --script " + (folder / (device + ".txt")) + " 2>&1";
        std::vector<std::string> errors;
        std::string log;
        FILE* output = popen(command.c_str(), "r");
        // Remarks are handled on the calling thread while the game runs on without waiting for
        // them.
        for (char line[4096]; output && std::fgets(line, sizeof line, output);) {
            const std::string_view text = line;
            log += text;
            if (text.starts_with("# ") && onRemark) onRemark();
            if (text.starts_with("error: ") || text.starts_with("exception: ")) errors.emplace_back(text);
        }
        // pclose() waits for the game to end; a failed start or a non-zero status fails the test
        // and shows the whole log.
        EXPECT_TRUE(output && pclose(output) == 0) << log;
        return errors;
    }

    static constexpr const char* kSecret = "2F8A7A0E-6A3D-4B7F-9C21-5D0E8A4B6F37";
    const struct Repeated {
        Repeated() { countSeeds(); }
    } theServerDealsOutTheSame;
    const TempFolder folder;
    localserver::ContentStore content{ZOL_CONTENT};
    localserver::Accounts accounts{""};
    localserver::Gateway gateway{accounts, content, kSecret};
    // Declared last, so it is destroyed first, while the gateway and content it was given still
    // exist.
    localserver::HttpServer server;
};
