/*
 * Renders one symbol of a movie to a PNG file. The arguments are sorted into a size, --fit and
 * changes; the changes are applied to the new clip in the order given, before it joins the stage.
 * Only then is it measured, so that --fit sees the final frames and texts, and the display opens
 * at the resulting size. The stage gives a draw list, which the painter loads and draws. A label,
 * clip or text that isn't found is reported and the rest goes on, while an unknown symbol ends the
 * command with 1.
 */
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Gpu.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/Stage.h"
#include "platform/movie/TextField.h"
#include "platform/movie/draw/GpuPainter.h"
#include "platform/movie/tools/Commands.h"

#include <cstdio>
#include <fstream>

namespace {

using movie::MovieClip;

void go(MovieClip& clip, const std::string& to) {
    char* end = nullptr;
    const double frame = std::strtod(to.c_str(), &end);
    // Counts as a frame only if strtod read something and stopped at the very end: "12" is a
    // frame, while "12a" is looked up as a label.
    if (end != to.c_str() && *end == 0)
        clip.gotoAndStop(frame);
    else if (clip.hasLabel(to))
        clip.gotoAndStop(to);
    else
        std::fprintf(stderr, "%s has no label \"%s\"\n", clip.name.text().c_str(), to.c_str());
}

} // namespace

int renderMovie(std::span<const std::string> arguments) {
    if (arguments.size() < 2) return std::fputs("movie render FILE:SYMBOL PICTURE.png ...\n", stderr), 2;
    const auto stage = std::make_shared<movie::Stage>();
    int width = 1080, height = 1920;
    bool fits = false;
    std::vector<std::string> changes;
    // A size needs both numbers: 640x480 is one, while 640 alone becomes a change and is later
    // taken as a frame.
    for (const std::string& argument : arguments.subspan(2)) {
        if (argument == "--fit")
            fits = true;
        else if (int w = 0, h = 0; std::sscanf(argument.c_str(), "%dx%d", &w, &h) == 2)
            width = w, height = h;
        else
            changes.push_back(argument);
    }
    // With --fit, this size still decides the scale, though no longer the size of the picture.
    stage->fit(static_cast<float>(width), static_cast<float>(height));
    const auto clip = movie::ResourceLoader().create(arguments[0]);
    if (!clip) return std::fprintf(stderr, "there is no symbol %s\n", arguments[0].c_str()), 1;
    for (const std::string& change : changes) {
        // The first sign decides, so "title:a=b" puts "a=b" into the text "title".
        const std::size_t sign = change.find_first_of("=:");
        if (sign == std::string::npos) {
            go(*clip, change);
        } else if (change[sign] == '=') {
            if (const auto inner = clip->find<MovieClip>(change.substr(0, sign)))
                go(*inner, change.substr(sign + 1));
            else
                std::fprintf(stderr, "there is no clip %s\n", change.substr(0, sign).c_str());
        } else if (const auto text = clip->find<movie::TextField>(change.substr(0, sign))) {
            text->setText(change.substr(sign + 1));
        } else {
            std::fprintf(stderr, "there is no text %s\n", change.substr(0, sign).c_str());
        }
    }
    stage->addChild(clip);
    if (fits) {
        // Bounds and rim are in the stage's units, and the scale turns them into pixels. At scale
        // 2, a symbol at x 100 and 50 wide moves the stage by (12 - 100) * 2 = -176 and gives a
        // width of (50 + 24) * 2 = 148.
        const movie::Rect size = clip->bounds(*stage);
        const float scale = stage->scaleX(), rim = 12;
        stage->setPosition((rim - size.x) * scale, (rim - size.y) * scale);
        width = std::max(static_cast<int>((size.width + 2 * rim) * scale), 1);
        height = std::max(static_cast<int>((size.height + 2 * rim) * scale), 1);
    }
    engine::Display::open({"", width, height, 1, false});
    movie::GpuPainter painter;
    for (int i = 0; i < 2; ++i) { // letters settle with the second drawing
        engine::Display::surface().startDrawing();
        const float ground[] = {0.10f, 0.14f, 0.17f, 1};
        engine::gpu::clear({ground, true, true});
        const movie::DrawList& list = stage->paint();
        painter.load(list, stage->painter().atlas());
        painter.draw(list, {0, 0, static_cast<float>(width), static_cast<float>(height)});
        engine::Display::surface().finish();
    }
    const QuenCore::Bytes png = engine::Display::png();
    std::ofstream(arguments[1], std::ios::binary).write(reinterpret_cast<const char*>(png.data()), std::ssize(png));
    std::printf("%s: %dx%d, %d frames, %zu calls, %zu triangles\n", arguments[1].c_str(), width, height,
                clip->totalFrames(), stage->painter().list().calls.size(), stage->painter().list().indices.size() / 3);
    return 0;
}
