/*
 * Puts together the settings for the running device by merging named sets from the profile table
 * over the default set. Without a table or its settings the result is an empty object, not null.
 */
#include "client/ProfileDefs.h"

#include "client/DeviceSettings.h"
#include "core/Json.h"
#include "platform/engine/Device.h"

namespace ZOL {

using namespace QuenCore;

ObjectRef ProfileDefs::buildProfileSettings(const ObjectRef& profiles) {
    using namespace DeviceSettings;
    const ObjectRef sets = profiles ? Value(profiles->get("settings")).object() : nullptr;
    if (!sets) return ASObject::make();
    ObjectRef result = Value(sets->get(kDefault)).object();
    if (!result) result = ASObject::make();
    const Value devices = Json::getSubObject(profiles, "devices/profile");
    // The key joins platform and category with "_"; the text found there is itself the name of a
    // set.
    const Value profile =
        devices.isObject() ? devices.object()->get(getPlatformString() + "_" + deviceCategory) : Value();
    // Names that lead to no object are passed over, so a device may lack some or all of these
    // sets.
    for (const std::string& name : {profile.isText() ? profile.ToString() : "", cpuCategory + "_cpu",
                                    gpuCategory + "_gpu", engine::Device::model()})
        if (const Value& settings = sets->get(name); settings.isObject()) result->mergeWith(settings.object());
    return result;
}

} // namespace ZOL
