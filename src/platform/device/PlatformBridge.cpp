#include "platform/device/PlatformBridge.h"

#include "core/Log.h"
#include "platform/engine/drawing/Display.h"

#include <SDL.h>

namespace device {

// Minimising counts as going to the background; the process lives on.
void PlatformBridge::goToHome() {
    if (SDL_Window* window = engine::Display::window()) SDL_MinimizeWindow(window);
}

void PlatformBridge::copyToClipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

void PlatformBridge::openUrl(const std::string& url) {
    const auto hasScheme = [&](std::string_view scheme) { return url.starts_with(scheme); };
    if (!hasScheme("https://") && !hasScheme("http://") && !hasScheme("mailto:")) {
        QuenCore::Log::Warn("not opened, neither web nor mail: " + url);
    } else if (SDL_OpenURL(url.c_str()) != 0) {
        QuenCore::Log::Warn(std::string("could not open a URL: ") + SDL_GetError());
    }
}

void PlatformBridge::failToConnect() {
    mainThread.postMessage(kReceiver, "onReceive", R"({"event":"kGameServiceConnectFail","data":"not available"})");
}

} // namespace device
