// A small game and content server on this machine, so that the client can run.
//
//   localserver --content FOLDER --new-state|--state FOLDER [--port N] [--later SECONDS] [--delay MS] [--lost PERCENT]
//               [--late PERCENT] [--accounts TEMPLATE] [--memory MB]
//
// --new-state is for the first start, --state for all others: on a disk that isn't mounted everybody would begin anew.
// --delay, --lost and --late make a bad line of the way to the game server. New accounts begin as resets/TEMPLATE.jsn
// says. The secret that signs requests comes from the environment variable ZOL_SESSION_SECRET, which the client reads
// too. Prints "listening on PORT" once it does.
//
// Players fill its memory slowly, as an object's keys stay there (core/KeyPool.h). When it has taken --memory more than
// at its start, or half of what the machine has, the server starts anew, and they don't notice: so nobody is ever
// refused for what others have brought.
#include "core/ClockShift.h"
#include "core/Date.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "core/Seeds.h"
#include "localserver/HttpServer.h"

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <malloc.h>
#include <map>
#include <mutex>
#include <optional>
#include <utility>
#include <vector>

#include <sys/stat.h>
#include <unistd.h>

namespace {

// Whoever sends nonsense all day doesn't fill the disk with it, nor hide the server's own faults: each level has its
// room.
QuenCore::Log::Sink printer() {
    return [minute = std::int64_t{0}, printed = std::size_t{0}](std::string_view told) mutable {
        constexpr std::size_t kLongest = 2000, kMost = 100'000; // of a line; in a minute
        static std::mutex mutex;
        const std::lock_guard lock(mutex);
        if (const std::int64_t now = QuenCore::Date::currentTimeSecs() / 60; now != std::exchange(minute, now))
            printed = 0;
        if (printed > kMost) return;
        std::string line(told.substr(0, kLongest));
        std::ranges::replace_if( // players' words may be in it: they begin no line of their own
            line, [](unsigned char c) { return c < 32 || c == 127; }, ' ');
        printed += line.size();
        std::cerr.clear(); // after a full disk it would stay silent
        std::cerr << line << (printed > kMost ? "\n... and more in this minute" : "") << std::endl;
    };
}

std::int64_t megabytesInUse() {
    std::int64_t size = 0, present = 0; // pages
    std::ifstream("/proc/self/statm") >> size >> present;
    return present * sysconf(_SC_PAGESIZE) >> 20;
}

std::int64_t megabytesOfMachine() { return sysconf(_SC_PHYS_PAGES) * sysconf(_SC_PAGESIZE) >> 20; }

// Tells the program that begins again that its accounts are sound: they were in use a moment ago.
constexpr const char* kStateIsSound = "ZOL_STATE_IS_SOUND";

void checkState(const std::string& folder, bool isNew) {
    std::error_code missing;
    const std::uintmax_t size = std::filesystem::file_size(folder + "/accounts.sqlite", missing);
    const bool hasPlayers = !missing && size > 0; // a copy that met a full disk is empty
    if (hasPlayers != isNew) return;
    throw QuenCore::Error(folder + (isNew ? " has an accounts.sqlite already: use --state"
                                          : " has no accounts.sqlite. If this is the first start, use --new-state"));
}

// Ends this program and begins it again, as the same process. Returns only when that fails.
void startAnew(char* program, std::map<std::string, std::string>& options) {
    std::vector<char*> words{program};
    for (auto& [name, value] : options) words.insert(words.end(), {const_cast<char*>(name.data()), value.data()});
    words.push_back(nullptr);
    if (!std::freopen("/dev/null", "w", stdout)) return; // who has started it knows the port
    setenv(kStateIsSound, "1", 1);
    execv("/proc/self/exe", words.data());
}

} // namespace

