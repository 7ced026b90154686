// All items, cards and currencies that the data have, on the shelves of the city's store room: to look at their cards
// and names. The filter button turns the pages: the items group by group, the cards, the currencies, and all of them.
#pragma once

#include "city/inventory/InventoryScreen.h"
#include "defs/RewardSet.h"

#include <string>
#include <vector>

namespace ZOL {

class InventoryScreen_DebugAll : public InventoryScreen {
    SCREEN(InventoryScreen_DebugAll);

public:
    enum class DebugInventoryTypes { All = 0, Items = 1, Cards = 2, Currency = 3 };
    using Content = std::vector<RewardSet::ContentItem>;

    void onMovieLoaded() override;

    static std::vector<std::string> itemGroupsOf(const InventoryDefs& defs); // in the order first met
    static Content GetInventory(DebugInventoryTypes type, const std::string& itemGroup);

protected:
    void _fillItemsList() override;
    void _addItemsToScrollArea() override;
    void _renderListItem(const MovieClipPtr& row, std::size_t first) override;
    void _onFilterClicked() override;
    void _setFilter(InventoryFilter filter) override;

private:
    bool setNextInventoryGroup(); // false after the last one, which the first follows

    DebugInventoryTypes _curInventory = DebugInventoryTypes::All;
    bool _firstFilter = false; // until then the shelves stay empty: all of it takes a while
    Content curInventory;
    std::vector<std::string> itemGroups;
    std::string _curItemGroup;
};

} // namespace ZOL
