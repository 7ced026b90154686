#include "app/Script.h"

#include "app/Fumble.h"
#include "app/Recording.h"
#include "app/ScriptHands.h"
#include "app/ScriptPlaces.h"
#include "core/Chance.h"
#include "core/ClockShift.h"
#include "core/Errors.h"
#include "core/Joint.h"
#include "core/Json.h"
#include "core/Logger.h"
#include "core/NumberText.h"
#include "core/Strings.h"
#include "core/Utf.h"
#include "core/Util.h"
#include "platform/engine/App.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Console.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/resources/Resources.h"
#include "platform/gestures/Input.h"
#include "platform/movie/StageHost.h"
#include "platform/movie/TextField.h"
#include "platform/panels/Panels.h"
#include "player/UserManager.h"
#include "shooter/play/ShooterScreen.h"
#include "shooter/player/Marksman.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <iostream>
#include <map>
#include <thread>

namespace ZOL {

namespace {

using movie::Point;
using Words = std::vector<std::string_view>; // behind the command
using namespace ScriptHands;

constexpr double kPause = 1.5;   // between two tries
constexpr double kPatience = 20; // until something can be touched

// ---- words

double number(const Words& words, std::size_t index, double otherwise) {
    return index < words.size() ? NumberText::tryParse<double>(words[index]).value_or(0) : otherwise;
}

// "23:59:50", in seconds.
std::int64_t timeOfDay(std::string_view text) {
    std::int64_t seconds = 0;
    for (const std::string_view part : Strings::split(text, ':'))
        seconds = 60 * seconds + NumberText::tryParse<std::int64_t>(part).value_or(0);
    return seconds;
}

// All but the seconds at the end.
std::string phrase(const Words& words) {
    std::string text;
    for (std::size_t i = 0; i + 1 < words.size(); i++) text += (i > 0 ? " " : "") + std::string(words[i]);
    return text;
}

// ---- fingers

void writeFrame(const std::string& files, int number) {
    engine::Files::write(files + (number < 10 ? "0" : "") + std::to_string(number) + ".png", engine::Display::png());
}

// From now on each frame is whole: the first one after some that weren't drawn lacks figures, or has them twice.
void drawEachFrame() {
    engine::App::drawOneFrameIn(1);
    costs.runFrame(kFrame);
}

// Each frame while a finger goes from one place to another, and as long afterwards: what does the player see of it?
void film(const std::string& files, int frames, const Point& from, const Point& to) {
    drawEachFrame();
    for (int i = 0; i < frames; i++) {
        step(0, {from, to}, i, std::max(1, frames / 2));
        costs.runFrame(kFrame);
        writeFrame(files, i);
    }
    engine::App::drawOneFrameIn(drawnFrames);
}

// Where to put the finger, as soon as nothing is in its way.
std::optional<Point> waitToTouch(std::string_view place) {
    auto at = ScriptPlaces::findToTouch(place);
    if (at) return at;
    waitFor([&] { return (at = ScriptPlaces::findToTouch(place)).has_value(); }, kPatience);
    if (!at) ScriptPlaces::explain(place);
    return at;
}

bool press(std::string_view place, double seconds) {
    constexpr int kRest = 16; // frames: sooner on the same place, it would be half of a double tap
    static std::int64_t lastFrame = -kRest;
    const bool isInPanel = panels::find(std::string(place)).has_value();
    while (engine::Clock::frameCount() < lastFrame + kRest) runFrame();
    const auto at = waitToTouch(place);
    if (at) tap(*at, seconds);
    lastFrame = engine::Clock::frameCount();
    for (int i = 0; i < 3 && isInPanel; i++) runFrame(); // until it has done its part
    return at.has_value();
}

bool drag(const Words& words) {
    if (words.size() < 2) return false;
    const auto from = waitToTouch(words[0]);
    const bool isRelative = words[1].starts_with('+') || words[1].starts_with('-');
    auto to = ScriptPlaces::find(words[1]);
    if (!from || !to) return false;
    if (isRelative) *to = {from->x + to->x, from->y + to->y};
    move({{*from, *to}}, number(words, 2, 0.3), number(words, 3, 0), words.size() > 4 ? words[4] : "");
    return true;
}

// FROM TO FROM TO ... SECONDS
bool thumbs(const Words& words) {
    std::vector<Way> ways;
    for (std::size_t i = 0; i + 2 < words.size(); i += 2) {
        const auto from = waitToTouch(words[i]), to = ScriptPlaces::find(words[i + 1]);
        if (!from || !to) return false;
        ways.push_back({*from, *to});
    }
    const int steps = std::max(2, int(number(words, words.size() - 1, 0.3) / kFrame)), next = steps / 2 + 1;
    const int end = int(ways.size()) * next + steps;
    for (int frame = 0; frame < end; frame++) {
        for (int i = 0; i < int(ways.size()); i++) step(i % 2, ways[std::size_t(i)], frame - i * next, steps);
        runFrame();
    }
    return !ways.empty();
}

bool restThumb(const Words& words) {
    constexpr int kFinger = 9; // all others have lower numbers
    const auto at = ScriptPlaces::find(words.empty() ? "" : words[0]);
    const auto to = words.size() > 1 ? ScriptPlaces::find(words[1]) : at;
    if (!at || !to) return false;
    for (const int part : {1, 0}) step(kFinger, {*at, *at}, part, 1); // it may have lain elsewhere
    runFrame();
    if (words.size() < 2) return true;
    step(kFinger, {*to, *to}, 1, 2);
    runFrame();
    return true;
}

bool film(const Words& words) {
    const auto from = words.size() > 2 ? waitToTouch(words[2]) : std::nullopt;
    const auto to = words.size() > 3 ? ScriptPlaces::find(words[3]) : from;
    if (!from || !to) return false;
    film(std::string(words[0]), int(number(words, 1, 1)), *from, *to);
    return true;
}

bool pinch(const Words& words) {
    const auto at = words.size() == 2 ? ScriptPlaces::find(words[0]) : std::nullopt;
    if (!at) return false;
    const float factor = float(number(words, 1, 1)), reach = gestures::Input::screenSize().x / 4;
    const float before = factor > 1 ? reach / factor : reach, after = before * factor;
    move({{{at->x - before, at->y}, {at->x - after, at->y}}, {{at->x + before, at->y}, {at->x + after, at->y}}}, 0.5);
    return true;
}

// "Ctrl+C", "Up"; "+Shift" and "-Shift" for one half of it.
bool pressKey(std::string_view keys) {
    const bool goesDown = keys.starts_with('+'), goesUp = keys.starts_with('-');
    if (goesDown || goesUp) keys.remove_prefix(1);
    const bool isControlled = keys.starts_with("Ctrl+");
    if (isControlled) keys.remove_prefix(5);
    const SDL_Keycode code = keys == "Shift" ? SDLK_LSHIFT : SDL_GetKeyFromName(std::string(keys).c_str());
    if (code == SDLK_UNKNOWN) return false;
    if (goesUp)
        sendKey(SDL_KEYUP, code);
    else if (goesDown)
        sendKey(SDL_KEYDOWN, code, code == SDLK_LSHIFT ? KMOD_LSHIFT : 0);
    else
        ScriptHands::pressKey(code, isControlled ? KMOD_LCTRL : 0);
    return true;
}

// ---- what is there

// While the game starts, or starts over, it has none for a moment.
ScreenManager& screenManager() {
    while (!ScreenManager::instance()) runFrame();
    return *ScreenManager::instance();
}

bool isThere(const std::string& name) {
    const ScreenManager* screens = ScreenManager::instance();
    if (name == "arrow") return ScriptPlaces::find(name).has_value(); // a tutorial points at something
    if (panels::find(name)) return true;
    return screens && (screens->getScreenByTypeName(name) || ScriptPlaces::findVisible(name));
}

// Most screens need the player and his data.
bool waitForPlayer() {
    constexpr double kLongestStart = 240;
    const auto isSignedIn = [] { return UserManager::user && UserManager::user->store; };
    if (isSignedIn()) return true;
    waitFor([&] { return isSignedIn() || isThere("LoginScreen"); }, kLongestStart);
    if (!isSignedIn()) std::printf("nobody plays yet: \"press play_button\", \"wait HubScreen 240\"\n");
    return isSignedIn();
}

// NAME MOVIE {PARAMETERS}
bool open(std::string_view line) {
    const Words words = Strings::split(line, ' ');
    if (words.size() < 2 || !waitForPlayer()) return false;
    const Value params =
        words.size() > 2 ? Json::decode(line.substr(std::size_t(words[2].data() - line.data()))) : Value();
    ScreenManager& screens = screenManager();
    const ScreenPtr screen = UIUtil::reflectScreenSlow(words[0], words[1], true, params.object());
    if (screen) screens.addScreenAtRoot(screen); // a mission ends what lies beside it
    return screen != nullptr;
}

bool close(std::string_view name) {
    BaseScreen* screen = screenManager().getScreenByTypeName(name);
    if (screen) screen->destroyScreen();
    runFrame();
    return screen != nullptr;
}

bool glance(std::string_view line, std::string_view name) {
    if (!open(line)) return false;
    pass(0.3, 0);
    return close(name);
}

// In place of what is there.
void typeIntoPanel(std::string_view text) {
    ScriptHands::pressKey(SDLK_a, KMOD_LCTRL);
    if (text.empty()) return ScriptHands::pressKey(SDLK_BACKSPACE);
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t letter = at;
        Utf::next(text, at);
        SDL_Event event{};
        event.type = SDL_TEXTINPUT;
        text.substr(letter, at - letter).copy(event.text.text, sizeof event.text.text - 1);
        gestures::Input::handle(event);
    }
    runFrame();
}

bool type(std::string_view text) {
    for (int i = 0; i < 4 && !panels::isTyping(); i++) runFrame(); // a tap opens its field some frames later
    if (panels::isTyping()) return typeIntoPanel(text), true;
    const auto field = screenManager().mainClip()->stage()->focus();
    if (field) field->setText(std::string(text));
    return field != nullptr;
}

// As the Return key does.
bool submit() {
    const auto field = screenManager().mainClip()->stage()->focus();
    if (!field || !field->submit) return false;
    field->submit();
    return true;
}

// Shoots at whoever comes nearest, as fast as the machine can, until there is no more to shoot at.
// SECONDS, or SECONDS FILES FRAMES SHOT: then it ends with the last of these frames, which begin with that shot.
bool shootAll(const Words& words) {
    using State = ShooterManager::State;
    const Marksman marksman;
    const double seconds = number(words, 0, 0);
    const int frames = int(number(words, 2, 0)), shot = int(number(words, 3, 1));
    int filmed = 0;
    for (double time = 0; time < seconds; time += kFrame) {
        const auto* screen = dynamic_cast<ShooterScreen*>(screenManager().getScreenByTypeName("ShooterScreen"));
        if (!screen) return true;
        if (const auto& mission = screen->mission()) {
            if (mission->getCurState() == State::Finished) return true;
            if (mission->getCurState() == State::Active) marksman.play(*mission, float(kFrame));
            const WeaponEquip* weapon = mission->thisPlayer ? mission->thisPlayer->getWeapon() : nullptr;
            const int fired = frames > 0 && weapon ? weapon->stats.shotsFired : -1;
            if (fired == shot - 1) engine::App::drawOneFrameIn(1); // so that the first picture is whole
            if (fired >= shot) {
                costs.runFrame(kFrame);
                writeFrame(std::string(words[1]), filmed);
                if (++filmed == frames) return true;
                continue;
            }
        }
        runFrame();
    }
    return false;
}

bool hunt(const Words& words) {
    const bool isOver = shootAll(words);
    engine::App::drawOneFrameIn(drawnFrames); // it may have ended in the middle of a film
    return isOver;
}

void measureFrames(int count) {
    engine::App::drawOneFrameIn(1);
    const std::clock_t start = std::clock();
    for (int i = 0; i < count; i++) engine::App::runFrame(kFrame);
    std::printf("a frame: %.3f ms\n", double(std::clock() - start) * 1e3 / CLOCKS_PER_SEC / count);
    engine::App::drawOneFrameIn(drawnFrames);
}

bool check(std::string_view what) {
    if (what == "joints") {
        const auto empty = JointBase::unfilled();
        for (const std::string_view name : empty) std::printf("nobody fills %s\n", std::string(name).c_str());
        return empty.empty();
    }
    if (what != "models") return false;
    const std::filesystem::path folder = engine::Files::dataFolder() + "/resources";
    int faults = 0;
    // A component, setting or picture that nobody knows is left out with a warning.
    engine::Console::setCallback([&faults](auto text, auto stack, VexoLog::LogLevel level) {
        faults += level == VexoLog::LogLevel::Warning;
        VexoLog::Logger::logCallback(text, stack, level);
    });
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        if (file.path().extension() != ".glb") continue;
        const std::string name = file.path().lexically_relative(folder).replace_extension().string();
        if (engine::Resources::load(name)) continue;
        std::printf("%s can't be loaded\n", name.c_str());
        faults++;
    }
    engine::Console::setCallback(VexoLog::Logger::logCallback);
    return faults == 0;
}

