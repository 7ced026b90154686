// What lies in the city's store room, four things to a shelf. Here the player looks and sells a single thing; makes
// room by selling several at once; or chooses what a villager wears:
//     addChild(InventoryScreen::factory());
//     addChild(InventoryScreen::factoryToSell(/*isForced*/ true, [] { ... }));
//     addChild(InventoryScreen::factoryToEquip(villager, slot, [](const InventoryScreen::ItemRef& item) { ... }));
#pragma once

#include "city/state/Villager.h"
#include "core/Reflected.h"
#include "hub/HiddenHud.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/widgets/ScrollAreaMultiPool.h"
#include "ui/widgets/UIFlexLayout.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace ZOL {

class InventoryScreen : public BaseScreen {
    SCREEN(InventoryScreen);

public:
    using ItemRef = std::shared_ptr<const ItemDef>;
    using EquipCallback = std::function<void(const ItemRef& item)>; // after the screen has closed
    struct InventoryScreenCreateParams : ScreenCreationParams {
        bool sellMode = false;
        bool forceSellMode = false; // the only way out is a sale that makes enough room
        std::function<void()> onDestroyed;
        VillagerPtr villager; // whose slot is to be filled
        int equipSlot = 0;
        EquipCallback equipCallback;

        REFLECTED(InventoryScreenCreateParams);
    };
    using Params = InventoryScreenCreateParams;
    using ScreenRef = std::shared_ptr<InventoryScreen>;

    static ScreenRef factory() { return create({}); }
    static ScreenRef factoryToSell(bool isForced, std::function<void()> onDestroyed = {});
    static ScreenRef factoryToEquip(VillagerPtr villager, int slot, EquipCallback onChosen);

    void onMovieLoaded() override;
    void onUpdate(float dt) override { _scrollMulti->onUpdate(dt); }
    void onNavFocusAdded() override;
    void onChildDestroyed(BaseScreen& screen) override;
    void onBackPressed() override;
    void onDestroy() override;
    bool isFullScreen() const override { return true; }

protected:
    enum class InventoryFilter { Rarity = 0, Stats = 1, Health = 2, Type = 3 };
    struct Entry { // one card
        ItemRef item;
        std::int64_t count = 0; // that the card tells
        bool isSelected = false;
    };

    // ---- for others that show something else on these shelves
    virtual void _addItemsToScrollArea(); // the boards; each is told which card it begins with
    virtual void _renderListItem(const MovieClipPtr& row, std::size_t first);
    virtual void _fillItemsList();
    virtual void _onFilterClicked() { _setFilter(_getNextFilter(_filter)); }
    virtual void _setFilter(InventoryFilter filter);
    virtual InventoryFilter _getNextFilter(InventoryFilter filter) const;

    void addBoard(std::size_t first); // below the others; that many cards come before it

    std::vector<Entry> _items;
    std::unique_ptr<ScrollAreaMultiPool> _scrollMulti;
    std::unique_ptr<Button> _filterBtn;

private:
    static ScreenRef create(Params params);
    bool _isSelling() const { return params<Params>().sellMode || params<Params>().forceSellMode; }
    bool _isEquipping() const { return params<Params>().villager != nullptr; }

    bool _filterItem(const ItemDef& item) const;
    void _populateHeader();
    void _populateFooter();
    std::int64_t getSelectedCapacity() const;
    void renderCard(const MovieClipPtr& cell, const Entry& entry) const;
    static void _setupStackItemDesc(const MovieClipPtr& stats, const ItemDef& item);
    // The next one of "stat0" and "stat1".
    static void _setupStat(const MovieClipPtr& stats, int& statIdx, const std::string& text, const std::string& icon);
    void _selectItem(std::size_t index);
    void _onSellClicked();

    std::unique_ptr<Button> _sellBtn;
    InventoryFilter _filter = InventoryFilter::Rarity;
    UIFlexLayout _flexLayout;        // how full it is
    std::optional<HiddenHud> _noHud; // while something is sold: the sum lies there
};

} // namespace ZOL
