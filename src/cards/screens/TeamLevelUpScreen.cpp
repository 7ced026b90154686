#include "cards/screens/TeamLevelUpScreen.h"

#include "defs/CommonDefs.h"
#include "platform/movie/MovieLibrary.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

SCREEN_TYPE(TeamLevelUpScreen);

using movie::MovieClip;

ScreenPtr TeamLevelUpScreen::factory(const TeamLevel& teamLevel) {
    const auto params = std::make_shared<CreationParams>();
    params->teamLevel = teamLevel;
    return UIUtil::createScreen<TeamLevelUpScreen>("UI/Global_Card_Fullscreen.swf:Global_Card_Fullscreen", true,
                                                   params);
}

void TeamLevelUpScreen::onMovieLoaded() {
    movie::MovieLibrary::shared().load(IconHelper::kKestroComponentsAsset);
    find("clip")->add("mouseDown", movie::Listener(life(), [this] { destroyScreen(); }));
    find("content")->gotoAndStop("team_level_up");
    const MovieClipPtr shown = find("content/teamlevelup");
    const TeamLevel& reached = params<CreationParams>().teamLevel;
    const auto level = ASObject::make({{"val", reached.level + 1}}); // as players count
    const auto setText = [&](const char* path, const char* key) {
        UIUtil::setUIText(shown, path, LocaleManager::text(key, level.get()));
    };
    setText("header/txt", "team_level_header");
    setText("title_text", "team_level_title");
    setText("team_icon/lv_number/lvl_num_text", "team_level_text");
    setText("description_text", "team_level_description");
    setText("reward_bonuses/header_txt", "reward_bonuses_header");
    setText("tapcontinue_btn/content/tap_text", "tap_to_continue");

    const auto& levels = CommonDefs::instance()->teamLevels;
    const auto before = std::size_t(std::max(0, reached.level - 1));
    const TeamLevel::BonusTexts now = reached.getBonusPercentages();
    const TeamLevel::BonusTexts then = (before < levels.size() ? levels[before] : reached).getBonusPercentages();
    const auto showBonus = [&](const char* row, const char* name, const std::string& former, const std::string& current,
                               const IconHelper::Clip& icon) {
        GlobalUI::setStatClip(UIUtil::findUIElem<MovieClip>(shown, std::string("reward_bonuses/") + row),
                              LocaleManager::text(name), former, current, icon, false);
    };
    showBonus("bonus0", "player_profile_bonuses_XP", then.xp, now.xp, IconHelper::getBonusXPIcon());
    showBonus("bonus1", "player_profile_bonuses_SC", then.softC, now.softC, IconHelper::getBonusCoinsIcon());
    showBonus("bonus2", "player_profile_bonuses_LT", then.loot, now.loot, IconHelper::getBonusLootIcon());
    UiEvents::playSound("kUITeamLevelUp");
}

void TeamLevelUpScreen::onDestroy() {
    movie::MovieLibrary::shared().unload(IconHelper::kKestroComponentsAsset);
    onClose();
}

} // namespace ZOL
