// Who wins the hunts, and how those are lost who don't: docs/balance.md has the table.
//     ZOL_HUNTS=16 build/release/bin/bench_shooter_world players                   (of each player in each hunt)
//     ZOL_HUNTS=16 ZOL_HUNT=sh4 build/release/bin/bench_shooter_world players      (in this one)
#include "bench/Bench.h"
#include "shooter/defs/UserMissionData.h"
#include "shooter/mission/Conditions.h"
#include "tests/shooter/world/HuntGear.h"
#include "tests/shooter/world/Thumbs.h"

#include <cstdio>
#include <map>

using namespace bench;
using namespace ZOL;
using ShooterConditions::ConditionReason;

BENCH(players) {
    constexpr float kMost = 420; // s
    const char* const wanted = std::getenv("ZOL_HUNTS");
    const char* const only = std::getenv("ZOL_HUNT");
    const int hunts = wanted ? std::atoi(wanted) : 3;
    PlayedMission played;
    std::printf("%-22s   won  time  stars    killed  friend killed  too late\n", "");
    for (const HuntGear& gear : kHuntGear) {
        if (only && std::string_view(only) != gear.id) continue;
        for (const Thumbs::Habits& habits : {Thumbs::kBeginner, Thumbs::kOrdinary, Thumbs::kGood}) {
            int won = 0, allStars = 0;
            float time = 0;
            std::map<ConditionReason, int> lost;
            for (played.seed = 1; played.seed <= hunts; played.seed++) {
                UserManager::shUser()->missionsData.delete_(gear.id); // stars add up in it
                gear.begin(played);
                const ShooterManager& mission = *played.mission;
                Thumbs thumbs(habits, played.seed);
                played.playUntil(
                    [&] {
                        if (mission.getCurState() == PlayedMission::State::Active)
                            thumbs.play(mission, played.frameTime);
                        return mission.missionWon || mission.missionLost;
                    },
                    kMost);
                if (!mission.missionWon) {
                    lost[mission.lossReason]++;
                    continue;
                }
                won++;
                time += mission.realTotalTime;
                allStars += played.mission->calculateStarRating(true) == UserMissionData::kStarsRequiredForRaid;
            }
            std::printf("%-10s %-10s %4d%% %4.0fs %5d%% %9d %14d %9d\n", gear.id, habits.name, won * 100 / hunts,
                        time / float(std::max(won, 1)), allStars * 100 / hunts, lost[ConditionReason::PlayerDead],
                        lost[ConditionReason::SurvivorDead], lost[ConditionReason::OutOfTime]);
        }
    }
}
