#include "platform/device/Absence.h"

#include "platform/device/SessionBus.h"
#include "platform/engine/App.h"
#include "platform/engine/drawing/Display.h"

#include <SDL.h>

#include <chrono>
#include <ctime>
#include <string_view>
#include <utility>

namespace device {

namespace {

// Lives as long as the window: the game may start over meanwhile.
class Absence {
public:
    Absence() {
        engine::App::onSystemEvent.add([this](const SDL_Event& event) { hear(event); });
        if (isSeen_) bus_ = openSessionBus();
        if (bus_) dbus_bus_add_match(bus_.get(), "type='signal',member='ActiveChanged'", nullptr);
    }

    bool isOn() {
        if (bus_) hearOfLock();
        if (isSeen_) hearOfSleep();
        return isElsewhere_ || isLocked_ || hasSlept_;
    }

private:
    void hear(const SDL_Event& event) {
        switch (event.type) {
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) isElsewhere_ = true;
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) isElsewhere_ = false;
            break;
        case SDL_MOUSEMOTION: hasSlept_ = false; break;
        case SDL_KEYDOWN:
        case SDL_MOUSEBUTTONDOWN:
        case SDL_FINGERDOWN: isElsewhere_ = isLocked_ = hasSlept_ = false; break;
        }
    }

    // The window keeps its focus behind the lock. Each desktop has an interface of its own, all with the same signal.
    void hearOfLock() {
        if (!dbus_connection_read_write(bus_.get(), 0)) isLocked_ = false; // nobody would tell of its end
        while (DBusMessage* message = dbus_connection_pop_message(bus_.get())) {
            const char* interface = dbus_message_get_interface(message);
            dbus_bool_t isActive = false;
            if (interface && std::string_view(interface).ends_with(".ScreenSaver") &&
                dbus_message_get_args(message, nullptr, DBUS_TYPE_BOOLEAN, &isActive, DBUS_TYPE_INVALID))
                isLocked_ = isActive;
            dbus_message_unref(message);
        }
    }

    // Only one of these clocks goes on while the computer sleeps.
    static std::chrono::nanoseconds timeAsleep() {
        const auto now = [](clockid_t clock) {
            timespec time{};
            clock_gettime(clock, &time);
            return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
        };
        return now(CLOCK_BOOTTIME) - now(CLOCK_MONOTONIC);
    }
    void hearOfSleep() {
        constexpr std::chrono::seconds kShortest{1}; // the program may have to wait between the two
        const std::chrono::nanoseconds now = timeAsleep();
        if (now - std::exchange(lastAsleep_, now) > kShortest) hasSlept_ = true;
    }

    const bool isSeen_ = engine::Display::window(); // else a script plays, and runs on
    SessionBus bus_;
    std::chrono::nanoseconds lastAsleep_ = timeAsleep();
    bool isElsewhere_ = false; // at another window
    bool isLocked_ = false;
    bool hasSlept_ = false; // until he moves something here
};

} // namespace

bool isPlayerAway() {
    static Absence& absence = *new Absence;
    return absence.isOn();
}

} // namespace device
