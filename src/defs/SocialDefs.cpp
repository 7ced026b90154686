/*
 * Lists the fields of the chat and clan definitions for reflection, so that they can be filled
 * from the game data.
 */
#include "defs/SocialDefs.h"

#include "core/Reflect.h"
namespace ZOL {
DESCRIBE(ChatDefs, FIELD(permissions), FIELD(chatRefreshRate), FIELD(maxCharsPerMsg));
} // namespace ZOL

namespace ZolCore::Clan {
DESCRIBE(ClanDefs, FIELD(memberLimit), FIELD(minDaysBetweenRequests), FIELD(maxRequestAge), FIELD(maxPendingRequests),
         FIELD(minSuggestedClansSeconds), FIELD(crests));
} // namespace ZolCore::Clan
