// An extra camera for 3D content under or inside the screens. It goes with its owner.
//     UIOrthCamera map(100, height / 2, width / height, engine::Color::clear);
#pragma once

#include "platform/engine/Ref.h"
#include "platform/engine/drawing/Camera.h"

#include <functional>

namespace ZOL {

class UICamera {
public:
    using DelegateOnDetach = std::function<void(engine::Camera&)>; // before it goes

    UICamera(const UICamera&) = delete;
    ~UICamera() { detach(); }

    engine::Camera* camera() const { return _camera.get(); } // null once detached
    void detach();

protected:
    UICamera(const char* name, float near, float far, float aspect, const engine::Color& background,
             DelegateOnDetach onDetach);

private:
    DelegateOnDetach _onDetach;
    engine::Ref<engine::Camera> _camera;
};

class UIOrthCamera : public UICamera {
public:
    // `size` is half the height that it shows.
    UIOrthCamera(float farClipPlane, float size, float aspect, const engine::Color& backgroundColor,
                 DelegateOnDetach onDetach = {});
    // One unit for each pixel of a screen of that size.
    UIOrthCamera(float screenPixelWidth, float screenPixelHeight, const engine::Color& backgroundColor,
                 DelegateOnDetach onDetach = {})
        : UIOrthCamera(1, screenPixelHeight * 0.5f, screenPixelWidth / screenPixelHeight, backgroundColor,
                       std::move(onDetach)) {}

    void setTransform(float x, float y); // y grows downwards, as on the screens
};

class UIPerspectiveCamera : public UICamera {
public:
    UIPerspectiveCamera(float screenPixelWidth, float screenPixelHeight, float near, float far, float fov,
                        const engine::Color& backgroundColor, DelegateOnDetach onDetach = {});

    void setTransform(const engine::Vector3& position, const engine::Quaternion& rotation);
    void setFOV(float fov);
};

} // namespace ZOL
