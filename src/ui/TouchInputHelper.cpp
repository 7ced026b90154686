#include "ui/TouchInputHelper.h"

#include "core/Utf.h"
#include "platform/engine/SceneObject.h"
#include "platform/movie/StageHost.h"
#include "ui/LocaleManager.h"

#include <algorithm>

namespace ZOL {

namespace {

// Whether a text can be written there: another page may have taken its place, or its window is hidden.
bool isShown(const movie::TextField& field) {
    const movie::DisplayObject* object = &field;
    while (object && object->visible()) object = object->parent();
    return field.stage() && !object;
}

} // namespace

void TouchInputHelper::onStarted() {
    const auto* host = object()->get<movie::StageHost>();
    if (!host) return;
    host->stage()->add("focusIn", {this, &TouchInputHelper::onTouchKeyboardFocusIn});
    host->stage()->add("focusOut", {this, &TouchInputHelper::onTouchKeyboardFocusOut});
}

// The keyboard opens with the next frame: screens empty a field of its prompt when it gets the focus.
void TouchInputHelper::onTouchKeyboardFocusIn(movie::FocusEvent& event) {
    keyboard.reset();
    activeInput = std::dynamic_pointer_cast<movie::TextField>(event.target->shared_from_this());
}

void TouchInputHelper::onTouchKeyboardFocusOut() {
    keyboard.reset();
    activeInput.reset();
}

void TouchInputHelper::openKeyboard(const movie::TextField& field) {
    prevText = field.text();
    keyboard = gestures::ScreenKeyboard::open(prevText);
}

void TouchInputHelper::takeText(movie::TextField& field) {
    if (keyboard->text == prevText) {
        keyboard->text = prevText = field.text(); // its screen may have put a refused line back
        return;
    }
    std::string text = LocaleManager::inputSanitize(keyboard->text);
    // What is pasted may hold tabs and line breaks: the server takes no name with them.
    std::ranges::replace_if(
        text, [](unsigned char c) { return c < ' ' || c == 0x7F; }, ' ');
    if (field.maxCharacters > 0) text = Utf::cut(text, std::size_t(field.maxCharacters));
    keyboard->text = prevText = text;
    field.setText(text);
}

void TouchInputHelper::onFrame() {
    const auto stage = object()->get<movie::StageHost>()->stage();
    const auto field = activeInput.lock();
    if (!field || !isShown(*field)) { // something else than a finger has closed its window or opened another page
        stage->setFocus(nullptr);
        return onTouchKeyboardFocusOut(); // which a field that has left the stage can't tell
    }
    if (!keyboard) openKeyboard(*field);
    takeText(*field);
    if (!keyboard->isDone()) return;
    const bool isSent = !keyboard->wasCancelled();
    if (const auto submit = isSent ? field->submit : nullptr) submit();
    // Keys on the screen would hide the answers.
    if (isSent && field->goesOn && !gestures::ScreenKeyboard::isOnScreen() && stage->focus() == field)
        openKeyboard(*field);
    else
        stage->setFocus(nullptr);
}

} // namespace ZOL
