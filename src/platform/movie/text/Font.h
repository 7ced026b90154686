// Fonts: named faces, each a font file with others to fall back on for letters that it lacks.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

typedef struct FT_FaceRec_* FT_Face;
typedef struct FT_GlyphRec_* FT_Glyph;
struct hb_font_t;

namespace movie {

// The coverage of a drawn letter, one byte a pixel.
struct GlyphImage {
    int width = 0, height = 0;
    int left = 0, top = 0; // of its upper left pixel, from the pen to the right and down
    std::vector<std::uint8_t> pixels;
};

class FontFile {
public:
    // Null when the bytes are no font.
    static std::shared_ptr<FontFile> open(std::string bytes);
    FontFile(const FontFile&) = delete;
    ~FontFile();

    bool has(char32_t letter) const;
    // Lengths are shares of the font's size.
    float ascent() const { return ascent_; }   // above the baseline
    float descent() const { return descent_; } // below it
    float capitals() const { return capitals_; }
    hb_font_t* shaper() const { return shaper_; }
    float unit() const { return unit_; } // of the shaper

    // `shift`: part of a pixel by which the pen stands right of a whole one. `edge`: how far an outline reaches beyond
    // the letter, in pixels; 0 = the letter itself.
    GlyphImage draw(std::uint32_t glyph, float pixels, float shift, float edge) const;

private:
    FontFile() = default;

    std::string bytes_;
    FT_Face face_ = nullptr;
    hb_font_t* shaper_ = nullptr;
    float ascent_ = 1, descent_ = 0, capitals_ = 0.7f, unit_ = 1;
};

struct Font {
    std::string name;
    std::vector<std::shared_ptr<FontFile>> files; // at least one, the main one first
};

// Faces by name. Text in a face that nobody registered is shown in the first one.
class Fonts {
public:
    static Fonts& shared();

    void add(std::string name, std::vector<std::shared_ptr<FontFile>> files);
    // Null only while there is no font at all.
    const Font* find(std::string_view name) const;
    void clear() { fonts_.clear(); }

private:
    std::vector<std::unique_ptr<Font>> fonts_;
};

} // namespace movie
