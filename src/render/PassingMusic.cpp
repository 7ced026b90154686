/*
 * Remembers the track and volume in play before its own, and on destruction hands control back to
 * them through GameAudioManager.
 */
#include "render/PassingMusic.h"

#include "render/GameAudioManager.h"

namespace ZOL {

PassingMusic::PassingMusic(std::string trackId, float volume)
    : _own(std::move(trackId)), _before(GameAudioManager::instance()->CurrentMusicTrackID()), _volume(volume),
      _volumeBefore(GameAudioManager::instance()->currentMusicVolume()) {
    // Must follow the initialisers, which read the earlier track that this replaces.
    goOn();
}

PassingMusic::~PassingMusic() {
    GameAudioManager* const audio = GameAudioManager::instance(); // none at the end of the game
    if (!audio || audio->CurrentMusicTrackID() != _own) return;
    // Nothing played before, so there is nothing to return to.
    if (_before.empty())
        audio->fadeMusic();
    else
        audio->continueMusic(_before, _volumeBefore);
}

void PassingMusic::goOn() const { GameAudioManager::instance()->continueMusic(_own, _volume); }

} // namespace ZOL
