/*
 * Shows the player's gear for one tab at a time, as equipped, owned and locked cards in one
 * scrolling list. onMovieLoaded builds the sections once, and _switchTabState then fills them from
 * the user and the definitions, sorts and places the cards, and stacks the sections. Changes made
 * elsewhere only set _isStale, and the next onUpdate rebuilds the current tab. The icons belong to
 * their IconsSet, while _selectedIcon merely points at one of them, so it has to be cleared before
 * the sets are emptied.
 */
#include "shooter/loadout/ShooterManagementScreen.h"

#include "core/Culture.h"
#include "hub/HubScreen.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "shooter/player/ShooterPlayer.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

DESCRIBE(ShooterManagementScreen::CreationParams, FIELD(gotoTab));
SCREEN_TYPE(ShooterManagementScreen);

using movie::MovieClip;

namespace {

constexpr const char* kMovies[] = {"UI/ComponentsShooter_shared.swf", "UI/KestroComponents_shared.swf",
                                   "UI/ComponentsCards_shared.swf", "UI/Global_DeckManagement.swf"};
constexpr float kSectionWidth = 1080, kTabs = 110;
constexpr float kHead = 370; // down to the list
constexpr float kFoot = 560; // the hub's tabs and the chat, and the buttons that hang below an icon

struct TabTexts {
    const char *tab, *title, *prefix;
};
// Indexed by the value of HeaderTab, so both must keep the same order. The prefix is joined with a
// key's ending: "s_management_lr_" and "num_owned_txt" give "s_management_lr_num_owned_txt".
constexpr TabTexts kTexts[] = {{"s_lr_tab", "s_lr_equipped_title", "s_management_lr_"},
                               {"s_sr_tab", "s_sr_equipped_title", "s_management_sr_"},
                               {"s_ar_tab", "s_ar_equipped_title", "s_management_armor_"}};

} // namespace

std::shared_ptr<ShooterManagementScreen> ShooterManagementScreen::factory(HeaderTab gotoTab) {
    return UIUtil::createScreen<ShooterManagementScreen>("UI/Global_DeckManagement.swf:Global_DeckManagement", true,
                                                         {.gotoTab = gotoTab});
}

void ShooterManagementScreen::onMovieLoaded() {
    keepMovies(kMovies);
    // Icons keep a reference to these events, not a copy. They are set before the first icon is
    // made, and have to outlive the icons.
    _iconEvents = {.onClicked = [this](BaseIconUI& icon) { _selectIcon(&icon); },
                   .onInfoClicked = [this](BaseIconUI& icon) { _onInfoClicked(icon); },
                   .onEquipClicked = [this](BaseIconUI& icon) { _onEquipClicked(icon); },
                   .onUnlockClicked = [this](BaseIconUI& icon) { _onLockedPurchaseClicked(icon); }};
    _headerMC = find("header_main");
    _headerMC->gotoAndStop("sh");
    _headerMC->name = "sh_card_deck_screen_header";
    // Each button captures its own i by value, so it still opens its tab after the loop has ended.
    for (int i = 0; i < int(HeaderTab::Count); i++)
        _headerButtons[std::size_t(i)] =
            UIUtil::createButton(_headerMC, "sh_filterbuttons/filter_" + std::to_string(i),
                                 LocaleManager::text(kTexts[i].tab), [this, i] { _switchTabState(HeaderTab(i)); });
    if (const MovieClipPtr chosen = find("selected_card")) chosen->gotoAndStop(chosen->totalFrames());

    _mainScrollArea = std::make_unique<ScrollArea>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    _mainScrollArea->Contents->removeAllChildren();
    _mainScrollArea->Contents->name = "management_screen_vert_scroll";
    movie::Rect window = _mainScrollArea->ClipRect(); // below the tabs, which are higher than those of the decks
    // The top moves down by kTabs and the height shrinks by as much, so the lower edge stays where
    // it was.
    window.y += kTabs;
    window.height -= kTabs;
    _mainScrollArea->SetClipRect(window);
    // Sections are stacked from the top in the order of these calls. An empty symbol gives a bare
    // clip that has no heading of its own.
    const auto section = [this](const char* symbol, const char* name) {
        const auto clip = *symbol ? std::make_shared<MovieClip>(symbol) : std::make_shared<MovieClip>();
        clip->name = name;
        _sections.push_back(clip);
        return clip;
    };
    // Icons stand below the section's own heading.
    const auto icons = [](const MovieClipPtr& clip, float gap) {
        // The height is measured here, while the clip holds nothing but its heading. Once icons
        // stood in it, the anchor would come out too low.
        return std::make_unique<IconsSet>(clip, kSectionWidth, movie::Point{0, clip->height() + gap});
    };
    _equippedIcons = std::make_unique<IconsSet>(section("", "equipped_section"), kSectionWidth, movie::Point{0, 0});
    _summaryBlock = section("UI/Global_DeckManagement.swf:SummaryBlock", "summary_block");
    _summaryBlock->gotoAndStop("armor");
    _ownedIcons =
        icons(section("UI/KestroComponents_shared.swf:DeckCollectionBlock_shared", "owned_section"), 40); // its rail
    _lockedIcons = icons(section("UI/Global_DeckManagement.swf:LockedCardsBlock", "locked_section"), 8);
    // An undrawn block at the end of the list. It lets the last row scroll up far enough for the
    // buttons below its cards to be seen.
    section("", "bottomHudPadding")->setBox(movie::Rect{0, 0, 1, kFoot}, false);
    // Comes last, because filling a tab needs the three sets, the summary block, the header
    // buttons and the scroll area.
    _switchTabState(params<CreationParams>().gotoTab);
}

