#include "city/scene/CityMixer.h"

#include "city/scene/City.h"
#include "city/scene/CitySceneStart.h"
#include "city/state/CityContext.h"

#include <algorithm>

namespace ZOL {

void CityMixer::setupMixer() {
    GameAudioManager& audio = *GameAudioManager::instance();
    musicGroup = audio.getGroup(GameAudioManager::kSoundGroup_Music);
    voGroup = audio.getGroup(GameAudioManager::kSoundGroup_VO);
    ambientGroup = audio.getGroup(GameAudioManager::kSoundGroup_Ambient);
    const auto mixer = audio.getOrLoadMixer("SimpleMixer");
    if (!mixer || !musicGroup) return;
    lowpassEffect = audio.getOrCreateEffects(mixer, "LowPass");
    if (lowpassEffect) audio.setGroupMixer(GameAudioManager::kSoundGroup_Music, lowpassEffect->group());
}

void CityMixer::restoreMixer() {
    GameAudioManager::instance()->setGroupMixer(GameAudioManager::kSoundGroup_Music, nullptr);
    for (SoundGroup* group : {voGroup, ambientGroup})
        if (group) group->setVolume(1); // a story may have silenced them
}

void CityMixer::onUpdate(float) {
    muffleMusic();
    const float volume = CityScene::tellsStory() ? 0 : 1, time = cityDefs().narrativeVolumeRampTime;
    for (SoundGroup* group : {voGroup, ambientGroup})
        if (group) group->rampVolume(volume, time);
}

void CityMixer::muffleMusic() {
    const auto& thresholds = cityDefs().moraleLowPass;
    const auto& frequencies = cityDefs().moraleLowPassFreq;
    const std::size_t count = std::min(thresholds.size(), frequencies.size());
    const CityContext* context = city.getContext();
    if (!lowpassEffect || !context || count < 2) return;
    const float morale = context->isResourceEnabled("morale") ? float(context->morale()) : 100;
    std::size_t i = 0;
    while (i + 2 < count && float(thresholds[i + 1]) < morale) ++i;
    const auto span = float(thresholds[i + 1] - thresholds[i]);
    const float share = span != 0 ? (morale - float(thresholds[i])) / span : 1;
    lowpassEffect->setLowPass(engine::lerp(frequencies[i], frequencies[i + 1], share));
}

} // namespace ZOL
