// The whole game with its local server, played by scripts: how long the player waits, and what a frame costs.
#include "bench/Bench.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <span>
#include <sstream>
#include <string>
#include <unistd.h>
#include <vector>

using namespace bench;

namespace {

// The process number keeps two runs at the same time from deleting or changing each other's state.
const std::string folder =
    (std::filesystem::temp_directory_path() / ("zol-bench." + std::to_string(getpid()))).string();

// What stands in for a phone's graphics chip. Without it nothing is drawn, and what remains is the game's own work.
enum class Rasteriser { Works, Idles };

constexpr const char* kSmall = "540x960"; // where the picture's size doesn't matter

// Each line that the game prints comes at once.
void play(const std::string& script, Rasteriser rasteriser, const std::function<void(const char* line)>& read,
          const char* size = "1080x1920") {
    // What the game and its server store below this folder outlives the call, so the next play
    // continues from it. A bench that needs a fresh player removes the folder first.
    std::filesystem::create_directories(folder);
    std::ofstream(folder + "/script") << script;
    // `tools/play` is a relative path, hence the change of folder. The error output is merged into
    // the pipe, so `read` sees those lines as well.
    const std::string command = "cd " ZOL_SOURCE_DIR " && " +
                                std::string(rasteriser == Rasteriser::Idles ? "GALLIUM_NOOP=true " : "") +
                                "ZOL_STATE=" + folder + "/server tools/play " ZOL_BUILD_DIR " --size " + size +
                                " --state " + folder + "/game --script " + folder + "/script 2>&1";
    FILE* output = popen(command.c_str(), "r");
    char line[4096];
    while (output && std::fgets(line, sizeof line, output)) read(line);
    // `pclose` waits for the game to end, so every line has been read and the state is written by
    // the processes it waits for before the next play starts.
    if (!output || pclose(output) != 0) std::fputs("the game didn't get to the end of the script\n", stderr);
}

// As the script's "frames" tells: the least of three runs, since other programs run on this machine.
double frameCost(const std::string& script, Rasteriser rasteriser, const char* size = "1080x1920") {
    // Larger than any real cost, so the first run replaces it.
    double least = 1e9;
    for (int i = 0; i < 3; i++) {
        double cost = 0;
        // Every line may go through `sscanf`: one that doesn't fit the pattern leaves `cost` as it
        // was.
        play(
            script, rasteriser, [&](const char* line) { std::sscanf(line, "a frame: %lf ms", &cost); }, size);
        least = std::min(least, cost);
    }
    return least;
}

// Until the script's "# there", from its "# now" or from the program's start.
double secondsToThere(const std::string& script, Rasteriser rasteriser) {
    using Clock = std::chrono::steady_clock;
    // This is real time rather than `bench::now`, because the work happens in other processes,
    // whose CPU time this thread's clock doesn't see. A script without "# now" is timed from here,
    // start of the program included.
    auto start = Clock::now();
    double seconds = 0;
    play(script, rasteriser, [&](const char* line) {
        // `fgets` keeps the line end, so the comparison needs it too.
        if (std::string_view(line) == "# now\n") start = Clock::now();
        if (std::string_view(line) == "# there\n")
            seconds = std::chrono::duration<double>(Clock::now() - start).count();
    });
    return seconds;
}

// Of the screen, since the script's last `costs` but one: until it could be touched, half of its frames, the longest.
struct Costs {
    // The same order as the three values that `costsOf` reads from a line.
    double opening = 0, half = 0, longest = 0; // ms
};
Costs costsOf(const std::string& screen, const std::string& script) {
    // The screen's name is part of the pattern, so the lines of other screens don't match. Numbers
    // marked with `*` are read but not stored, which leaves three for the three fields:
    // "StoreScreen opened 1 times in 41.5 ms, ..." puts 41.5 into `opening`.
    const std::string line = screen + " opened %*d times in %lf ms, half of %*d frames in %lf ms, the longest in %lf";
    Costs costs;
    // Each matching line overwrites the one before, so the values of the last `costs`, added here,
    // remain. A script therefore puts its own `costs` just before the part it wants measured, to
    // keep what came earlier out of the result.
    play(script + "costs\n", Rasteriser::Idles,
         [&](const char* printed) { std::sscanf(printed, line.c_str(), &costs.opening, &costs.half, &costs.longest); });
    return costs;
}

// Gives the whole text, line ends included. The file has to end with one, since callers append the
// next command directly.
std::string scriptOf(const std::string& name) {
    std::stringstream text;
    text << std::ifstream(ZOL_SOURCE_DIR "/tests/app/" + name + ".txt").rdbuf();
    return text.str();
}

} // namespace

