/*
 * Starts the named event on the component's object when it is enabled and stops it when it is
 * disabled.
 */
#include "render/sound/SoundSources.h"

#include "platform/engine/Fields.h"
#include "render/GameAudioManager.h"

namespace ZOL {

void GameAudioSource::visitFields(engine::Fields& fields) { fields("eventName", eventName); }

void GameAudioSource::onEnabled() {
    GameAudioManager* audio = GameAudioManager::instance();
    if (audio && !eventName.empty()) _soundNode = audio->playSoundEvent(eventName, object());
}

void GameAudioSource::onDisabled() {
    const SoundPlaybackNodePtr node = std::exchange(_soundNode, nullptr);
    // The member is emptied either way; without a manager the node is let go, not stopped.
    if (node && GameAudioManager::instance()) node->stop();
}

void AudioSourceDynamicData::visitFields(engine::Fields& fields) { fields("eventName", eventName); }
void AudioSourceDynamic::visitFields(engine::Fields& fields) { fields("data", data); }

} // namespace ZOL
