#include "app/joints/Joints.h"
#include "render/GameAudioManager.h"
#include "ui/UiEvents.h"

namespace ZOL::Joints {

void fillSounds() {
    UiEvents::playSound = [](const std::string& name) {
        if (GameAudioManager* audio = GameAudioManager::instance()) audio->playSoundEvent(name);
    };
    UiEvents::startSound = [](const std::string& name) -> std::function<void()> {
        GameAudioManager* audio = GameAudioManager::instance();
        const SoundPlaybackNodePtr node = audio ? audio->playSoundEvent(name) : nullptr;
        if (!node) return {};
        return [node] { node->stop(); };
    };
}

} // namespace ZOL::Joints