// The first play begins with an empty folder, so it has to log in. The later scripts wait for the
// hub without doing so and rely on the state it leaves.
BENCH(hub) {
    std::filesystem::remove_all(folder);
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 120\n", Rasteriser::Works,
         [](auto) {}); // fills caches
    figure("start to the touchable hub", secondsToThere("wait HubScreen 60\n# there\n", Rasteriser::Works), "s",
           atMost(2));
    // Idle, the rasteriser leaves the game's own work. That is short enough for 300 frames: at 3
    // ms each they take 0.9 s, while 30 drawn ones at 150 ms take 4.5 s.
    figure("a frame of the hub", frameCost("wait HubScreen 60\nrun 2\nframes 300\n", Rasteriser::Idles), "ms",
           atMost(3));
    figure("the same with the software rasteriser, 1080 x 1920",
           frameCost("wait HubScreen 60\nrun 2\nframes 30\n", Rasteriser::Works), "ms", atMost(150));
    std::filesystem::remove_all(folder);
}

// The worlds without a graphics card: what all processors together spend on a frame.
BENCH(rasterised) {
    std::filesystem::remove_all(folder);
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 120\n", Rasteriser::Idles, [](auto) {});
    // The common way into the game; each world's own steps are appended to it and start from the
    // combat hub.
    const std::string hub = "wait HubScreen 60\nuntil CombatHubScreen 30 press menuitem_1\nrun 1\n";
    const std::string battle =
        "open BattleScreen UI/BattleScreen.swf:BattleScreen {\"scenarioID\": \"crowd\"}\nrun 25\n";
    const std::string hunt = "open ShooterScreen UI/ShooterScreen.swf:ShooterScreen {\"campaignID\": \"sh6\", "
                             "\"weapon\": \"hunter\", \"isDebug\": true}\nwait fireBtn 60\nrun 20\n";
    // `open` holds the steps from the hub into the world, `most` the aim in milliseconds.
    const struct {
        const char* name;
        std::string open;
        double most;
    } worlds[] = {
        {"a frame of the campaign's map", "press btn_battlemap\nwait CombatCampaignMapScreen 60\nrun 5\n", 200},
        {"a frame of the hunt", hunt, 300},
        {"a frame of a battle of 60", battle, 550},
        {"a frame of the city", "press menuitem_2\nwait CityScreen 60\nrun 5\n", 300}};
    // Every world is played three times by `frameCost`, so these four figures mean twelve starts
    // of the game. The smaller picture goes with the aims above; another size would need other
    // ones.
    for (const auto& [name, open, most] : worlds)
        figure(name, frameCost(hub + open + "frames 20\n", Rasteriser::Works, "720x1280"), "ms", atMost(most));
    std::filesystem::remove_all(folder);
}

