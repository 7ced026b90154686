// One large picture for all letters and gradients on the screen, so that they and plain colours draw in one call.
#pragma once

#include "platform/movie/Color.h"
#include "platform/movie/text/Font.h"

#include <cstdint>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

namespace movie {

struct Gradient {
    bool radial = false;
    float angle = 0; // degrees: 0 = downwards, 90 = to the right
    std::vector<Color> stops;
    bool operator==(const Gradient&) const = default;
};

class Atlas {
public:
    static constexpr int kSide = 2048;
    static constexpr int kPages = 4;
    // A white pixel that every page has: its middle is where plain colours take their texture from.
    static constexpr float kWhite = 2.0f / kSide;
    static constexpr float kBefore = 0.25f;

    struct Spot {
        int page = 0;
        int x = 0, y = 0, width = 0, height = 0; // of width 0: nothing to draw
    };
    struct Letter {
        Spot spot;
        int left = 0, top = 0; // from the pen, in pixels
    };
    struct Upload {
        Spot spot;
        std::vector<std::uint32_t> pixels;
    };

    Atlas();

    const Letter& letter(const FontFile& font, std::uint32_t glyph, float pixels, float shift, float edge);
    // A radial one: a picture of the whole box that it fills. A linear one: a line from kBefore its first stop to as
    // far after its last, since the corners of a box lie there when the gradient runs at an angle.
    const Spot& gradient(const Gradient& gradient, const Tone& tone);

    // All spots are void after this has changed.
    unsigned generation() const { return generation_; }
    // Before each frame: starts over when the last one ran out of room.
    void startFrame();
    // What the pages' textures lack.
    std::vector<Upload>& uploads() { return uploads_; }
    void clear(); // also when the textures were lost

private:
    struct LetterKey {
        const FontFile* font;
        std::uint32_t glyph;
        std::int32_t pixels, shift, edge;
        bool operator==(const LetterKey&) const = default;
    };
    struct LetterHash {
        std::size_t operator()(const LetterKey& key) const;
    };
    struct GradientSpot {
        Gradient gradient;
        Tone tone;
        Spot spot;
    };

    // Null pixels when all pages are full.
    Upload* place(int width, int height, Spot& spot);
    void openPage();

    std::unordered_map<LetterKey, Letter, LetterHash> letters_;
    std::unordered_multimap<std::size_t, GradientSpot> gradients_;
    std::vector<Upload> uploads_;
    int page_ = -1, x_ = 0, y_ = 0, rowHeight_ = 0; // letters and gradients fill a page row by row
    unsigned generation_ = 0;
    bool full_ = false;
};

} // namespace movie
