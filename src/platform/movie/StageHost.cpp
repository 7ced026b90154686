/*
 * Connects stages with the engine's frame. The first host created registers one step that serves
 * all enabled hosts: it refits their stages, hands over touches, then the wheel, then ticks the
 * gestures and the stages. Drawing runs apart from this, through an overlay hook that gathers one
 * layer for each enabled host. A host joins the shared list when enabled and leaves it when
 * disabled.
 */
#include "platform/movie/StageHost.h"

#include "platform/engine/App.h"
#include "platform/engine/Clock.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Graphics.h"
#include "platform/gestures/Gestures.h"
#include "platform/movie/draw/Canvas.h"

namespace movie {
namespace {

std::vector<StageHost*> hosts; // those that are on

// A copy, because a handler run from a loop may enable or disable a host, which would invalidate
// iterators into the list itself.
std::vector<engine::Ref<StageHost>> allHosts() { return {hosts.begin(), hosts.end()}; }

} // namespace

engine::Camera* StageHost::camera() const { return object()->get<engine::Camera>(); }

Rect StageHost::area() const {
    if (const engine::Camera* own = camera()) return own->pixels();
    const Point size = gestures::Input::screenSize();
    return {0, 0, size.x, size.y};
}

void StageHost::fit() {
    const Rect own = area();
    stage_->fit(own.width, own.height);
}

Point StageHost::toStage(Point screenPoint) const {
    const Rect own = area();
    // Flips y: the screen counts up from its lower left corner, the stage down from the top of the
    // area. With an area at y 100 and 600 high, yMax is 700, so a screen y of 650 becomes 50.
    return {screenPoint.x - own.x, own.yMax() - screenPoint.y};
}

void StageHost::onCreated() {
    startFrames();
    stage_ = std::make_shared<Stage>();
    fit();
}

void StageHost::onEnabled() { hosts.push_back(this); }
void StageHost::onDisabled() { std::erase(hosts, this); }
void StageHost::onDestroyed() { stage_->forgetPresses(); }

void StageHost::takeTouch(const Touch& touch) {
    const std::shared_ptr<Stage> stage = stage_; // handlers may destroy everything
    stage->touch({touch.finger, touch.phase, toStage(touch.point)});
}

// Each change of a finger goes to the stage first, then to the gestures of the 3D world.
void StageHost::startFrames() {
    static bool started = false;
    // std::exchange hands back the old value, so only the first host gets past this line.
    if (std::exchange(started, true)) return;
    gestures::Input::start();
    engine::App::add(engine::App::Step::Movies, [] {
        // Comes before the touches, so that the stage is fitted to the same rectangle that
        // toStage() reads for them.
        for (const engine::Ref<StageHost>& host : allHosts()) host->fit();
        for (const Touch& touch : gestures::Input::touches()) {
            for (const engine::Ref<StageHost>& host : allHosts()) host->takeTouch(touch);
            gestures::Gestures::touch(touch);
        }
        if (const float notches = gestures::Input::wheel(); notches != 0)
            for (const engine::Ref<StageHost>& host : allHosts())
                host->stage()->turnWheel(host->toStage(gestures::Input::pointer()), notches);
        const float seconds = engine::Clock::unscaledFrameTime();
        gestures::Gestures::tick(seconds);
        for (const engine::Ref<StageHost>& host : allHosts()) {
            host->stage_->setPointer(host->toStage(gestures::Input::pointer()));
            host->stage_->tick(seconds);
        }
    });
    static Canvas& canvas = *new Canvas; // never taken down: the graphics library may be gone before us
    const auto draw = [] {
        // Static only to reuse its memory; the pointers in it are gathered anew for each drawing.
        static std::vector<Canvas::Layer> layers;
        layers.clear();
        for (StageHost* host : hosts) {
            Stage& stage = *host->stage_;
            layers.push_back({&host->painter_, &stage.paint(), &stage.painter().atlas(), host->area()});
        }
        return canvas.draw(layers);
    };
    engine::Graphics::setOverlay({.draw = draw, .show = [] { canvas.show(); }});
}

} // namespace movie
