/*
 * Turns a data object into a target's alert marker and gives the two enums their name tables.
 */
#include "shooter/targets/AlertIconInfo.h"

#include "core/Convert.h"

namespace ZOL::SHGameComps {

DESCRIBE_ENUM(AlertIconType, NAME(ExclamationMark), NAME(QuestionMark), NAME(AbilityFill), NAME(SurvivorStopwatch),
              NAME(UniqueAlert), NAME(SurvivorUnrestrain));
DESCRIBE_ENUM(AlertIconSpawn, NAME(None), NAME(OnGlobalAlert), NAME(OnVisiblyAlerted), NAME(OnTargetSpawn));

// The numbers in the data follow the order in which the enums are declared: an alertIconSpawn of 1
// becomes OnGlobalAlert.
AlertIconInfo::AlertIconInfo(const ASObject& data)
    : type(AlertIconType(Convert::toInt32(data.get("alertIconType")))),
      spawnType(AlertIconSpawn(Convert::toInt32(data.get("alertIconSpawn")))),
      duration(Convert::toFloat(data.get("alertIconDuration"))),
      showToast(Convert::toBool(data.get("alertIconShowToast"))),
      toastDuration(Convert::toFloat(data.get("alertIconToastDuration"))) {}

} // namespace ZOL::SHGameComps
