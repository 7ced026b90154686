/*
 * Shows gear as cards in sections and lets the player pick, equip, unlock or upgrade it. An icon's
 * state and selection decide its frame and buttons, and refresh builds both anew after each
 * change; clicks go out through _events. IconsSet lays its icons out in rows by giving each a
 * target, and their update glides them there. A removed icon first slides away through leave, then
 * hides, and its set drops it.
 */
#include "shooter/loadout/GearIcons.h"

#include "shooter/defs/ShooterDefs.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using movie::MovieClip;

// ---- an icon

BaseIconUI::Place BaseIconUI::Place::of(const GearItem& item) {
    // Whatever isn't armor must have a weaponDef, as it is read without a test.
    if (item.isArmor()) return {.isArmor = true, .slotType = item.armorDef->slot.str()};
    return {.isPrimary = item.weaponDef->isPrimary};
}

MovieClipPtr BaseIconUI::makeClip(bool isArmor, bool isEmpty, int number) {
    const char* symbol = isArmor ? (isEmpty ? "Card_ArmourSlot_Med" : "Card_Armour_Med")
                                 : (isEmpty ? "Card_WeaponSlot_Med" : "Card_Weapon_Med");
    const auto clip = std::make_shared<MovieClip>(std::string("UI/ComponentsCards_shared.swf:") + symbol);
    clip->name = (isArmor ? "armorslot" : "weaponslot") + std::to_string(number);
    return clip;
}

// The argument hides the member of the same name and has been moved from, hence this->place for
// the clip. The member must be declared before root, as members are set up in the order of their
// declaration.
BaseIconUI::BaseIconUI(IconsSet& a_parentSet, const Events& events, Place place, int number)
    : place(std::move(place)), root(makeClip(this->place.isArmor, true, number)), _events(events),
      _parentSet(&a_parentSet), _state(State::Empty) {
    attach();
}

// place reads gear before it is moved into item, so place has to stay declared ahead of item.
BaseIconUI::BaseIconUI(IconsSet& a_parentSet, const Events& events, GearItem gear, State state, int number)
    : place(Place::of(gear)), item(std::move(gear)), root(makeClip(place.isArmor, false, number)), _events(events),
      _parentSet(&a_parentSet), _state(state) {
    attach();
}

BaseIconUI::~BaseIconUI() {
    if (auto* parent = root->parent()) parent->removeChild(root);
}

void BaseIconUI::attach() {
    _parentSet->section->addChild(root);
    // Decided once, at construction: an icon made Empty gets no listener, even if setState changes
    // it later. The sound depends on the state at the time of the click.
    if (_state != State::Empty)
        root->add("click", movie::Listener(life(), [this] {
                      UiEvents::playSound(_state == State::Locked ? "kUILockedItem" : "kUISelectItem");
                      _events.onClicked(*this);
                  }));
    refresh();
}

// Leaves the other icons as they are; the caller has to deselect the previous one.
void BaseIconUI::select() {
    isSelected = true;
    // Its buttons hang over its neighbours, and into the next section.
    for (const MovieClipPtr& clip : {root, _parentSet->section})
        if (auto* parent = clip->parent()) parent->addChild(clip);
    refresh();
}

void BaseIconUI::deselect() {
    isSelected = false;
    refresh();
}

void BaseIconUI::setState(State newState) {
    _state = newState;
    refresh();
}

// ---- what it shows

void BaseIconUI::refresh() {
    switch (_state) {
    case State::Empty:
        root->gotoAndPlay("init");
        if (const auto sign = root->child<MovieClip>("icn_slot"); sign && sign->hasLabel(place.slotType))
            sign->gotoAndStop(place.slotType);
        // Returns before showItem, which reads item without a test, and an empty place has none.
        return;
    case State::Equipped:
    case State::Owned: setupOwnedButtons(); break;
    case State::Locked: setupLockedButtons(); break;
    }
    showItem();
}

