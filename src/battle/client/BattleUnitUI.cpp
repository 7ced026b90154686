#include "battle/client/BattleUnitUI.h"

#include "ui/UIUtil.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ZOL {

using movie::MovieClip;

BattleUnitUI::BattleUnitUI()
    : root(std::make_shared<MovieClip>("UI/BattleScreen.swf:UnitBattleUI")), _health(root->child<MovieClip>("health")),
      _bar(root->child<MovieClip>("health_bar")), _barOp(root->child<MovieClip>("health_bar_op")),
      _barNeutral(root->child<MovieClip>("health_bar_neutral")), _ground(root->child<MovieClip>("health_bar_bkg")),
      _levelLeft(root->child<MovieClip>("level_icon")), _levelMid(root->child<MovieClip>("level_mid")),
      _ammo(root->child<MovieClip>("reload_icon")), _shield(root->child<MovieClip>("shield")),
      _delay(root->child<MovieClip>("dbg_delay")), _clock(root->child<MovieClip>("clock")),
      _clockRed(root->child<MovieClip>("clock_red")), _cost(root->child<MovieClip>("cost_clip")),
      _number(_health->child<movie::TextField>("health_text")), _name(root->child<movie::TextField>("info_name")),
      _level(root->child<movie::TextField>("info_level")) {
    root->mouseEnabled = root->mouseChildren = false;
}

void BattleUnitUI::begin(float barScale, int level) {
    root->setVisible(true);
    for (const Clip& hidden : {_ammo, _shield, _delay, _clock, _clockRed, _cost}) hidden->setVisible(false);
    _deploys = _pauses = false;
    _shownHealth = -1;
    showInfo("", "");

    _barScale = barScale;
    for (const Clip& part : {_ground, _bar, _barOp, _barNeutral, _shield}) part->setScaleX(barScale);
    const float left = -_ground->width() / 2;
    for (const Clip& part : {_ground, _bar, _barOp, _barNeutral, _shield, _delay}) part->setX(left);
    _levelLeft->setRight(left);
    _health->setLeft(left);
    for (const Clip& badge : {_levelLeft, _levelMid})
        UIUtil::setUIText(badge, "level_text_clip/level_text", std::to_string(level));
}

void BattleUnitUI::ShowDeployCost(QuenCore::Fix64 cost) {
    _cost->setVisible(true);
    _cost->gotoAndPlay("anim_out");
    UIUtil::setUIText(_cost, "content/txt", (-cost).ToString());
}

void BattleUnitUI::showInfo(const std::string& name, const std::string& level) {
    _name->setVisible(!name.empty());
    _level->setVisible(!name.empty());
    _name->setText(name);
    _level->setText(level);
}

// ---- every frame

void BattleUnitUI::updateUI(const Values& values) {
    const bool isOurs = values.side == Side::Friendly, isNeutral = values.side == Side::Neutral;
    const bool isHurt = values.health < values.maxHealth;
    const bool showsLevel = isHurt || values.isTower || (!isOurs && values.deployed < 1);
    _levelLeft->setVisible(showsLevel && isHurt);
    _levelMid->setVisible(showsLevel && !isHurt);
    if (showsLevel) {
        const std::string_view side = isOurs ? "friendly" : isNeutral ? "neutral" : values.isTower ? "enemy" : "op";
        const std::string label = (values.isTower ? "tank_" : "") + std::string(side);
        const Clip& badge = isHurt ? _levelLeft : _levelMid;
        if (badge->currentLabel().text() != label) badge->gotoAndStop(label);
        _ammo->setLeft(badge->left() - 1.5f * _ammo->width());
        _ammo->setTop((badge->top() + badge->bottom() - _ammo->height()) / 2);
    }
    if (!_cost->isPlaying()) _cost->setVisible(false);

    _shield->setVisible(values.shield > 0);
    if (values.shield > 0) _shield->setScaleX(_barScale * values.shield);
    _delay->setVisible(values.strike > 0);
    if (values.strike > 0) _delay->setScaleX(_barScale * values.strike);

    _ground->setVisible(isHurt || values.shield > 0);
    const Clip& bar = isNeutral ? _barNeutral : isOurs ? _bar : _barOp;
    for (const Clip& other : {_bar, _barOp, _barNeutral}) other->setVisible(isHurt && other == bar);
    bar->setScaleX(_barScale * static_cast<float>(values.health) / static_cast<float>(std::max(1, values.maxHealth)));
    _health->setVisible(isHurt && values.showsNumber);
    if (_health->visible() && std::exchange(_shownHealth, values.health) != values.health)
        _number->setText(std::to_string(values.health));

    _ammo->setVisible(values.ammo >= 0);
    if (values.ammo >= 0) _ammo->gotoAndStop(_ammo->frameOf("on") + std::floor(std::min(values.ammo, 1.0f) * 100));
    if (_deploys || values.deployed < 1) showClock(isOurs ? _clock : _clockRed, values.deployed, _deploys);
    if (_pauses || values.paused > 0) showClock(_clock, values.paused, _pauses);
}

// Its last picture fades.
void BattleUnitUI::showClock(const Clip& clock, float share, bool& wasShown) {
    const bool runs = share > 0 && share < 1;
    if (runs) {
        clock->setVisible(true);
        clock->gotoAndStop(clock->frameOf("on") + std::floor(share * 100));
    } else if (wasShown) {
        clock->gotoAndPlay("out");
    }
    wasShown = runs;
}

} // namespace ZOL
