/*
 * Runs particle systems and trails through frames of 0.1 s and checks how many particles live or
 * what is seen of them. The fixture's system bears 20 a second, two in each frame, which neither
 * move nor spread, so counts can be worked out and particles are found at a known place. run()
 * moves the time; draw() takes the picture that at() reads.
 */
#include "Stage.h"

#include "platform/engine/App.h"
#include "platform/engine/drawing/Band.h"
#include "platform/engine/drawing/ParticleSystem.h"

using namespace engine;

class Particles : public Stage {
protected:
    ParticleSystem* system = nullptr;

    void SetUp() override {
        Stage::SetUp();
        system = SceneObject::create("Smoke")->add<ParticleSystem>();
        system->setMaterial(create<Material>(Shader::find("Particle")));
        system->rate = 20;
        system->speed = {0, 0};
        system->radius = 0;
    }
    static void run(float seconds) {
        // Adding half rounds to the nearest count of frames, where the cast alone would cut 2.99
        // to 2.
        for (int i = 0; i < int(seconds * 10 + 0.5f); i++) App::runFrame(0.1);
    }
};

TEST_F(Particles, AreBornInTheFrameAndNowhereElse) {
    EXPECT_TRUE(system->isPlaying()); // it plays on start
    EXPECT_EQ(system->count(), 0);
    run(0.5f);
    EXPECT_EQ(system->count(), 10);
    run(0.8f);
    // 20 were born in the first second, and the 6 of the first 0.3 s are gone.
    EXPECT_EQ(system->count(), 14); // it lasts one second, and so does each
    run(1);
    EXPECT_EQ(system->count(), 0);
    EXPECT_FALSE(system->isPlaying());

    system->setTime(0);
    system->play();
    run(0.2f);
    EXPECT_EQ(system->count(), 4);
}

TEST_F(Particles, StopPauseAndEmission) {
    run(0.3f);
    system->pause();
    run(1);
    EXPECT_EQ(system->count(), 6);
    system->play();
    system->emits = false;
    run(0.3f);
    EXPECT_EQ(system->count(), 6);
    system->emits = true;
    run(0.1f);
    // Two for this frame alone: the births left out meanwhile aren't made up for.
    EXPECT_EQ(system->count(), 8);
    system->stop();
    run(0.2f);
    // 0.9 s have been played, so the oldest haven't reached their one second.
    EXPECT_EQ(system->count(), 8);
    EXPECT_TRUE(system->isPlaying()); // the last ones live on
}

TEST_F(Particles, APooledOneShowsNoneOfItsPast) {
    run(0.5f);
    system->object()->setActive(false);
    system->object()->setActive(true);
    EXPECT_EQ(system->count(), 0);
    run(0.1f);
    EXPECT_EQ(system->count(), 2);
}

TEST_F(Particles, BurstsComeInEachRound) {
    system->rate = 0;
    system->loop = true;
    system->lifetime = {10, 10};
    system->bursts = {{0, 5}, {0.5f, 3}};
    run(0.1f);
    EXPECT_EQ(system->count(), 5);
    run(0.6f);
    EXPECT_EQ(system->count(), 8);
    // The round starts again at 1: five more there and three at 1.5.
    run(1);
    EXPECT_EQ(system->count(), 16);
}

TEST_F(Particles, ContentCantAskForTooMuch) {
    system->rate = INFINITY;
    system->bursts = {{0, 1e30f}, {0, NAN}, {0, -5}};
    system->max = 1 << 30;
    system->sheet = {0, -1};
    system->lifetime = {0, 1e30f};
    run(0.2f);
    EXPECT_GT(system->count(), 100);
    // Even a larger max doesn't lift the count above 10000.
    EXPECT_LE(system->count(), 10000);
    draw();
}

TEST_F(Particles, StayBehindInTheWorld) {
    system->rate = 0;
    system->bursts = {{0, 1}};
    for (const bool world : {false, true}) {
        system->world = world;
        // Turning it off and on starts it over, which gives each round its burst at the starting
        // place.
        system->object()->setActive(false);
        system->object()->setPosition({-3, 0, 0});
        system->object()->setActive(true);
        run(0.1f);
        system->object()->setPosition({3, 0, 0});
        draw();
        EXPECT_EQ(at({-3, 0, 0}).r, world ? 255 : 0);
        EXPECT_EQ(at({3, 0, 0}).r, world ? 0 : 255);
    }
}

TEST_F(Particles, FadeRightBeforeTheEye) {
    system->nearest = 2;
    system->rate = 0;
    system->bursts = {{0, 1}};
    run(0.1f);
    constexpr struct {
        float away;
        int seen;
    } kCases[] = {{1, 0}, {3, 127}, {5, 255}};
    // At 3, halfway between 2 and 4, half the brightness is left: (3 - 2) / 2.
    for (const auto& [away, seen] : kCases) {
        camera->object()->setPosition({0, 0, -away});
        draw();
        EXPECT_NEAR(at({0, 0, 0}).r, seen, 2) << away;
    }
}

TEST_F(Particles, ShowTheirSheetPictureByPicture) {
    Image sheet(2, 2); // white, red; green, blue: from the top left on
    sheet.pixels = {0, 255, 0, 255, 0, 0, 255, 255, 255, 255, 255, 255, 255, 0, 0, 255};
    auto texture = create<Texture>(sheet);
    texture->filter = Texture::Filter::Point;
    system->material()->setMainTexture(texture);
    system->sheet = {2, 2};
    system->rate = 0;
    system->bursts = {{0, 1}};
    system->startSize = {4, 4};
    run(0.1f);
    const Color32 pictures[] = {{255, 255, 255}, {255, 0, 0}, {0, 255, 0}, {0, 0, 255}};
    // The first frame only brings the particle in, so the draws come at ages of 0.2, 0.4, 0.6 and
    // 0.8, one in each quarter of its second.
    for (const Color32& picture : pictures) {
        run(0.2f);
        draw();
        EXPECT_EQ(at({1, 1, 0}), picture);
    }
}

TEST_F(Particles, TrailsStartWhereTheyAreFirstSeen) {
    system->object()->setActive(false);
    auto* trail = SceneObject::create("Bullet")->add<TrailRenderer>();
    trail->setMaterial(create<Material>(Shader::find("Particle")));
    trail->endWidth = 1;
    trail->endColor = Color::white;
    trail->time = 0.5f;
    App::runFrame(0.1);
    // Without this a band would run from the origin to -4 and cover x = -0.5.
    trail->clear();
    trail->object()->setPosition({-4, 0, 0});
    App::runFrame(0.1);
    trail->object()->setPosition({-1, 0, 0});
    App::runFrame(0.1);
    draw();
    EXPECT_EQ(at({-2, 0, 0}).r, 255);
    EXPECT_EQ(at({-0.5f, 0, 0}).r, 0);
    run(0.8f);
    draw();
    EXPECT_EQ(at({-2, 0, 0}).r, 0);
}
