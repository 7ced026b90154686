// Drawing beside the scene's renderers, and what one may ask the graphics device.
#pragma once

#include "platform/engine/drawing/Picture.h"
#include "platform/engine/drawing/RenderTexture.h"

#include <functional>
#include <span>
#include <string>
#include <vector>

namespace engine::Graphics {

// The whole picture: a black screen, all cameras by their depth, then the overlay. What Display::png() gives.
// Cameras rest whose picture is hidden below the overlay.
void drawFrame();
// The movie layer.
struct Overlay {
    std::function<bool()> draw; // its own picture, when all cameras have drawn; true: nothing below it can be seen
    std::function<void()> show; // puts that onto the screen with `lay`
};
void setOverlay(Overlay overlay);
// Lays a picture of the screen's size over the finished screen, only in these areas. A solid one hides what is there.
void lay(const Surface& picture, std::span<const gpu::Area> areas, bool isSolid);
// Whether the solid picture that was laid last is still there, since nobody else has drawn.
bool standsOnScreen(const Surface& picture);
// For whoever draws over the finished screen by himself.
void noteScreenChange();
// Fills the screen with a picture of its size, for cameras that draw over it.
void fill(const Surface& picture);

// ---- for this frame: seen by every camera that draws later in it and sees the layer
struct Queued {
    Picture::Thing thing; // its matrix, layer and shadow settings
    Ref<Mesh> mesh;
    Ref<Material> material;
    int subMesh = 0;

    Bounds bounds; // in the world; filled in
};
void draw(Queued drawing);
const std::vector<Queued>& queued();

// ---- now: for callbacks after a camera has drawn; ignored elsewhere
// Triangles of three corners each, in world space, in this order.
void drawNow(const Material& material, std::span<const StreamVertex> corners);

// Copies a whole picture, stretched to the target; none: the screen. With a material of the shader "Image" it changes
// on the way; `taps` are up to four places in pixels of the source, whose mean is taken.
void copy(Texture& source, RenderTexture* target, const Material* material = nullptr,
          std::span<const Vector2> taps = {});

// ---- the device
enum class Kind { OpenGlEs2, OpenGlEs3, Other };
Kind kind();
std::string deviceName();
bool hasCard();           // false: the processors draw
std::string extensions(); // all names, with blanks between
int largestTexture();     // side in pixels
bool canRenderInto(RenderTexture::Format format);
void warmUp(); // compiles all programs ahead of time

} // namespace engine::Graphics
