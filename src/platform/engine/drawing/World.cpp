#include "platform/engine/drawing/World.h"

#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Graphics.h"
#include "platform/engine/drawing/Programs.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

namespace engine::World {

namespace {

// A screen of so many pixels is drawn as it is. Of a larger one the world grows with the root: at twice the width it
// has twice the pixels, not four times.
constexpr float kAffordable = 164'000;

// Never taken down: at the end of the process the graphics library may be gone before us.
struct State {
    std::optional<bool> isSmall;
    std::unique_ptr<Surface> drawn, smooth;
    const Surface* ground = nullptr; // shows where nothing has been drawn
};
State& world = *new State;

const Surface& fitted(std::unique_ptr<Surface>& surface, const Surface::Form& form) {
    if (!surface || !(surface->form() == form)) surface = std::make_unique<Surface>(form);
    return *surface;
}

// Over all of the surface that is being drawn.
void lay(const Surface& picture, ProgramKind program, bool isSolid) {
    gpu::unsetScissor();
    gpu::setState({.source = gpu::Factor::One,
                   .target = isSolid ? gpu::Factor::Zero : gpu::Factor::OneMinusSourceAlpha,
                   .testsDepth = false,
                   .writesDepth = false,
                   .cull = gpu::Cull::Nothing});
    useProgram(program);
    gpu::bindTexture(Input::MainTexture, picture.texture());
    gpu::bindVertexArray(0);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

void sampleBetweenPixels(const Surface& picture) {
    gpu::bindTexture(Input::MainTexture, picture.texture());
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
}

} // namespace

bool isSmall() {
    if (!world.isSmall) world.isSmall = Display::window() && !Graphics::hasCard();
    return *world.isSmall;
}

void setSmall(bool small) { world.isSmall = small; }

const Surface& surface() {
    const Surface& screen = Display::surface();
    if (!isSmall()) return screen;
    const auto& [width, height, format, depthBits, samples] = screen.form();
    const float part = std::min(1.0f, std::pow(kAffordable / (float(width) * float(height)), 0.25f));
    const auto fewer = [part](int pixels) { return std::max(1, int(std::lround(float(pixels) * part))); };
    return fitted(world.drawn, {.width = fewer(width), .height = fewer(height)});
}

void fill(const Surface& picture) {
    surface().startDrawing();
    if (!isSmall()) return lay(picture, ProgramKind::Layer, true);
    constexpr float transparent[4] = {};
    gpu::unsetScissor();
    gpu::clear({.color = transparent});
    world.ground = &picture;
}

void begin() {
    constexpr float black[4] = {0, 0, 0, 1};
    surface().startDrawing();
    gpu::unsetScissor();
    gpu::clear({.color = black, .depth = true, .stencil = true});
    world.ground = nullptr;
}

void show() {
    if (!isSmall()) return;
    const Surface& drawn = surface();
    const Surface& smooth =
        fitted(world.smooth, {.width = drawn.form().width, .height = drawn.form().height, .depthBits = 0});
    sampleBetweenPixels(drawn);
    smooth.startDrawing();
    lay(drawn, ProgramKind::Smooth, true);

    Display::surface().startDrawingOver();
    if (world.ground) lay(*world.ground, ProgramKind::Layer, true);
    sampleBetweenPixels(smooth);
    lay(smooth, ProgramKind::Enlarge, !world.ground);
    world.ground = nullptr;
}

} // namespace engine::World
