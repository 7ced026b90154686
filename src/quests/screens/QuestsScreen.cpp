#include "quests/screens/QuestsScreen.h"

#include "core/Log.h"
#include "defs/CommonDefs.h"
#include "hub/HubScreen.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/TextField.h"
#include "player/UserManager.h"
#include "quests/screens/QuestNotificationScreen.h"
#include "quests/screens/QuestRewards.h"
#include "render/GameAudioManager.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/RewardIcons.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/widgets/ProgressBar.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(QuestsScreen);

using movie::MovieClip;

namespace {

constexpr const char* kMovies[] = {"UI/Components_Global_Store.swf", "UI/QuestsScreen.swf",
                                   "UI/Components_CA_CardImages_shared.swf", "UI/ComponentsCards_shared.swf",
                                   "UI/ComponentsGlobal.swf"};
constexpr const char* kMusic = "kMUQuests";
constexpr float kMusicVolume = 0.75f;
constexpr float kBelowTheList = 330; // what the toggle and the hub's tabs cover
constexpr float kGapCloses = 0.25f;  // s
constexpr int kMaxTopBarCurs = 4, kMaxRewardCards = 3, kCardPlaces = 4, kCurrencyPlaces = 3;

struct Section {
    HubLoop loop;
    const char* title;
};
constexpr Section kSections[] = {{HubLoop::Global, "global_quests_category"},
                                 {HubLoop::CombatArmy, "combat_quests_category"},
                                 {HubLoop::City, "city_quests_category"},
                                 {HubLoop::Shooter, "shooter_quests_category"}};

const RewardSet* rewardOf(const Quests::QuestData& quest) {
    const auto* reward = CommonDefs::instance()->rewardDefs.find(quest.def()->rewardID);
    return reward ? reward->get() : nullptr;
}

} // namespace

std::shared_ptr<QuestsScreen> QuestsScreen::factory() {
    return UIUtil::createScreen<QuestsScreen>("UI/QuestsScreen.swf:Quests", true);
}

void QuestsScreen::onMovieLoaded() {
    keepMovies(kMovies);
    _scrollArea = std::make_unique<ScrollAreaMultiPool>(find("scrollarea"), ScrollArea::Direction::VERTICAL,
                                                        ScrollListLayout{.endPadding = kBelowTheList});
    _scrollArea->registerItemType<std::string>(
        QuestItemType::Header, "UI/QuestsScreen.swf:QuestCategory",
        [this](const MovieClipPtr& clip, const std::string& title, int) { _fillCategoryClip(clip, title); });
    const auto addKind = [this](QuestItemType kind, const char* symbol) {
        _scrollArea->registerItemType<QuestPtr>(
            kind, symbol, [=, this](const MovieClipPtr& clip, const QuestPtr& quest, int) {
                _populateBarUpper(clip, quest);
                _populateBarRewards(clip, *quest, kind == QuestItemType::DailyQuestLrg);
            });
    };
    addKind(QuestItemType::DailyQuestMed, "UI/QuestsScreen.swf:QuestItemMed");
    addKind(QuestItemType::DailyQuestLrg, "UI/QuestsScreen.swf:QuestItemLrg");
    _scrollArea->setEnabled(true);

    using State = ButtonToggle::State;
    _buttonToggle = std::make_unique<ButtonToggle>(find("footer/btn_toggle"), State::TOGGLE_LEFT,
                                                   [this](State state) { _setTabState(state); });
    _buttonToggle->left().setText(LocaleManager::text("quests_tab"));
    _buttonToggle->right().setText(LocaleManager::text("achievements_tab"));
    for (const char* unused : {"activity_reset", "txt", "progress_bar"})
        UIUtil::setUIVisible(_movie, std::string("bar_activities/") + unused, false);
    UIUtil::setUIText(_movie, "bar_activities/event_text", LocaleManager::text("quest_resets_in_empty"));

    _quests = UserManager::user->quests;
    _quests->onQuestsUpdated.add(this, &QuestsScreen::_onQuestsUpdated);
    _setTabState(State::TOGGLE_LEFT);
    while (auto* notice = ScreenManager::instance()->getFirstScreen<QuestNotificationScreen>()) notice->destroyScreen();
    GameAudioManager::instance()->continueMusic(kMusic, kMusicVolume);
}

void QuestsScreen::onUpdate(float dt) {
    if (HubScreen* hub = ScreenManager::instance()->getFirstScreen<HubScreen>())
        hub->hideHudChat(); // the lists' switch stands there, and a chat that closes brings its line back
    if (_untilRebuild >= 0 && (_untilRebuild -= dt) < 0) {
        const ScrollArea::Point place = _scrollArea->Position();
        _populateScrollArea();
        _scrollArea->returnTo(place);
    }
    _scrollArea->onUpdate(dt);
    _updateResetBar();
    _news.onUpdate(dt);
}

