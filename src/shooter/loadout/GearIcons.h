// The cards of weapons and armor on the loadout, and the rows that they stand in.
#pragma once

#include "shooter/loadout/GearRules.h"
#include "ui/BaseScreen.h"
#include "ui/GlobalUI.h"
#include "ui/widgets/ProgressBar.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace ZOL {

class IconsSet;

// A card, or an empty place for one. A tap selects it, which shows the buttons of its state.
class BaseIconUI : public movie::DisplayOwner {
public:
    using State = GlobalUI::GearIcon::State;
    using OnEvent = std::function<void(BaseIconUI&)>;
    // Shared by all icons of a screen.
    struct Events {
        OnEvent onClicked, onInfoClicked, onEquipClicked, onUnlockClicked; // the last also while parts are missing
    };

    // Where a piece can be worn: one of the two places for weapons, or one of the armor's slots.
    struct Place {
        bool isArmor = false, isPrimary = false;
        std::string slotType;

        static Place of(const GearItem& item);
        bool operator==(const Place&) const = default;
    };

    BaseIconUI(IconsSet& a_parentSet, const Events& events, Place place, int number); // an empty place
    BaseIconUI(IconsSet& a_parentSet, const Events& events, GearItem item, State state, int number);
    ~BaseIconUI();
    BaseIconUI(const BaseIconUI&) = delete;

    void select();
    void deselect();
    void setState(State newState);
    void refresh(); // what it shows, and its buttons

    // ---- what lists are sorted by
    int getRarity() const;           // −1 for an empty place and for armor that the player lacks
    std::string getLocaleID() const; // of its name
    std::string getName() const;
    std::int64_t getPower() const { return item ? item->power() : -1; }
    int slotIdx() const; // among the armor's slots; −1: none of them

    bool getCanUpgrade() const { return item && GearRules::getCanUpgrade(item->data()); }
    bool getCanUnlock() const;

    // ---- its way to another place
    void moveTo(movie::Point place, bool instant);
    void leave(float by); // slides out to the right and is gone then
    void update(float dt);
    // Into another section, where it stays at the same point of the screen.
    void switchParentSet(IconsSet& newSet);

    const Place place;
    const std::optional<GearItem> item; // none: the place is empty
    const MovieClipPtr root;
    bool isSelected = false;
    bool isDestroyScheduled = false; // once it has slid out

private:
    static MovieClipPtr makeClip(bool isArmor, bool isEmpty, int number);
    void attach();
    void addButton(const char* name, const char* label, const OnEvent& event, bool isEnabled = true);
    void setupOwnedButtons();
    void setupLockedButtons();
    void showItem() const;

    const Events& _events;
    IconsSet* _parentSet;
    State _state;
    movie::Point _targetPos;
    bool _isAnimating = false;
    std::unique_ptr<ProgressBar> _lockedProgressBar;
};
using IconRef = std::shared_ptr<BaseIconUI>;

// The icons of one section, in rows from its anchor on.
class IconsSet {
public:
    static constexpr float kIconWidthSpacing = 12, kIconHeightSpacing = 12, kSectionsPadding = 24;

    IconsSet(MovieClipPtr a_section, float a_sectionWidth, movie::Point anchorPos)
        : section(std::move(a_section)), sectionWidth(a_sectionWidth), anchorPos(anchorPos) {}

    // Without icons the section is hidden and has no height.
    void refreshLayout(bool instant);
    void update(float dt);
    void reset();

    const MovieClipPtr section;
    const float sectionWidth;
    const movie::Point anchorPos;
    std::vector<IconRef> icons;
    float height = 0;
};

} // namespace ZOL
