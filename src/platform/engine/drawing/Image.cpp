/*
 * Turns PNG and WebP files into RGBA pixels with the bottom row first, and writes such pixels back
 * as PNG. readImage() tells the format by its first bytes and hands the file to readPng() or
 * readWebp(). Both answer with an error text, empty on success, which readImage() logs before it
 * drops whatever was half decoded. libpng leaves by longjmp on errors, so readPng() owns
 * everything that must be released, and decodePng() is the part that may be cut short.
 */
#include "platform/engine/drawing/Image.h"

#include "core/Log.h"

#include <png.h>
#include <webp/decode.h>

#include <algorithm>
#include <cstring>
#include <string>

namespace engine {

using QuenCore::Bytes;
using QuenCore::ByteView;

namespace {

// The largest side that every device takes; it also bounds what a hostile file can make us allocate.
constexpr int kMaxSide = 8192;

constexpr int kPngSignature = 8;

// Serves libpng both as its input and as its place for errors. `left` is what has not been read
// yet.
struct PngSource {
    ByteView left;
    char error[120];
};

// libpng requires that this never returns. The text is copied before the jump, because it may lie
// in a stack frame that the jump discards; longer ones are cut to 119 characters.
[[noreturn]] void onPngError(png_structp png, png_const_charp message) {
    auto& source = *static_cast<PngSource*>(png_get_error_ptr(png));
    std::snprintf(source.error, sizeof source.error, "%s", message);
    png_longjmp(png, 1);
}

// Given instead of null, which would make libpng print its warnings to stderr.
void onPngWarning(png_structp, png_const_charp) {}

void readPngBytes(png_structp png, png_bytep target, size_t count) {
    ByteView& left = static_cast<PngSource*>(png_get_io_ptr(png))->left;
    // png_error() does not return, so the copy below can't run past the end of the file.
    if (count > left.size()) png_error(png, "the file ends too early");
    std::memcpy(target, left.data(), count);
    left = left.subspan(count);
}

// The library leaves this function by longjmp when the file is broken: no object here may need a destructor.
bool decodePng(png_structp png, png_infop info, PngSource& source, Image& image, png_bytep* rows) {
    // Gives 0 at first; after an error control comes back here with 1.
    if (setjmp(png_jmpbuf(png))) return false;
    png_set_read_fn(png, &source, readPngBytes);
    // Makes png_read_info() refuse larger pictures, so the height also fits the kMaxSide entries
    // of `rows`.
    png_set_user_limits(png, kMaxSide, kMaxSide);
    png_read_info(png, info);
    // Packed data can't hold more than that, whatever the header claims: nothing is allocated for the rest.
    constexpr size_t kMostPacking = 1100;
    // Still the row size of the file's own layout. For 8192 x 8192 pixels of four bytes this is
    // 268435456, so at least 244032 bytes must be left.
    const size_t unpacked = png_get_rowbytes(png, info) * png_get_image_height(png, info);
    if (unpacked / kMostPacking > source.left.size()) png_error(png, "too little data for its size");

    // Together these bring palettes, grey, 16-bit and packed pixels to four bytes each; 0xFF fills
    // in the alpha where the file has none.
    png_set_expand(png);
    png_set_strip_16(png);
    png_set_gray_to_rgb(png);
    png_set_add_alpha(png, 0xFF, PNG_FILLER_AFTER);
    png_set_interlace_handling(png);
    // Must follow the settings above: only from here on does the row size describe the converted
    // pixels.
    png_read_update_info(png, info);

    image.width = int(png_get_image_width(png, info));
    image.height = int(png_get_image_height(png, info));
    const size_t rowSize = size_t(image.width) * 4;
    if (png_get_rowbytes(png, info) != rowSize) png_error(png, "an unknown pixel layout");
    image.pixels.resize(rowSize * image.height);
    // libpng delivers the top row first, so the row pointers run backwards: with a height of 3,
    // file row 0 goes to memory row 2.
    for (int y = 0; y < image.height; y++) rows[image.height - 1 - y] = image.pixels.data() + y * rowSize;
    png_read_image(png, rows);
    // Reads on to the end of the file, so damage after the pixels also fails the picture.
    png_read_end(png, nullptr);
    return true;
}

std::string readPng(ByteView file, Image& image) {
    // This text stands if libpng can't create its structs and onPngError() has not replaced it.
    PngSource source{file, "out of memory"};
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, &source, onPngError, onPngWarning);
    png_infop info = png ? png_create_info_struct(png) : nullptr;
    // Made here and not in decodePng(), where a longjmp would skip its destructor.
    std::vector<png_bytep> rows(kMaxSide);
    const bool good = info && decodePng(png, info, source, image, rows.data());
    png_destroy_read_struct(&png, &info, nullptr);
    return good ? "" : source.error;
}

std::string readWebp(ByteView file, Image& image) {
    WebPBitstreamFeatures features;
    if (WebPGetFeatures(file.data(), file.size(), &features) != VP8_STATUS_OK) return "a broken header";
    if (features.has_animation) return "an animated picture";
    if (features.width > kMaxSide || features.height > kMaxSide) return "too large";

    // Allocates only after the header's size has passed the check.
    image = Image(features.width, features.height);
    const int rowSize = image.width * 4;
    if (!WebPDecodeRGBAInto(file.data(), file.size(), image.pixels.data(), image.pixels.size(), rowSize)) {
        return "broken pixels";
    }
    // WebP has the top row first. Swapping from both ends turns it over in place; the middle row
    // of an odd height stays.
    for (int low = 0, high = image.height - 1; low < high; low++, high--) {
        std::swap_ranges(image.at(0, low), image.at(0, low) + rowSize, image.at(0, high));
    }
    return "";
}

} // namespace

Image readImage(ByteView file, std::string_view name) {
    Image image;
    std::string error;
    if (file.size() > kPngSignature && png_sig_cmp(file.data(), 0, kPngSignature) == 0) {
        error = readPng(file, image);
    } else if (file.size() > 12 && std::memcmp(file.data() + 8, "WEBP", 4) == 0) {
        // The file begins with "RIFF" and a four-byte size, so this mark stands at byte 8.
        error = readWebp(file, image);
    } else {
        error = "neither PNG nor WebP";
    }
    if (!error.empty()) {
        QuenCore::Log::Error("Can't read picture " + std::string(name) + ": " + error);
        return {};
    }
    return image;
}

Bytes writePng(const Image& image, bool alpha) {
    Bytes pixels = image.pixels;
    if (!alpha) {
        // Packs in place: pixel 1 moves from bytes 4-6 to 3-5. Source and target overlap, hence
        // memmove, and going upwards overwrites only what has already been moved.
        for (size_t i = 0; i < pixels.size() / 4; i++) std::memmove(&pixels[i * 3], &pixels[i * 4], 3);
    }
    png_image png{.version = PNG_IMAGE_VERSION,
                  .width = png_uint_32(image.width),
                  .height = png_uint_32(image.height),
                  .format = alpha ? png_uint_32(PNG_FORMAT_RGBA) : png_uint_32(PNG_FORMAT_RGB)};
    const int rowSize = image.width * (alpha ? 4 : 3);
    // An upper bound; the writer puts the real size into `size`, and the file is cut to that.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    Bytes file(size);
    // A negative row size: the first row in memory is the bottom one.
    if (!png_image_write_to_memory(&png, file.data(), &size, 0, pixels.data(), -rowSize, nullptr)) {
        QuenCore::Log::Error(std::string("Can't write picture: ") + png.message);
        return {};
    }
    file.resize(size);
    return file;
}

} // namespace engine
