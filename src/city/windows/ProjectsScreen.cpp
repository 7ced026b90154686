#include "city/windows/ProjectsScreen.h"

#include "city/windows/CityWindows.h"
#include "core/Log.h"
#include "defs/CommonDefs.h"
#include "player/UserManager.h"
#include "quests/screens/QuestRewards.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/RewardIcons.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ProjectsScreen);

using movie::MovieClip;

std::shared_ptr<ProjectsScreen> ProjectsScreen::factory(std::function<void()> closeCallback) {
    return UIUtil::createScreen<ProjectsScreen>(
        "UI/ProjectsScreen.swf:Projects", true,
        ProjectsScreenCreationParams{.closeCallback = std::move(closeCallback)});
}

void ProjectsScreen::onMovieLoaded() {
    keepMovie(IconHelper::kComponentsGlobalStoreAsset); // of people whom a project brings
    UIUtil::setUIText(_movie, "header/txt", LocaleManager::text("projects_screen_hdr"));
    _scrollArea = std::make_unique<ScrollAreaMultiPool>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    _scrollArea->registerItemType<QuestPtr>(
        ProjectItemTypes::Project, "UI/ProjectsScreen.swf:Project",
        [this](const MovieClipPtr& clip, const QuestPtr& quest, int) { _renderProjectItem(clip, quest); });
    _scrollArea->setEnabled(true);
    _quests = UserManager::user->quests;
    _quests->onQuestsUpdated.add(this, &ProjectsScreen::_onQuestsUpdated);
    _populateScrollArea();
}

void ProjectsScreen::onUpdate(float dt) {
    _stillFor -= dt;
    if (_stillFor <= 0 && std::exchange(_isOutdated, false)) _populateScrollArea();
    _scrollArea->onUpdate(dt);
}

void ProjectsScreen::onNavFocusAdded() { MainHudTopWrapper::show(*this, HubLoop::City, {.pveEnergy = true}); }

void ProjectsScreen::onDestroy() {
    if (_quests) _quests->onQuestsUpdated.remove(this, &ProjectsScreen::_onQuestsUpdated);
    if (const auto& closed = params<ProjectsScreenCreationParams>().closeCallback) closed();
}

void ProjectsScreen::setScrollAreaEnabled(bool enabled) {
    if (_scrollArea) _scrollArea->setEnabled(enabled);
}

// ---- the list

void ProjectsScreen::_populateScrollArea() {
    std::vector<QuestPtr> projects;
    for (const auto& [id, group] : _quests->questBuckets) {
        const QuestGroup* def = QuestDefs::instance()->groups.find(id);
        if (!def || def->loop != HubLoop::City || def->type != QuestType::Story) continue;
        std::ranges::copy_if(group.quests, std::back_inserter(projects), [this](const QuestPtr& quest) {
            return !quest->collected && _quests->questMeetsVisReq(*quest);
        });
    }
    std::ranges::stable_sort(projects, {}, [](const QuestPtr& quest) { return quest->def()->order; });
    const ScrollArea::Point place = _scrollArea->Position();
    _scrollArea->allowTweeningItems = false;
    // Rows that stay where they are keep their clips: a lesson may point at one.
    if (std::ranges::mismatch(_shown, projects).in1 == _shown.end()) {
        _scrollArea->refreshAllItems();
    } else {
        _scrollArea->clear();
        _shown.clear();
    }
    for (std::size_t i = _shown.size(); i < projects.size(); i++)
        _scrollArea->addItemEnd(ProjectItemTypes::Project, projects[i]);
    _shown = projects;
    _scrollArea->allowTweeningItems = true;
    _scrollArea->returnTo(place);
    if (std::exchange(_showsNextReward, false)) _revealReward(projects);
    UIUtil::setUIVisible(_movie, "silence", projects.empty());
}

// Open projects may fill the page before the first one that is done.
void ProjectsScreen::_revealReward(const std::vector<QuestPtr>& projects) {
    const auto done = std::ranges::find_if(projects, [](const auto& quest) { return Quests::isQuestComplete(*quest); });
    if (done == projects.end()) return;
    if (const auto row = _scrollArea->Contents->child((*done)->id)) ScrollArea::reveal(*row);
}

