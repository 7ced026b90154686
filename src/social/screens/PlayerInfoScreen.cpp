#include "social/screens/PlayerInfoScreen.h"

#include "core/Log.h"
#include "core/WhileAlive.h"
#include "hub/HubScreen.h"
#include "net/UserManager.h"
#include "social/ClanManager.h"
#include "social/screens/ClanInfoScreen.h"
#include "social/screens/NameScreen.h"
#include "social/screens/PlayerTexts.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

DESCRIBE(PlayerInfoScreen::PlayerInfoScreenParams, FIELD(initialUserId));
SCREEN_TYPE(PlayerInfoScreen);

using movie::MovieClip;
using ZolCore::Clan::ClanManager;

std::shared_ptr<PlayerInfoScreen> PlayerInfoScreen::factory(const std::string& userId, Callback onUserNameChange,
                                                            Callback closeCallback) {
    ScreenManager& screens = *ScreenManager::instance();
    if (PlayerInfoScreen* open = screens.getFirstScreen<PlayerInfoScreen>())
        return std::static_pointer_cast<PlayerInfoScreen>(open->shared_from_this());
    const auto screen = UIUtil::createScreen<PlayerInfoScreen>("UI/Global_PlayerProfile.swf:Global_PlayerProfile", true,
                                                               Params{{}, userId, std::move(closeCallback)});
    screen->onUserNameChange = std::move(onUserNameChange);
    screens.addScreenAtNav(screen);
    return screen;
}

void PlayerInfoScreen::onMovieLoaded() {
    for (const char* movie : {"UI/Popup.swf", "UI/ComponentsForms_shared.swf", "UI/ComponentsGlobal.swf"}) keepMovie(movie);
    panelMovieClip = _movie;
    levelInfoSection = find("info_playerlvl");
    wrapInTemplateModal(LocaleManager::text("player_info_header"), [this] { onBackPressed(); });
    _rename = UIUtil::createButton(panelMovieClip, "change_username_btn", LocaleManager::text("player_rename_btn"),
                                   [this] { onChangeUserNameClick(); });
    setUser(params<Params>().initialUserId);
    show();
}

// ---- whom it shows

void PlayerInfoScreen::setUser(const std::string& userId) {
    if (userId.empty() || userId == UserManager::user->userID())
        setUser(*UserManager::user);
    else
        loadUser(userId);
}

void PlayerInfoScreen::loadUser(const std::string& userId) {
    UIUtil::setUIText(panelMovieClip, "label_username", LocaleManager::text("loading_user_details"));
    // An answer without the player is as bad as none.
    auto onReply = whileAlive(this, [this, userId](GatewayCall&, const Value& reply) {
        const Value details = reply.isObject() ? reply.object()->get("details") : Value();
        if (details.isObject() && details.object()->get("userDetails").isObject()) {
            User user;
            user.initData(details.as<ObjectRef>());
            return setUser(user);
        }
        Log::Error("Failed to load user details for " + userId);
        destroyScreen();
    });
    Gateway::instance()->call("user/getPublicUserDetails", {{"userID", userId}}, onReply,
                              [onReply](GatewayCall& call, const Value&) mutable { onReply(call, Value()); });
}

void PlayerInfoScreen::setUser(const User& user) {
    UIUtil::setUIText(panelMovieClip, "label_username", PlayerTexts::shown(user.name));
    setCurrentClan();
    setMetaScores(user);
    setPlayerLevelDisplay();
}

void PlayerInfoScreen::refreshName() {
    UIUtil::setUIText(panelMovieClip, "label_username", PlayerTexts::shown(UserManager::user->name));
    if (onUserNameChange) onUserNameChange();
}

// The name window, or the clan.
void PlayerInfoScreen::onChildDestroyed(BaseScreen&) {
    if (destroyed() || isDestroyingChildren()) return;
    refreshName();
    setCurrentClan();
}

void PlayerInfoScreen::onChangeUserNameClick() {
    NameScreen::CreateParams params;
    params.heading = LocaleManager::text("player_rename_header");
    params.flags = PopupScreen::kShowSubmitButton;
    params.onSubmitDone = whileAlive(this, [this] { refreshName(); });
    addChild(UIUtil::createScreen<NameScreen>("UI/Popup.swf:NamePopup", true, std::move(params)));
}

// ---- his clan