// As large as the game's own ground lets it grow.
BENCH(grownCity) {
    std::filesystem::remove_all(folder);
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 120\n", Rasteriser::Idles, [](auto) {});
    // Works on the server's state that the play above has just made, so it can't come earlier. If
    // it fails there is no grown city to measure, and the bench ends without figures.
    if (std::system((ZOL_SOURCE_DIR "/tools/grown-city " + folder + "/server").c_str()) != 0) return;
    // The next start begins where the player was last.
    const std::string open = "wait CombatHubScreen 60\nrun 2\n# now\npress menuitem_2\nwait hud_build 60\n";
    double quickest = 1e9; // other programs run on this machine
    // After "# there" the script goes back to the combat hub. The clock has stopped by then, but
    // the next start needs it, because `open` begins by waiting for that screen.
    for (int i = 0; i < 3; i++)
        quickest =
            std::min(quickest, secondsToThere(open + "# there\nrun 2\npress menuitem_1\nwait CombatHubScreen 60\n",
                                              Rasteriser::Idles));
    // `secondsToThere` gives seconds, the aim is in milliseconds.
    figure("from the tab's touch to the city after a month", quickest * 1e3, "ms", atMost(300));
    figure("a frame of it", frameCost(open + "run 10\nframes 300\n", Rasteriser::Idles), "ms", atMost(4));
    std::filesystem::remove_all(folder);
}

BENCH(hunt) {
    std::filesystem::remove_all(folder);
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 120\n", Rasteriser::Idles, [](auto) {});
    // Builds the script up to the moment when the fire button is there. "# now" stands right
    // before the screen opens, so the start of the game isn't timed. `frameCost` and `costsOf`
    // look for other lines and pass over the mark.
    const auto begin = [](const char* mission, const char* weapon) {
        return "wait HubScreen 60\nrun 2\n# now\nopen ShooterScreen UI/ShooterScreen.swf:ShooterScreen "
               "{\"campaignID\": \"" +
               std::string(mission) + "\", \"weapon\": \"" + weapon + "\", \"isDebug\": true}\nwait fireBtn 60\n";
    };
    figure("from START to the gun in hand", secondsToThere(begin("sh1", "rifle") + "# there\n", Rasteriser::Idles), "s",
           atMost(2));
    // On the roof, where nobody reaches him.
    figure("a frame of a mission with 14 enemies and all signs",
           frameCost(begin("sh6", "hunter") + "run 45\nframes 300\n", Rasteriser::Idles), "ms", atMost(6));
    // This `costs` closes off the opening and the first moments of the mission, so the longest
    // frame comes from the shots alone.
    std::string shots = begin("sh6", "shotgun") + "run 10\ncosts\n";
    for (int i = 0; i < 100; i++) shots += "press fireBtn\nrun 0.2\n";
    figure("the longest frame of 100 shots with the shotgun", costsOf("ShooterScreen", shots).longest, "ms",
           atMost(16));
    std::filesystem::remove_all(folder);
}

BENCH(longList) {
    std::filesystem::remove_all(folder);
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 120\n", Rasteriser::Idles, [](auto) {});
    // As in `grownCity`, the tool needs the state of the play before it, and here it gets the size
    // of the list as well.
    if (std::system((ZOL_SOURCE_DIR "/tools/grown-city " + folder + "/server 200").c_str()) != 0) return;
    // The panel is open and has run for a while before `costs`, so the frames that build it aren't
    // counted as scrolling.
    std::string script = "wait CombatHubScreen 60\npress menuitem_2\nwait hud_build 60\nrun 2\n"
                         "press hud_citizens\nwait VillagerPanel 60\nrun 1\ncosts\n";
    // Ten swipes one way and ten back. Each moves by 60% of the height, so the list can travel six
    // heights of the screen in either direction, and tiles come into view from both ends.
    for (const char* swipe : {"drag 50%,80% 50%,20% 0.3\nrun 0.7\n", "drag 50%,20% 50%,80% 0.3\nrun 0.7\n"})
        for (int i = 0; i < 10; i++) script += swipe;
    const Costs costs = costsOf("VillagerPanel", script);
    // Half of the frames stay below this value, so a few slow ones don't show in it; the longest
    // frame below is there for those.
    figure("scrolling through 200 villagers, a frame", costs.half, "ms", atMost(3));
    figure("the longest of them", costs.longest, "ms", atMost(16));
    std::filesystem::remove_all(folder);
}

