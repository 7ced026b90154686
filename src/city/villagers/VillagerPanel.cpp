#include "city/villagers/VillagerPanel.h"

#include "city/portraits/VillagerScreenUtil.h"
#include "city/scene/GateUnit.h"
#include "city/villagers/WorkerInfoScreen.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(VillagerPanel);

VillagerPanel::VillagerFilter VillagerPanel::prevFilter = VillagerFilter::Building;

std::shared_ptr<VillagerPanel> VillagerPanel::factory(City& city, VillagerSelectedCallback onVillagerSelected,
                                                      VillagerPanelCloseCallback onPanelClosed) {
    return UIUtil::createScreen<VillagerPanel>("UI/Global_DeckManagement.swf:Global_DeckManagement", true,
                                               {.city = &city,
                                                .onVillagerSelected = std::move(onVillagerSelected),
                                                .onPanelClosed = std::move(onPanelClosed)});
}

void VillagerPanel::onMovieLoaded() {
    openList(*params<VillagerPanelCreateParams>().city, SymbolType::MedLong, "bg");
    for (const char* part : {"header_main", "gradient_bg", "gradient_fg", "selected_card"})
        UIUtil::setUIVisible(_movie, part, false);
    find("scrollarea")->setY(find("header_main")->y()); // in its place
    addCollectionHeader([this] { _setFilter(_getNextFilter(prevFilter)); });
    _villagerArea = addCards("villager_area");
    addBottomSpacing();
    _setFilter(prevFilter);
}

void VillagerPanel::onDestroy() {
    VillagerCardScreen::onDestroy();
    if (const auto& closed = params<VillagerPanelCreateParams>().onPanelClosed) closed();
}

void VillagerPanel::_setFilter(VillagerFilter filter) {
    prevFilter = filter;
    refresh();
}

void VillagerPanel::_populateLists() {
    Villagers cityVillagers, shown;
    for (const auto& [id, villager] : context().villagers) cityVillagers.push_back(villager);
    _filterSort(cityVillagers, prevFilter);
    if (const GateUnit* gate = city->getGateUnit())
        for (const CityUnitRef& unit : gate->getVillagerQueue())
            if (const auto* waiting = dynamic_cast<VillagerUnit*>(unit.get()); waiting && waiting->villager)
                shown.push_back(waiting->villager);
    shown.insert(shown.end(), cityVillagers.begin(), cityVillagers.end());
    showVillagers(_villagerArea, std::move(shown));
    showFilter(prevFilter);
}

void VillagerPanel::onVillagerAction(CityVillagerCard& card, CityVillagerCard::ButtonType evt) {
    using Button = CityVillagerCard::ButtonType;
    if (evt == Button::Button2 && !VillagerScreenUtil::refuseWhileOut(*city, *card.getVillager()))
        leaveFor(card.getVillager());
    if (evt == Button::Button1)
        addChild(
            WorkerInfoScreen::factory(*city, card.getVillager(), {}, [this] { _setFilter(VillagerFilter::Building); }));
}

void VillagerPanel::selectVillager(CityVillagerCard* card) {
    choose(card);
    if (!card) return;
    if (card->getVillager()->isDead())
        leaveFor(card->getVillager());
    else
        card->setSelected("villager_info_button", "villager_use_button", true);
}

void VillagerPanel::leaveFor(VillagerPtr villager) {
    destroyScreen();
    if (const auto& report = params<VillagerPanelCreateParams>().onVillagerSelected) report(villager);
}

} // namespace ZOL
