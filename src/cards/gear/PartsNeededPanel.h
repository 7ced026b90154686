// One part that is needed, in the column of a GadgetEquipScreen: how many there are, the parts that it is made of, and
// the missions that bring it. A tap on one of those parts shows the same of that one below.
#pragma once

#include "cards/gear/ItemSources.h"
#include "cards/screens/GearSlot.h"
#include "defs/InventoryDefs.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class GadgetEquipScreen;

class PartsNeededPanel {
public:
    // The items in which this one is used, outermost first: a recipe that leads back to one of them goes no further.
    using Chain = std::vector<std::string>;

    // Null for an unknown item. `arrow`: below which place of the row above it lies; −1: below its middle.
    static std::unique_ptr<PartsNeededPanel> factory(GadgetEquipScreen& screen, const std::string& item,
                                                     std::int64_t count, int arrow = -1, Chain usedIn = {});

    void refresh(); // after the player has got or used some
    // Adds what shows to the column, from there on; gives the end of it.
    float layOut(const MovieClipPtr& column, float y, bool isShown);

private:
    struct Ingredient {
        std::string item;
        std::int64_t count = 0;
        MovieClipPtr clip;
        std::unique_ptr<GearSlot> slot;
        std::unique_ptr<PartsNeededPanel> panel; // null for an unknown item
        bool isOpen = false;
    };

    PartsNeededPanel(GadgetEquipScreen& screen, InventoryDefs::ItemRef item, std::int64_t count, int arrow);
    void addRows(const Chain& usedIn);
    void addIngredient(const MovieClipPtr& row, int place, std::string_view item, const Chain& usedIn);
    void addMissions();
    void showHead(const MovieClipPtr& row, bool isFirst);
    void onPress(std::size_t ingredient);

    GadgetEquipScreen& _screen;
    const InventoryDefs::ItemRef _item;
    const std::int64_t _count;
    const int _arrow;
    std::vector<MovieClipPtr> _rows; // of up to four ingredients each
    std::vector<Ingredient> _ingredients;
    std::unique_ptr<Button> _craft;
    MovieClipPtr _missions; // null: none brings it
};

} // namespace ZOL
