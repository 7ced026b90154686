/*
 * Shows a small notice when a quest has moved on and lets the player collect a finished one from
 * it. queueQuestNotification puts the quest into the user's `notices` and showNext into the popup
 * queue; showNext then makes the screen or drops a notice that has become pointless. Once open,
 * onUpdate drives everything by one timer: an unfinished quest's notice closes, a finished one
 * folds into a sign that can be pressed. Closing and folding play the same animation, and the
 * script on the movie's last frame decides by _isClosing what follows.
 */
#include "quests/screens/QuestNotificationScreen.h"

#include "core/Log.h"
#include "core/Strings.h"
#include "player/UserManager.h"
#include "quests/screens/QuestRewards.h"
#include "quests/screens/QuestsScreen.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/PopupManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(QuestNotificationScreen);

namespace {

constexpr float kStays = 5;            // s
constexpr float kFlight = 2;           // s that money needs to its bar
constexpr float kFramesPerSecond = 60; // of the bar, which has a hundred

// Cut off, not rounded: 4 of 12 gives frame 33, and 100 is reached only when nothing is missing.
float targetFrame(const Quests::QuestData& quest) { return float(int(Quests::getQuestProgress(quest) * 100)); }

// The notice has one line for all aims.
std::string inOneLine(const std::string& lines) { return Strings::replaceAll(lines, "\n", ", "); }

// Who looks at a list of quests needs no notices.
bool isListOpen() {
    const ScreenManager& screens = *ScreenManager::instance();
    return screens.getFirstScreen<QuestsScreen>() || screens.getScreenByTypeName("ProjectsScreen");
}

constexpr const char* kNotice = "questNotice"; // for the popups' queue

// The sign has its place on the modes' first screens. Elsewhere it would lie on something, and the dot of the quests'
// tab says the same.
bool hasPlaceForSign() {
    const ScreenManager& screens = *ScreenManager::instance();
    constexpr const char* kScreens[] = {"CombatHubScreen", "CityScreen", "ShooterHubScreen"};
    return std::ranges::any_of(kScreens, [&](const char* name) {
        // Without a front screen the first check matters: a missing screen would otherwise equal a
        // missing front.
        return screens.front() && screens.front() == screens.getScreenByTypeName(name);
    });
}

// Another day's quest has nothing to tell yet.
ScreenPtr showNext() {
    std::vector<QuestPtr>& waiting = UserManager::user->quests->notices;
    if (waiting.empty()) return nullptr;
    // Everything else is greater news: a new level, a new card.
    if (PopupManager::instance()->isAnyWaiting(kNotice)) {
        // Lines up again and leaves the quest in `notices`, so its newer state can still replace
        // it there.
        PopupManager::instance()->enqueuePopup(showNext, kNotice);
        return nullptr;
    }
    const QuestPtr quest = waiting.front();
    // Taken out before the checks, so a notice that is dropped doesn't come back by itself.
    waiting.erase(waiting.begin());
    if (quest->collected || Quests::getQuestProgress(*quest) == 0 || isListOpen()) return nullptr;
    return QuestNotificationScreen::factory(quest);
}

} // namespace

std::shared_ptr<QuestNotificationScreen> QuestNotificationScreen::factory(const QuestPtr& quest) {
    return UIUtil::createScreen<QuestNotificationScreen>("UI/QuestsScreen.swf:QuestNotification", false,
                                                         {.questData = quest});
}

// A quest has at most one notice: an open one is refreshed and a waiting one gets the newer
// record, both without another place in the queue. Achievements get none.
void QuestNotificationScreen::queueQuestNotification(const QuestPtr& quest) {
    if (Quests::getQuestType(*quest) == QuestType::Achievement) return;
    auto* open = ScreenManager::instance()->getFirstScreen<QuestNotificationScreen>();
    if (open && open->isDisplayingQuest(*quest)) return open->updateQuestProgress(quest);
    Quests& quests = *UserManager::user->quests;
    const auto waiting = std::ranges::find(quests.notices, quest->id, &Quests::QuestData::id);
    if (waiting != quests.notices.end()) {
        *waiting = quest;
        return;
    }
    if (!quests.questMeetsVisReq(*quest)) {
        Log::Info("Skipping quest notification for " + quest->id + " due to vis req");
        return;
    }
    quests.notices.push_back(quest);
    PopupManager::instance()->enqueuePopup(showNext, kNotice);
}

void QuestNotificationScreen::attachMovie(const MovieClipPtr& clip) {
    ScreenManager::instance()->modalScreens->addChild(clip);
}

// It belongs to no window: those come and go below it.
void QuestNotificationScreen::onAdded() {
    // The flag is set before the screen is added at the root, so a further onAdded doesn't add it
    // again.
    if (!std::exchange(_isByItself, true)) ScreenManager::instance()->addScreenAtRoot(shared_from_this());
}

