#include "city/villagers/WorkerInfoScreen.h"

#include "cards/screens/ItemSelectionScreen.h"
#include "city/activities/VillagerTasks.h"
#include "city/portraits/VillagerScreenUtil.h"
#include "city/scene/BuildingUnit.h"
#include "city/state/CityContext.h"
#include "core/Culture.h"
#include "platform/movie/TextField.h"
#include "player/Inventory.h"
#include "player/UserManager.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(WorkerInfoScreen);

using movie::MovieClip;

namespace {

constexpr movie::Color kQuiet{0.66f, 0.72f, 0.76f, 1};

std::string of(std::int64_t whole) { return "/" + Culture::number(whole); }

} // namespace

std::shared_ptr<WorkerInfoScreen> WorkerInfoScreen::factory(City& city, const VillagerPtr& villager,
                                                            onCloseCallback closeCallback,
                                                            std::function<void()> onDismiss) {
    return UIUtil::createScreen<WorkerInfoScreen>("UI/ModalWorker.swf:WorkerModal", true,
                                                  {.city = &city,
                                                   .villager = villager,
                                                   .closeCallback = std::move(closeCallback),
                                                   .onDismiss = std::move(onDismiss)});
}

void WorkerInfoScreen::onMovieLoaded() {
    _villager = params<WorkerInfoCreateParams>().villager;
    _hiddenHud.emplace();
    listen(true);
    makeButtons();
    _toolTip = std::make_unique<Tooltip>(*this);
    _toolTip->centerX = true;
    GlobalUI::setRarity(find("rarity_bg"), _villager->rarity);
    GlobalUI::setVillagerRarityText(find("rankname"), _villager->rarity, cityDefs().getRarityLocale(_villager->rarity));

    const auto level = find("info/info_level/level_stats"), evolution = find("info/info_evo/evo_stats");
    UIUtil::setUIText(level, "txt", LocaleManager::text("card_info_level"));
    textLayoutLevel =
        UIFlexLayout::factoryNTextUnderText(level->child<movie::TextField>("level_txt"), UIFlexLayout::Alignment::Left,
                                            2, 0, UIFlexLayout::ItemAlignmentVertical::Bottom);
    textLayoutLevel.changeSize(0.6f, 1);
    textLayoutLevel.changeColor(kQuiet, 1);
    _xpBar.emplace(level, "xp_bar", [this](bool enabled) { enabled ? _onXPAddButtonPress() : tellWhyNoLetters(); });
    _dnaBar.emplace(evolution, "rank_bar",
                    [this](bool enabled) { enabled ? _onRankButtonPress() : tellWhyNoLetters(); });

    _updateHeader();
    _updateVillagerDesc();
    _updateStats();
    _updateVillagerButtonStates();
    _updateVillagerLevelInfo();
    _loadVillagerAnim();
}

void WorkerInfoScreen::makeButtons() {
    using Self = WorkerInfoScreen;
    const auto button = [this](const char* path, const char* label, void (Self::*press)(),
                               void (Self::*pressDisabled)() = nullptr) {
        return UIUtil::createButton(
            _movie, path, *label ? LocaleManager::text(label) : "", [this, press] { (this->*press)(); },
            [this, pressDisabled] {
                if (pressDisabled) (this->*pressDisabled)();
            });
    };
    _button = button("negative_btn", "", &Self::_onButtonClick, &Self::tellWhyStaying);
    _renameButton = button("header/btn_rename", "", &Self::_onRenameClick);
    _scavengeButton =
        button("scavenge_btn", "worker_scavenge_button_label", &Self::_onScavengeButtonPress, &Self::tellWhyNoTrip);
    _findButton = button("info/info_level/card_stats_btn", "find_button_label", &Self::_onFindClick);
    _trainButton =
        button("info/info_evo/card_evolve_btn", "train_button_label", &Self::_onTrainClick, &Self::tellWhyNoTraining);
    _gear = std::make_unique<VillagerGear>(*this, city(), _villager,
                                           std::vector{find("gear_primary_btn"), find("gear_secondary_btn")},
                                           [this] { _updateStats(); });
    find("vignette")->add("click", {this, &WorkerInfoScreen::onBackPressed});
    for (int i = 0; i < VillagerScreenUtil::kStats; ++i) {
        const std::string name = "stat" + std::to_string(i);
        find(name)->add("mouseDown", movie::Listener(life(), [this, name] {
                            _toolTip->setTarget(find(name), "tooltip_title_" + name, "tooltip_body_" + name);
                        }));
    }
}

void WorkerInfoScreen::listen(bool isOn) {
    const auto died = &WorkerInfoScreen::_onVillagerDead;
    isOn ? context().addEventListener(CityEvent::VILLAGER_DEAD, this, died)
         : context().removeEventListener(CityEvent::VILLAGER_DEAD, this, died);
}