// The store sells so many more things.
void serveLongStore(int count) {
    // `own` is the build's content, which must stay as it is; `content` is the copy that the game
    // will read.
    const std::filesystem::path content = folder + "/content", own = ZOL_SOURCE_DIR "/build/assets/content";
    std::filesystem::create_directories(folder);
    // Hard links make the copy cheap, but they need the build and the temporary folder on one file
    // system; otherwise `copy` throws. A linked file is still the build's own file, so one that is
    // to differ has to be removed and written anew.
    std::filesystem::copy(own, content,
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::create_hard_links);
    std::stringstream store;
    store << std::ifstream(own / "store.jsn").rdbuf();
    std::string text = store.str(), more;
    // The keys run from "more0" on, so none repeats. Each entry ends with a comma because the
    // store's existing first entry follows it.
    for (int i = 0; i < count; i++)
        more +=
            "\"more" + std::to_string(i) +
            R"(": {"group": "combat", "category": "items", "weight": 1, "content": "medicTags", "cost": {"cur": {"hardC": 9}}},)";
    // The file must contain exactly this text, with "items" at the start of a line, since the new
    // entries go right behind the brace.
    const std::string items = "\n\"items\": {";
    text.insert(text.find(items) + items.size(), more);
    std::filesystem::remove(content / "store.jsn"); // else the build's own would change
    std::ofstream(content / "store.jsn") << text;
    // The game inherits this through `popen`, so it holds for every play until the bench unsets
    // it.
    setenv("ZOL_CONTENT_FOLDER", content.c_str(), 1);
}

BENCH(store) {
    std::filesystem::remove_all(folder);
    // After the folder is removed, which would take the content along, and before the first play,
    // so that all starts see the same store.
    serveLongStore(50);
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 120\n", Rasteriser::Idles, [](auto) {});
    // The `costs` before the touch separates the start of the game from the opening of the store.
    // The time itself is the one the game prints, not one taken here.
    const std::string open = "wait CombatHubScreen 60\nrun 2\ncosts\npress menuitem_4\nwait crate 60\nrun 1\n";
    double opening = 1e9; // other programs run on this machine
    for (int i = 0; i < 3; i++) opening = std::min(opening, costsOf("StoreScreen", open).opening);
    figure("from the tab's touch to the store", opening, "ms", atMost(60));
    // A second `costs` once the store is open, so that only the swipes remain for the frames
    // measured below.
    std::string scroll = open + "costs\n";
    for (const char* swipe : {"drag 50%,75% 50%,25% 0.3\nrun 0.5\n", "drag 50%,25% 50%,75% 0.3\nrun 0.5\n"})
        for (int i = 0; i < 10; i++) scroll += swipe;
    const Costs costs = costsOf("StoreScreen", scroll);
    figure("scrolling through its 60 tiles, a frame", costs.half, "ms", atMost(3));
    figure("the longest of them", costs.longest, "ms", atMost(16));
    // Benches that run later in this process would otherwise start the game with a folder that is
    // removed on the next line.
    unsetenv("ZOL_CONTENT_FOLDER");
    std::filesystem::remove_all(folder);
}

BENCH(quests) {
    std::filesystem::remove_all(folder);
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 120\n", Rasteriser::Idles, [](auto) {});
    // The same pattern as for the store: `costs`, then the touch, then a short run before
    // `costsOf` adds the closing `costs`.
    const std::string open = "wait CombatHubScreen 60\nrun 2\ncosts\npress menuitem_0\nwait QuestsScreen 60\nrun 1\n";
    double opening = 1e9; // other programs run on this machine
    for (int i = 0; i < 3; i++) opening = std::min(opening, costsOf("QuestsScreen", open).opening);
    figure("from the tab's touch to the quests", opening, "ms", atMost(60));
    // The switch to the other list comes before `costs`, so building that list isn't counted as
    // scrolling.
    std::string scroll = open + "press btn_toggle/r_btn\nrun 1\ncosts\n";
    for (const char* swipe : {"drag 50%,75% 50%,25% 0.3\nrun 0.5\n", "drag 50%,25% 50%,75% 0.3\nrun 0.5\n"})
        for (int i = 0; i < 10; i++) scroll += swipe;
    const Costs costs = costsOf("QuestsScreen", scroll);
    figure("scrolling through the achievements, a frame", costs.half, "ms", atMost(3));
    figure("the longest of them", costs.longest, "ms", atMost(16));
    std::filesystem::remove_all(folder);
}

