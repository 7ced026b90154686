/*
 * Confirms that a villager is to be healed, trained or set to recycling in a building. The shared
 * base finds the villager, puts up the card, and lets the derived screen build its fixed parts in
 * makeContent() and refresh the changing ones in updateContent(). isPossible() is checked before
 * either runs and again on each update, and the window closes as soon as villager or building is
 * gone. The button leads to confirm(), which closes the window and then calls the opener, with a
 * recipe in the case of recycling.
 */
#include "city/windows/CityConfirmScreens.h"

#include "city/activities/VillagerTasks.h"
#include "city/portraits/VillagerScreenUtil.h"
#include "city/windows/CityWindows.h"
#include "core/Reflect.h"
#include "player/Inventory.h"
#include "ui/Formats.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(CityConfirmHealScreen);
SCREEN_TYPE(CityConfirmTrainScreen);
SCREEN_TYPE(CityConfirmRecyclingScreen);
// Only the two ids are described for reflection; the city pointer and the callback are not.
DESCRIBE(CityConfirmScreen::CreationParams, FIELD(villager), FIELD(building));

using CityWindows::city;
using movie::MovieClip;

namespace {

// The first of the items in a price, and how many of it.
std::pair<std::string, std::int64_t> firstItem(const CostSet& cost) {
    // The loop returns in its first pass. An empty price falls through and gives an empty name and
    // 0, which is what makeContent() of the training screen tests for.
    for (const auto& [item, count] : *cost.items) return {std::string(item), cost.items->getLong(item, 0)};
    return {};
}

} // namespace

// ---- what all three share

bool CityConfirmScreen::isPossible() const {
    // The city must still return the very same object for this id; a villager that was replaced by
    // a new object counts as gone. The building is part of the test because updateContent() of the
    // training screen uses it unchecked.
    return _villager && !_villager->isDead() && city().getVillager(_villager->id) == _villager &&
           city().cityDef.getUnit(building());
}

void CityConfirmScreen::onMovieLoaded() {
    _window = _movie;
    _villager = city().getVillager(params<CreationParams>().villager);
    // Nothing is built in this case, not even the button. The next onUpdate() fails the same test
    // and destroys the screen before updateContent() could touch what is missing.
    if (!isPossible()) return;
    // The card needs a scene; without one the window opens without a card.
    if (City* scene = params<CreationParams>().city) {
        constexpr auto kShape = CityVillagerCard::SymbolType::MedShort;
        card = std::make_unique<CityVillagerCard>(CityVillagerCard::makeClip(kShape), kShape, *this, *scene);
        // Set before init(), so that the card already knows the expected health when it takes the
        // villager.
        card->greenHealth = futureHealth();
        card->init(_villager);
        if (const auto anchor = find(cardAnchor())) anchor->addChild(card->clip());
    }
    // The order matters: makeContent() creates the button that updateContent() then prices or
    // enables.
    makeContent();
    updateContent();
    openWindow(LocaleManager::text(header()));
}

void CityConfirmScreen::onUpdate(float dt) {
    if (!isPossible()) {
        destroyScreen();
        return;
    }
    updateContent();
    if (card) card->update(dt);
}

void CityConfirmScreen::confirm(const std::string& recipe) {
    // A second tap finds the screen destroyed and does not confirm twice.
    if (destroyed()) return;
    destroyScreen();
    if (const auto& confirmed = params<CreationParams>().onConfirm) confirmed(recipe);
}

void CityConfirmScreen::setTime(const MovieClipPtr& clip, std::int64_t seconds) {
    UIUtil::setUIText(clip, "time_left/time_left_text", UIUtil::formatCityHealingOrTrainingTime(seconds));
}

bool CityConfirmScreen::hasItems(const CostSet& cost) { return city().user->canAffordCostSet(cost, true); }

void CityConfirmScreen::tellMissingItems(const CostSet& cost, const std::string& task) {
    // The task is the start of the text keys: "training" gives "training_inventory_header" and
    // "training_inventory_body". The body names the count of the first item in the price only.
    ScreenManager::instance()->addScreenAtNav(
        PopupScreen::factory({.heading = LocaleManager::text(task + "_inventory_header"),
                              .body = LocaleManager::text(task + "_inventory_body", {{"cost", firstItem(cost).second}}),
                              .flags = PopupScreen::kShowOKButton}));
}

// ---- healing

std::shared_ptr<CityConfirmHealScreen> CityConfirmHealScreen::factory(City* city, const VillagerPtr& villager,
                                                                      const SGuid& building,
                                                                      std::function<void()> onConfirm) {
    // The shared callback takes a recipe, which healing does not have, so the wrapper drops it. It
    // calls onConfirm untested, so a callable one must be passed.
    return UIUtil::createScreen<CityConfirmHealScreen>(
        "UI/CS_ModalHealing.swf:ModalHealing", true,
        {.villager = villager->id,
         .building = building,
         .city = city,
         .onConfirm = [onConfirm = std::move(onConfirm)](const auto&) { onConfirm(); }});
}

