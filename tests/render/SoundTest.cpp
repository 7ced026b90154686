#include "render/PassingMusic.h"
#include "tests/TempFolder.h"
#include "tests/render/SoundFiles.h"

#include <gmock/gmock.h>

using namespace ZOL;

namespace {

// Events: "long" plays a tone for ever, "once" a short one, "shy" lets only two play.
constexpr const char* kProject = R"({
"categories": [{"id": "music", "path": "music", "maxPlaybacks": 2}, {"id": "SFX", "path": "SFX", "maxPlaybacks": 1},
               {"id": "ui", "path": "SFX/ui", "parent": "SFX", "volume": -6.0206, "maxPlaybacks": 3}],
"sounds": [{"id": "tone", "maxPolyphony": 1, "playMode": "sequential", "wavs": [{"file": "tone.wav", "weight": 1}]},
           {"id": "rest", "maxPolyphony": 1, "wavs": [{"file": ""}]}],
"events": [
 {"id": "SFX/ui/long", "category": "SFX/ui", "length": 0.5, "loop": "Loop", "maxPlaybacks": 4,
  "sounds": [{"id": "tone", "start": 0, "duration": 0.5, "volume": 1, "behaviour": "LoopAndCutoff"}]},
 {"id": "SFX/ui/once", "category": "SFX/ui", "length": 0.1, "isOneshot": true, "priority": 256, "maxPlaybacks": 4,
  "sounds": [{"id": "tone", "start": 0, "duration": 0.1, "volume": 1, "behaviour": "Oneshot"}]},
 {"id": "SFX/ui/shy", "category": "SFX/ui", "length": 9, "maxPlaybacks": 2, "maxPlaybacksBehavior": "Just_fail",
  "sounds": [{"id": "rest", "start": 0, "duration": 9, "volume": 1}]},
 {"id": "SFX/ui/pushy", "category": "SFX/ui", "length": 9, "maxPlaybacks": 2,
  "sounds": [{"id": "rest", "start": 0, "duration": 9, "volume": 1}]},
 {"id": "music/theme", "category": "music", "length": 0.5, "loop": "Loop", "maxPlaybacks": 2,
  "sounds": [{"id": "tone", "start": 0, "duration": 0.5, "volume": 1, "behaviour": "LoopAndCutoff"}]},
 {"id": "music/silence", "category": "music", "length": 9, "maxPlaybacks": 2,
  "sounds": [{"id": "rest", "start": 0, "duration": 9, "volume": 1}]}]})";

class SoundTest : public testing::Test {
protected:
    SoundTest() {
        SoundFiles::addTone("tone.wav", 0.5f);
        files.start(kProject);
    }

    TempFolder folder;
    SoundFiles files{folder / "cache"};
    GameAudioManager& audio = *files.audio;
};

TEST_F(SoundTest, GroupsTurnDownAllBelow) {
    const SoundPlaybackNodePtr node = audio.playSoundEvent("long");
    files.settle();
    EXPECT_NEAR(files.hear(), 0.5f, 0.05f) << "its group plays at -6 dB";
    audio.setGroupVolume("SFX", 0.5f);
    files.hear();
    EXPECT_NEAR(files.hear(), 0.25f, 0.03f);
    audio.muteAll(true);
    files.hear();
    EXPECT_LT(files.hear(), 0.01f);
    audio.muteAll(false);
    audio.pauseSoundGroup("SFX", true);
    files.hear();
    EXPECT_LT(files.hear(), 0.01f);
    audio.pauseSoundGroup("SFX", false);
    files.hear();
    EXPECT_NEAR(files.hear(), 0.25f, 0.03f) << "goes on as loud as before";

    node->fadeOut(0.2f);
    files.hear(0.1f);
    const float half = files.hear(0.1f);
    EXPECT_GT(half, 0.05f);
    EXPECT_LT(half, 0.2f);
    for (int i = 0; i < 3; i++) files.hear(0.1f);
    EXPECT_LT(files.hear(), 0.01f);
    EXPECT_EQ(audio.getGroup("SFX/ui")->children(), 0);
    node->stop(); // harmless
}

