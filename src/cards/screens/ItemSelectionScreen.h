// Up to four kinds of items to choose from, low on the screen, so that what they are used on stays in sight:
//     addChild(ItemSelectionScreen::factoryFromList(names, {.useAction = ..., .maxAction = ..., .parentUpdate = ...}));
// Using them is the owner's business: each press asks for one, the large button for as many as it takes.
#pragma once

#include "core/Promise.h"
#include "defs/InventoryDefs.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/RewardCard.h"

#include <functional>
#include <span>

namespace ZOL {

class ItemSelectionScreen : public BaseScreen {
    SCREEN(ItemSelectionScreen);

public:
    using ItemRef = InventoryDefs::ItemRef;
    // Of what they are used on.
    struct Progress {
        std::string level, experience;
        float share = 0; // of the way to the next level
    };
    struct Actions {
        std::function<PromisePtr(const ItemRef& item)> useAction;
        std::function<PromisePtr(const std::vector<ItemRef>& items)> maxAction; // empty: there is no such button
        std::function<void()> parentUpdate;
        std::function<Progress()> progress;
        const char* fullText = "item_selection_full"; // what they are used on takes no more
    };
    static std::shared_ptr<ItemSelectionScreen> factoryFromList(const std::vector<std::string>& itemList,
                                                                Actions actions);
    // Whether the player has any of those that would show.
    static bool hasConsumableItems(std::span<const std::string> itemList);
    static std::vector<std::string> itemsOfType(std::string_view type);

    void onMovieLoaded() override;
    void onBackPressed() override { destroyScreen(); }
    bool isModalScreen() const override { return true; }

private:
    static constexpr std::size_t kMaxItems = 4;
    struct CreationParams : ScreenCreationParams {
        std::vector<std::string> itemList;
        Actions actions;
    };
    struct ItemSlot {
        MovieClipPtr movie;
        ItemRef item; // null: an empty one
        std::shared_ptr<movie::MovieClip> card;
        std::unique_ptr<Button> button;
    };

    void populateItems();
    bool hasAny() const;
    void refuse(bool isFull); // tells why nothing is used: what they are used on takes no more, or there are none
    void onItemClick(const ItemRef& item);
    void _onBtnMaxClick();
    void update();
    void showProgress();
    void onUsed();

    std::vector<ItemSlot> _itemSlots;
    std::unique_ptr<Button> _btnClose, _btnMax;
    std::string _shownLevel;
};

} // namespace ZOL
