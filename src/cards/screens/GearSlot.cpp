/*
 * Keeps what a gear slot showed last, redraws it only when the icon, the rarity or the status
 * differs, and passes clicks on with the present status.
 */
#include "cards/screens/GearSlot.h"

namespace ZOL {

GearSlot::GearSlot(const Clip& clip, DelegateClick click) : ButtonBase(clip, clip), _delegateClick(std::move(click)) {
    updateAnimation(false);
}

void GearSlot::update(const std::string& iconPath, int rarity, Status status, bool shouldAnimate) {
    // _status starts as COUNT, so the first real status is drawn even with an empty path and
    // rarity 0.
    if (iconPath == _iconPath && rarity == _rarity && status == _status) return;
    _iconPath = iconPath;
    _rarity = rarity;
    _status = status;
    setEnabled(status != Status::EMPTY);
    if (!_movieClip) return;
    const Clip slot = _movieClip->child<movie::MovieClip>("gear_slot");
    // The previous icon goes in and the present one comes out, so the result must replace _icon.
    _icon = GlobalUI::setGearSlotState(slot, _icon, status, iconPath, rarity);
    if (_icon) _icon->gotoAndStop(status == Status::EQUIPPED ? "equipped" : "empty");
    if (!shouldAnimate || !slot) return;
    _movieClip->gotoAndPlay("bump");
    if (status == Status::EQUIPPED)
        slot->gotoAndPlay("equipped_in");
    else if (const Clip flash = slot->child<movie::MovieClip>("frame_empty_anim"))
        flash->gotoAndPlay("flash");
}

void GearSlot::clicked() {
    if (_delegateClick) _delegateClick(_status);
}

} // namespace ZOL
