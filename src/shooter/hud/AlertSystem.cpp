/*
 * Shows alerts from a queue as banners, with an icon where the alert names one.
 * AlertSystem::update takes the next alert once the banners on screen allow it, draws both clips
 * from their pools and ties them together; updateGameComponents then moves what is shown. A banner
 * places and fades its icon until it leaves. A sticky icon is then let go to glide to a column of
 * slots, where it stays until removeStickyAlert, while any other is freed with its banner. A
 * longer queue makes banners leave sooner.
 */
#include "shooter/hud/AlertSystem.h"

#include "core/Reflect.h"
#include "shooter/defs/ShooterDefs.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL::SHGameComps {

using engine::moveTowards;

DESCRIBE_ENUM(AlertSystemIconType, NAME(None), NAME(PreGameAlert), NAME(HordeWarning), NAME(HordeAlerted),
              NAME(EnemyAlerted), NAME(MultipleEnemiesAlerted), NAME(Generic));

// ---- the banner's clip

AlertBlock::AlertBlock(Clip movieClip, const std::optional<std::string>& messageOrNull)
    : _movieClip(std::move(movieClip)), _textField(_movieClip->find<movie::TextField>("text_block/txt")),
      _iconAncor(_movieClip->child("icon_anchor")) {
    if (_textField) _textField->setText("");
    _movieClip->gotoAndPlay("anim_in");
    update(0);
    if (messageOrNull) setMessage(*messageOrNull);
}

void AlertBlock::setMessage(const std::string& message) {
    // The text's entrance is played for the first message; later ones replace the text in place.
    if (!std::exchange(_playedMessageAnim, true)) _movieClip->gotoAndPlay("anim_in_text");
    if (_textField) _textField->setText(message);
}

void AlertBlock::update(float timeDelta) {
    // Both fades share one clock, which stands still between them and is set back to 0 when either
    // ends.
    if (_fadeIn || _fadeOut) _time += timeDelta;
    if (_fadeIn) {
        _alpha = std::min(_time / kFadeTime, 1.0f);
        if (_time > kFadeTime) _fadeIn = false, _time = 0;
    } else if (_fadeOut) {
        _alpha = std::max(1 - _time / kFadeTime, 0.0f);
        if (_time > kFadeTime) _fadeOut = _isPlaying = false, _time = 0;
    }
    _movieClip->alpha = _alpha;
}

// One that is still coming goes from where it is.
void AlertBlock::fadeOut() {
    _fadeOut = true;
    // Mirrors the clock so that the alpha doesn't jump: at 0.3 of the fade time the alpha is 0.3,
    // the clock becomes 0.7 of it, and fading out gives 1 - 0.7 = 0.3 again.
    if (std::exchange(_fadeIn, false)) _time = kFadeTime - _time;
}

// ---- the banner

void AlertSystemDisplay::reset(AlertSystem* alertSystem, std::shared_ptr<AlertSystemIcon> systemIcon, Icon icon,
                               bool sticky, const std::optional<std::string>& messageOrNull, float duration,
                               Icon iconToRemoveWhenWeFadeOut, const movie::DisplayObject* anchor) {
    clip->setVisible(true);
    // A new block for each use, so no fade or text of the clip's last alert carries over.
    _alertBlock.emplace(clip, messageOrNull);
    // The block has just started the entrance animation, which must not run while the logic is
    // disabled.
    if (alertSystem && !alertSystem->isLogicEnabled()) clip->stopAll();
    _alertSystem = alertSystem;
    _systemIcon = std::move(systemIcon);
    _icon = icon;
    _iconToRemoveWhenWeFadeOut = iconToRemoveWhenWeFadeOut;
    _sticky = sticky;
    _time = 0;
    _duration = duration;
    _fadeOut = false;
    setMovieClipToAnchorLocation(clip.get(), anchor);
    update(0);
}

void AlertSystemDisplay::setMessage(const std::string& message, float duration) {
    _duration = duration;
    // The new message gets its full duration, counted from now. A banner that is already fading
    // out isn't brought back by it.
    _time = 0;
    _alertBlock->setMessage(message);
}

void AlertSystemDisplay::onFree() {
    // An icon given up to the column is no longer held here, so it outlives its banner.
    if (_systemIcon) std::exchange(_systemIcon, nullptr)->free();
}

void AlertSystemDisplay::setMovieClipToAnchorLocation(movie::DisplayObject* thingToMove,
                                                      const movie::DisplayObject* anchor) {
    if (!thingToMove || !anchor) return;
    // The two clips may have different parents, so the place goes through global coordinates.
    movie::Point place = anchor->localToGlobal({0, 0});
    if (thingToMove->parent()) place = thingToMove->parent()->globalToLocal(place);
    thingToMove->setPosition(place.x, place.y);
}