void ProjectsScreen::_renderProjectItem(const MovieClipPtr& clip, const QuestPtr& quest) {
    const QuestDef& def = *quest->def();
    const bool isDone = Quests::isQuestComplete(*quest);
    clip->gotoAndStop(isDone ? "collect" : "default");
    if (isDone)
        QuestRewards::showCollectButton(clip, [this, quest] { _collectQuestClick(quest); });
    else
        QuestRewards::showGoButton(clip, "action_btn", [this, quest] { _infoQuestClicked(quest); });
    UIUtil::setUIVisible(clip, "action_btn", !isDone && !Quests::helpFor(*quest).empty());

    clip->name = quest->id;
    UIUtil::setUIText(clip, "title_text", LocaleManager::text(def.name));
    UIUtil::setUIText(clip, "desc_text", LocaleManager::text(def.description));
    CityWindows::showPicture(UIUtil::findUIElem<MovieClip>(clip, "portrait_anchor"), def.character);
    UIUtil::setUIVisible(clip, "timer", false);
    showAims(clip, *quest);
    showRewards(UIUtil::findUIElem<MovieClip>(clip, "rewards"), *quest);
}

void ProjectsScreen::showAims(const MovieClipPtr& clip, const Quests::QuestData& quest) {
    const std::vector<Quests::QuestConditionUIData> aims = Quests::aimsOf(quest);
    UIUtil::fillPlaces(clip, "objectives/objective", aims.size(), [&aims](const MovieClipPtr& row, std::size_t i) {
        const Quests::QuestConditionUIData& aim = aims[i];
        row->gotoAndStop(aim.isReached ? "true" : "false");
        if (const auto icon = row->child<MovieClip>("icn")) icon->gotoAndStop(aim.isReached ? "true" : "false");
        const std::string what = aim.locale.empty() ? "" : LocaleManager::text(aim.locale);
        UIUtil::setUIText(
            row, "txt",
            LocaleManager::text("quest_stats", {{"val", aim.count}, {"val_total", aim.most}, {"text", what}}));
    });
}

// Places without a reward aren't seen. The row may have shown another quest before.
void ProjectsScreen::showRewards(const MovieClipPtr& clip, const Quests::QuestData& quest) {
    constexpr int kMostCurrencies = 4, kMostCards = 3;
    const std::string& id = quest.def()->rewardID;
    const auto eachPlace = [&](const auto& use) {
        for (int i = 0; i < kMostCurrencies; i++) use("reward_currency" + std::to_string(i), "/icn");
        for (int i = 0; i < kMostCards; i++) use("items/item_" + std::to_string(i), "/card_anchor");
    };
    eachPlace([&](const std::string& place, const char* holder) {
        if (const auto old = UIUtil::findUIElem<MovieClip>(clip, place + holder)) old->removeAllChildren();
    });
    UIUtil::setUIText(clip, "title_text", LocaleManager::text("rewards_title"));
    if (const auto* reward = CommonDefs::instance()->rewardDefs.find(id))
        GlobalUI::_populateSlotItemRewards(**reward, clip, true, kMostCurrencies, kMostCards, false);
    else
        Log::Error("Quest '" + quest.id + "' is missing reward '" + id + "'");
    eachPlace([&](const std::string& place, const char* holder) {
        const auto filled = UIUtil::findUIElem<MovieClip>(clip, place + holder);
        UIUtil::setUIVisible(clip, place, filled && filled->childCount() > 0);
    });

    // The currencies stand beside the last card.
    const auto place = [&](const std::string& name) { return UIUtil::findUIElem(clip, name); };
    const auto first = place("reward_currency0"), cards = place("items");
    if (!first || !cards) return;
    float end = cards->x() + cards->width();
    for (int i = kMostCards - 1; i >= 0; i--)
        if (const auto card = place("items/item_" + std::to_string(i)); card && !card->visible())
            end = cards->x() + card->x();
    const float shift = end - first->x();
    for (int i = 0; i < kMostCurrencies; i++)
        if (const auto currency = place("reward_currency" + std::to_string(i))) currency->setX(currency->x() + shift);
}

// ---- what the player does

void ProjectsScreen::_collectQuestClick(const QuestPtr& quest) {
    _scrollArea->dragEnd();
    if (!QuestRewards::collect(quest)) return;
    _stillFor = 0.4f;
    _showsNextReward = true;
}

void ProjectsScreen::_infoQuestClicked(const QuestPtr& quest) {
    _scrollArea->dragEnd();
    for (const std::string& tutorial : Quests::helpFor(*quest))
        if (TutorialManager::instance()->startTutorial(tutorial, true)) {
            destroyScreen();
            return;
        }
}

} // namespace ZOL
