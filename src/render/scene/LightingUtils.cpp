#include "render/scene/LightingUtils.h"

#include "client/Util.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "render/CachedFile.h"

namespace ZOL::LightingUtils {

using namespace engine;

bool featureEnabledDirLight2 = false, featureEnabledAmbientBias = false, featureEnabledCustomFog = false;

namespace {

Color colourOf(const ArrayRef& given) { return Util::toColour(given.get()); }

void placeLightmap(std::string_view name, const ASObject& settings) {
    const SceneObject* object = Scene::find(name);
    if (!object) return Log::Error("lighting - unable to find transform: " + std::string(name));
    const Value& place = settings.get("so");
    for (MeshRenderer* drawn : object->getAllBelow<MeshRenderer>(Inactive::Include)) {
        drawn->lightmap = settings.getInteger("idx", 0);
        drawn->lightmapPlace = Util::toVector4(place.isObject() ? place.object() : nullptr);
        drawn->castsShadows = false;
    }
}

void bakeLight(std::string_view name, const ASObject& settings) {
    const SceneObject* object = Scene::find(name);
    if (!object) return Log::Error("Lighting - Unable to find light transform: " + std::string(name));
    Light* light = object->get<Light>();
    if (!light) return Log::Error("Lighting - " + std::string(name) + " lacks a light component");
    light->bakedIndex = int(settings.getFloat("idx", 0));
}

template<class Apply>
void forEachEntry(const ObjectRef& entries, const Apply& apply) {
    if (!entries) return;
    for (const auto& [name, settings] : *entries)
        if (settings.isObject()) apply(name, *settings.object());
}

} // namespace

void loadGIInfo(GIInfo* giInfo, Resources& loadedResources) {
    if (!giInfo) return Log::Error("Null GIInfo");
    if (!giInfo->filePath.empty())
        if (const ObjectRef file = cachedObject(std::string(giInfo->filePath.view())))
            Json::reflectJson(*file, *giInfo);
    applyLightmaps(giInfo, loadedResources);
    applyAmbient(giInfo);
    applySkybox(giInfo, loadedResources);
    applyFog(giInfo);
    applyStaticProps(*giInfo);
}

void applyLightmaps(const GIInfo* giInfo, Resources& loadedResources) {
    if (!giInfo) return Log::Error("Can't apply lightmaps with null GI data");
    if (!giInfo->lightMap || giInfo->lightMap->length() == 0) return;
    std::vector<TexturePtr> lightmaps;
    for (const std::string& name : giInfo->lightMap->toList<std::string>()) {
        const ResourcePtr resource = ResourceManager::instance()->loadResource(name);
        if (!resource) return Log::Error("Invalid lightmap for: " + name);
        loadedResources.push_back(resource);
        lightmaps.push_back(resource->peek<Texture>());
    }
    sceneLighting().lightmaps = std::move(lightmaps);
    forEachEntry(giInfo->lightMapObjects, placeLightmap);
    forEachEntry(giInfo->bakedLights, bakeLight);
}

void applyAmbient(const GIInfo* giInfo) {
    if (!giInfo) return Log::Error("Can't apply ambient with null GI data");
    SceneLighting::Ambient& ambient = sceneLighting().ambient;
    if (giInfo->ambientMode == "Trilight") {
        ambient = {colourOf(giInfo->ambientSkyColor), colourOf(giInfo->ambientEquatorColor),
                   colourOf(giInfo->ambientGroundColor)};
        return;
    }
    const float intensity = giInfo->ambientIntensity;
    ambient = colourOf(giInfo->ambientColour) * (intensity != 0 ? intensity : 1);
}

void applySkybox(const GIInfo* giInfo, Resources& loadedResources) {
    if (!giInfo) return Log::Error("Can't apply a skybox with null GI data");
    if (giInfo->skybox.empty()) return;
    const ResourcePtr resource = ResourceManager::instance()->loadResource(std::string(giInfo->skybox.view()));
    if (!resource) return;
    loadedResources.push_back(resource);
    sceneLighting().sky = resource->peek<Material>();
    sceneLighting().reflectionIntensity = giInfo->skyboxIntensity;
    if (Camera* camera = Camera::main()) camera->clear = Camera::Clear::Sky;
}

void applyFog(const GIInfo* giInfo) {
    if (!giInfo) return Log::Error("Can't apply fog with null GI data");
    SceneLighting::Fog& fog = sceneLighting().fog;
    fog.on = giInfo->fogMode == "Linear";
    if (!fog.on) return;
    fog.color = colourOf(giInfo->fogColor);
    fog.start = giInfo->fogStartDistance;
    fog.end = giInfo->fogEndDistance;
}

void applyStaticProps(const GIInfo& giInfo) {
    featureEnabledDirLight2 = giInfo.enableDirLight2;
    if (featureEnabledDirLight2) {
        engine::Globals::setVector("_staticDirLight2", -Util::toVector4(giInfo.dirLight2Pos.get()));
        engine::Globals::setColor("_staticDirColor2", colourOf(giInfo.dirLight2Color));
        engine::Globals::setNumber("_staticDirLight2I", giInfo.dirLight2Intensity * giInfo.dirLight2Bias);
    }
    featureEnabledAmbientBias = giInfo.enableAmbientBias;
    if (featureEnabledAmbientBias) engine::Globals::setNumber("_staticAmbientBias", giInfo.ambientBias);
    featureEnabledCustomFog = giInfo.enableCustomFog;
    if (featureEnabledCustomFog) {
        const float range = giInfo.customFogEnd - giInfo.customFogStart;
        engine::Globals::setVector("_staticFogComponents", range != 0
                                                               ? Vector4(-1 / range, giInfo.customFogEnd / range, 0, 0)
                                                               : Vector4(0, 1, 0, 0));
        engine::Globals::setColor("_staticFogColor", colourOf(giInfo.customFogColor));
    }
}

void clearGIInfo() {
    sceneLighting().lightmaps.clear();
    sceneLighting().sky = nullptr;
    sceneLighting().fog.on = false;
}

} // namespace ZOL::LightingUtils