// A better clinic needs less time than the usual one.
void CityConfirmHealScreen::makeContent() {
    UIUtil::setUIText(_movie, "time_left/time_title_text", LocaleManager::text("healing_duration"));
    _button =
        UIUtil::createButton(_movie, "heal_btn", LocaleManager::text("healing_confirm_btn"), [this] { confirm(); });
    _button->setCurrency(Button::Currency::CS);
}

void CityConfirmHealScreen::updateContent() {
    const Villager& patient = *villager();
    // Healing fills up to the maximum: with 85 of 120 health this shows "+35". As it is worked out
    // on each update, it follows the patient's health, as do time and price.
    UIUtil::setUIText(_window, "health_add_text", "+" + std::to_string(patient.maxHealth - patient.health));
    setTime(_window, cityDefs().getHealDuration(patient));
    CityWindows::showPrice(*_button, HealVillagerActivity::getHealingCost(patient));
}

// ---- training

std::shared_ptr<CityConfirmTrainScreen> CityConfirmTrainScreen::factory(City* city, const VillagerPtr& villager,
                                                                        const SGuid& building,
                                                                        std::function<void()> onConfirm) {
    return UIUtil::createScreen<CityConfirmTrainScreen>(
        "UI/CS_ModalRankUp.swf:ModalRankUp", true,
        {.villager = villager->id,
         .building = building,
         .city = city,
         .onConfirm = [onConfirm = std::move(onConfirm)](const auto&) { onConfirm(); }});
}

void CityConfirmTrainScreen::makeContent() {
    constexpr int kMostStars = 6;
    const Villager& pupil = *villager();
    UIUtil::setUIText(_movie, "health_add_text", "+1");
    // Ranks count from zero, stars from one: a pupil of rank 2 is passed on as 3 stars now and 4
    // after training.
    GlobalUI::updateStars(find("stars"), pupil.rank + 1, pupil.rank + 2, kMostStars, true);
    // A villager without a definition, or with a rank that has none, gets no text about the
    // highest level.
    if (const VillagerDef::Rank* rank = pupil.def ? pupil.def->getRankDef(pupil.rank) : nullptr) {
        const VillagerDef::Rank* next = pupil.def->getRankDef(pupil.rank + 1);
        // Levels also count from zero, so a maxLevel of 9 is shown as 10. If there is no rank
        // above, the text gives the present limit alone.
        const auto most = [](const VillagerDef::Rank& of) { return std::to_string(of.maxLevel + 1); };
        UIUtil::setUIText(
            _movie, "max_level_text",
            next ? LocaleManager::text("max_level_delta", {{"current", most(*rank)}, {"next", most(*next)}})
                 : LocaleManager::text("Max_level", {{"current", most(*rank)}}));
    }

    const CostSet cost = TrainingActivity::getTrainingCost(pupil);
    // The second handler explains what is missing. It works out the cost anew at the tap, since
    // the pupil may have changed since the window was loaded.
    _button = UIUtil::createButton(
        _movie, "heal_btn", LocaleManager::text("training_confirm_btn"), [this] { confirm(); },
        [this] { tellMissingItems(TrainingActivity::getTrainingCost(*villager()), "training"); });
    const auto [item, count] = firstItem(cost);
    // Coins come first: if the price has any, the button shows the price in coins. Otherwise it
    // shows count and icon of the first item, and for an empty price neither.
    if (CityWindows::coins(cost) > 0) {
        _button->setCurrency(Button::Currency::CS);
        CityWindows::showPrice(*_button, cost);
    } else if (!item.empty()) {
        _button->setPrice(count);
        if (const auto def = InventoryDefs::instance()->getItemDef(item))
            _button->setIcon(IconHelper::getItemIcon(def->itemName));
    }
}

void CityConfirmTrainScreen::updateContent() {
    // Not null here: both callers have just passed isPossible().
    const CityUnitPtr school = city().cityDef.getUnit(building());
    if (school->unitType) setTime(_window, CityDefs::getTrainDuration(*villager(), *school->unitType));
    // Checked on each update, so the button follows the inventory while the window is open.
    _button->setEnabled(hasItems(TrainingActivity::getTrainingCost(*villager())));
}

// ---- recycling

std::shared_ptr<CityConfirmRecyclingScreen>
CityConfirmRecyclingScreen::factory(City* city, const VillagerPtr& villager, const SGuid& building,
                                    std::function<void(const std::string& recipe)> onConfirm) {
    // The callback goes through unwrapped, as the opener needs the id of the chosen recipe.
    return UIUtil::createScreen<CityConfirmRecyclingScreen>(
        "UI/CS_ModalRecycling.swf:ModalRecycling", true,
        {.villager = villager->id, .building = building, .city = city, .onConfirm = std::move(onConfirm)});
}

