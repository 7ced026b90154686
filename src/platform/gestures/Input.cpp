#include "platform/gestures/Input.h"

#include "platform/engine/App.h"
#include "platform/engine/Clock.h"
#include "platform/engine/drawing/Display.h"
#include "platform/gestures/InputTaker.h"
#include "platform/gestures/ScreenKeyboard.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace gestures {

constexpr Key Key::Escape{SDLK_ESCAPE}, Key::Return{SDLK_RETURN}, Key::Backspace{SDLK_BACKSPACE},
    Key::Space{SDLK_SPACE}, Key::Left{SDLK_LEFT}, Key::Right{SDLK_RIGHT}, Key::Up{SDLK_UP}, Key::Down{SDLK_DOWN},
    Key::Shift{SDLK_LSHIFT}, Key::Control{SDLK_LCTRL}, Key::F1{SDLK_F1}, Key::F12{SDLK_F12};

namespace {

constexpr std::int64_t kMouse = -1; // among the system's numbers of fingers

// Switches that are held, and what became of them in this frame and will in the next.
class Switches {
public:
    void press(int code) {
        if (std::find(held_.begin(), held_.end(), code) != held_.end()) return; // repeated by the system
        held_.push_back(code);
        nextDown_.push_back(code);
    }
    void release(int code) {
        std::erase(held_, code);
        nextUp_.push_back(code);
    }
    void sample() {
        down_ = std::exchange(nextDown_, {});
        up_ = std::exchange(nextUp_, {});
    }
    bool wentDown(int code) const { return has(down_, code); }
    bool wentUp(int code) const { return has(up_, code); }
    bool isHeld(int code) const { return has(held_, code) || has(down_, code); }

private:
    static bool has(const std::vector<int>& codes, int code) {
        return std::find(codes.begin(), codes.end(), code) != codes.end();
    }
    std::vector<int> held_, down_, up_, nextDown_, nextUp_;
};

struct State {
    std::vector<Touch> touches, next;
    std::vector<std::pair<std::int64_t, int>> fingers; // the system's numbers and ours, in order of touching
    Point pointer, moved, nextMoved;
    float wheel = 0, nextWheel = 0;
    bool isMouse = false;
    Switches keys, buttons;
};
State state;

Point pixels(float x, float y) { // shares of the window, from its upper left corner
    const Point size = Input::screenSize();
    return {x * size.x, (1 - y) * size.y};
}

Point mousePoint(int x, int y) {
    int width = 1, height = 1;
    if (SDL_Window* window = engine::Display::window())
        SDL_GetWindowSize(window, &width, &height);
    else
        return {static_cast<float>(x), Input::screenSize().y - static_cast<float>(y)};
    return pixels(static_cast<float>(x) / static_cast<float>(width),
                  static_cast<float>(y) / static_cast<float>(height));
}

void point(Point at) {
    state.nextMoved += at - state.pointer;
    state.pointer = at;
}

// Windows may have made the game's picture smaller.
Point inGame(Point onScreen) { return InputTaker::first ? InputTaker::first->inGame(onScreen) : onScreen; }

void touch(std::int64_t system, Touch::Phase phase, Point onScreen) {
    point(onScreen);
    const auto known = std::find_if(state.fingers.begin(), state.fingers.end(),
                                    [&](const auto& finger) { return finger.first == system; });
    int finger = 0;
    if (phase == Touch::Phase::Down) {
        if (known != state.fingers.end()) return;
        state.isMouse = system == kMouse;
        while (Input::fingerDown(finger)) ++finger; // the lowest number that is free
        state.fingers.emplace_back(system, finger);
    } else {
        if (known == state.fingers.end()) return;
        finger = known->second;
        if (phase != Touch::Phase::Move) state.fingers.erase(known);
    }
    if (InputTaker::first && InputTaker::first->takes(Touch{finger, phase, onScreen})) return;
    const Point at = inGame(onScreen);
    if (phase == Touch::Phase::Move) {
        for (auto last = state.next.rbegin(); last != state.next.rend(); ++last) {
            if (last->finger != finger) continue;
            if (last->phase != Touch::Phase::Move) break;
            last->point = at;
            return;
        }
    }
    state.next.push_back({finger, phase, at});
}

void cancelAll() {
    for (const auto& [system, finger] : std::vector(state.fingers)) touch(system, Touch::Phase::Cancel, state.pointer);
}

int codeOf(const SDL_KeyboardEvent& key) { return key.keysym.sym == SDLK_AC_BACK ? SDLK_ESCAPE : key.keysym.sym; }

bool isTyped(Key key) { return ScreenKeyboard::isVisible() && key.code > 32 && key.code < 127; }

} // namespace

void Input::start() {
    static bool started = false;
    if (std::exchange(started, true)) return;
    engine::App::onSystemEvent.add([](const SDL_Event& event) { handle(event); });
    engine::App::add(engine::App::Step::Input, [] { sample(); });
}

