/*
 * Writes pictures as PNG, reads them and other files back, and checks the pixels and the logged
 * errors. The fixture gathers error lines through the logger, so a test can ask for none or for
 * exactly one.
 */
#include "platform/engine/drawing/Image.h"

#include "core/Log.h"
#include "core/Pack.h"

#include <gmock/gmock.h>

using namespace engine;
using QuenCore::Bytes;

namespace {

Image chequers() {
    Image image(3, 2);
    for (int i = 0; i < 6; i++) {
        // The 24 bytes all differ, up to 5 * 40 + 3 = 203, so swapped pixels or channels would
        // show.
        for (int k = 0; k < 4; k++) image.pixels[i * 4 + k] = std::uint8_t(i * 40 + k);
    }
    return image;
}

class PictureFiles : public testing::Test {
protected:
    std::vector<std::string> errors;

    void SetUp() override {
        QuenCore::Log::setLogger({}, {}, [this](std::string_view line) { errors.emplace_back(line); });
    }
    // The logger holds this fixture's address and must let go of it before the fixture is gone.
    void TearDown() override { QuenCore::Log::setLogger({}, {}, {}); }
};

} // namespace

TEST_F(PictureFiles, ComeBackAsWritten) {
    const Image image = chequers();
    const Image same = readImage(writePng(image), "a");
    EXPECT_EQ(same.width, 3);
    EXPECT_EQ(same.height, 2);
    EXPECT_EQ(same.pixels, image.pixels);

    const Image opaque = readImage(writePng(image, false), "b");
    EXPECT_EQ(opaque.at(2, 1)[1], image.at(2, 1)[1]);
    EXPECT_EQ(opaque.at(2, 1)[3], 255);
    EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(PictureFiles, TheFirstRowIsTheBottomOne) {
    // Opaque red above half-transparent blue, written by another program.
    for (const char* file : {"UklGRiAAAABXRUJQVlA4TBMAAAAvAEAAEA8Q+z//D/yPChMQ0f8QAA==",
                             "iVBORw0KGgoAAAANSUhEUgAAAAEAAAACCAYAAACZgbYnAAAAEklEQVR4nGP4z8Dwn4GB4X8DABF5A36/"
                             "Zxn6AAAAAElFTkSuQmCC"}) {
        const Image image = readImage(QuenCore::Util::Base64decodeToBytes(file), "flag");
        // Blue keeps its full 255 at alpha 128: colours aren't multiplied by alpha.
        EXPECT_EQ(image.pixels, (Bytes{0, 0, 255, 128, 255, 0, 0, 255})) << file;
    }
}

TEST_F(PictureFiles, BrokenOnesAreRefusedWithOneLine) {
    const Bytes good = writePng(chequers());
    std::vector<Bytes> files = {{}, {1, 2, 3}, Bytes(100, 'x')};
    // The cuts stop before the last 12 bytes, the closing chunk of a PNG, so each one loses part
    // of what comes earlier.
    for (size_t size = 9; size < good.size() - 12; size += 7) files.emplace_back(good.begin(), good.begin() + size);
    Bytes huge = good; // claims 2,130,706,435 pixels a row
    // Bytes 16 to 19 hold the width, highest byte first.
    huge[16] = 0x7F;
    files.push_back(huge);
    Bytes changed = good;
    changed[changed.size() - 20] ^= 0x55; // the packed pixels
    files.push_back(changed);
    Bytes webp(64, 0);
    // The signature is right, but only zeros follow.
    std::copy_n("RIFF....WEBPVP8L", 16, webp.begin());
    files.push_back(webp);

    for (const Bytes& file : files) {
        errors.clear();
        EXPECT_TRUE(readImage(file, "shop/door").empty());
        EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("shop/door")));
    }
}
