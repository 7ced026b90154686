// In what the pages of weapons and armor differ.
#include "cards/info/CardInfoDocumentGear.h"
#include "cards/info/CardInfoScreen.h"
#include "cards/model/ShooterUser.h"
#include "cards/screens/CardStatScreen.h"
#include "cards/screens/LargeCards.h"
#include "cards/screens/RenderWeaponToMovieClip.h"
#include "net/UserManager.h"
#include "ui/InputHandler.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;
using CardStat = CardStatManager::CardStat;

namespace {

const std::string kShooter = "UI/ComponentsShooter_shared.swf:", kIcons = kShooter + "Icon_SH_Stat_";
constexpr const char* kPowerIcon = "UI/KestroComponents_shared.swf:IconPower_shared";

ShooterUser& shooter() { return *UserManager::shUser(); }

CardStat stat(const char* name, std::int64_t value, const std::string& icon) {
    return {LocaleManager::text(name), std::to_string(value), icon, Value()};
}

void showChange(const MovieClipPtr& statsClip, int row, const char* name, float before, float after, const char* form,
                const std::string& icon) {
    GlobalUI::setStatClip(statsClip->child<MovieClip>("stat" + std::to_string(row)), LocaleManager::text(name), before,
                          after, form, icon, false);
}

template<class Ref>
std::vector<std::shared_ptr<GearData>> piecesOf(const std::vector<Ref>& list) {
    return {list.begin(), list.end()};
}

} // namespace

// ---- weapons

CardInfoDocumentWeapon::CardInfoDocumentWeapon(WeaponRef weapon, WeaponDefs::WeaponRef def,
                                               std::string uiInventoryFilter)
    : CardInfoDocumentGear({"shooter/weaponXPFusion", "weaponID", "weapon_text", "cardInfoStarDisplayWeapon."}),
      _weapon(std::move(weapon)), _def(std::move(def)), _uiInventoryFilter(std::move(uiInventoryFilter)) {
    onDataChange();
}
CardInfoDocumentWeapon::~CardInfoDocumentWeapon() = default;

void CardInfoDocumentWeapon::onDataChange() {
    CardInfoDocumentGear::onDataChange();
    _stats = _weapon && _weapon->statsDef ? _weapon->statsDef
                                          : ShooterDefs::instance()->buildWeaponDef(*_def, shooter().wornStats());
}
void CardInfoDocumentWeapon::onUpdate(float dt) {
    CardInfoDocumentGear::onUpdate(dt);
    if (_renderWeapon) _renderWeapon->update(dt);
}
void CardInfoDocumentWeapon::onNavFocusAdded() {
    if (_renderWeapon) _renderWeapon->showModels(true);
}
void CardInfoDocumentWeapon::onNavFocusRemoved() {
    CardInfoDocumentGear::onNavFocusRemoved();
    if (_renderWeapon) _renderWeapon->showModels(false);
}
void CardInfoDocumentWeapon::onDestroy() {
    CardInfoDocumentGear::onDestroy();
    _renderWeapon = nullptr;
    if (InputHandler::instance()) InputHandler::instance()->alwaysCapture = false;
}

std::string CardInfoDocumentWeapon::getRoleIcon() const { return kShooter + _def->roleIcon.str(); }
std::string CardInfoDocumentWeapon::getHeaderName() const { return LocaleManager::text(_def->name.str()); }

void CardInfoDocumentWeapon::createMainMovieClip(const MovieClipPtr& main, const MovieClipPtr&) {
    const auto anchor = main ? main->child<MovieClip>("card_anchor") : nullptr;
    if (!anchor || !_stats) return;
    main->setVisible(true);
    if (InputHandler::instance()) InputHandler::instance()->alwaysCapture = true;
    _renderWeapon = RenderWeaponToMovieClip::factory(anchor, RenderWeaponToMovieClip::lookOf(*_def, *_stats),
                                                     ShooterDefs::instance()->ui3dViewScene.str());
}
void CardInfoDocumentWeapon::updateMainMovieClip() {
    if (_renderWeapon && _stats) _renderWeapon->setWeaponDefs(RenderWeaponToMovieClip::lookOf(*_def, *_stats));
}

