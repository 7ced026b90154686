// The small button that stands for a piece of gear or for a part of one.
#pragma once

#include "ui/Button.h"
#include "ui/GlobalUI.h"

namespace ZOL {

class GearSlot : public ButtonBase {
public:
    using Status = GlobalUI::GearSlotState;
    using DelegateClick = std::function<void(Status)>; // of empty ones too

    GearSlot(const Clip& clip, DelegateClick click);

    // Nothing happens when all is as before.
    void update(const std::string& iconPath, int rarity, Status status, bool shouldAnimate);

private:
    void clicked() override;
    void stateChanged() override { updateAnimation(false); }

    const DelegateClick _delegateClick;
    Status _status = Status::COUNT; // nothing is shown yet
    std::string _iconPath;
    int _rarity = 0;
    Clip _icon;
};

} // namespace ZOL