void Input::handle(const SDL_Event& event) {
    if (InputTaker::first && InputTaker::first->takes(event)) return; // before a field of the game that is still open
    if (ScreenKeyboard::handle(event)) return;
    switch (event.type) {
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: {
        const Touch::Phase phase = event.type == SDL_FINGERDOWN ? Touch::Phase::Down
                                   : event.type == SDL_FINGERUP ? Touch::Phase::Up
                                                                : Touch::Phase::Move;
        touch(event.tfinger.fingerId, phase, pixels(event.tfinger.x, event.tfinger.y));
        break;
    }
    case SDL_MOUSEMOTION: {
        if (event.motion.which == SDL_TOUCH_MOUSEID) break; // comes as a finger too
        const Point at = mousePoint(event.motion.x, event.motion.y);
        point(at);
        touch(kMouse, Touch::Phase::Move, at);
        break;
    }
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
        if (event.button.which == SDL_TOUCH_MOUSEID) break;
        const bool down = event.type == SDL_MOUSEBUTTONDOWN, isMain = event.button.button == SDL_BUTTON_LEFT;
        const int button = isMain ? 0 : event.button.button == SDL_BUTTON_RIGHT ? 1 : 2;
        if (down)
            state.buttons.press(button);
        else
            state.buttons.release(button);
        if (isMain)
            touch(kMouse, down ? Touch::Phase::Down : Touch::Phase::Up, mousePoint(event.button.x, event.button.y));
        break;
    }
    case SDL_MOUSEWHEEL: state.nextWheel += event.wheel.preciseY; break;
    case SDL_KEYDOWN: state.keys.press(codeOf(event.key)); break;
    case SDL_KEYUP: state.keys.release(codeOf(event.key)); break;
    case SDL_APP_WILLENTERBACKGROUND: cancelAll(); break;
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) cancelAll();
        break;
    default: break;
    }
}

void Input::sample() {
    state.touches = std::exchange(state.next, {});
    state.moved = std::exchange(state.nextMoved, {});
    constexpr float kShare = 0.3f, kLeast = 0.02f; // notches
    state.wheel =
        std::abs(state.nextWheel) > kLeast ? state.nextWheel * engine::Clock::shareNow(kShare) : state.nextWheel;
    state.nextWheel -= state.wheel;
    state.keys.sample();
    state.buttons.sample();
}

std::span<const Touch> Input::touches() { return state.touches; }

bool Input::fingerDown(int index) {
    return std::any_of(state.fingers.begin(), state.fingers.end(),
                       [&](const auto& finger) { return finger.second == index; });
}

Point Input::pointer() { return inGame(state.pointer); }

bool Input::wentDown(Key key) { return !isTyped(key) && state.keys.wentDown(key.code); }
bool Input::wentUp(Key key) { return !isTyped(key) && state.keys.wentUp(key.code); }
bool Input::isHeld(Key key) { return !isTyped(key) && state.keys.isHeld(key.code); }
float Input::wheel() { return state.wheel; }
bool Input::wentDown(int mouseButton) { return state.buttons.wentDown(mouseButton); }
bool Input::isHeld(int mouseButton) { return state.buttons.isHeld(mouseButton); }

float Input::axis(std::string_view name) {
    const auto between = [](Key less, char lessLetter, Key more, char moreLetter) {
        const bool low = isHeld(less) || isHeld(Key(lessLetter)), high = isHeld(more) || isHeld(Key(moreLetter));
        return static_cast<float>(high) - static_cast<float>(low);
    };
    if (name == "Mouse X") return state.moved.x;
    if (name == "Mouse Y") return state.moved.y;
    if (name == "Horizontal") return between(Key::Left, 'a', Key::Right, 'd');
    if (name == "Vertical") return between(Key::Down, 's', Key::Up, 'w');
    return 0;
}

Point Input::screenSize() {
    if (!engine::Display::isOpen()) return {1080, 1920};
    return {static_cast<float>(engine::Display::width()), static_cast<float>(engine::Display::height())};
}

bool Input::isTouchDevice() { return SDL_GetNumTouchDevices() > 0; }
bool Input::isMouse() { return state.isMouse; }

void Input::setCursor(const engine::Image& picture, Point hotSpot) {
    static SDL_Cursor* own = nullptr;
    SDL_Cursor* const old = std::exchange(own, nullptr);
    if (!picture.empty()) {
        engine::Image rows(picture.width, picture.height); // the system wants the upper row first
        for (int y = 0; y < picture.height; ++y)
            std::copy_n(picture.at(0, picture.height - 1 - y), std::size_t(picture.width) * 4, rows.at(0, y));
        if (SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(rows.pixels.data(), rows.width, rows.height, 32,
                                                                      rows.width * 4, SDL_PIXELFORMAT_RGBA32)) {
            own = SDL_CreateColorCursor(surface, static_cast<int>(hotSpot.x), static_cast<int>(hotSpot.y));
            SDL_FreeSurface(surface);
        }
    }
    SDL_SetCursor(own ? own : SDL_GetDefaultCursor());
    if (old) SDL_FreeCursor(old);
}

std::string Input::clipboard() {
    char* const text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void Input::setClipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

} // namespace gestures
