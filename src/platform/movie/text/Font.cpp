/*
 * Opens font files from memory with FreeType for drawing and HarfBuzz for shaping, and keeps the
 * fonts by name. A FontFile owns the bytes that both libraries go on reading, and it states its
 * measures as shares of the font size. Drawing changes the size set on the face and the one
 * stroker, both of which are shared state, so it must not run on two threads at once.
 */
#include "platform/movie/text/Font.h"

#include <cmath>
#include <ft2build.h>
#include <hb.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include FT_TRUETYPE_TABLES_H

namespace movie {
namespace {

FT_Library library() {
    static const FT_Library instance = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return instance;
}

// One stroker serves all faces. Its radius stays from the last use, so draw() sets it each time
// before stroking.
FT_Stroker stroker() {
    static const FT_Stroker instance = [] {
        FT_Stroker made = nullptr;
        FT_Stroker_New(library(), &made);
        return made;
    }();
    return instance;
}

// FreeType counts lengths in 64ths: 1.5 becomes 96.
FT_F26Dot6 fixed(float value) { return std::lround(value * 64); }

} // namespace

std::shared_ptr<FontFile> FontFile::open(std::string bytes) {
    const std::shared_ptr<FontFile> font(new FontFile);
    // The bytes must be in their final place before the pointer is taken, as FreeType does not
    // copy them. On an early return the destructor cleans up the half-made object, which is why it
    // checks both handles.
    font->bytes_ = std::move(bytes);
    const auto* data = reinterpret_cast<const FT_Byte*>(font->bytes_.data());
    if (FT_New_Memory_Face(library(), data, static_cast<FT_Long>(font->bytes_.size()), 0, &font->face_)) return nullptr;
    if (!FT_IS_SCALABLE(font->face_)) return nullptr;

    font->unit_ = font->face_->units_per_EM;
    font->ascent_ = static_cast<float>(font->face_->ascender) / font->unit_;
    // Font files give the descender as a negative number below the baseline: -200 of 1000 units
    // becomes 0.2.
    font->descent_ = -static_cast<float>(font->face_->descender) / font->unit_;
    const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(font->face_, FT_SFNT_OS2));
    // The height of capitals is part of this table only from its version 2 on. Without it the
    // default of 0.7 stays.
    if (os2 && os2->version >= 2 && os2->sCapHeight > 0)
        font->capitals_ = static_cast<float>(os2->sCapHeight) / font->unit_;

    hb_blob_t* blob = hb_blob_create(font->bytes_.data(), static_cast<unsigned>(font->bytes_.size()),
                                     HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* face = hb_face_create(blob, 0);
    font->shaper_ = hb_font_create(face); // measures in the font's own units
    // These give up only our own references; the font keeps the face alive, and the face the blob.
    hb_face_destroy(face);
    hb_blob_destroy(blob);
    return font;
}

FontFile::~FontFile() {
    // Runs before the members are destroyed, so bytes_ is still there while both libraries let go
    // of it.
    if (shaper_) hb_font_destroy(shaper_);
    if (face_) FT_Done_Face(face_);
}

bool FontFile::has(char32_t letter) const { return FT_Get_Char_Index(face_, letter) != 0; }

GlyphImage FontFile::draw(std::uint32_t glyph, float pixels, float shift, float edge) const {
    GlyphImage image;
    // At 72 dots per inch a point is a pixel, so the size can be given in pixels. FreeType returns
    // non-zero on failure, and the caller then gets an image of no width or height.
    if (FT_Set_Char_Size(face_, 0, fixed(pixels), 72, 72)) return image;
    if (FT_Load_Glyph(face_, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return image;
    FT_Glyph shape = nullptr;
    if (face_->glyph->format != FT_GLYPH_FORMAT_OUTLINE || FT_Get_Glyph(face_->glyph, &shape)) return image;
    if (edge > 0) {
        FT_Stroker_Set(stroker(), fixed(edge), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        // Takes the outer border, which filled in is the letter grown by `edge` on all sides. The
        // last argument frees the old shape and puts the new one in its place.
        FT_Glyph_StrokeBorder(&shape, stroker(), false, true);
    }
    FT_Vector origin{fixed(shift), 0};
    // On success the outline is freed and `shape` is the bitmap; on failure it is still the
    // outline. FT_Done_Glyph below is right for both.
    if (!FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, &origin, true)) {
        const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(shape);
        const FT_Bitmap& bitmap = drawn->bitmap;
        image.width = static_cast<int>(bitmap.width);
        image.height = static_cast<int>(bitmap.rows);
        image.left = drawn->left;
        // FreeType measures the top upwards from the baseline, the image downwards.
        image.top = -drawn->top;
        image.pixels.reserve(static_cast<std::size_t>(bitmap.width) * bitmap.rows);
        // Rows are copied one by one because the pitch, the distance between them in the buffer,
        // may be larger than the width. The image has no gaps.
        for (unsigned row = 0; row < bitmap.rows; ++row) {
            const std::uint8_t* line = bitmap.buffer + static_cast<std::ptrdiff_t>(row) * bitmap.pitch;
            image.pixels.insert(image.pixels.end(), line, line + bitmap.width);
        }
    }
    FT_Done_Glyph(shape);
    return image;
}

Fonts& Fonts::shared() {
    static Fonts fonts;
    return fonts;
}

void Fonts::add(std::string name, std::vector<std::shared_ptr<FontFile>> files) {
    // Files that could not be opened arrive as null and are dropped. If none is left, a font
    // already known by this name stays as it was.
    std::erase(files, nullptr);
    if (files.empty()) return;
    for (const auto& font : fonts_) {
        if (font->name != name) continue;
        // Replaces the files within the existing Font, so that pointers from find() stay valid.
        // Holding the fonts by unique_ptr does the same when the vector grows.
        font->files = std::move(files);
        return;
    }
    fonts_.push_back(std::make_unique<Font>(Font{std::move(name), std::move(files)}));
}

const Font* Fonts::find(std::string_view name) const {
    for (const auto& font : fonts_)
        if (font->name == name) return font.get();
    return fonts_.empty() ? nullptr : fonts_.front().get();
}

} // namespace movie
