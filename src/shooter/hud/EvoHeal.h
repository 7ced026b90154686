// A spark that rises where the player has been healed.
#pragma once

#include "shooter/hud/UIPoolAsset.h"

namespace ZOL::SHGameComps {

class EvoHeal : public UIPoolAsset {
public:
    void reset(float globalX, float globalY, float size); // from 0 to 1: larger ones are fainter
    bool update(float dt) override;

private:
    float _time = 0, _alphaMul = 0;
};

} // namespace ZOL::SHGameComps
