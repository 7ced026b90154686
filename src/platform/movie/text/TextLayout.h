// Text broken into lines and placed in its box, as glyphs that can be drawn at any scale.
#pragma once

#include "platform/movie/Color.h"
#include "platform/movie/Geometry.h"
#include "platform/movie/text/Align.h"
#include "platform/movie/text/Font.h"

#include <optional>
#include <string_view>
#include <vector>

namespace movie {

struct TextStyle {
    const Font* font = nullptr;
    float size = 34;
    Align align = Align::LEFT;
    VerticalAlign verticalAlign = VerticalAlign::TOP;
    bool wrap = false; // at the box's width; line breaks in the text always count
    bool fit = true;   // shrink what does not fit the box
};

class TextLayout {
public:
    struct Glyph {
        const FontFile* file;
        std::uint32_t id;
        Point pen;               // in the space of the box
        std::int32_t character;  // which UTF-16 unit of the text it stands for
        std::int16_t color = -1; // of the colours named in the text; -1 = the field's own
    };

    // "[rrggbb]" in the text colours what follows and is not shown.
    void set(std::string_view text, const TextStyle& style, float width, float height);

    const std::vector<Glyph>& glyphs() const { return glyphs_; }
    const std::vector<Color>& colors() const { return colors_; }
    float size() const { return size_; }           // after shrinking
    const Rect& bounds() const { return bounds_; } // the lines' boxes
    // Where the pen stands after the last letter, for the mark of a field that is being edited.
    Point end() const { return end_; }

private:
    struct Letter { // one or more characters that are drawn and broken as one; in the order of reading
        float advance;
        std::uint32_t firstGlyph, glyphCount;
        bool space, mayBreak;
    };
    struct Line {
        std::uint32_t first, last; // letters; spaces at the end are not part of the width
        float width;
    };

    void shape(std::string_view text, const Font& font);
    void findLevels(std::u16string_view text);
    std::uint8_t levelOf(std::size_t character) const { return levels_.empty() ? 0 : levels_[character]; }
    void shapeRun(std::u16string_view text, const FontFile& file, std::size_t start, std::size_t end);
    void markBreaks(std::u16string_view text);
    float breakLines(float width); // gives the widest line
    float shrinkToFit(const TextStyle& style, const FontFile& metrics, float width, float height);
    bool putInOrder(const Line& line); // from left to right; whether all of it is read from the right
    void place(const TextStyle& style, const FontFile& metrics, float width, float height);

    std::vector<Glyph> glyphs_;
    std::vector<Color> colors_;
    std::vector<Letter> letters_;
    std::vector<std::uint32_t> paragraphs_; // one past the last letter of each
    std::vector<Line> lines_;
    // How the text's characters are read, as Unicode counts it: odd ones from the right. Empty: all from the left.
    std::vector<std::uint8_t> levels_;
    float size_ = 0;
    Rect bounds_;
    Point end_;
};

} // namespace movie
