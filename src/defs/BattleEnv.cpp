/*
 * Reads one battle map's look from its data object into a BattleEnv. Plain values are copied field
 * by field; the camera's fixed position and rotation go through readFixedAxes, which also reports
 * whether the data asked for them. The lighting block is filled by reflection from the field list
 * at the end.
 */
#include "defs/BattleEnv.h"

#include "core/Convert.h"
#include "core/Reflect.h"
#include "defs/DataError.h"
#include "defs/Reader.h"

namespace ZOLCore {

namespace {

// Up to three numbers of a list into the targets. Whether there is a list, be it empty.
bool readFixedAxes(const Value& value, float& x, float& y, float& z) {
    if (!value.isArray()) return false;
    const ASArray& list = *value.array();
    std::int32_t i = 0;
    for (float* axis : {&x, &y, &z}) {
        // A short list leaves the remaining axes as they were: two numbers set x and y and keep z.
        // Elements past the third are ignored.
        if (i < list.length()) *axis = Convert::toFloat(list.get(i));
        ++i;
    }
    return true;
}

} // namespace

void BattleEnv::setFromJSONObject(std::string_view envId, const ASObject& o) {
    const Reader read(o);
    id = envId;
    baseModel = read.text("baseModel");
    roadModel = read.text("roadModel");
    minRot = read.real("minRot");
    maxRot = read.real("maxRot");
    minHeight = read.real("minHeight");
    maxHeight = read.real("maxHeight");
    startHeight = read.real("startHeight");
    minFOV = read.real("minFOV");
    maxFOV = read.real("maxFOV");
    fixedCam = readFixedAxes(read.get("camFixedPos"), camFixedPosX, camFixedPosY, camFixedPosZ);
    fixedRot = readFixedAxes(read.get("camFixedRot"), camFixedRotX, camFixedRotY, camFixedRotZ);
    // Set only if the data have a tint, so that the optional can tell "no tint" from a colour.
    if (const ArrayRef tint = read.list("dbgMapTint")) dbgMapTint = ColorRGBA::parseObj(tint.get());
    ambient = ColorRGBA::parseObj(read.list("ambient").get());
    noBlockModels = read.flag("noBlockModels");
    noTerrainModels = read.flag("noTerrainModels");
    dbgPaths = read.flag("dbgPaths");
    // Without the block, giInfo keeps its initial values.
    if (const ObjectRef light = read.object("giInfo")) at("giInfo", [&] { Json::reflectJson(*light, giInfo); });
}

// Reflection works from this list, so a new GIInfo field that data should set needs an entry here.
DESCRIBE(GIInfo, FIELD(filePath), FIELD(lightMap), FIELD(lightMapObjects), FIELD(bakedLights), FIELD(ambientMode),
         FIELD(ambientColour), FIELD(ambientIntensity), FIELD(ambientSkyColor), FIELD(ambientEquatorColor),
         FIELD(ambientGroundColor), FIELD(skybox), FIELD(skyboxIntensity), FIELD(fogMode), FIELD(fogColor),
         FIELD(fogStartDistance), FIELD(fogEndDistance), FIELD(enableDirLight2), FIELD(dirLight2Pos),
         FIELD(dirLight2Color), FIELD(dirLight2Intensity), FIELD(dirLight2Bias), FIELD(enableAmbientBias),
         FIELD(ambientBias), FIELD(enableCustomFog), FIELD(customFogStart), FIELD(customFogEnd), FIELD(customFogColor));

} // namespace ZOLCore
