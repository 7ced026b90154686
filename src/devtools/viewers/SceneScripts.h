// Small tools for the objects of test scenes. Their fields are set by the scene's author, or in the window of
// SceneToolsScreen.
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/Maths.h"
#include "platform/engine/drawing/ParticleSystem.h"

#include <limits>

namespace ZOL {

// On a camera: looks round with the mouse and flies with its parent. The left shift key slows all down, the right one
// ends that.
class simpleFPSCamera : public engine::Component {
public:
    engine::Vector2 sensitivity{1, 1}, speed{1, 1};
    float minimumY = 60, maximumY = 60; // degrees downwards and upwards
    float rotationY = 0, rotationX = 0;

    void visitFields(engine::Fields& fields) override;
    void onFrame() override;
};

// Tries out other light on all figures: a second lamp, the object "DirLight2_DoNotEnable", and ambient light and fog.
class CharacterLightEditor : public engine::Component {
public:
    bool enableSecondDirectionalLight = false;
    float _dirLight2bias = 1;
    bool enableCustomAmbient = false;
    float _customAmbientMult = 1;
    bool enableCustomFog = false;
    float _fogStart = 0, _fogEnd = 300;
    engine::Color _fogColor{0, 0, 1, 1};

    void visitFields(engine::Fields& fields) override;
    void onFrame() override;
};

// Whether a mesh takes more than one picture.
class CheckUVs : public engine::Component {
public:
    static constexpr float kMost = std::numeric_limits<float>::max();

    engine::Vector2 minUV{kMost, kMost}, maxUV{-kMost, -kMost};
    bool hasInvalidUVs = false; // once it was so

    void onStarted() override { _checkUVs(); }
    void onFrame() override { _checkUVs(); }

private:
    void _checkUVs();
};

// Triggers: while something is inside, the space key starts an effect.
class EffectVolume : public engine::Component {
public:
    bool armed = false;

    void onTriggerEnter(engine::Collider&) override { armed = true; }
    void onTriggerExit(engine::Collider&) override { armed = false; }
    void onFrame() override;

protected:
    virtual void start() = 0;
};

class effectPlayVolume : public EffectVolume {
public:
    engine::Ref<engine::ParticleSystem> effectToPlay;

    void visitFields(engine::Fields& fields) override;

private:
    void start() override;
};

class effectSpawnVolume : public EffectVolume {
public:
    engine::Ref<engine::SceneObject> effectToSpawn;
    engine::Vector3 spawnPosition, spawnRotation; // from the volume; degrees

    void visitFields(engine::Fields& fields) override;

private:
    void start() override;
};

void registerSceneScripts();

} // namespace ZOL
