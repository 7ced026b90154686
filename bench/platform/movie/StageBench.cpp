// One frame of a full city screen: 2,000 display objects, 300 of them texts, and 60 timelines that play.
#include "bench/Allocations.h"
#include "bench/Bench.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/Stage.h"

#include <fstream>
#include <iterator>

using namespace bench;
using namespace movie;

namespace {

// A floating sign over a building: a panel, a drawn icon, a gauge, five texts. Some drift, some pulse, some fade.
constexpr const char* kMovie = R"({"$styles": {
    "panel": {"kids": [
        {"rect": "#00000026", "at": [-6, 8, "w+12", "h+8"], "r": 28}, {"rect": "#00000059", "at": [0, 5, "w", "h"], "r": 20},
        {"rect": "#0D1317", "at": [0, 0, "w", "h"], "r": 20}, {"rect": "#7D9099", "at": [4, 4, "w-8", "h-8"], "r": 16},
        {"rect": ["#2E3E48", "#25333C"], "at": [4, 7, "w-8", "h-15"], "r": 16}]}},
  "Gem": {"at": [0, 0, 96, 96], "mid": true, "kids": [
        {"poly": "#9A55CF", "pts": [26, 8, 70, 8, 94, 37, 48, 92, 2, 37], "line": ["#0D1317", 5]},
        {"poly": "#E7BDFB", "pts": [28, 13, 48, 13, 36, 37, 9, 37]}, {"poly": "#C48BEA", "pts": [48, 13, 68, 13, 87, 37, 60, 37]},
        {"poly": "#B36FE0", "pts": [9, 39, 35, 39, 47, 84]}, {"poly": "#6C339B", "pts": [61, 39, 87, 39, 49, 84]},
        {"oval": ["radial", "#FFB34E73", "#FFB34E00"], "at": [-30, -30, 156, 156]}]},
  "Sign": {"frames": ["idle 40*"], "kids": [{"clip": "sign", "mid": true, "at": [0, 0, 220, 130], "style": "panel",
        "keys": {"idle+20": {"at": [0, 6, 220, 130]}}, "kids": [
        {"of": "Gem", "at": [40, 40, 48, 48]}, {"rect": "#FFFFFF22", "at": [80, 26, 3, 30], "copies": [7, 20, 0]},
        {"strip": "bar", "at": [80, 30, 120, 20], "back": "#10181D", "fill": ["#F59B33", "#E07C1C"], "r": 10},
        {"text": "name", "at": [80, 2, 120, 26], "say": "Workshop", "font": "head 24", "edge": ["#000", 2]},
        {"text": "time", "at": [80, 54, 120, 26], "say": "12:40", "font": "head 24"},
        {"text": "level", "at": [10, 90, 60, 30], "say": "24", "font": "head 30"},
        {"text": "workers", "at": [80, 90, 60, 30], "say": "3/5", "font": "main 22"},
        {"text": "note", "at": [150, 90, 60, 30], "say": "Ready", "font": "main 22"}]},
        {"clip": "glow", "at": [90, 60], "keys": {"idle": {"alpha": 0.2}, "idle+20": {"alpha": 1}, "idle.": {"alpha": 0.2}},
         "kids": [{"oval": "#FFC765", "at": [0, 0, 20, 20]}]}]},
  "City": {"kids": [{"of": "Sign", "at": [20, 20], "copies": [60, 170, 120, 6]}]}})";

// Builds the stage for both benches. It also sets up the shared library, which has to happen
// before a clip is asked for by name.
std::shared_ptr<Stage> cityScreen() {
    MovieLibrary& library = MovieLibrary::shared();
    // The movie comes from the text above, under a name that is no file. Other names are read from
    // the resources on disk, and a file that cannot be opened gives no value rather than an empty
    // text.
    library.readPackaged = [](const std::string& uri) -> std::optional<std::string> {
        if (uri == "City.swf") return kMovie;
        std::ifstream file(ZOL_ASSETS "/data/resources/" + uri, std::ios::binary);
        if (!file) return std::nullopt;
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    library.registerFonts();
    const auto stage = std::make_shared<Stage>();
    // The part before the colon names the movie, the part after it the entry in its JSON.
    stage->addChild(std::make_shared<MovieClip>("City.swf:City"));
    return stage;
}

// Counts everything below the parent but not the parent itself: one container with two texts in it
// gives 3.
int countObjects(const DisplayContainer& parent) {
    int count = 0;
    for (int i = 0; i < parent.childCount(); ++i) {
        ++count;
        // The cast gives null for an object that can have no children, which ends the descent
        // there. The object itself has been counted already.
        if (const auto inner = std::dynamic_pointer_cast<DisplayContainer>(parent.childAt(i)))
            count += countObjects(*inner);
    }
    return count;
}

} // namespace

BENCH(city_screen) {
    const std::shared_ptr<Stage> stage = cityScreen();
    // The step comes first, so that the painting shows the state it has just reached.
    const auto frame = [&] {
        stage->tick(1 / 30.0f);
        stage->paint();
    };
    for (int i = 0; i < 100; ++i) frame(); // all frames once: letters are drawn, lists have their size
    // Forty frames, as many as kMovie gives the signs' idle, so that the count takes in their keys
    // at the middle and the end and not just one quiet frame.
    const std::int64_t before = allocations();
    for (int i = 0; i < 40; ++i) frame();
    const std::int64_t taken = allocations() - before;
    // The step is timed once more alone, so the cost of painting is the difference between the
    // two.
    const auto [all, ticking] = seconds(frame, [&] { stage->tick(1 / 30.0f); });
    // Guards the other figures: 60 signs of 34 objects are 2,040, and a movie that loads only in
    // part would look fast for the wrong reason.
    figure("city screen: objects", countObjects(*stage), "", atLeast(2000));
    figure("city screen: a frame", all * 1e3, "ms", atMost(2));
    figure("city screen: its step alone", ticking * 1e3, "ms");
    figure("city screen: memory taken in 40 frames", double(taken), "times", atMost(0));
    // Reads the list that painting has left in the painter, so this comes after the frames.
    figure("city screen: draw calls", double(stage->painter().list().calls.size()), "", atMost(36));
    // Three indices make a triangle, so 600 of them count as 200.
    figure("city screen: triangles", double(stage->painter().list().indices.size()) / 3, "");
}

BENCH(new_clips) {
    // The stage itself is not used below. The call is needed for the library, which could not find
    // City.swf without it.
    const std::shared_ptr<Stage> stage = cityScreen();
    // Made once outside the timing, so that reading the movie is not part of the figure. The runs
    // only make further instances from this one.
    const auto sign = std::make_shared<MovieClip>("City.swf:Sign");
    const auto [time] = seconds([&] { return sign->newInstance(); });
    figure("a new clip of 34 objects", time * 1e6, "us", atMost(50));
}
