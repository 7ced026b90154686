/*
 * Fills the movie with the texts of one definition and leads both buttons, the cancel button, a
 * click on the vignette and the back key to answer. That starts the chosen tutorial, if there is
 * one, and then destroys the screen.
 */
#include "ui/PopupNotificationScreen.h"

#include "core/Reflect.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

SCREEN_TYPE(PopupNotificationScreen);

DESCRIBE(PopupNotificationScreen::PopupNotificationScreenParams, FIELD(def));

void PopupNotificationScreen::onMovieLoaded() {
    const PopupDefs::PopupDef& def = params<Params>().def;
    _movie->stopAll();
    const auto content = find("content");
    UIUtil::setUIText(content, "content", LocaleManager::text(def.bodyText));
    UIUtil::setUIText(content, "header", LocaleManager::text(def.headerText));
    if (const auto header = UIUtil::findUIElem<movie::MovieClip>(content, "section_header"))
        header->gotoAndStop("NO_STAT");

    // The action is read from the parameters at the click, since the local reference def ends with
    // this method.
    const auto accept = [this] { answer(params<Params>().def.okButtonAction); };
    const auto dismiss = [this] { answer(params<Params>().def.dismissAction); };
    _no = UIUtil::createButton(content, "no_button", LocaleManager::text(def.dismissButtonText), dismiss);
    _yes = UIUtil::createButton(content, "yes_button", LocaleManager::text(def.okButtonText), accept);
    UIUtil::setUIVisible(content, "ok_button", false);
    // Cancel and the vignette count as a dismissal, so they start the same tutorial as the no
    // button.
    _cancel = UIUtil::createButton(UIUtil::findUIElem<movie::MovieClip>(content, "cancel_button"), dismiss);
    if (const auto vignette = UIUtil::findUIElem(_movie, "vignette"))
        vignette->add("click", movie::Listener(life(), dismiss));
    // Seen as soon as it has loaded, whatever the answer will be; without an id there is nothing
    // to remember.
    if (!def.id.empty()) UserManager::user->addSeenPopup(def.id);
    UiEvents::playSound("kUIPopUpNotify");
}

void PopupNotificationScreen::answer(const std::string& tutorial) {
    // Copied first, because the argument refers into the parameters and starting a tutorial may
    // already close this screen.
    const std::string id = tutorial; // of the parameters, which go with the screen
    if (!id.empty()) startTutorial(id);
    destroyScreen();
}

} // namespace ZOL
