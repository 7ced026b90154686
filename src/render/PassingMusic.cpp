#include "render/PassingMusic.h"

#include "render/GameAudioManager.h"

namespace ZOL {

PassingMusic::PassingMusic(std::string trackId, float volume)
    : _own(std::move(trackId)), _before(GameAudioManager::instance()->CurrentMusicTrackID()), _volume(volume) {
    goOn();
}

PassingMusic::~PassingMusic() {
    constexpr float kVolumeBelow = 0.75f;                         // of the places that others come over
    GameAudioManager* const audio = GameAudioManager::instance(); // none at the end of the game
    if (!audio || audio->CurrentMusicTrackID() != _own) return;
    if (_before.empty())
        audio->stopMusic();
    else
        audio->continueMusic(_before, kVolumeBelow);
}

void PassingMusic::goOn() const { GameAudioManager::instance()->continueMusic(_own, _volume); }

} // namespace ZOL
