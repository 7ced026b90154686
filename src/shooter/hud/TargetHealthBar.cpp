/*
 * Follows one target with its health and level, and is finished when that target is dead or
 * disabled. In each frame update settles the alpha, draws with it, then places the clip and notes
 * where it stands. All of this relies on reset, which looks up the clip's parts and needs a target
 * that isn't null.
 */
#include "shooter/hud/TargetHealthBar.h"

#include "shooter/mission/ShooterManager.h"
#include "shooter/targets/Target.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL::SHGameComps {

namespace {

void show(const Clip& part, bool visible, float alpha = 1) {
    if (!part) return;
    part->setVisible(visible);
    part->alpha = alpha;
}

} // namespace

void TargetHealthBar::reset(Target* p_target) {
    _levelGroup = find("lvlGroup");
    _rank = find("rank");
    _healthFill = find("healthFill");
    _healthBack = find("healthBack");
    if (_healthFill) _healthFill->stop();

    target = p_target;
    _lastHealth = target->curHealth;
    _showInfoTimer = _displayAlpha = shownLift = 0;
    inverseProgress = false;
    const auto& offset = target->targetDef->healthBarOffset;
    posOffset = {offset.x, offset.y, offset.z};
    _displayLevel = target->isLevelDisplayed();
    _displayHealth = target->isHealthShown();
    if (_displayLevel) UIUtil::setUIText(_levelGroup, "lvlTxt", std::to_string(target->getDisplayLevel()));
    if (_rank) _rank->gotoAndStop(double(std::max(target->getDisplayRank(), 1)));
    draw();
}

// The base goes first, as it sets the same fields from the target. Its draw shows nothing yet,
// since the alpha is 0.
void FixPropIcon::reset(Target* p_target) {
    TargetHealthBar::reset(p_target);
    posOffset = target->fixPropBarOffset;
    inverseProgress = true;
    _displayHealth = true;
    _displayLevel = false;
}

bool TargetHealthBar::update(float dt) {
    if (target->IsDead() || target->disabled) return true;
    showWhenNeeded(dt);
    draw();
    placeOver(target->interpPos + posOffset);
    place = {clip->x(), clip->y()};
    return false;
}

void TargetHealthBar::showWhenNeeded(float dt) {
    const ShooterDefs& defs = *target->shooterManager.defs;
    // A shorter time never cuts a longer one: with 2 s left, 1 s is refused. A negative time is
    // always taken, and no positive one replaces it.
    const auto showFor = [this](float time) {
        if (time >= 0 && (_showInfoTimer < 0 || _showInfoTimer >= time)) return false;
        _showInfoTimer = time;
        return true;
    };
    if (target->tagged) showFor(defs.tagShowTime);
    if (target->curHealth != _lastHealth) {
        _lastHealth = target->curHealth;
        // A hit jumps to full alpha only when its time was taken; otherwise the fade goes on as it
        // was.
        if (showFor(defs.damageShowTime)) _displayAlpha = 1;
    }
    const float step = defs.healthFadeSpeed * dt;
    // The countdown stops at exactly 0, so this comparison holds; below 0 it doesn't run, and the
    // bar stays.
    _displayAlpha = engine::clamp01(_displayAlpha + (_showInfoTimer == 0 ? -step : step));
    if (_showInfoTimer > 0) _showInfoTimer = std::max(_showInfoTimer - dt, 0.0f);
}

void TargetHealthBar::draw() {
    const bool isShown = _displayAlpha > 0;
    show(_levelGroup, isShown && _displayLevel, _displayAlpha);
    show(_rank, isShown && _displayLevel, _displayAlpha);
    show(_healthFill, isShown && _displayHealth, _displayAlpha);
    show(_healthBack, isShown && _displayHealth, _displayAlpha);
    if (!isShown || !_displayHealth) return;
    // 30 of 100 fills 0.3, or 0.7 when inverse.
    const float health = float(target->curHealth) / float(target->maxHealth);
    UIUtil::setProgressBar(_healthFill, inverseProgress ? 1 - health : health);
}

} // namespace ZOL::SHGameComps
