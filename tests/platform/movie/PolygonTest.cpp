#include "platform/movie/draw/Figure.h"

#include <gtest/gtest.h>

namespace movie {
namespace {

float areaOf(const Region& region) {
    float sum = 0;
    for (std::size_t i = 0; i + 2 < region.triangles.size(); i += 3) {
        const Point a = region.points[region.triangles[i]], b = region.points[region.triangles[i + 1]],
                    c = region.points[region.triangles[i + 2]];
        sum += cross(b - a, c - a) / 2;
    }
    return sum;
}

std::vector<Point> points(std::initializer_list<float> numbers) {
    std::vector<Point> all;
    for (auto i = numbers.begin(); i != numbers.end(); i += 2) all.push_back({i[0], i[1]});
    return all;
}

TEST(PolygonTest, AnyOutlineIsFilled) {
    const struct {
        const char* name;
        std::vector<Point> outline;
        float area;
    } cases[] = {
        {"square", points({0, 0, 10, 0, 10, 10, 0, 10}), 100},
        {"the other way round, corners doubled", points({0, 0, 0, 10, 0, 10, 10, 10, 10, 0, 0, 0}), 100},
        {"arrow", points({6, 34, 46, 34, 46, 10, 92, 48, 46, 86, 46, 62, 6, 62}), 40 * 28 + 46 * 38},
        {"ring with a seam", points({0, 0, 10, 0, 10, 10, 0, 10, 0, 0, 2, 2, 2, 8, 8, 8, 8, 2, 2, 2}), 64},
        {"bow tie", points({0, 0, 10, 10, 10, 0, 0, 10}), 50},
        {"a line", points({0, 0, 10, 10}), 0},
    };
    for (const auto& shape : cases)
        EXPECT_NEAR(areaOf(Drawing(shape.outline, 0).whole), shape.area, 0.1f) << shape.name;
}

// What is left inside a line: every point that is at least as far from the outline. The outlines are curves of many
// short edges, sharp spikes and thin necks.
TEST(PolygonTest, LinesLieInsideTheirOutline) {
    const std::vector<Point> outlines[] = {
        points({46.9, 3.7,  48,   2.8,  49.1, 3.7,  59.5, 19.9, 62.7, 25,   65.8, 30.1, 68.8, 35.3, 71.7,
                40.6, 73,   43,   75.8, 49.6, 77,   56.2, 76.8, 63,   75,   69.9, 74.1, 72.6, 71.6, 77.9,
                68.3, 82.4, 64.1, 86.1, 59,   89,   53.5, 90.9, 48,   91.5, 42.5, 90.9, 37,   89,   31.9,
                86.1, 27.7, 82.4, 24.4, 77.9, 21.9, 72.6, 21,   69.9, 19.2, 63,   19,   56.2, 20.2, 49.6,
                23,   43,   24.3, 40.6, 27.2, 35.3, 30.2, 30.1, 33.3, 25,   36.5, 19.9}),
        points({2,    45,   2.4,  41.8, 3.5,  38.9, 5.4,  36.3, 18.6, 21.7, 21.1, 19.6, 23.8, 18.4,
                27,   18,   53,   18,   55.8, 18.6, 57.4, 20.2, 58,   23,   58,   35,   58.6, 37.8,
                60.2, 39.7, 63,   40.6, 87,   43.4, 89.8, 44.3, 91.6, 46.1, 92.4, 49,   93.6, 63,
                93.3, 65.8, 91.7, 67.4, 89,   68,   7,    68,   4.2,  67.4, 2.6,  65.8, 2,    63}),
        points({48, 0, 60, 36, 96, 36, 66, 58, 78, 96, 48, 72, 18, 96, 30, 58, 0, 36, 36, 36}),
        points({0, 0, 40, 0, 40, 46, 56, 46, 56, 0, 96, 0, 96, 96, 56, 96, 56, 54, 40, 54, 40, 96, 0, 96}),
    };
    constexpr float kLine = 5;
    for (const std::vector<Point>& outline : outlines) {
        const Drawing drawing(outline, kLine);
        const auto distance = [&](Point p) {
            float nearest = INFINITY;
            for (std::size_t i = 0; i < drawing.outline.size(); ++i) {
                const Point a = drawing.outline[i], edge = drawing.outline[(i + 1) % drawing.outline.size()] - a;
                const float along = std::clamp(dot(p - a, edge) / dot(edge, edge), 0.0f, 1.0f);
                nearest = std::min(nearest, (a + edge * along - p).length());
            }
            return nearest;
        };
        Figure figure;
        figure.kind = Figure::Kind::Drawing;
        figure.drawing = std::make_shared<Drawing>(drawing);
        figure.box = drawing.box;
        int inside = 0;
        constexpr int kSamples = 192;
        for (int i = 0; i < kSamples * kSamples; ++i) {
            const Point p{(float(i % kSamples) + 0.5f) / 2, (float(i / kSamples) + 0.5f) / 2};
            inside += figure.contains(p) && distance(p) >= kLine;
        }
        EXPECT_NEAR(areaOf(drawing.inner), float(inside) / 4, 30);
        EXPECT_NEAR(areaOf(drawing.line) + areaOf(drawing.inner), areaOf(drawing.whole), 1);
    }
}

TEST(PolygonTest, ConvexPartsCoverTheShape) {
    const Drawing star(points({48, 0, 60, 36, 96, 36, 66, 58, 78, 96, 48, 72, 18, 96, 30, 58, 0, 36, 36, 36}), 0);
    float sum = 0;
    int outer = 0;
    for (const ConvexPart& part : star.parts()) {
        std::vector<Point> corners;
        for (const uint16_t corner : part.corners) corners.push_back(star.whole.points[corner]);
        EXPECT_TRUE(isConvex(corners));
        sum += area(corners);
        outer += static_cast<int>(std::count(part.isOuter.begin(), part.isOuter.end(), true));
    }
    EXPECT_NEAR(sum, areaOf(star.whole), 0.1f);
    EXPECT_EQ(outer, 10);
    EXPECT_LE(star.parts().size(), 6u);
}

} // namespace
} // namespace movie