int main(int count, char** words) {
    // Threads share a few heaps: else each keeps the room that its longest request took, and there are hundreds.
    mallopt(M_ARENA_MAX, 4);
    std::map<std::string, std::string> options{
        {"--content", ""}, {"--state", ""}, {"--new-state", ""}, {"--port", "0"},           {"--later", "0"},
        {"--delay", "0"},  {"--lost", "0"}, {"--late", "0"},     {"--accounts", "default"}, {"--memory", "1000"}};
    bool isKnown = true;
    for (int i = 1; i < count; i += 2) {
        isKnown = isKnown && options.contains(words[i]) && i + 1 < count;
        if (isKnown) options[words[i]] = words[i + 1];
    }
    const bool isNew = !options["--new-state"].empty();
    if (isNew) options["--state"] = std::exchange(options["--new-state"], "");
    const char* secret = std::getenv("ZOL_SESSION_SECRET");
    if (!isKnown || options["--content"].empty() || options["--state"].empty() || !secret || !*secret) {
        std::cerr << "usage: ZOL_SESSION_SECRET=... localserver --content FOLDER --new-state|--state FOLDER "
                     "[--port N] [--later SECONDS] [--delay MS] [--lost PERCENT] [--late PERCENT] "
                     "[--accounts TEMPLATE] [--memory MB]\n";
        return 2;
    }
    umask(0077); // what players write is nobody else's business
    QuenCore::Log::setLogger(nullptr, printer(), printer());
    std::signal(SIGPIPE, SIG_IGN); // whoever reads what it logs may go
    // Blocked before any thread starts, so that all of them leave these to the wait below.
    sigset_t ends;
    sigemptyset(&ends);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) sigaddset(&ends, signal);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    const bool isSound = std::getenv(kStateIsSound);
    unsetenv(kStateIsSound); // it holds for this start alone
    const std::int64_t later = std::atoll(options["--later"].c_str());
    QuenCore::setClockShift(later * 1000);
    const bool isScripted = std::getenv("ZOL_HURRIED"); // who plays so meets the same each time, but others tomorrow
    if (isScripted) QuenCore::countSeeds(later);
    bool isFull = false;
    try {
        checkState(options["--state"], isNew);
        if (isNew) std::filesystem::create_directories(options["--state"]);
        localserver::Accounts accounts(options["--state"], isSound);
        localserver::ContentStore content(options["--content"]);
        localserver::Gateway gateway(accounts, content, secret);
        if (std::getenv("ZOL_TEST_SHOP")) gateway.openTestShop(); // the client reads it too
        if (std::getenv("ZOL_DEVELOPER")) gateway.openToDevelopers();
        if (isScripted) gateway.hurry();
        gateway.setTemplate(options["--accounts"]);
        const auto number = [&options](const char* name) { return std::atoi(options[name].c_str()); };
        // Makers of stories publish them here.
        const char *user = std::getenv("ZOL_ADMIN_USER"), *code = std::getenv("ZOL_ADMIN_CODE");
        std::optional<localserver::ContentBuild> build;
        if (std::getenv("ZOL_DEVELOPER") && user && code && *code)
            build.emplace(content, options["--state"], user, code);
        localserver::HttpServer server(gateway, content, number("--port"),
                                       {number("--delay"), number("--lost"), number("--late")},
                                       build ? &*build : nullptr);
        std::cout << "listening on " << server.port() << std::endl;
        constexpr timespec kSecond{1, 0};
        const std::int64_t room = std::min<std::int64_t>(std::atoll(options["--memory"].c_str()),
                                                         megabytesOfMachine() / 2),
                           most = megabytesInUse() + room; // what accounts take comes with each start
        while (!isFull && sigtimedwait(&ends, nullptr, &kSecond) < 0) isFull = megabytesInUse() > most;
        if (isFull) QuenCore::Log::Warn("the memory is full: the server starts anew");
        options["--port"] = std::to_string(server.port());
    } catch (const QuenCore::Error& error) {
        std::cerr << error.text() << "\n";
        return 1;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
    if (!isFull) return 0;
    startAnew(words[0], options);
    std::cerr << "can't start anew\n";
    return 1;
}
