#include "quests/screens/QuestRewards.h"

#include "core/Culture.h"
#include "hub/ReviewScreens.h"
#include "platform/engine/Clock.h"
#include "platform/gestures/Input.h"
#include "player/UserManager.h"
#include "ui/IconAnimator.h"
#include "ui/LocaleManager.h"
#include "ui/PopupManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL::QuestRewards {

static float collectedAt = -1; // s of the game

bool collect(const QuestPtr& quest) {
    const engine::Vector2 finger = gestures::Input::pointer();
    const bool wantsReview = quest->def() && quest->def()->triggersReviewPopup && AskForReviewScreen::isPossible();
    struct Wait {
        bool isOver = false;
        std::weak_ptr<BaseScreen> sign;
    };
    const auto wait = std::make_shared<Wait>();
    const auto onReward = [finger, wait](const Quests::Reward& reward) {
        wait->isOver = true;
        if (!reward.isDrawn) return IconAnimator::instance()->flyToBars(reward.summary.allRewards().cur, finger);
        const auto makeOwn = [reward] { return makeCrate(reward.summary, reward.newCards); };
        const ScreenPtr sign = wait->sign.lock();
        // Who has waited in vain may fight by now: the crate comes when he has time for it.
        if (!sign) return PopupManager::instance()->enqueuePopup(makeOwn);
        sign->destroyScreen(); // the crate would go with it
        if (const ScreenPtr crate = makeOwn()) ScreenManager::instance()->addScreenAtNav(crate);
    };
    if (!UserManager::user->quests->collectQuest(quest, onReward)) return false;
    collectedAt = engine::Clock::gameTime();
    if (!wait->isOver) {
        constexpr float kLongest = 10; // s: nobody waits for a reward that doesn't come
        wait->sign =
            UIUtil::showBusyCircle([wait, end = engine::Clock::realTime() +
                                                kLongest] { return wait->isOver || engine::Clock::realTime() > end; },
                                   [] {});
    }
    if (wantsReview && !UserManager::user->reviewRequestIsCooling())
        PopupManager::instance()->enqueuePopup([] { return AskForReviewScreen::factory(); });
    flagInventoryFullCheck();
    return true;
}

void showCollectButton(const MovieClipPtr& row, std::function<void()> onClick) {
    auto button = UIUtil::createButton(row, "collect_btn", LocaleManager::text("quest_collect"), std::move(onClick));
    button->soundEnabled = button->soundDisabled = "kUICollect";
    UIUtil::keepButton(std::move(button));
}

void showGoButton(const MovieClipPtr& row, const char* part, std::function<void()> onClick) {
    constexpr float kGlance = 0.5f; // s
    const auto go = [onClick = std::move(onClick)] {
        if (engine::Clock::gameTime() > collectedAt + kGlance) onClick();
    };
    UIUtil::keepButton(UIUtil::createButton(row, part, LocaleManager::text("quest_go"), go));
}

std::string getQuestStatsAsString(const Quests::QuestData& quest) {
    std::string lines;
    for (const Quests::QuestConditionUIData& aim : Quests::aimsOf(quest))
        lines += (lines.empty() ? "" : "\n") +
                 LocaleManager::text("quest_count",
                                     {{"val", Culture::number(aim.count)}, {"val_total", Culture::number(aim.most)}});
    return lines;
}

std::string getConditionsAsString(const QuestDef& quest) {
    std::string lines;
    for (std::size_t i = 0; i < quest.conditions.size(); i++) {
        const QuestCondition& condition = quest.conditions[i];
        const std::string number = std::to_string(i + 1); // the same text serves in any place
        lines += (lines.empty() ? "" : "\n") +
                 LocaleManager::text(condition.locale, {{"val", condition.val},
                                                        {"valMult", condition.uiValMult},
                                                        {"val" + number, condition.val},
                                                        {"valMult" + number, condition.uiValMult}});
    }
    return lines;
}

} // namespace ZOL::QuestRewards
