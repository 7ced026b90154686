#include "app/Script.h"

#include "core/Json.h"
#include "core/Strings.h"
#include "core/Util.h"
#include "platform/engine/App.h"
#include "platform/engine/Files.h"
#include "platform/engine/Life.h"
#include "platform/engine/drawing/Display.h"
#include "platform/movie/StageHost.h"
#include "platform/movie/TextField.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <thread>

namespace ZOL {

namespace {

constexpr double kFrame = 1.0 / 30;

bool showsText(movie::DisplayObject& below, std::string_view words) {
    if (!below.visible()) return false;
    const auto* field = dynamic_cast<movie::TextField*>(&below);
    if (field && field->text().find(words) != std::string::npos) return true;
    const auto* container = dynamic_cast<movie::DisplayContainer*>(&below);
    for (int i = 0; container && i < container->childCount(); i++)
        if (showsText(*container->childAt(i), words)) return true;
    return false;
}

// The topmost one that can be seen.
movie::DisplayObject* findVisible(movie::DisplayObject& below, std::string_view path) {
    if (!below.visible()) return nullptr;
    auto* container = dynamic_cast<movie::DisplayContainer*>(&below);
    if (!container) return nullptr;
    if (const auto found = container->find(path); found && found->visible()) return found.get();
    for (int i = container->childCount() - 1; i >= 0; i--)
        if (movie::DisplayObject* found = findVisible(*container->childAt(i), path)) return found;
    return nullptr;
}

// What can be pressed now, by name.
std::vector<std::string> buttonsBelow(movie::DisplayObject& top) {
    std::vector<std::string> names;
    if (!top.visible() || !top.mouseEnabled) return names;
    if (const auto* sprite = dynamic_cast<movie::Sprite*>(&top); sprite && sprite->buttonMode)
        names.push_back(top.name.text() == "collider" && top.parent() ? top.parent()->name.text() : top.name.text());
    const auto* container = dynamic_cast<movie::DisplayContainer*>(&top);
    for (int i = 0; container && i < container->childCount(); i++)
        for (std::string& name : buttonsBelow(*container->childAt(i))) names.push_back(std::move(name));
    return names;
}

} // namespace

Script::Script(const std::string& file) {
    const std::string text = Util::ByteArrayToString(engine::Files::read(file));
    for (const std::string_view line : Strings::split(text, '\n')) lines_.emplace_back(Strings::trim(line));
}

int Script::run() {
    for (const std::string& line : lines_) {
        std::printf("%s\n", line.c_str());
        std::fflush(stdout);
        if (line.empty() || line[0] == '#') continue;
        const std::vector<std::string_view> words = Strings::split(line, ' ');
        std::string argument(words.size() > 1 ? words[1] : "");
        for (std::size_t i = 2; i + 1 < words.size(); i++) argument += ' ' + std::string(words[i]);
        const double seconds = std::atof(std::string(words.back()).c_str());
        if (words[0] == "open" ? !open(line) : !perform(std::string(words[0]), argument, seconds)) {
            std::printf("failed: %s\n", line.c_str());
            return 1;
        }
    }
    return 0;
}

template<class Condition>
bool Script::waitFor(const Condition& condition, double seconds) {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::duration<double>(seconds);
    do {
        const auto next = Clock::now() + std::chrono::duration<double>(kFrame);
        engine::App::runFrame(kFrame);
        if (condition()) return true;
        std::this_thread::sleep_until(next); // the servers go by the real clock
    } while (Clock::now() < end);
    return false;
}

bool Script::perform(const std::string& command, const std::string& argument, double seconds) {
    const auto isOpen = [&argument] {
        const ScreenManager* screens = ScreenManager::instance();
        return screens && screens->getScreenByTypeName(argument);
    };
    if (command == "wait") return waitFor(isOpen, seconds);
    if (command == "gone") return waitFor([&] { return !isOpen(); }, seconds);
    if (command == "read") {
        const auto isShown = [&argument] {
            const ScreenManager* screens = ScreenManager::instance();
            return screens && screens->mainClip() && showsText(*screens->mainClip()->stage(), argument);
        };
        return waitFor(isShown, seconds);
    }
    if (command == "press") return press(argument);
    if (command == "away") {
        engine::Life::pause(true);
        std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
        engine::Life::pause(false);
        return true;
    }
    if (command == "run") {
        // In frames too, so that animations have ended on a busy machine as well.
        int frames = int(seconds / kFrame);
        waitFor([&frames] { return --frames < 0; }, seconds);
        while (frames-- > 0) engine::App::runFrame(kFrame);
        return true;
    }
    if (command == "frames") {
        const int count = std::max(1, std::atoi(argument.c_str()));
        const std::clock_t start = std::clock();
        for (int i = 0; i < count; i++) engine::App::runFrame(kFrame);
        std::printf("a frame: %.3f ms\n", double(std::clock() - start) * 1e3 / CLOCKS_PER_SEC / count);
        return true;
    }
    if (command == "picture") {
        waitFor([] { return false; }, 0);
        engine::Files::write(argument, engine::Display::png());
        return true;
    }
    if (command == "hear") {
        recording_.reset();
        recording_ = std::make_unique<Recording>(argument);
        return true;
    }
    if (command == "text") {
        const auto field = ScreenManager::instance()->mainClip()->stage()->focus();
        if (field) field->setText(argument);
        return field != nullptr;
    }
    return false;
}

bool Script::open(std::string_view line) {
    const std::vector<std::string_view> words = Strings::split(line, ' ');
    if (words.size() < 3) return false;
    const Value params =
        words.size() > 3 ? Json::decode(line.substr(std::size_t(words[3].data() - line.data()))) : Value();
    const ScreenPtr screen = UIUtil::reflectScreenSlow(words[1], words[2], true, params.object());
    if (screen) ScreenManager::instance()->addScreenAtNav(screen);
    return screen != nullptr;
}

bool Script::press(const std::string& name) {
    movie::Stage& stage = *ScreenManager::instance()->mainClip()->stage();
    movie::DisplayObject* object = findVisible(stage, name);
    if (!object) {
        std::printf("there is no %s. What can be pressed:", name.c_str());
        for (const std::string& button : buttonsBelow(stage)) std::printf(" %s", button.c_str());
        std::printf("\n");
        return false;
    }
    const movie::Rect box = object->bounds();
    const movie::Point middle = object->localToGlobal({box.x + box.width / 2, box.y + box.height / 2});
    const auto under = stage.objectUnder(middle);
    if (under && !under->isInside(*object) && !(under->parent() && object->isInside(*under->parent()))) {
        std::printf("%s is covered by %s\n", name.c_str(), UIUtil::getHierarchyName(under.get()).c_str());
        return false;
    }
    using Phase = movie::Touch::Phase;
    stage.touch({0, Phase::Down, {middle.x, middle.y}});
    waitFor([] { return false; }, 0);
    stage.touch({0, Phase::Up, {middle.x, middle.y}});
    waitFor([] { return false; }, 0);
    return true;
}

} // namespace ZOL