void QuestNotificationScreen::onMovieLoaded() {
    _questData = params<Params>().questData;
    _content = find("content");
    _timeLeft = kStays;
    _sign = UIUtil::createButton(_movie, "sign_btn", [this] { _fold(false); });
    _showSign(false);
    // Runs at the end of "close". When closing, the screen goes away, unless it has lent bars, in
    // which case onUpdate waits for the money. Otherwise it has only been folded and the sign
    // appears.
    _movie->addFrameScript(_movie->totalFrames() - 1, movie::Listener(life(), [this] {
                               destroyOnUpdate = _isClosing && !_hasOwnBars;
                               if (!_isClosing) _showSign(true);
                           }));
    _movie->gotoAndPlay("open");
    const QuestDef& def = *_questData->def();
    UIUtil::setUIText(_movie, "title_text", LocaleManager::text(def.name));
    UIUtil::setUIText(_movie, "objective_text", inOneLine(QuestRewards::getConditionsAsString(def)));
    // A quest that is already complete gets its button at once and never has a progress bar.
    if (Quests::isQuestComplete(*_questData)) return _setComplete();
    _content->gotoAndStop("in_progress");
    _progressBar = find("content/progress_bar");
    // Starts at the present state, so only progress made while the notice is open is animated.
    _shownProgress = targetFrame(*_questData);
    showProgress();
}

void QuestNotificationScreen::showProgress() {
    // Frames count from 1, so progress that rounds down to 0 still needs the first one.
    if (_progressBar) _progressBar->gotoAndStop(std::max(1.0f, _shownProgress));
    UIUtil::setUIText(_content, "progress_text", inOneLine(QuestRewards::getQuestStatsAsString(*_questData)));
}

void QuestNotificationScreen::_setComplete() {
    _questComplete = true;
    // No bar marks the finished state: onUpdate stops animating and begins to check whether the
    // quest is still complete.
    _progressBar = nullptr;
    _content->gotoAndStop("complete");
    QuestRewards::showCollectButton(_content, [this] { collectReward(); });
}

void QuestNotificationScreen::onUpdate(float dt) {
    // The last child lies on top, and adding it again moves it there.
    if (movie::DisplayContainer* layer = _movie->parent(); layer->indexOf(*_movie) != layer->childCount() - 1)
        layer->addChild(_movie); // above a window that was opened meanwhile
    if (_isClosing) {
        // The timer is used a second time here, for the seconds that the lent bars stay.
        destroyOnUpdate |= _hasOwnBars && (_timeLeft -= dt) <= 0;
        return;
    }
    if (isListOpen()) return _close();
    // Its reward was taken elsewhere, or what was done is undone.
    if (!_progressBar && !Quests::isQuestComplete(*_questData)) return _close();
    _timeLeft -= dt;
    // A finished notice stays for as long as no other popup waits; an unfinished one ends with its
    // time.
    if (_timeLeft <= 0 && (!_questComplete || PopupManager::instance()->isAnyWaiting())) return _close();
    if (_timeLeft <= 0 && !_isFolded) _fold(true);
    // The content is hidden only once the fold has played out, so the sign doesn't show during the
    // animation. It is checked on each update because the front screen can change.
    if (_isFolded && !_content->visible()) _sign->setVisible(hasPlaceForSign());
    if (!_progressBar) return;
    const float target = targetFrame(*_questData);
    if (_shownProgress < target) {
        // From 20 to 50 takes half a second at 60 frames per second.
        _shownProgress = std::min(target, _shownProgress + dt * kFramesPerSecond);
        _progressBar->gotoAndStop(std::max(1.0f, _shownProgress));
    }
    // Waits until the bar has visibly filled up, even though the quest itself may be complete
    // earlier.
    if (_shownProgress >= 100 && Quests::isQuestComplete(*_questData)) _setComplete();
}

// Takes the new record and restarts the five seconds. Only the text changes here; the bar catches
// up in onUpdate.
void QuestNotificationScreen::updateQuestProgress(const QuestPtr& quest) {
    _questData = quest;
    _timeLeft = kStays;
    if (_progressBar)
        UIUtil::setUIText(_content, "progress_text", inOneLine(QuestRewards::getQuestStatsAsString(*_questData)));
}

void QuestNotificationScreen::collectReward() {
    // A second press during the closing animation must not collect again.
    if (_isClosing) return;
    MainHudTopWrapper* bars = MainHudTopWrapper::instance();
    // When the quest belongs to another loop than the bars show, they are lent to its loop before
    // collecting, so they are in place when the reward arrives.
    if (bars && loop() != HubLoop::Global && loop() != bars->activeLoop) {
        _hasOwnBars = true;
        bars->lendTo(loop());
    }
    QuestRewards::collect(_questData);
    _close();
    // Set after closing has begun, as from then on the timer only counts the flight.
    if (_hasOwnBars) _timeLeft = kFlight;
}

HubLoop QuestNotificationScreen::loop() const { return QuestDefs::instance()->groups.find(_questData->group)->loop; }

void QuestNotificationScreen::onDestroy() {
    // Done on destruction, so lent bars go back whichever way the screen ends.
    if (MainHudTopWrapper* bars = MainHudTopWrapper::instance(); bars && _hasOwnBars) bars->giveBack();
    onClose();
}

// Folding plays "close" without setting _isClosing. Unfolding hides the sign first and gives the
// player another five seconds.
void QuestNotificationScreen::_fold(bool fold) {
    _isFolded = fold;
    _timeLeft = kStays;
    if (!fold) _showSign(false);
    _movie->gotoAndPlay(fold ? "close" : "open");
}

void QuestNotificationScreen::_showSign(bool show) {
    // The sign is a child too, so its own visibility is set after the loop.
    for (int i = 0; i < _movie->childCount(); i++) _movie->childAt(i)->setVisible(!show);
    _sign->setVisible(show);
}

void QuestNotificationScreen::_close() {
    // Only the first call counts; a later one would start the animation again and delay the end.
    if (std::exchange(_isClosing, true)) return;
    _sign->setVisible(false);
    _movie->gotoAndPlay("close");
}

} // namespace ZOL
