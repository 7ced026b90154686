/*
 * Draws each frame in three steps, world, overlay, screen, and keeps the state that ties them
 * together: the meshes queued for this frame, the overlay's callbacks, whether the overlay hid the
 * world last time, and which solid picture was laid on which screen. draw() fills the queue and
 * drawFrame() empties it once the world has been drawn. The remaining functions copy pictures and
 * ask the device about itself. Nearly all of it talks to OpenGL directly or through gpu, so it
 * needs a current context.
 */
#include "platform/engine/drawing/Graphics.h"

#include "platform/engine/Guard.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/World.h"

#include <epoxy/gl.h>

#include <algorithm>

namespace engine::Graphics {

namespace {

// Never taken down: at the end of the process the graphics library may be gone before us.
auto& waiting = *new std::vector<Queued>;
auto& overlay = *new Overlay;
bool worldIsHidden = false; // was so in the last frame
// What lies on which screen.
struct {
    // OpenGL never hands out texture name 0, so two zeros match no picture that has a texture.
    unsigned picture = 0, screen = 0; // their textures
} solid;

// glGetString gives null when it fails, and a std::string must not be built from that.
std::string text(unsigned what) {
    const auto* found = reinterpret_cast<const char*>(glGetString(what));
    return found ? found : "";
}

// Lower ones first, equal ones as they came. The list is kept for the next frame: callbacks may change the other.
const std::vector<Camera*>& inOrder(const std::vector<Camera*>& cameras) {
    // Every call refills this one list, so a returned reference holds only until the next call.
    static std::vector<Camera*> sorted;
    sorted.clear();
    for (Camera* camera : cameras) {
        // Goes before the first camera with a greater depth: a new 1 among 0, 1, 2 lands behind
        // the old 1.
        const auto later = std::find_if(sorted.begin(), sorted.end(),
                                        [camera](const Camera* other) { return other->depth > camera->depth; });
        sorted.insert(later, camera);
    }
    return sorted;
}

// The cheaper pass while the overlay hides the world: only cameras with a target render, as their
// textures may be needed elsewhere.
void drawTextures() {
    for (Camera* camera : inOrder(Camera::all())) {
        if (camera->isRunning() && camera->target) camera->render();
    }
}

void drawWorld(bool withTextures) {
    noteScreenChange();
    World::begin();
    for (Camera* camera : inOrder(Camera::all())) {
        if (camera->isRunning() && (withTextures || !camera->target)) camera->render();
    }
}

// True: nothing below it can be seen.
bool drawOverlay() {
    bool hides = false;
    // `hides` changes only if the callback returns, so one that fails leaves the world visible.
    if (overlay.draw) guarded([&] { hides = overlay.draw(); });
    return hides;
}

} // namespace

// Whether the overlay hides the world is known only after it has drawn, which is after the
// cameras. So last frame's answer serves as a guess. If the world was hidden but no longer is, it
// is drawn late and the overlay once more; if it has just become hidden, it was drawn in vain and
// is not shown.
void drawFrame() {
    const bool wasHidden = worldIsHidden;
    wasHidden ? drawTextures() : drawWorld(true);
    worldIsHidden = drawOverlay();
    if (wasHidden && !worldIsHidden) { // what follows the world moves when that is drawn
        // False, because the cameras with a target have already rendered in this frame.
        drawWorld(false);
        drawOverlay();
    }
    // Not earlier: a late drawWorld() needs the queue too.
    waiting.clear();

    if (!worldIsHidden) World::show();
    if (overlay.show) guarded(overlay.show);
    Display::surface().finish();
}

void setOverlay(Overlay wanted) { overlay = std::move(wanted); }

// Compares textures, not contents: a picture redrawn into the same texture still counts as
// standing there.
bool standsOnScreen(const Surface& picture) {
    return solid.picture == picture.texture() && solid.screen == Display::surface().texture();
}

void noteScreenChange() { solid = {}; }

void lay(const Surface& picture, std::span<const gpu::Area> areas, bool isSolid) {
    Display::surface().startDrawingOver();
    // The colours must already be multiplied by their alpha: at alpha 0.25 the picture is added as
    // it is to 0.75 of the screen. A solid one replaces the screen whatever its alpha.
    gpu::setState({.source = gpu::Factor::One,
                   .target = isSolid ? gpu::Factor::Zero : gpu::Factor::OneMinusSourceAlpha,
                   .testsDepth = false,
                   .writesDepth = false,
                   .cull = gpu::Cull::Nothing});
    useProgram(ProgramKind::Layer);
    gpu::bindTexture(Input::MainTexture, picture.texture());
    gpu::bindVertexArray(0);
    for (const gpu::Area& area : areas) {
        gpu::setScissor(area);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    }
    // A scissor left on would also cut whatever is drawn or cleared next.
    gpu::unsetScissor();
    if (isSolid) solid = {picture.texture(), Display::surface().texture()};
}

void fill(const Surface& picture) { World::fill(picture); }

void draw(Queued drawing) {
    if (!drawing.mesh) return;
    // Overwrites what the caller put into bounds and center; both follow from the mesh and its
    // matrix.
    drawing.bounds = drawing.mesh->bounds.transformed(drawing.thing.toWorld);
    drawing.thing.center = drawing.bounds.center;
    waiting.push_back(std::move(drawing));
}

const std::vector<Queued>& queued() { return waiting; }

void drawNow(const Material& material, std::span<const StreamVertex> corners) {
    if (Picture* picture = Picture::current()) picture->drawNow(material, corners);
}

void copy(Texture& source, RenderTexture* target, const Material* material, std::span<const Vector2> taps) {
    if (source.isDestroyed() || (target && target->isDestroyed())) return;
    if (!target) noteScreenChange();
    const Surface& surface = target ? target->surface() : World::surface();
    surface.startDrawing();
    gpu::unsetScissor();
    gpu::setState({.testsDepth = false, .writesDepth = false, .cull = gpu::Cull::Nothing});

    const unsigned program = useProgram(ProgramKind::Image);
    source.bind(Input::MainTexture);
    const auto place = [program](const char* name) { return glGetUniformLocation(program, name); };
    Vector2 offsets[4];
    // Fills all four places by repeating what was given: taps a, b become a, b, a, b, which keeps
    // their mean. Pixels become fractions of the source, so 2 pixels of 256 give 0.0078125. The
    // check for empty taps also prevents a remainder by zero.
    for (size_t i = 0; i < 4 && !taps.empty(); i++) {
        const Vector2 tap = taps[i % taps.size()];
        offsets[i] = {tap.x / float(source.width()), tap.y / float(source.height())};
    }
    glUniform2fv(place("taps"), 4, &offsets[0].x);
    const Vector4 multiplier = material ? material->vector(Property::Multiplier) : Vector4(1, 1, 1, 1);
    glUniform4fv(place("multiplier"), 1, &multiplier.x);
    glUniform1f(place("saturation"), material ? material->number(Property::Saturation) : 1);
    const TexturePtr outline = material ? material->texture(Property::OutlineTexture) : nullptr;
    glUniform1f(place("outline"), outline ? 1 : 0);
    // Borrows the lightmap's input, which a plain copy has no other use for.
    if (outline) outline->bind(Input::Lightmap);
    gpu::bindVertexArray(0);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    if (target) surface.finish();
}

// The version comes as ten times the major number plus the minor one: 3.0 is 30.
Kind kind() { return epoxy_gl_version() >= 30 ? Kind::OpenGlEs3 : Kind::OpenGlEs2; }
std::string deviceName() { return text(GL_RENDERER); }

// Looks for the names of known software renderers anywhere in the device name. An empty name
// counts as a card.
bool hasCard() {
    const std::string name = deviceName();
    constexpr const char* kPrograms[] = {"llvmpipe", "softpipe", "swrast", "SwiftShader"};
    return std::ranges::none_of(kPrograms,
                                [&name](const char* program) { return name.find(program) != std::string::npos; });
}

std::string extensions() { return text(GL_EXTENSIONS); }

int largestTexture() {
    // Stays 0 if the query fails.
    int side = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &side);
    return side;
}

bool canRenderInto(RenderTexture::Format) { return true; } // every OpenGL ES 3 device can

void warmUp() { compileUsualPrograms(); }

} // namespace engine::Graphics