CardStat CardInfoDocumentWeapon::getStat0() const {
    return stat("sh_stat_damage", _stats ? std::int32_t(_stats->damage) : 0, kIcons + "Damage");
}
CardStat CardInfoDocumentWeapon::getStat1() const {
    return stat("sh_stat_ammo", _stats ? _stats->ammo : 0, kIcons + "Ammo");
}
void CardInfoDocumentWeapon::onBtnStatsClick(CardInfoScreen& screen) {
    if (const auto stats = CardStatScreen::factoryWeapon(_def.get(), _stats.get())) screen.addChild(stats);
}

std::vector<CardInfoDocumentGear::PieceRef> CardInfoDocumentWeapon::neighbours() const {
    return piecesOf(shooter().getWeaponsByUIInventoryFilter(_uiInventoryFilter));
}
void CardInfoDocumentWeapon::show(const PieceRef& other) {
    _weapon = std::static_pointer_cast<WeaponData>(other);
    _def = _weapon->def;
    onDataChange();
}
RewardContext CardInfoDocumentWeapon::rewardContext() const {
    RewardContext context;
    context.weaponsData = {_weapon};
    return context;
}
bool CardInfoDocumentWeapon::promote() { return shooter().promoteWeapon(_weapon->id); }
PromisePtr CardInfoDocumentWeapon::evolve() { return shooter().evolveWeapon(_weapon); }

MovieClipPtr CardInfoDocumentWeapon::getClipCurrent() const {
    return CardWeaponLrgClass(*_weapon).getClip(false, false);
}
MovieClipPtr CardInfoDocumentWeapon::getClipBeforeUpgrade(Action action) const {
    const bool isPromotion = action == Action::PROMOTE;
    return CardWeaponLrgClass(_weapon->rarity - (isPromotion ? 1 : 0), _weapon->evoLvl - (isPromotion ? 0 : 1),
                              getHeaderName(), kShooter + _def->icon.str())
        .getClip(false, false);
}
MovieClipPtr CardInfoDocumentWeapon::getClipAfterUpgrade(Action action) const {
    return CardWeaponLrgClass(*_weapon).getClip(action == Action::EVOLVE, false);
}

void CardInfoDocumentWeapon::populateStats(const MovieClipPtr& statsClip, Action action) const {
    if (!statsClip) return;
    const bool isPromotion = action == Action::PROMOTE;
    const auto was = ShooterDefs::instance()->buildWeaponDef(
        *_def, _weapon->getCurLevelClamped(), _weapon->rarity - (isPromotion ? 1 : 0),
        _weapon->evoLvl - (isPromotion ? 0 : 1), &_weapon->comp, shooter().wornStats());
    const auto is = _weapon->statsDef;
    if (!was || !is) return CardUpgradeScreen::hideRows(statsClip, 0);
    showChange(statsClip, 0, "sh_stat_power", float(was->power.atk), float(is->power.atk), "0", kPowerIcon);
    if (!isPromotion) {
        showChange(statsClip, 1, "sh_stat_ammo", float(was->ammo), float(is->ammo), "0", kIcons + "Ammo");
        return CardUpgradeScreen::hideRows(statsClip, 2);
    }
    showChange(statsClip, 1, "sh_stat_damage", float(was->damage), float(is->damage), "0", kIcons + "Damage");
    showChange(statsClip, 2, "sh_stat_crit_bonus", float(was->critDamage), float(is->critDamage), "0%",
               kIcons + "CritDamage");
    showChange(statsClip, 3, "sh_stat_crit_chance", was->critRate, is->critRate, "0%", kIcons + "CritChance");
    showChange(statsClip, 4, "sh_stat_accuracy", was->hipInaccuracy, is->hipInaccuracy, "0.00", kIcons + "Accuracy");
    CardUpgradeScreen::hideRows(statsClip, 5);
}

// ---- armor

CardInfoDocumentArmor::CardInfoDocumentArmor(ArmorRef armor, ShooterArmorDefs::ArmorRef def, std::string slotType)
    : CardInfoDocumentGear({"shooter/armorXPFusion", "armorID", "armour_text", "cardInfoStarDisplayArmor."}),
      _armor(std::move(armor)), _def(std::move(def)), _slotType(std::move(slotType)) {
    onDataChange();
}