// ---- the list

void ShooterManagementScreen::_switchTabState(HeaderTab newTab) {
    // Cleared here, or onUpdate would rebuild the tab on each frame.
    _isStale = false;
    _curTab = newTab;
    // A plain pointer to an icon that may be gone after the reset below, so it is dropped without
    // calling deselect on it.
    _selectedIcon = nullptr;
    _iconCount = 0;
    for (IconsSet* set : {_equippedIcons.get(), _ownedIcons.get(), _lockedIcons.get()}) set->reset();
    for (std::size_t i = 0; i < _headerButtons.size(); i++) _headerButtons[i]->setSelected(int(i) == int(newTab));
    addEquipped();
    addOwned();
    addLocked();
    _summaryBlock->setVisible(isArmorTab());
    _updateArmorHealth();
    showTexts();
    // Also hides the sections without icons, so it has to run before the loop below asks which are
    // visible.
    _refreshLayout(true);
    _mainScrollArea->Contents->removeAllChildren();
    // What comes earlier lies above: a card's buttons hang over the next section.
    for (auto section = _sections.rbegin(); section != _sections.rend(); ++section)
        if ((*section)->visible()) _mainScrollArea->Contents->addChild(*section);
    _updateSectionPositions();
    _mainScrollArea->Reset();
}

void ShooterManagementScreen::add(IconsSet& set, GearItem item, State state) {
    // The number runs on through all three sections of a tab and starts at 0 again with the next
    // build.
    set.icons.push_back(std::make_shared<BaseIconUI>(set, _iconEvents, std::move(item), state, _iconCount++));
}

void ShooterManagementScreen::addEmptyPlace(BaseIconUI::Place place) {
    // A place that a worn piece or an earlier call has taken gets no second card, so callers may
    // offer all places.
    if (std::ranges::any_of(_equippedIcons->icons, [&](const IconRef& icon) { return icon->place == place; })) return;
    _equippedIcons->icons.push_back(
        std::make_shared<BaseIconUI>(*_equippedIcons, _iconEvents, std::move(place), _iconCount++));
}

void ShooterManagementScreen::addEquipped() {
    const ShooterUser& user = *UserManager::shUser();
    const auto& slots = ShooterDefs::instance()->armorSlots;
    // A weapon tab has two places, the primary one and the other; armor has one for each slot.
    // This also limits how many worn pieces are shown.
    const std::size_t places = isArmorTab() ? slots.size() : 2;
    for (const auto& [key, id] : user.activeShooterEquips) {
        if (_equippedIcons->icons.size() >= places) break;
        if (isArmorTab()) {
            if (const auto armor = user.getArmorData(id); armor && armor->def)
                add(*_equippedIcons, GearItem::of(armor), State::Equipped);
        } else if (const auto weapon = user.getWeaponData(id);
                   weapon && GearRules::_doesWeaponMatchTab(weapon->def.get(), _curTab)) {
            // A weapon without a definition doesn't get here, since _doesWeaponMatchTab is false
            // for null.
            add(*_equippedIcons, GearItem::of(weapon), State::Equipped);
        }
    }
    // Fills up what is still free: with four slots and three of them worn, one empty place is
    // added. It lands at the end of the set, and the sort in _refreshLayout brings it to its slot.
    if (isArmorTab()) {
        for (const auto& slot : slots) addEmptyPlace({.isArmor = true, .slotType = slot});
    } else {
        for (const bool isPrimary : {true, false}) addEmptyPlace({.isPrimary = isPrimary});
    }
}

