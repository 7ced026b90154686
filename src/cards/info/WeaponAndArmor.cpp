// In what the pages of weapons and armor differ.
#include "cards/info/CardInfoDocumentGear.h"
#include "cards/info/CardInfoScreen.h"
#include "cards/screens/CardStatScreen.h"
#include "cards/screens/LargeCards.h"
#include "cards/screens/RenderWeaponToMovieClip.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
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
      _weaponData(std::move(weapon)), _weaponDef(std::move(def)), _uiInventoryFilter(std::move(uiInventoryFilter)) {
    onDataChange();
}
CardInfoDocumentWeapon::~CardInfoDocumentWeapon() = default;

void CardInfoDocumentWeapon::onDataChange() {
    CardInfoDocumentGear::onDataChange();
    _statDef = _weaponData && _weaponData->statsDef
                   ? _weaponData->statsDef
                   : ShooterDefs::instance()->buildWeaponDef(*_weaponDef, shooter().wornStats());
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
}

std::string CardInfoDocumentWeapon::getRoleIcon() const { return kShooter + _weaponDef->roleIcon.str(); }
std::string CardInfoDocumentWeapon::getHeaderName() const { return LocaleManager::text(_weaponDef->name.str()); }

void CardInfoDocumentWeapon::createMainMovieClip(const MovieClipPtr& main, const MovieClipPtr&) {
    const auto anchor = main ? main->child<MovieClip>("card_anchor") : nullptr;
    if (!anchor || !_statDef) return;
    main->setVisible(true);
    _renderWeapon = RenderWeaponToMovieClip::factory(anchor, RenderWeaponToMovieClip::lookOf(*_weaponDef, *_statDef));
}
void CardInfoDocumentWeapon::updateMainMovieClip() {
    if (_renderWeapon && _statDef)
        _renderWeapon->setWeaponDefs(RenderWeaponToMovieClip::lookOf(*_weaponDef, *_statDef));
}

CardStat CardInfoDocumentWeapon::getStat0() const {
    return stat("sh_stat_damage", _statDef ? std::int32_t(_statDef->damage) : 0, kIcons + "Damage");
}
CardStat CardInfoDocumentWeapon::getStat1() const {
    return stat("sh_stat_ammo", _statDef ? _statDef->ammo : 0, kIcons + "Ammo");
}
void CardInfoDocumentWeapon::onBtnStatsClick(CardInfoScreen& screen) {
    if (const auto stats = CardStatScreen::factoryWeapon(_weaponDef.get(), _statDef.get())) screen.addChild(stats);
}

std::vector<CardInfoDocumentGear::PieceRef> CardInfoDocumentWeapon::neighbours() const {
    return piecesOf(shooter().getWeaponsByUIInventoryFilter(_uiInventoryFilter));
}
void CardInfoDocumentWeapon::show(const PieceRef& other) {
    _weaponData = std::static_pointer_cast<WeaponData>(other);
    _weaponDef = _weaponData->def;
    onDataChange();
}
RewardContext CardInfoDocumentWeapon::rewardContext() const {
    RewardContext context;
    context.weaponsData = {_weaponData};
    return context;
}
bool CardInfoDocumentWeapon::promote() { return shooter().promoteWeapon(_weaponData->id); }
PromisePtr CardInfoDocumentWeapon::evolve() { return shooter().evolveWeapon(_weaponData); }

MovieClipPtr CardInfoDocumentWeapon::getClipCurrent() const {
    return CardWeaponLrgClass(*_weaponData).getClip(false, false);
}
MovieClipPtr CardInfoDocumentWeapon::getClipBeforeUpgrade(actionType action) const {
    const bool isPromotion = action == actionType::PROMOTE;
    return CardWeaponLrgClass(_weaponData->rarity - (isPromotion ? 1 : 0), _weaponData->evoLvl - (isPromotion ? 0 : 1),
                              getHeaderName(), kShooter + _weaponDef->icon.str())
        .getClip(false, false);
}
MovieClipPtr CardInfoDocumentWeapon::getClipAfterUpgrade(actionType action) const {
    return CardWeaponLrgClass(*_weaponData).getClip(action == actionType::EVOLVE, false);
}

void CardInfoDocumentWeapon::_populateStatsOnPromote(const MovieClipPtr& statsClip) const {
    const auto was =
        ShooterDefs::instance()->buildWeaponDef(*_weaponDef, _weaponData->getCurLevelClamped(), _weaponData->rarity - 1,
                                                _weaponData->evoLvl, &_weaponData->comp, shooter().wornStats());
    const auto is = _weaponData->statsDef;
    if (!was || !is) return CardUpgradeScreen::hideRows(statsClip, 0);
    showChange(statsClip, 0, "sh_stat_power", float(was->power.atk), float(is->power.atk), "0", kPowerIcon);
    showChange(statsClip, 1, "sh_stat_damage", float(was->damage), float(is->damage), "0", kIcons + "Damage");
    showChange(statsClip, 2, "sh_stat_crit_bonus", float(was->critDamage), float(is->critDamage), "0%",
               kIcons + "CritDamage");
    showChange(statsClip, 3, "sh_stat_crit_chance", was->critRate, is->critRate, "0%", kIcons + "CritChance");
    showChange(statsClip, 4, "sh_stat_accuracy", was->hipInaccuracy, is->hipInaccuracy, "0.00", kIcons + "Accuracy");
    CardUpgradeScreen::hideRows(statsClip, 5);
}

