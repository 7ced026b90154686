// model: shows a model with a clip. See kUsage.
#include "client/FileCache.h"
#include "content/LoadProxy.h"
#include "platform/engine/App.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/Display.h"
#include "render/Components.h"
#include "render/SUtil.h"
#include "render/viewer/ModelView.h"

#include "core/Errors.h"
#include "core/Log.h"
#include "core/NumberText.h"

#include <SDL.h>

#include <cstdio>
#include <optional>

using namespace engine;
using namespace ZOL;

namespace {

constexpr const char* kUsage =
    R"(model NAME [CLIP] [--png PICTURE.png] [--time SECONDS] [--size WxH] [--yaw DEGREES] [--tilt DEGREES] [--zoom N]
    tools/model BattleArmy/Units/scout run
    tools/model BattleArmy/Units/scout run --png scout.png --time 0.3
    Shows a packaged model, in a window or as a picture. In the window: drag to turn, wheel to come nearer, left and
    right for the other clips, Escape to leave.

--data FOLDER: where the packaged files are (build/assets/data)
)";

// yaw, tilt and zoom repeat ModelView's own defaults, because show() writes them into the view
// whether or not they were given. An empty png means a window, an empty clip the model's first
// one.
struct Wanted {
    std::string model, clip, png, data = ZOL_DATA;
    int width = 900, height = 1200;
    float time = 0, yaw = 25, tilt = 15, zoom = 1;
};

// Goes through the words once, each option taking the word after it as its value. Nothing is
// returned for an unknown option, for one without a value or when no model is named, and main()
// then prints the usage.
std::optional<Wanted> read(const std::vector<std::string>& arguments) {
    Wanted wanted;
    const std::pair<const char*, std::string*> texts[] = {{"--png", &wanted.png}, {"--data", &wanted.data}};
    const std::pair<const char*, float*> numbers[] = {
        {"--time", &wanted.time}, {"--yaw", &wanted.yaw}, {"--tilt", &wanted.tilt}, {"--zoom", &wanted.zoom}};
    for (size_t i = 0; i < arguments.size(); i++) {
        const std::string& word = arguments[i];
        // The first bare word names the model and a later one the clip. A further one replaces the
        // clip: "scout run walk" asks for walk.
        if (!word.starts_with("--")) {
            (wanted.model.empty() ? wanted.model : wanted.clip) = word;
            continue;
        }
        // Steps onto the value here, so that the loop never takes it for an option or a name.
        // `word` still refers to the option.
        if (++i == arguments.size()) return {};
        // Both numbers must be there: "640x" fills only one and is refused.
        bool isKnown =
            word == "--size" && std::sscanf(arguments[i].c_str(), "%dx%d", &wanted.width, &wanted.height) == 2;
        for (const auto& [name, text] : texts) {
            if (word == name) *text = arguments[i], isKnown = true;
        }
        for (const auto& [name, number] : numbers) {
            if (word == name) *number = QuenCore::NumberText::parse<float>(arguments[i]), isKnown = true;
        }
        if (!isKnown) return {};
    }
    if (wanted.model.empty()) return {};
    return wanted;
}

void steer(ModelView& view, const SDL_Event& event) {
    if (event.type == SDL_MOUSEMOTION && event.motion.state & SDL_BUTTON_LMASK) {
        // 0.4 degrees for each pixel, so a drag of 100 pixels turns the view by 40 degrees.
        view.yaw += float(event.motion.xrel) * 0.4f;
        // The limits keep the camera short of looking straight down or straight up.
        view.tilt = clamp(view.tilt + float(event.motion.yrel) * 0.4f, -85.0f, 85.0f);
    } else if (event.type == SDL_MOUSEWHEEL) {
        view.zoom = clamp(view.zoom * (event.wheel.y > 0 ? 1.1f : 0.9f), 0.2f, 20.0f);
    }
    view.placeCamera();
}

