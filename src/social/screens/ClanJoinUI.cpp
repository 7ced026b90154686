#include "social/screens/ClanJoinUI.h"

#include "core/Json.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "core/WhileAlive.h"
#include "defs/CommonDefs.h"
#include "platform/movie/TextField.h"
#include "social/ClanManager.h"
#include "social/screens/ChatScreen.h"
#include "social/screens/ClanCreateScreen.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/SyncScreen.h"
#include "ui/UIUtil.h"

namespace ZOL {

DESCRIBE(ClanSummary, FIELD(id), FIELD(name), FIELD(crest), FIELD(privacy), FIELD(membercount));

using movie::MovieClip;
using movie::TextField;
using ZolCore::Clan::ClanManager;
using ZolCore::Clan::ClanPrivacy;

namespace {

std::int64_t memberLimit() { return CommonDefs::instance()->clanDefs.memberLimit; }
bool canJoin(const ClanSummary& clan) {
    return clan.privacy != ClanPrivacy::Closed && clan.membercount < memberLimit();
}

} // namespace

ClanJoinUI::ClanJoinUI(ChatScreen& parent, const MovieClipPtr& content) : _parent(parent), _content(content) {
    UIUtil::setUIText(content, "create_guild_header", LocaleManager::text("clan_create_header"));
    UIUtil::setUIText(content, "join_guild_header", LocaleManager::text("clan_join_header"));
    UIUtil::setUIText(content, "input_search/hint", LocaleManager::text("clan_search_hint"));
    _searchField = UIUtil::findUIElem<TextField>(content, "input_search/txt");
    if (_searchField) {
        _searchField->setText("");
        _searchField->maxCharacters = CommonDefs::instance()->maxNameLength;
        _searchField->submit = [this] { HandleOnSubmitCallBack(); };
    }
    searchButton = UIUtil::createButton(content, "search_btn", LocaleManager::text("clan_search_btn"),
                                        [this] { HandleOnSubmitCallBack(); });
    _createButton = UIUtil::createButton(content, "create_btn", LocaleManager::text("clan_create_btn"),
                                         [this] { _parent.addChild(ClanCreateScreen::factory()); });
    _scrollArea = std::make_unique<ScrollAreaPooled<ClanSummary>>(
        UIUtil::findUIElem<MovieClip>(content, "join_guild_area"), "UI/ChatScreen.swf:GuildButton",
        ScrollArea::Direction::VERTICAL,
        [this](const MovieClipPtr& row, const ClanSummary& clan, int) { _renderClanItem(row, clan); },
        ScrollListLayout{.beginPadding = 20, .endPadding = 30});
    ClanManager::instance()->onClanSearchReturned.add(this, &ClanJoinUI::_onSearchResults);
}

void ClanJoinUI::init() {
    _scrollArea->setEnabled(true);
    HandleOnSubmitCallBack();
}

ClanJoinUI::~ClanJoinUI() {
    if (_searchField) _searchField->submit = nullptr;
    if (ClanManager* clans = ClanManager::instance()) // none when the game starts over
        clans->onClanSearchReturned.remove(this, &ClanJoinUI::_onSearchResults);
}

void ClanJoinUI::onUpdate(float dt) {
    _scrollArea->onUpdate(dt);
    UIUtil::setUIVisible(_content, "input_search/hint", _searchField && _searchField->text().empty());
}

// ---- the list

void ClanJoinUI::HandleOnSubmitCallBack() {
    searchButton->setEnabled(false);
    if (_searchField->text().empty())
        ClanManager::instance()->getSuggestedClans(0);
    else
        ClanManager::instance()->searchClans(_searchField->text(), 0);
}

void ClanJoinUI::_onSearchResults(const ASObject& results) {
    searchButton->setEnabled(true);
    const Value& hits = results.get("hits");
    if (!hits.isArray()) return; // no answer: the list stays
    _scrollArea->clear();
    for (const Value& hit : *hits.array()) {
        if (!hit.isObject()) continue;
        ClanSummary clan;
        Json::reflectJson(*hit.object(), clan);
        _scrollArea->addItemEnd(std::move(clan));
    }
    UIUtil::setUIText(_content, "nothing_found",
                      hits.array()->length() == 0 ? LocaleManager::text("clan_none_found") : std::string());
}

void ClanJoinUI::_renderClanItem(const MovieClipPtr& clanItem, const ClanSummary& clan) {
    const auto content = UIUtil::findUIElem<MovieClip>(clanItem, "joinguild_btn/content");
    if (!content) {
        Log::Warn("no content item in clan button");
        return;
    }
    clanItem->name = clan.id;
    auto button = UIUtil::createButton(
        clanItem, "joinguild_btn", [this, clan] { _joinClanConfirm(clan); },
        [this, clan] {
            UIUtil::InfoPanel(
                &_parent, LocaleManager::fromPlayer(clan.name),
                LocaleManager::text(clan.privacy == ClanPrivacy::Closed ? "clan_is_closed" : "clan_is_full"));
        });
    button->setEnabled(canJoin(clan));
    if (canJoin(clan)) content->gotoAndStop(activeA ? "active_a" : "active_b");
    activeA = !activeA;
    UIUtil::keepButton(std::move(button));
    GlobalUI::setCrest(UIUtil::findUIElem<MovieClip>(content, "guildicon_slot"), clan.crest);
    UIUtil::setUIText(content, "guild_name_text", LocaleManager::fromPlayer(clan.name));
    UIUtil::setUIText(content, "guild_members_amount",
                      LocaleManager::text("clan_members_amount", {{"val", clan.membercount}, {"max", memberLimit()}}));
    UIUtil::setUIText(content, "btn/txt",
                      LocaleManager::text(clan.privacy == ClanPrivacy::Open      ? "clan_join_btn"
                                          : clan.privacy == ClanPrivacy::Private ? "clan_ask_btn"
                                                                                 : "clan_closed_btn"));
}

// ---- joining

void ClanJoinUI::_joinClanConfirm(const ClanSummary& clan) {
    UIUtil::ConfirmationPanel(
        &_parent, LocaleManager::text("are_you_sure_header"),
        LocaleManager::text("clan_are_you_sure_join_body", {{"val", LocaleManager::fromPlayer(clan.name)}}),
        whileAlive(&_parent, [this, clan] { _joinClan(clan); }));
}

void ClanJoinUI::_joinClan(const ClanSummary& clan) {
    if (!canJoin(clan)) return;
    ClanManager& clans = *ClanManager::instance();
    const bool isOpen = clan.privacy == ClanPrivacy::Open;
    if (isOpen) _scrollArea->clear();
    const PromisePtr joined = isOpen ? clans.joinClan(clan.id) : clans.requestJoinClan(clan.id);
    SyncScreen::showUntil(joined);
    joined->done(whileAlive(&_parent, [this, clan, isOpen] {
        UIUtil::InfoPanel(
            &_parent, LocaleManager::fromPlayer(clan.name),
            isOpen ? LocaleManager::text("clan_join_succeeded", {{"val", LocaleManager::fromPlayer(clan.name)}})
                   : LocaleManager::text("clan_join_request_sent"));
    }));
    joined->fail(whileAlive(&_parent, [this, isOpen] {
        UIUtil::InfoPanelFormated(&_parent, "clan_failed_header", isOpen ? "clan_join_failed" : "clan_ask_failed");
        ClanManager::instance()->getSuggestedClans(0);
    }));
}

} // namespace ZOL
