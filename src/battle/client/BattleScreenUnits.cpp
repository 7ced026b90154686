// What hangs over the field: the bars of its units, and what the battle itself puts there. Each pass marks what it has
// seen; the rest goes.
#include "battle/ai/AIModule.h"
#include "battle/client/BattlePlaces.h"
#include "battle/client/BattleScreen.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UIState.h"
#include "client/Util.h"
#include "core/Scratch.h"
#include "platform/engine/Clock.h"
#include "ui/BarRows.h"
#include "ui/LocaleManager.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace ZOL {

using ZOLBattle::BattleSim;
using ZOLBattle::BattleState;
using ZOLBattle::BattleUnit;
using ZOLCore::UnitClass;

// Draws the bars and other elements over the field once per pass. _updateUnitUI works out a unit's
// values and showUnitUI finds or makes its bar and notes where it belongs; placeUnitsUI then moves
// the bars apart and sets their positions. Bars that got no mark in the pass go back to a pool for
// later units. They must go before the placing, or they would still take up room. The battle's own
// elements follow the same marks, but may also keep themselves alive.
void BattleScreen::_updateBattleUI() {
    if (_popupMessage->visible() && _popupMessage->isAtLastFrame()) _popupMessage->setVisible(false);
    BattleSim& sim = _battle->getBattleSim();
    if (!sim._started && _screenMode == ScreenMode::Play) return;
    if (sim._complete) return; // the last blow stays as it was
    const BattleState& bstate = sim._started ? sim.getCurState() : sim.getSetupState(_dbgSetupWave);
    const float uiScale = _camera->_calcUnitUIScale();
    _unitUIUpdateID = !_unitUIUpdateID;
    for (const auto& unit : bstate._unitFactory->getUnits())
        if (unit) _updateUnitUI(bstate, *unit, uiScale);
    _removeUnusedUnitUI();
    placeUnitsUI(uiScale);
    _updateUIElems(bstate, uiScale);
}

// Returns the entry after the removed one, so a loop can go on from there. The bar is moved to the
// pool before its entry is erased, or it would be destroyed with it.
BattleScreen::UnitBars::iterator BattleScreen::freeUnitUI(UnitBars::iterator entry) {
    entry->second->root->detach();
    _freeUnitsUI.push_back(std::move(entry->second));
    return _unitsUI.erase(entry);
}

// The mark has just two values that swap with each pass. That is enough for bars, since one with
// the old value is removed here and can't last until the value returns.
void BattleScreen::_removeUnusedUnitUI() {
    for (auto entry = _unitsUI.begin(); entry != _unitsUI.end();)
        entry = entry->second->updateID == _unitUIUpdateID ? std::next(entry) : freeUnitUI(entry);
}

void BattleScreen::_resetUnitsUI() {
    while (!_unitsUI.empty()) freeUnitUI(_unitsUI.begin());
    _uiElems.clear();
    _unitsUIRoot->addChild(_previewUnitName->root);
}

// ---- units

static float ammunition(const BattleUnit& u) {
    const UnitClass& c = *u._unitClass;
    // Filled in by getAmmoRecharge.
    std::int32_t shots = -1;
    const auto recharged = static_cast<float>(u.getAmmoRecharge(shots));
    const float capacity = c.dieOnNoAmmo ? static_cast<float>(c.ammoCap) : static_cast<float>(c.ammoCharge);
    if (capacity <= 0) return recharged;
    if (recharged >= 0) return recharged / capacity;
    return shots > 0 && c.ammoCap > 0 ? static_cast<float>(shots) / static_cast<float>(c.ammoCap) : recharged;
}

// Grows from 0 to 1 as the pause runs out: 3 left of 12 gives 0.75. Without an AI or a pause it is
// 0.
static float pauseShare(const BattleUnit& u) {
    const float left = u._ai ? static_cast<float>(u._ai->getPauseTime()) : 0,
                all = u._ai ? static_cast<float>(u._ai->getPauseMaxTime()) : 0;
    return left > 0 && all > 0 ? 1 - left / all : 0;
}

static float strikeShare(const BattleUnit& u) {
    Fix64 all;
    // The call also writes the whole delay into all. The test below keeps a unit without a delay
    // from dividing by zero.
    const Fix64 left = u.dbgCalcCurAtkDelay(all);
    return all > Fix64::Zero ? 1 - static_cast<float>(left / all) : 0;
}