std::unique_ptr<Recording> recording; // of what the player hears

void record(std::string_view file) {
    recording.reset(); // the former ends first
    recording = std::make_unique<Recording>(std::string(file));
}

// False when the thing can't be done. Most always can.
template<class Action>
auto always(Action action) {
    return [action](std::string_view rest, const Words& words) {
        action(rest, words);
        return true;
    };
}

// The one in front, then all that are open, from bottom to top.
void printScreens() {
    const ScreenManager* const screens = ScreenManager::instance();
    const BaseScreen* const front = screens ? screens->navScreen() : nullptr;
    std::printf("at %s:", front ? front->ToString().c_str() : "none");
    const std::function<void(const BaseScreen&)> print = [&](const BaseScreen& screen) {
        std::printf(" %s", screen.ToString().c_str());
        for (const ScreenPtr& child : screen.getChildren()) print(*child);
    };
    const BaseScreen* root = front;
    while (root && root->getParent()) root = root->getParent();
    if (root) print(*root);
    std::printf("%s\n", isThere("arrow") ? " arrow" : "");
}

bool repeat(std::string_view line);

using Command = std::function<bool(std::string_view rest, const Words& words)>;
const std::map<std::string_view, Command> kCommands = {
    {"wait",
     [](auto, const Words& words) {
         return waitFor([name = phrase(words)] { return isThere(name); }, number(words, words.size() - 1, 0));
     }},
    {"gone",
     [](auto, const Words& words) {
         return waitFor([name = phrase(words)] { return !isThere(name); }, number(words, words.size() - 1, 0));
     }},
    {"read",
     [](auto, const Words& words) {
         return waitFor([text = phrase(words)] { return ScriptPlaces::showsText(text); },
                        number(words, words.size() - 1, 0));
     }},
    {"file",
     [](auto, const Words& words) {
         return waitFor([name = phrase(words)] { return std::filesystem::exists(name); },
                        number(words, words.size() - 1, 0));
     }},
    {"open", [](std::string_view rest, auto&) { return open(rest); }},
    {"close", [](std::string_view rest, auto&) { return close(rest); }},
    {"glance", [](std::string_view rest, const Words& words) { return glance(rest, words[0]); }},
    {"press", [](std::string_view rest, auto&) { return press(rest, 0); }},
    {"hold", [](auto, const Words& words) { return press(phrase(words), number(words, words.size() - 1, 0)); }},
    {"drag", [](auto, const Words& words) { return drag(words); }},
    {"thumbs", [](auto, const Words& words) { return thumbs(words); }},
    {"rest", [](auto, const Words& words) { return restThumb(words); }},
    {"film", [](auto, const Words& words) { return film(words); }},
    {"pinch", [](auto, const Words& words) { return pinch(words); }},
    {"until", [](std::string_view rest, auto&) { return repeat(rest); }},
    {"hunt", [](auto, const Words& words) { return hunt(words); }},
    {"fumble",
     [](auto, const Words& words) { return fumble(number(words, 0, 0), std::uint64_t(number(words, 1, 0))); }},
    {"back", always([](auto, auto&) { ScriptHands::pressKey(SDLK_AC_BACK); })},
    {"key", [](std::string_view rest, auto&) { return pressKey(rest); }},
    {"text", [](std::string_view rest, auto&) { return type(rest); }},
    {"submit", [](auto, auto&) { return submit(); }},
    {"run", always([](auto, const Words& words) { pass(number(words, 0, 0), number(words, 1, 0)); })},
    {"away", always([](auto, const Words& words) { leaveGame(number(words, 0, 0)); })},
    {"elsewhere", always([](auto, const Words& words) { leaveWindow(number(words, 0, 0)); })},
    {"later", always([](std::string_view rest, auto&) { moveClockTo(timeOfDay(rest)); })},
    {"frames", always([](auto, const Words& words) { measureFrames(std::max(1, int(number(words, 0, 1)))); })},
    {"costs", always([](auto, auto&) {
         engine::App::drawOneFrameIn(drawnFrames = 1);
         costs.print();
     })},
    {"clock", always([](auto, auto&) { std::printf("%.0f seconds\n", costs.played()); })},
    {"picture", always([](std::string_view rest, auto&) { writePicture(rest); })},
    {"check", [](std::string_view rest, auto&) { return check(rest); }},
    {"hear", always([](std::string_view rest, auto&) { record(rest); })},
    {"tree", [](std::string_view rest, auto&) { return ScriptPlaces::printTree(rest); }},
};