void QuestsScreen::onNavFocusAdded() {
    showScreen(true);
    MainHudTopWrapper::show(*this, HubLoop::CombatArmy, {.backButton = false});
}

void QuestsScreen::onDestroy() {
    if (_quests) _quests->onQuestsUpdated.remove(this, &QuestsScreen::_onQuestsUpdated);
    for (const std::string& file : _swfsToLoad) movie::MovieLibrary::shared().unload(file);
    GameAudioManager::instance()->fadeMusic();
    if (HubScreen* hub = ScreenManager::instance()->getFirstScreen<HubScreen>()) hub->showHudChat();
}

// ---- the list

void QuestsScreen::_setTabState(ButtonToggle::State state) {
    const bool isDaily = state == ButtonToggle::State::TOGGLE_LEFT;
    _shownType = isDaily ? QuestType::Daily : QuestType::Achievement;
    UIUtil::setUIVisible(_movie, "bar_activities", isDaily);
    UIUtil::setUIText(_movie, "header/txt", LocaleManager::text(isDaily ? "quests_button_label" : "achievements"));
    _populateScrollArea();
    _scrollArea->jumpToBeginning();
}

QuestsScreen::Sections QuestsScreen::_groupQuests() {
    Sections sections;
    for (const auto& [loop, title] : kSections) {
        std::vector<QuestPtr> open;
        for (const auto& [id, group] : _quests->questBuckets) {
            const QuestGroup* def = QuestDefs::instance()->groups.find(id);
            if (!def || def->loop != loop || def->type != _shownType) continue;
            for (const QuestPtr& quest : group.quests)
                if (!quest->collected && _quests->questMeetsVisReq(*quest))
                    (Quests::isQuestComplete(*quest) ? sections.done : open).push_back(quest);
        }
        if (!open.empty()) sections.open.emplace_back(title, std::move(open));
    }
    std::ranges::reverse(sections.done);
    return sections;
}

void QuestsScreen::_populateScrollArea() {
    _untilRebuild = -1;
    const Sections sections = _groupQuests();
    _scrollArea->allowTweeningItems = false;
    _scrollArea->clear();
    _rows.clear();
    const auto addQuests = [this](const char* title, const std::vector<QuestPtr>& quests) {
        addHeader(title);
        for (const QuestPtr& quest : quests) {
            const RewardSet* reward = rewardOf(*quest);
            add(reward && NumDisplayCardsInSet(*reward) > 0 ? QuestItemType::DailyQuestLrg
                                                            : QuestItemType::DailyQuestMed,
                quest, quest);
        }
    };
    if (!sections.done.empty()) addQuests("complete_quests_category", sections.done);
    for (const auto& [title, quests] : sections.open) addQuests(title, quests);
    _scrollArea->allowTweeningItems = true; // what is below a collected one moves up
    UIUtil::setUIVisible(_movie, "silence", _rows.empty());

    using Cta = Button::CtaState;
    const auto call = [this](QuestType type) { return _quests->hasCollectableQuest(type) ? Cta::ANIMATED : Cta::INIT; };
    _buttonToggle->left().setCtaState(call(QuestType::Daily));
    _buttonToggle->right().setCtaState(call(QuestType::Achievement));
}

void QuestsScreen::add(QuestItemType kind, const QuestPtr& quest, std::any data) {
    _rows.push_back(quest);
    _scrollArea->addItemEnd(kind, std::move(data));
}

void QuestsScreen::addHeader(const char* title) {
    const bool isDaily = _shownType == QuestType::Daily;
    const std::string type =
        LocaleManager::text(isDaily ? "achievement_header_type_quests" : "achievement_header_type_achievements");
    add(QuestItemType::Header, nullptr, LocaleManager::text(title, {{"type", type}}));
}

void QuestsScreen::_fillCategoryClip(const MovieClipPtr& clip, const std::string& title) const {
    UIUtil::keepButton(UIUtil::createButton(clip, "questcategory", title, {}));
    UIUtil::setUIVisible(clip, "questcategory/content/count_txt", false);
}

// ---- a quest

