// The editor with a story as long as nobody writes one.
#include "bench/Bench.h"

#include "platform/engine/App.h"
#include "platform/engine/drawing/Display.h"
#include "tutorials/editor/TutorialEditor.h"

using namespace ZOL;
using bench::atMost, bench::figure, bench::seconds;

namespace {

std::string longStory() {
    constexpr int kSteps = 500;
    std::string text = R"({"long": {"states": [)";
    for (int i = 0; i < kSteps; i++)
        text +=
            std::string(i > 0 ? "," : "") +
            R"({"n": "n_character", "characterId": "mara", "msg": "Somebody is at the gate", "more": {"x": [1, 2]}})";
    return text + "]}}";
}

void frame() { engine::App::runFrame(1.0 / 30); }

} // namespace

BENCH(editor) {
    engine::Display::open({.title = "editor", .visible = false});
    TutorialEditor editor;
    const std::string text = longStory();
    frame();
    const auto [empty] = seconds(frame);

    const auto [open] = seconds([&] {
        editor.document.read(text);
        editor.tree.showAnew();
        frame();
    });
    figure("open 500 steps", open * 1e3, "ms", atMost(100));

    std::size_t row = 0;
    const auto [scroll] = seconds([&] {
        editor.tree.select(std::ptrdiff_t(row = (row + 40) % editor.tree.foldouts().size()));
        frame();
    });
    figure("scroll through them, a frame", scroll * 1e3, "ms", atMost(16));

    std::size_t from = 0;
    const auto [move] = seconds([&] {
        const auto& steps = editor.document.states()->children;
        from = (from + 7) % steps.size();
        editor.document.drop(steps[from], steps[(from + 250) % steps.size()], true);
        editor.changed();
        frame();
    });
    figure("move one of them, with its frame", move * 1e3, "ms", atMost(16));
    figure("of each frame, the game's picture and the buttons", empty * 1e3, "ms");
}