bool AlertSystemDisplay::update(float dt) {
    _alertBlock->update(dt);
    // The queue hurries the waiting but not the fades, which get the plain dt above. A negative
    // duration never runs out.
    _time += dt * (_alertSystem ? _alertSystem->getTimeScale() : 1);
    if (!_fadeOut && _duration >= 0 && _time > _duration) beginToGo();
    if (!clip->parent() || !clip->stage()) return true;
    if (_systemIcon) _systemIcon->updateViaDisplay(_alertBlock->getIconAnchor(), _alertBlock->getIconAlpha());
    return _fadeOut && !_alertBlock->isPlaying();
}

void AlertSystemDisplay::beginToGo() {
    // Set first: removeStickyAlert below can update the banners again, and this one must not begin
    // to go twice.
    _fadeOut = true;
    _alertBlock->fadeOut();
    // From here the banner neither places nor fades the icon. One that isn't sticky stays and
    // fades with the block.
    if (_systemIcon && _sticky) std::exchange(_systemIcon, nullptr)->setChaseSlot();
    if (_alertSystem) _alertSystem->removeStickyAlert(_iconToRemoveWhenWeFadeOut, true);
}

// ---- the icon

void AlertSystemIcon::reset(AlertSystem* p_alertSystem, Icon p_icon, bool complete, float progress) {
    _alertSystem = p_alertSystem;
    _icon = p_icon;
    _chaseSlot = _fadeOut = false;
    _time = 0;
    // The clip may still show the state of its last use. None matches neither state, so setState
    // is sure to pick the frame.
    _state = State::None;
    clip->setVisible(true);
    clip->alpha = 1;
    complete ? setComplete() : setProgress(progress);
}

void AlertSystemIcon::setState(State state) {
    if (state == std::exchange(_state, state)) return;
    clip->gotoAndStop(state == State::Complete ? "complete" : "progress");
    // Looked up after the change of frame, as the bar belongs to the progress frame. The mask is
    // needed again whenever that frame is entered.
    const Clip bar = state == State::Progress ? find("progress_bar") : nullptr;
    if (!bar) return;
    if (const auto mask = bar->child("fillMask"))
        if (const auto fill = bar->child("fill")) fill->setMask(mask);
}

void AlertSystemIcon::setProgress(float progress) {
    setState(State::Progress);
    UIUtil::setProgressBar(find("progress_bar"), engine::clamp01(progress));
}

void AlertSystemIcon::fadeOut() {
    // Asking again must not restart a fade that is under way.
    if (!std::exchange(_fadeOut, true)) _time = 0;
}

void AlertSystemIcon::updateViaDisplay(const movie::DisplayObject* anchor, float displayIconAlpha) {
    AlertSystemDisplay::setMovieClipToAnchorLocation(clip.get(), anchor);
    clip->alpha = displayIconAlpha;
}

bool AlertSystemIcon::update(float dt) {
    constexpr float kSlotHeight = 100, kFadeSpeed = 4;
    const movie::DisplayObject* column = _alertSystem ? _alertSystem->getStickyIconTargetAnchor() : nullptr;
    if (_chaseSlot && column && clip->parent()) {
        const movie::Point top = clip->parent()->globalToLocal(column->localToGlobal({0, 0}));
        // Slots lie 100 apart: the first icon goes to the anchor, the third to 200 below it.
        const float y = top.y + kSlotHeight * float(_alertSystem->getStickyIconTargetSlot(*this));
        clip->setPosition(moveTowards(clip->x(), top.x, kfRateOfHorizontalMove * dt),
                          moveTowards(clip->y(), y, kfRateOfVerticalMove * dt));
    }
    if (!_fadeOut) return false;
    // At a speed of 4 the fade takes a quarter of a second.
    _time += kFadeSpeed * dt;
    clip->alpha = std::max(1 - _time, 0.0f);
    return _time > 1;
}

// ---- all of them

AlertSystem::AlertSystem(const std::vector<UIAssetDef>& displays, const std::vector<UIAssetDef>& icons,
                         std::shared_ptr<DisplayPool> alertSystemDisplayPool,
                         std::shared_ptr<IconPool> alertSystemIconPool, Anchor anchor, Anchor stickyIconTargetAnchor)
    : _displayDefs(displays), _iconDefs(icons), _alertSystemDisplayPool(std::move(alertSystemDisplayPool)),
      _alertSystemIconPool(std::move(alertSystemIconPool)), _anchor(std::move(anchor)),
      _stickyIconTargetAnchor(std::move(stickyIconTargetAnchor)) {
    _alertSystemDisplayPool->addFreeAssets(5);
    _alertSystemIconPool->addFreeAssets(1);
}

void AlertSystem::setVisible(bool visible) {
    _visible = visible;
    _alertSystemDisplayPool->setActive(visible);
    _alertSystemIconPool->setActive(visible);
}

void AlertSystem::setLogicEnabled(bool enable) {
    logicEnabled = enable;
    for (const Clip& container : {_alertSystemDisplayPool->parent, _alertSystemIconPool->parent})
        enable ? container->playAll() : container->stopAll();
}