void CardInfoDocumentArmor::onDataChange() {
    CardInfoDocumentGear::onDataChange();
    _stats = _armor && _armor->curStatsDef ? _armor->curStatsDef : ShooterArmorDefs::instance()->buildArmorDef(*_def);
}

std::string CardInfoDocumentArmor::getRoleIcon() const { return kShooter + _def->roleIcon.str(); }
std::string CardInfoDocumentArmor::getHeaderName() const { return LocaleManager::text(_def->name.str()); }

void CardInfoDocumentArmor::createMainMovieClip(const MovieClipPtr& main, const MovieClipPtr&) {
    _anchor = main ? main->child<MovieClip>("card_anchor") : nullptr;
    if (main) main->setVisible(true);
}
void CardInfoDocumentArmor::updateMainMovieClip() {
    constexpr float kSize = 480;
    GlobalUI::setIconHelperClearIconScale(_anchor, _def->icon.empty() ? "" : kShooter + _def->icon.str(), kSize, kSize,
                                          0);
}

CardStat CardInfoDocumentArmor::getStat0() const {
    return stat("sh_stat_power", _stats ? _stats->power.atk : 0, kPowerIcon);
}
CardStat CardInfoDocumentArmor::getStat1() const {
    return stat("sh_stat_hp", _stats ? std::int32_t(_stats->hp) : 0, kIcons + "HP");
}
void CardInfoDocumentArmor::onBtnStatsClick(CardInfoScreen& screen) {
    if (const auto stats = CardStatScreen::factoryArmor(_def.get(), _stats.get())) screen.addChild(stats);
}

std::vector<CardInfoDocumentGear::PieceRef> CardInfoDocumentArmor::neighbours() const {
    return piecesOf(shooter().getAllArmorBySlot(_slotType));
}
void CardInfoDocumentArmor::show(const PieceRef& other) {
    _armor = std::static_pointer_cast<ArmorData>(other);
    _def = _armor->def;
    onDataChange();
}
RewardContext CardInfoDocumentArmor::rewardContext() const {
    RewardContext context;
    context.armorsData = {_armor};
    return context;
}
bool CardInfoDocumentArmor::promote() { return shooter().promoteArmor(_armor->id); }
PromisePtr CardInfoDocumentArmor::evolve() { return shooter().evolveArmor(_armor); }

MovieClipPtr CardInfoDocumentArmor::getClipCurrent() const { return CardArmourLrgClass(*_armor).getClip(); }
MovieClipPtr CardInfoDocumentArmor::getClipBeforeUpgrade(Action action) const {
    const bool isPromotion = action == Action::PROMOTE;
    return CardArmourLrgClass(_armor->rarity - (isPromotion ? 1 : 0), _armor->getCurLevelClamped(),
                              _armor->evoLvl + (isPromotion ? 1 : 0), oldPowerText(), kShooter + _def->icon.str())
        .getClip();
}
MovieClipPtr CardInfoDocumentArmor::getClipAfterUpgrade(Action) const { return getClipCurrent(); }

void CardInfoDocumentArmor::populateStats(const MovieClipPtr& statsClip, Action action) const {
    if (!statsClip) return;
    const bool isPromotion = action == Action::PROMOTE;
    const auto was = ShooterArmorDefs::instance()->buildArmorDefs(
        *_def, _armor->getCurLevelClamped(), _armor->rarity - (isPromotion ? 1 : 0),
        _armor->evoLvl - (isPromotion ? 0 : 1), &_armor->comp);
    const auto is = _armor->curStatsDef;
    if (!was || !is) return CardUpgradeScreen::hideRows(statsClip, 0);
    showChange(statsClip, 0, "sh_stat_power", float(was->power.atk), float(is->power.atk), "0.00", kPowerIcon);
    showChange(statsClip, 1, "sh_stat_hp", float(was->hp), float(is->hp), "0.00", kIcons + "HP");
    CardUpgradeScreen::hideRows(statsClip, 2);
}

} // namespace ZOL
