// How a battle map looks: models, camera limits, colours and light.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/ColorRGBA.h"
#include "core/Namespaces.h"
#include "core/Reflected.h"

#include <optional>
#include <string>
#include <string_view>

namespace ZOLCore {

// A scene's lighting, as far as data set it.
class GIInfo {
public:
    // Replace an array in the copy and the original is unaffected; change an element inside it and
    // both see the change.
    GIInfo shallowCopy() const { return *this; } // arrays and objects are shared

    Text filePath;
    ArrayRef lightMap;
    ObjectRef lightMapObjects, bakedLights;
    Text ambientMode;
    ArrayRef ambientColour;
    float ambientIntensity = 0;
    ArrayRef ambientSkyColor, ambientEquatorColor, ambientGroundColor;
    Text skybox;
    float skyboxIntensity = 0;
    Text fogMode;
    ArrayRef fogColor;
    float fogStartDistance = 0, fogEndDistance = 0;
    bool enableDirLight2 = false;
    // Built anew for each default-constructed GIInfo, so two of them share no array unless one is
    // a copy of the other. Data that don't mention the second light leave these values in place.
    ArrayRef dirLight2Pos = ASArray::make({0.0f, 0.0f, 1.0f});
    ArrayRef dirLight2Color = ASArray::make({1.0f, 1.0f, 1.0f, 1.0f});
    float dirLight2Intensity = 1, dirLight2Bias = 1;
    bool enableAmbientBias = false;
    float ambientBias = 1;
    bool enableCustomFog = false;
    float customFogStart = 0, customFogEnd = 0;
    ArrayRef customFogColor;

    REFLECTED(GIInfo);
};

class BattleEnv {
public:
    void setFromJSONObject(std::string_view id, const ASObject& o);

    std::string id;
    Text baseModel, roadModel;
    float minRot = 0, maxRot = 0, minHeight = 0, maxHeight = 0, startHeight = 0, minFOV = 0, maxFOV = 0;
    // Tells a camera fixed at 0, 0, 0 from one that isn't fixed. An empty list in the data is
    // enough to make it true, with the axes left at 0. The same goes for fixedRot.
    bool fixedCam = false;
    float camFixedPosX = 0, camFixedPosY = 0, camFixedPosZ = 0;
    bool fixedRot = false;
    float camFixedRotX = 0, camFixedRotY = 0, camFixedRotZ = 0;
    // Empty when the data give no tint.
    std::optional<ColorRGBA> dbgMapTint;
    ColorRGBA ambient;
    bool noBlockModels = false, noTerrainModels = false, dbgPaths = false;
    GIInfo giInfo;
};

} // namespace ZOLCore
