/*
 * Lists the leaderboard types' fields for reflection, with which setFromJSONObject fills both
 * tables.
 */
#include "defs/LeaderboardDefs.h"

#include "core/Reflect.h"

namespace ZOL {

DESCRIBE(LeaderboardDefs::RewardSegment, FIELD(id), FIELD(count));
DESCRIBE(LeaderboardDefs::MileStone, FIELD(id), FIELD(req));
// A member's name doubles as its JSON key, so renaming one here changes what is read from the
// data.
DESCRIBE(LeaderboardDefs::Leaderboard, FIELD(id), FIELD(time), FIELD(rewards), FIELD(milestone), FIELD(group),
         FIELD(order), FIELD(inc), FIELD(max), FIELD(conditions));
DESCRIBE(LeaderboardDefs::Conditions, FIELD(id), FIELD(type), FIELD(mult), FIELD(tests));
DESCRIBE(LeaderboardDefs, FIELD(leaderboards), FIELD(conditions));

void LeaderboardDefs::setFromJSONObject(const ASObject& jsonObj) { Json::reflectJson(jsonObj, *this); }

} // namespace ZOL
