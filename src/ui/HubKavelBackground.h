// An animated scene behind the screens of a hub or of the loading. There is one at a time: a new one takes the place of
// the one before.
#pragma once

#include "platform/engine/Ref.h"
#include "platform/engine/SceneObject.h"

#include <memory>
#include <string_view>

namespace engine {
class Camera;
}

namespace ZOL {

class HubKavelBackground {
public:
    static constexpr const char* kBackgroundAssetPath_CA = "HubCommon/CA_Hub";
    static constexpr const char* kBackgroundAssetPath_SH = "HubCommon/SH_Hub";
    static constexpr const char* kBackgroundAssetPath_Loading = "HubCommon/Loading";

    // Of a packaged template. Null, with a warning, when there is none.
    static std::unique_ptr<HubKavelBackground> factory(std::string_view resourceAssetPath);
    ~HubKavelBackground() { dispose(); }
    HubKavelBackground(const HubKavelBackground&) = delete;

    void SetVisible(bool show);
    void dispose();

    // The scene's camera for backgrounds, which is given back as it was.
    class KavelCam {
    public:
        static constexpr const char *kCamParentName = "Everything", *kCamName = "KavelCam";

        KavelCam();
        bool isThere() const { return bool(_thisCam); }
        // What of the background never moves, if anything.
        void showStill(engine::SceneObject* part);
        void dispose();

    private:
        engine::Ref<engine::Camera> _thisCam;
        float _previousDepth = 0;
        bool _prevEnabled = false;
    };

private:
    HubKavelBackground(KavelCam camera, engine::SceneObject* asset) : _kavelCam(std::move(camera)), _bgAsset(asset) {}

    static HubKavelBackground* _currentBG;
    KavelCam _kavelCam;
    engine::Ref<engine::SceneObject> _bgAsset;
};

} // namespace ZOL