TEST_F(SoundTest, MusicTakesTurns) {
    audio.playMusic("theme", 0.5f);
    EXPECT_EQ(audio.CurrentMusicTrackID(), "theme");
    files.settle();
    EXPECT_NEAR(files.hear(), 0.5f, 0.05f);
    audio.setMusicVolume(0);
    files.hear();
    EXPECT_LT(files.hear(), 0.01f);
    audio.setMusicVolume(1.5f);
    EXPECT_EQ(GameAudioManager::getMusicVolume(), 1);
    files.hear();
    EXPECT_NEAR(files.hear(), 0.5f, 0.05f);
    audio.playMusic("theme", 0.5f);
    for (int i = 0; i < 13; i++) files.hear(0.1f);
    EXPECT_NEAR(files.hear(), 0.5f, 0.05f) << "its former round has faded, and left it the file";
    audio.stopMusic();
    EXPECT_LT(files.hear(), 0.01f);
    EXPECT_EQ(audio.CurrentMusicTrackID(), "");

    audio.playMusic("theme", 0.5f);
    files.settle();
    audio.fadeMusic();
    EXPECT_EQ(audio.CurrentMusicTrackID(), "");
    files.hear(0.5f);
    EXPECT_NEAR(files.hear(0.1f), 0.25f, 0.1f);
    files.hear(0.5f);
    EXPECT_LT(files.hear(), 0.01f);
}

// From one place to another and back, sooner than the first one's piece has faded.
TEST_F(SoundTest, MusicThatStillFadesComesBack) {
    audio.continueMusic("theme", 0.5f);
    files.settle();
    for (int i = 0; i < 2; i++) {
        audio.continueMusic("silence", 1);
        for (int j = 0; j < 6; j++) files.hear(0.1f);
        audio.continueMusic("theme", 0.5f);
        EXPECT_EQ(audio.CurrentMusicTrackID(), "theme");
        const float back = files.hear(0.1f);
        EXPECT_GT(back, 0.1f) << "it wasn't cut off";
        EXPECT_LT(back, 0.4f) << "nor does it begin anew beside itself";
        for (int j = 0; j < 6; j++) files.hear(0.1f);
        EXPECT_NEAR(files.hear(), 0.5f, 0.05f);
    }
    audio.stopMusic();
    EXPECT_LT(files.hear(), 0.01f);
    audio.continueMusic("theme", 0.25f);
    files.settle();
    EXPECT_NEAR(files.hear(), 0.25f, 0.05f) << "what was stopped begins anew";
}

TEST_F(SoundTest, MusicThatIsLeftWhileItIsReadIsNotHeard) {
    audio.continueMusic("theme", 1);
    files.hear(0.01f);
    audio.continueMusic("silence", 1);
    files.settle();
    EXPECT_LT(files.hear(), 0.01f) << "it would begin in the middle of its end";
    audio.continueMusic("theme", 0.5f);
    for (int i = 0; i < 6; i++) files.hear(0.1f);
    EXPECT_NEAR(files.hear(), 0.5f, 0.05f);
}

TEST_F(SoundTest, MusicThatStopsWhileItIsReadIsNotKept) {
    DeferredPtr reading;
    audio.playMusic("theme", 1);
    files.hear();
    audio.stopMusic();
    files.pass(3);
    EXPECT_FALSE(audio.getSoundClip("tone.wav", false, "", reading));
    files.settle();
    EXPECT_TRUE(audio.getSoundClip("tone.wav", false, "", reading)) << "can be read again";
}

TEST_F(SoundTest, MusicGoesOnAfterAnotherAsLoudAsBefore) {
    audio.playMusic("theme", 0.5f);
    {
        const PassingMusic passing("silence", 1);
        EXPECT_EQ(audio.CurrentMusicTrackID(), "silence");
        for (int i = 0; i < 13; i++) files.hear(0.1f);
        EXPECT_LT(files.hear(), 0.01f);
    }
    files.settle();
    EXPECT_NEAR(files.hear(), 0.5f, 0.05f);
}

