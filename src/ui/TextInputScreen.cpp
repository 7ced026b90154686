/*
 * Runs a popup with one text entry, from its prompt to the handing over of the text. The focus
 * listeners note the focus and clear the prompt; onUpdate turns that into the entry's look and
 * asks the caller's check whether submitting is allowed. When the submit answer comes, the trimmed
 * text goes to onTextEntered.
 */
#include "ui/TextInputScreen.h"

#include "core/Strings.h"
#include "platform/movie/TextField.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

SCREEN_TYPE(TextInputScreen);

using movie::MovieClip;
using movie::TextField;

void TextInputScreen::onMovieLoaded() {
    PopupScreen::onMovieLoaded();
    const PopupCreationParams& p = popupParams();
    const MovieClipPtr& content = loadedMovieClip;
    _submitButtonClip = UIUtil::findUIElem<MovieClip>(content, "submit_button");
    if (_submitButtonClip) {
        _submitButtonClip->mouseEnabled = !p.textCheck; // which decides otherwise
        _submitButtonClip->gotoAndStop("init");
    }
    _initialText = p.initialTextboxText;
    _nameInput = UIUtil::findUIElem<MovieClip>(content, "input");
    _nameInputTxt = UIUtil::findUIElem<TextField>(_nameInput, "txt");
    if (_nameInputTxt) {
        _nameInput->stop();
        _nameInputTxt->add("focusIn", {this, &TextInputScreen::onFocusIn});
        _nameInputTxt->add("focusOut", {this, &TextInputScreen::onFocusOut});
        _nameInputTxt->setText(_initialText.empty() ? "missing initial text" : _initialText);
    }
    const bool isInFrame = p.templated; // which shows the heading
    UIUtil::setUIText(content, "name_suggestions", isInFrame ? "" : LocaleManager::text(p.heading));
    // The entry is read when the answer arrives, so the callback gets the text as it stands then.
    // Other answers don't reach it.
    addResponseCallback([this](unsigned answer) {
        if (answer == kActionSubmit && _nameInputTxt && popupParams().onTextEntered)
            popupParams().onTextEntered(entered());
    });
    UiEvents::playSound("kUIModalOpen");
}

// Blanks around a name aren't part of it.
std::string TextInputScreen::entered() const { return std::string(Strings::trim(_nameInputTxt->text())); }

void TextInputScreen::onFocusIn() {
    _nameInputFocused = true;
    // Only the untouched prompt is cleared; what the player has typed stays when the entry gets
    // the focus again.
    if (_nameInputTxt->text() == _initialText) _nameInputTxt->setText("");
}

void TextInputScreen::onUpdate(float) {
    if (!_nameInputTxt) return;
    _nameInput->gotoAndStop(_nameInputFocused ? "focused" : "default");
    _nameInputTxt->alpha = 1;
    _nameInput->mouseEnabled = _nameInput->mouseChildren = true;
    // Without a check the submit button keeps the state that onMovieLoaded gave it.
    if (!popupParams().textCheck) return;
    // The prompt is passed along so that the check can refuse a text that hasn't been changed.
    const bool isGood = popupParams().textCheck(entered(), _initialText);
    if (_submitButtonClip) _submitButtonClip->mouseEnabled = isGood;
    if (Button* submit = button(kShowSubmitButton)) submit->setEnabled(isGood);
}

void TextInputScreen::onBackPressed() {
    PopupScreen::onBackPressed();
    destroyScreen();
}

} // namespace ZOL