void CardInfoDocumentWeapon::_populateStatsOnEvolve(const MovieClipPtr& statsClip) const {
    const auto was =
        ShooterDefs::instance()->buildWeaponDef(*_weaponDef, _weaponData->getCurLevelClamped(), _weaponData->rarity,
                                                _weaponData->evoLvl - 1, &_weaponData->comp, shooter().wornStats());
    const auto is = _weaponData->statsDef;
    if (!was || !is) return CardUpgradeScreen::hideRows(statsClip, 0);
    showChange(statsClip, 0, "sh_stat_power", float(was->power.atk), float(is->power.atk), "0", kPowerIcon);
    showChange(statsClip, 1, "sh_stat_ammo", float(was->ammo), float(is->ammo), "0", kIcons + "Ammo");
    CardUpgradeScreen::hideRows(statsClip, 2);
}

// ---- armor

CardInfoDocumentArmor::CardInfoDocumentArmor(ArmorRef armor, ShooterArmorDefs::ArmorRef def, std::string slotType)
    : CardInfoDocumentGear({"shooter/armorXPFusion", "armorID", "armour_text", "cardInfoStarDisplayArmor."}),
      _armorData(std::move(armor)), _armorDef(std::move(def)), _slotType(std::move(slotType)) {
    onDataChange();
}

void CardInfoDocumentArmor::onDataChange() {
    CardInfoDocumentGear::onDataChange();
    _statDef = _armorData && _armorData->curStatsDef ? _armorData->curStatsDef
                                                     : ShooterArmorDefs::instance()->buildArmorDef(*_armorDef);
}

std::string CardInfoDocumentArmor::getRoleIcon() const { return kShooter + _armorDef->roleIcon.str(); }
std::string CardInfoDocumentArmor::getHeaderName() const { return LocaleManager::text(_armorDef->name.str()); }

void CardInfoDocumentArmor::createMainMovieClip(const MovieClipPtr& main, const MovieClipPtr&) {
    _anchor = main ? main->child<MovieClip>("card_anchor") : nullptr;
    if (main) main->setVisible(true);
}
void CardInfoDocumentArmor::updateMainMovieClip() {
    constexpr float kSize = 480;
    GlobalUI::putIcon(_anchor, _armorDef->icon.empty() ? "" : kShooter + _armorDef->icon.str(),
                      {.offset = 0, .box = {kSize, kSize}});
}

CardStat CardInfoDocumentArmor::getStat0() const {
    return stat("sh_stat_power", _statDef ? _statDef->power.atk : 0, kPowerIcon);
}
CardStat CardInfoDocumentArmor::getStat1() const {
    return stat("sh_stat_hp", _statDef ? std::int32_t(_statDef->hp) : 0, kIcons + "HP");
}
void CardInfoDocumentArmor::onBtnStatsClick(CardInfoScreen& screen) {
    if (const auto stats = CardStatScreen::factoryArmor(_armorDef.get(), _statDef.get())) screen.addChild(stats);
}

std::vector<CardInfoDocumentGear::PieceRef> CardInfoDocumentArmor::neighbours() const {
    return piecesOf(shooter().getAllArmorBySlot(_slotType));
}
void CardInfoDocumentArmor::show(const PieceRef& other) {
    _armorData = std::static_pointer_cast<ArmorData>(other);
    _armorDef = _armorData->def;
    onDataChange();
}
RewardContext CardInfoDocumentArmor::rewardContext() const {
    RewardContext context;
    context.armorsData = {_armorData};
    return context;
}
bool CardInfoDocumentArmor::promote() { return shooter().promoteArmor(_armorData->id); }
PromisePtr CardInfoDocumentArmor::evolve() { return shooter().evolveArmor(_armorData); }

MovieClipPtr CardInfoDocumentArmor::getClipCurrent() const { return CardArmourLrgClass(*_armorData).getClip(); }
MovieClipPtr CardInfoDocumentArmor::getClipBeforeUpgrade(actionType action) const {
    const bool isPromotion = action == actionType::PROMOTE;
    return CardArmourLrgClass(_armorData->rarity - (isPromotion ? 1 : 0), _armorData->getCurLevelClamped(),
                              _armorData->evoLvl + (isPromotion ? 1 : 0), oldPowerText(),
                              kShooter + _armorDef->icon.str())
        .getClip();
}
MovieClipPtr CardInfoDocumentArmor::getClipAfterUpgrade(actionType) const { return getClipCurrent(); }

void CardInfoDocumentArmor::_populateStatsOnPromote(const MovieClipPtr& statsClip) const {
    showStats(statsClip, _armorData->rarity - 1, _armorData->evoLvl);
}
void CardInfoDocumentArmor::_populateStatsOnEvolve(const MovieClipPtr& statsClip) const {
    showStats(statsClip, _armorData->rarity, _armorData->evoLvl - 1);
}

void CardInfoDocumentArmor::showStats(const MovieClipPtr& statsClip, std::int32_t rarityBefore,
                                      std::int32_t evolutionBefore) const {
    const auto was = ShooterArmorDefs::instance()->buildArmorDefs(*_armorDef, _armorData->getCurLevelClamped(),
                                                                  rarityBefore, evolutionBefore, &_armorData->comp);
    const auto is = _armorData->curStatsDef;
    if (!was || !is) return CardUpgradeScreen::hideRows(statsClip, 0);
    showChange(statsClip, 0, "sh_stat_power", float(was->power.atk), float(is->power.atk), "0.##", kPowerIcon);
    showChange(statsClip, 1, "sh_stat_hp", float(was->hp), float(is->hp), "0.##", kIcons + "HP");
    CardUpgradeScreen::hideRows(statsClip, 2);
}

} // namespace ZOL