TEST_F(SoundTest, WhatWasReleasedIsHeardAgain) {
    const struct {
        const char* how;
        std::function<void()> release;
    } cases[] = {{"by all who don't play", [&] { audio.releaseAudioClips(); }},
                 {"one file", [&] { audio.removeSoundClip("tone.wav"); }},
                 {"as music that ends", [&] {
                      audio.playMusic("theme", 1);
                      files.hear();
                      audio.stopMusic();
                  }}};
    for (const auto& [how, release] : cases) {
        audio.playSoundEvent("once");
        EXPECT_TRUE(files.waitFor(true) && files.waitFor(false)) << how;
        release();
        const SoundPlaybackNodePtr again = audio.playSoundEvent("long");
        EXPECT_TRUE(files.waitFor(true)) << how;
        again->stop();
    }
}

TEST_F(SoundTest, WhatBeginsInAPausedGroupWaits) {
    const SoundPlaybackNodePtr reading = audio.playSoundEvent("long"); // its file isn't there yet
    files.hear();
    audio.pauseSoundGroup("SFX", true);
    files.settle();
    audio.playSoundEvent("once");
    files.settle();
    EXPECT_LT(files.hear(), 0.01f);
    reading->stop();
    audio.pauseSoundGroup("SFX", false);
    EXPECT_NEAR(files.hear(), 0.5f, 0.05f);
}

TEST_F(SoundTest, LimitsOfVoices) {
    const auto first = audio.playSoundEvent("shy"), second = audio.playSoundEvent("shy");
    EXPECT_TRUE(first && second);
    EXPECT_FALSE(audio.playSoundEvent("shy"));
    const auto oldest = std::static_pointer_cast<EventInstance>(audio.playSoundEvent("pushy"));
    audio.playSoundEvent("pushy");
    EXPECT_TRUE(oldest->isPlaying());
    EXPECT_TRUE(audio.playSoundEvent("pushy"));
    EXPECT_FALSE(oldest->isPlaying());

    // Three channels for four voices: the oldest gives way to its like, and nobody to a lesser one.
    std::vector<std::shared_ptr<EventInstance>> voices;
    for (int i = 0; i < 4; i++) voices.push_back(std::static_pointer_cast<EventInstance>(audio.playSoundEvent("long")));
    files.settle();
    EXPECT_NEAR(files.hear(), 1.5f, 0.2f);
    audio.playSoundEvent("once");
    EXPECT_NEAR(files.hear(), 1.5f, 0.2f);
    for (const auto& voice : voices) voice->stop();
    files.hear();
    EXPECT_LT(files.hear(), 0.01f);
    const auto once = std::static_pointer_cast<EventInstance>(audio.playSoundEvent("once"));
    EXPECT_GT(files.hear() + files.hear(), 0.5f);
    for (int i = 0; i < 12; i++) files.hear();
    EXPECT_FALSE(once->isPlaying()) << "its wave has ended";
}

TEST_F(SoundTest, DamagedProjectsAreSilent) {
    for (const char* project :
         {"{}", R"({"categories": [], "sounds": [], "events": [{"id": "a", "sounds": [{"id": "nobody"}]}]})",
          R"({"categories": [{"id": "x"}], "sounds": [], "events": []})",
          R"({"categories": [7], "sounds": [], "events": []})"}) {
        files.audio->destroyNow();
        ClientCore::Globals* globals = ClientCore::Globals::makeEditorGlobal();
        files.audio = globals->createSingleton<GameAudioManager>();
        files.start(project);
        EXPECT_FALSE(files.audio->playSoundEvent("a")) << project;
        EXPECT_FALSE(files.audio->playMusic("theme", 1)) << project;
        files.audio->setMusicVolume(1);
        EXPECT_LT(files.hear(), 0.01f);
    }
}

} // namespace
