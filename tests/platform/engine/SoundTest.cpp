/*
 * Plays generated tones and measures in the rendered samples how loud they come out on each side.
 * Time passes for a sound as listen renders it, so the seconds add up against the length of a
 * clip, and isSilent uses up 0.1 of them too. A loudness of 1 means as strong as the tone itself.
 * After a change many tests listen once without looking, because the library eases into new
 * volumes.
 */
#include "core/Errors.h"
#include "core/Json.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/sound/AudioDevice.h"
#include "platform/engine/sound/AudioSource.h"
#include "tests/TempFolder.h"
#include "tests/platform/engine/SceneFixture.h"

#include <sndfile.h>

#include <cmath>

using namespace engine;

namespace {

class SoundTest : public EmptyScene {
protected:
    // Runs after source below has been made, since members come before the constructor's body.
    SoundTest() { AudioDevice::open(true); }

    // So many seconds of a tone.
    static Ref<AudioClip> tone(float seconds, int channels = 1, float frequency = 500) {
        constexpr int rate = 24000;
        std::vector<std::int16_t> samples;
        // Half a second gives 12000 samples per channel, and 500 Hz a wave of 48 samples. The
        // channels carry the same wave, interleaved.
        for (int i = 0; i < int(seconds * rate); i++) {
            const float wave = std::sin(2 * kPi * frequency * float(i) / rate);
            for (int channel = 0; channel < channels; channel++) samples.push_back(std::int16_t(8000 * wave));
        }
        return create<AudioClip>(channels, rate, std::move(samples));
    }

    struct Loudness {
        float left = 0, right = 0;
    };
    // What is heard in the next moment, in parts of the tone's own strength.
    static Loudness listen(double seconds) {
        AudioDevice::update();
        const std::vector<float> samples = AudioDevice::render(seconds);
        Loudness sum;
        for (size_t i = 0; i < samples.size(); i += 2) {
            sum.left += samples[i] * samples[i];
            sum.right += samples[i + 1] * samples[i + 1];
        }
        // A sine with the peak 8000 / 32768 = 0.244 has a root mean square of 0.244 / sqrt(2) =
        // 0.173. Left and right alternate, so each side has half of the samples.
        const float own = 8000 / 32768.0f / std::sqrt(2.0f), count = float(samples.size()) / 2;
        return {std::sqrt(sum.left / count) / own, std::sqrt(sum.right / count) / own};
    }
    static bool isSilent() {
        const Loudness heard = listen(0.1);
        return heard.left + heard.right < 0.01f;
    }