void CityConfirmRecyclingScreen::makeContent() {
    UIUtil::setUIText(_movie, "luck_bonus_txt", LocaleManager::text("recycling_stat_bonus_title"));
    constexpr int kMostStats = 4;
    const auto& stats = cityDefs().villagerStats;
    // If luck is not among the stats, the search ends at the size of the list. That, or a place
    // beyond the first four, falls back to stat 0: luck at index 5 of 6 shows the first stat
    // instead.
    const int luck = int(std::ranges::find(stats, cityDefs().luckStat) - stats.begin());
    VillagerScreenUtil::updateStats(villager(), find("stat0"),
                                    luck < std::min(int(stats.size()), kMostStats) ? luck : 0);
    _scrollArea = std::make_unique<ScrollAreaMultiPool>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    // The item type is registered before items of it are added. Each entry carries a pointer to
    // its recipe, and the handler fills a clip from it.
    _scrollArea->registerItemType<const RecyclingDef*>(
        ScrollContent::RecyclingItem, "UI/CS_ModalRecycling.swf:RecyclingItem",
        [this](const MovieClipPtr& clip, const RecyclingDef* recipe, int) { showRecipe(clip, *recipe); });
    // Only recipes that the city can recycle are listed. The entries point into recyclingDefs,
    // which must therefore stay in place while the window is open.
    for (const auto& [id, recipe] : cityDefs().recyclingDefs)
        if (city().canRecycleRecipe(recipe))
            _scrollArea->addItemEnd(ScrollContent::RecyclingItem, static_cast<const RecyclingDef*>(&recipe));
    _scrollArea->setEnabled(true);
}

void CityConfirmRecyclingScreen::onUpdate(float dt) {
    CityConfirmScreen::onUpdate(dt);
    // The base may just have destroyed the screen. If loading stopped early there is no scroll
    // area, and this test also keeps that case away from it.
    if (!destroyed()) _scrollArea->onUpdate(dt);
}

void CityConfirmRecyclingScreen::showRecipe(const MovieClipPtr& clip, const RecyclingDef& recipe) {
    clip->name = recipe.name;
    UIUtil::setUIText(clip, "title_txt", LocaleManager::text(recipe.name));
    UIUtil::setUIText(clip, "desc_txt", LocaleManager::text(recipe.desc));
    UIUtil::setUIText(clip, "time_left/time_title_text", LocaleManager::text("recycling_duration"));
    // The duration depends on the villager as well as the recipe, and comes from the activity in
    // this building; without one the time is not written.
    if (const auto workshop = city().findActivityForUnit<RecyclingActivity>(building()))
        setTime(clip, workshop->getExpectedDuration(villager().get(), recipe.id));

    const auto chart = UIUtil::findUIElem<MovieClip>(clip, "parts_chart");
    // The chart has a frame for each number of parts: a recipe of three items goes to "parts_3".
    if (chart) chart->gotoAndStop("parts_" + std::to_string(recipe.cost.items->size()));
    CityWindows::showPicture(UIUtil::findUIElem<MovieClip>(chart, "part_primary/icn_part"),
                             "UI/Components_Global_Store.swf:" + recipe.icon);
    int place = 0;
    for (const auto& [id, needed] : *recipe.cost.items) {
        // The place moves on even when a part is skipped below, so the later items keep the slots
        // that match their order in the price.
        const auto part = UIUtil::findUIElem<MovieClip>(chart, "part_" + std::to_string(place++));
        const auto item = InventoryDefs::instance()->getItemDef(id);
        if (!part || !item) continue;
        GlobalUI::setGearSlotState(UIUtil::findUIElem<MovieClip>(part, "gear_slot/gear_slot"), nullptr,
                                   GlobalUI::GearSlotState::EQUIPPED, "UI/ComponentsGlobal.swf:" + item->icon.str(),
                                   item->rarity);
        // Shows what the inventory holds beside what the recipe needs, for example 2 of 5.
        UIUtil::setUIText(
            part, "partsnum_txt",
            LocaleManager::text("recycling_required_amount",
                                {{"current", city().inventory().getItemCount(item)}, {"required", needed}}));
    }

    // Both handlers hold the recipe by reference, which is the definition itself and not a copy.
    auto button = UIUtil::createButton(
        clip, "create_btn", LocaleManager::text("recycling_confirm_btn"), [this, &recipe] { confirm(recipe.id); },
        [&recipe] { tellMissingItems(recipe.cost, "recycling"); });
    button->setEnabled(hasItems(recipe.cost));
    // The button is owned by a local variable and would be destroyed on return, so it is handed
    // over here.
    UIUtil::keepButton(std::move(button));
}

} // namespace ZOL
