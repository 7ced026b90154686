/*
 * Puts a screen's own movie into a shared modal frame and plays the frame's animations.
 * wrapInTemplateModal swaps the movie, and the content and the vignette are looked up in the
 * swapped one. Closing runs from close through hide to a script on the content's last frame, which
 * marks the screen for destruction; from then on _isClosing turns away further calls to show or
 * close.
 */
#include "ui/TemplateModalScreen.h"

#include "defs/TutorialInterests.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

void TemplateModalScreen::wrapInTemplateModal(const std::string& headerText, std::function<void()> closeCallback,
                                              std::string_view layout) {
    // Has to be kept before _reassignMovie, after which _movie is the frame's root.
    loadedMovieClip = _movie;
    UIUtil::ModalTemplateResult frame = UIUtil::wrapInTemplateModal(_movie, headerText, closeCallback, layout);
    _closeButton = std::move(frame.closeButton);
    _reassignMovie(frame.root);
}

void TemplateModalScreen::openWindow(const std::string& headerText) {
    // The close button takes the same way as the back key, so an override of onBackPressed and its
    // check for displayed content hold for both.
    wrapInTemplateModal(headerText, [this] { onBackPressed(); });
    show();
}

MovieClipPtr TemplateModalScreen::content() const {
    return UIUtil::findUIElem<movie::MovieClip>(_movie, "content_container");
}
MovieClipPtr TemplateModalScreen::vignette() const {
    return UIUtil::findUIElem<movie::MovieClip>(_movie, "vignette_container/vignette");
}

void TemplateModalScreen::recalculateModalBackground() { UIUtil::setTemplateModalBG(loadedMovieClip, _movie); }

void TemplateModalScreen::setCloseButtonEnabled(bool enabled) {
    if (_closeButton) _closeButton->setEnabled(enabled);
}
void TemplateModalScreen::setCloseButtonVisible(bool visible) {
    if (_closeButton) _closeButton->setVisible(visible);
}

void TemplateModalScreen::show() {
    if (_isClosing) return; // it would stay for ever, and take all touches
    if (_movie) _movie->setVisible(true);
    if (const auto clip = content()) clip->gotoAndPlay("anim_in");
    animShowVignette();
    UiEvents::playSound(motalAudio());
}

void TemplateModalScreen::hide() {
    for (const MovieClipPtr& clip : {content(), vignette()})
        if (clip) clip->gotoAndPlay("anim_out");
}

void TemplateModalScreen::animShowVignette() {
    if (const auto clip = vignette()) clip->gotoAndPlay("anim_in");
}

void TemplateModalScreen::animShowContent() {
    if (_isClosing) return;
    if (const auto clip = content()) {
        clip->setVisible(true);
        clip->gotoAndPlay("anim_in");
    }
    UiEvents::playSound(motalAudio());
    _hasContentDisplayed = true;
}

void TemplateModalScreen::hideContent() {
    if (_isClosing) return;
    if (const auto clip = content()) {
        clip->setVisible(false);
        clip->gotoAndPlay("anim_out");
    }
    // Until animShowContent sets this again, onBackPressed does nothing.
    _hasContentDisplayed = false;
}

void TemplateModalScreen::close() {
    if (_isClosing) return;
    UiEvents::onInterest(TutorialInterests::kPopupClose, nullptr);
    hide();
    const auto clip = content();
    if (!clip) return;
    _isClosing = true;
    _movie->mouseChildren = false; // a second tap would do once more what the first one did
    // Frames count from 0 here: with 30 of them the script sits on frame 29, so the animation is
    // seen to its end.
    clip->addFrameScript(clip->totalFrames() - 1,
                         movie::Listener(life(),
                                         [this] {
                                             // This runs from within the clip's playback, so the
                                             // screen is only marked here and not destroyed on the
                                             // spot.
                                             destroyOnUpdate = true;
                                             showScreen(false);
                                         }),
                         true);
}

void TemplateModalScreen::onBackPressed() {
    if (_hasContentDisplayed) close();
}

} // namespace ZOL