    AudioSource* source = SceneObject::create("speaker")->add<AudioSource>();
};

TEST_F(SoundTest, PlaysToTheEnd) {
    source->play();
    EXPECT_FALSE(source->isPlaying()) << "no clip";
    source->clip = tone(0.5f);
    source->play();
    EXPECT_TRUE(source->isPlaying());
    EXPECT_GT(listen(0.3).left, 0.5f);
    source->pause();
    listen(0.1); // some versions of the sound library fade it out
    EXPECT_TRUE(isSilent());
    // About 0.3 seconds have been heard. Had the 0.2 of the pause counted too, the clip of 0.5
    // would be over by now.
    source->resume();
    EXPECT_GT(listen(0.15).left, 0.5f) << "goes on where it was";
    EXPECT_TRUE(source->isPlaying());
    // 0.3 + 0.15 + 0.1 is more than 0.5, so this passes the end.
    listen(0.1);
    AudioDevice::update();
    EXPECT_FALSE(source->isPlaying());

    source->loop = true;
    source->play();
    listen(2);
    EXPECT_TRUE(source->isPlaying());
    // Ending the loop doesn't cut the sound: the round under way plays on, and the 0.2 + 0.5
    // seconds below go past its end.
    source->loop = false;
    EXPECT_GT(listen(0.2).left, 0.5f) << "to its natural end";
    listen(0.5);
    EXPECT_FALSE(source->isPlaying());
}

TEST_F(SoundTest, WaitsForItsTime) {
    source->clip = tone(0.5f);
    const double now = AudioDevice::clock();
    source->playAt(now + 0.3);
    EXPECT_TRUE(source->isPlaying()) << "else its channel would be given away";
    // This takes 0.1 seconds and the next listen 0.3, so the one after hears the clip from 0.1
    // seconds after its start.
    EXPECT_TRUE(isSilent());
    EXPECT_TRUE(source->isPlaying());
    listen(0.3);
    EXPECT_GT(listen(0.1).left, 0.5f);
    EXPECT_GT(AudioDevice::clock(), now);
    source->stop();
    EXPECT_FALSE(source->isPlaying());
}

TEST_F(SoundTest, ComesFromItsPlace) {
    SceneObject* camera = SceneObject::create("camera");
    camera->tag = "main";
    camera->add<Camera>();
    camera->setPose({100, 0, 0}, Quaternion::euler(0, 90, 0)); // looks along x, z is to the left
    source->clip = tone(20, 2);
    source->loop = true;
    source->spatialBlend = 1;
    source->object()->setPosition({100, 0, 2});
    source->play();
    listen(0.2); // the library moves its volumes gently
    const Loudness near = listen(0.2);
    EXPECT_GT(near.left, near.right * 2);
    source->object()->setPosition({100, 0, -2});
    listen(0.2);
    EXPECT_GT(listen(0.2).right, near.right * 2);
    // Twice the distance, 4 instead of 2, halves the loudness.
    source->object()->setPosition({100, 0, 4});
    listen(0.2);
    EXPECT_NEAR(listen(0.2).left, near.left / 2, near.left / 20);

    // Now neither direction nor distance counts, and both sides get the clip at its own strength.
    source->spatialBlend = 0;
    listen(0.2);
    const Loudness plain = listen(0.2);
    EXPECT_NEAR(plain.left, 1, 0.05f);
    EXPECT_NEAR(plain.right, 1, 0.05f);
    source->volume = 2;
    listen(0.2);
    EXPECT_NEAR(listen(0.2).left, 2, 0.1f) << "louder than the clip";
}

TEST_F(SoundTest, DistanceCounts) {
    const auto gain = AudioSource::gainAt;
    constexpr auto kLogarithmic = AudioSource::Rolloff::Logarithmic, kLinear = AudioSource::Rolloff::Linear;
    // The last two numbers are the near and the far distance. Logarithmic is near / distance: 1
    // within 2, then 2 / 4 = 0.5, and held at 2 / 10 = 0.2 beyond 10.
    EXPECT_EQ(gain(1, kLogarithmic, 2, 10), 1);
    EXPECT_EQ(gain(4, kLogarithmic, 2, 10), 0.5f);
    EXPECT_EQ(gain(100, kLogarithmic, 2, 10), 0.2f);
    // Linear falls from 1 at 2 to 0 at 10: (10 - 6) / (10 - 2) = 0.5.
    EXPECT_EQ(gain(6, kLinear, 2, 10), 0.5f);
    EXPECT_EQ(gain(100, kLinear, 2, 10), 0);
    // Here and in the next line the plain formulas would divide zero by zero: a near distance of
    // 0, then two equal limits. Full loudness is the answer.
    EXPECT_EQ(gain(0, kLogarithmic, 0, 10), 1);
    EXPECT_EQ(gain(5, kLinear, 5, 5), 1);
}

TEST_F(SoundTest, MixersDampenHighTones) {
    // The group's lowPass names a float, and floats holds its first value, so setFloat can move
    // the filter later.
    const QuenCore::Value file = QuenCore::Json::decode(
        R"({"groups": {"LowPass": {"lowPass": "cutOffFreq"}, "Plain": {}}, "floats": {"cutOffFreq": 22000}})");
    const auto mixer = create<AudioMixer>(*file.object());
    // Case counts in group names, unlike in the names of assets.
    EXPECT_EQ(mixer->group("lowpass"), nullptr);
    EXPECT_FALSE(mixer->getFloat("volume"));
    // 8000 Hz lies below the first limit of 22000 and far above the 1000 set later, so the same
    // tone first passes and is then dampened.
    source->clip = tone(20, 1, 8000);
    source->loop = true;
    source->mixerGroup = mixer->group("LowPass");
    source->play();
    listen(0.2);
    const float open = listen(0.2).left;
    source->mixerGroup->mixer.setFloat("cutOffFreq", 1000);
    listen(0.2);
    EXPECT_LT(listen(0.2).left, open * 0.2f);
    source->mixerGroup = nullptr;
    listen(0.2);
    EXPECT_NEAR(listen(0.2).left, open, open / 20);
}

TEST_F(SoundTest, ADestroyedClipFallsSilentEverywhere) {
    const Ref<AudioClip> clip = tone(20);
    source->clip = clip;
    source->play();
    EXPECT_FALSE(isSilent());
    // The source still refers to the clip: its Ref turns null and isPlaying says no at once, with
    // no update between.
    clip->destroy();
    EXPECT_FALSE(source->clip);
    EXPECT_FALSE(source->isPlaying());
    EXPECT_TRUE(isSilent());

    source->clip = tone(20);
    source->playAt(AudioDevice::clock() + 5);
    EXPECT_TRUE(source->isPlaying());
    source->clip->destroy();
    EXPECT_FALSE(source->isPlaying()) << "it waited for its time";

    source->clip = tone(20);
    source->play();
    source->object()->setActive(false);
    EXPECT_TRUE(isSilent());
}

TEST_F(SoundTest, ThereMayBeMoreSourcesThanTheLibraryHas) {
    const Ref<AudioClip> clip = tone(0.2f);
    std::vector<AudioSource*> sources;
    // Together they reach at most 400 * 0.001 = 0.4 of the tone, less than the 0.5 asked of source
    // at the end, so they can't be mistaken for it.
    for (int i = 0; i < 400; i++) {
        sources.push_back(SceneObject::create("speaker")->add<AudioSource>());
        sources.back()->clip = clip;
        sources.back()->volume = 0.001f;
        sources.back()->play();
    }
    EXPECT_TRUE(sources[0]->isPlaying());
    listen(0.3);
    AudioDevice::update();
    source->clip = clip;
    source->play();
    EXPECT_GT(listen(0.1).left, 0.5f) << "those that have ended make room";
}

TEST_F(SoundTest, FilesAreToldApartByTheirBytes) {
    const TempFolder folder;
    const std::string file = folder / "sound";
    for (const int format : {SF_FORMAT_WAV | SF_FORMAT_PCM_16, SF_FORMAT_WAV | SF_FORMAT_FLOAT,
                             SF_FORMAT_OGG | SF_FORMAT_VORBIS, SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III}) {
        SF_INFO info{.samplerate = 44100, .channels = 2, .format = format};
        SNDFILE* writer = sf_open(file.c_str(), SFM_WRITE, &info);
        ASSERT_TRUE(writer) << sf_strerror(nullptr);
        std::vector<float> samples;
        // 44100 frames are one second, each with the value twice, once per channel. The peak of
        // 0.25 is close to the 0.244 of tone, so listen gives about 1 here too.
        for (int i = 0; i < 44100; i++) samples.insert(samples.end(), 2, 0.25f * std::sin(float(i) / 10));
        // The count is in single values, not frames: 88200.
        sf_write_float(writer, samples.data(), sf_count_t(samples.size()));
        // Closing completes the file, so it must come before the read.
        sf_close(writer);

        QuenCore::Bytes bytes = Files::read(file);
        source->clip = AudioClip::decode(bytes);
        EXPECT_NEAR(source->clip->length(), 1, 0.06f) << format;
        source->play();
        EXPECT_NEAR(listen(0.5).left, 1, 0.1f) << format;

        // Cut off, it is refused or plays what is there.
        for (const size_t size : {size_t(0), size_t(3), size_t(40), size_t(300), bytes.size() / 2}) {
            bytes.resize(size);
            try {
                EXPECT_LT(AudioClip::decode(bytes)->length(), 1);
            } catch (const QuenCore::FormatError&) {
            }
        }
    }
}

} // namespace
