#include "platform/engine/drawing/DebugLines.h"

#include "platform/engine/Clock.h"
#include "platform/engine/drawing/Picture.h"

#include <vector>

namespace engine::DebugLines {

namespace {

constexpr float kWidth = 0.002f; // of the distance from the camera

struct Line {
    Vector3 from, to;
    Color32 color;
    float end; // game time
};

std::vector<Line> lines;

} // namespace

void add(const Vector3& from, const Vector3& to, const Color& color, float seconds) {
#ifndef NDEBUG
    lines.push_back({from, to, Color32(color), Clock::gameTime() + seconds});
#else
    (void)from, (void)to, (void)color, (void)seconds;
#endif
}

void draw() {
    std::erase_if(lines, [](const Line& line) { return line.end < Clock::gameTime(); });
    if (lines.empty()) return;
    static const MaterialPtr material = create<Material>(Shader::find("Debug/DebugLines"));
    Picture& picture = *Picture::current();
    const CameraView& view = picture.view();
    std::vector<StreamVertex> corners;
    for (const Line& line : lines) {
        const Vector3 look = view.orthographic ? view.forward : line.from - view.eye;
        const float width = kWidth * (view.orthographic ? 10 : look.length());
        const Vector3 side = cross(line.to - line.from, look).normalized() * width;
        const Vector3 a = line.from - side, b = line.from + side, c = line.to + side, d = line.to - side;
        for (const Vector3& corner : {a, b, c, a, c, d}) corners.push_back({corner, {}, line.color});
    }
    picture.drawNow(*material, corners);
}

} // namespace engine::DebugLines
