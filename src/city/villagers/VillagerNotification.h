// Tells for a few seconds that a villager has reached a level, and whether a school could teach him more.
//     _notice = std::make_unique<VillagerNotification>(parent, villager);
//     if (!_notice->update(dt)) _notice = nullptr;
#pragma once

#include "city/state/Villager.h"
#include "platform/movie/MovieClip.h"

namespace ZOL {

class VillagerNotification {
public:
    // Without a lifetime it stays as long as the data say.
    VillagerNotification(const std::shared_ptr<movie::MovieClip>& parent, const VillagerPtr& villager,
                         float lifetime = 0);
    ~VillagerNotification() { _movieClip->detach(); }
    VillagerNotification(const VillagerNotification&) = delete;

    bool update(float dt); // false: it has closed

    const std::shared_ptr<movie::MovieClip>& movieClip() const { return _movieClip; }

private:
    const std::shared_ptr<movie::MovieClip> _movieClip;
    float _lifetime; // s that are left
    bool _isClosing = false;
};

} // namespace ZOL
