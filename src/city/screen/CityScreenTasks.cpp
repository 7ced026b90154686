// What buildings make and what villagers do in them: collecting it, and having it at once.
#include "cards/info/UpgradeScreens.h"
#include "city/activities/ActionActivities.h"
#include "city/activities/GenerationActivity.h"
#include "city/activities/VillagerTasks.h"
#include "city/defs/CityRules.h"
#include "city/portraits/VillagerScreenUtil.h"
#include "city/scene/BuildingUnit.h"
#include "city/screen/CityScreen.h"
#include "city/state/CityContext.h"
#include "city/windows/CityConfirmRushScreen.h"
#include "city/windows/CityConfirmScreens.h"
#include "city/windows/CityWindows.h"
#include "core/Log.h"
#include "net/ServerClock.h"
#include "store/CurrencyConfirmScreen.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using CityWindows::gems;
using TaskPtr = std::shared_ptr<AssignActionActivity>;

namespace {

struct TaskWords {
    const char *texts, *sound;
};
TaskWords wordsOf(const AssignActionActivity& task) {
    if (dynamic_cast<const HealVillagerActivity*>(&task)) return {"healing", "kCityCollectHealing"};
    if (dynamic_cast<const TrainingActivity*>(&task)) return {"training", "kCityCollectTraining"};
    return {"recycling", "kCityCollectRecycling"};
}

StatMap statsBeforeLesson(const Villager& villager) {
    StatMap base = villager.baseStats;
    if (villager.def)
        for (const auto& [stat, bonus] : villager.def->calculateTrainingBonus(villager.rank - 1, villager.archetype))
            base.put(stat, base[stat] - bonus);
    return CityRules::evaluateStats(cityDefs(), villager.def, villager.archetype, villager.level, base, villager.slots)
        .stats;
}

ScreenPtr askForGems(const std::string& texts, const CostSet& cost, std::function<void()> onYes) {
    return CurrencyConfirmScreen::factory(
        {.heading = LocaleManager::text(texts + "_rush_header"),
         .body = LocaleManager::text(texts + "_rush_body", {{"cost", std::to_string(gems(cost))}}),
         .buttons = CurrencyConfirmScreen::OkHC | CurrencyConfirmScreen::Close,
         .currencyTitle = LocaleManager::text(texts + "_rush_action"),
         .currencyAmount = gems(cost),
         .onYes = std::move(onYes)});
}

} // namespace

// ---- production: it can be had at once, at a risk for those who work there

// What is ready stays in its building until there is room for it.
bool CityScreen::isWaitingForRoom(const CityUnit& building) const {
    const auto production = _context->findActivityForUnit<GenerationActivity>(building.unitGUID);
    return production && production->canCompleteAction(ServerClock::getOffsetNowFrame(), true) &&
           !production->hasRoom();
}

// Or until the player gives it up for the coins that his people find beside it.
void CityScreen::_onCollectGeneration(CityUnit& building) {
    if (!isWaitingForRoom(building)) return void(_city->preSelectUnit(building));
    UIUtil::ConfirmationPanel(
        this, LocaleManager::text("city_stores_full"), LocaleManager::text("city_stores_full_body"),
        whileAlive(this, [this, id = building.unitGUID] {
            auto* asked = _city->getUnitOfType<BuildingUnit>(id);
            if (const auto production = _context->findActivityForUnit<GenerationActivity>(id); asked && production)
                asked->collect(*production);
        }));
}

void CityScreen::onRushButtonPress() {
    if (!_selectedUnit || refuseWhileBlocked()) return;
    const auto production = _context->findActivityForUnit<GenerationActivity>(_selectedUnit->unitGUID);
    if (!production) return;
    if (production->getProductionTimeLeft() == 0) return _onCollectGeneration(*_selectedUnit);
    if (!production->hasRoom()) return refuse(LocaleManager::text("city_stores_full"));
    const std::int32_t risk = std::min(100, production->getRushFailProbability(ServerClock::getOffsetNowFrame()));
    std::vector<CityConfirmRushScreen::RewardItem> rewards{
        {risk * _selectedUnit->unitDef->currencyBonusMultiplier, "IconSC_CS_shared"},
        {production->getRushXP(risk), "IconXP_shared"}};
    addChild(CityConfirmRushScreen::factory(
        risk, std::move(rewards), whileAlive(this, [this, asked = _selectedUnit] {
            if (refuseWhileBlocked()) return;
            const auto found = asked ? _context->findActivityForUnit<GenerationActivity>(asked->unitGUID) : nullptr;
            if (!found) return;
            if (found->getProductionTimeLeft() == 0) return _onCollectGeneration(*asked); // no risk any more
            found->beginRush(ServerClock::getOffsetNowFrame());
        })));
}

