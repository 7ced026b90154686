#include "social/screens/ClanInfoScreen.h"

#include "core/Culture.h"
#include "core/WhileAlive.h"
#include "defs/CommonDefs.h"
#include "platform/movie/Stage.h"
#include "player/UserManager.h"
#include "social/ClanManager.h"
#include "social/screens/ClanCreateScreen.h"
#include "social/screens/PlayerTexts.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/SyncScreen.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ClanInfoScreen);

using movie::MovieClip;
using ZolCore::Clan::ClanManager;
using ZolCore::Clan::ClanRank;

std::shared_ptr<ClanInfoScreen> ClanInfoScreen::factory(const ZolCore::Clan::ClanInfoPtr& clan) {
    return UIUtil::createScreen<ClanInfoScreen>("UI/ChatScreen.swf:GuildInfo", true, Params{{}, clan});
}

void ClanInfoScreen::onMovieLoaded() {
    keepMovie("UI/ComponentsGlobal.swf"); // crests
    openWindow(LocaleManager::text(isOwn() ? "clan_info_header" : "clan_info_header_other"));
    _wasOwn = isOwn();
    init();
    ClanManager::instance()->onClanChanged.add(this, &ClanInfoScreen::onClanChanged);
    if (isOwn()) ClanManager::instance()->refreshClan(); // nobody tells of new names and scores
}

// Whoever has gone has nothing more to do here, nor in what he has opened from here.
void ClanInfoScreen::onClanChanged() {
    if (_wasOwn && !isOwn())
        destroyScreen();
    else
        init();
}

bool ClanInfoScreen::isOwn() const {
    const auto &shown = params<Params>().clan, &own = ClanManager::instance()->currentClanInfo;
    return own && (!shown || shown->details.id == own->details.id);
}

void ClanInfoScreen::init() {
    const ClanManager& clans = *ClanManager::instance();
    const auto clan = isOwn() ? clans.currentClanInfo : params<Params>().clan;
    if (!clan) return;
    const MovieClipPtr& window = loadedMovieClip;
    const bool canManage = isOwn() && clans.permissions().canChangeSettings();
    if (!_leave || canManage != bool(_manage)) makeButtons(canManage); // a finger may lie on those that are there
    _leave->setEnabled(clan->details.id == UserManager::user->clanID);

    const GlobalUI::GuildHeader title = PlayerTexts::headerOf(*clan);
    GlobalUI::populateGuildHeader(UIUtil::findUIElem<MovieClip>(window, "guild_title"), &title);
    UIUtil::setUIText(
        window, "guild_title/guild_count_text",
        LocaleManager::text("clan_members_amount", {{"val", std::int64_t(clan->clanMemberMap.size())},
                                                    {"max", CommonDefs::instance()->clanDefs.memberLimit}}));
    UIUtil::setUITextAlign(window, "guild_desc_text", std::nullopt, movie::VerticalAlign::VCENTER);
    UIUtil::setUIText(window, "guild_desc_text", LocaleManager::fromPlayer(clan->details.description));

    if (!_scrollArea)
        _scrollArea = std::make_unique<ScrollAreaPooled<ClanMemberPtr>>(
            UIUtil::findUIElem<MovieClip>(window, "member_list"), "UI/ChatScreen.swf:MemberListItem",
            ScrollArea::Direction::VERTICAL,
            [this](const MovieClipPtr& row, const ClanMemberPtr& member, int) { _renderMemberItem(row, member); });
    const ScrollArea::Point place = _scrollArea->Position();
    _scrollArea->clear();
    activeA = false;
    for (const ClanMemberPtr& member : clan->clanMembers()) _scrollArea->addItemEnd(member);
    _scrollArea->returnTo(place);
}

void ClanInfoScreen::makeButtons(bool canManage) {
    const MovieClipPtr& window = loadedMovieClip;
    window->gotoAndStop(canManage ? "admin" : "init");
    _manage.reset();
    if (canManage)
        _manage = UIUtil::createButton(window, "manage_btn", LocaleManager::text("clan_manage_btn"),
                                       [this] { addChild(ClanSettingsScreen::factory()); });
    _leave = UIUtil::createButton(
        window, "leave_btn", LocaleManager::text("clan_leave_btn"), [this] { _onLeaveBtnClick(); },
        [this] { UIUtil::InfoPanelFormated(this, "clan_failed_header", "clan_not_yours"); });
}

void ClanInfoScreen::_renderMemberItem(const MovieClipPtr& row, const ClanMemberPtr& member) {
    UIUtil::keepButton(UIUtil::createButton(row, "", [this, member] { _showMemberTooltip(member); }));
    const auto content = UIUtil::findUIElem<MovieClip>(row, "content");
    if (!content) return;
    const bool isOwn = member->userID == UserManager::user->userID();
    content->gotoAndStop(isOwn && content->hasLabel("own") ? "own" : activeA ? "active_a" : "active_b");
    activeA = !activeA;
    const User& about = *member->publicDetails;
    if (const auto sign = UIUtil::findUIElem<MovieClip>(content, "rank_icon")) sign->gotoAndStop(nameOf(member->rank));
    UIUtil::setUIText(content, "member_name_text", LocaleManager::fromPlayer(member->name));
    UIUtil::setUIText(content, "member_rank_text", std::to_string(about.getTeamLevelAsInt()));
    UIUtil::setUIText(content, "member_position_text", PlayerTexts::nameOf(member->rank));
    UIUtil::setUIText(content, "CA_text", Culture::number(about.caMetaScore));
    UIUtil::setUIText(content, "SH_text", Culture::number(about.shMetaScore));
    UIUtil::setUIText(content, "CS_text", Culture::number(about.csMetaScore));
}

