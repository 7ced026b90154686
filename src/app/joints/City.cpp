#include "app/Game.h"
#include "app/joints/Joints.h"
#include "battle/client/BattleScreen.h"
#include "city/activities/ActivityKinds.h"
#include "city/inventory/InventoryScreen.h"
#include "city/scene/CitySceneStart.h"
#include "city/screen/CityScreen.h"
#include "city/state/CityContext.h"
#include "city/state/CityDefs.h"
#include "city/state/CityLinks.h"
#include "city/state/CityStart.h"
#include "city/villagers/VillagerLinks.h"
#include "city/windows/MoraleScreen.h"
#include "hub/HubScreen.h"
#include "hub/NotificationManager.h"
#include "player/UserManager.h"
#include "quests/Quests.h"
#include "tutorials/TutorialLinks.h"
#include "tutorials/narrative/NarrativePopupScreen.h"
#include "tutorials/narrative/StoryScreen.h"
#include "ui/IconHelper.h"
#include "ui/ScreenManager.h"
#include "ui/UiEvents.h"

namespace ZOL::Joints {

namespace {

const CityContext* city() { return UserManager::user ? UserManager::user->cityContext.get() : nullptr; }

std::int64_t secondsUntil(NotificationManager::LocalNotificationId reminder) {
    using N = NotificationManager;
    if (!city()) return -1;
    switch (reminder) {
    case N::CITY_SCAVENGER_WILL_RETURN: return city()->getTimeToNextScavengingFinish();
    case N::CITY_RESEARCH_WILL_FINISH: return city()->getTimeToNextResearchFinish();
    case N::CITY_HEALING_WILL_FINISH: return city()->getTimeToNextHealingFinish();
    case N::CITY_TRAINING_WILL_FINISH: return city()->getTimeToNextTrainingFinish();
    case N::CITY_RECYCLING_WILL_FINISH: return city()->getTimeToNextRecyclingFinish();
    case N::CITY_DEFEND_START: return city()->getTimeToNextDefendStart();
    case N::CITY_DEFEND_FINISH: return city()->getTimeToNextDefendFinish();
    case N::CITY_RELIEF_START: return city()->getTimeToNextReliefStart();
    case N::CITY_RELIEF_FINISH: return city()->getTimeToNextReliefFinish();
    default: return -1;
    }
}

std::optional<MainHudTopWrapper::Morale> morale() {
    const CityDefs* defs = CityDefs::instance();
    if (!city() || !defs) return std::nullopt;
    return MainHudTopWrapper::Morale{city()->morale(), defs->moraleForHappyIcon, defs->moraleForSadIcon};
}

CityScreen* cityScreen() { return ScreenManager::instance()->getFirstScreen<CityScreen>(); }

void fillCityTutorials() {
    CityScreen::addTutorialChecks();
    TutorialLinks::doPause.add([](bool pause) {
        City* scene = cityScreen() ? cityScreen()->getCity() : nullptr;
        if (!scene) return;
        for (const bool temporary : {false, true})
            for (DynamicUnit* unit : scene->getUnitsByClass<DynamicUnit>(temporary))
                pause ? unit->pauseAnimation() : unit->resumeAnimation();
    });
    TutorialLinks::placeInCity = [](const ASObject& step) -> std::optional<engine::Vector3> {
        const City* scene = cityScreen() ? cityScreen()->getCity() : nullptr;
        if (!scene) return std::nullopt;
        const CityUnit* unit = nullptr;
        if (step.hasOwnProperty("type"))
            unit = scene->getUnitByType(step.get("type").ToString(), step.tryGet("temporary", false));
        else if (step.hasOwnProperty("id"))
            unit = scene->getUnit(step.get("id").ToString());
        return unit ? std::optional(unit->worldPosition) : std::nullopt;
    };
}

// What the villagers' screens ask of the city's screen.
void fillVillagers() {
    VillagerLinks::askForTask = [](const SGuid& building, const VillagerPtr& villager, const auto& refuse,
                                   const auto& onYes) {
        CityScreen* screen = cityScreen();
        return screen ? screen->askForTask(building, villager, refuse, onYes) : nullptr;
    };
    VillagerLinks::chooseGear = [](BaseScreen& parent, City&, const VillagerPtr& villager, int slot,
                                   const auto& equip) {
        parent.addChild(InventoryScreen::factoryToEquip(villager, slot, equip));
    };
    VillagerLinks::showRewards = [](const RewardSummary& rewards) {
        if (CityScreen* screen = cityScreen()) screen->showRewards(rewards);
    };
    VillagerLinks::flagInventoryFullCheck = CityScreen::flagInventoryFullCheck;
    VillagerLinks::spawnCollectionIcon = [](const std::string& currency, std::int64_t amount) {
        if (CityScreen* screen = cityScreen()) screen->collectAtFinger(currency, amount);
    };
}

// What the city's state asks of screens, reminders and quests.
void fillLinks() {
    CityLinks::rescheduleReminder = [](int reminder) {
        NotificationManager::instance()->scheduleLocalNotification(reminder, true);
    };
    CityLinks::playSound = [](const std::string& sound) { UiEvents::playSound(sound); };
    CityLinks::hasCompletedQuest = [](const std::string& id) {
        return UserManager::user->quests->hasCompletedQuest(id);
    };
    CityLinks::unfinishedCityQuests = [] { return UserManager::user->quests->countCityStory(false); };
    CityLinks::collectableCityQuests = [] { return UserManager::user->quests->countCityStory(true); };
    CityLinks::updateQuests = [](const ArrayRef& groups) {
        if (groups) UserManager::user->quests->updateQuestGroups(*groups, true);
    };
    CityLinks::questProgress = [](const std::string& stat) { UserManager::user->quests->localQuestUpdated(stat); };
}

void fillIcons() {
    IconHelper::lookOfResource = [](std::string_view id) {
        const ResourceDef* resource = cityDefs().resourceDefs.find(id);
        return resource ? IconHelper::Look{.icon = resource->icon,
                                           .name = resource->name,
                                           .unitScale = cityDefs().resourceUnitScale}
                        : IconHelper::Look();
    };
    IconHelper::lookOfVillager = [](std::string_view id) {
        const VillagerPresetDef* villager = cityDefs().getVillagerPresetDef(id);
        return villager ? IconHelper::Look{.icon = villager->icon,
                                           .name = std::string(id),
                                           .rarity = villager->rarity,
                                           .rank = villager->rank}
                        : IconHelper::Look();
    };
}

} // namespace

void fillCity() {
    Game::makeManagers.add([](ClientCore::Globals& globals) {
        globals.createSingleton<CityDefs>();
        globals.createSingleton<ActivityDefs>();
    });
    connectCity();
    CityScene::connect();
    CityScene::registerComponents();
    CityScene::tellsStory = [] {
        const ScreenManager& screens = *ScreenManager::instance();
        return screens.getFirstScreen<NarrativePopupScreen>() || screens.getFirstScreen<StoryScreen>();
    };
    NotificationManager::secondsUntilCityEvent = secondsUntil;
    MainHudTopWrapper::morale = morale;

    HubScreen::openVillage = [](const HubScreen::Opening& opening) {
        return CityScreen::factory(opening.previous, opening.data);
    };
    CityScreen::fightAttack = [](const std::string& mission) {
        BattleScreen::open({.campaignMissionID = Text(mission)});
    };
    HubScreen::pressCityAgain = [](HubScreen& hub) {
        CityScreen* screen = hub.getFirstChild<CityScreen>();
        if (screen) screen->onHubPress();
        return screen != nullptr;
    };
    fillLinks();
    fillIcons();
    fillVillagers();
    fillCityTutorials();
    MainHudTopWrapper::openMorale = [](BaseScreen& parent) { parent.addChild(MoraleScreen::factory()); };
}

} // namespace ZOL::Joints
