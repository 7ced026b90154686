// The social network's own account of the player, where there is one.
#pragma once

#include "platform/device/OutsideSdks.h"

#include <string>
#include <vector>

namespace ZOL {

device::SocialNetwork& socialNetwork();
// Asked of the player when he signs in there.
inline const std::vector<std::string> kFacebookPermissions = {"public_profile", "email", "user_friends"};

} // namespace ZOL