// Names, clocks and prices of a whole squad would cover each other: its first unit tells them. 0 for the others.
static int squadLedBy(const BattleState& bstate, const BattleUnit& u) {
    // The first unit in the list's order leads. For a squad of three it gets 3 and the other two
    // get 0.
    int count = 0;
    for (const auto& other : bstate._unitFactory->getUnits()) {
        if (!other || other->_squadID != u._squadID) continue;
        if (count == 0 && other.get() != &u) return 0;
        count++;
    }
    return count;
}

void BattleScreen::_updateUnitUI(const BattleState& bstate, const BattleUnit& u, float uiScale) {
    const UnitClass& c = *u._unitClass;
    BattleUnitUI::Values values;
    values.health = static_cast<int>(u._health);
    values.maxHealth = static_cast<int>(u.getMaxHealth());
    values.ammo = ammunition(u);
    // A full shield isn't set here and keeps the default. The two tests also make the maximum
    // greater than zero, so the division holds.
    if (u._shield >= Fix64::Zero && u._shield < u._maxShield)
        values.shield = std::clamp(static_cast<float>(u._shield / u._maxShield), 0.0f, 1.0f);
    values.deployed = u._ai ? u._ai->visGetDeployStunTimeRatio() : 1;
    values.paused = u._ai && u._ai->isEscortUnit() ? pauseShare(u) : 0;
    if (_debugLayers & AtkDelay) values.strike = strikeShare(u);
    const bool isSeen = u._health > Fix64::Zero && (!c.levelInvisible || values.shield >= 0 || c.ammoCap >= 1);
    const bool isExplained = values.strike > 0 || (_debugLayers & (ShowAnimName | ShowUnitName));
    // Returning here leaves the bar unmarked, so a bar the unit already has is removed at the end
    // of the pass.
    if (!isSeen && !isExplained && values.paused <= 0 && values.deployed >= 1) return;

    // Looked up before showUnitUI, which adds the entry. The leader is settled when the bar is
    // made and kept in it, so the role doesn't pass on when other units of the squad fall.
    const auto known = _unitsUI.find(u._idkey);
    const int squad = known == _unitsUI.end() ? squadLedBy(bstate, u) : 0;
    const bool speaksForSquad = known == _unitsUI.end() ? squad > 0 : known->second->speaksForSquad;
    // Taken before the next line overwrites the value: units that don't speak for their squad show
    // no deploy clock, but still count as not deployed.
    const bool isDeployed = values.deployed >= 1;
    if (!speaksForSquad) values.deployed = 1;
    BattleUnitUI& bar = showUnitUI(u._idkey, c, u._flags, values, VexoUtil::ToVector3(u.getPos()), uiScale);
    if (_editor && showDebugInfo(bar, u)) return;
    bar.speaksForSquad = speaksForSquad;
    if (isDeployed) return bar.showInfo("", "");
    // Zero for a bar that is already known, so name and price are set once and stay until the unit
    // is deployed.
    if (squad == 0) return;
    bar.showInfo(LocaleManager::instance()->getUnitName(c.id.baseType),
                 LocaleManager::text("combat_card_lvl_battle", {{"val", c.id.level + 1}}),
                 BattleUnit::isAttacker(u._flags) == _isAttacker());
    // The price of the whole squad, shown for the player's own side only: 50 on average for 3
    // units gives 150.
    const Fix64 cost = c.avgDeployCost * Fix64(squad);
    if (BattleUnit::isAttacker(u._flags) == _isAttacker() && cost > Fix64::Zero) bar.ShowDeployCost(cost);
}

