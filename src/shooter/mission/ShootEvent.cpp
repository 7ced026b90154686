/*
 * Names the event types and the trigger actions for their enum tables. The entries stand in the
 * order of the enums in the header, so a new value needs a name here at the same place.
 */
#include "shooter/mission/ShootEvent.h"

namespace ZOL {

DESCRIBE_ENUM(ShootEventType, NAME(None), NAME(Hit), NAME(Miss), NAME(TargetDeath), NAME(Alert), NAME(VisiblyAlerted),
              NAME(TargetSpawned), NAME(Trigger), NAME(BuffBegin), NAME(BuffEnd), NAME(StartLeadIn), NAME(EndLeadIn),
              NAME(SpawnAlertIcon), NAME(HordeActive), NAME(TargetEscaped), NAME(CriticalHit), NAME(WaveComplete),
              NAME(MissionWon), NAME(MissionLost), NAME(UnrestrainTargets), NAME(ActionIconSpawned),
              NAME(GlobalRetreat), NAME(ActionIconHit), NAME(KillFeedAwardMedal), NAME(PreGameAlert),
              NAME(SpawnToastAlert));
DESCRIBE_ENUM(TriggerAction, NAME(Activate), NAME(Deactivate), NAME(GlobalRetreat), NAME(LaunchTutorial));

} // namespace ZOL
