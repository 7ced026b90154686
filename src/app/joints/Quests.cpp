#include "quests/Quests.h"
#include "app/joints/Joints.h"
#include "battle/campaign/CombatCampaignMapScreen.h"
#include "city/screen/CityScreen.h"
#include "city/state/CityContext.h"
#include "hub/GameServicesManager.h"
#include "hub/HubScreen.h"
#include "hub/NotificationManager.h"
#include "player/UserManager.h"
#include "quests/screens/QuestNotificationScreen.h"
#include "quests/screens/QuestRewards.h"
#include "quests/screens/QuestsScreen.h"
#include "store/screens/GachaScreen.h"
#include "ui/ScreenManager.h"

namespace ZOL::Joints {

namespace {

// The phone's own game service hears of those that have an achievement there.
void reportAchievements(const std::vector<QuestPtr>& changed) {
    std::vector<std::string> done, stepped;
    std::vector<int> steps;
    for (const QuestPtr& quest : changed) {
        const auto& achievement = quest->def()->achievementData;
        if (Quests::getQuestType(*quest) != QuestType::Achievement || !achievement) continue;
        const bool isGoogle = GameServicesManager::getGameService() == GameServicesManager::GameService::GooglePlay;
        const std::string& id = isGoogle ? achievement->googleServiceID : achievement->serviceID;
        if (id.empty()) continue;
        if (!Quests::isQuestComplete(*quest)) {
            const float progress = Quests::getQuestProgress(*quest) * (isGoogle ? float(achievement->steps) : 1);
            if (progress > 0) GameServicesManager::reportAchievementPercentage(id, progress);
        } else if (achievement->steps != 0) {
            stepped.push_back(id);
            steps.push_back(achievement->steps);
        } else {
            done.push_back(id);
        }
    }
    if (!done.empty() || !stepped.empty()) GameServicesManager::reportAchievementsComplete(done, stepped, steps);
}

void followQuests(Quests& quests) {
    quests.onQuestsUpdated.add([] {
        if (HubScreen* hub = ScreenManager::instance()->getFirstScreen<HubScreen>())
            hub->updateCtaStateOnQuestHubButton();
    });
    quests.onStatsUpdated.add([](const std::vector<QuestPtr>& changed) {
        reportAchievements(changed);
        for (const QuestPtr& quest : changed) QuestNotificationScreen::queueQuestNotification(quest);
    });
}

} // namespace

void fillQuests() {
    Quests::connect();
    User::onPostInit.add([](User& user) { followQuests(*user.quests); });
    HubScreen::openQuests = [](const auto&) -> ScreenPtr { return QuestsScreen::factory(); };
    HubScreen::hasCollectableQuest = [] {
        return UserManager::user->quests->hasCollectableQuest(QuestsScreen::displayedTypeFilter);
    };
    CombatCampaignMapScreen::isQuestOpen = [](const std::string& id) {
        const QuestPtr quest = UserManager::user->quests->findOpen(id);
        return quest && !Quests::isQuestComplete(*quest);
    };
    NotificationManager::secondsUntilQuests = [](auto reminder) -> std::int64_t {
        if (!UserManager::user) return -1;
        const bool isOver = reminder == NotificationManager::DAILY_QUESTS_WILL_EXPIRE &&
                            !UserManager::user->quests->hasOpenQuest(QuestType::Daily);
        return isOver ? -1 : Quests::getTimeTilDailyQuestReset();
    };
    Quests::onRelief = [](const ASObject& activity) {
        if (const auto& city = UserManager::user->cityContext) city->createActivityFromObject(activity);
    };
    QuestRewards::makeCrate = [](const RewardSummary& rewards, const std::vector<std::string>& newCards) -> ScreenPtr {
        return GachaScreen::showRewardSummary(rewards, newCards);
    };
    QuestRewards::flagInventoryFullCheck = CityScreen::flagInventoryFullCheck;
}

} // namespace ZOL::Joints
