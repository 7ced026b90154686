#include "city/villagers/WorkerAssignScreen.h"

#include "city/activities/ActionActivities.h"
#include "city/portraits/VillagerScreenUtil.h"
#include "city/state/CityContext.h"
#include "city/villagers/VillagerLinks.h"
#include "city/villagers/WorkerInfoScreen.h"
#include "core/Log.h"
#include "defs/TutorialInterests.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>
#include <array>

namespace ZOL {

SCREEN_TYPE(WorkerAssignScreen);

using movie::MovieClip;

struct WorkerAssignScreen::Kind {
    BuildingType type;
    const char *subType, *name; // the name of its first filter in the data
    const char *selectButtonLocale, *ifNone;
};

namespace {

constexpr float kListGap = 48;

WorkerAssignScreen::VillagerFilter villagerFilterEnum(std::string_view name) {
    using Filter = WorkerAssignScreen::VillagerFilter;
    constexpr std::array<const char*, 6> kNames{"Building", "Health", "Level", "Rank", "Rarity", "Stat"};
    const auto found = std::ranges::find(kNames, name);
    return found == kNames.end() ? Filter::Level : Filter(found - kNames.begin());
}

} // namespace

std::shared_ptr<WorkerAssignScreen> WorkerAssignScreen::factory(City& city, BuildingUnit& target,
                                                                changeBuildingMethod nextBuilding) {
    return UIUtil::createScreen<WorkerAssignScreen>(
        "UI/CS_DeckManagement.swf:CS_DeckManagement", true,
        {.city = &city, .target = &target, .nextBuilding = std::move(nextBuilding)});
}

const WorkerAssignScreen::Kind& WorkerAssignScreen::kindOf(const CityUnitDef& building) {
    static constexpr Kind kKinds[] = {
        {BuildingType::Recycling, CityUnitDef::kType_Recycling, "Recycling", "assign_recycle_button",
         "assign_nobody_free"},
        {BuildingType::Training, CityUnitDef::kType_Training, "Training", "assign_train_button",
         "assign_nobody_learns"},
        {BuildingType::Generating, CityUnitDef::kType_Generator, "Generating", "assign_use_button",
         "assign_nobody_free"},
        {BuildingType::Healing, CityUnitDef::kType_Healing, "Healing", "assign_heal_button", "assign_nobody_hurt"},
        {BuildingType::Invalid, "", "Invalid", "", ""},
    };
    return *std::ranges::find_if(kKinds, [&](const Kind& kind) {
        return kind.type == BuildingType::Invalid || building.hasSubType(kind.subType);
    });
}

// Lasts as long as the game runs.
WorkerAssignScreen::VillagerFilter& WorkerAssignScreen::filter() const {
    static std::map<BuildingType, VillagerFilter> prevFilters;
    const std::string& first = cityDefs().initialFilter[_kind->name];
    return prevFilters.try_emplace(_kind->type, villagerFilterEnum(first)).first->second;
}

void WorkerAssignScreen::onMovieLoaded() {
    const auto& own = params<WorkerAssignCreateParams>();
    targetUnit = own.target;
    _kind = &kindOf(*targetUnit->unitDef);
    openList(*own.city, SymbolType::MedShort);
    showHeader();
    _assignedArea = addCards("assigned_area");
    _addSpacing(kListGap);
    addCollectionHeader([this] {
        filter() = _getNextFilter(filter());
        refresh();
    });
    _availableArea = addCards("available_area");
    addBottomSpacing();

    _selectedArea = std::make_shared<MovieClip>("UI/Global_DeckManagement.swf:SelectedCard");
    _selectedArea->name = "selected_area";
    _movie->addChild(_selectedArea);
    placeSelectedArea();
    refresh();
}

// Over the tabs, also after the window has changed.
void WorkerAssignScreen::placeSelectedArea() {
    const auto hud = ScreenManager::instance()->bottomHud();
    const auto list = find("scrollarea");
    _selectedArea->setBottom(list->y() + mainScrollArea->ClipRect().yMax() - (hud ? hud->height() : 0));
}

void WorkerAssignScreen::showHeader() {
    const auto header = find("header");
    const CityUnitDef& building = *targetUnit->unitDef;
    UIUtil::setUIText(header, "txt", LocaleManager::text(building.name));
    _previous = UIUtil::createButton(header, "button_arrow_prev", [this] { changeBuildingButton(false); });
    _next = UIUtil::createButton(header, "button_arrow_next", [this] { changeBuildingButton(true); });
    const bool hasOthers = params<WorkerAssignCreateParams>().nextBuilding && buildingsAlike().size() > 1;
    for (Button* arrow : {_previous.get(), _next.get()}) arrow->setVisible(hasOthers);
    VillagerScreenUtil::showIcon(header->child<MovieClip>("icn"), building.workerIcon);
}

void WorkerAssignScreen::onUpdate(float dt) {
    if (!targetUnit) return destroyScreen(); // torn down
    VillagerCardScreen::onUpdate(dt);
    if (_replacingCard) _replacingCard->update(dt);
    if (_replacing) placeSelectedArea();
}

void WorkerAssignScreen::onDestroy() {
    VillagerCardScreen::onDestroy();
    if (_replacingCard) _replacingCard->dispose();
    city->deselectUnit();
}

// ---- the lists

bool WorkerAssignScreen::isWanted(const Villager& villager) const {
    switch (_kind->type) {
    case BuildingType::Healing: return villager.canHeal();
    case BuildingType::Training: return villager.canTrain();
    default: return _kind->type != BuildingType::Invalid;
    }
}

void WorkerAssignScreen::_populateLists() {
    clearReplaceState();
    Villagers assigned, available;
    for (const auto& [id, villager] : context().villagers) {
        const ActivityPtr& activity = context().activities[villager->activity];
        if (villager->isDead() || std::dynamic_pointer_cast<ScavengeActivity>(activity)) continue;
        if (isWorkerHere(*villager))
            assigned.push_back(villager);
        else if (isWanted(*villager))
            available.push_back(villager);
    }
    std::ranges::stable_sort(assigned, {}, &Villager::level);
    _filterSort(available, filter());
    showFilter(filter());
    const std::size_t places = std::size_t(std::max(0, targetUnit->unitDef->maxVillagers));
    const std::size_t free = places - std::min(places, assigned.size());
    showVillagers(_assignedArea, std::move(assigned), {}, free);
    showVillagers(_availableArea, std::move(available), _kind->ifNone);
}

// ---- another building of this kind

std::vector<BuildingUnit*> WorkerAssignScreen::buildingsAlike() const {
    std::vector<BuildingUnit*> alike;
    for (const auto& building : city->buildings)
        if (building && building->unitDef->type == targetUnit->unitDef->type &&
            !context().findActivityForUnit<BuildActivity>(building->unitGUID)) // where nobody can work yet
            alike.push_back(building);
    return alike;
}

void WorkerAssignScreen::changeBuildingButton(bool next) {
    const changeBuildingMethod open = params<WorkerAssignCreateParams>().nextBuilding;
    const std::vector<BuildingUnit*> alike = buildingsAlike();
    const auto here = std::ranges::find(alike, targetUnit.get());
    if (!open || here == alike.end() || alike.size() == 1) return;
    const std::size_t step = next ? 1 : alike.size() - 1;
    BuildingUnit& chosen = *alike[(std::size_t(here - alike.begin()) + step) % alike.size()];
    destroyScreen();
    open(chosen);
}

// ---- the player's choice

void WorkerAssignScreen::selectVillager(CityVillagerCard* card) {
    if (_replacing) {
        if (card && isWorkerHere(*card->getVillager())) return replace(card->getVillager());
        if (card == _replacingCard.get()) clearReplaceState(); // he has thought better of it
        return;
    }
    choose(card);
    if (!card) return UiEvents::onInterest(TutorialInterests::kScavDeselect, nullptr);
    if (isWorkerHere(*card->getVillager())) {
        card->setReady("assign_info_button", true);
        return;
    }
    card->setSelected("assign_info_button", _kind->selectButtonLocale, true);
    UiEvents::onInterest(TutorialInterests::kScavSelect, nullptr);
}

void WorkerAssignScreen::onVillagerAction(CityVillagerCard& card, CityVillagerCard::ButtonType evt) {
    using Button = CityVillagerCard::ButtonType;
    if (evt == Button::Button2) use(card.getVillager());
    if (evt == Button::Button1 || evt == Button::Collect)
        addChild(WorkerInfoScreen::factory(*city, card.getVillager()));
}

void WorkerAssignScreen::use(const VillagerPtr& villager) {
    if (_kind->type != BuildingType::Generating) return confirmTask(villager);
    if (VillagerScreenUtil::refuseWhileBlocked(context())) return;
    if (context().villagerIsBusy(villager.get(), true))
        return void(VillagerScreenUtil::handleActionResult(CityActionResult::VillagerBusy));
    const auto workers = std::ranges::count_if(context().villagers, [this](const auto& entry) {
        return isWorkerHere(*entry.value) && !entry.value->isDead();
    });
    if (workers >= targetUnit->unitDef->maxVillagers) return setReplaceState(villager);
    if (context().assignVillager(villager->id, targetUnit->unitGUID, false, true)) selectVillager(nullptr);
}

// The window tells what it costs. Then this screen closes, and the city's starts the task. What can't be is told at
// once.
void WorkerAssignScreen::confirmTask(const VillagerPtr& villager) {
    const auto refuse = [](const std::string& reason) {
        PopupScreen::showMessage(LocaleManager::text("city_error_hdr"), reason, {}, PopupScreen::kShowOKButton);
    };
    if (!targetUnit->villagers.empty()) return refuse(LocaleManager::text("assign_place_taken")); // one at a time
    if (const ScreenPtr window = VillagerLinks::askForTask(targetUnit->unitGUID, villager, refuse,
                                                           whileAlive(this, [this] { destroyScreen(); })))
        addChild(window);
}

// ---- one for another

void WorkerAssignScreen::setReplaceState(const VillagerPtr& villager) {
    _replacing = villager;
    mainScrollArea->JumpToLocal({0, 0});
    mainScrollArea->setEnabled(false);
    _replacingCard = std::make_unique<CityVillagerCard>(CityVillagerCard::makeClip(SymbolType::MedShort),
                                                        SymbolType::MedShort, *this, *city);
    _replacingCard->init(villager);
    const auto anchor = _selectedArea->child<MovieClip>("card_anchor");
    anchor->removeAllChildren();
    anchor->addChild(_replacingCard->clip());
    _selectedArea->setVisible(true);
}

void WorkerAssignScreen::clearReplaceState() {
    _replacing = nullptr;
    if (_replacingCard) _replacingCard->clip()->detach(); // out of view it needs no portrait
    _selectedArea->setVisible(false);
    mainScrollArea->setEnabled(true);
}

void WorkerAssignScreen::replace(const VillagerPtr& worker) {
    if (VillagerScreenUtil::refuseWhileBlocked(context())) return;
    Log::InfoFormat("Swapping {0} and {1}", worker->name, _replacing->name);
    if (!context().swapVillagers(worker, _replacing))
        Log::Warn("Failed to swap villager " + worker->name + " and " + _replacing->name);
    clearReplaceState();
    selectVillager(nullptr);
}

} // namespace ZOL
