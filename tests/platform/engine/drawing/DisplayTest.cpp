/*
 * Draws into a hidden window's surface and reads it back as a PNG, at the opening size and after a
 * change to another.
 */
#include "platform/engine/drawing/Display.h"

#include <gmock/gmock.h>

using namespace engine;

TEST(Display, ShowsWhatWasDrawnAtAnySize) {
    Display::open({.width = 40, .height = 60, .samples = 4, .visible = false});
    for (const auto& [width, height] : {std::pair{40, 60}, {33, 100}}) {
        Display::resize(width, height);
        Display::surface().startDrawing();
        const float orange[] = {1, 0.6f, 0, 1};
        gpu::setScissor({0, 0, 10, 5});
        gpu::clear({.color = orange});
        gpu::unsetScissor();

        const Image picture = readImage(Display::png(), "picture");
        ASSERT_EQ(picture.width, width);
        ASSERT_EQ(picture.height, height);
        // The scissor counts from the bottom left and ends before x = 10 and y = 5; 0.6 * 255 =
        // 153.
        EXPECT_EQ(std::vector(picture.at(9, 4), picture.at(9, 4) + 4), (std::vector<std::uint8_t>{255, 153, 0, 255}));
        EXPECT_EQ(picture.at(10, 4)[0], 0);
        EXPECT_EQ(picture.at(9, 5)[0], 0);
    }
}
