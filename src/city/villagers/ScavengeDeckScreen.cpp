#include "city/villagers/ScavengeDeckScreen.h"

#include "city/villagers/ScavengeCollectScreen.h"
#include "city/villagers/ScavengerLocationScreen.h"
#include "city/villagers/WorkerInfoScreen.h"
#include "city/windows/CityWindows.h"
#include "defs/TutorialInterests.h"
#include "store/CurrencyConfirmScreen.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ScavengeDeckScreen);

namespace {

std::shared_ptr<ScavengeActivity> tripOf(const Villager& villager) {
    return std::dynamic_pointer_cast<ScavengeActivity>(villager.context->activities[villager.activity]);
}

} // namespace

ScavengeDeckScreen::VillagerFilter ScavengeDeckScreen::prevFilter = VillagerFilter::Level;

std::shared_ptr<ScavengeDeckScreen> ScavengeDeckScreen::factory(City& city) {
    return UIUtil::createScreen<ScavengeDeckScreen>("UI/CS_ScavengeMain.swf:CS_ScavengeMain", true, {.city = &city});
}

void ScavengeDeckScreen::onMovieLoaded() {
    openList(*params<ScavengeDeckScreenCreateParams>().city, SymbolType::MedShort, "bg");
    UIUtil::setUIText(_movie, "header/txt", LocaleManager::text("scavenge_hdr"));
    for (const char* part : {"gradient_bg", "gradient_fg", "selected_card"}) UIUtil::setUIVisible(_movie, part, false);
    _emptyStageClip = find("emptystage_scavenging");
    _scrollArea = find("scrollarea");
    _scavengingArea = addCards("scavenging_area");
    addCollectionHeader([this] {
        prevFilter = _getNextFilter(prevFilter);
        refresh();
    });
    _availableArea = addCards("available_area");
    addBottomSpacing();
    refresh();
}

void ScavengeDeckScreen::onDestroy() {
    VillagerCardScreen::onDestroy();
    city->deselectUnit();
}

void ScavengeDeckScreen::_populateLists() {
    Villagers scavenging, available;
    for (const auto& [id, villager] : context().villagers)
        if (tripOf(*villager))
            scavenging.push_back(villager);
        else if (context().canBeginScavenging(id, false, nullptr) == CityActionResult::Ok)
            available.push_back(villager);
    std::ranges::stable_sort(scavenging, {}, [](const VillagerPtr& villager) {
        return std::pair(tripOf(*villager)->getFinishTimeSecs(), std::string_view(villager->name));
    });
    _filterSort(available, prevFilter);
    showFilter(prevFilter);

    const VillagerPtr first = scavenging.empty() ? nullptr : scavenging.front();
    const bool isNobodyOut = scavenging.empty();
    _emptyStageClip->setVisible(isNobodyOut);
    _scrollArea->setY(_emptyStageClip->top() + (isNobodyOut ? _emptyStageClip->height() : 0));
    showVillagers(_scavengingArea, std::move(scavenging));
    showVillagers(_availableArea, std::move(available),
                  city->getScavengingBuilding() ? "scavenge_nobody_free" : "advice_lookout");
    // Who is back is chosen at once, so that the player need only collect.
    if (const VillagerUnit* figure = first ? figureOf(*first) : nullptr;
        figure && figure->canVisuallyCollectScavenging())
        selectVillager(&_getVillagerCard(first));
}

// ---- the player's choice

void ScavengeDeckScreen::selectVillager(CityVillagerCard* card) {
    choose(card);
    if (!card) return UiEvents::onInterest(TutorialInterests::kScavDeselect, nullptr);
    if (card->setScavenging()) return;
    card->setSelected("scavenge_info_button", "scavenge_use_button", true);
    UiEvents::onInterest(TutorialInterests::kScavSelect, nullptr);
}

void ScavengeDeckScreen::onVillagerAction(CityVillagerCard& card, CityVillagerCard::ButtonType evt) {
    const VillagerPtr& villager = card.getVillager();
    switch (evt) {
    case CityVillagerCard::ButtonType::Collect: addChild(ScavengeCollectScreen::factory(*city, villager)); break;
    case CityVillagerCard::ButtonType::Button1: openWorkerInfo(villager); break;
    case CityVillagerCard::ButtonType::Button2: addChild(ScavengerLocationScreen::factory(*city, villager)); break;
    case CityVillagerCard::ButtonType::FastComplete:
        if (const VillagerUnit* figure = figureOf(*villager); figure && !figure->canVisuallyCollectScavenging())
            if (const auto trip = figure->getScavengeActivity()) askFastComplete(trip);
    }
}

// In place of the one from which this screen was opened.
void ScavengeDeckScreen::openWorkerInfo(const VillagerPtr& villager) {
    City& where = *city;
    BaseScreen* parent = this;
    if (auto* above = getFirstAncestor<WorkerInfoScreen>()) {
        parent = above->getParent();
        const VillagerPtr shown = villager; // this screen goes too
        above->destroyScreen();             // first, since it gives back what the new one takes
        parent->addChild(WorkerInfoScreen::factory(where, shown));
        return;
    }
    parent->addChild(WorkerInfoScreen::factory(where, villager));
}

void ScavengeDeckScreen::askFastComplete(const std::shared_ptr<ScavengeActivity>& trip) {
    const CostSet cost = trip->getFastCompleteCost();
    const std::int64_t gems = cost.cur.hardC().val;
    CurrencyConfirmScreen::CurrencyConfirmCreationParams question;
    question.heading = LocaleManager::text("scavenge_rush_header");
    question.body = LocaleManager::text("scavenge_rush_body", {{"cost", gems}});
    question.buttons = CurrencyConfirmScreen::OkHC | CurrencyConfirmScreen::Close;
    question.currencyTitle = LocaleManager::text("scavenge_rush_action");
    question.currencyAmount = gems;
    question.onYes = whileAlive(this, [this, trip, cost] {
        if (trip->villagers.empty()) return;
        if (const VillagerUnit* figure = figureOf(*trip->villagers.front());
            figure && figure->canVisuallyCollectScavenging()) { // he has come home meanwhile
            addChild(ScavengeCollectScreen::factory(*city, trip->villagers.front()));
            return;
        }
        trip->fastComplete(CityWindows::cheaper(cost, trip->getFastCompleteCost()))
            ->done(whileAlive(this, [this, trip] {
                if (!trip->villagers.empty()) addChild(ScavengeCollectScreen::factory(*city, trip->villagers.front()));
            }));
    });
    addChild(CurrencyConfirmScreen::factory(std::move(question)));
}

} // namespace ZOL
