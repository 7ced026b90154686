// Typing. On a phone the system shows its keyboard, elsewhere the keys of the computer do: Return is done, Escape
// cancels. The game asks once a frame.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

union SDL_Event;

namespace gestures {

class ScreenKeyboard {
public:
    enum class Type : std::uint8_t { Default, Number, Email, Name };

    // Only one is open: an earlier one counts as cancelled.
    static std::shared_ptr<ScreenKeyboard> open(std::string text, Type type = Type::Default);
    ~ScreenKeyboard();

    std::string text;                     // may be written
    bool isDone() const { return done_; } // also when cancelled
    bool wasCancelled() const { return cancelled_; }

    static bool isOnScreen(); // whether the system shows keys, as phones do
    // What it covers of the screen, in pixels.
    static float coveredWidth();
    static float coveredHeight();
    static bool isVisible();

    // Input passes all events on; true: it was meant for the keyboard alone.
    static bool handle(const SDL_Event& event);

private:
    explicit ScreenKeyboard(std::string text) : text(std::move(text)) {}
    void end(bool cancelled);
    void eraseLast();

    bool done_ = false, cancelled_ = false;
    static ScreenKeyboard* current_;
};

} // namespace gestures
