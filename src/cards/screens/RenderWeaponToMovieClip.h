// A weapon on a stage inside a movie clip. Fingers turn it wherever they drag, and it swings when nobody does.
#pragma once

#include "core/ASObject.h"
#include "core/Listeners.h"
#include "core/Reflected.h"
#include "platform/gestures/Gesture.h"
#include "render/model/Model.h"
#include "render/preview/RenderToTexture.h"
#include "shooter/defs/WeaponDefs.h"
#include "ui/InputHandler.h"

namespace ZOL {

class RenderWeaponToMovieClip {
public:
    using Clip = std::shared_ptr<movie::MovieClip>;

    // What the definitions say of a weapon's looks.
    struct Look {
        std::vector<std::string> weaponModels;
        std::vector<std::string> diffuseOverride; // textures by model; missing and empty ones change nothing
        engine::Vector3 ui3dViewTarget;           // about which it turns

        bool operator==(const Look&) const = default;
    };

    static Look lookOf(const ShooterWeaponsDef& weapon, const ShooterWeaponsStatsDef& stats);

    // How drags turn the weapon. The shooter's settings may change all fields ("3dview").
    class DragOrbitHelper {
    public:
        explicit DragOrbitHelper(const QuenCore::ASObject* settings);
        ~DragOrbitHelper() { detach(); }
        DragOrbitHelper(const DragOrbitHelper&) = delete;

        float fov = 0;
        float elevationMax = 30, elevationRate = 10, elevation = 0; // a limit of 0: none
        float longitudeMax = 30, longitudeRate = 10, longitude = 0;
        engine::Vector3 baseRotationVec, centerOfInterest;
        std::int32_t doAutoRotate = 1;
        float autoRotateTime = 1.5f; // s

        const engine::Quaternion& rotation() const { return _rotation; }
        const engine::Vector3& position() const { return _position; }
        void update(float timeDelta);
        void detach();

        REFLECTED(DragOrbitHelper);

    private:
        engine::Quaternion _rotation;
        engine::Vector3 _position;
        engine::Vector2 _input, _inputPrev;
        float _timeSinceInput = 1.5f, _time = 0;
        QuenCore::Listeners<gestures::DragGesture&>::Key _drags;
        const InputHandler::AlwaysCapture _alwaysCapture;
    };

    // As the shooter's data show its weapons.
    static std::unique_ptr<RenderWeaponToMovieClip> factory(const Clip& clip, Look look);
    // The stage is a template with a camera.
    static std::unique_ptr<RenderWeaponToMovieClip> factory(const Clip& clip, Look look, const std::string& scenePath,
                                                            const QuenCore::ASObject* settings = nullptr);

    RenderWeaponToMovieClip(std::unique_ptr<RenderToTexture> renderToTexture, engine::SceneObject* scene, Look look,
                            const QuenCore::ASObject* settings);
    ~RenderWeaponToMovieClip() { detach(); }
    RenderWeaponToMovieClip(const RenderWeaponToMovieClip&) = delete;

    void setWeaponDefs(Look look); // another weapon
    void showModels(bool show);    // off while nobody looks
    void update(float timeDelta);
    void detach();

    // Previews have finer models than missions: "Weapons/rifle" is "Shooter/UI3dView/UI_rifle" here.
    static std::string _doctorResourceName(const std::string& name);

private:
    void _recreateModels();
    void _destroyModels();
    void _updateTransforms();

    std::unique_ptr<RenderToTexture> _renderToTexture;
    engine::Ref<engine::SceneObject> _scene;
    DragOrbitHelper _dragOrbitHelper;
    Look _look;
    std::vector<std::unique_ptr<Model>> _shooterModels;
    bool _show = true;
};

} // namespace ZOL
