#include "platform/device/Absence.h"
#include "platform/engine/App.h"

#include <SDL.h>
#include <gtest/gtest.h>

// Some desktops let a window be pressed without its focus.
TEST(Absence, EndsWhenTheWindowIsBackOrPressed) {
    EXPECT_FALSE(device::isPlayerAway());
    const auto after = [](SDL_Event event) {
        engine::App::onSystemEvent(event);
        return device::isPlayerAway();
    };
    const auto window = [](SDL_WindowEventID what) {
        SDL_Event event{.type = SDL_WINDOWEVENT};
        event.window.event = what;
        return event;
    };
    EXPECT_TRUE(after(window(SDL_WINDOWEVENT_FOCUS_LOST)));
    EXPECT_TRUE(after({.type = SDL_MOUSEMOTION}));
    EXPECT_FALSE(after(window(SDL_WINDOWEVENT_FOCUS_GAINED)));
    for (const std::uint32_t press : {SDL_KEYDOWN, SDL_MOUSEBUTTONDOWN, SDL_FINGERDOWN}) {
        EXPECT_TRUE(after(window(SDL_WINDOWEVENT_FOCUS_LOST)));
        EXPECT_FALSE(after({.type = press}));
    }
}
