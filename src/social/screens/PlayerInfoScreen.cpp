#include "social/screens/PlayerInfoScreen.h"

#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/CommonDefs.h"
#include "hub/HubScreen.h"
#include "player/UserManager.h"
#include "social/ClanManager.h"
#include "social/screens/ClanInfoScreen.h"
#include "social/screens/NameScreen.h"
#include "social/screens/PlayerTexts.h"
#include "ui/LocaleManager.h"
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
    screens.addScreenAtRoot(screen); // the chat closes all that lies below it when he leaves his clan
    return screen;
}

void PlayerInfoScreen::onMovieLoaded() {
    for (const char* movie : {"UI/Popup.swf", "UI/ComponentsForms_shared.swf", "UI/ComponentsGlobal.swf"})
        keepMovie(movie);
    panelMovieClip = _movie;
    levelInfoSection = find("info_playerlvl");
    wrapInTemplateModal(LocaleManager::text("player_info_header"), [this] { onBackPressed(); });
    _rename = UIUtil::createButton(panelMovieClip, "change_username_btn", LocaleManager::text("player_rename_btn"),
                                   [this] { onChangeUserNameClick(); });
    setUser(params<Params>().initialUserId);
    show();
}

// ---- whom it shows

bool PlayerInfoScreen::isOwn() const {
    const std::string& shown = params<Params>().initialUserId;
    return shown.empty() || shown == UserManager::user->userID();
}

void PlayerInfoScreen::setUser(const std::string& userId) {
    UIUtil::setUIVisible(panelMovieClip, "change_username_btn", isOwn());
    if (isOwn()) return setUser(*UserManager::user);
    for (const char* part : {"info_guild", "info_playerlvl"}) UIUtil::setUIVisible(panelMovieClip, part, false);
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
    UIUtil::setUIText(panelMovieClip, "label_username", LocaleManager::fromPlayer(user.name));
    if (isOwn())
        setCurrentClan();
    else if (user.clanID.empty())
        setCurrentClan(nullptr);
    else
        ClanManager::instance()->getClanInfo(
            user.clanID, whileAlive(this, [this](const ZolCore::Clan::ClanInfoPtr& clan) { setCurrentClan(clan); }));
    setMetaScores(user);
    setPlayerLevelDisplay(user);
}

void PlayerInfoScreen::refreshName() {
    UIUtil::setUIText(panelMovieClip, "label_username", LocaleManager::fromPlayer(UserManager::user->name));
    if (onUserNameChange) onUserNameChange();
}

// The name window, or the clan.
void PlayerInfoScreen::onChildDestroyed(BaseScreen&) {
    if (destroyed() || isDestroyingChildren() || !isOwn()) return;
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

void PlayerInfoScreen::setCurrentClan() { setCurrentClan(ClanManager::instance()->currentClanInfo); }

void PlayerInfoScreen::setCurrentClan(const ZolCore::Clan::ClanInfoPtr& currentClan) {
    const auto box = UIUtil::findUIElem<MovieClip>(panelMovieClip, "info_guild");
    if (!box) return;
    box->setVisible(true);
    box->gotoAndStop(currentClan ? "info" : "join");
    if (currentClan) {
        const std::string& player = isOwn() ? UserManager::user->userID() : params<Params>().initialUserId;
        UIUtil::setUIText(box, "guild_name", LocaleManager::fromPlayer(currentClan->details.name));
        UIUtil::setUIText(box, "member_role", PlayerTexts::nameOf(currentClan->getMemberRank(player)));
        _clan = UIUtil::createButton(box, "btn1", LocaleManager::text("clan_info_btn"),
                                     [this, currentClan] { showClanInfo(currentClan); });
    } else {
        UIUtil::setUIText(box, "join_txt", LocaleManager::text("no_current_clan"));
        UIUtil::setUIVisible(box, "find_btn", isOwn());
        _clan = UIUtil::createButton(box, "find_btn", LocaleManager::text("clan_find_btn"),
                                     [this] { goToFindClanScreen(); });
    }
    GlobalUI::setCrest(UIUtil::findUIElem<MovieClip>(box, "guildicon_slot"),
                       currentClan ? currentClan->details.crest : "");
}

void PlayerInfoScreen::showClanInfo(const ZolCore::Clan::ClanInfoPtr& clan) {
    if (!clan) {
        Log::Warn("Trying to view null guild from the player info screen?");
        return;
    }
    addChild(ClanInfoScreen::factory(clan));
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

void PlayerInfoScreen::setPlayerLevelDisplay(const User& user) {
    const auto team = TeamLevel::getTeamLevelDisplayInfo(user.teamXP(), CommonDefs::instance()->teamLevels);
    levelInfoSection->setVisible(true);
    UIUtil::setUIText(levelInfoSection, "player_lvl/level_text", std::to_string(team.level));
    RadialFillBar(UIUtil::findUIElem<MovieClip>(levelInfoSection, "player_lvl/bar"))
        .SetRadialFillAmount(team.Progress());
    _progress =
        std::make_unique<ProgressBar>(UIUtil::findUIElem<MovieClip>(levelInfoSection, "xp_bar"), team.Progress());
    _progress->setTextA(team.Progress() < 1 ? team.ProgressString() : LocaleManager::text("max_level_text"));
    const std::string whose = isOwn() ? "" : "_other";
    UIUtil::setUIText(levelInfoSection, "hdr_bonuses/txt",
                      LocaleManager::text("player_profile_current_bonuses" + whose));
    UIUtil::setUIText(levelInfoSection, "bonuses_desc1_txt",
                      LocaleManager::text("player_profile_current_bonuses_Description1" + whose));
    UIUtil::setUIText(levelInfoSection, "bonuses_desc2_txt",
                      isOwn() ? LocaleManager::text("player_profile_current_bonuses_Description2") : "");
    const TeamLevel* level = user.getTeamLevel();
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