BattleUnitUI& BattleScreen::showUnitUI(int id, const UnitClass& c, std::uint32_t flags, BattleUnitUI::Values values,
                                       const engine::Vector3& place, float uiScale) {
    const bool isStructure = c.catFlags & UnitClass::kCatFlag_Structure;
    const auto footprint = static_cast<float>(c.footprintW);
    // Makes an empty entry for a new id, which is filled just below.
    auto& bar = _unitsUI[id];
    if (!bar) {
        if (_freeUnitsUI.empty()) _freeUnitsUI.push_back(std::make_unique<BattleUnitUI>());
        bar = std::move(_freeUnitsUI.back());
        _freeUnitsUI.pop_back();
        // Done for pooled bars too, as they may have served a unit of another size or level.
        bar->initSize(isStructure ? footprint / 4 : c.uiBarModifier, c.id.level + 1, isStructure);
        _unitsUIRoot->addChild(bar->root);
    }
    values.showsNumber = isStructure;
    values.isTower = c.mainStructure && !c.levelInvisible;
    values.isWall = c.catFlags & UnitClass::kCatFlag_Wall;
    // Neutral is tested first, as a neutral unit would otherwise fall to one of the sides.
    values.side = BattleUnit::isNeutral(flags) || c.hasNeutralUI   ? BattleUnitUI::Side::Neutral
                  : BattleUnit::isAttacker(flags) == _isAttacker() ? BattleUnitUI::Side::Friendly // figures are blue
                                                                   : BattleUnitUI::Side::Opponent;
    bar->updateUI(values);
    bar->updateID = _unitUIUpdateID;
    // A structure 4 wide puts its bar 6 above the ground, a unit with radius 0.5 puts it 2.5
    // above, each plus the offset of its class.
    const float height = isStructure ? footprint * 1.5f : static_cast<float>(c.radius) * 5;
    const engine::Vector3 head = place + engine::Vector3(0, c.healthBarUIOffset + height, 0);
    // Only noted here: the bar is moved in placeUnitsUI, when the places of all bars are known.
    bar->place = _unitsUIRoot->globalToLocal(BattlePlaces::worldToUIPos(head));
    bar->root->setScale(uiScale, uiScale);
    return *bar;
}

void BattleScreen::placeUnitsUI(float uiScale) {
    constexpr float kGlide = 12;
    Scratch<BattleUnitUI*> bars;
    for (const auto& [id, bar] : _unitsUI) {
        // Reset for every bar, also those that don't make room, so that they glide back to their
        // own place.
        bar->lift = 0;
        if (bar->makesRoom()) bars->push_back(bar.get());
    }
    setBarLifts(*bars, uiScale);
    // The part of the way covered in this frame. At 60 frames a second it is 0.2, so a lift of 10
    // shows as 2, then 3.6. The limit of 1 keeps a slow frame from overshooting.
    const float share = std::min(1.0f, kGlide * engine::Clock::frameTime());
    const auto sign = find("mission_pvp"); // that of missions ends there, too
    const float highest = _unitsUIRoot->globalToLocal(sign->localToGlobal({0, sign->height()})).y;
    for (const auto& [id, bar] : _unitsUI) {
        bar->shownLift += (bar->lift - bar->shownLift) * share;
        float y = bar->place.y - bar->shownLift;
        // Y grows downwards, so the larger value is the lower place. A bar with info is kept far
        // enough below the sign for the info to fit: 20 high at scale 0.5 needs 10.
        if (const float info = bar->infoHeight(); info > 0) y = std::max(y, highest + info * uiScale);
        bar->root->setPosition(bar->place.x, y);
    }
}

// ---- the battle's own things

void BattleScreen::_updateUIElems(const BattleState& bstate, float uiScale) {
    // What has been won goes by the side, the bars by the player: his own is the lower one.
    const auto& [attackers, opponents] =
        _isAttacker() ? std::tie(_atkEnergybar, _opEnergybar) : std::tie(_opEnergybar, _atkEnergybar);
    // An element is made when its id first turns up and then updated from its record in each pass.
    for (const auto& record : bstate._uiState->_uiElems) {
        if (!record) continue;
        auto& elem = _uiElems[record->_id];
        if (!elem)
            elem = std::make_unique<BattleUIElem>(*record, _battleUIRoot, *attackers->root(), *opponents->root());
        elem->updatePos(bstate, *record, uiScale);
        elem->_updateID = _unitUIUpdateID;
    }
    // autoUpdate stands first because it has to run for each element in each pass; behind the
    // other test it would be skipped for those just seen. An element goes only if it agrees and
    // its record is gone.
    std::erase_if(_uiElems, [&](const auto& entry) {
        return entry.second->autoUpdate(uiScale) && entry.second->_updateID != _unitUIUpdateID;
    });
}

} // namespace ZOL
