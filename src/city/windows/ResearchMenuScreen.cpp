#include "city/windows/ResearchMenuScreen.h"

#include "city/windows/CityWindows.h"
#include "core/Reflect.h"
#include "net/ServerClock.h"
#include "store/CurrencyConfirmScreen.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ResearchMenuScreen);
DESCRIBE(ResearchMenuScreen::ResearchMenuScreenCreateParams, FIELD(unit));

using CityWindows::city;
using movie::MovieClip;

namespace {

constexpr const char* kLockedIcon = "IconBuildingLocked_shared";

std::string text(std::string_view key, const char* placeholder, const Value& value) {
    return LocaleManager::text(key, {{placeholder, value}});
}

// The part of a row that shows a step; null for levels that have none.
const char* placeOf(std::int32_t level) {
    constexpr std::int32_t kFirstResearch = 2, kSecondResearch = 3;
    return level == kFirstResearch    ? "research_nextlevel"
           : level == kSecondResearch ? "research_nextlevellocked"
                                      : nullptr;
}

// What keeps a research from beginning, as its text's key ends.
const char* nameOf(CityActionResult refusal) {
    switch (refusal) {
    case CityActionResult::PopulationLow: return "PopulationLow";
    case CityActionResult::AlreadyResearched: return "AlreadyResearched";
    case CityActionResult::UnitBusy: return "UnitBusy";
    case CityActionResult::NeedResearch: return "NeedResearch";
    default: return "InvalidUnit";
    }
}

} // namespace

std::shared_ptr<ResearchMenuScreen> ResearchMenuScreen::factory(const SGuid& unit) {
    return UIUtil::createScreen<ResearchMenuScreen>("UI/CS_ResearchMenu.swf:ResearchMenu", true, {.unit = unit});
}

void ResearchMenuScreen::onMovieLoaded() {
    _scrollArea = std::make_unique<ScrollAreaMultiPool>(find("anim/scroll"), ScrollArea::Direction::VERTICAL,
                                                        ScrollListLayout{.endPadding = 100});
    _scrollArea->registerItemType<ResearchObj>(
        ScrollContent::ResearchItem, "UI/CS_ResearchMenu.swf:ResearchItem",
        [this](const MovieClipPtr& clip, const ResearchObj& chain, int) { _renderResearchItem(clip, chain); });
    _scrollArea->registerItemType<std::shared_ptr<ResearchActivity>>(
        ScrollContent::ResearchProgress, "UI/CS_ResearchMenu.swf:Research_Subheader_Inprogress",
        [this](const MovieClipPtr& clip, const auto&, int) { _renderProgressItem(clip); });
    refresh();
    _scrollArea->setEnabled(true);
    openWindow(LocaleManager::text("research_hdr"));
}

void ResearchMenuScreen::onNavFocusAdded() {
    showScreen(true);
    MainHudTopWrapper::show(*this, HubLoop::City, {.pveEnergy = true});
}

void ResearchMenuScreen::onBackPressed() {
    TemplateModalScreen::onBackPressed();
    destroyScreen();
}

void ResearchMenuScreen::onUpdate(float dt) {
    if (!city().cityDef.getUnit(unit())) {
        destroyScreen();
        return;
    }
    if (ServerClock::getOffsetNowFrame() != _refreshedAt) refresh();
    _scrollArea->onUpdate(dt);
}

// ---- the list

// In the data a chain's start comes before the steps that need it. Kinds that the city can't build yet aren't shown.
std::vector<ResearchMenuScreen::ResearchObj> ResearchMenuScreen::availableChains() {
    const CityDefs& defs = cityDefs();
    std::vector<ResearchObj> chains;
    for (const auto& [id, def] : defs.researchDefs) {
        if (def.reqResearch.empty() || chains.empty()) chains.emplace_back();
        chains.back().push_back(&def);
    }
    std::erase_if(chains, [&](const ResearchObj& chain) {
        const CityUnitDef* building = defs.getUnitDef(chain.front()->type, 0);
        return building && building->reqVillagers > city().cityData.maxVillagerCount;
    });
    std::ranges::stable_sort(chains, {}, [](const ResearchObj& chain) { return chain.front()->sort; });
    return chains;
}

void ResearchMenuScreen::refresh() {
    _refreshedAt = ServerClock::getOffsetNowFrame();
    auto activity = city().findActivityForUnit<ResearchActivity>(unit());
    auto chains = availableChains();
    if (_research.empty() || activity != _activity || chains != _research) {
        _activity = std::move(activity);
        _research = std::move(chains);
        populateScrollArea();
    }
    for (const auto& [clip, row] : _activeItems) updateSubObjects(row);
    _updateProgressClip();
}

void ResearchMenuScreen::populateScrollArea() {
    _rushButton.reset();
    _progressClip.reset();
    _activeItems.clear();
    _scrollArea->clear();
    if (_activity) _scrollArea->addItemEnd(ScrollContent::ResearchProgress, _activity);
    for (const ResearchObj& chain : _research) _scrollArea->addItemEnd(ScrollContent::ResearchItem, chain);
}

