/*
 * Fills a modal offer from a small table and acts on the answer. The mode in the screen's
 * parameters picks a row, which names the message, the background and the character to show;
 * everything else of the kind is hidden. Both buttons and the back key end in answer(), which
 * closes the screen, reports the choice to the tutorial and, for yes alone, stores the mode.
 */
#include "hub/InterstitialScreen.h"

#include "core/Reflect.h"
#include "defs/TutorialInterests.h"
#include "platform/engine/Preferences.h"
#include "platform/movie/TextField.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

SCREEN_TYPE(InterstitialScreen);

DESCRIBE(InterstitialScreen::InterstitialScreenParams, FIELD(initState));

using movie::MovieClip;

namespace {

struct Offer {
    const char *initState, *message, *background, *character;
};
// The last row must stay last, since offerOf() falls back to it. It has no character, so users of
// the table check for null.
constexpr Offer kOffers[] = {{"sh", "interstitial_shooting", "shooting", "character_shooting"},
                             {"ca", "interstitial_combat", "combat", "character_combat"},
                             {"cs", "interstitial_city", "city", "character_city"},
                             {"", "interstitial_city", "city", nullptr}}; // for all others

const Offer& offerOf(const std::string& initState) {
    for (const Offer& offer : kOffers)
        if (initState == offer.initState) return offer;
    return std::end(kOffers)[-1];
}

} // namespace

void InterstitialScreen::onMovieLoaded() {
    const Offer& offer = offerOf(params<Params>().initState);
    const std::string message = LocaleManager::text(offer.message);
    _movie->stopAll();

    const auto content = find("content");
    UIUtil::setUIChildrenVisible(content, "background", false);
    UIUtil::setUIVisible(content, std::string("background/") + offer.background, true);
    UIUtil::setUIText(content, std::string("background/") + offer.background + "/bubble/content", message);
    // All characters are hidden first, the chosen one included; the next step shows that one
    // again. With the fallback row none remains visible.
    for (const Offer& other : kOffers)
        if (other.character) UIUtil::setUIVisible(content, other.character, false);
    if (const auto character = offer.character ? UIUtil::findUIElem(content, offer.character) : nullptr) {
        character->setVisible(true);
        character->setGlobalX(_movie->globalX());
    }
    UIUtil::setUIText(content, "bubble/content", message);
    UIUtil::setUIVisible(content, "name_badge", false);

    // This helper may capture by reference because it is used only within this method. The click
    // handler outlives it and therefore takes `yes` by value.
    const auto button = [&](const char* name, bool yes, const char* sound, const char* label) {
        UIUtil::setUITextAlign(content, std::string(name) + "/txt", {}, movie::VerticalAlign::VCENTER);
        auto made = UIUtil::createButton(content, name, LocaleManager::text(label), [this, yes] { answer(yes); });
        made->soundEnabled = sound;
        made->overrideTextSize(46);
        return made;
    };
    _yes = button("yes", true, "kUISelectedYes", "interstitial_yes");
    _no = button("no", false, "kUISelectedNo", "interstitial_no");
    UiEvents::playSound("kUIModalOpen");
}

void InterstitialScreen::answer(bool yes) {
    // Copied before destroyScreen(), because the parameters belong to the screen; after that call
    // only the copy, the argument and static functions are used.
    const std::string mode = params<Params>().initState;
    destroyScreen();
    UiEvents::onInterest(yes ? TutorialInterests::kAffirmative : TutorialInterests::kNegative, nullptr);
    if (yes) engine::Preferences::set("gameLaunch", mode);
}

} // namespace ZOL
