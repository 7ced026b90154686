#include "platform/engine/App.h"

#include "platform/engine/Clock.h"
#include "platform/engine/Guard.h"
#include "platform/engine/Life.h"
#include "platform/engine/MainThread.h"
#include "platform/engine/Preferences.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/ClipAnimator.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Graphics.h"
#include "platform/engine/drawing/ParticleSystem.h"
#include "platform/engine/physics/Physics.h"
#include "platform/engine/sound/AudioDevice.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <csignal>
#include <thread>
#include <utility>
#include <vector>

namespace engine::App {

QuenCore::Listeners<const SDL_Event&> onSystemEvent;
QuenCore::Listeners<> onLowMemory;
// Never taken down: an owner may go as the program ends.
std::map<const void*, std::function<bool()>>& mayQuit = *new std::map<const void*, std::function<bool()>>;

namespace {

using Calls = std::vector<std::function<void()>>;
using Time = std::chrono::steady_clock;

std::array<Calls, size_t(Step::Tools) + 1> steps;
Calls waiting; // for the end of the frame
Time::duration shortestFrame = std::chrono::microseconds(33333);
Time::time_point lastFrame;
std::atomic<bool> inBackground = false;
bool quitting = false;
int framesBetween = 0, framesUntilDrawn = 0;
std::thread::id mainThread;

void take(Step step) {
    for (const auto& call : steps[size_t(step)]) guarded(call);
}

void setBackground(bool background) {
    if (inBackground.exchange(background) == background) return;
    AudioDevice::pause(background); // first: the game may take a moment to leave
    Life::pause(background);
    if (background) {
        Preferences::save();
        sendMessage(kGameObject, "applicationDidEnterBackground", "");
    } else {
        lastFrame = Time::now(); // the time away is no frame time
    }
}

void warnOfMemory() {
    guarded([] { onLowMemory(); });
    postMessage(kGameObject, "applicationDidReceiveMemoryWarning", "");
}

// The system may stop the program as soon as this returns: the queue of events would be too late.
int watchEvent(void*, SDL_Event* event) {
    if (event->type == SDL_APP_WILLENTERBACKGROUND) setBackground(true);
    if (event->type == SDL_APP_LOWMEMORY) { // telephones say so on a thread of their own
        std::this_thread::get_id() == mainThread ? warnOfMemory() : callOnMainThread(warnOfMemory);
    }
    return 0;
}

void take(const SDL_Event& event) {
    if (event.type == SDL_QUIT) close();
    if (event.type == SDL_APP_DIDENTERFOREGROUND) setBackground(false);
    if (event.type != SDL_WINDOWEVENT) return;
    switch (event.window.event) {
    case SDL_WINDOWEVENT_MINIMIZED: setBackground(true); break;
    case SDL_WINDOWEVENT_RESTORED: setBackground(false); break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: Life::focus(true); break;
    case SDL_WINDOWEVENT_FOCUS_LOST: Life::focus(false); break;
    }
}

// A closed terminal ends the game as Ctrl+C does there, unless it was started to outlive that.
void hearOfClosedTerminal() {
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
}

void takeSystemEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        guarded([&] { onSystemEvent(event); });
        take(event);
    }
}

} // namespace

void add(Step step, std::function<void()> call) { steps[size_t(step)].push_back(std::move(call)); }

void runFrame(double seconds) {
    takeSystemEvents();
    if (inBackground) return;
    deliverToMainThread();
    Scene::reloadIfAsked();

    Clock::beginFrame(seconds);
    take(Step::Input);
    Life::start();
    while (Clock::takeFixedStep()) {
        Life::fixedStep();
        guarded([] { Physics::step(Clock::fixedStep()); });
    }
    Physics::placeBodies(Clock::fixedShare());

    take(Step::Movies);
    Life::frame();
    guarded([] { ClipAnimator::advanceAll(Clock::frameTime()); });
    guarded([] { ParticleSystem::advanceAll(Clock::frameTime()); });
    Life::start();
    Life::lateFrame();
    Physics::placeBodies(Clock::fixedShare()); // whose parents have moved since
    Life::flush();
    AudioDevice::update();

    const bool draws = Display::isOpen() && framesUntilDrawn-- <= 0;
    if (draws) framesUntilDrawn = framesBetween;
    if (draws) guarded([] { Graphics::drawFrame(); });
    take(Step::Tools);
    if (draws || !Display::isOpen())
        for (const auto& call : std::exchange(waiting, {})) guarded(call);

    if (draws) Display::present();
    Life::flush();
    Preferences::save();
    Scene::reloadIfAsked();
}

void run() {
    SDL_InitSubSystem(SDL_INIT_EVENTS);
    SDL_AddEventWatch(watchEvent, nullptr);
    hearOfClosedTerminal();
    mainThread = std::this_thread::get_id();
    lastFrame = Time::now();
    quitting = false;
    while (!quitting) {
        std::this_thread::sleep_until(lastFrame + shortestFrame);
        const Time::time_point now = Time::now();
        const std::chrono::duration<double> passed = now - std::exchange(lastFrame, now);
        runFrame(passed.count());
    }
    SDL_DelEventWatch(watchEvent, nullptr);
    Life::quit();
    Scene::clear();
    Preferences::save();
}

void quit() { quitting = true; }

void close() {
    if (std::ranges::all_of(std::map(mayQuit), [](const auto& asked) { return asked.second(); })) quit();
}

void setFrameRate(int rate) { shortestFrame = std::chrono::microseconds(1'000'000 / std::clamp(rate, 1, 30)); }

void drawOneFrameIn(int count) {
    framesBetween = std::max(count, 1) - 1;
    framesUntilDrawn = 0;
}

void atEndOfFrame(std::function<void()> call) { waiting.push_back(std::move(call)); }

bool isInBackground() { return inBackground; }

} // namespace engine::App
