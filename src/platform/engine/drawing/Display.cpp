#include "platform/engine/drawing/Display.h"

#include "core/Errors.h"

#include <SDL.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

namespace engine::Display {

namespace {

struct State {
    SDL_Window* window = nullptr;
    bool visible = false;
    int samples = 1;
    std::unique_ptr<Surface> surface;
};

// Never taken down: at the end of the process the graphics library may be gone before us.
State& display = *new State;

[[noreturn]] void fail(const char* step) {
    throw QuenCore::InvalidOperationError(std::string(step) + ": " + SDL_GetError());
}

bool hasScreen() {
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    return driver != "offscreen" && driver != "dummy";
}

void startVideo(bool visible) {
    // Who sees no window ends the program by a signal. SDL would only make a wish of it.
    if (!visible) SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    if (!visible || SDL_InitSubSystem(SDL_INIT_VIDEO) != 0 || !hasScreen()) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) fail("No video driver");
    }
    display.visible = hasScreen();
}

// A window larger than the screen becomes smaller in the same shape, with room for its title.
Settings fitted(Settings settings) {
    SDL_Rect room;
    if (!display.visible || SDL_GetDisplayUsableBounds(0, &room) != 0) return settings;
    const double scale = std::min({1.0, double(room.w) / settings.width, 0.94 * room.h / settings.height});
    settings.width = std::max(1, int(settings.width * scale));
    settings.height = std::max(1, int(settings.height * scale));
    return settings;
}

void makeContext(const Settings& settings) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    const unsigned flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    display.window = SDL_CreateWindow(settings.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                      settings.width, settings.height, flags);
    if (!display.window) fail("No window");
    if (!SDL_GL_CreateContext(display.window)) fail("No OpenGL ES 3");
}

void fitSurface(int width, int height) {
    const Surface::Form form{.width = std::max(width, 1), .height = std::max(height, 1), .samples = display.samples};
    if (!display.surface || !(display.surface->form() == form)) display.surface = std::make_unique<Surface>(form);
}

} // namespace

void open(const Settings& wanted) {
    setenv("SDL_VIDEO_X11_WMCLASS", wanted.title.c_str(), 0); // desktops show it as the program's name
    if (!display.window) startVideo(wanted.visible);
    const Settings settings = fitted(wanted);
    if (!display.window) makeContext(settings);
    SDL_SetWindowTitle(display.window, settings.title.c_str());
    int most = 1;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    display.samples = std::clamp(settings.samples, 1, std::max(most, 1));
    fitSurface(settings.width, settings.height);
    resize(settings.width, settings.height);
}

bool isOpen() { return display.surface != nullptr; }

int width() { return surface().form().width; }
int height() { return surface().form().height; }

void resize(int width, int height) {
    if (display.visible) {
        SDL_SetWindowSize(display.window, width, height);
    } else {
        fitSurface(width, height);
    }
}

const Surface& surface() {
    if (!display.surface) throw QuenCore::InvalidOperationError("The display isn't open");
    if (display.visible) { // the player may have pulled at the window's edge
        int width, height;
        SDL_GL_GetDrawableSize(display.window, &width, &height);
        fitSurface(width, height);
    }
    return *display.surface;
}

SDL_Window* window() { return display.visible ? display.window : nullptr; }

void setIcon(const Image& picture) {
    if (!display.visible || picture.empty()) return;
    SDL_Surface* icon = SDL_CreateRGBSurfaceWithFormat(0, picture.width, picture.height, 32, SDL_PIXELFORMAT_RGBA32);
    if (!icon) return;
    for (int y = 0; y < picture.height; y++) // its first row is the top one
        std::copy_n(picture.at(0, picture.height - 1 - y), std::size_t(picture.width) * 4,
                    static_cast<std::uint8_t*>(icon->pixels) + std::ptrdiff_t(y) * icon->pitch);
    SDL_SetWindowIcon(display.window, icon);
    SDL_FreeSurface(icon);
}

void present() {
    if (!display.visible) return;
    display.surface->finish();
    display.surface->copyTo(0);
    SDL_GL_SwapWindow(display.window);
}

Image picture() {
    const Surface& finished = surface();
    finished.finish();
    return finished.read({0, 0, finished.form().width, finished.form().height});
}

QuenCore::Bytes png() { return writePng(picture(), false); }

} // namespace engine::Display
