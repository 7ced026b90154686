// The city's sound: music is muffled while people are unhappy, and voices fall silent while a story is told.
#pragma once

#include "render/GameAudioManager.h"

#include <memory>

namespace ZOL {

class City;

class CityMixer {
public:
    explicit CityMixer(City& city) : city(city) {}

    void setupMixer();
    void onUpdate(float dt);
    void restoreMixer();

private:
    void muffleMusic();

    City& city;
    SoundGroup *musicGroup = nullptr, *voGroup = nullptr, *ambientGroup = nullptr;
    MixerEffects* lowpassEffect = nullptr;
};

} // namespace ZOL
