#include "platform/engine/drawing/ShadowFit.h"

#include <algorithm>

namespace engine {

namespace {

// Sizes go in steps, so that shadows don't crawl while things move.
float roundUp(float size) {
    const float step = std::exp2(std::floor(std::log2(std::max(size, 0.1f))) - 3);
    return std::ceil(size / step) * step;
}

} // namespace

ShadowFit::ShadowFit(const CameraView& camera, float reach, const Vector3& sunDirection)
    : toLight_(Matrix::pose({}, Quaternion::look(sunDirection).inverse())) {
    bool isFirst = true;
    for (const float z : {camera.nearest, std::max(reach, camera.nearest)}) {
        for (int corner = 0; corner < 4; corner++) {
            const Vector3 p = toLight_.point(camera.toWorld({float(corner & 1), float(corner >> 1), z}));
            isFirst ? void(range_ = {p, {}}) : range_.enclose(p);
            isFirst = false;
        }
    }
}

void ShadowFit::addVisible(const Bounds& box) {
    const Bounds there = box.transformed(toLight_);
    isEmpty_ ? void(visible_ = there) : visible_.enclose(there);
    isEmpty_ = false;
}

// What is seen is now known: its part within the camera's range is what the map covers.
void ShadowFit::close() {
    isClosed_ = true;
    const Vector3 a = range_.min(), b = range_.max(), c = visible_.min(), d = visible_.max();
    const Vector3 low{std::max(a.x, c.x), std::max(a.y, c.y), std::max(a.z, c.z)};
    const Vector3 high{std::min(b.x, d.x), std::min(b.y, d.y), std::min(b.z, d.z)};
    isEmpty_ = isEmpty_ || low.x >= high.x || low.y >= high.y || low.z >= high.z;
    visible_ = Bounds::between(low, high);
    nearest_ = low.z;
}

bool ShadowFit::addCaster(const Bounds& box) {
    if (!isClosed_) close();
    const Bounds there = box.transformed(toLight_);
    const Vector3 away = there.center - visible_.center, reach = there.extents + visible_.extents;
    const bool shades =
        !isEmpty_ && std::abs(away.x) <= reach.x && std::abs(away.y) <= reach.y && there.min().z <= visible_.max().z;
    if (shades) nearest_ = std::min(nearest_, there.min().z);
    return shades;
}

float ShadowFit::pixelSize(int size) const {
    return roundUp(std::max(visible_.extents.x, visible_.extents.y) * 2) / float(size);
}

Matrix ShadowFit::projection(int size) const {
    // The middle moves by whole pixels: else the edges would flicker with every step of the camera.
    const float pixel = pixelSize(size), half = pixel * float(size) / 2;
    const auto snap = [pixel](float x) { return std::floor(x / pixel) * pixel; };
    const float far = visible_.max().z + 0.1f, near = nearest_ - 0.1f;
    return CameraView::parallel(half, 1, near, far) *
           Matrix::translation({-snap(visible_.center.x), -snap(visible_.center.y), 0}) * toLight_;
}

} // namespace engine
