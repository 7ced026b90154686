// What the buttons of a selected piece do: wear it, look at it, unlock it.
#include "cards/gear/CardFindComponentDocuments.h"
#include "cards/info/CardInfoScreen.h"
#include "cards/info/UpgradeScreens.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "shooter/loadout/ShooterManagementScreen.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;

// ---- wearing

BaseIconUI* ShooterManagementScreen::_findMatchingSlot(const BaseIconUI& matchIcon) {
    // Places are equal when both kinds and the slot agree, so a primary weapon finds the primary
    // place. An empty place that is sliding out still stands in this list with the same place as
    // the piece that took it over, hence the second test.
    for (const IconRef& icon : _equippedIcons->icons)
        if (icon->place == matchIcon.place && !icon->isDestroyScheduled) return icon.get();
    return nullptr;
}

void ShooterManagementScreen::_onEquipClicked(BaseIconUI& icon) {
    BaseIconUI* equipIcon = _findMatchingSlot(icon);
    if (!equipIcon) return Log::Error("Could not find equip slot for our selected icon :(. This shouldn't happen");
    // The selection is dropped while the icon is still in its old section, before the swap moves
    // it.
    _selectIcon(nullptr);
    _switchEquippedIcon(*equipIcon, icon);
    _mainScrollArea->dragEnd();
    // Back to the start of the list, where the equipped section stands.
    _mainScrollArea->TweenToLocal({0, 0}, 1);
}

// Both slide from where they stand on the screen to their new places.
void ShooterManagementScreen::_switchEquippedIcon(BaseIconUI& equipIcon, BaseIconUI& replaceIcon) {
    // The icon is found by its address and must be in the from set. It is pushed before it is
    // erased, so that one of the sets holds a reference throughout; the iterator stays valid
    // because the two sets are different vectors.
    const auto move = [](IconsSet& from, IconsSet& to, const BaseIconUI& icon) {
        const auto found = std::ranges::find(from.icons, &icon, &IconRef::get);
        to.icons.push_back(*found);
        from.icons.erase(found);
    };
    move(*_ownedIcons, *_equippedIcons, replaceIcon);
    replaceIcon.switchParentSet(*_equippedIcons);
    replaceIcon.setState(State::Equipped);
    // A worn piece goes back to the locker, which leaves the counts as they were: one out, one in.
    // An empty place has nowhere to go, so it slides out and the locker is one card shorter.
    if (equipIcon.item) {
        move(*_equippedIcons, *_ownedIcons, equipIcon);
        equipIcon.switchParentSet(*_ownedIcons);
        equipIcon.setState(State::Owned);
    } else {
        equipIcon.leave(_movie->width());
        showCounts(); // one less in the locker
    }
    // The sets are laid out first, because the positions of the sections follow from the heights
    // that this gives them.
    _refreshLayout(false);
    _updateSectionPositions();
    if (replaceIcon.item->isArmor()) {
        // The armor is put on before the health is shown, as _updateArmorHealth reads what the
        // user wears now.
        UserManager::shUser()->equipArmor(*replaceIcon.item->armor);
        _updateArmorHealth();
    } else {
        UserManager::shUser()->equipWeapon(replaceIcon.item->weapon.get());
    }
}

// ---- looking

void ShooterManagementScreen::_onInfoClicked(const BaseIconUI& icon) { showPage(*icon.item); }

void ShooterManagementScreen::showPage(const GearItem& item) {
    showScreen(false); // nothing of it could be seen
    // The owned pieces are tested first. An owned armor also has its definition, so isArmor()
    // alone can't tell it from one that the player lacks.
    if (item.armor)
        addChild(CardInfoScreen::factoryArmor(item.armor, item.armorDef->slot.str()));
    else if (item.weapon)
        addChild(CardInfoScreen::factoryWeapon(item.weapon, item.weaponDef->uiInventoryFilter.str()));
    else if (item.isArmor())
        addChild(CardInfoScreen::factoryArmor(item.armorDef));
    else
        addChild(CardInfoScreen::factoryWeapon(item.weaponDef));
}

