// The places on a screen where a villager wears something. A press lets the player choose what.
//     _gear = std::make_unique<VillagerGear>(*this, city, villager, std::vector{find("gear0"), find("gear1")},
//                                            [this] { showStats(); });
#pragma once

#include "city/scene/City.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

#include <functional>

namespace ZOL {

class VillagerGear {
public:
    using OnEquipped = std::function<void()>; // he is stronger now, or weaker

    VillagerGear(BaseScreen& screen, City& city, VillagerPtr villager, const std::vector<MovieClipPtr>& slots,
                 OnEquipped onEquipped);

    void update(); // shows what he wears

private:
    void _gearButtonClicked(int slot);
    void explain(int slot) const;
    void _equipItem(int slot, const Villager::ItemRef& item);
    void equip(int slot, const Villager::ItemRef& item, const Villager::ItemRef& replaced);

    BaseScreen& _screen;
    City& _city;
    const VillagerPtr _villager;
    const OnEquipped _onEquipped;
    std::vector<std::unique_ptr<Button>> _slots;
};

} // namespace ZOL
