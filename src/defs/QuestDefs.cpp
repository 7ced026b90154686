/*
 * Lists the fields of the quest types for reflection, with which setFromJSONObject fills quests
 * and groups. Nested parts such as visreq and conditions are read by their own lists.
 */
#include "defs/QuestDefs.h"

#include "core/Reflect.h"

namespace ZOL {

DESCRIBE_ENUM(QuestType, NAME(None), NAME(Story), NAME(Daily), NAME(Achievement));
DESCRIBE(QuestCondition, FIELD(type), FIELD(val), FIELD(uiValMult), FIELD(locale), FIELD(helpTutorialID), FIELD(tests));
DESCRIBE(QuestPreReq, FIELD(quest), FIELD(tests));
DESCRIBE(GameServiceAchievementData, FIELD(serviceID), FIELD(googleServiceID), FIELD(steps));
// A member that isn't listed keeps its default whatever the data say, so a new one must be added
// here too.
DESCRIBE(QuestDef, FIELD(category), FIELD(group), FIELD(rewardID), FIELD(name), FIELD(description), FIELD(character),
         FIELD(triggersReviewPopup), FIELD(order), FIELD(cost), FIELD(startTutorial), FIELD(resumeTutorial),
         FIELD(completeTutorial), FIELD(visreq), FIELD(conditions), FIELD(achievementData));
DESCRIBE(QuestGroup, FIELD(type), FIELD(loop), FIELD(missionCap));
DESCRIBE(QuestDefs, FIELD(quests), FIELD(groups));

void QuestDefs::setFromJSONObject(const ASObject& jsonObj) { Json::reflectJson(jsonObj, *this); }

} // namespace ZOL