void CityScreen::_onRushSuccess(ActivityEvent& evt) {
    if (const CityUnit* unit = _city->getUnit(evt.activity->unitGUID))
        addNotification(LocaleManager::text("rush_succeeded"), Tone::Good, unit);
}

void CityScreen::_onRushFail(ActivityEvent& evt) {
    if (const CityUnit* unit = _city->getUnit(evt.activity->unitGUID))
        addNotification(LocaleManager::text("rush_failed"), Tone::Bad, unit);
}

// ---- villagers' tasks, and research

void CityScreen::onTimeButtonPress() {
    if (!_selectedUnit) return;
    const SGuid id = _selectedUnit->unitGUID;
    if (const auto task = _context->findActivityForUnit<AssignActionActivity>(id)) {
        if (task->canCollect()) {
            _onAssignActivityCollected(task);
            _buildingInfo->setTarget(_contextUnit);
        } else if (task->isActive()) {
            offerRush(task);
        }
    }
    if (const auto research = _context->findActivityForUnit<ResearchActivity>(id)) offerResearchRush(research);
}

void CityScreen::offerRush(const TaskPtr& task) {
    const CostSet cost = task->getRushCost();
    addChild(askForGems(wordsOf(*task).texts, cost, whileAlive(this, [this, task, cost] { rush(task, cost); })));
}

// The server may still choose what comes out of it.
bool CityScreen::waitsForRewards(const TaskPtr& task, std::function<void()> goOn) {
    const auto recycling = std::dynamic_pointer_cast<RecyclingActivity>(task);
    if (!recycling || !recycling->waitingForRewards) return false;
    Log::Warn("Delaying user until we receive recycling rewards from server");
    UIUtil::showBusyCircle([recycling] { return !recycling->waitingForRewards; }, whileAlive(this, std::move(goOn)));
    return true;
}

void CityScreen::rush(const TaskPtr& task, const CostSet& cost) {
    if (!task->isActive() || task->canCollect()) return; // it has ended by itself
    if (waitsForRewards(task, [this, task, cost] { rush(task, cost); })) return;
    const VillagerPtr villager = task->getActiveVillager();
    task->rushCollectActivity(CityWindows::cheaper(cost, task->getRushCost()))
        ->done(whileAlive(this, [this, task, villager] { onCollected(*task, villager); }));
}

void CityScreen::_onAssignActivityCollected(const TaskPtr& task) {
    if (waitsForRewards(task, [this, task] { _onAssignActivityCollected(task); })) return;
    const VillagerPtr villager = task->getActiveVillager();
    if (task->collectActivity()) onCollected(*task, villager);
}

void CityScreen::onCollected(const AssignActionActivity& task, const VillagerPtr& villager) {
    playSound(wordsOf(task).sound);
    if (dynamic_cast<const TrainingActivity*>(&task) && villager) _onTrainingCollectInfo(villager);
}

void CityScreen::offerResearchRush(const std::shared_ptr<ResearchActivity>& research) {
    const CostSet cost = research->getRushCost();
    addChild(askForGems("research", cost, whileAlive(this, [this, research, cost] {
                            if (_context->findActivityForUnit<ResearchActivity>(research->unitGUID) != research) return;
                            const CostSet price = CityWindows::cheaper(cost, research->getRushCost());
                            research->complete(ServerClock::getOffsetNowFrame(), &price)->done(whileAlive(this, [this] {
                                _city->deselectUnit();
                            }));
                        })));
}

// ---- what has come out of it

void CityScreen::_onRecycled(VillagerActivityEvent& evt) {
    const auto recycling = std::dynamic_pointer_cast<RecyclingActivity>(evt.activity);
    if (recycling && recycling->currentRewards) showRewards(*recycling->currentRewards);
}

void CityScreen::_onResearched(ResearchEvent& evt) {
    _news->_queueNotification(cityDefs().researchCompletedAlert,
                              ASObject::make({{"name", LocaleManager::text(evt.research->name)}}));
}