// ---- what can be done with a member

void ClanInfoScreen::_showMemberTooltip(const ClanMemberPtr& member) {
    if (_newTooltip || _activeTooltip || !isOwn()) return;
    const auto menu = std::make_shared<MovieClip>("UI/ChatScreen.swf:PlayerTooltip");
    ClanManager& clans = *ClanManager::instance();
    const auto may = clans.permissions();
    const auto add = [&](const char* name, const char* label, bool isAllowed, const char* whyNot, Callback act) {
        auto button =
            UIUtil::createButton(menu, std::string("content/") + name, LocaleManager::text(label), std::move(act),
                                 [this, whyNot] { UIUtil::InfoPanelFormated(this, "clan_failed_header", whyNot); });
        button->setEnabled(isAllowed);
        UIUtil::keepButton(std::move(button));
    };
    const bool canFall = clans.currentClanInfo->hasLowerRank(*member), isLeader = member->rank == ClanRank::Leader;
    const char* whyNotLower = canFall ? "clan_needs_rank" : isLeader ? "clan_needs_leader" : "clan_lowest_rank";
    add("btn0", "clan_profile_btn", false, "unfinished_feature_desc", {});
    add("btn1", "clan_promote_btn", may.canPromote(member->rank), isLeader ? "clan_highest_rank" : "clan_needs_rank",
        [this, member] { _onPromoteClicked(member); });
    add("btn2", "clan_demote_btn", may.canDemote(member->rank) && canFall, whyNotLower,
        [this, &clans, member] { change(clans.demoteMember(*member)); });
    add("btn3", "clan_kick_btn", may.canKick(member->rank), isLeader ? "clan_leader_stays" : "clan_needs_rank",
        [this, member] { _onKickClicked(member); });

    // Beside the finger, and wholly in the window.
    const MovieClipPtr& window = loadedMovieClip;
    const auto size = GlobalUI::getClipSize(*menu), room = GlobalUI::getClipSize(*window);
    window->addChild(menu);
    menu->setPosition(std::clamp(window->mouseX(), 0.0f, std::max(0.0f, room.x - size.x)),
                      std::clamp(window->mouseY(), 0.0f, std::max(0.0f, room.y - size.y)));
    _newTooltip = menu;
}

void ClanInfoScreen::_removeTooltip() {
    if (const MovieClipPtr menu = std::exchange(_activeTooltip, nullptr)) menu->detach();
    if (const auto stage = std::exchange(_pressedOn, nullptr))
        stage->remove("mouseUp", {this, &ClanInfoScreen::_removeTooltip});
}

void ClanInfoScreen::onUpdate(float dt) {
    if (_newTooltip && _movie->stage()) {
        _activeTooltip = std::exchange(_newTooltip, nullptr);
        _pressedOn = _movie->stage()->shared_from_this();
        _pressedOn->add("mouseUp", {this, &ClanInfoScreen::_removeTooltip});
    }
    if (_scrollArea) _scrollArea->onUpdate(dt);
}

void ClanInfoScreen::change(const PromisePtr& change) {
    SyncScreen::showUntil(change);
    change->fail(
        whileAlive(this, [this] { UIUtil::InfoPanelFormated(this, "clan_failed_header", "clan_change_failed"); }));
}

// By his rank of this moment: somebody else may have changed it since it was shown, and nobody becomes a leader without
// a question.
void ClanInfoScreen::_onPromoteClicked(const ClanMemberPtr& member) {
    const auto promote = [this, member] { change(ClanManager::instance()->promoteMember(*member)); };
    const PromisePtr known = ClanManager::instance()->refreshClan();
    change(known);
    known->done(whileAlive(this, [this, member, promote] {
        if (ClanManager::instance()->currentClanInfo->getMemberRank(member->userID) != ClanRank::General)
            return promote();
        _showAreYouSureDialog(
            LocaleManager::text("clan_are_you_sure_leader_body", {{"val", LocaleManager::fromPlayer(member->name)}}),
            promote);
    }));
}

void ClanInfoScreen::_onKickClicked(const ClanMemberPtr& member) {
    _showAreYouSureDialog(
        LocaleManager::text("clan_are_you_sure_kick_body", {{"val", LocaleManager::fromPlayer(member->name)}}),
        [this, member] { change(ClanManager::instance()->kickMember(*member)); });
}

void ClanInfoScreen::_onLeaveBtnClick() {
    _showAreYouSureDialog(LocaleManager::text("clan_are_you_sure_leave_body"),
                          [this] { change(ClanManager::instance()->leaveClan()); });
}

void ClanInfoScreen::_showAreYouSureDialog(const std::string& body, Callback onYes) {
    UIUtil::ConfirmationPanel(this, LocaleManager::text("are_you_sure_header"), body,
                              whileAlive(this, std::move(onYes)));
}

void ClanInfoScreen::onDestroy() {
    _removeTooltip();
    if (ClanManager* clans = ClanManager::instance()) // none when the game starts over
        clans->onClanChanged.remove(this, &ClanInfoScreen::onClanChanged);
}

} // namespace ZOL
