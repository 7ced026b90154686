/*
 * Shows a confirmation window with a heading, a message and up to six buttons, and hands the
 * player's choice to the caller's callbacks. The factory stores the whole question in the screen's
 * params. onMovieLoaded builds the buttons from it, and a click reads it again and goes through
 * answer, which closes the window.
 */
#include "store/CurrencyConfirmScreen.h"

#include "defs/TutorialInterests.h"
#include "player/UserManager.h"
#include "ui/PriceColor.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

SCREEN_TYPE(CurrencyConfirmScreen);

static CurrencySet::CurrencyType typeOf(Button::Currency currency) {
    using Type = CurrencySet::CurrencyType;
    switch (currency) {
    case Button::Currency::SH: return Type::sSoftC;
    case Button::Currency::CS: return Type::cSoftC;
    case Button::Currency::CA: return Type::caSoftC;
    case Button::Currency::INVALID: break;
    }
    // INVALID, the default in the params, ends here, so a question that names no mode is checked
    // against hard currency.
    return Type::hardC;
}

std::shared_ptr<CurrencyConfirmScreen> CurrencyConfirmScreen::factory(CurrencyConfirmCreationParams params) {
    return UIUtil::createScreen<CurrencyConfirmScreen>("UI/Modal_CurrencyConfirm.swf:Modal_CurrencyConfirm", false,
                                                       Params{.question = std::move(params)});
}

void CurrencyConfirmScreen::onMovieLoaded() {
    const CurrencyConfirmCreationParams& question = params<Params>().question;
    UIUtil::setUITextMultiline(_movie, "modal_content/message/txt", true);
    UIUtil::setUIText(_movie, "modal_content/message/txt", question.body);
    struct Place {
        const char* path;
        Buttons flag;
    };
    constexpr Place kPlaces[] = {{"modal_content/buyrighthc_btn", YesHC}, {"modal_content/buyrightsc_btn", YesSC},
                                 {"modal_content/negative_btn", No},      {"modal_content/buymidhc_btn", OkHC},
                                 {"modal_content/buymidsc_btn", OkSC},    {"header/close_button", Close}};
    CurrencySet price;
    price.setCurrency(typeOf(question.currencyType), question.currencyAmount);
    // The index ties _buttons to kPlaces: both need six entries, or the loop would miss a button
    // or read past the table.
    for (std::size_t i = 0; i < _buttons.size(); i++) {
        const auto& [path, flag] = kPlaces[i];
        auto& button = _buttons[i] = UIUtil::createButton(_movie, path, [this, flag] {
            const auto& asked = params<Params>().question;
            // Close counts as no answer: it calls neither onNo nor onYes.
            answer(flag == Close ? nullptr : flag == No ? asked.onNo : asked.onYes);
        });
        // The flags form a bit mask: with OkHC | Close, 8 + 32 = 40, those two buttons are shown
        // and the other four are hidden.
        button->setVisible(question.buttons & flag);
        if (!(question.buttons & flag) || flag == No || flag == Close) continue;
        if (!question.currencyTitle.empty()) button->setText(question.currencyTitle);
        button->setPrice(question.currencyAmount, question.currencyType);
        button->waitToBeSeen();
        colorPrice(*button, UserManager::user->hasEnoughCurrency(price));
    }
    openWindow(question.heading);
}

// An empty callback is skipped, so a caller may leave onYes or onNo out.
void CurrencyConfirmScreen::answer(const OnButton& callback) {
    if (callback) callback();
    UiEvents::onInterest(TutorialInterests::kPopupClose, nullptr);
    destroyScreen();
}

} // namespace ZOL
