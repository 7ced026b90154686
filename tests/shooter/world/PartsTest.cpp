// Small things under a mission: its recording's bytes, its speeds, its countdowns.
#include "core/ByteArray.h"
#include "platform/engine/Clock.h"
#include "shooter/defs/ShootReplay.h"
#include "shooter/mission/STimer.h"
#include "shooter/mission/ShooterRandom.h"
#include "shooter/mission/TimeScales.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::ElementsAre;

TEST(ShootReplay, HasTheFormatThatTheServerReads) {
    ShootSeq recording;
    recording.userID = "u1";
    recording.campaignID = "c1";
    recording.frames.emplace_back().actions.emplace_back(ShootAction_Init());
    recording.encode();
    recording.encode();                                                                   // nothing new
    EXPECT_THAT(recording.buffer().toArray(), ElementsAre(0, 8, 'u', '1', 0, 'c', '1', 0, // version, who, where
                                                          0, 0, 0, 0,                     // time
                                                          0, 1, 0, 0, 0, 0, 0, 0,         // one action: begins, bare
                                                          0, 0, 0, 0));                   // no hits, no states
}

TEST(TimeScales, TheMostUrgentRules) {
    TimeScales scales(SFix(2.0f)); // a second
    const auto ask = [&](float world, float seconds, int priority, float delay = 0) {
        const auto scale = scales.getTimeScaleObject();
        scale->worldScale = SFix(world);
        scale->activeTimer = SFix(seconds);
        scale->delayTimer = SFix(delay);
        scale->priority = priority;
        scale->switchSpeed = SFix::Zero; // at once
        scales.queueTimeScale(scale);
        return scale;
    };
    const auto after = [&](float seconds) {
        scales._updateTimeScale(SFix(seconds));
        EXPECT_EQ(engine::Clock::timeScale(), float(scales.getCurTimeScale()));
        return float(scales.getCurTimeScale());
    };
    int begun = 0, ended = 0;
    ask(0.5f, 2, 100);
    const auto urgent = ask(0.25f, 0.5f, 1, 1);
    urgent->onBegin = [&](auto&) { begun++; };
    urgent->onComplete = [&](auto&) { ended++; };
    EXPECT_EQ(after(1), 0.5f);
    EXPECT_EQ(after(0.25f), 0.25f);
    EXPECT_EQ(after(0.25f), 0.5f); // both are near their ends
    EXPECT_EQ(begun, 1);
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(after(1), 1); // glides back, and a second is more than it needs
    scales.setDefaultTimeScale(SFix::Zero, SFix::One);
    EXPECT_EQ(after(0.25f), 0.5f);
    scales.setDefaultTimeScaleImmediate(SFix::One, SFix::One);
    EXPECT_EQ(engine::Clock::timeScale(), 1);
}

TEST(STimer, EndsOnceOrAgainAndAgain) {
    int ends = 0;
    STimer timer(SFix::One, [&] { ends++; });
    for (int i = 0; i < 8; i++) timer.update(SFix(0.5f));
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(timer.isComplete());
    timer.loop = true;
    timer.reset();
    for (int i = 0; i < 8; i++) timer.update(SFix(0.5f));
    EXPECT_EQ(ends, 5);
    timer.loop = false;
    timer.pauseBeforeComplete = true;
    timer.reset();
    for (int i = 0; i < 8; i++) timer.update(SFix(0.5f));
    EXPECT_EQ(ends, 5);
    EXPECT_EQ(timer.left(), SFix::Zero);
    EXPECT_FALSE(timer.isRunning());
}

TEST(ShooterRandom, DrawsOnceForEachCall) {
    ShooterRandom random(7), same(7);
    std::vector<int> counts(3);
    for (int i = 0; i < 300; i++) counts[std::size_t(random.iRange(-1, 1) + 1)]++;
    EXPECT_THAT(counts, testing::Each(testing::Gt(50)));
    EXPECT_EQ(random.fixRange(2.0f, 2.0f), SFix(2.0f));
    EXPECT_EQ(random.pick(std::vector<int>()), nullptr);
    EXPECT_EQ(random.draws(), 301);
    for (int i = 0; i < 301; i++) same.valueF();
    EXPECT_EQ(random.valueF(), same.valueF());
}
