#include "city/villagers/VillagerGear.h"

#include "city/activities/ScavengeActivity.h"
#include "city/portraits/VillagerScreenUtil.h"
#include "city/villagers/VillagerLinks.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

VillagerGear::VillagerGear(BaseScreen& screen, City& city, VillagerPtr villager, const std::vector<MovieClipPtr>& slots,
                           OnEquipped onEquipped)
    : _screen(screen), _city(city), _villager(std::move(villager)), _onEquipped(std::move(onEquipped)) {
    for (const MovieClipPtr& slot : slots)
        _slots.push_back(UIUtil::createButton(slot, [this, i = int(_slots.size())] { _gearButtonClicked(i); }));
    update();
}

void VillagerGear::update() {
    for (std::size_t i = 0; i < _slots.size(); ++i)
        VillagerScreenUtil::updateGear(_villager, _slots[i]->movieClip(), int(i), false);
}

void VillagerGear::_gearButtonClicked(int slot) {
    if (_villager->canEquipGear(slot))
        VillagerLinks::chooseGear(
            _screen, _city, _villager, slot,
            whileAlive(&_screen, [this, slot](const Villager::ItemRef& item) { _equipItem(slot, item); }));
    else if (!VillagerScreenUtil::refuseWhileBlocked(*_city.getContext()))
        explain(slot);
}

// Why there is nothing to choose. Who wears all that there is for this place is told what it does.
void VillagerGear::explain(int slot) const {
    const bool isOut = // who is in bed or at school can be dressed there
        std::dynamic_pointer_cast<ScavengeActivity>(_city.getContext()->activities[_villager->activity]) != nullptr;
    if (const auto worn = !_villager->gateUnit && !isOut ? _villager->getSlotItem(slot) : nullptr)
        UIUtil::InfoPanel(&_screen, LocaleManager::text(worn->name.view()), LocaleManager::text(worn->desc.view()));
    else
        UIUtil::InfoPanel(&_screen, LocaleManager::text("slot_title_" + std::to_string(slot)),
                          LocaleManager::text(_villager->gateUnit ? "city_error_villager_gate"
                                              : isOut             ? "city_error_villager_busy"
                                                                  : "gear_missing",
                                              {{"name", _villager->firstName}}));
}

// What he wore is lost.
void VillagerGear::_equipItem(int slot, const Villager::ItemRef& item) {
    Villager::ItemRef replaced;
    if (VillagerScreenUtil::refuseWhileBlocked(*_city.getContext())) return;
    if (!_city.getContext()->canEquipVillagerItem(_villager->id, slot, item, replaced)) return;
    if (!replaced) return equip(slot, item, replaced);
    UIUtil::ConfirmationPanel(
        &_screen, LocaleManager::text("destroy_item_header"),
        LocaleManager::text("destroy_item_body", {{"item", LocaleManager::text(replaced->name.view())}}),
        [this, slot, item, replaced] { equip(slot, item, replaced); });
}

void VillagerGear::equip(int slot, const Villager::ItemRef& item, const Villager::ItemRef& replaced) {
    if (VillagerScreenUtil::refuseWhileBlocked(*_city.getContext())) return;
    if (!_city.getContext()->equipVillagerItem(_villager->id, slot, item, replaced)) return;
    VillagerScreenUtil::updateGear(_villager, _slots[std::size_t(slot)]->movieClip(), slot, true);
    _onEquipped();
}

} // namespace ZOL