bool execute(std::string_view line) {
    const std::size_t space = line.find(' ');
    const std::string_view rest = space == line.npos ? "" : line.substr(space + 1);
    const auto command = kCommands.find(line.substr(0, space));
    return command != kCommands.end() && command->second(rest, Strings::split(rest, ' '));
}

// Each line begins with numbers of its own, however many were drawn while something loaded.
bool executeLine(std::string_view line) {
    static std::uint64_t lines = 0;
    Chance::shared() = thumb = Chance(++lines);
    return execute(line);
}

// NAME SECONDS COMMAND; COMMAND ...
bool repeat(std::string_view line) {
    const Words words = Strings::split(line, ' ');
    if (words.size() < 3) return false;
    const auto isDone = [name = std::string(words[0])] { return isThere(name) || ScriptPlaces::showsText(name); };
    const Words commands = Strings::split(line.substr(std::size_t(words[2].data() - line.data())), ';');
    for (double time = 0; time < number(words, 1, 0); time += kPause) {
        for (const std::string_view command : commands)
            if (!isDone() && !execute(Strings::trim(command)) && !isDone()) return false; // it may come meanwhile
        for (int frame = 0; frame < int(kPause / kFrame); frame++) {
            if (isDone()) return true;
            runFrame();
        }
    }
    return false;
}

} // namespace

Script::Script(const std::string& file) : isAsked_(file == "-") {
    if (isAsked_) return;
    const std::string text = Util::ByteArrayToString(engine::Files::read(file));
    for (const std::string_view line : Strings::split(text, '\n')) lines_.emplace_back(Strings::trim(line));
}

int Script::run() {
    if (isAsked_) drawnFrames = 100; // only pictures show it
    engine::App::drawOneFrameIn(drawnFrames);
    const int result = isAsked_ ? answer() : play();
    recording.reset();
    return result;
}

int Script::play() const {
    for (const std::string_view line : lines_) {
        std::printf("%s\n", std::string(line).c_str());
        std::fflush(stdout);
        if (line.empty() || line[0] == '#') continue;
        if (!executeLine(line)) {
            std::printf("failed: %s\n", std::string(line).c_str());
            return 1;
        }
    }
    return 0;
}

int Script::answer() {
    for (std::string line; std::getline(std::cin, line);) {
        const bool isDone = executeLine(Strings::trim(line));
        printScreens();
        std::printf("%s: %s\n", isDone ? "done" : "failed", line.c_str());
        std::fflush(stdout);
    }
    return 0;
}

} // namespace ZOL
