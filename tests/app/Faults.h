// The real game and a server in the test's hands, which acts on the script's remarks: it can fail, change what it knows
// or live at another time.
#pragma once

#include "core/Date.h"
#include "core/Log.h"
#include "localserver/HttpServer.h"
#include "tests/TempFolder.h"
#include "tests/localserver/Requests.h"

#include <gmock/gmock.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <sstream>

using namespace QuenCore;
namespace fs = std::filesystem;

// A test writes a script with remarks, and play() runs the game on it as a process of its own. At
// each remark the game stops until the test has done what belongs to it, such as taking the server
// away. The server runs inside the test's process, so the tests can also read and change the
// accounts directly.
class Faults : public testing::Test {
protected:
    // The gateway and the game's environment must have the same one.
    static constexpr const char* kSecret = "2F8A7A0E-6A3D-4B7F-9C21-5D0E8A4B6F37";

    // Each test begins with a running server. One that wants none calls stopServer() first.
    Faults() { startServer(); }

    void startServer() {
        // A new gateway forgets what the old one had in memory, while the accounts stay. A server
        // that still runs works on the old gateway, so it has to be stopped before this.
        gateway = std::make_unique<localserver::Gateway>(accounts, *content, kSecret);
        gateway->setTemplate("seasoned");
        gateway->hurry();
        listen();
    }
    // Opens the line again to the same gateway. After stopServer() this is a lost network, whereas
    // startServer() is a server that starts anew.
    void listen() {
        // Returns at once while isHeld is false and blocks the call while it is true.
        const localserver::Line line{.hold = [this] { isHeld.wait(true); }};
        server = std::make_unique<localserver::HttpServer>(*gateway, *content, port, line);
        // Port 0 lets the system choose a free one the first time. It is kept from then on,
        // because a running game knows the server by this address.
        port = server->port();
    }
    void stopServer() { server.reset(); }
    // The line keeps all calls until it lets them go.
    void hold(bool isOn) {
        // The value must change before the waiting calls are woken, as they look at it again and
        // would go back to sleep.
        isHeld = isOn;
        isHeld.notify_all();
    }
    void readContent(const fs::path& from) {
        // Server and gateway work on the old store, so the server goes first and both are made
        // anew afterwards.
        stopServer();
        content = std::make_unique<localserver::ContentStore>(from);
        startServer();
    }

    // What the script remarks ("# name") happens here; the game goes on afterwards.
    using Events = std::map<std::string, std::function<void()>>;
    void play(const std::string& script, const Events& events = {}) {
        std::ofstream out(folder / "script");
        std::istringstream lines(script);
        // The files are numbered in the order of the remarks, and the loop below counts in the
        // same way. The second remark of a script waits for happened1, whatever its name is.
        int waits = 0;
        for (std::string text; std::getline(lines, text);) {
            out << text << "\n";
            if (!text.starts_with("# ")) continue;
            const std::string happened = folder / ("happened" + std::to_string(waits++));
            // A file left behind would let the game go on before the event has happened.
            fs::remove(happened); // from the last play
            out << "file " << happened << " 60\n";
        }
        out.close();
        int happened = 0;
        const std::string address = "http://127.0.0.1:" + std::to_string(port) + "/";
        const std::string command = "ASAN_OPTIONS=detect_leaks=0 ZOL_SESSION_SECRET=" + std::string(kSecret) +
                                    " ZOL_SERVER=" + address + " ZOL_CONTENT=" + address +
                                    "content/ " ZOL_BUILD_DIR "/game --size 540x960 --state " + folder / "game" +
                                    " --data " + data + " --later " + std::to_string(later) + " --script " +
                                    folder / "script" + " 2>" + folder / "log";
        std::FILE* game = popen(command.c_str(), "r");
        ASSERT_TRUE(game);
        char line[1000];
        std::string printed;
        while (std::fgets(line, sizeof line, game)) {
            printed += line;
            const std::string text(line, std::string_view(line).find('\n'));
            if (!text.starts_with("# ")) continue;
            // A remark without an entry in events throws here. One entry may serve several remarks
            // of the same name.
            events.at(text.substr(2))();
            // Made after the event has returned, since this file is what the game is waiting for.
            std::ofstream(folder / ("happened" + std::to_string(happened++)));
        }
        // The game ends with 0 when its script went through. Otherwise the test fails with what
        // the game printed and its log.
        if (pclose(game) == 0) return;
        std::stringstream log;
        log << std::ifstream(folder / "log").rdbuf();
        FAIL() << printed << log.str();
    }

    // To be looked at by people.
    static std::string picture(const std::string& name) {
        return "run 1\npicture " ZOL_BUILD_DIR "/pictures/faults_" + name + ".png\n";
    }

    std::string account() { return *accounts.database().run("SELECT id FROM account")[0][0]; }
    // As the server has it.
    std::int64_t warCoins() { return accounts.section(account(), "userDetails")->getLong("caSoftC", 0); }
    std::int32_t winsOf(const char* section, const char* mission) {
        // A mission that hasn't been played has no record and counts as 0 wins.
        const Value record = accounts.section(account(), section)->get(mission);
        return record.isObject() ? record.object()->getInteger("wins", 0) : 0;
    }
    std::int32_t componentOf(const char* card, const char* component) {
        const Value components = accounts.section(account(), "battleCards")->get(card).object()->get("comp");
        const Value own = components.isObject() ? components.object()->get(component) : Value();
        return own.isObject() ? own.object()->getInteger("level", 0) : 0;
    }

    // Another device with the same account.
    void logInElsewhere() {
        const std::string id = account();
        const std::int64_t now = Date::currentTimeMillis();
        // The proof covers the time too, so the same moment must stand in the proof and in the
        // login.
        const std::string proof = Util::MD5Hash(id + accounts.secretOf(id) + std::to_string(now));
        const std::string reply = gateway->answer("batch", loginBody(id, proof, now, {"", "", kSecret}, now));
        EXPECT_THAT(reply, testing::HasSubstr("sessionID"));
    }

    // Set by the test while the server's calls wait on it, hence atomic. It is declared before the
    // server and so outlives it.
    std::atomic<bool> isHeld = false;
    std::int64_t later = 0; // seconds by which the game's clock is ahead when it starts
    const TempFolder folder;
    std::string data = ZOL_DATA;
    // The order from here on matters: members are destroyed from the last to the first, so the
    // server goes before the gateway, and both before the accounts and the content they use.
    std::unique_ptr<localserver::ContentStore> content = std::make_unique<localserver::ContentStore>(ZOL_CONTENT);
    localserver::Accounts accounts{""};
    std::unique_ptr<localserver::Gateway> gateway;
    std::unique_ptr<localserver::HttpServer> server;
    int port = 0;
};
