#include "cards/screens/TeamLevelUpScreen.h"

#include "defs/CommonDefs.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

DESCRIBE(TeamLevelUpScreen::CreationParams, FIELD(level));
SCREEN_TYPE(TeamLevelUpScreen);

using movie::MovieClip;

std::shared_ptr<TeamLevelUpScreen> TeamLevelUpScreen::factory(const TeamLevel& teamLevel) {
    return UIUtil::createScreen<TeamLevelUpScreen>("UI/Global_Card_Fullscreen.swf:Global_Card_Fullscreen", true,
                                                   {.level = teamLevel.level});
}

void TeamLevelUpScreen::onMovieLoaded() {
    if (const auto clip = find("clip")) clip->add("mouseDown", movie::Listener(life(), [this] { onBackPressed(); }));
    find("content")->gotoAndStop("team_level_up");
    const MovieClipPtr told = find("content/teamlevelup");
    const auto level = ASObject::make({{"val", params<CreationParams>().level + 1}});
    UIUtil::setUIText(told, "header/txt", LocaleManager::text("team_level_header"));
    UIUtil::setUIText(told, "title_text", LocaleManager::text("team_level_title", level.get()));
    UIUtil::setUIText(told, "team_icon/lv_number/lvl_num_text", LocaleManager::text("team_level_text", level.get()));
    UIUtil::setUIText(told, "description_text", giftsText());
    UIUtil::setUIText(told, "tapcontinue_btn/content/tap_text", LocaleManager::text("tap_to_continue"));
    if (const auto shield = told->child<MovieClip>("team_icon")) shield->gotoAndPlay("init");
    showBonuses(told->child<MovieClip>("reward_bonuses"));
    UiEvents::playSound("kUITeamLevelUp");
}

void TeamLevelUpScreen::onBackPressed() {
    if (UIUtil::asksToContinue(find("content/teamlevelup"))) destroyScreen();
}

std::string TeamLevelUpScreen::giftsText() const {
    const auto& levels = CommonDefs::instance()->teamLevels;
    const auto level = std::size_t(std::max(0, params<CreationParams>().level));
    if (level >= levels.size()) return "";
    const auto& gifts = levels[level].levelUpCurrencyBonus;
    return LocaleManager::text("team_level_description", {{"gems", gifts["hardC"]}, {"energy", gifts["caEEnergy"]}});
}

// As they were at the level before, and as they are.
void TeamLevelUpScreen::showBonuses(const MovieClipPtr& rows) {
    UIUtil::setUIText(rows, "header_txt", LocaleManager::text("reward_bonuses_header"));
    const auto common = CommonDefs::instance();
    const auto& levels = common->teamLevels;
    if (levels.empty()) return;
    const auto bonusesOf = [&](int level) {
        return levels[std::size_t(std::clamp(level, 0, int(levels.size()) - 1))].getBonusPercentages();
    };
    const auto now = bonusesOf(params<CreationParams>().level), before = bonusesOf(params<CreationParams>().level - 1);
    const auto show = [&](const char* row, const char* name, const std::string& from, const std::string& to,
                          const MovieClipPtr& icon) {
        GlobalUI::setStatClip(rows->child<MovieClip>(row), LocaleManager::text(name), from, to, icon, false);
    };
    show("bonus0", "player_profile_bonuses_XP", before.xp, now.xp, IconHelper::getBonusXPIcon());
    show("bonus1", "player_profile_bonuses_SC", before.softC, now.softC, IconHelper::getBonusCoinsIcon());
    show("bonus2", "player_profile_bonuses_LT", before.loot, now.loot, IconHelper::getBonusLootIcon());
}

} // namespace ZOL
