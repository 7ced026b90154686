/*
 * Builds a message window from its parameters: texts, a sound, up to four buttons and, if asked
 * for, the common window frame. Clicks and the back key end in _onResponse, which hands the answer
 * to the callback and closes the window. The button table, the list of click handlers and the
 * array of buttons share one index.
 */
#include "ui/PopupScreen.h"

#include "platform/movie/TextField.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

SCREEN_TYPE(PopupScreen);

DESCRIBE(PopupScreen::PopupCreationParams, FIELD(heading), FIELD(body), FIELD(flags), FIELD(bgCancel),
         FIELD(backButtonClose), FIELD(headerAnimationLable), FIELD(templated), FIELD(headerTextFieldName),
         FIELD(initialTextboxText));

namespace {

struct Answer {
    unsigned flag;
    const char *clip, *label, *sound;
};
// The order is that of kClicks and of buttons: a new row needs an entry at the same place in both.
constexpr std::array kAnswers{Answer{PopupScreen::kShowYesButton, "yes_button", "yes", "kUISelectedYes"},
                              Answer{PopupScreen::kShowNoButton, "no_button", "no", "kUISelectedNo"},
                              Answer{PopupScreen::kShowOKButton, "ok_button", "ok", nullptr},
                              Answer{PopupScreen::kShowSubmitButton, "submit_button", "submit", nullptr}};

constexpr unsigned kAnyButton = PopupScreen::kShowYesButton | PopupScreen::kShowNoButton | PopupScreen::kShowOKButton |
                                PopupScreen::kShowSubmitButton;

} // namespace

std::shared_ptr<PopupScreen> PopupScreen::factory(Params params, bool navScreen) {
    return UIUtil::createScreen<PopupScreen>("UI/Popup.swf:MessagePopup", navScreen, std::move(params));
}

std::shared_ptr<PopupScreen> PopupScreen::showMessage(const std::string& heading, const std::string& body,
                                                      Response customResponse, unsigned flags) {
    const auto popup = factory({.heading = heading, .body = body, .flags = std::int32_t(flags)});
    ScreenManager::instance()->addScreenAtRoot(popup);
    // The callback is set after the popup has joined the tree, but before the caller gets it back.
    popup->addResponseCallback(std::move(customResponse));
    return popup;
}

void PopupScreen::onMovieLoaded() {
    const PopupCreationParams& p = popupParams();
    const auto flags = static_cast<unsigned>(p.flags);
    const MovieClipPtr own = p.templated ? _movie : find("content");
    loadedMovieClip = own;
    UIUtil::setUIText(own, "content", p.body);
    // Only yes and no together sound like a question: flags 3 do, but 7, with cancel added, give
    // the sound of a plain window.
    UiEvents::playSound(flags == (kShowYesButton | kShowNoButton) ? "kUIQuestion" : "kUIModalOpen");

    using Click = void (PopupScreen::*)(bool);
    constexpr Click kClicks[] = {&PopupScreen::_onYesClick, &PopupScreen::_onNoClick, &PopupScreen::_onOKClick,
                                 &PopupScreen::_onSubmitClick};
    for (std::size_t i = 0; i < kAnswers.size(); i++) {
        const auto clip = UIUtil::findUIElem<movie::MovieClip>(own, kAnswers[i].clip);
        if (!clip) continue;
        // Buttons are made for hidden clips too, so button() finds whatever the movie contains,
        // shown or not.
        buttons[i] =
            std::make_unique<Button>(clip, [this, click = kClicks[i]](bool enabled) { (this->*click)(enabled); });
        if (kAnswers[i].sound) buttons[i]->soundEnabled = kAnswers[i].sound;
        if (flags & kAnswers[i].flag)
            buttons[i]->setText(LocaleManager::text(kAnswers[i].label));
        else
            clip->setVisible(false);
    }

    const auto bounds = own ? own->find("bounds") : nullptr;
    // The background ends where the yes button begins. The cancel bit has no clip in the row:
    // flags 4 share no bit with the mask 27 and count as no button.
    if (bounds && buttons[0] && !(flags & kAnyButton)) bounds->setHeight(buttons[0]->movieClip()->y()); // no empty row

    if (p.templated) {
        // An empty function in place of the handler tells the frame that the background has no
        // cancel action.
        wrapInTemplateModal(p.heading, p.bgCancel ? std::function<void()>([this] { onBackPressed(); }) : nullptr);
    } else {
        if (!p.headerTextFieldName.empty()) UIUtil::setUIText(own, p.headerTextFieldName, p.heading);
        UIUtil::setUIVisible(_movie, "content/cancel_button", false);
    }
    // The height takes the scale of the width, so a button stretched sideways keeps its
    // proportions. Submit is left as it is.
    for (const unsigned flag : {kShowYesButton, kShowNoButton, kShowOKButton})
        if (const Button* own = button(flag)) own->movieClip()->setScaleY(own->movieClip()->scaleX());
    // With a delay just the vignette starts now and the content stays hidden.
    if (needContentDelay()) {
        hideContent();
        animShowVignette();
    } else {
        show();
    }
}

Button* PopupScreen::button(unsigned flag) const {
    for (std::size_t i = 0; i < kAnswers.size(); i++)
        if (kAnswers[i].flag == flag) return buttons[i].get();
    return nullptr;
}

void PopupScreen::_onResponse(unsigned answer) {
    // The callback is taken out before it is called, so a second click or a call back into this
    // window finds none and the answer is told once.
    if (const Response response = std::exchange(customResponse, {})) response(answer);
    close();
}

void PopupScreen::onBackPressed() {
    if (popupParams().backButtonClose) _onResponse(kActionCancel); // also while the content is still to come
}

} // namespace ZOL
