// Two games claim this device, or one outside identity. The player says which one he goes on with.
#pragma once

#include "core/Reflected.h"
#include "player/UserManager.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class AccountChoiceScreen : public TemplateModalScreen {
    SCREEN(AccountChoiceScreen);

public:
    using AccountChoice = UserManager::AccountChoice;
    using AccountChoiceDelegate = std::function<void(AccountChoice)>;
    struct Params : ScreenCreationParams {
        ObjectRef currentUser, linkedUser; // as the server describes them
        AccountChoiceDelegate onChoice;    // called once

        REFLECTED(Params);
    };

    static std::shared_ptr<AccountChoiceScreen> factory(ObjectRef currentUser, ObjectRef linkedUser,
                                                        AccountChoiceDelegate onChoice);

    void onMovieLoaded() override;
    void onBackPressed() override { choose(AccountChoice::Cancel); }

private:
    void showAccount(const char* clip, const ObjectRef& account, AccountChoice choice);
    void choose(AccountChoice choice);

    std::vector<std::unique_ptr<Button>> _buttons;
    bool _hasChosen = false;
};

} // namespace ZOL
