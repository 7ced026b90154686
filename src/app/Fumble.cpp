#include "app/Fumble.h"

#include "app/ScriptHands.h"
#include "app/ScriptPlaces.h"
#include "core/Chance.h"
#include "platform/gestures/Input.h"
#include "platform/movie/StageHost.h"
#include "platform/movie/TextField.h"
#include "ui/ScreenManager.h"

#include <SDL.h>

#include <chrono>
#include <cstdio>
#include <thread>

namespace ZOL {

using movie::Point;

namespace {

class Child {
public:
    explicit Child(std::uint64_t seed) : _chance(seed) {}

    void act() {
        const int deed = _chance.integer(0, 100);
        if (deed < 60) {
            tap(button(), 1);
        } else if (deed < 68) {
            tap(button(), 3);
        } else if (deed < 73) {
            const Point one = button(), other = button();
            ScriptHands::move({{one, one}, {other, other}}, 0);
        } else if (deed < 78) {
            tap(anywhere(), 1);
        } else if (deed < 88) {
            const Point from = _chance.integer(0, 2) ? button() : anywhere();
            const float moves = _chance.real(0, 0.6f), rests = _chance.integer(0, 2) ? 0 : _chance.real();
            ScriptHands::move({{from, anywhere()}}, moves, rests);
        } else if (deed < 96) {
            std::printf(" back");
            ScriptHands::pressKey(SDLK_AC_BACK);
        } else if (deed < 98) {
            std::printf(" leaves");
            ScriptHands::leaveGame(0.05);
        } else {
            type();
        }
    }

    int restsFor() { return _chance.integer(0, 4) ? _chance.integer(0, 10) : _chance.integer(0, 90); } // frames

    bool sawButtons = true;

private:
    static void tap(const Point& at, int times) {
        while (times-- > 0) ScriptHands::tap(at);
    }

    Point anywhere() {
        const engine::Vector2 size = gestures::Input::screenSize();
        const Point at{_chance.real(0, size.x), _chance.real(0, size.y)};
        std::printf(" %.0f,%.0f", at.x, at.y);
        return at;
    }

    Point button() {
        const auto buttons = ScriptPlaces::buttons();
        sawButtons = !buttons.empty();
        if (!sawButtons) return anywhere();
        const auto& button = buttons[std::size_t(_chance.integer(0, int(buttons.size())))];
        std::printf(" %s", button.name.c_str());
        return button.at;
    }

    static void type() {
        const ScreenManager* const screens = ScreenManager::instance(); // none while the game starts over
        const auto field = screens && screens->mainClip() ? screens->mainClip()->stage()->focus() : nullptr;
        if (!field) return;
        std::printf(" types");
        field->setText("Ada <b> {0} 100%");
        if (field->submit) field->submit();
    }

    QuenCore::Chance _chance;
};

} // namespace

bool fumble(double seconds, std::uint64_t seed) {
    constexpr double kPatience = 300; // a duel has no buttons, and ends by itself
    Child child(seed);
    for (double time = 0, lastButton = 0; time < seconds;) {
        std::printf("%.1f", time);
        child.act();
        std::printf("\n");
        std::fflush(stdout);
        if (child.sawButtons) lastButton = time;
        if (time - lastButton > kPatience) {
            ScriptPlaces::explain("menuitem_1"); // what lies over it?
            return false;
        }
        const int frames = child.restsFor();
        for (int i = 0; i < frames; i++) ScriptHands::runFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(3 * frames)); // the server has a little time too
        time += (frames + 3) * ScriptHands::kFrame;
    }
    return true;
}

} // namespace ZOL