BENCH(chat) {
    std::filesystem::remove_all(folder);
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 120\n", Rasteriser::Idles, [](auto) {});
    // Goes as far as the open text field; the messages below are typed into it one after the
    // other.
    std::string script = "wait CombatHubScreen 60\nrun 2\npress hud_chat_back\nwait ChatScreen 60\npress tab_local\n"
                         "run 1\npress compose\n";
    const std::string words =
        "Storm tonight. Bring canvas to the east wall, and whoever has a lamp left should light it.";
    // The lengths vary so that the messages differ in height: 10, 47, 84, 41 characters and so on.
    // As 37 and 80 share no factor, 80 messages in a row have all lengths from 10 to 89, which the
    // 90 characters of `words` just cover. The number in front makes each message different.
    for (std::size_t i = 0; i < 500; i++)
        script += "text " + std::to_string(i) + " " + words.substr(0, 10 + i * 37 % 80) + "\nsubmit\n";
    // Sending the messages stays out of the figures, as `costs` comes after it.
    script += "run 8\ncosts\n";
    // The finger moves down first, towards what lies above, then the same way back.
    for (int i = 0; i < 10; i++) script += "drag 50%,30% 50%,70% 0.2\nrun 0.7\n";
    for (int i = 0; i < 10; i++) script += "drag 50%,70% 50%,30% 0.2\nrun 0.7\n";
    const Costs costs = costsOf("ChatScreen", script);
    figure("scrolling through 500 messages, a frame", costs.half, "ms", atMost(3));
    figure("the longest of them", costs.longest, "ms", atMost(16));
    std::filesystem::remove_all(folder);
}

BENCH(viewer) {
    std::filesystem::remove_all(folder);
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 120\n", Rasteriser::Idles, [](auto) {});
    // The start, the opening of the test screen and the closing of the hub all lie before "# now".
    // What is timed is the press and the `read` that follows it.
    const std::string choose = "wait CombatHubScreen 60\nrun 2\nopen AnimationTestScreen "
                               "UI/AnimationTestScreen.swf:AnimationTestScreen\nrun 1\nclose HubScreen\nrun 1\n"
                               "# now\npress model_select/submit\nread idle 5\n# there\n";
    double quickest = 1e9; // other programs run on this machine
    for (int i = 0; i < 3; i++) quickest = std::min(quickest, secondsToThere(choose, Rasteriser::Idles));
    figure("from the touch on a model until it moves", quickest * 1e3, "ms", atMost(200));
    std::filesystem::remove_all(folder);
}

BENCH(screens) {
    std::filesystem::remove_all(folder);
    // One run gives the figures of all screens, printed while the game still plays. The first play
    // logs in within the script itself, as the folder is empty.
    play("costs\n" + scriptOf("session") + "costs\n", Rasteriser::Idles, [](const char* line) {
        char name[200];
        double opening = 0, frame = 0;
        int frames = 0;
        // The skipped `%*d` doesn't count, so a full match gives 4. The limit of 199 leaves room
        // for the closing zero in `name`.
        if (std::sscanf(line, "%199s opened %*d times in %lf ms, half of %d frames in %lf ms", name, &opening, &frames,
                        &frame) != 4)
            return;
        const std::string screen = name;
        if (screen == "LoadingScreen" || screen == "LoginScreen") return; // the game starts meanwhile
        figure(screen + " until it can be touched", opening, "ms", atMost(100));
        if (frames >= 10) // else what opens next is made in most of them
            figure(screen + ", a frame", frame, "ms", atMost(3));
    });
    std::filesystem::remove_all(folder);
}

