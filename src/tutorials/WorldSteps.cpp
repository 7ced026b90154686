// Steps that point into the world and move its camera.
#include "client/Util.h"
#include "render/camera/GameCamera.h"
#include "tutorials/TutorialScreen.h"
#include "tutorials/model/Tutorial.h"

namespace ZOL {

using engine::Vector2;
using engine::Vector3;

class WorldCutCommand : public TutorialCommand {
public:
    bool show = true;

    void execute(StateData&) override {
        TutorialScreen* overlay = TutorialScreen::instance();
        if (!overlay) return;
        show = flag("show", true);
        if (!show) return overlay->setWorldCut(nullptr, true, 0);
        const Vignette::WorldCut cut{
            VexoUtil::ToVector3(createData.get()), {number("xExtent"), number("yExtent"), 0}, number("rotation")};
        overlay->setWorldCut(&cut, flag("removeExistingWorldCuts", true), 0);
    }
    REFLECTED_VIRTUAL(WorldCutCommand);
};
TUTORIAL_COMMAND(WorldCutCommand, "worldCut", FIELD(show));

// Stays until "removeFocus".
TUTORIAL_STEP(AddWorldArrow, "addWorldArrow") {
    if (TutorialScreen* overlay = TutorialScreen::instance())
        overlay->addWorldArrow(std::make_shared<movie::MovieClip>(text("asset", "UI/Popup.swf:FocusArrow")),
                               text("id", "id"), VexoUtil::ToVector3(object("pos").get()), number("xOffset"),
                               number("yOffset"), number("rotation"));
}

// At once. The place counts "x" and "y" of the ground.
TUTORIAL_STEP(FocusCamera, "focusCamera") {
    GameCamera& camera = *GameCamera::instance();
    if (has("zoom")) camera.setPanZoom(number("zoom"));
    if (!has("pos")) return;
    const Vector3 place = VexoUtil::ToVector3(object("pos").get()) * camera.getWorldScaleForZoom(camera.getPanZoom());
    camera.setPanPosition({place.x, place.y});
}

TUTORIAL_STEP(LerpCamera, "lerpCamera") {
    GameCamera& camera = *GameCamera::instance();
    const float time = number("time", 0.5f), zoom = number("zoom");
    if (has("pos")) {
        const Vector3 pos = VexoUtil::ToVector3(object("pos").get());
        const Vector2 place{pos.x + number("xOffsetCam", 1), pos.z + number("zOffsetCam", -1)};
        if (has("zoom"))
            camera.panAndZoomToPosition(place * camera.getWorldScaleForZoom(zoom), zoom, time);
        else
            camera.panToPosition(place, time, {}, true);
    } else if (has("zoom")) {
        camera.panAndZoomToPosition(camera.getPanPosition(), zoom, time);
    }
}

TUTORIAL_STEP(LockCameraCommand, "lockCamera") { GameCamera::instance()->setTutInputBlock(flag("enabled")); }

} // namespace ZOL
