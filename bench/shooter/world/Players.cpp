// Who wins the hunts, for the table in docs/balance.md.
//     ZOL_HUNTS=8 build/release/bin/bench_shooter_world players                 (of each player in each hunt)
//     ZOL_HUNTS=8 ZOL_HUNT=sh4 build/release/bin/bench_shooter_world players    (in this one)
#include "bench/Bench.h"
#include "shooter/defs/UserMissionData.h"
#include "tests/shooter/world/HuntGear.h"
#include "tests/shooter/world/Thumbs.h"

#include <cstdio>

using namespace bench;
using namespace ZOL;

namespace {

struct Result {
    int won = 0, allStars = 0;
    float time = 0; // s, of those that were won
};

Result play(PlayedMission& played, const HuntGear& gear, const HuntGear::Worn& worn, const Thumbs::Habits& habits,
            int hunts) {
    constexpr float kMost = 420; // s
    Result result;
    for (played.seed = 1; played.seed <= hunts; played.seed++) {
        UserManager::shUser()->missionsData.delete_(gear.id); // stars add up in it
        gear.begin(played, worn);
        const ShooterManager& mission = *played.mission;
        Thumbs thumbs(habits, played.seed);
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

} // namespace

BENCH(players) {
    const char* const wanted = std::getenv("ZOL_HUNTS");
    const char* const only = std::getenv("ZOL_HUNT");
    const int hunts = wanted ? std::atoi(wanted) : 0;
    if (hunts <= 0) return; // they take minutes
    PlayedMission played;
    std::printf("%-10s%24s%24s%24s%17s\n%-10s", "", "beginner", "ordinary", "good", "beginner later", "");
    for (int i = 0; i < 3; i++) std::printf("%8s%8s%8s", "won", "time", "stars");
    std::printf("%17s\n", "won");
    for (const HuntGear& gear : kHuntGear) {
        if (only && std::string_view(only) != gear.id) continue;
        std::printf("%-10s", gear.id);
        for (const Thumbs::Habits& habits : {Thumbs::kBeginner, Thumbs::kOrdinary, Thumbs::kGood}) {
            const Result result = play(played, gear, gear.first, habits, hunts);
            std::printf("%7d%%%7.0fs%7d%%", result.won * 100 / hunts, result.time / float(std::max(result.won, 1)),
                        result.allStars * 100 / hunts);
        }
        std::printf("%16d%%\n", play(played, gear, gear.later, Thumbs::kBeginner, hunts).won * 100 / hunts);
        std::fflush(stdout);
    }
}
