// A message for a moment.
#pragma once

#include "shooter/hud/UIPoolAsset.h"

namespace ZOL::SHGameComps {

class ToastDisplay : public UIPoolAsset {
public:
    void reset(const std::string& p_message, float p_duration);
    void finish(); // closes with the next update
    bool update(float dt) override;

private:
    float _curTime = 0, _duration = 0;
    bool _startedTransitionOut = false, _started = false;
};

} // namespace ZOL::SHGameComps