void ShooterManagementScreen::addOwned() {
    const ShooterUser& user = *UserManager::shUser();
    if (isArmorTab()) {
        // Worn pieces are left out, as they already stand in the equipped section.
        for (const auto& [id, armor] : user.armor)
            if (armor && armor->def && !user.isWorn(id)) add(*_ownedIcons, GearItem::of(armor), State::Owned);
    } else {
        for (const auto& [id, weapon] : user.weapons)
            if (weapon && GearRules::_doesWeaponMatchTab(weapon->def.get(), _curTab) && !user.isWorn(id))
                add(*_ownedIcons, GearItem::of(weapon), State::Owned);
    }
}

void ShooterManagementScreen::addLocked() {
    const ShooterUser& user = *UserManager::shUser();
    if (isArmorTab()) {
        // Goes through the definitions, not the player's gear, so each card here holds a
        // definition without a piece.
        for (const auto& [id, armor] : ShooterArmorDefs::instance()->armorDefs)
            if (!user.ownsArmor(id)) add(*_lockedIcons, GearItem::of(armor), State::Locked);
    } else {
        for (const auto& [id, weapon] : ShooterDefs::instance()->weaponDefs)
            if (GearRules::_doesWeaponMatchTab(weapon.get(), _curTab) && !user.ownsWeapon(id))
                add(*_lockedIcons, GearItem::of(weapon), State::Locked);
    }
}

void ShooterManagementScreen::showTexts() {
    UIUtil::setUIText(_headerMC, "deck_header_text/battle_deck_text",
                      LocaleManager::text(kTexts[std::size_t(_curTab)].title));
    showCounts();
    // The label stays empty until _refreshLayout writes the name of the current filter on it.
    _filterButton =
        UIUtil::createButton(_ownedIcons->section, "filter_button", std::string(), [this] { _onFilterClicked(); });
}

// Worn pieces count in neither number. With 12 cards in the locker and 30 locked ones, 4 of which
// have their parts, the texts get 12 of 42, 4 available and 30 locked.
void ShooterManagementScreen::showCounts() {
    const std::string_view prefix = kTexts[std::size_t(_curTab)].prefix;
    const auto text = [prefix = std::string(prefix)](const char* key) { return prefix + key; };
    const std::int64_t owned = std::ssize(_ownedIcons->icons), locked = std::ssize(_lockedIcons->icons);
    const std::int64_t available =
        std::ranges::count_if(_lockedIcons->icons, [](const IconRef& icon) { return icon->getCanUnlock(); });
    UIUtil::setUIText(_ownedIcons->section, "card_collection_text", LocaleManager::text(text("owned_section_title")));
    UIUtil::setUIText(_ownedIcons->section, "num_CollectionFound",
                      LocaleManager::text(text("num_owned_txt"), {{"cur", owned}, {"max", owned + locked}}));
    UIUtil::setUIText(
        _lockedIcons->section, "txt",
        LocaleManager::text(text("locked_section_title"),
                            {{"num_available", available}, {"num_locked", locked}, {"num_total", owned + locked}}));
}

// ---- the order

namespace {

// Whether a comes before b. What is equal keeps its place.
bool isBefore(const BaseIconUI& a, const BaseIconUI& b, ShooterManagementScreen::FilterType filter) {
    using Filter = ShooterManagementScreen::FilterType;
    // Names are compared by the rules of the player's culture and settle ties in power and rarity.
    // At power 900, 900 and 700, the first two stand in order of name and the third follows. Two
    // cards equal in both give false either way round, which the sort requires.
    const int names = Culture::compare(a.getLocaleID(), b.getLocaleID());
    switch (filter) {
    case Filter::Power: return a.getPower() != b.getPower() ? a.getPower() > b.getPower() : names < 0;
    case Filter::Rarity: return a.getRarity() != b.getRarity() ? a.getRarity() > b.getRarity() : names < 0;
    default: return names != 0 ? names < 0 : a.getRarity() > b.getRarity();
    }
}

} // namespace

void ShooterManagementScreen::_refreshLayout(bool instant) {
    // Armor follows the order of the slots, and a piece that fits none of them has −1 and comes
    // first. Weapons have the primary place in front.
    std::ranges::stable_sort(_equippedIcons->icons, [this](const IconRef& a, const IconRef& b) {
        return isArmorTab() ? a->slotIdx() < b->slotIdx() : a->place.isPrimary && !b->place.isPrimary;
    });
    for (IconsSet* set : {_ownedIcons.get(), _lockedIcons.get()})
        std::ranges::stable_sort(
            set->icons, [this](const IconRef& a, const IconRef& b) { return isBefore(*a, *b, _curFilterType); });
    constexpr const char* kFilters[] = {"s_management_filter_btn_name", "s_management_filter_btn_power",
                                        "s_management_filter_btn_rarity"};
    // The names follow the values of FilterType, which serve as the index.
    _filterButton->setText(LocaleManager::text(kFilters[std::size_t(_curFilterType)]));
    // Comes after the sorting, since the place of a card follows from its position in icons. With
    // instant the cards jump there, otherwise they slide.
    for (IconsSet* set : {_equippedIcons.get(), _ownedIcons.get(), _lockedIcons.get()}) set->refreshLayout(instant);
}