void WorkerInfoScreen::onUpdate(float dt) {
    if (!VillagerScreenUtil::isInCity(*_villager)) return leave();
    if (_timeUntilNextConsume > 0 && (_timeUntilNextConsume -= dt) <= 0) {
        _doBatchedConsume();
        _updateStats();
    }
    _updateVillagerButtonStates();
    _updateVillagerLevelInfo();
    VillagerScreenUtil::updateHealth(_villager, find("health"));
    if (_model) _model->update(dt);
}

void WorkerInfoScreen::onDestroy() {
    _doBatchedConsume();
    listen(false);
    _toolTip = nullptr;
    _model = nullptr;
    _hiddenHud.reset();
    if (const auto& closed = params<WorkerInfoCreateParams>().closeCallback) closed();
}

void WorkerInfoScreen::onNavFocusAdded() {
    MainHudTopWrapper::show(*this, HubLoop::City, {.mode = MainHudTop::Mode::SUB_SML});
}

void WorkerInfoScreen::onNavFocusRemoved() { _doBatchedConsume(); }

// A trip has begun there, or he wears something else.
void WorkerInfoScreen::onChildDestroyed(BaseScreen&) {
    if (destroyed()) return;
    _updateHeader();
    _updateStats();
    _gear->update();
    if (!_model) _loadVillagerAnim();
}

// ---- who he is

void WorkerInfoScreen::_updateHeader() {
    const auto header = find("header");
    const CityUnitDef* work = _villager->unitType;
    const auto* lookout = city().getScavengingBuilding();
    if (!work && lookout && context().activities[_villager->activity]) work = lookout->unitDef; // he is out searching
    const ResourceDef* resource = work ? cityDefs().resourceDefs.find(work->resourceFocus) : nullptr;
    UIUtil::setUIVisible(header, "resource_icon", resource);
    VillagerScreenUtil::showIcon(header->find<MovieClip>("resource_icon/icon_anchor"), resource ? resource->icon : "");
    UIUtil::setUIText(header, "card_name_text", _villager->name);
    UIUtil::setUIText(header, "card_assign_text",
                      LocaleManager::text(_villager->gateUnit ? "assigned_at_gate"
                                          : work              ? work->name
                                                              : "unassigned_text"));
    for (const char* arrow : {"button_arrow_prev", "button_arrow_next"}) UIUtil::setUIVisible(header, arrow, false);
    _renameButton->setVisible(!_villager->gateUnit);
}

void WorkerInfoScreen::_updateVillagerDesc() {
    std::string story, age, job;
    for (const std::string& line : _villager->bioList) story += LocaleManager::text(line) + " ";
    if (!_villager->bioList.empty()) {
        age = LocaleManager::text("worker_age_field", {{"age", _villager->age}});
        job = LocaleManager::text("worker_occupation_field", {{"job", LocaleManager::text(_villager->occupation)}});
    }
    UIUtil::setUITextMultiline(_movie, "description_text", true);
    UIUtil::setUIText(_movie, "description_text", story);
    UIUtil::setUIText(_movie, "age_text", age);
    UIUtil::setUIText(_movie, "job_text", job);
}

void WorkerInfoScreen::_updateStats() {
    for (int i = 0; i < VillagerScreenUtil::kStats; ++i)
        VillagerScreenUtil::updateStats(_villager, find("stat" + std::to_string(i)), i);
}

void WorkerInfoScreen::_loadVillagerAnim() {
    _model = VillagerScreenUtil::loadVillagerModel(city(), *_villager, find("card_anchor"), "withFeet");
}

// ---- level and rank

void WorkerInfoScreen::_updateVillagerLevelInfo() {
    if (!_villager->def) return;
    textLayoutLevel.changeText(std::to_string(_villager->level + 1), 0);
    textLayoutLevel.changeText(of(_villager->def->getMaxLevelForTraining(_villager->rank) + 1), 1);
    VillagerScreenUtil::updateStars(find("info/info_evo/evo_stats/evo_stars"), _villager->rank + 1);
    updateXPBar();
    updateRankBar();
}

void WorkerInfoScreen::updateXPBar() {
    ProgressBar& bar = _xpBar->bar();
    if (_villager->level == _villager->def->getMaxLevel()) {
        bar.setTextA(LocaleManager::text("max_level_text"));
        bar.setTextB("");
        bar.setAmountNormalised(1);
        return;
    }
    const std::int64_t from = _villager->def->getXPForLevel(_villager->level),
                       to = _villager->def->getXPForLevel(_villager->level + 1),
                       gained = std::max<std::int64_t>(0, context().getVillagerXP(*_villager) - from);
    const bool isKnown = from != -1 && to != -1 && from != to;
    bar.setTextA(Culture::number(gained));
    bar.setTextB(of(to - from));
    bar.setAmountNormalised(isKnown ? float(gained) / float(to - from) : 0);
}