// What the frame replaces goes with it, so each refresh makes its buttons anew.
void BaseIconUI::addButton(const char* name, const char* label, const OnEvent& event, bool isEnabled) {
    // Holds event by reference, so callers must pass one that outlives the button, never a
    // temporary.
    const auto press = [this, &event] { event(*this); };
    auto button = UIUtil::createButton(root, name, LocaleManager::text(label), press, press);
    button->setEnabled(isEnabled);
    UIUtil::keepButton(std::move(button));
}

void BaseIconUI::setupOwnedButtons() {
    if (!isSelected) {
        root->gotoAndPlay("init");
        return;
    }
    const bool isEquipped = _state == State::Equipped, canUpgrade = getCanUpgrade();
    // The frame comes first, because the button's clip is looked up in it, and the names below
    // must match it. A selected, equipped weapon with no upgrade shows "equip_info" with
    // "equipinfo_btn"; armor uses "info_btn" there.
    root->gotoAndPlay(isEquipped ? (canUpgrade ? "equip_upgrade" : "equip_info")
                                 : (canUpgrade ? "owned_upgrade" : "owned_info"));
    const char* info = isEquipped ? (canUpgrade      ? "equipupgrade_btn"
                                     : place.isArmor ? "info_btn"
                                                     : "equipinfo_btn")
                                  : (canUpgrade ? "action_btn" : "info_btn");
    // Both labels lead to onInfoClicked; only the text tells the player that an upgrade is
    // possible.
    addButton(info, canUpgrade ? "s_manageicon_upgrade_btn" : "s_manageicon_info_btn", _events.onInfoClicked);
    if (!isEquipped) addButton("equip_btn", "s_manageicon_equip_btn", _events.onEquipClicked);
}

void BaseIconUI::setupLockedButtons() {
    const GearRules::UnlockProgress progress = GearRules::getUnlockProgress(*item);
    root->gotoAndStop(isSelected ? "sel_locked" : "locked");
    if (isSelected) {
        // Shown even when parts are lacking, but disabled until enough are there.
        addButton("action_btn", "s_manageicon_unlock_btn", _events.onUnlockClicked, progress.isReached());
        addButton("info_btn", "s_manageicon_info_btn", _events.onInfoClicked);
    }
    if (const auto bar = root->child<MovieClip>("progressbar")) {
        _lockedProgressBar = std::make_unique<ProgressBar>(bar, 0, progress.isReached());
        _lockedProgressBar->setTextA(std::to_string(progress.count));
        _lockedProgressBar->setTextB('/' + std::to_string(progress.total));
        // 3 of 10 parts fill the bar to 0.3. A total of 0 would divide by zero, so it gives 0.
        _lockedProgressBar->setAmountNormalised(progress.total > 0 ? float(progress.count) / float(progress.total) : 0);
    }
}

void BaseIconUI::showItem() const {
    const GearData* data = item->data();
    const GlobalUI::GearIcon look{.state = _state,
                                  .id = item->id().str(),
                                  .name = getName(),
                                  .icon = item->icon().str(),
                                  .level = data ? std::max(0, data->getCurLevelClamped()) : 0,
                                  .evolution = data ? data->evoLvl : 0,
                                  .rarity = data ? data->rarity : 0,
                                  .power = getPower(),
                                  .isSelected = isSelected,
                                  .showCta = getCanUpgrade() || getCanUnlock()};
    if (place.isArmor)
        GlobalUI::setArmourIconMed(root, look);
    else
        GlobalUI::setWeaponIconMed(root, look);
}

// -1 stands for no rarity: an empty place, or armor without data. A weapon without data counts as
// 0.
int BaseIconUI::getRarity() const {
    if (!item) return -1;
    if (item->data()) return item->data()->rarity;
    return place.isArmor ? -1 : 0;
}

std::string BaseIconUI::getLocaleID() const { return item ? item->name().str() : std::string(); }

std::string BaseIconUI::getName() const {
    const std::string key = getLocaleID();
    return key.empty() ? key : LocaleManager::text(key);
}

