#include "app/ScriptHands.h"

#include "net/Gateway.h"
#include "platform/engine/App.h"
#include "platform/engine/Files.h"
#include "platform/engine/Life.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/sound/AudioDevice.h"
#include "platform/gestures/Input.h"

#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <numbers>
#include <string>
#include <thread>

namespace ZOL::ScriptHands {

FrameCosts costs;
int drawnFrames = 10;
QuenCore::Chance thumb;

// ---- time

// A clip that begins to play waits for the next picture. So each frame counts as one: else windows would open late, and
// sooner or later each time.
static void runOne(double step) {
    const unsigned before = movie::Stage::drawings();
    costs.runFrame(step);
    if (movie::Stage::drawings() == before) movie::Stage::countDrawing();
}

static auto oneFrameFromNow() { return std::chrono::steady_clock::now() + std::chrono::duration<double>(kFrame); }

bool waitFor(QuenCore::FunctionRef<bool()> condition, double seconds) {
    for (double time = 0;; time += kFrame) {
        const auto next = oneFrameFromNow();
        runOne(kFrame);
        if (condition()) return true;
        if (time >= seconds) return false;
        std::this_thread::sleep_until(next); // the servers go by the real clock
    }
}

void runFrame(double step) {
    const auto next = oneFrameFromNow();
    runOne(step);
    const Gateway* const gateway = Gateway::instance();
    const bool isAsked = gateway && gateway->hasNonChatPendingCalls();
    // Whose frames are quicker than the clock hears each sound too late: its file is read in the background.
    const bool isHeard = step <= kFrame && engine::AudioDevice::isRecorded();
    if (isAsked || isHeard) std::this_thread::sleep_until(next);
}

void pass(double seconds, double step) {
    if (step > kFrame) {
        for (double time = 0; time < seconds; time += step) runFrame(step);
        return;
    }
    int frames = std::max(1, int(seconds / kFrame));
    waitFor([&frames] { return --frames == 0; }, seconds);
}

void leaveGame(double seconds) {
    SDL_Event event{};
    event.type = SDL_APP_WILLENTERBACKGROUND; // takes the fingers away
    gestures::Input::handle(event);
    engine::Life::pause(true);
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
    engine::Life::pause(false);
}

void leaveWindow(double seconds) {
    const auto tell = [](SDL_WindowEventID what) {
        SDL_Event event{.type = SDL_WINDOWEVENT};
        event.window.event = what;
        SDL_PushEvent(&event);
    };
    tell(SDL_WINDOWEVENT_FOCUS_LOST);
    pass(seconds);
    tell(SDL_WINDOWEVENT_FOCUS_GAINED);
}

// ---- fingers and keys

// `part`: how far it has come.
static void touch(int finger, std::uint32_t type, const Way& way, float part) {
    const auto& [from, to] = way;
    const engine::Vector2 size = gestures::Input::screenSize();
    SDL_Event event{};
    event.type = type;
    event.tfinger.fingerId = finger;
    event.tfinger.x = (from.x + (to.x - from.x) * part) / size.x;
    event.tfinger.y = (from.y + (to.y - from.y) * part) / size.y;
    gestures::Input::handle(event);
}

void step(int finger, const Way& way, int step, int steps) {
    if (step < 0 || step > steps) return;
    const auto type = step == 0 ? SDL_FINGERDOWN : step == steps ? SDL_FINGERUP : SDL_FINGERMOTION;
    touch(finger, type, way, float(step) / float(steps));
}

void move(const std::vector<Way>& ways, double seconds, double rest, std::string_view picture) {
    const auto all = [&](std::uint32_t type, float part) {
        for (std::size_t i = 0; i < ways.size(); i++) touch(int(i), type, ways[i], part);
        runFrame();
    };
    all(SDL_FINGERDOWN, 0);
    for (int step = 0; step < int(rest / kFrame); step++) runFrame();
    const int steps = int(seconds / kFrame);
    for (int step = 1; step <= steps; step++) all(SDL_FINGERMOTION, float(step) / float(steps));
    if (!picture.empty()) writePicture(picture);
    all(SDL_FINGERUP, 1);
}

void tap(movie::Point at, double seconds) {
    constexpr float kLeast = 6, kMost = 18;              // in design units
    constexpr float kShortest = 0.04f, kLongest = 0.22f; // seconds after the frame in which it came down
    const float way = thumb.real(kLeast, kMost) * movie::Screen::current().scale();
    const float direction = thumb.real(0, 2 * std::numbers::pi_v<float>);
    const movie::Point slipped{at.x + way * std::cos(direction), at.y + way * std::sin(direction)};
    const float lasts = thumb.real(kShortest, kLongest);
    move({{at, slipped}}, seconds > 0 ? seconds : lasts);
}

void sendKey(std::uint32_t type, SDL_Keycode code, std::uint16_t modifiers) {
    SDL_Event event{};
    event.type = type;
    event.key.keysym.sym = code;
    event.key.keysym.mod = modifiers;
    gestures::Input::handle(event);
    runFrame();
}

void pressKey(SDL_Keycode code, std::uint16_t modifiers) {
    sendKey(SDL_KEYDOWN, code, modifiers);
    sendKey(SDL_KEYUP, code);
}

// ---- pictures

void writePicture(std::string_view file) {
    engine::App::drawOneFrameIn(1);
    for (int i = 0; i < 2; i++) runFrame(); // what is drawn into a texture is seen in the next frame
    engine::Files::write(std::string(file), engine::Display::png());
    engine::App::drawOneFrameIn(drawnFrames);
}

} // namespace ZOL::ScriptHands
