// The missions on the hunts' map.
#include "cards/model/ShooterUser.h"
#include "core/Log.h"
#include "net/UserManager.h"
#include "missions/MissionLocales.h"
#include "rules/BattleMissionData.h"
#include "shooter/campaign/SHPreMissionModalScreen.h"
#include "shooter/campaign/ShooterCampaignMapScreen.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using Map = ShooterCampaignMapScreen;
using Type = ShooterCampaignDef::MapMissionType;
using movie::MovieClip;

namespace {

MapCommon::Clip makeClip(const ShooterCampaignDef& def, const char* primary, const char* secondary) {
    return std::make_shared<MovieClip>(std::string(Map::kswfPath) +
                                       (def.type == Type::CONSUMABLE ? secondary : primary));
}

} // namespace

MapCommon::Clip Map::MapIcon::factory_Marker(const Def& campaignDef) {
    return makeClip(campaignDef, "MapPrimaryMarker", "MapSecondaryMarker");
}

Map::MapIcon::MapIcon(ShooterCampaignMapScreen& mapScreen, const Def& campaignDef, IconState iconState, int missionNum)
    : movieClip(makeClip(campaignDef, "ButtonMapPrimary", "ButtonMapSecondary")), campaignDef(campaignDef),
      iconState(iconState), _mapScreen(mapScreen), _iconClip(movieClip->child<MovieClip>("content")) {
    movieClip->name = campaignDef.id;
    if (!_iconClip) return;
    _button = UIUtil::createButton(movieClip, [this] { _onButtonClick(); });
    _button->setEnabled(iconState != IconState::LOCKED);
    _iconClip->gotoAndStop(iconState == IconState::LOCKED     ? "locked"
                           : iconState == IconState::COMPLETE ? "complete"
                                                              : "active");
    UIUtil::setUIVisible(_iconClip, "boss", false);
    _setIconType();
    _setStars();
    _setAttempts();
    UIUtil::setUIText(_iconClip, "levelname_txt",
                      LocaleManager::text(MissionLocales::getCampaignTitleLocID(&campaignDef)));
    UIUtil::setUIText(_iconClip, "levelnum_txt", std::to_string(missionNum + 1));
    UIUtil::setUIText(_iconClip, "mission_txt", LocaleManager::text("map_mission_label"));
}

void Map::MapIcon::_setIconType() {
    const auto sign = _iconClip->find<MovieClip>("content/icon_state");
    if (!sign) return Log::Warn("no icon type clip");
    const bool isTrial =
        campaignDef.trial && UserManager::shUser()->isValidTrialWeaponDefID(campaignDef.trial->weaponId);
    if (isTrial)
        sign->gotoAndStop("first_kill");
    else if (campaignDef.rangeType == "sniper")
        sign->gotoAndStop("longrange");
    else if (campaignDef.rangeType == "assault")
        sign->gotoAndStop("shortrange");
    else
        Log::Warn("None");
}

void Map::MapIcon::_setStars() {
    const auto stars = _iconClip->child<MovieClip>("stars");
    if (!stars) return;
    const bool hasStars = campaignDef.type == Type::STORY || campaignDef.type == Type::ELITE;
    stars->setVisible(hasStars);
    if (!hasStars) return;
    const auto record = UserManager::shUser()->missionsData[campaignDef.id];
    const int won = record ? std::popcount(std::uint32_t(record->stars & UserMissionData::kStarsRequiredForRaid)) : 0;
    for (int i = 0; i < 3; i++)
        if (const auto star = stars->child<MovieClip>("star_" + std::to_string(i)))
            star->gotoAndStop(i < won ? "star_full" : "star_empty");
}

void Map::MapIcon::_setAttempts() {
    const bool isShown = campaignDef.dailyMaxAttemps >= 1 && iconState != IconState::LOCKED;
    if (!isShown) return UIUtil::setUIVisible(_iconClip, "txt_elite", false);
    const User::DailyAttemptsInfo attempts = UserManager::shUser()->getDailyAttempts(campaignDef);
    setOverrideText(LocaleManager::text("s_campaign_attempts",
                                        {{"attempt", attempts.curAttemptsLeft}, {"total", attempts.maxAttempts}}));
}

void Map::MapIcon::setOverrideText(const std::string& overrideText) {
    if (std::exchange(_shownText, overrideText) == overrideText) return;
    UIUtil::setUIVisible(_iconClip, "txt_elite", true);
    UIUtil::setUIText(_iconClip, "txt_elite", overrideText);
}

void Map::MapIcon::setVisible(bool visible) {
    if (_iconClip) movieClip->setVisible(visible);
}

// ---- on

void Map::MapIcon::_onButtonClick() {
    if (iconState == IconState::LOCKED) return;
    const auto defs = ShooterDefs::instance();
    const auto played = defs->campaignMissions[dealSelectStoryOrGrindCampaign(campaignDef.id)];
    const auto record = UserManager::shUser()->missionsData[campaignDef.id];
    const bool isPlayedAgain =
        campaignDef.type == Type::ELITE ||
        (campaignDef.type == Type::STORY && !(record && record->is3StarComplete())) || played->type == Type::GRIND;
    if (iconState != IconState::OPEN && !isPlayedAgain) return;
    if (const ScreenPtr briefing = SHPreMissionModalScreen::factory(played)) _mapScreen.addChild(briefing);
}

} // namespace ZOL
