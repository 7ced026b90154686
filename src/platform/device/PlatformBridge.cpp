#include "platform/device/PlatformBridge.h"

#include "core/Log.h"

#include <SDL.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace device {

// A browser that wasn't open yet may stay when the game and its terminal have gone. So it gets a session of its own,
// and nothing that the game has open: tools/play, for instance, reads the game's output to its end.
static bool openOutside(const std::string& url) {
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    for (const int file : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&files, file, "/dev/null", O_RDWR, 0);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    // setsid wouldn't tell that there is none.
    const char* const start = R"(command -v xdg-open && exec setsid --fork xdg-open "$0")";
    const char* const words[] = {"sh", "-c", start, url.c_str(), nullptr};
    pid_t starter = 0;
    const int failure = posix_spawnp(&starter, words[0], &files, nullptr, const_cast<char* const*>(words), environ);
    posix_spawn_file_actions_destroy(&files);
    int result = 0;
    return failure == 0 && waitpid(starter, &result, 0) == starter && result == 0;
}

// A computer has no home screen. Minimised, the game would go on without being seen, and keep its accounts from the
// next start: so it ends, as by its window's button.
void PlatformBridge::goToHome() {
    SDL_Event close{.type = SDL_QUIT};
    SDL_PushEvent(&close);
}

void PlatformBridge::copyToClipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

void PlatformBridge::openUrl(const std::string& url) {
    const auto hasScheme = [&](std::string_view scheme) { return url.starts_with(scheme); };
    if (!hasScheme("https://") && !hasScheme("http://") && !hasScheme("mailto:")) {
        QuenCore::Log::Warn("not opened, neither web nor mail: " + url);
    } else if (!openOutside(url)) {
        QuenCore::Log::Warn("could not start xdg-open");
    }
}

void PlatformBridge::failToConnect() {
    mainThread.postMessage(kReceiver, "onReceive", R"({"event":"kGameServiceConnectFail","data":"not available"})");
}

} // namespace device
