// The whole game with its local server, played by scripts: how long the player waits, and what a frame costs.
#include "bench/Bench.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

using namespace bench;

namespace {

const std::string folder = (std::filesystem::temp_directory_path() / "zol-bench").string();

struct Played {
    double untilFrames = 0; // seconds until the script's "frames" began
    double frame = 0;       // milliseconds, as "frames" tells
};

Played play(const std::string& script, const char* environment) {
    using Clock = std::chrono::steady_clock;
    std::filesystem::create_directories(folder);
    std::ofstream(folder + "/script") << script;
    const std::string command = "cd " ZOL_SOURCE_DIR " && " + std::string(environment) + " ZOL_STATE=" + folder +
                                "/server tools/play " ZOL_BUILD_DIR " --state " + folder + "/game --script " + folder +
                                "/script 2>&1";
    Played played;
    const auto start = Clock::now();
    FILE* output = popen(command.c_str(), "r");
    char line[4096];
    while (output && std::fgets(line, sizeof line, output)) {
        if (std::string_view(line).starts_with("frames "))
            played.untilFrames = std::chrono::duration<double>(Clock::now() - start).count();
        std::sscanf(line, "a frame: %lf ms", &played.frame);
    }
    if (!output || pclose(output) != 0) std::fputs("the game didn't get as far as the hub\n", stderr);
    return played;
}

} // namespace

BENCH(hub) {
    std::filesystem::remove_all(folder);
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 120\n", ""); // the first start fills the cache
    figure("start to the touchable hub", play("wait HubScreen 60\nframes 1\n", "").untilFrames, "s", atMost(2));
    // Without the software rasteriser, which stands in for a phone's graphics chip.
    const Played hub = play("wait HubScreen 60\nrun 2\nframes 300\n", "GALLIUM_NOOP=true");
    figure("a frame of the hub", hub.frame, "ms", atMost(3));
    const Played drawn = play("wait HubScreen 60\nrun 2\nframes 30\n", "");
    figure("the same with the software rasteriser, 1080 x 1920", drawn.frame, "ms", atMost(150));
    std::filesystem::remove_all(folder);
}
