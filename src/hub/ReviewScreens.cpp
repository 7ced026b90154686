/*
 * Two popups built on the same message clip, each revealing its content from onUpdate() instead of
 * at once. The review popup waits for a delay, records the time of the request with the server and
 * the user, and on yes opens the store page. The replay popup waits for a recording's preview and
 * shows or discards it.
 */
#include "hub/ReviewScreens.h"

#include "client/Devices.h"
#include "defs/CommonDefs.h"
#include "hub/ReplayKitManager.h"
#include "net/ServerClock.h"
#include "platform/engine/Preferences.h"
#include "platform/movie/TextField.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <cmath>

namespace ZOL {

SCREEN_TYPE(AskForReviewScreen);
SCREEN_TYPE(ReplaySharePopupScreen);

namespace {

template<class Screen>
std::shared_ptr<Screen> makePopup(const char* heading, const char* body, unsigned flags) {
    return UIUtil::createScreen<Screen>("UI/Popup.swf:MessagePopup", false,
                                        PopupScreen::Params{.heading = LocaleManager::text(heading),
                                                            .body = LocaleManager::text(body),
                                                            .flags = std::int32_t(flags)});
}

} // namespace

// ---- a review

std::shared_ptr<AskForReviewScreen> AskForReviewScreen::factory() {
    // The OK button serves as the third choice, "later"; layOutButtons() gives it that text.
    return makePopup<AskForReviewScreen>("askForReview_heading", "askForReview_body",
                                         kShowYesButton | kShowNoButton | kShowOKButton);
}

std::int64_t AskForReviewScreen::lastPromptCooldownRemaining() {
    // Negative while the cooldown runs, positive once it is over: with a last request at 1000 and
    // an interval of 500, the time 1200 gives -300 and 1600 gives 100. Needs a user.
    return ServerClock::getOffsetNowSecs() - UserManager::user->lastReviewRequest - kTimeBetweenRequests;
}

void AskForReviewScreen::setLastRequest(std::int64_t time) {
    Gateway::instance()->callAsUser("user/setLastReviewRequest", {{"lastReviewRequest", time}});
    // The local copy is set as well, so that the cooldown holds at once without waiting for the
    // server.
    UserManager::user->lastReviewRequest = time;
}

void AskForReviewScreen::onMovieLoaded() {
    PopupScreen::onMovieLoaded();
    if (const int delay = params<PopupCreationParams>().displayDelay; delay != -1) _displayDelay = float(delay);
    layOutButtons();
    // Showing the popup already counts as a request, whichever button follows.
    setLastRequest(ServerClock::getOffsetNowSecs());
}

// Three in the place of two.
void AskForReviewScreen::layOutButtons() {
    if (Button* later = button(kShowOKButton)) later->setText(LocaleManager::text("later"));
    for (const unsigned flag : {kShowYesButton, kShowOKButton, kShowNoButton}) {
        const Button* own = button(flag);
        if (!own) continue;
        const MovieClipPtr clip = own->movieClip();
        // A button 300 wide becomes 200, and yes and no move by a third of the new width, about
        // 67, in opposite directions. The OK button keeps its place.
        clip->setWidth(clip->width() * 2 / 3);
        const float third = clip->width() / 3;
        if (flag == kShowYesButton) clip->setX(clip->x() + third);
        if (flag == kShowNoButton) clip->setX(clip->x() - third);
        if (const auto label = UIUtil::findUIElem<movie::TextField>(clip, "content/txt")) {
            // Undoes the squeeze for the text: at a clip scale of 2/3, k is 0.5 and the label is
            // stretched by 1.5. Its left edge moves by k times its distance from the origin, 20
            // for an x of -40.
            const float k = 1 / clip->scaleX() - 1;
            label->setScaleX(label->scaleX() * (k + 1));
            label->setLeft(label->left() - k * std::abs(label->x()));
        }
    }
}

void AskForReviewScreen::onUpdate(float dt) {
    if (_displayDelay < 0) return;
    _displayDelay -= dt;
    if (_displayDelay > 0) return;
    // Below 0 means done, so the content is shown once. A delay of 0 shows it at the first update.
    _displayDelay = -1;
    animShowContent();
}

bool AskForReviewScreen::isPossible() {
    const auto defs = CommonDefs::instance();
    return defs && !defs->androidAppStoreURL.view().empty();
}

void AskForReviewScreen::_onYesClick(bool enabled) {
    engine::Preferences::set(kDidReviewApp, DID_REVIEW_BUT_NOT_REWARDED);
    if (const auto defs = CommonDefs::instance()) ClientCore::bridge().openUrl(defs->androidAppStoreURL.str());
    // Replaces the time written on loading, which keeps lastPromptCooldownRemaining() negative. No
    // does the same.
    setLastRequest(kTheDistantFuture);
    PopupScreen::_onYesClick(enabled);
}

void AskForReviewScreen::_onNoClick(bool enabled) {
    setLastRequest(kTheDistantFuture);
    PopupScreen::_onNoClick(enabled);
}

// ---- a recording

std::shared_ptr<ReplaySharePopupScreen> ReplaySharePopupScreen::factory() {
    return makePopup<ReplaySharePopupScreen>("share_replay_heading", "share_replay_body",
                                             kShowYesButton | kShowNoButton);
}

void ReplaySharePopupScreen::onUpdate(float) {
    // isPreviewReady() is always false on this platform, so the content is not revealed here.
    if (isShown || !ReplayKitManager::isPreviewReady()) return;
    isShown = true;
    animShowContent();
}

void ReplaySharePopupScreen::_onYesClick(bool enabled) {
    ReplayKitManager::showPreview();
    PopupScreen::_onYesClick(enabled);
}

void ReplaySharePopupScreen::_onNoClick(bool enabled) {
    ReplayKitManager::destroyPreview();
    PopupScreen::_onNoClick(enabled);
}

} // namespace ZOL
