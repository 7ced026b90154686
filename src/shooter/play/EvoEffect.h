// The lower part of the screen glows for a second when a kill has healed the player, and sparks rise.
#pragma once

#include "shooter/defs/UIAssetDef.h"
#include "shooter/hud/EvoHeal.h"
#include "shooter/hud/UIPool.h"

namespace ZOL {

class EvoEffect {
public:
    using HealPool = std::shared_ptr<SHGameComps::UIPool<SHGameComps::EvoHeal>>;

    EvoEffect(const std::shared_ptr<movie::MovieClip>& containerBottom, HealPool evoHealPool,
              const std::vector<UIAssetDef>& sparks);

    void pulse(); // one at a time
    void update(float deltaTime);
    void updateGameComponents(float dt) { _evoHealPool->update(dt); }

private:
    void _addHealIcons();

    const std::shared_ptr<movie::DisplayObject> _evoBg;
    const HealPool _evoHealPool;
    const std::vector<UIAssetDef>& _sparks;
    bool _playPulse = false;
    float _time = 0;
    engine::Rect _area; // where the sparks begin, on the stage
};

} // namespace ZOL