void QuestsScreen::_populateBarUpper(const MovieClipPtr& clip, const QuestPtr& quest) {
    const QuestDef& def = *quest->def();
    if (const std::size_t end = def.character.find(".swf:"); end != std::string::npos) {
        const std::string file = def.character.substr(0, end + 4);
        if (_swfsToLoad.insert(file).second) movie::MovieLibrary::shared().load(file);
    }
    clip->name = quest->id;
    UIUtil::setUIText(clip, "header/txt", LocaleManager::text(def.name));
    const auto giver = UIUtil::findUIElem<MovieClip>(clip, "questgiver_anchor");
    if (giver && !def.character.empty()) GlobalUI::putIcon(giver, def.character);

    const ObjectRef values = ASObject::make();
    for (std::size_t i = 0; i < def.conditions.size(); i++) {
        const std::string number = i == 0 ? "" : std::to_string(i + 1);
        values->put("val" + number, def.conditions[i].val);
        values->put("valMult" + number, def.conditions[i].uiValMult);
    }
    UIUtil::setUITextMultiline(clip, "desc_text", true);
    UIUtil::setUIText(clip, "desc_text", LocaleManager::text(def.description, values.get()));
    UIUtil::setUIText(clip, "progress_text", QuestRewards::getQuestStatsAsString(*quest));
    ProgressBar(UIUtil::findUIElem<MovieClip>(clip, "progress_bar"))
        .setAmountNormalised(float(int(Quests::getQuestProgress(*quest) * 100)) / 100);

    const bool isDone = Quests::isQuestComplete(*quest);
    const auto content = UIUtil::findUIElem<MovieClip>(clip, "content");
    content->gotoAndStop(isDone ? "complete" : "in_progress");
    if (isDone) {
        QuestRewards::showCollectButton(content, [this, quest] { _collectButtonClick(quest); });
        return;
    }
    const bool hasHelp = !Quests::helpFor(*quest).empty();
    UIUtil::setUIVisible(content, "info_btn", hasHelp);
    if (hasHelp) QuestRewards::showGoButton(content, "info_btn", [this, quest] { _incompleteQuestClicked(quest); });
}

int QuestsScreen::NumDisplayCardsInSet(const RewardSet& set) {
    int count = 0;
    const auto check = [&count](const RewardSet::ContentItem& item) {
        if (item.type != RewardSet::RewardType::CURRENCY || GlobalUI::ShowCurrencyAsCard(item.currency.type)) count++;
        return true;
    };
    set.walkContent(CommonDefs::instance()->rewardTables, check, true);
    return count;
}

// The clip may have shown another quest before.
void QuestsScreen::_populateBarRewards(const MovieClipPtr& clip, const Quests::QuestData& quest, bool showCards) const {
    const RewardSet* rewards = rewardOf(quest);
    if (!rewards) {
        Log::Error("quests failed to populate!");
        return;
    }
    for (int i = 0; showCards && i < kCardPlaces; i++)
        RewardCard::ClearCardAnchor(UIUtil::findUIElem<MovieClip>(clip, "items/item_" + std::to_string(i)));
    for (int i = 0; i < kCurrencyPlaces; i++) {
        const std::string place = "content/reward_currency" + std::to_string(i);
        UIUtil::setUIText(clip, place + "/txt", "");
        if (const auto icon = UIUtil::findUIElem<MovieClip>(clip, place + "/icn")) icon->removeAllChildren();
    }
    GlobalUI::_populateSlotItemRewards(*rewards, clip, showCards, kMaxTopBarCurs, kMaxRewardCards, true);
}

void QuestsScreen::_collectButtonClick(const QuestPtr& quest) {
    const auto row = std::ranges::find(_rows, quest);
    if (row == _rows.end()) return;
    const HubLoop loop = QuestDefs::instance()->groups.find(quest->group)->loop;
    if (MainHudTopWrapper* bar = MainHudTopWrapper::instance(); bar && loop != HubLoop::Global)
        bar->setLoop(loop); // its money flies there
    if (!QuestRewards::collect(quest)) return;
    _scrollArea->deleteItem(int(row - _rows.begin()));
    _rows.erase(row);
    _untilRebuild = kGapCloses;
}

void QuestsScreen::_incompleteQuestClicked(const QuestPtr& quest) {
    for (const std::string& tutorial : Quests::helpFor(*quest))
        if (TutorialManager::instance()->startTutorial(tutorial, true)) return destroyScreen();
}

void QuestsScreen::_updateResetBar() {
    const std::int64_t left = Quests::getTimeTilDailyQuestReset(), before = std::exchange(_shownTimeLeft, left);
    if (before == left) return;
    if (before >= 0 && left > before) _news.expect(); // another day
    UIUtil::setUIText(_movie, "bar_activities/event_timer_text", UIUtil::formatHMS(double(left)));
}

} // namespace ZOL
