// A small sound project on a device without speakers: its waves are tones that lie in the file cache.
#pragma once

#include "content/LoadProxy.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "platform/engine/MainThread.h"
#include "platform/engine/sound/AudioDevice.h"
#include "render/GameAudioManager.h"
#include "tests/WaitUntil.h"

#include <chrono>
#include <cmath>
#include <filesystem>
#include <thread>

namespace ZOL {

struct SoundFiles {
    explicit SoundFiles(const std::string& folder) {
        engine::AudioDevice::open(true);
        KVR::envVars().put("kUrlCDN", "http://content");
        ClientCore::FileCache::setPaths(folder, folder);
        std::filesystem::create_directories(ClientCore::FileCache::kCachedDataPath);
    }
    ~SoundFiles() { globals->object()->destroyNow(); }

    // So many seconds of 500 Hz, at half of full scale.
    static void addTone(const std::string& file, float seconds) {
        constexpr int kRate = 24000;
        Bytes wav;
        const auto number = [&wav](unsigned value, int bytes) {
            for (int i = 0; i < bytes; i++) wav.push_back(std::uint8_t(value >> 8 * i));
        };
        const auto text = [&wav](std::string_view letters) { wav.insert(wav.end(), letters.begin(), letters.end()); };
        const int count = int(seconds * kRate);
        text("RIFF"), number(36 + count * 2, 4), text("WAVEfmt "), number(16, 4), number(1, 2), number(1, 2);
        number(kRate, 4), number(kRate * 2, 4), number(2, 2), number(16, 2), text("data"), number(count * 2, 4);
        for (int i = 0; i < count; i++)
            number(unsigned(std::lround(16384 * std::sin(2 * engine::kPi * 500 * float(i) / kRate))), 2);
        ClientCore::FileCache::addCachedFile(LoadProxy::instance()->makeUrl("kUrlCDN", "sounds/" + file), wav);
    }

    void start(const std::string& project) {
        audio->initDefs(Json::decode(project).object());
        audio->init();
    }

    // One frame, and how loud it was: 1 is the tone as it is.
    float hear(float dt = 0.05f) {
        audio->onUpdate(dt);
        engine::AudioDevice::update();
        double sum = 0;
        const std::vector<float> samples = engine::AudioDevice::render(dt);
        for (const float sample : samples) sum += sample * sample;
        constexpr double kTone = 0.5 * 0.595; // a sound of one channel is shared out to two
        return float(std::sqrt(sum / double(samples.size())) * std::sqrt(2.0) / kTone);
    }
    // Until something is heard, or nothing any more; false if that never comes.
    bool waitFor(bool sound) {
        return waitUntil([&] { return (hear() > 0.01f) == sound; }, [this] { pass(1); });
    }
    // Until the tone that was asked for has been read, and some frames more.
    void settle(int frames = 3) {
        DeferredPtr reading;
        waitUntil([&] { return bool(audio->getSoundClip("tone.wav", false, "", reading)); }, [this] { pass(1); });
        pass(frames);
    }
    // Some frames, each with time for other threads.
    void pass(int frames) {
        for (int i = 0; i < frames; i++) {
            hear(0.01f);
            std::this_thread::sleep_for(std::chrono::milliseconds(30));
            engine::deliverToMainThread();
        }
    }

    ClientCore::Globals* globals = ClientCore::Globals::makeEditorGlobal();
    LoadProxy* content = globals->createSingleton<LoadProxy>();
    GameAudioManager* audio = globals->createSingleton<GameAudioManager>();
};

} // namespace ZOL