// `clip` is an index into view.clips(). The handler keeps its own copy, which is mutable so that
// it lasts from one key press to the next, but it refers to `view` and the local `clips`, which
// therefore have to outlive App::run().
void showWindow(ModelView& view, size_t clip) {
    const std::vector<std::string> clips = view.clips();
    App::onSystemEvent.add([&, clip](const SDL_Event& event) mutable {
        if (event.type == SDL_KEYDOWN && event.key.keysym.sym == SDLK_ESCAPE) App::quit();
        const int step = event.type != SDL_KEYDOWN            ? 0
                         : event.key.keysym.sym == SDLK_RIGHT ? 1
                         : event.key.keysym.sym == SDLK_LEFT  ? -1
                                                              : 0;
        if (step != 0 && !clips.empty()) {
            // The size is added first so that a step to the left of the first clip wraps round in
            // unsigned numbers: with 3 clips, 0 + 3 - 1 gives 2, the last. The check for an empty
            // list above also prevents a division by zero.
            clip = (clip + clips.size() + size_t(step)) % clips.size();
            view.play(clips[clip]);
            std::puts(clips[clip].c_str());
        }
        steer(view, event);
    });
    App::run();
}

// The game downloads what happens in a model's clips.
void offerClipEvents(const Wanted& wanted) {
    const std::string path = "assets/streamingassets/anims/" + std::string(SUtil::lastPathName(wanted.model)) + ".jsn";
    const std::string file = wanted.data + "/../content/" + path;
    // Having no such file is no error; the model is then shown without it.
    if (!Files::exists(file)) return;
    FileCache::initCacheDir();
    // Stored under the address that LoadProxy makes for the path, and before show() creates the
    // view, so that it is in the cache when the model is loaded.
    FileCache::addCachedFile(LoadProxy::instance()->makeUrl("kUrlCDN", path), Files::read(file));
}

// Returns the exit code of the program: 1 for a clip that the model lacks, otherwise 0.
int show(const Wanted& wanted) {
    Display::open(
        {.title = wanted.model, .width = wanted.width, .height = wanted.height, .visible = wanted.png.empty()});
    startForTools(wanted.data);
    offerClipEvents(wanted);
    ModelView view(wanted.model);
    const std::vector<std::string> clips = view.clips();
    std::string list;
    for (const std::string& clip : clips) list += " " + clip;
    std::printf("clips:%s\n", list.c_str());
    // Stays empty only if none was asked for and the model has none; nothing is played then.
    const std::string clip = wanted.clip.empty() && !clips.empty() ? clips.front() : wanted.clip;
    if (!clip.empty() && !view.play(clip)) return std::fprintf(stderr, "It has no clip %s\n", clip.c_str()), 1;
    view.yaw = wanted.yaw, view.tilt = wanted.tilt, view.zoom = wanted.zoom;
    view.placeCamera();
    // Both the window and the picture advance the view through this step, so it has to be added
    // before either runs a frame.
    App::add(App::Step::Movies, [&view] { view.run(Clock::frameTime()); });

    if (wanted.png.empty()) {
        showWindow(view, size_t(std::find(clips.begin(), clips.end(), clip) - clips.begin()));
        return 0;
    }
    constexpr float kFrame = 1 / 60.0f;
    // A frame without any time, so that something is drawn even for --time 0.
    App::runFrame(0);
    // Half a frame is taken off so that rounding in the sum can't add a frame too many: 0.3
    // seconds give 18 frames, as 17/60 lies below the limit of about 0.292 and 18/60 above it.
    for (float time = 0; time < wanted.time - kFrame / 2; time += kFrame) App::runFrame(kFrame);
    Files::write(wanted.png, Display::png());
    return 0;
}

} // namespace

int main(int count, char** values) {
    const auto print = [](std::string_view line) { std::fprintf(stderr, "%.*s\n", int(line.size()), line.data()); };
    QuenCore::Log::setLogger({}, {}, print); // warnings are about components that only the game has
    try {
        const auto wanted = read({values + 1, values + count});
        if (wanted) return show(*wanted);
    } catch (const QuenCore::Error& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    // Reached only when read() gave nothing. The code 2 tells wrong usage from a failure, which is
    // 1.
    return std::fputs(kUsage, stderr), 2;
}
