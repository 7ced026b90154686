#include "tests/shooter/world/MissionFixture.h"
#include "tests/shooter/world/Thumbs.h"

using namespace ZOL;

TEST_F(MissionTest, BeginnersWinTheFirstHuntsWithinThreeTries) {
    for (const char* id : {"sh1", "sh2", "sh3"}) {
        bool isWon = false;
        for (seed = 1; !isWon && seed <= 3; seed++) {
            open(id);
            Thumbs thumbs(Thumbs::kBeginner, seed);
            playUntil(
                [&] {
                    if (mission->getCurState() == State::Active) thumbs.play(*mission, kFrame);
                    return mission->missionWon || mission->missionLost;
                },
                240);
            isWon = mission->missionWon;
        }
        EXPECT_TRUE(isWon) << id;
    }
}