// Stacks the visible sections from the top; a hidden one is skipped and leaves no gap. Where a
// section holds icons, the height from its set's layout replaces the measured one. The first
// stands at 122, and if its set is 400 high, the next stands at 522.
void ShooterManagementScreen::_updateSectionPositions() {
    float y = kTabs + 12;
    for (const MovieClipPtr& section : _sections) {
        if (!section->visible()) continue;
        section->setPosition(0, y);
        float height = section->height();
        for (const IconsSet* set : {_equippedIcons.get(), _ownedIcons.get(), _lockedIcons.get()})
            if (set->section == section) height = set->height;
        y += height;
    }
}

void ShooterManagementScreen::_onFilterClicked() {
    // Steps to the next filter, and from the last one back to the first.
    _curFilterType = FilterType((int(_curFilterType) + 1) % int(FilterType::Count));
    _refreshLayout(false);
    _selectIcon(nullptr);
}

// ---- life

void ShooterManagementScreen::onUpdate(float dt) {
    // The rebuild waits for the frame, so no icon is destroyed inside its own callback, and
    // several changes in between cost one rebuild.
    if (_isStale) {
        _switchTabState(_curTab);
        _updateTabButtonCtaState();
    }
    _mainScrollArea->onUpdate(dt);
    for (IconsSet* set : {_equippedIcons.get(), _ownedIcons.get(), _lockedIcons.get()}) set->update(dt);
    _mainScrollArea->updateClamp();
}

void ShooterManagementScreen::onNavFocusAdded() {
    MainHudTopWrapper::show(*this, HubLoop::Shooter, {.mode = MainHudTop::Mode::SUB_SML});
    // showPage had hidden the screen when it opened a page over it.
    showScreen(true);
    _updateArmorHealth();
    _updateTabButtonCtaState();
}

// Whatever was open may have changed the player's gear.
void ShooterManagementScreen::onChildDestroyed(BaseScreen&) { _isStale = true; }

void ShooterManagementScreen::_updateArmorHealth() {
    // Counts all worn armor, whichever tab is open; on the weapon tabs the block with the number
    // is hidden.
    const SFix health = ShooterPlayer::getPlayerHealth(UserManager::shUser()->getAllEquippedArmor());
    UIUtil::setUIText(_summaryBlock, "average_text", LocaleManager::text("s_management_health"));
    UIUtil::setUIText(_summaryBlock, "total_hp_text", Culture::number(std::int32_t(health)));
}

void ShooterManagementScreen::_updateTabButtonCtaState() {
    // All tabs are marked, not just the open one, so the player sees where else something can be
    // done.
    for (std::size_t i = 0; i < _headerButtons.size(); i++)
        _headerButtons[i]->setCtaState(GearRules::hasCtaCard(HeaderTab(i)) ? Button::CtaState::ON
                                                                           : Button::CtaState::OFF);
}

// ---- selection

void ShooterManagementScreen::_selectIcon(BaseIconUI* icon) {
    // Choosing the selected icon again clears the selection, as null does. The old icon is
    // deselected before the new one is selected, so just one shows its buttons.
    BaseIconUI* before = std::exchange(_selectedIcon, icon == _selectedIcon ? nullptr : icon);
    if (before) before->deselect();
    if (!_selectedIcon) return;
    _selectedIcon->select();
    _scrollToIcon(*_selectedIcon);
}

// Its buttons come into sight: they hang below it, where the hub's tabs may lie.
void ShooterManagementScreen::_scrollToIcon(const BaseIconUI& icon) {
    const float screen = UIUtil::getGlobalScreenSize(_movie->stage()).y;
    const MovieClipPtr& clip = icon.root;
    const float top = clip->globalY(), height = clip->globalHeight();
    // How many global units one unit of this screen takes. Positions are measured globally, while
    // kHead, kFoot and the scroll position are in the screen's own units.
    const float unit = _movie->localToGlobal({0, 1}).y - _movie->localToGlobal({0, 0}).y;
    if (top > kHead * unit && top + height < screen - kFoot * unit) return;
    // Brings the card's lower edge to the middle of the screen. With a screen of 960, a unit of
    // 0.5 and a card at 600 that is 150 high, the edge at 750 lies below the limit of 680, so the
    // list moves by (750 − 480) / 0.5 = 540.
    _mainScrollArea->TweenToLocal({0, _mainScrollArea->Position().y + (top + height - screen / 2) / unit}, 0.2f);
}

} // namespace ZOL
