// What camera and sounds cost in a frame of a mission: the view glides, and 24 voices play.
#include "bench/Allocations.h"
#include "bench/Bench.h"
#include "platform/engine/drawing/Camera.h"
#include "render/camera/CameraManager.h"
#include "render/camera/GameCamera.h"
#include "render/fx/DecalManager.h"
#include "tests/TempFolder.h"
#include "tests/render/SoundFiles.h"
#include "ui/InputHandler.h"

using namespace bench;
using namespace ZOL;

BENCH(frame) {
    engine::Scene::clear(); // and the managers of other benches
    const TempFolder folder;
    SoundFiles files(folder / "cache");
    SoundFiles::addTone("tone.wav", 2);
    files.start(R"({"categories": [{"id": "SFX", "path": "SFX", "maxPlaybacks": 24}],
        "sounds": [{"id": "tone", "maxPolyphony": 1, "wavs": [{"file": "tone.wav", "weight": 1}]}],
        "events": [{"id": "SFX/hum", "category": "SFX", "length": 2, "loop": "Loop", "is3D": true, "maxDistance": 50, "rolloffMode": "Linear",
                    "sounds": [{"id": "tone", "start": 0, "duration": 2, "volume": 0.1}]}]})");
    for (int i = 0; i < 24; i++) files.audio->playSoundEvent("hum", engine::Vector3{float(i), 0, 0});
    files.settle(5);
    figure("loudness", files.hear(), "", atLeast(0.1));

    files.globals->createSingleton<InputHandler>();
    files.globals->createSingleton<CameraManager>();
    files.globals->createSingleton<DecalManager>();
    engine::SceneObject* object = engine::SceneObject::create("eye");
    object->add<engine::Camera>()->target = engine::create<engine::RenderTexture>(600, 1000);
    auto* camera = object->add<GameCamera>();
    files.globals->addSingleton(camera);
    camera->Init();
    CamZoomLevelDef near, far;
    near.zoom = 10, near.rotationX = 30, near.fieldOfView = 30, near.worldScale = 1, near.bounds = {-20, -20, 40, 40};
    far = near, far.zoom = 50;
    camera->initPerspectivePanXZ(135, true, true, 8, true, 0, false, {near, far}, 30, false);

    const auto frame = [&] {
        files.audio->onUpdate(1.0f / 60);
        camera->setPanZoom(20);
        camera->addPanPosition({0.001f, 0});
        camera->onFrame();
        camera->onLateFrame();
    };
    frame();
    const std::int64_t before = allocations();
    for (int i = 0; i < 100; i++) frame();
    figure("allocations in 100 frames", double(allocations() - before), "", atMost(0));
    const auto [one] = seconds(frame);
    figure("24 voices and the camera, a frame", one * 1e6, "us", atMost(100));
    object->destroyNow();
}