std::string WorkerInfoScreen::manualForNextRank() const {
    const bool isNeeded = _villager->def && _villager->def->getManualsRequiredForTrainLevel(_villager->rank) > 0;
    if (!isNeeded || !_villager->archetype || _villager->archetype->stat.empty()) return {};
    return cityDefs().trainingManual[_villager->archetype->stat.front()];
}

// Manuals for the next rank; without need of any, the levels of this one.
void WorkerInfoScreen::updateRankBar() {
    std::int64_t there = _villager->level + 1, needed = _villager->def->getMaxLevelForTraining(_villager->rank) + 1;
    const std::string manual = manualForNextRank();
    if (!manual.empty()) {
        there = context().inventory().getItemCount(manual);
        needed = _villager->def->getManualsRequiredForTrainLevel(_villager->rank);
    }
    _dnaBar->bar().setTextA(std::to_string(there));
    _dnaBar->bar().setTextB(of(needed));
    _dnaBar->bar().setAmountNormalised(float(there) / float(needed));
    if (_currentManualItem == manual) return;
    _currentManualItem = manual;
    const auto slot = find("info/info_evo/evo_stats/training_icon");
    slot->removeAllChildren(); // also what the movie shows there
    if (!manual.empty()) GlobalUI::putIcon(slot, IconHelper::getItemIcon(manual, "Reward04_shared"));
}

// ---- buttons

void WorkerInfoScreen::_updateVillagerButtonStates() {
    _setButtonState(_calculateButtonState());
    if (_buttonState != ButtonState::DISABLED) _button->setEnabled(!context().hasBlockMode());

    const bool isAway = whyAway();
    _trainButton->setEnabled(!isAway && _canStartTraining());
    const bool learns = !isAway && !isMaxLevel();
    _xpBar->button().setEnabled(learns);
    _xpBar->button().setCtaState(learns && ItemSelectionScreen::hasConsumableItems(cityDefs().xpItems)
                                     ? Button::CtaState::ANIMATED
                                     : Button::CtaState::INIT);
    _dnaBar->button().setEnabled(!isAway && !manualForNextRank().empty()); // it tells where manuals are found
    _scavengeButton->setEnabled(!isAway && city().getScavengingBuilding());
}

bool WorkerInfoScreen::isMaxLevel() const {
    return _villager->def && _villager->level == _villager->def->getMaxLevelForTraining(_villager->rank);
}

const char* WorkerInfoScreen::whyAway() const {
    const ActivityPtr& activity = context().activities[_villager->activity];
    if (_villager->gateUnit) return "city_error_villager_gate";
    if (_villager->isDead()) return "city_error_villager_dead";
    const bool isBusy = std::dynamic_pointer_cast<ScavengeActivity>(activity) ||
                        std::dynamic_pointer_cast<AssignActionActivity>(activity);
    return isBusy ? "city_error_villager_busy" : nullptr;
}

WorkerInfoScreen::ButtonState WorkerInfoScreen::_calculateButtonState() const {
    const auto hasCookie = [](const std::string& cookie) { return UserManager::user->hasCookie(cookie); };
    if (!cityDefs().dismissCookies.empty() && std::ranges::none_of(cityDefs().dismissCookies, hasCookie))
        return ButtonState::DISABLED;
    if (_villager->isDead()) return ButtonState::DEAD;
    const bool mayLeave =
        context().canUnassignVillager(_villager.get(), true) || !context().villagerIsBusy(_villager.get(), true);
    return mayLeave ? ButtonState::DISMISS : ButtonState::DISABLED;
}

void WorkerInfoScreen::_setButtonState(ButtonState state) {
    if (state == _buttonState) return;
    _buttonState = state;
    _button->setText(LocaleManager::text(state == ButtonState::DISABLED ? "worker_info_working"
                                         : state == ButtonState::DEAD   ? "worker_info_confirm_death"
                                         : _villager->gateUnit          ? "worker_info_reject"
                                                                        : "worker_info_dismiss"));
    _button->setEnabled(state != ButtonState::DISABLED);
}

bool WorkerInfoScreen::_canStartTraining() const {
    return _villager->canTrain() && context().user->canAffordCostSet(_villager->getTrainingCost(), true) &&
           findFreeTrainingBuilding(true);
}

BuildingUnit* WorkerInfoScreen::findFreeTrainingBuilding(bool powered) const {
    for (const auto& building : city().buildings)
        if (building && building->unitDef->hasSubType(CityUnitDef::kType_Training) && !building->temporary &&
            context().findActivityForUnit<TrainingActivity>(building->unitGUID) && // it stands
            std::ssize(building->villagers) < building->unitDef->maxVillagers && (building->powered() || !powered))
            return building;
    return nullptr;
}

} // namespace ZOL
