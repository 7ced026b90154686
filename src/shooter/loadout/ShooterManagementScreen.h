// The player's weapons and armor for the hunts: what he wears on top, then what he owns, then what he can still find. A
// tab for each range of weapons, and one for armor.
#pragma once

#include "core/Reflected.h"
#include "shooter/loadout/GearIcons.h"
#include "ui/BaseScreen.h"
#include "ui/widgets/ScrollArea.h"

#include <array>

namespace ZOL {

class ShooterManagementScreen : public BaseScreen {
    SCREEN(ShooterManagementScreen);

public:
    using HeaderTab = GearRules::HeaderTab;
    enum class FilterType { Name = 0, Power = 1, Rarity = 2, Count = 3 };
    struct CreationParams : ScreenCreationParams {
        HeaderTab gotoTab = HeaderTab::LongRange;

        REFLECTED(CreationParams);
    };
    using Params = CreationParams;

    static std::shared_ptr<ShooterManagementScreen> factory(HeaderTab gotoTab);
    // Opens the page of a piece that the player owns: {"gotoCard": its definition}.
    void dealScreenCreationBookmark(const ASObject* childInitData);

    void onMovieLoaded() override;
    void onNavFocusAdded() override;
    void onChildDestroyed(BaseScreen& screen) override;
    void onUpdate(float dt) override;
    void onBackPressed() override { destroyScreen(); }

private:
    using State = BaseIconUI::State;

    void _switchTabState(HeaderTab newTab); // builds the whole list
    void addEquipped();
    void addOwned();
    void addLocked();
    void add(IconsSet& set, GearItem item, State state);
    void addEmptyPlace(BaseIconUI::Place place);
    void showTexts();
    void showCounts();
    void _refreshLayout(bool instant);
    void _updateSectionPositions();
    void _updateArmorHealth();
    void _updateTabButtonCtaState();
    void _onFilterClicked();
    void _selectIcon(BaseIconUI* icon); // null: none; the selected one again: none
    void _scrollToIcon(const BaseIconUI& icon);

    // ---- what the icons' buttons do (ShooterManagementActions.cpp)
    void _onEquipClicked(BaseIconUI& icon);
    BaseIconUI* _findMatchingSlot(const BaseIconUI& matchIcon);
    void _switchEquippedIcon(BaseIconUI& equipIcon, BaseIconUI& replaceIcon);
    void _onInfoClicked(const BaseIconUI& icon);
    void showPage(const GearItem& item);
    void _onLockedPurchaseClicked(const BaseIconUI& icon);

    bool isArmorTab() const { return _curTab == HeaderTab::Armor; }

    HeaderTab _curTab = HeaderTab::LongRange;
    FilterType _curFilterType = FilterType::Name;
    MovieClipPtr _headerMC, _summaryBlock;
    std::array<std::unique_ptr<Button>, std::size_t(HeaderTab::Count)> _headerButtons;
    std::unique_ptr<Button> _filterButton;
    std::unique_ptr<ScrollArea> _mainScrollArea;
    std::vector<MovieClipPtr> _sections; // from the top to the bottom
    BaseIconUI::Events _iconEvents;
    std::unique_ptr<IconsSet> _equippedIcons, _ownedIcons, _lockedIcons;
    BaseIconUI* _selectedIcon = nullptr;
    int _iconCount = 0;    // of this build; names the icons' clips
    bool _isStale = false; // the list is built anew with the next frame
};

} // namespace ZOL
