#include "shooter/player/ShooterPlayer.h"

#include "core/Log.h"
#include "defs/TutorialInterests.h"
#include "render/sound/MixerEffects.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/targets/MovementSlots.h"
#include "shooter/targets/Target.h"
#include "tutorials/model/TutorialManager.h"

namespace ZOL {

using namespace engine;

ShooterPlayer::ShooterPlayer(ShooterManager& manager) : BaseTarget(manager) { recentAttackers.reserve(10); }
ShooterPlayer::~ShooterPlayer() { Destroy(); }

void ShooterPlayer::init(const std::vector<std::string>& viewModels, const std::vector<WeaponRef>& weaponDataArray,
                         std::vector<ArmorRef> armorData) {
    armor = std::move(armorData);
    curHealth = maxHealth = projectedHealth = getPlayerHealth(armor);
    _lifeSteal = shooterManager.defs->lifeStealBase;
    _lifeStealVitalMult = shooterManager.defs->lifeStealVitalMult;
    _lifeStealSkillMult = shooterManager.defs->lifeStealSkillMult;

    for (const std::string& name : viewModels) {
        const auto model = std::make_shared<ShooterModel>(shooterManager.kitpartRenderers);
        if (!model->create(name, std::nullopt, nullptr, ShooterManager::kViewModelLayer))
            ShooterManager::fail("Bad resource: " + name);
        model->enableManualDraw(false);
        models.push_back(model);
    }
    for (const WeaponRef& weapon : weaponDataArray) _initWeapon(weapon);
    if (weapons.empty())
        if (const WeaponRef own = missionWeapon()) _initWeapon(own);
    if (WeaponEquip* weapon = getWeapon()) weapon->Equip(false);
}

// Null when the mission names none that there is: an empty hand is better than a weapon without numbers.
ShooterPlayer::WeaponRef ShooterPlayer::missionWeapon() const {
    const auto def = shooterManager.defs->getWeaponDef(shooterManager.curMission->weapon.view());
    const WeaponRef weapon = def ? WeaponData::makeWeaponData(*def) : nullptr;
    return weapon && weapon->statsDef ? weapon : nullptr;
}

void ShooterPlayer::Destroy() {
    for (const ShooterModelPtr& model : models) model->destroy();
    models.clear();
    for (const auto& weapon : weapons) weapon->Destroy();
    weapons.clear();
}

SFix ShooterPlayer::getPlayerHealth(const std::vector<ArmorRef>& armorData) {
    SFix health = ShooterDefs::instance()->playerHealth;
    for (const ArmorRef& piece : armorData)
        if (piece->curStatsDef) health += piece->curStatsDef->hp;
    return health;
}

// ---- weapons

void ShooterPlayer::_initWeapon(const WeaponRef& weaponDef) {
    if (!weaponDef->statsDef) return Log::Error("No numbers for the weapon " + weaponDef->defID.str());
    const auto weapon = std::make_shared<WeaponEquip>(weaponDef, shooterManager, models);
    weapon->weaponIndex = std::int32_t(weapons.size());
    weapon->parentPlayer = this;
    weapons.push_back(weapon);
}

WeaponEquip* ShooterPlayer::getWeapon() const {
    return weapons.empty() ? nullptr : weapons[std::size_t(activeWeaponIndex)].get();
}

WeaponEquip* ShooterPlayer::getWeaponAtIndex(std::int32_t index) const {
    if (index >= 0 && index < std::int32_t(weapons.size())) return weapons[std::size_t(index)].get();
    Log::Error("Attempted to get a weapon at invalid index " + std::to_string(index));
    return nullptr;
}

void ShooterPlayer::switchWeapon() {
    if (weapons.size() < 2) return;
    if (getWeapon()->IsFiring())
        _wantsOtherWeapon = true;
    else
        getWeapon()->Unequip(false);
}

void ShooterPlayer::addDebugWeapon(const WeaponRef& weaponDef) {
    const std::size_t before = weapons.size();
    if (WeaponEquip* old = getWeapon()) old->Unequip(true);
    _initWeapon(weaponDef);
    if (weapons.size() > before) activeWeaponIndex = std::int32_t(before);
    if (WeaponEquip* weapon = getWeapon()) weapon->Equip(false);
}

// Gives what is left over when the weapon has been put away: the next one gets the whole step.
SFix ShooterPlayer::_weaponUpdate(SFix dt) {
    const SFix left = getWeapon()->Update(dt, viewFreeze);
    if (!getWeapon()->IsFiring()) _doWhatWaited();
    if (getWeapon()->IsHolstered()) {
        activeWeaponIndex = (activeWeaponIndex + 1) % std::int32_t(weapons.size());
        getWeapon()->Equip(false);
    }
    return left;
}

// A weapon that is put away needs no power any more.
void ShooterPlayer::_doWhatWaited() {
    if (std::exchange(_wantsOtherWeapon, false)) {
        _wantsAbility = false;
        return switchWeapon();
    }
    if (!_wantsAbility || waitsForSight()) return;
    _wantsAbility = false;
    toggleAbility();
}

// ---- each step

void ShooterPlayer::update(SFix dt) {
    startNextFocusAttacker();
    if (MixerEffects* effects = shooterManager.mixerEffects; effects && effects->hasLPF()) _updateLowPass(*effects);
    _lastUpdatedHP = curHealth;
    if (moveSlots) moveSlots->update(false);
    while (getWeapon() && _weaponUpdate(dt) > SFix::Zero) {
    }
    CheckKillingHits();
    if (_killstreakTimer >= SFix::Zero) {
        _killstreakTimer -= dt;
        if (_killstreakTimer < SFix::Zero) KillstreakConsume();
    }
    if (controlFreeze) _rotDelta = {};
    if (_isPulling) return updatePull();
    _updateDynamicViewRestriction();
    applyZoomAround();
    applyDrag();
    lookDirection = inWindow(lookDirection);
}

// ---- what the thumbs ask for

void ShooterPlayer::fire() {
    if (shootFreeze || !getWeapon()) return;
    TutorialManager::sendInterest(TutorialInterests::kShooterPlayerShot, nullptr);
    getWeapon()->Fire(getRotation());
}

void ShooterPlayer::reload() {
    if (getWeapon()) getWeapon()->Reload();
}

void ShooterPlayer::toggleAbility() {
    if (abilityFreeze || !getWeapon()) return;
    WeaponEquip& weapon = *getWeapon();
    const bool isOnlyDelayed = waitsForSight() || (weapon.MayUseAbility() && !weapon.CanUseAbility());
    _wantsAbility = !weapon.toggleAbility() && isOnlyDelayed;
}

bool ShooterPlayer::waitsForSight() const {
    return GetAbility() == WeaponEquip::Ability::Insight && getWeapon()->IsOnItsWayToTheEye();
}

bool ShooterPlayer::canUseAbility() const { return !abilityFreeze && getWeapon() && getWeapon()->MayUseAbility(); }
bool ShooterPlayer::IsAbilityActive() const { return getWeapon() && getWeapon()->IsAbilityActive(); }
WeaponEquip::Ability ShooterPlayer::GetAbility() const {
    return getWeapon() ? getWeapon()->statsDef()->ability : WeaponEquip::Ability::None;
}
bool ShooterPlayer::canZoom() const { return !zoomFreeze && getWeapon() && getWeapon()->CanZoom(); }
bool ShooterPlayer::isScoped() const { return getWeapon() && getWeapon()->IsScoped(); }

} // namespace ZOL
