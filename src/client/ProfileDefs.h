// Slower devices get lighter settings: the profile table says what changes for which device.
#pragma once

#include "core/ASObject.h"

namespace ZOL::ProfileDefs {

inline constexpr const char* kDefault = "default"; // the settings of all devices

// The settings for this device, out of the profile table: those of its category, its processor's, its graphics
// device's and its model's, each over the ones before.
QuenCore::ObjectRef buildProfileSettings(const QuenCore::ObjectRef& profiles);

} // namespace ZOL::ProfileDefs
