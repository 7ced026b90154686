// Base of the screens that list villagers: blocks from top to bottom, some of them rows of cards. Only those in view
// have one, so that a list may be long.
//
//     openList(city, CityVillagerCard::SymbolType::MedShort);         // in onMovieLoaded
//     addCollectionHeader([this] { ... });
//     _area = addCards("villager_area");
//     refresh();
//     ...
//     void _populateLists() override { showVillagers(_area, villagers); }  // also whenever people have changed
#pragma once

#include "city/portraits/CityVillagerCard.h"
#include "city/scene/BuildingUnit.h"
#include "city/state/CityContext.h"
#include "ui/widgets/ScrollArea.h"

#include <map>

namespace ZOL {

class VillagerCardScreen : public BaseScreen, public IVillagerCardScreen {
public:
    enum class VillagerFilter { Building, Health, Level, Rank, Rarity, Stat };
    using Villagers = std::vector<VillagerPtr>;

    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onDestroy() override;
    void onChildDestroyed(BaseScreen&) override { _isStale = true; }
    void onBackPressed() override { destroyScreen(); }

    std::string getPreferredStat(const Villager& villager) override;
    movie::Rect getScreenRect() override { return {}; } // cards out of view aren't on the stage

    static const char* _getFilterLocale(VillagerFilter filter);
    static VillagerFilter _getNextFilter(VillagerFilter filter);
    void _filterSort(Villagers& villagers, VillagerFilter filter);

protected:
    using SymbolType = CityVillagerCard::SymbolType;

    virtual void _populateLists() = 0;
    void refresh();

    // `dragClip`: behind the list; a finger on it scrolls too.
    void openList(City& ofCity, SymbolType cardType, const char* dragClip = nullptr);
    CityContext& context() const { return *city->getContext(); }
    VillagerUnit* figureOf(const Villager& villager) const { return city->getUnitOfType<VillagerUnit>(villager.id); }

    // ---- blocks, from top to bottom
    void addBlock(const MovieClipPtr& clip);
    MovieClipPtr addCards(const char* name);
    void _addSpacing(float height);
    void addBottomSpacing(); // so that the last row can be scrolled clear of the tabs
    // How many live here, and a button that changes the order.
    void addCollectionHeader(std::function<void()> onFilter);
    void showFilter(VillagerFilter filter);
    void choose(CityVillagerCard* card); // in place of the one before; null: none
    // Anew, as they are now. `ifNone`: the text that takes their place when there are none.
    void showVillagers(const MovieClipPtr& area, Villagers villagers, std::string_view ifNone = {},
                       std::size_t freePlaces = 0);

    City* city = nullptr;
    engine::Ref<BuildingUnit> targetUnit; // for which they are chosen, or none
    std::unique_ptr<ScrollArea> mainScrollArea;
    movie::Point cardSize;
    CityVillagerCard* selected = nullptr; // or none
    CityVillagerCard& _getVillagerCard(const VillagerPtr& villager);

private:
    struct Block {
        MovieClipPtr clip; // null for a gap
        float height = 0;
        Villagers villagers = {};
    };

    void listen(bool isOn);
    template<class Event>
    void onPeopleChanged(Event&) {
        _isStale = true;
    }
    void showCount();
    void _positionElements();
    void placeCards();
    movie::Point placeOf(std::size_t card) const; // in its block
    void putAway(const VillagerPtr& villager);
    void givePortraitsBack(); // there are few: see CityWorkerIcons

    SymbolType _cardType = SymbolType::MedShort;
    std::vector<Block> _blocks;
    std::map<VillagerPtr, std::unique_ptr<CityVillagerCard>> _cardMap;
    std::vector<std::unique_ptr<CityVillagerCard>> _spareCards;
    MovieClipPtr _header;
    std::unique_ptr<Button> _filterBtn;
    bool _isStale = false;
};

} // namespace ZOL