// ---- a row

void ResearchMenuScreen::_renderResearchItem(const MovieClipPtr& clip, const ResearchObj& chain) {
    ResearchItem& row = _activeItems[clip];
    if (row.initialDef != chain.front()) {
        row = {}; // its buttons go before others take their clips
        row = makeRow(clip, chain);
    }
    updateSubObjects(row);
}

ResearchMenuScreen::ResearchItem ResearchMenuScreen::makeRow(const MovieClipPtr& clip, const ResearchObj& chain) {
    const MovieClipPtr building = UIUtil::findUIElem<MovieClip>(clip, "research_current");
    const CityUnitDef* def = cityDefs().getUnitDef(chain.front()->type, 0);
    UIUtil::setUIVisible(clip, "research_current", def);
    if (def) {
        clip->name = def->id;
        const auto slot = [&](const char* name) { return UIUtil::findUIElem<MovieClip>(building, name); };
        CityWindows::showCityIcon(slot("ref_icn"), chain.front()->buildingIcon);
        CityWindows::showCityIcon(slot("building_anchor"), def->icon);
        UIUtil::setUIText(building, "name_txt", LocaleManager::text(def->name));
        UIUtil::setUITextMultiline(building, "desc_txt", true);
        UIUtil::setUIText(building, "desc_txt", LocaleManager::text(def->desc));
        CityWindows::showMainStat(slot("type_icn"), UIUtil::findUIElem(building, "type_txt"), *def);
        if (const std::string& icon = chain.front()->typeIcon; !icon.empty())
            CityWindows::showSharedIcon(slot("type_icn"), icon);
    }

    ResearchItem row{chain.front()};
    for (const char* place : {placeOf(2), placeOf(3)}) UIUtil::setUIVisible(clip, place, false);
    for (const ResearchDef* step : chain) {
        const char* place = placeOf(step->level);
        const auto stepClip = place ? UIUtil::findUIElem<MovieClip>(clip, place) : nullptr;
        if (!stepClip) {
            Log::Error("Failed to find item clip for: " + step->id);
            continue;
        }
        stepClip->setVisible(true);
        stepClip->gotoAndStop("unlocked"); // has the buttons
        row.researchSubItems.push_back(
            {step, stepClip,
             UIUtil::createButton(
                 stepClip, "button_research", LocaleManager::text("research_begin"),
                 [this, step] { _startResearch(*step); }, [this, step] { _startResearch(*step); }), // it tells why not
             UIUtil::createButton(stepClip, "button_complete", LocaleManager::text("research_rush_action"),
                                  [this] { _fastCompleteResearch(); })});
        row.researchSubItems.back().researchBtn->setCurrency(Button::Currency::CS);
    }
    return row;
}

void ResearchMenuScreen::updateSubObjects(const ResearchItem& row) const {
    const bool isRunning = _activity && std::ranges::any_of(row.researchSubItems, [&](const ResearchSubItem& step) {
                               return step.def == _activity->researchDef;
                           });
    for (const ResearchSubItem& step : row.researchSubItems) updateLockState(step, isRunning);
}

void ResearchMenuScreen::updateLockState(const ResearchSubItem& step, bool isChainRunning) const {
    const ResearchDef& def = *step.def;
    const CityActionResult state = city().canBeginResearch(def, unit());
    const bool isRunning = _activity && _activity->researchDef == &def;
    const bool isLocked = state == CityActionResult::PopulationLow || state == CityActionResult::NeedResearch;
    const bool isDone = state == CityActionResult::AlreadyResearched;
    const auto show = [&](const char* part, bool visible) { UIUtil::setUIVisible(step.clip, part, visible); };
    const auto say = [&](const char* part, const std::string& words) { UIUtil::setUIText(step.clip, part, words); };

    step.clip->gotoAndStop(isLocked ? "locked" : "unlocked");
    show("lock", isLocked);
    show("lock_txt", isLocked);
    show("time_required", !isDone && !isRunning);
    show("time_left", isRunning);
    show("done", isDone);
    step.researchBtn->setVisible(!isDone && !isRunning);
    step.researchBtn->setEnabled(state == CityActionResult::Ok);
    step.completeBtn->setVisible(isRunning);

    // Somebody with enough people lacks the step before.
    say("lock_txt", state == CityActionResult::NeedResearch
                        ? LocaleManager::text("research_fail_NeedResearch")
                        : text("research_villagers_required", "villagers", def.reqVillagers));
    say("level_txt", isDone ? LocaleManager::text("research_unlocked")
                     : state == CityActionResult::UnitBusy && !isChainRunning
                         ? LocaleManager::text("research_busy")
                         : text("research_level_unlock", "level", def.level));
    UIUtil::setUITextMultiline(step.clip, "desc_txt", true);
    say("desc_txt", LocaleManager::text(def.desc));
    for (std::size_t i = 0; i < 2; i++) {
        const std::string stat = "stat_" + std::to_string(i), amount = stat + "_amount";
        const bool isThere = i < def.stats.size() && i < def.statValues.size();
        show(stat.c_str(), isThere);
        show(amount.c_str(), isThere);
        if (!isThere) continue;
        say(stat.c_str(), LocaleManager::text(def.stats[i]));
        say(amount.c_str(), text("research_value", "value", def.statValues[i]));
    }
    say("time_required/time_required_text", UIUtil::formatHMS(def.time));
    say("time_left/timeleft_title", LocaleManager::text("research_time_left"));
    if (isRunning) {
        say("time_left/timeleft_text", UIUtil::formatHMS(timeLeft()));
        CityWindows::showGemPrice(*step.completeBtn, _activity->getRushCost());
    }
    CityWindows::showPrice(*step.researchBtn, def.cost);

    const CityUnitDef* opened = cityDefs().getUnitDef(def.id);
    CityWindows::showCityIcon(UIUtil::findUIElem<MovieClip>(step.clip, "building_anchor"), isLocked ? kLockedIcon
                                                                                           : opened ? opened->icon
                                                                                                    : "");
}

