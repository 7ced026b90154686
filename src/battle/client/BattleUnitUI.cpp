#include "battle/client/BattleUnitUI.h"

#include "ui/UIUtil.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ZOL {

using movie::MovieClip;

BattleUnitUI::BattleUnitUI()
    : root(std::make_shared<MovieClip>("UI/BattleScreen.swf:UnitBattleUI")),
      healthTxtContainer(root->child<MovieClip>("health")), healthBar(root->child<MovieClip>("health_bar")),
      healthBarOp(root->child<MovieClip>("health_bar_op")),
      healthBarNeutral(root->child<MovieClip>("health_bar_neutral")),
      healthBarBkg(root->child<MovieClip>("health_bar_bkg")), lvlLeft(root->child<MovieClip>("level_icon")),
      lvlMid(root->child<MovieClip>("level_mid")), ammoBar(root->child<MovieClip>("reload_icon")),
      shieldBar(root->child<MovieClip>("shield")), dbgDelayBar(root->child<MovieClip>("dbg_delay")),
      deployBarBlue(root->child<MovieClip>("clock")), deployBarRed(root->child<MovieClip>("clock_red")),
      costClip(root->child<MovieClip>("cost_clip")),
      healthText(healthTxtContainer->child<movie::TextField>("health_text")),
      infoName(root->child<movie::TextField>("info_name")), infoLevel(root->child<movie::TextField>("info_level")) {
    root->mouseEnabled = root->mouseChildren = false;
}

void BattleUnitUI::initSize(float barScale, int level, bool isStructure) {
    root->setVisible(true);
    for (const Clip& hidden : {ammoBar, shieldBar, dbgDelayBar, deployBarBlue, deployBarRed, costClip})
        hidden->setVisible(false);
    _deployed = _escorted = false;
    _shownHealth = -1;
    showInfo("", "");

    _barScaleX = barScale;
    const float barHeight = isStructure ? 1 : 0.7f, badgeSize = isStructure ? 1 : 0.72f;
    for (const Clip& part : {healthBarBkg, healthBar, healthBarOp, healthBarNeutral, shieldBar})
        part->setScale(barScale, barHeight);
    for (const Clip& badge : {lvlLeft, lvlMid}) badge->setScale(badgeSize, badgeSize);
    const float left = -healthBarBkg->width() / 2;
    for (const Clip& part : {healthBarBkg, healthBar, healthBarOp, healthBarNeutral, shieldBar, dbgDelayBar})
        part->setX(left);
    const float overlap = 0.25f * lvlLeft->width(); // so that nobody takes it for the neighbour's
    lvlLeft->setRight(left + overlap);
    for (const Clip& part : {healthBarBkg, healthBar, healthBarOp, healthBarNeutral}) part->setY(-part->height() / 2);
    lvlLeft->setTop(-lvlLeft->height() / 2);
    lvlMid->setTop(-lvlMid->height() / 2);
    lvlMid->setLeft(-lvlMid->width() / 2);
    _width = healthBarBkg->width() + lvlLeft->width() - overlap;
    _height = isStructure ? 28 : 19;
    shownLift = 0;
    healthTxtContainer->setLeft(-healthTxtContainer->width() / 2);
    for (const Clip& badge : {lvlLeft, lvlMid})
        UIUtil::setUIText(badge, "level_text_clip/level_text", std::to_string(level));
}

void BattleUnitUI::ShowDeployCost(QuenCore::Fix64 cost) {
    costClip->setVisible(true);
    costClip->gotoAndPlay("anim_out");
    UIUtil::setUIText(costClip, "content/txt", (-cost).ToString("0")); // five fifths of a price aren't quite all of it
}

void BattleUnitUI::showInfo(const std::string& name, const std::string& level, bool isOurs) {
    constexpr movie::Color kOurs{1, 1, 1, 1}, kOurLevel{0.66f, 0.91f, 1, 1}, kTheirs{0.97f, 0.64f, 0.54f, 1};
    UIUtil::setUITextColor(root, "info_name", isOurs ? kOurs : kTheirs);
    UIUtil::setUITextColor(root, "info_level", isOurs ? kOurLevel : kTheirs);
    infoName->setVisible(!name.empty());
    infoLevel->setVisible(!name.empty());
    infoName->setText(name);
    infoLevel->setText(level);
}

float BattleUnitUI::numberHeight() const { return healthTxtContainer->visible() ? 34 : 0; }

float BattleUnitUI::infoHeight() const { return infoName->visible() ? -infoName->y() : 0; }

// ---- every frame

void BattleUnitUI::updateUI(const Values& values) {
    const bool isOurs = values.side == Side::Friendly, isNeutral = values.side == Side::Neutral;
    const bool isHurt = values.health < values.maxHealth;
    const bool showsLevel = !values.isWall && (isHurt || values.isTower || (!isOurs && values.deployed < 1));
    lvlLeft->setVisible(showsLevel && isHurt);
    lvlMid->setVisible(showsLevel && !isHurt);
    if (showsLevel) {
        const std::string_view side = isOurs ? "friendly" : isNeutral ? "neutral" : values.isTower ? "enemy" : "op";
        const std::string label = (values.isTower ? "tank_" : "") + std::string(side);
        const Clip& badge = isHurt ? lvlLeft : lvlMid;
        if (badge->currentLabel().text() != label) badge->gotoAndStop(label);
        ammoBar->setLeft(badge->left() - 1.5f * ammoBar->width());
        ammoBar->setTop((badge->top() + badge->bottom() - ammoBar->height()) / 2);
    }
    if (!costClip->isPlaying()) costClip->setVisible(false);

    shieldBar->setVisible(values.shield > 0);
    if (values.shield > 0) shieldBar->setScaleX(_barScaleX * values.shield);

    dbgDelayBar->setVisible(values.strike > 0);
    if (values.strike > 0) dbgDelayBar->setScaleX(_barScaleX * values.strike);

    _showsBar = isHurt || values.shield > 0;
    _isWall = values.isWall;
    healthBarBkg->setVisible(_showsBar);
    const Clip& bar = isNeutral ? healthBarNeutral : isOurs ? healthBar : healthBarOp;
    for (const Clip& other : {healthBar, healthBarOp, healthBarNeutral}) other->setVisible(_showsBar && other == bar);
    bar->setScaleX(_barScaleX * static_cast<float>(values.health) / static_cast<float>(std::max(1, values.maxHealth)));
    healthTxtContainer->setVisible(isHurt && values.showsNumber);
    if (healthTxtContainer->visible() && std::exchange(_shownHealth, values.health) != values.health)
        healthText->setText(std::to_string(values.health));

    ammoBar->setVisible(values.ammo >= 0);
    if (values.ammo >= 0) ammoBar->gotoAndStop(ammoBar->frameOf("on") + std::floor(std::min(values.ammo, 1.0f) * 100));
    if (_deployed || values.deployed < 1) showClock(isOurs ? deployBarBlue : deployBarRed, values.deployed, _deployed);
    if (_escorted || values.paused > 0) showClock(deployBarBlue, values.paused, _escorted);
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
