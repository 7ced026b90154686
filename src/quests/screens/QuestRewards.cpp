#include "quests/screens/QuestRewards.h"

#include "defs/CommonDefs.h"
#include "hub/ReviewScreens.h"
#include "net/UserManager.h"
#include "platform/gestures/Input.h"
#include "ui/IconAnimator.h"
#include "ui/LocaleManager.h"
#include "ui/PopupManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL::QuestRewards {

namespace {

void flyToBars(const CurrencySet& earned, engine::Vector2 from) {
    for (const CurrencySet::Currency& currency : earned.curs)
        if (currency.val > 0)
            IconAnimator::instance()->spawnCollectionIcon(
                {.resourceType = std::string(CurrencySet::getCurrencyTypeName(currency.type)),
                 .resourceAmount = currency.val,
                 .screenPos = from});
}

void show(const Quests::Reward& reward, engine::Vector2 finger) {
    if (!reward.isDrawn) return flyToBars(reward.summary.allRewards().cur, finger);
    if (const ScreenPtr crate = makeCrate(reward.summary, reward.newCards))
        ScreenManager::instance()->addScreenAtNav(crate);
}

} // namespace

bool collect(const QuestPtr& quest) {
    const engine::Vector2 finger = gestures::Input::pointer();
    const bool wantsReview = quest->def() && quest->def()->triggersReviewPopup && AskForReviewScreen::isPossible();
    const auto* reward = quest->def() ? CommonDefs::instance()->rewardDefs.find(quest->def()->rewardID) : nullptr;
    const bool isDrawn = reward && !(*reward)->isFinalRewards() && Quests::isQuestComplete(*quest);
    const auto calm = [busy = isDrawn ? UIUtil::showBusyCircle() : nullptr] {
        if (busy && !busy->destroyed()) busy->destroyScreen();
    };
    // It goes with the answer also when that brings nothing: nobody keeps the callback then.
    const std::shared_ptr<void> answer(nullptr, [calm](void*) { calm(); });
    const auto onReward = [finger, calm, answer](const Quests::Reward& given) {
        calm();
        show(given, finger);
    };
    if (!UserManager::user->quests->collectQuest(quest, onReward)) return false;
    if (wantsReview && !UserManager::user->reviewRequestIsCooling())
        PopupManager::instance()->enqueuePopup([] { return AskForReviewScreen::factory(); });
    flagInventoryFullCheck();
    return true;
}

std::string progressText(const Quests::QuestData& quest) {
    std::string lines;
    for (const Quests::Aim& aim : Quests::aimsOf(quest))
        lines += (lines.empty() ? "" : "\n") +
                 LocaleManager::text("quest_count", {{"val", aim.count}, {"val_total", aim.most}});
    return lines;
}

std::string objectiveText(const QuestDef& quest) {
    std::string lines;
    for (std::size_t i = 0; i < quest.conditions.size(); i++) {
        const QuestCondition& condition = quest.conditions[i];
        const std::string number = std::to_string(i + 1); // the same text serves in any place
        lines += (lines.empty() ? "" : "\n") + LocaleManager::text(condition.locale, {{"val", condition.val},
                                                                                     {"valMult", condition.uiValMult},
                                                                                     {"val" + number, condition.val},
                                                                                     {"valMult" + number, condition.uiValMult}});
    }
    return lines;
}

} // namespace ZOL::QuestRewards
