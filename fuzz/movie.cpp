// Whatever a movie file says: it is refused, or each of its symbols can be made, played and laid out.
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/Stage.h"
#include "platform/movie/format/MovieFile.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    movie::MovieLibrary& library = movie::MovieLibrary::shared();
    library.clear();
    library.onFault = [](const std::string&, const std::string&) {};
    library.readFile = [&](const std::string& uri) {
        return uri == "a.swf" ? std::optional<std::string>(std::in_place, reinterpret_cast<const char*>(data), size)
                              : std::nullopt;
    };
    const auto file = library.find("a.swf");
    if (!file) return 0;
    const auto stage = std::make_shared<movie::Stage>();
    for (const std::string& name : file->symbolNames()) {
        const auto definition = file->symbol(name);
        if (!definition) continue;
        const auto clip = std::make_shared<movie::MovieClip>(file, definition);
        stage->addChild(clip);
        for (const float width : {600.0f, 1200.0f}) {
            stage->fit(width, 1000);
            clip->gotoAndPlay(1);
            for (int frame = 0; frame < 4; ++frame) stage->tick(0.04f);
            clip->gotoAndStop(clip->totalFrames());
            stage->tick(0.04f);
            stage->paint();
        }
        stage->removeAllChildren();
    }
    return 0;
}