void AlertSystem::addAlertCollapseMultiple(AlertData alert, Icon collapseIcon, const std::string& collapseMessageOrNull,
                                           float collapseDuration) {
    for (AlertData& pending : _pendingAlerts) {
        // Repeats become one alert. If EnemyAlerted waits and comes again, the waiting one turns
        // into MultipleEnemiesAlerted; a third finds that and is dropped. Alerts already on screen
        // aren't looked at.
        if (pending.icon == collapseIcon) return;
        if (pending.icon != alert.icon) continue;
        pending.icon = collapseIcon;
        pending.messageOrNull = collapseMessageOrNull;
        pending.duration = collapseDuration;
        return;
    }
    alert.stickyIconToRemoveOnceFinished = Icon::None;
    addAlert(std::move(alert));
}

void AlertSystem::setAlertMessage(Icon icon, const std::string& message, float duration) {
    for (AlertData& pending : _pendingAlerts) {
        if (pending.icon != icon) continue;
        pending.messageOrNull = message;
        pending.duration = duration;
    }
    for (const auto& display : _alertSystemDisplayPool->activeAssets) {
        if (display->icon() != icon) continue;
        display->setMessage(message, duration);
        // A first message starts its animation, which has to be halted again while the logic is
        // disabled.
        if (!logicEnabled) display->clip->stopAll();
    }
}

void AlertSystem::setAlertProgress(Icon icon, float progress) {
    // An alert may be waiting or on screen, so both are told; a waiting one hands the value to its
    // icon when that is reset.
    for (AlertData& pending : _pendingAlerts)
        if (pending.icon == icon) pending.progress = progress;
    for (const auto& shown : _alertSystemIconPool->activeAssets)
        if (shown->icon() == icon) shown->setProgress(progress);
}

void AlertSystem::setAlertComplete(Icon icon) {
    for (AlertData& pending : _pendingAlerts)
        if (pending.icon == icon) pending.complete = true;
    for (const auto& shown : _alertSystemIconPool->activeAssets)
        if (shown->icon() == icon) shown->setComplete();
}

void AlertSystem::removeStickyAlert(Icon icon, bool delay) {
    // None stands for "no icon"; going on would remove all the alerts that have none.
    if (icon == Icon::None) return;
    std::erase_if(_pendingAlerts, [icon](const AlertData& pending) { return pending.icon == icon; });
    for (const auto& display : _alertSystemDisplayPool->activeAssets)
        if (display->icon() == icon) display->free();
    for (AlertSystemIcon* sticky : _stickyIcons)
        if (sticky->icon() == icon) delay ? sticky->fadeOut() : sticky->free();
    // Lets both pools deal with the freed ones now, with no time passing. The callback there
    // shortens _stickyIcons, which is why it comes after the loop over them.
    updateGameComponents(0);
}

void AlertSystem::update(float dt) {
    // Waiting alerts raise the speed step by step. Two of them aim at 4, at which a banner of 2
    // seconds leaves after half a second; none aims at 1.
    _timeScale = moveTowards(_timeScale, std::max(1.0f, 2 * float(_pendingAlerts.size())), kRateOfSpeedChange * dt);
    const auto& shown = _alertSystemDisplayPool->activeAssets;
    if (_pendingAlerts.empty() ||
        !std::ranges::all_of(shown, [](const auto& display) { return display->getOkToStartNewDisplay(); }))
        return;
    // Moved out before the erase, which destroys the element at the front.
    const AlertData alert = std::move(_pendingAlerts.front());
    _pendingAlerts.erase(_pendingAlerts.begin());

    std::shared_ptr<AlertSystemIcon> icon;
    if (alert.icon != Icon::None)
        icon = _alertSystemIconPool->getFree(ShooterDefs::getUIAsset(_iconDefs, std::int32_t(alert.icon)));
    // Before the banner's reset, which places the icon and gives it the banner's alpha; later,
    // this would set the alpha back to 1. Without a banner the icon is freed, as nothing else
    // would hold it.
    if (icon) icon->reset(this, alert.icon, alert.complete, alert.progress);
    if (const auto display = _alertSystemDisplayPool->getFree(ShooterDefs::getUIAsset(_displayDefs, 0)))
        display->reset(this, icon, alert.icon, alert.sticky, alert.messageOrNull, alert.duration,
                       alert.stickyIconToRemoveOnceFinished, _anchor.get());
    else if (icon)
        icon->free();
}

void AlertSystem::updateGameComponents(float dt) {
    // Banners go first, so that an icon freed by onFree is seen by its own pool in the same pass.
    _alertSystemDisplayPool->update(dt, [](AlertSystemDisplay& display) { display.onFree(); });
    // _stickyIcons holds bare pointers, so an icon has to leave it here. Those behind it move up a
    // slot.
    _alertSystemIconPool->update(dt, [this](AlertSystemIcon& icon) { std::erase(_stickyIcons, &icon); });
}

int AlertSystem::getStickyIconTargetSlot(AlertSystemIcon& icon) {
    const auto found = std::ranges::find(_stickyIcons, &icon);
    // Taken before push_back, which may invalidate the iterators. A newcomer gets the old size as
    // its slot: 2 when two are there.
    const auto slot = found - _stickyIcons.begin();
    if (found == _stickyIcons.end()) _stickyIcons.push_back(&icon);
    return int(slot);
}

} // namespace ZOL::SHGameComps