// What the device has to give for an evening of play.
BENCH(evening) {
    // `read` keeps these across plays: `memory` and `written` hold the last values printed,
    // `longest` the maximum so far.
    double memory = 0, written = 0, longest = 0;
    std::vector<double> memories; // at each `costs`
    const auto read = [&](const char* line) {
        char name[200];
        double frame = 0;
        if (std::sscanf(line, "memory %lf MB, written %lf MB", &memory, &written) == 2) memories.push_back(memory);
        // Only the name and the last number are stored, so a match gives 2. The loading screen is
        // left out of the maximum.
        if (std::sscanf(line, "%199s opened %*d times in %*f ms, half of %*d frames in %*f ms, the longest in %lf",
                        name, &frame) == 2 &&
            std::string_view(name) != "LoadingScreen")
            longest = std::max(longest, frame);
    };
    std::filesystem::remove_all(folder);
    play("costs\n" + scriptOf("evening") + "costs\n", Rasteriser::Idles, read, kSmall);
    figure("the longest frame of an evening, but for those that open a screen", longest, "ms", atMost(50));
    // Otherwise the evening's longest frame would count for the visits too.
    longest = 0;
    play("costs\n" + scriptOf("visits") + "costs\n", Rasteriser::Idles, read, kSmall);
    figure("the same for a visit of every mode", longest, "ms", atMost(50));

    // The evening is played again from nothing, this time with the rasteriser at work.
    std::filesystem::remove_all(folder);
    const auto memoryAfter = [&](const std::string& script, Rasteriser rasteriser = Rasteriser::Works) {
        // The added `costs` makes the game print its memory at the end, and `read` leaves that
        // last value in `memory`.
        play(script + "costs\n", rasteriser, read, kSmall);
        return memory;
    };
    const double evening = memoryAfter(scriptOf("evening"));
    // Has to come before the plays below, which overwrite `written`.
    figure("written to the disk in an evening", written, "MB", atMost(30));
    const std::string hub = "wait HubScreen 60\nrun 1\n";
    // The same short script with and without drawing; the difference is what the rasteriser takes.
    // With 250 MB against 180 MB that is 70 MB, and an evening of 430 MB counts as 360 MB.
    const double rasteriser = memoryAfter(hub) - memoryAfter(hub, Rasteriser::Idles);
    figure("memory, besides the rasteriser's", evening - rasteriser, "MB", atMost(400));

    // One visit differs from the next by some MB; what stays behind after each adds up.
    constexpr int kRounds = 9;
    std::string rounds = "costs\n"; // from here on all frames are drawn
    for (int i = 0; i < kRounds; i++) rounds += scriptOf("visits") + "costs\n";
    // The plays above have added their values as well.
    memories.clear();
    play(rounds, Rasteriser::Works, read, kSmall);
    // One value from before the visits and one after each. With any other number, such as after a
    // run that broke off, the places below would not match the visits, so there is no figure.
    if (memories.size() == 1 + kRounds) {
        // The least of three values in a row evens out the differences between single visits.
        const auto least = [&](int first) { return std::ranges::min(std::span(memories).subspan(first, 3)); };
        // `memories[i]` is the memory after visit i. The least after visits 3 to 5 is compared
        // with the least after visits 7 to 9, and the two groups lie 4 visits apart, hence
        // `kRounds - 5`. From 300 MB to 302 MB makes 0.5 MB for each visit.
        figure("what each visit of all screens adds from the third one on",
               (least(kRounds - 2) - least(3)) / (kRounds - 5), "MB", atMost(1));
    }
    std::filesystem::remove_all(folder);
}