// A villager has got another star: his card as it was, and as it is now.
void CityScreen::_onTrainingCollectInfo(const VillagerPtr& villager) {
    const StatMap before = statsBeforeLesson(*villager);
    const auto showCard = [this, villager](int stars, const StatMap& stats) {
        constexpr auto kLook = CityVillagerCard::SymbolType::MedShort;
        const MovieClipPtr clip = CityVillagerCard::makeClip(kLook);
        _trainedCards.push_back(std::make_unique<CityVillagerCard>(clip, kLook, *this, *_city));
        _trainedCards.back()->init(villager);
        VillagerScreenUtil::updateStars(UIUtil::findUIElem<movie::MovieClip>(clip, "stars"), stars);
        if (villager->archetype && !villager->archetype->stat.empty())
            UIUtil::setUIText(clip, "stat/statnum_txt", std::to_string(stats[villager->archetype->stat.front()]));
        return clip;
    };
    _trainedCards.clear();
    const auto data = std::make_shared<UpgradeScreenData>();
    data->_actionType = actionType::EVOLVE;
    data->_cardType = UpgradeScreenData::CardType::WORKER;
    data->_headerName = villager->name;
    data->_typeText = LocaleManager::text("training_citizen_type");
    data->_getClipBeforeUpgrade = [=] { return showCard(villager->rank, before); };
    data->_getClipAfterUpgrade = [=] { return showCard(villager->rank + 1, villager->stats); };
    data->_populateStats = [=](const MovieClipPtr& stats) {
        if (!villager->def) return CardUpgradeScreen::hideRows(stats, 0);
        int rows = 0;
        const auto show = [&](const std::string& name, int was, int is, const std::string& icon) {
            const auto row = UIUtil::findUIElem<movie::MovieClip>(stats, "stat" + std::to_string(rows));
            if (GlobalUI::setStatClip(row, name, std::to_string(was), std::to_string(is), icon, true)) rows++;
        };
        show(LocaleManager::text("villager_max_level"), villager->def->getMaxLevelForTraining(villager->rank - 1) + 1,
             villager->def->getMaxLevelForTraining(villager->rank) + 1, "");
        for (const std::string& id : cityDefs().villagerStats) {
            const StatDef* stat = cityDefs().getStatDef(id);
            show(LocaleManager::text("title_stat_" + id), before[id], villager->stats[id],
                 stat ? "UI/KestroComponents_shared.swf:" + stat->icon + "_shared" : "");
        }
        CardUpgradeScreen::hideRows(stats, rows);
    };
    addChild(CardUpgradeScreen::factory(data));
}

void CityScreen::showRewards(const RewardSummary& rewards) {
    if (const ScreenPtr summary = showRewardSummary(rewards)) addChild(summary);
}

// ---- begun by the player in a window

ScreenPtr CityScreen::askForTask(const SGuid& building, const VillagerPtr& villager,
                                 const std::function<void(const std::string& reason)>& refuse,
                                 std::function<void()> onYes) {
    const auto ask = [&](const std::string& reason, const auto& makeWindow) -> ScreenPtr {
        if (reason.empty()) return makeWindow();
        refuse(LocaleManager::text(reason));
        return nullptr;
    };
    City* city = _city.get();
    if (const auto healing = _context->findActivityForUnit<HealVillagerActivity>(building))
        return ask(healing->getHealingFailureReason(villager.get(), true), [&] {
            return CityConfirmHealScreen::factory(city, villager, building, whileAlive(this, [=, this] {
                                                      onYes();
                                                      onHealConfirm(healing, villager);
                                                  }));
        });
    if (const auto training = _context->findActivityForUnit<TrainingActivity>(building))
        return ask(training->getTrainingFailureReason(villager.get(), false), [&] {
            return CityConfirmTrainScreen::factory(city, villager, building, whileAlive(this, [=, this] {
                                                       onYes();
                                                       onTrainConfirm(training, villager);
                                                   }));
        });
    if (const auto recycling = _context->findActivityForUnit<RecyclingActivity>(building))
        return ask(recycling->getRecyclingFailureReason(villager.get(), "", false), [&] {
            return CityConfirmRecyclingScreen::factory(city, villager, building,
                                                       whileAlive(this, [=, this](const std::string& recipe) {
                                                           onYes();
                                                           onRecyclingConfirm(recycling, villager, recipe);
                                                       }));
        });
    return nullptr;
}

void CityScreen::onHealConfirm(const std::shared_ptr<HealVillagerActivity>& activity, const VillagerPtr& villager) {
    const std::string reason = activity->getHealingFailureReason(villager.get(), true);
    if (reason.empty())
        activity->startHealing(villager);
    else
        refuse(LocaleManager::text(reason), _city->getUnit(activity->unitGUID));
}

void CityScreen::onTrainConfirm(const std::shared_ptr<TrainingActivity>& activity, const VillagerPtr& villager) {
    const std::string reason = activity->getTrainingFailureReason(villager.get(), true);
    if (reason.empty())
        activity->startTraining(villager);
    else
        refuse(LocaleManager::text(reason), _city->getUnit(activity->unitGUID));
}

void CityScreen::onRecyclingConfirm(const std::shared_ptr<RecyclingActivity>& activity, const VillagerPtr& villager,
                                    const std::string& recyclingType) {
    const std::string reason = activity->getRecyclingFailureReason(villager.get(), recyclingType, true);
    if (reason.empty())
        activity->startRecycling(villager, recyclingType);
    else
        refuse(LocaleManager::text(reason), _city->getUnit(activity->unitGUID));
}

} // namespace ZOL
