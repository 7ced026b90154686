#include "social/screens/NameScreen.h"

#include "core/Log.h"
#include "core/Pattern.h"
#include "core/Strings.h"
#include "core/Utf.h"
#include "core/WhileAlive.h"
#include "defs/CommonDefs.h"
#include "platform/movie/Stage.h"
#include "platform/movie/TextField.h"
#include "player/UserManager.h"
#include "social/Profanity.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

DESCRIBE_DERIVED(NameScreen::CreateParams, PopupScreen::PopupCreationParams, FIELD(lockClose), FIELD(clearNameField));
SCREEN_TYPE(NameScreen);

using movie::MovieClip;
using movie::TextField;

void NameScreen::onMovieLoaded() {
    PopupScreen::onMovieLoaded();
    const bool startsEmpty = params<CreateParams>().clearNameField;
    UIUtil::setUIText(loadedMovieClip, "content", LocaleManager::text("name_about"));
    UIUtil::setUIText(loadedMovieClip, "name_suggestions", LocaleManager::text("enter_new_name_text"));
    _nameInput = UIUtil::findUIElem<MovieClip>(loadedMovieClip, "input");
    _nameInputTxt = UIUtil::findUIElem<TextField>(_nameInput, "txt");
    if (!_nameInputTxt) return;
    _nameInput->stop();
    _nameInputTxt->add("focusOut", {this, &NameScreen::onFocusOut});
    _nameInputTxt->add("focusIn", {this, &NameScreen::onFocusIn});
    _nameInputTxt->add("change", {this, &NameScreen::onChange});
    _nameInputTxt->maxCharacters = CommonDefs::instance()->maxNameLength;
    _nameInputTxt->setText(startsEmpty ? std::string() : UserManager::user->name);
    if (movie::Stage* stage = _nameInputTxt->stage()) stage->setFocus(_nameInputTxt);
    if (startsEmpty)
        _checkName();
    else
        _setNameState(NameState::UNCHANGED, LocaleManager::text("enter_new_name_text"));
}

void NameScreen::onFocusOut() {
    _nameInputFocused = false;
    _checkName();
}

void NameScreen::onChange() {
    if (_nameInputFocused) _checkName();
}

// ---- the name

void NameScreen::_checkName() {
    if (_nameState == NameState::CHECKING) return;
    static const Pattern invalidCharacters("[^\\w\\s]"), leadingSpace("^\\s+");
    constexpr std::size_t kNameLengthMin = 1;
    const std::string& typed = _nameInputTxt->text();
    if (typed == UserManager::user->name)
        return _setNameState(NameState::UNCHANGED, LocaleManager::text("enter_new_name_text"));
    _pendingName = leadingSpace.replace(typed, [](std::string_view) { return std::string(); });
    if (_pendingName != typed) _nameInputTxt->setText(_pendingName);

    const auto refuse = [this](const char* why, LocaleManager::Values values = {}) {
        _setNameState(NameState::INVALID, LocaleManager::text(why, values));
    };
    const std::size_t length = Utf::length(_pendingName);
    const std::int32_t most = CommonDefs::instance()->maxNameLength;
    if (length > std::size_t(most)) return refuse("name_too_long", {{"num", most}});
    if (length == 0) return refuse("name_please_input");
    if (length < kNameLengthMin) return refuse("name_too_short", {{"num", std::int32_t(kNameLengthMin)}});
    if (invalidCharacters.matches(_pendingName)) return refuse("invalid_characters");
    if (Profanity::instance()->isBadWord(_pendingName)) return refuse("name_is_profane");
    _setNameState(NameState::VALID,
                  LocaleManager::text("name_is_valid", {{"val", std::string(Strings::trim(_pendingName))}}));
}

void NameScreen::_setNameState(NameState state, const std::string& message) {
    _nameState = state;
    UIUtil::setUIText(loadedMovieClip, "name_suggestions", message);
    if (Button* submit = button(kShowSubmitButton)) submit->setEnabled(state == NameState::VALID);
}

void NameScreen::_onSubmitClick(bool enabled) {
    if (!enabled || !_nameInputTxt) return;
    _checkName();
    if (_nameState != NameState::VALID) {
        Log::Warn("Attempting to set name while name sate is not VALID");
        return;
    }
    _setNameState(NameState::CHECKING, LocaleManager::text("name_please_wait_text"));
    const PromisePtr named = UserManager::instance()->setName(std::string(Strings::trim(_pendingName)));
    if (const auto& onDone = popupParams().onSubmitDone) named->done(onDone); // also when he has closed the window
    named->done(whileAlive(this, [this] { close(); }));
    named->fail(whileAlive(this, [this] {
        _nameInputTxt->setText(UserManager::user->name);
        _setNameState(NameState::UNCHANGED, LocaleManager::text("name_set_error"));
    }));
}

void NameScreen::onUpdate(float) {
    if (!_nameInputTxt) return;
    const bool isChecking = _nameState == NameState::CHECKING;
    _nameInput->gotoAndStop(isChecking ? "disabled" : _nameInputFocused ? "focused" : "default");
    _nameInputTxt->alpha = isChecking ? 0.5f : 1;
    _nameInput->mouseEnabled = _nameInput->mouseChildren = !isChecking;
}

void NameScreen::onBackPressed() {
    if (!params<CreateParams>().lockClose) PopupScreen::onBackPressed();
}

} // namespace ZOL
