#include "platform/gestures/ScreenKeyboard.h"

#include "platform/gestures/Input.h"

#include <SDL.h>

namespace gestures {

ScreenKeyboard* ScreenKeyboard::current_ = nullptr;

std::shared_ptr<ScreenKeyboard> ScreenKeyboard::open(std::string text, Type type) {
    if (current_) current_->end(true);
    const std::shared_ptr<ScreenKeyboard> keyboard(new ScreenKeyboard(std::move(text)));
    current_ = keyboard.get();
    const char* const hint = type == Type::Number ? "number" : type == Type::Email ? "email" : "text";
    SDL_SetHint("SDL_ANDROID_INPUT_TYPE", hint); // a wish: systems that don't know it show their usual keys
    // What isn't a letter yet is shown by the input method, below where he has just touched the field.
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");
    SDL_Rect row{.h = 24};
    SDL_GetMouseState(&row.x, &row.y);
    SDL_SetTextInputRect(&row);
    SDL_StartTextInput();
    return keyboard;
}

ScreenKeyboard::~ScreenKeyboard() {
    if (current_ == this) end(true);
}

void ScreenKeyboard::end(bool cancelled) {
    done_ = true;
    cancelled_ = cancelled;
    current_ = nullptr;
    SDL_StopTextInput();
}

void ScreenKeyboard::eraseLast() {
    // All bytes of the last letter.
    while (!text.empty() && (text.back() & 0xC0) == 0x80) text.pop_back();
    if (!text.empty()) text.pop_back();
}

bool ScreenKeyboard::isVisible() { return current_ != nullptr; }

bool ScreenKeyboard::isOnScreen() { return SDL_HasScreenKeyboardSupport(); }

// Systems that show keys tell neither where nor how large: they take about the lower two fifths.
float ScreenKeyboard::coveredWidth() { return isVisible() && isOnScreen() ? Input::screenSize().x : 0; }
float ScreenKeyboard::coveredHeight() { return isVisible() && isOnScreen() ? Input::screenSize().y * 0.4f : 0; }

bool ScreenKeyboard::handle(const SDL_Event& event) {
    if (!current_) return false;
    if (event.type == SDL_TEXTINPUT) current_->text += event.text.text;
    if (event.type != SDL_KEYDOWN) return false;
    switch (event.key.keysym.sym) {
    case SDLK_BACKSPACE: current_->eraseLast(); return true;
    case SDLK_RETURN:
    case SDLK_KP_ENTER: current_->end(false); return true;
    case SDLK_ESCAPE:
    case SDLK_AC_BACK: current_->end(true); return true;
    case SDLK_v:
        if (event.key.keysym.mod & KMOD_CTRL) current_->text += Input::clipboard();
        return false;
    default: return false;
    }
}

} // namespace gestures