// ---- what is being researched

std::int64_t ResearchMenuScreen::timeLeft() const {
    return std::max<std::int64_t>(0, _activity->getFinishTimeSecs() - ServerClock::getOffsetNowFrame());
}

void ResearchMenuScreen::_renderProgressItem(const MovieClipPtr& clip) {
    if (clip != _progressClip) {
        _progressClip = clip;
        _rushButton = UIUtil::createButton(clip, "button_completenow", LocaleManager::text("research_rush_action"),
                                           [this] { _fastCompleteResearch(); });
    }
    _updateProgressClip();
}

void ResearchMenuScreen::_updateProgressClip() {
    if (!_progressClip || !_activity || !_activity->researchDef) return;
    const ResearchDef& def = *_activity->researchDef;
    const auto say = [this](const char* part, const std::string& words) {
        UIUtil::setUIText(_progressClip, part, words);
    };
    const float duration = float(std::max<std::int64_t>(1, _activity->getDurationSecs()));
    UIUtil::setProgressBar(UIUtil::findUIElem<MovieClip>(_progressClip, "timer_progressbar"),
                           1 - float(timeLeft()) / duration);
    say("name_txt", LocaleManager::text(def.name));
    say("time_txt", UIUtil::formatHMS(timeLeft()));
    say("completenow_txt", LocaleManager::text("research_complete_now"));
    say("level_txt", text("research_progress_level", "level", def.level));
    CityWindows::showGemPrice(*_rushButton, _activity->getRushCost());
}

// ---- what the player does

void ResearchMenuScreen::_startResearch(const ResearchDef& def) {
    _scrollArea->dragEnd();
    city()
        .beginResearch(def, unit())
        ->then(whileAlive(this, [this] { _refreshedAt = 0; }), whileAlive(this, [](Value refusal) {
                   const bool isToBeTold =
                       refusal.is<CityActionResult>() && refusal.as<CityActionResult>() != CityActionResult::CostFailed;
                   if (isToBeTold)
                       PopupScreen::showMessage(
                           LocaleManager::text("research_fail_header"),
                           LocaleManager::text("research_fail_" + std::string(nameOf(refusal.as<CityActionResult>()))),
                           {}, PopupScreen::kShowOKButton);
               }));
}

void ResearchMenuScreen::_fastCompleteResearch() {
    if (!_activity) return;
    _scrollArea->dragEnd();
    const CostSet cost = _activity->getRushCost();
    const std::int64_t gems = CityWindows::gems(cost);
    ScreenManager::instance()->addScreenAtRoot(CurrencyConfirmScreen::factory(
        {.heading = LocaleManager::text("research_rush_header"),
         .body = text("research_rush_body", "cost", gems),
         .buttons = CurrencyConfirmScreen::OkHC | CurrencyConfirmScreen::Close,
         .currencyTitle = LocaleManager::text("research_rush_action"),
         .currencyAmount = gems,
         .onYes = whileAlive(this, [this, activity = _activity, cost] { _onResearchRushConfirm(activity, cost); })}));
}

// It may have ended while the player was asked.
void ResearchMenuScreen::_onResearchRushConfirm(const std::shared_ptr<ResearchActivity>& activity,
                                                const CostSet& cost) {
    if (activity != city().findActivityForUnit<ResearchActivity>(unit())) return;
    const CostSet price = CityWindows::cheaper(cost, activity->getRushCost());
    activity->complete(ServerClock::getOffsetNowFrame(), &price)->done(whileAlive(this, [this] { _refreshedAt = 0; }));
}

} // namespace ZOL
