#include "client/JsonForms.h"

#include "client/Util.h"
#include "core/Reflect.h"
#include "core/SFix.h"

namespace ClientCore {

using QuenCore::ASArray;
using QuenCore::ASObject;

namespace {

engine::Vector3 vectorFromArray(const ASArray& a) { return Util::toVector3(&a); }
engine::Color colourFromArray(const ASArray& a) { return Util::toColour32(&a); }
engine::RectOffset offsetFromObject(const ASObject& o) { return Util::toRectOffset(&o); }
engine::Rect rectFromObject(const ASObject& o) { return Util::toRect(&o); }
engine::Vector2 vector2FromObject(const ASObject& o) { return Util::toVector2(&o); }
engine::Vector3 vector3FromObject(const ASObject& o) { return Util::toVector3(&o); }
engine::Quaternion rotationFromObject(const ASObject& o) { return engine::Quaternion::euler(Util::toVector3(&o)); }
engine::Color colourFromObject(const ASObject& o) { return Util::toColour(&o); }

} // namespace

void registerJsonForms() {
    namespace Json = QuenCore::Json;
    Json::RegisterCustomTypeReflection<vectorFromArray>();
    Json::RegisterCustomTypeReflection<colourFromArray>();
    Json::RegisterCustomTypeReflection<offsetFromObject>();
    Json::RegisterCustomTypeReflection<rectFromObject>();
    Json::RegisterCustomTypeReflection<vector2FromObject>();
    Json::RegisterCustomTypeReflection<vector3FromObject>();
    Json::RegisterCustomTypeReflection<rotationFromObject>();
    Json::RegisterCustomTypeReflection<colourFromObject>();
    Json::RegisterCustomTypeReflection<&ZOL::SFix::Parse>();
}

} // namespace ClientCore
