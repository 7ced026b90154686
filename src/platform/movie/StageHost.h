// Puts a stage on the screen: takes it the fingers, gives it its frames and draws it over all cameras. Sits on the
// object "UICam" with the camera whose rectangle the stage fills.
#pragma once

#include "platform/engine/Component.h"
#include "platform/movie/Stage.h"
#include "platform/movie/draw/GpuPainter.h"

namespace engine {
class Camera;
}

namespace movie {

class StageHost : public engine::Component {
public:
    const std::shared_ptr<Stage>& stage() const { return stage_; }
    engine::Camera* camera() const; // may be none: then the whole screen is meant

    // Fits the design area into the camera's rectangle. Runs at the start and whenever that changes.
    void fit();
    // A screen point (pixels from the lower left corner) as a global point of the stage.
    Point toStage(Point screenPoint) const;

    void onCreated() override;
    void onEnabled() override;
    void onDisabled() override;
    void onDestroyed() override;

private:
    static void startFrames(); // joins the engine's frame; once
    void takeTouch(const Touch& touch);
    Rect area() const; // pixels from the lower left corner

    std::shared_ptr<Stage> stage_;
    GpuPainter painter_;
};

} // namespace movie
