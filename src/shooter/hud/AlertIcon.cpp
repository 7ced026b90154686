/*
 * Runs a sign from the pool through its life: a reset starts it, update moves it and shows its
 * progress, and finish sends it off. It ends when its duration or timer is over, or when its
 * target is dead or disabled. update returns true once the sign is done, which may be after a
 * closing animation.
 */
#include "shooter/hud/AlertIcon.h"

#include "shooter/hud/TargetHealthBar.h"
#include "shooter/mission/STimer.h"
#include "shooter/targets/Target.h"
#include "ui/UIUtil.h"

#include <cmath>

namespace ZOL::SHGameComps {

using engine::Vector3;

void AlertIcon::resetDefault(AlertIconType type, float duration, Target* target) {
    _type = type;
    _curTarget = target;
    _duration = duration;
    _hasDuration = duration > 0;
    _startedTransitionOut = false;
    _started = true;
    _curTime = 0;
    clip->setVisible(true);
    clip->hasLabel("transitionIn") ? clip->gotoAndPlay("transitionIn") : clip->play();
    // Places the sign and draws its progress at once. It must come last, as it reads the target,
    // the times and _started set above.
    update(0);
}

void AlertIcon::resetAbilityFill(AlertIconType type, float duration, Target* target, OnTimerProgressF onTimerProgress) {
    // The timer source and the fill are set before resetDefault, because that already draws the
    // first progress.
    _onTimerProgress = std::move(onTimerProgress);
    _fillMC = find("fill");
    if (_fillMC) _fillMC->setClipRect(movie::Rect{0, 0, clip->width(), clip->height()});
    resetDefault(type, duration, target);
}

void AlertIcon::resetSurvivorStopwatch(AlertIconType type, float duration, Target* target,
                                       OnTimerProgressF onTimerProgress) {
    _onTimerProgress = std::move(onTimerProgress);
    _fillMC = nullptr;
    resetDefault(type, duration, target);
}

void AlertIcon::setName(int p_numSpawned) {
    clip->name = "alertIcon" + std::to_string(int(_type)) + "-" + std::to_string(p_numSpawned);
}

void AlertIcon::finish(bool instant) {
    if (!instant) {
        // update calls this again while the target stays dead; without the check the closing
        // animation would start over and never end.
        if (_startedTransitionOut) return;
        if (clip->hasLabel("transitionOut")) {
            clip->gotoAndPlay("transitionOut");
            _startedTransitionOut = true;
            return;
        }
    }
    // Instant, or no closing animation: the next update returns true.
    _started = false;
}

bool AlertIcon::update(float dt) {
    if (!_started) return true;
    _curTime += dt;
    if (_startedTransitionOut) {
        // The closing animation has run out, so the sign is done.
        if (!clip->isPlaying()) return true;
    } else if (_hasDuration && _curTime >= _duration) {
        finish(false);
    }
    if (_curTarget->IsDead() || _curTarget->disabled) finish(false);
    place();
    if (!_startedTransitionOut) showProgress();
    return false;
}

void AlertIcon::place() {
    if (_type == AlertIconType::SurvivorStopwatch) return clip->setPosition(protoMC->x(), protoMC->y());
    const auto above = [](const Vector3& place, const Vec3& offset) {
        return place + Vector3(offset.x, offset.y, offset.z);
    };
    // With a bone the sign hangs from it by the bone's own offset, otherwise from the target's
    // interpolated position by the other.
    const engine::SceneObject* bone = _curTarget->alertIconAttachBone();
    placeOver(bone ? above(bone->position(), _curTarget->targetDef->alertIconBoneOffset)
                   : above(_curTarget->interpPos, _curTarget->targetDef->alertIconOffset));
}

void AlertIcon::giveWayTo(const TargetHealthBar& bar) const {
    constexpr float kSize = 72;
    // Half the sum of both sizes is the distance at which they just touch. A bar 28 high gives (28
    // + 72) / 2 = 50, so a sign 20 above the bar's position is moved to 50 above it.
    const float wide = (bar.width() + kSize) / 2, high = (bar.height() + kSize) / 2;
    if (_type == AlertIconType::SurvivorStopwatch || std::abs(clip->x() - bar.clip->x()) >= wide) return;
    if (std::abs(clip->y() - bar.clip->y()) < high) clip->setY(bar.clip->y() - high);
}

void AlertIcon::showProgress() {
    float time = _curTime, total = _duration;
    // A duration of its own goes before the timer. With neither there is no progress to show.
    if (!_hasDuration) {
        const STimer* timer = _onTimerProgress ? _onTimerProgress() : nullptr;
        if (!timer) return;
        time = float(timer->elapsed());
        total = float(timer->duration);
        if (timer->isComplete()) finish(false);
    }
    // A total of 0 counts as no progress instead of dividing by it.
    const float share = total > 0 ? engine::clamp(time, 0.0f, total) / total : 0;
    if (_type == AlertIconType::SurvivorUnrestrain || _type == AlertIconType::SurvivorStopwatch) {
        UIUtil::setCooldownBar(clip, share);
    } else if (_type == AlertIconType::AbilityFill && _fillMC) {
        // The upper edge climbs from half the clip's height to 0. With a height of 80 and a share
        // of 0.75 it lies at 0.25 * 80 / 2 = 10.
        const float top = (1 - share) * clip->height() / 2;
        _fillMC->setClipRect(movie::Rect{0, top, clip->width(), clip->height()});
    }
}

} // namespace ZOL::SHGameComps
