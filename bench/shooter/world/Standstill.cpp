// Hunts of a marksman, who is lazy every other time, at several frame rates: does anybody run on the spot, pressed
// against a wall or against others?
//     ZOL_HUNTS=40 build/release/bin/bench_shooter_world standstill     (of each mission)
#include "bench/Bench.h"
#include "shooter/player/Marksman.h"
#include "shooter/targets/ActiveTarget.h"
#include "tests/shooter/world/PlayedMission.h"

#include <cstdio>
#include <map>

using namespace bench;
using namespace ZOL;
using engine::Vector3;

namespace {

constexpr float kStep = 0.3f;  // m: who gets so far in the time isn't stuck
constexpr float kPatience = 6; // s
constexpr float kRates[] = {25, 30, 60};

// How long each has wanted to go on, and hasn't got away from a place.
class Watch {
public:
    void look(const ShooterManager& mission, float dt) {
        for (const Target* target : mission.getTargets()) {
            const bool wantsToGo = target->isMoving() && !target->IsDead() && !target->escaped && !target->disabled;
            const Vector3 here = target->position(), way = here - _held[target].place;
            Held& held = _held[target];
            if (!wantsToGo || std::hypot(way.x, way.z) > kStep) held = {here, 0};
            held.time += dt;
            if (held.time <= longest) continue;
            longest = held.time;
            who = target->ToString() + ", " + target->GetStateAsString() + " at " + std::to_string(here.x) + ", " +
                  std::to_string(here.z);
        }
    }

    float longest = 0; // s
    std::string who;

private:
    struct Held {
        Vector3 place;
        float time = 0;
    };
    std::map<const Target*, Held> _held;
};

// Who rests most of the time has a crowd around him.
Watch hunt(PlayedMission& played, const std::string& id, bool rests) {
    constexpr float kMost = 200, kTurn = 8, kAwake = 1; // s
    Watch watch;
    played.open(id);
    const Marksman marksman;
    played.playUntil(
        [&] {
            ShooterManager& mission = *played.mission;
            played.keepPlayerAlive();
            const bool isAwake = !rests || std::fmod(mission.realTotalTime, kTurn) < kAwake;
            if (isAwake && mission.getCurState() == ShooterManager::State::Active)
                marksman.play(mission, played.frameTime);
            watch.look(mission, played.frameTime);
            return mission.missionWon || mission.missionLost;
        },
        kMost);
    return watch;
}

} // namespace

BENCH(standstill) {
    const char* const wanted = std::getenv("ZOL_HUNTS");
    const int hunts = wanted ? std::atoi(wanted) : 3;
    PlayedMission played;
    for (const auto& [id, campaign] : ShooterDefs::instance()->campaignMissions) {
        if (campaign->missionId != id) continue; // it is played under its own name
        float longest = 0;
        for (int i = 0; i < hunts; i++) {
            played.seed = i + 1;
            played.frameTime = 1 / kRates[std::size_t(i) % std::size(kRates)];
            const Watch watch = hunt(played, id, i % 2 == 1);
            longest = std::max(longest, watch.longest);
            if (watch.longest > kPatience)
                std::printf("%s, hunt %d: %.0f s: %s\n", id.c_str(), i + 1, watch.longest, watch.who.c_str());
        }
        figure(id + ": longest run on the spot", longest, "s", atMost(kPatience));
    }
}
