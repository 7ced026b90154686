// Starts the game.
//
//   game [--size WIDTHxHEIGHT] [--state FOLDER] [--data FOLDER] [--script FILE]
//        [--later SECONDS]
//
// ZOL_SERVER and ZOL_CONTENT name another server than the build's, ZOL_SESSION_SECRET is the secret that signs requests
// to it.
// A script plays by itself, without a window: see Script.h.
#include "app/Game.h"
#include "app/Script.h"
#include "core/ClockShift.h"
#include "core/Errors.h"
#include "core/Seeds.h"
#include "platform/engine/App.h"
#include "platform/engine/Console.h"
#include "platform/engine/Files.h"
#include "platform/engine/Life.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Display.h"
#include "platform/gestures/Input.h"

#include <cstdio>
#include <cstdlib>
#include <malloc.h>
#include <map>

int main(int count, char** words) {
    // Large blocks go back to the system as soon as they are freed. Else the library keeps more and more of them, and
    // the pictures and sounds of one mode leave holes that those of the next don't fit into.
    mallopt(M_MMAP_THRESHOLD, 256 * 1024);
    // What each frame takes and gives back stays: else the system moves the end of the heap many times a frame, and
    // each time all threads have to hear of it. That costs more than drawing, where there is no graphics card.
    mallopt(M_TRIM_THRESHOLD, 32 * 1024 * 1024);

    std::map<std::string, std::string> options{
        {"--size", "1080x1920"}, {"--state", ""}, {"--data", ZOL_DATA}, {"--script", ""}, {"--later", "0"}};
    for (int i = 1; i < count; i += 2) {
        if (!options.contains(words[i]) || i + 1 == count) {
            std::fputs("usage: game [--size WIDTHxHEIGHT] [--state FOLDER] [--data FOLDER] [--script FILE] "
                       "[--later SECONDS]\n",
                       stderr);
            return 2;
        }
        options[words[i]] = words[i + 1];
    }
    int width = 0, height = 0;
    if (std::sscanf(options["--size"].c_str(), "%dx%d", &width, &height) != 2 || width < 1 || height < 1) {
        std::fputs("a size looks like 1080x1920\n", stderr);
        return 2;
    }
    std::string state = options["--state"];
    if (state.empty()) {
        const char* home = std::getenv("HOME");
        state = std::string(home ? home : ".") + "/.local/share/zol";
    }
    QuenCore::setClockShift(std::atoll(options["--later"].c_str()) * 1000);
    try {
        engine::Console::install();
        engine::Files::setFolders(options["--data"], state);
        if (!engine::Files::isFolder(engine::Files::dataFolder() + "/resources"))
            throw QuenCore::Error(engine::Files::dataFolder() +
                                  " isn't the folder of the game's data: --data names it");
        engine::Display::open(
            {.title = "Last Lamp", .width = width, .height = height, .visible = options["--script"].empty()});
        const std::string icon = engine::Files::dataFolder() + "/resources/window_icon.png";
        if (engine::Files::exists(icon)) engine::Display::setIcon(engine::readImage(engine::Files::read(icon), icon));
        gestures::Input::start();
        engine::Scene::setBuilder(ZOL::Game::buildScene);
        engine::Scene::reload();
        engine::Scene::reloadIfAsked();
        if (!options["--script"].empty()) {
            QuenCore::countSeeds();
            const int result = ZOL::Script(options["--script"]).run();
            engine::Life::quit();
            engine::Scene::clear(); // threads may still work for the managers
            return result;
        }
        if (!engine::Display::window()) std::fputs("no display: the game draws off-screen, Ctrl+C ends it\n", stderr);
        engine::App::run();
    } catch (const QuenCore::Error& error) {
        std::fprintf(stderr, "%s\n", error.text().c_str());
        return 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
