/*
 * Behaviours for test scenes: a flying camera, shader overrides for light, ambient and fog, a
 * check of texture coordinates, and volumes that start effects. They don't call each other; each
 * works on its own object or on global state, such as the time scale and shader keywords, which
 * stays as set after the frame that changed it.
 */
#include "devtools/viewers/SceneScripts.h"

#include "core/Log.h"
#include "devtools/viewers/TestAssetBundle.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Fields.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/Material.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/gestures/Input.h"

#include <SDL_keycode.h>

#include <algorithm>

namespace ZOL {

using namespace engine;
using gestures::Input::axis, gestures::Input::wentDown, gestures::Key;

// EffectVolume isn't listed because it is abstract; the two volumes derived from it are.
void registerSceneScripts() {
    ComponentType::add<simpleFPSCamera, CharacterLightEditor, CheckUVs, effectPlayVolume, effectSpawnVolume,
                       TestAssetBundle>();
}

// ---- flying

void simpleFPSCamera::visitFields(Fields& fields) {
    fields("sensitivity", sensitivity);
    fields("speed", speed);
    fields("minimumY", minimumY);
    fields("maximumY", maximumY);
    fields("rotationY", rotationY);
    fields("rotationX", rotationX);
}

// Turning sideways goes to the parent and looking up or down to this object, so the parent's
// forward direction doesn't tilt with the view. Without a parent nothing happens.
void simpleFPSCamera::onFrame() {
    // The clock isn't involved, so flying keeps its pace when the shift key has slowed time.
    constexpr float kStep = 0.1f; // m in a frame
    SceneObject* rig = object()->parent();
    if (!rig) return;
    rotationX = rig->localRotation().toEuler().y + axis("Mouse X") * sensitivity.x;
    // Positive is upwards, and both limits are given as positive numbers: with 60 and 60 the range
    // is -60 to 60, so 55 plus a movement of 10 ends at 60.
    rotationY = clamp(rotationY + axis("Mouse Y") * sensitivity.y, -minimumY, maximumY);
    object()->setLocalRotation(Quaternion::euler(-rotationY, 0, 0));
    rig->setLocalRotation(Quaternion::euler(0, rotationX, 0));
    rig->setPosition(rig->position() + rig->forward() * (axis("Vertical") * speed.y * kStep) +
                     rig->right() * (axis("Horizontal") * speed.x * kStep));
    if (wentDown(Key::Shift)) {
        Clock::setTimeScale(0.2f);
        QuenCore::Log::Info("shift");
    }
    if (wentDown(Key(SDLK_RSHIFT))) {
        Clock::setTimeScale(1);
        QuenCore::Log::Info("unshift");
    }
}

// ---- light

void CharacterLightEditor::visitFields(Fields& fields) {
    fields("enableSecondDirectionalLight", enableSecondDirectionalLight);
    fields("_dirLight2bias", _dirLight2bias);
    fields("enableCustomAmbient", enableCustomAmbient);
    fields("_customAmbientMult", _customAmbientMult);
    fields("enableCustomFog", enableCustomFog);
    fields("_fogStart", _fogStart);
    fields("_fogEnd", _fogEnd);
    fields("_fogColor", _fogColor);
}

// Called in every frame, so it writes only when the state differs.
static void _setKeyword(const char* keyword, bool enabled) {
    if (Globals::keyword(keyword) != enabled) Globals::setKeyword(keyword, enabled);
}

// Sends the fields to the shaders in every frame, so an edit shows at once. Clearing a switch
// turns its keyword off; apart from the fog's range, the values stay as they were last sent.
void CharacterLightEditor::onFrame() {
    _setKeyword("TEST_LIGHT", enableSecondDirectionalLight);
    _setKeyword("TEST_AMBIENT", enableCustomAmbient);
    _setKeyword("TEST_FOG", enableCustomFog);
    const SceneObject* lamp = enableSecondDirectionalLight ? Scene::find("DirLight2_DoNotEnable") : nullptr;
    if (const Light* light = lamp ? lamp->get<Light>() : nullptr) {
        // The direction is negated to point towards the lamp, and w is 0 because it is a
        // direction, not a place.
        Globals::setVector("_dirLight2", Vector4(-lamp->forward(), 0));
        Globals::setColor("_dirColor2", light->color);
        Globals::setNumber("_dirLight2I", light->intensity);
        Globals::setNumber("_dirLight2bias", _dirLight2bias);
    }
    if (enableCustomAmbient) Globals::setNumber("_customAmbientMult", _customAmbientMult);
    // Skies always read them: a fog without a range is none.
    Globals::setNumber("_fogStart", enableCustomFog ? _fogStart : 0);
    Globals::setNumber("_fogEnd", enableCustomFog ? _fogEnd : 0);
    if (enableCustomFog) Globals::setColor("_fogColor", _fogColor);
}

// ---- meshes

void CheckUVs::_checkUVs() {
    // The limits start inside out, so the first coordinate replaces both. From (0.2, 0.5) and
    // (1.3, 0.1) come the minimum (0.2, 0.1) and the maximum (1.3, 0.5), and 1.3 sets the flag. A
    // mesh without coordinates keeps the starting values, which pass the test below and leave the
    // flag alone.
    const auto* holder = object()->get<MeshHolder>();
    minUV = {kMost, kMost};
    maxUV = {-kMost, -kMost};
    if (!holder || !holder->mesh) return;
    for (const Vector2& uv : holder->mesh->uv()) {
        minUV = {std::min(minUV.x, uv.x), std::min(minUV.y, uv.y)};
        maxUV = {std::max(maxUV.x, uv.x), std::max(maxUV.y, uv.y)};
    }
    if (std::min(minUV.x, minUV.y) < 0 || std::max(maxUV.x, maxUV.y) > 1) hasInvalidUVs = true;
}

// ---- effects

void EffectVolume::onFrame() {
    if (armed && wentDown(Key::Space)) start();
}

void effectPlayVolume::visitFields(Fields& fields) { fields("effectToPlay", effectToPlay); }

void effectPlayVolume::start() {
    if (!effectToPlay) return;
    // Particles of the earlier run are removed, so that pressing the key again shows the effect
    // from its start.
    if (effectToPlay->isPlaying()) effectToPlay->clear();
    effectToPlay->play();
}

void effectSpawnVolume::visitFields(Fields& fields) {
    fields("effectToSpawn", effectToSpawn);
    fields("spawnPosition", spawnPosition);
    fields("spawnRotation", spawnRotation);
}

// The offset is added along the world's axes; the volume's own rotation doesn't turn it. Each
// press adds another instance, and nothing here removes the earlier ones.
void effectSpawnVolume::start() {
    if (effectToSpawn)
        Scene::instantiate(effectToSpawn.get(), object()->position() + spawnPosition, Quaternion::euler(spawnRotation));
}

} // namespace ZOL