void PlayerInfoScreen::setCurrentClan() {
    const ClanManager& clans = *ClanManager::instance();
    const auto box = UIUtil::findUIElem<MovieClip>(panelMovieClip, "info_guild");
    if (!box) return;
    const auto clan = clans.currentClanInfo;
    box->gotoAndStop(clan ? "info" : "join");
    if (clan) {
        UIUtil::setUIText(box, "guild_name", PlayerTexts::shown(clan->details.name));
        UIUtil::setUIText(box, "member_role", clans.thisMember ? PlayerTexts::nameOf(clans.thisMember->rank) : std::string());
        _clan = UIUtil::createButton(box, "btn1", LocaleManager::text("clan_info_btn"), [this] { showClanInfo(); });
    } else {
        UIUtil::setUIText(box, "join_txt", LocaleManager::text("no_current_clan"));
        _clan = UIUtil::createButton(box, "find_btn", LocaleManager::text("clan_find_btn"), [this] { goToFindClanScreen(); });
    }
    GlobalUI::setCrest(UIUtil::findUIElem<MovieClip>(box, "guildicon_slot"), clan ? clan->details.crest : "");
}

void PlayerInfoScreen::showClanInfo() {
    const auto clan = ClanManager::instance()->currentClanInfo;
    if (!clan) {
        Log::Warn("Trying to view null guild from the player info screen?");
        return;
    }
    addChild(ClanInfoScreen::factory(clan, whileAlive(this,
                                                      [this] {
                                                          setCurrentClan();
                                                          if (auto* bar = MainHudTopWrapper::instance()) bar->refreshAvatar();
                                                      }),
                                     {}));
}

void PlayerInfoScreen::goToFindClanScreen() {
    const Callback onClose = params<Params>().closeCallback;
    destroyScreen();
    if (onClose) onClose();
    if (HubScreen* hub = ScreenManager::instance()->getFirstScreen<HubScreen>())
        hub->_OpenChatScreen(HubChat::SocialTab::Guild);
}

// ---- his level

void PlayerInfoScreen::setMetaScores(const User& user) {
    const std::pair<const char*, std::int64_t> scores[] = {{"score_sh", user.getScaledShooterMetaScore()},
                                                           {"score_cs", user.getScaledCityMetaScore()},
                                                           {"score_ca", user.getScaledCombatMetaScore()}};
    for (const auto& [name, score] : scores) {
        UIUtil::setUIText(levelInfoSection, std::string(name) + "/xp_txt", std::to_string(score));
        UIUtil::setUIVisible(levelInfoSection, name, false);
    }
}

void PlayerInfoScreen::setPlayerLevelDisplay() {
    const TeamLevel::TeamLevelDisplayInfo team = UserManager::getTeamDisplayInfo();
    UIUtil::setUIText(levelInfoSection, "player_lvl/level_text", std::to_string(team.level));
    RadialFillBar(UIUtil::findUIElem<MovieClip>(levelInfoSection, "player_lvl/bar")).SetRadialFillAmount(team.Progress());
    _progress = std::make_unique<ProgressBar>(UIUtil::findUIElem<MovieClip>(levelInfoSection, "xp_bar"), team.Progress());
    _progress->setTextA(team.ProgressString());
    const std::pair<const char*, const char*> texts[] = {
        {"hdr_bonuses/txt", "player_profile_current_bonuses"},
        {"bonuses_desc1_txt", "player_profile_current_bonuses_Description1"},
        {"bonuses_desc2_txt", "player_profile_current_bonuses_Description2"}};
    for (const auto& [path, key] : texts) UIUtil::setUIText(levelInfoSection, path, LocaleManager::text(key));
    const TeamLevel* level = UserManager::getTeamInfo();
    const TeamLevel::BonusTexts bonuses = level ? level->getBonusPercentages() : TeamLevel::BonusTexts();
    SetBonusBar("TeamXP_BonusA", "player_profile_bonuses_XP", bonuses.xp);
    SetBonusBar("TeamXP_BonusB", "player_profile_bonuses_SC", bonuses.softC);
    SetBonusBar("TeamXP_BonusC", "player_profile_bonuses_LT", bonuses.loot);
}

void PlayerInfoScreen::SetBonusBar(const char* name, const char* label, const std::string& increaseAmount) {
    const auto bar = UIUtil::findUIElem<MovieClip>(levelInfoSection, name);
    if (!bar) {
        Log::Warn("No bonuses bar supplied - cannot set info");
        return;
    }
    UIUtil::setUIText(bar, "stat_text/txt", LocaleManager::text(label));
    // A level that has none says so in words.
    UIUtil::setUIText(bar, "statnum_new_text/txt", increaseAmount.starts_with('+') ? increaseAmount : "+0%");
}

} // namespace ZOL