// The position in the armorSlots of the definitions, or -1 if the slot isn't among them.
int BaseIconUI::slotIdx() const {
    const auto& slots = ShooterDefs::instance()->armorSlots;
    const auto found = std::ranges::find(slots, place.slotType);
    return found == slots.end() ? -1 : int(found - slots.begin());
}

// One that needs no parts can be had at once.
bool BaseIconUI::getCanUnlock() const {
    return _state == State::Locked && GearRules::getUnlockProgress(*item).isReached();
}

// ---- moving

void BaseIconUI::moveTo(movie::Point newPlace, bool instant) {
    _targetPos = newPlace;
    // An instant move also ends a glide that is still under way.
    _isAnimating = !instant;
    if (instant) root->setPosition(newPlace.x, newPlace.y);
}

// The shift is relative to where the icon is now. The flag makes update hide it on arrival and
// keeps refreshLayout from calling it back.
void BaseIconUI::leave(float by) {
    isDestroyScheduled = true;
    moveTo({root->x() + by, root->y()}, false);
}

void BaseIconUI::update(float dt) {
    constexpr float kIconMoveSpeed = 8.4f; // a second
    if (!_isAnimating) return;
    const float dx = _targetPos.x - root->x(), dy = _targetPos.y - root->y(),
                share = std::min(dt * kIconMoveSpeed, 1.0f);
    // Tests the distance that will be left after this step; at 1 unit or less the icon snaps to
    // its target.
    _isAnimating = std::pow(dx * (1 - share), 2) + std::pow(dy * (1 - share), 2) > 1;
    if (_isAnimating)
        root->setPosition(root->x() + dx * share, root->y() + dy * share);
    else
        root->setPosition(_targetPos.x, _targetPos.y);
    if (!_isAnimating && isDestroyScheduled) root->setVisible(false);
}

// Moves the clip and the pointer only. The icon's entry in the icons of both sets is up to the
// caller.
void BaseIconUI::switchParentSet(IconsSet& newSet) {
    newSet.section->addChildInPlace(root);
    _parentSet = &newSet;
}

// ---- a section

void IconsSet::refreshLayout(bool instant) {
    height = 0;
    section->setVisible(!icons.empty());
    if (icons.empty()) return;
    constexpr float kTop = 30; // the cards' ranks reach above them
    const MovieClipPtr& first = icons.front()->root;
    const auto collider = first->child("collider");
    const movie::Point size{(collider ? collider->width() : first->width()) + kIconWidthSpacing,
                            (collider ? collider->height() : first->height()) + kIconHeightSpacing};
    // With a section 500 wide, cards of 100 and a spacing of 10, size.x is 110, which gives 4
    // columns and a left margin of (500 - 430) / 2 = 35. At least one column is kept, as the rows
    // are found by dividing by it.
    const int columns = std::max(1, int(sectionWidth / size.x));
    const float left = (sectionWidth - (float(columns) * size.x - kIconWidthSpacing)) / 2;
    float y = anchorPos.y;
    int count = 0;
    for (const IconRef& icon : icons) {
        // A leaving icon takes up no place, so the others close the gap while it slides off.
        if (icon->isDestroyScheduled) continue;
        y = anchorPos.y + float(count / columns) * size.y + kTop;
        icon->moveTo({left + anchorPos.x + float(count % columns) * size.x, y}, instant);
        icon->refresh();
        count++;
    }
    // Includes anchorPos.y, so it is the lower edge of the last row plus padding, not just the
    // height of the rows.
    height = y + size.y + kSectionsPadding;
}

void IconsSet::update(float dt) {
    for (const IconRef& icon : icons) icon->update(dt);
    // Being hidden is the sign that a leaving icon has arrived, so it goes in the same update that
    // hid it.
    std::erase_if(icons, [](const IconRef& icon) { return icon->isDestroyScheduled && !icon->root->visible(); });
}

void IconsSet::reset() { icons.clear(); }

} // namespace ZOL
