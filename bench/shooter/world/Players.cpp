// Who wins the hunts, for the table in docs/balance.md.
//     ZOL_HUNTS=24 bench/run shooter_world players                 (of each player in each hunt)
//     ZOL_HUNTS=24 ZOL_HUNT=sh4 bench/run shooter_world players    (in this one, to choose its numbers)
#include "bench/Bench.h"
#include "core/Errors.h"
#include "platform/engine/sound/AudioDevice.h"
#include "shooter/defs/UserMissionData.h"
#include "tests/shooter/world/HuntGear.h"
#include "tests/shooter/world/Thumbs.h"

#include <cstdio>
#include <future>
#include <semaphore>
#include <thread>

using namespace bench;
using namespace ZOL;

namespace {

// The table has seeds of its own: it would flatter numbers that were chosen by the same hunts.
constexpr int kFirstOfTable = 1001, kFirstOfChoice = 1;

enum Player { Beginner, Ordinary, Good, BeginnerLater, NumPlayers };
constexpr Thumbs::Habits kHabits[] = {Thumbs::kBeginner, Thumbs::kOrdinary, Thumbs::kGood, Thumbs::kBeginner};
constexpr const char* kNames[] = {"beginner", "ordinary", "good", "beginner later"};

struct Result {
    int won = 0, allStars = 0;
    float time = 0; // s, of those that were won
};

Result play(const HuntGear& gear, int player, int firstSeed, int hunts) {
    constexpr float kMost = 420; // s
    Result result;
    engine::AudioDevice::open(true); // nobody listens
    PlayedMission played;
    engine::App::drawOneFrameIn(25); // or looks
    for (played.seed = firstSeed; played.seed < firstSeed + hunts; played.seed++) {
        UserManager::shUser()->missionsData.delete_(gear.id); // stars add up in it
        gear.begin(played, player == BeginnerLater ? gear.later : gear.first);
        const ShooterManager& mission = *played.mission;
        Thumbs thumbs(kHabits[player], played.seed);
        played.playUntil(
            [&] {
                if (mission.getCurState() == PlayedMission::State::Active) thumbs.play(mission, played.frameTime);
                return mission.missionWon || mission.missionLost;
            },
            kMost);
        if (!mission.missionWon) continue;
        result.won++;
        result.time += mission.realTotalTime;
        result.allStars += played.mission->calculateStarRating(true) == UserMissionData::kStarsRequiredForRaid;
    }
    return result;
}

// In a program of its own, as each has but one game.
Result playBeside(const HuntGear& gear, int player, int firstSeed) {
    static std::counting_semaphore cores(std::max(std::thread::hardware_concurrency(), 1u));
    const std::string command = "ZOL_HUNT=" + std::string(gear.id) + " ZOL_PLAYER=" + std::to_string(player) +
                                " ZOL_SEED=" + std::to_string(firstSeed) +
                                " " ZOL_BUILD_DIR "/bin/bench_shooter_world players 2>/dev/null | tail -n 1";
    cores.acquire();
    std::FILE* const program = popen(command.c_str(), "r");
    Result result;
    const bool isRead = program && std::fscanf(program, "%d%d%f", &result.won, &result.allStars, &result.time) == 3;
    if (program) pclose(program);
    cores.release();
    if (!isRead) throw Error(std::string(gear.id) + " can't be played");
    return result;
}

// Of a hundred, as docs/balance.md says.
int leastWon(const HuntGear& gear, int player) {
    const std::ptrdiff_t place = &gear - kHuntGear;
    if (player == BeginnerLater) return place < 10 ? 33 : 25;
    return player != Beginner || place < 3 ? 50 : 0;
}

} // namespace

BENCH(players) {
    const char* const wanted = std::getenv("ZOL_HUNTS");
    const char* const only = std::getenv("ZOL_HUNT");
    const int hunts = wanted ? std::atoi(wanted) : 0;
    if (hunts <= 0) return; // they take minutes
    if (const char* const player = std::getenv("ZOL_PLAYER")) {
        const HuntGear& gear = *std::ranges::find(kHuntGear, std::string_view(only), &HuntGear::id);
        const Result result = play(gear, std::atoi(player), std::atoi(std::getenv("ZOL_SEED")), hunts);
        std::printf("%d %d %f\n", result.won, result.allStars, result.time);
        return;
    }

    struct Cell {
        const HuntGear& gear;
        int player;
        std::future<Result> result;
        int won = 0; // of a hundred
    };
    std::vector<Cell> cells;
    for (const HuntGear& gear : kHuntGear)
        for (int player = 0; player < NumPlayers && (!only || std::string_view(only) == gear.id); player++)
            cells.push_back({gear, player,
                             std::async(std::launch::async, playBeside, std::cref(gear), player,
                                        only ? kFirstOfChoice : kFirstOfTable)});

    std::printf("%-10s%24s%24s%24s%17s\n%-10s", "", kNames[0], kNames[1], kNames[2], kNames[3], "");
    for (int i = 0; i < 3; i++) std::printf("%8s%8s%8s", "won", "time", "stars");
    std::printf("%17s\n", "won");
    for (auto& [gear, player, future, won] : cells) {
        const Result result = future.get();
        won = result.won * 100 / hunts;
        if (player == 0) std::printf("%-10s", gear.id);
        if (player == BeginnerLater)
            std::printf("%16d%%\n", won);
        else
            std::printf("%7d%%%7.0fs%7d%%", won, result.time / float(std::max(result.won, 1)),
                        result.allStars * 100 / hunts);
        std::fflush(stdout);
    }
    for (const Cell& cell : cells)
        if (const int least = leastWon(cell.gear, cell.player); cell.won < least)
            figure(std::string(cell.gear.id) + ", " + kNames[cell.player], cell.won, "%", atLeast(least));
}
