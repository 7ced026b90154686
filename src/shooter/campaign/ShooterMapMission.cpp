// The missions on the hunts' map, and what is played there.
#include "missions/MissionLocales.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "shooter/campaign/SHPreMissionModalScreen.h"
#include "shooter/campaign/ShooterCampaignMapScreen.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"

#include <bit>

namespace ZOL {

using Map = ShooterCampaignMapScreen;
using Type = ShooterCampaignDef::MapMissionType;

Map::IconState Map::_getMissionState(const Def& def) {
    const ShooterMissions& missions = UserManager::shUser()->missionsData;
    const bool isUnlocked = def.isUnlocked(missions);
    if ((def.type == Type::GRIND || def.type == Type::ROTATING_TRIAL) && isUnlocked) return IconState::OPEN;
    return def.isCompleted(missions) ? IconState::COMPLETE : isUnlocked ? IconState::OPEN : IconState::LOCKED;
}

CampaignMapScreen::Mission Map::missionOf(const Def& def) {
    const ShooterUser& user = *UserManager::shUser();
    const bool lendsWeapon = def.trial && user.isValidTrialWeaponDefID(def.trial->weaponId);
    const IconState state = _getMissionState(def);
    Mission mission{.id = def.id,
                    .name = LocaleManager::text(MissionLocales::getCampaignTitleLocID(&def)),
                    .state = state,
                    .isSmall = def.type == Type::CONSUMABLE,
                    .signClip = "content/icon_state",
                    .sign = lendsWeapon                  ? "first_kill"
                            : def.rangeType == "sniper"  ? "longrange"
                            : def.rangeType == "assault" ? "shortrange"
                                                         : nullptr,
                    .picture = lendsWeapon ? IconHelper::getWeaponIcon(def.trial->weaponId.view()) : nullptr,
                    .attempts = [&def] { return UserManager::shUser()->getDailyAttempts(def); },
                    .onTap = [this, &def, state] { openMission(def, state); }};
    if (def.type == Type::STORY || def.type == Type::ELITE) {
        const auto record = user.missionsData[def.id];
        const int stars = record ? record->stars & UserMissionData::kStarsRequiredForRaid : 0;
        mission.stars = std::popcount(std::uint32_t(stars));
    }
    return mission;
}

void Map::openMission(const Def& def, IconState state) {
    if (state == IconState::LOCKED) return;
    const auto played = _defs->campaignMissions[dealSelectStoryOrGrindCampaign(def.id)];
    const auto record = UserManager::shUser()->missionsData[def.id];
    const bool isPlayedAgain = def.type == Type::ELITE ||
                               (def.type == Type::STORY && !(record && record->is3StarComplete())) ||
                               played->type == Type::GRIND;
    if (state != IconState::OPEN && !isPlayedAgain) return;
    if (const ScreenPtr briefing = SHPreMissionModalScreen::factory(played)) addChild(briefing);
}

} // namespace ZOL