// Opens the page of the piece whose id came with the screen's init data. Weapons are searched
// before armor, and only among what the player owns; an unknown id or a value that isn't text
// leaves the list as it is.
void ShooterManagementScreen::dealScreenCreationBookmark(const ASObject* childInitData) {
    const Value wanted = childInitData ? childInitData->get("gotoCard") : Value();
    if (!wanted.isText()) return;
    const std::string id = wanted.ToString();
    const ShooterUser& user = *UserManager::shUser();
    if (const auto weapon = user.findWeapon(id); weapon && weapon->def) return showPage(GearItem::of(weapon));
    if (const auto armor = user.findArmor(id); armor && armor->def) showPage(GearItem::of(armor));
}

// ---- unlocking

void ShooterManagementScreen::_onLockedPurchaseClicked(const BaseIconUI& icon) {
    const GearItem item = *icon.item; // the icon goes with the next build of the list
    const GearBaseStatsDef* first = item.firstStep();
    if (!first) return Log::Error("No base stats def found for " + item.id().str());
    const CostSet price = first->cost.value_or(CostSet()); // without one it is free
    // While parts are missing, a panel names one of them and nothing is bought.
    // GearRules::getCanUnlock is also false for a price without parts; when itemOf finds none, the
    // question is asked all the same.
    if (const auto part = icon.getCanUnlock() ? nullptr : CardFindComponentDocumentItem::itemOf(&price)) {
        const std::string name = LocaleManager::text(part->name.str());
        UIUtil::InfoPanel(this, LocaleManager::text("requirements"),
                          LocaleManager::text("requirements_shooter_evolve", {{"name", name}}));
        return;
    }
    const auto data = std::make_shared<UpgradeScreenData>();
    data->_actionType = actionType::UNLOCK;
    data->_cardType = item.isArmor() ? UpgradeScreenData::CardType::ARMOR : UpgradeScreenData::CardType::WEAPON;
    data->_onConfirmCost = price.cur.sSoftC().val;
    data->_canAfford = UserManager::user->canAffordCostSet(price, false);
    data->_headerName = icon.getName();
    // The path is captured by value, since the clip is built when the question asks for it. The
    // icon sits inside an outer clip, so its offset survives when the returned clip is placed
    // elsewhere.
    data->_getClipCurrent = [path = "UI/ComponentsShooter_shared.swf:" + item.icon().str()] {
        constexpr float kLarge = 3.6f; // it is all that the question shows
        const auto shown = std::make_shared<MovieClip>(), sign = std::make_shared<MovieClip>(path);
        shown->addChild(sign);
        sign->setScale(kLarge, kLarge);
        sign->setPosition(sign->width() / 2, sign->height() / 2); // drawn about its middle
        return shown;
    };
    // The player has no such piece yet, so its data is made from the definition just for the
    // question.
    if (item.isArmor())
        data->_armorData = ArmorData::makeWeaponData(*item.armorDef);
    else
        data->_weaponData = WeaponData::makeWeaponData(*item.weaponDef);
    // Runs after this method has returned, so it holds its own copy of item. The promise goes back
    // to the question, and once it is done _isStale makes the next onUpdate rebuild the tab, where
    // the piece is then listed as owned.
    data->_onConfirm = [this, item] {
        ShooterUser& user = *UserManager::shUser();
        const PromisePtr purchase = item.isArmor()
                                        ? user.purchaseArmor(item.id().str(), CostSet::PurchaseType::Normal)
                                        : user.purchaseWeapon(item.id().str(), CostSet::PurchaseType::Normal);
        // The question had closed before it was paid: only now is the piece his.
        return purchase->done(whileAlive(this, [this] { _isStale = true; }));
    };
    addChild(ConfirmUpgradeScreen::factory(data));
}

} // namespace ZOL
