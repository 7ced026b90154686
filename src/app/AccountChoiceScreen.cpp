#include "app/AccountChoiceScreen.h"

#include "core/Date.h"
#include "core/Reflect.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(AccountChoiceScreen);

DESCRIBE(AccountChoiceScreen::Params, FIELD(currentUser), FIELD(linkedUser));

std::shared_ptr<AccountChoiceScreen> AccountChoiceScreen::factory(ObjectRef currentUser, ObjectRef linkedUser,
                                                                  AccountChoiceDelegate onChoice) {
    return UIUtil::createScreen<AccountChoiceScreen>(
        "UI/AccountChoiceScreen.swf:AccountChoicePopup", true,
        {.currentUser = std::move(currentUser), .linkedUser = std::move(linkedUser), .onChoice = std::move(onChoice)});
}

void AccountChoiceScreen::onMovieLoaded() {
    _buttons.push_back(UIUtil::createButton(_movie, "cancel_button", LocaleManager::text("account_choice_cancel"),
                                            [this] { choose(AccountChoice::Cancel); }));
    UIUtil::setUIText(_movie, "desc_txt", LocaleManager::text("account_choice_text"));
    showAccount("account_1", params<Params>().currentUser, AccountChoice::Current);
    showAccount("account_2", params<Params>().linkedUser, AccountChoice::Linked);
    openWindow(LocaleManager::text("account_choice_title"));
}

void AccountChoiceScreen::showAccount(const char* clip, const ObjectRef& account, AccountChoice choice) {
    const MovieClipPtr shown = find(clip);
    if (!shown || !account) return;
    const auto fill = [&](const char* field, const char* key, const std::string& placeholder, const Value& value) {
        UIUtil::setUIText(shown, field, LocaleManager::text(key, {{placeholder, value}}));
    };
    Date created;
    created.setTimeSecs(account->getLong("installTime", 0));
    fill("account_name", "account_choice_name", "name", account->get(account->get("name").isText() ? "name" : "user"));
    fill("created_time", "account_choice_created", "date", created.formatTimeStrLocal());
    fill("currency_amount", "account_choice_hardC", "hardC", account->getLong("hardC", 0));
    fill("meta_score", "account_choice_metaScore", "score", account->getLong("totalMetaScore", 0));
    _buttons.push_back(UIUtil::createButton(shown, "choose_button", LocaleManager::text("account_choice_button"),
                                            [this, choice] { choose(choice); }));
    _buttons.back()->waitToBeSeen(); // the question comes by itself
}

void AccountChoiceScreen::choose(AccountChoice choice) {
    if (std::exchange(_hasChosen, true)) return;
    close();
    if (const AccountChoiceDelegate& tell = params<Params>().onChoice) tell(choice);
}

} // namespace ZOL
