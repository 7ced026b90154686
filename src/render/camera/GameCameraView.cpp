// The world on the screen: points, projections, and a picture for the server.
#include "core/Date.h"
#include "core/Pack.h"
#include "net/Gateway.h"
#include "platform/engine/App.h"
#include "platform/engine/Device.h"
#include "platform/engine/drawing/Display.h"
#include "player/UserManager.h"
#include "render/camera/GameCamera.h"

namespace ZOL {

using engine::Color;
using engine::Color32;
using engine::Image;
using engine::Vector3;

Vector3 GameCamera::screenToWorld(float x, float y, float h) const {
    const engine::Ray ray = vexoCam->screenRay({x, y});
    constexpr float kFlat = 1e-6f;
    if (std::abs(ray.direction.y) < kFlat) return ray.origin;
    return ray.at((h - ray.origin.y) / ray.direction.y);
}

bool GameCamera::isWorldPointInView(const Vector3& point) const {
    const Vector3 seen = worldToViewportPoint(point);
    return seen.x >= 0 && seen.x <= 1 && seen.y >= 0 && seen.y <= 1 && seen.z > 0;
}

engine::SceneObject* GameCamera::getTransformAtScreenPos(float x, float y) {
    const auto hit = engine::Physics::castRay(vexoCam->screenRay({x, y}));
    if (!hit) return nullptr;
    lastHit = *hit;
    return lastHit.object();
}

// ---- projections

engine::Matrix GameCamera::MakeMatrixP(float centerX, float centerY, float near, float far, float fov,
                                       float aspectRatio) {
    const float scale = 1 / std::tan(fov * 0.5f * engine::kRadians);
    engine::Matrix projection;
    projection.columns[0] = {scale / aspectRatio, 0, 0, 0};
    projection.columns[1] = {0, scale, 0, 0};
    projection.columns[2] = {centerX, centerY, -(far + near) / (far - near), -1};
    projection.columns[3] = {0, 0, -2 * far * near / (far - near), 0};
    return projection;
}

void GameCamera::applyCustomProjection() {
    if (doCustomProjection)
        vexoCam->setProjection(MakeMatrixP(customCenterX, customCenterY, vexoCam->near, vexoCam->far,
                                           vexoCam->fieldOfView,
                                           float(engine::Display::width()) / float(engine::Display::height())));
    else if (wasCustomProjection)
        vexoCam->resetProjection();
    wasCustomProjection = doCustomProjection;
}

void GameCamera::SwitchRenderMode() {
    _isThermal = !_isThermal;
    vexoCam->xray = _isThermal;
}

Color GameCamera::ColorLerpUnclamped(const Color& c1, const Color& c2, float value) {
    return {c1.r + (c2.r - c1.r) * value, c1.g + (c2.g - c1.g) * value, c1.b + (c2.b - c1.b) * value,
            c1.a + (c2.a - c1.a) * value};
}

// ---- a picture for the server

Image GameCamera::reduced(const Image& screen) {
    constexpr int maxHeight = 800;
    if (screen.height <= maxHeight) return screen;
    Image small(int(float(screen.width) * (float(maxHeight) / float(screen.height))), maxHeight);
    const auto colorAt = [&screen](int x, int y) {
        const std::uint8_t* pixel = screen.at(x, y);
        return Color(Color32(pixel[0], pixel[1], pixel[2]));
    };
    for (int row = 0; row < small.height; row++) {
        const float y = float(row * (screen.height - 1)) / float(small.height);
        for (int column = 0; column < small.width; column++) {
            const float x = float(column * (screen.width - 1)) / float(small.width);
            const int left = int(x), low = int(y);
            const auto across = [&](int line) {
                return ColorLerpUnclamped(colorAt(left, line), colorAt(left + 1, line), x - float(left));
            };
            const Color32 color(ColorLerpUnclamped(across(low), across(low + 1), y - float(low)));
            std::uint8_t* pixel = small.at(column, row);
            pixel[0] = color.r, pixel[1] = color.g, pixel[2] = color.b, pixel[3] = 255;
        }
    }
    return small;
}

void GameCamera::getScreenshot() {
    engine::App::atEndOfFrame([] {
        const QuenCore::Bytes file = writePng(reduced(engine::Display::picture()), false);
        const std::string user = UserManager::user ? UserManager::user->userID() : "";
        Gateway::instance()->callBackground("debug/uploadScreenshotToDump",
                                            {{"userID", user.empty() ? "NONE" : user},
                                             {"device", engine::Device::systemName()},
                                             {"filename", Date(true).formatTimeStrLocal("yyyyMMddHHmmss")},
                                             {"data", Util::Base64encodeToString(file)}});
    });
}

} // namespace ZOL
