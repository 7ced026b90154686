#include "datacheck/Areas.h"
#include "datacheck/Tests.h"
#include "shooter/defs/ShooterDefs.h"

namespace datacheck {

void checkShooter(DataCheck& data) {
    data.read("shooter.jsn", [](ASObject& json) { ZOL::ShooterDefs().setFromJSONObject(json); });
    data.check("shooter.jsn", {{"campaignstory.*", {keyIn("text")}},
                               {"campaignstory.*.missionID", {needed()}},
                               {"campaignstory.*.prerequisitesAll|prerequisitesAny[*]", {in("shooter mission")}},
                               {"campaignstory.*.arrayRewardID|arrayFailRewardID[*]", {in("reward")}},
                               {"campaignstory.*.raidRewardID", {in("reward")}},
                               {"common.values.dailyMissionRefreshHC[*]", {above(0)}}});
}

} // namespace datacheck
