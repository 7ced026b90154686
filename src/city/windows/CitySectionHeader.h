// The strip on top of a building's screen: its name, which is the button that upgrades it, its rank, and arrows to the
// other buildings of the same kind.
//     _header = CitySectionHeader::factory(_movie, unit, [](const CityUnit& other) { return ...; }, *this, openNext);
//     _header->update();     // every frame
#pragma once

#include "city/scene/CityUnit.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

#include <functional>

namespace ZOL {

class CitySectionHeader {
public:
    using PredicateUnitList = std::function<bool(const CityUnit& unit)>; // whom the arrows lead to
    static PredicateUnitList groupOf(const CityUnit& unit);              // all buildings of its "uiGroup"

    // Over the part "section_header"; null without it. An arrow selects the other building and closes this screen; then
    // `openNext` opens that one's.
    static std::unique_ptr<CitySectionHeader> factory(const MovieClipPtr& parent, CityUnit& unit,
                                                      PredicateUnitList predicateUnitList, BaseScreen& parentScreen,
                                                      std::function<void()> openNext);
    CitySectionHeader(const MovieClipPtr& sectionHeader, CityUnit& unit, PredicateUnitList predicateUnitList,
                      BaseScreen& parentScreen, std::function<void()> openNext);

    void update();

private:
    std::vector<CityUnit*> listedUnits() const;
    bool _getCanNavigateCityUnits() const;
    void _navigateCityUnits(int delta); // to the one before or after
    void _onUpgradeButton();
    void _onUpgradeButtonDisabled() const;
    void _updateLevel();
    void _updateUpgradeButton();
    void _updateNextPrevious();

    const MovieClipPtr _sectionHeader;
    const CityUnitRef _unit;
    const PredicateUnitList _predicateUnitList;
    const std::function<void()> _openNext;
    BaseScreen& _parentScreen; // owns this
    std::unique_ptr<Button> _title, _prevNavigationButton, _nextNavigationButton;
};

} // namespace ZOL
