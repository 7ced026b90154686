// Whoever plays for the first time: slow thumbs that miss by some degrees, no sights, no head shots, no reloading in
// time.
#include "core/Chance.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/targets/Target.h"
#include "tests/shooter/world/MissionFixture.h"

using namespace ZOL;
using engine::Quaternion;
using engine::Vector3;

namespace {

class Beginners : public MissionTest {
protected:
    static constexpr float kTurn = 45, kError = 6, kIsOnTarget = 8; // degrees, the first in a second
    static constexpr float kSurprise = 1.5f, kAimsAnew = 0.4f;      // s

    bool wins() {
        open("sh1");
        playUntil(
            [this] {
                if (mission->getCurState() == State::Active) aim();
                return mission->missionWon || mission->missionLost;
            },
            240);
        return mission->missionWon;
    }

private:
    static float halfTurn(float degrees) { return std::remainder(degrees, 360.0f); }
    const Target* nearest() const {
        const Vector3 eyes = mission->thisPlayer->headPos;
        const Target* best = nullptr;
        for (const Target* target : mission->getTargets())
            if (target->isEnemy() && !target->IsDead() && !target->escaped && !target->disabled &&
                (!best || engine::distance(target->position(), eyes) < engine::distance(best->position(), eyes)))
                best = target;
        return best;
    }
    void aim() {
        const Target* const target = nearest();
        if (target != last) wait = kSurprise;
        last = target;
        if (!target || (wait -= kFrame) > 0) return;
        if ((sinceAim += kFrame) > kAimsAnew) {
            sinceAim = 0;
            error = {chance.real(-kError, kError), chance.real(-kError, kError), 0};
        }
        ShooterPlayer& player = *mission->thisPlayer;
        const Vector3 wanted =
            Quaternion::look(Vector3(target->getCenterPosition()) - player.headPos).toEuler() + error;
        const Vector3 now = player.getRotation();
        Vector3 turn{halfTurn(wanted.x - now.x), halfTurn(wanted.y - now.y), 0};
        const float angle = turn.length();
        if (angle > kTurn * kFrame) turn *= kTurn * kFrame / angle;
        player.lookDirection += turn;
        if (angle < kIsOnTarget) player.fire();
    }

    Chance chance{1};
    const Target* last = nullptr;
    Vector3 error;
    float wait = 0, sinceAim = 0; // s
};

} // namespace

TEST_F(Beginners, WinTheFirstHuntWithinThreeTries) {
    const auto winsNext = [this](std::int64_t attempt) {
        seed = attempt;
        return wins();
    };
    EXPECT_TRUE(winsNext(1) || winsNext(2) || winsNext(3));
}
