#include "app/AccountChoiceScreen.h"

#include "core/Date.h"
#include "core/Reflect.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(AccountChoiceScreen);

DESCRIBE(AccountChoiceScreen::Params, FIELD(currentUser), FIELD(linkedUser));

namespace {

// A login may ask before the game's texts have come: then it does so in English.
std::string text(const char* key, const char* english, const ASObject* context = nullptr) {
    const LocaleManager* texts = LocaleManager::instance();
    return texts && texts->ready() ? texts->getAutoFormatString(key, context)
                                   : LocaleManager::autoFormatString(english, context);
}

} // namespace

std::shared_ptr<AccountChoiceScreen> AccountChoiceScreen::factory(ObjectRef currentUser, ObjectRef linkedUser,
                                                                  AccountChoiceDelegate onChoice) {
    return UIUtil::createScreen<AccountChoiceScreen>(
        "UI/AccountChoiceScreen.swf:AccountChoicePopup", true,
        {.currentUser = std::move(currentUser), .linkedUser = std::move(linkedUser), .onChoice = std::move(onChoice)});
}

void AccountChoiceScreen::onMovieLoaded() {
    _buttons.push_back(UIUtil::createButton(_movie, "cancel_button", text("account_choice_cancel", "Decide later"),
                                            [this] { choose(AccountChoice::Cancel); }));
    UIUtil::setUIText(_movie, "desc_txt",
                      text("account_choice_text",
                           "This device and your account hold a game each. Which one do you want to go on with?"));
    showAccount("account_1", params<Params>().currentUser, AccountChoice::Current);
    showAccount("account_2", params<Params>().linkedUser, AccountChoice::Linked);
    openWindow(text("account_choice_title", "Two games"));
}

void AccountChoiceScreen::showAccount(const char* clip, const ObjectRef& account, AccountChoice choice) {
    const MovieClipPtr shown = find(clip);
    if (!shown || !account) return;
    const auto fill = [&](const char* field, const char* key, const std::string& placeholder, const Value& value) {
        UIUtil::setUIText(shown, field,
                          text(key, ('{' + placeholder + '}').c_str(), ASObject::make({{placeholder, value}}).get()));
    };
    Date created;
    created.setTimeSecs(account->getLong("installTime", 0));
    fill("account_name", "account_choice_name", "name", account->get(account->get("name").isText() ? "name" : "user"));
    fill("created_time", "account_choice_created", "date", created.formatTimeStrLocal());
    fill("currency_amount", "account_choice_hardC", "hardC", account->getLong("hardC", 0));
    fill("meta_score", "account_choice_metaScore", "score", account->getLong("totalMetaScore", 0));
    _buttons.push_back(UIUtil::createButton(shown, "choose_button", text("account_choice_button", "Keep this one"),
                                            [this, choice] { choose(choice); }));
}

void AccountChoiceScreen::choose(AccountChoice choice) {
    if (std::exchange(_hasChosen, true)) return;
    close();
    if (const AccountChoiceDelegate& tell = params<Params>().onChoice) tell(choice);
}

} // namespace ZOL
