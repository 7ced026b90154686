#include "social/screens/ChatScreen.h"

#include "core/Strings.h"
#include "hub/HubScreen.h"
#include "net/UserSettings.h"
#include "social/ClanManager.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(ChatScreen);

using ZolCore::Clan::ClanManager;

std::shared_ptr<ChatScreen> ChatScreen::factory(SocialTab startTab, BaseScreen* parent) {
    const auto screen = UIUtil::createScreen<ChatScreen>("UI/ChatScreen.swf:ChatScreen", true);
    if (startTab != screen->activeTab()) screen->setActiveTab(startTab);
    if (parent) parent->addChild(screen);
    return screen;
}

bool ChatScreen::TryCloseChatScreen() {
    ChatScreen* open = ScreenManager::instance()->getFirstScreen<ChatScreen>();
    if (open) open->destroyScreen();
    return open != nullptr;
}

bool ChatScreen::TrySetToSocialTab(SocialTab tab) {
    ChatScreen* open = ScreenManager::instance()->getFirstScreen<ChatScreen>();
    if (open) open->setActiveTab(tab);
    return open != nullptr;
}

void ChatScreen::onMovieLoaded() {
    keepMovie("UI/ComponentsForms_shared.swf");
    keepMovie("UI/ComponentsGlobal.swf"); // crests
    const auto makeTab = [this](const char* name, const char* label, const char* sign, UIUtil::Click click,
                                UIUtil::Click refuse = {}) {
        const MovieClipPtr clip = find(std::string("header/") + name);
        if (const auto icon = UIUtil::findUIElem<movie::MovieClip>(clip, "content/icon")) icon->gotoAndStop(sign);
        return UIUtil::createButton(clip, "", LocaleManager::text(label), std::move(click), std::move(refuse));
    };
    localTab = makeTab("tab_local", "chat_tab_local", "local", [this] { setActiveTab(SocialTab::Local); });
    guildTab = makeTab("tab_guild", "chat_tab_guild", "guild", [this] { setActiveTab(SocialTab::Guild); });
    inboxTab = makeTab("tab_inbox", "chat_tab_inbox", "inbox", {}, [this] { onUnfinishedFeature(); });
    inboxTab->setEnabled(false);
    _close = UIUtil::createButton(_movie, "header/close_btn", [this] { destroyScreen(); });
    UIUtil::setUIVisible(_movie, "header/add_btn", false);

    ClanManager::instance()->onClanChanged.add(this, &ChatScreen::onClanChanged);
    setActiveTab(SocialTab::Guild);
}

void ChatScreen::onDestroy() {
    _chatUI = nullptr;
    _clanJoinUI = nullptr;
    if (ClanManager* clans = ClanManager::instance()) // none when the game starts over
        clans->onClanChanged.remove(this, &ChatScreen::onClanChanged);
    if (HubScreen* hub = ScreenManager::instance()->getFirstScreen<HubScreen>()) hub->showHudChat();
}

// ---- tabs

void ChatScreen::setActiveTab(SocialTab tab) {
    if (tab == SocialTab::Inbox) return; // its button can't be pressed
    const ClanManager& clans = *ClanManager::instance();
    if (tab == SocialTab::Local)
        _showChannel("local_" + UserSettings::getLanguage(), false);
    else if (clans.userHasClan())
        _showChannel(Strings::toLower(clans.currentClanID), true);
    else
        _showClanJoinUI();
    localTab->setSelected(tab == SocialTab::Local);
    guildTab->setSelected(tab == SocialTab::Guild);
    _activeTab = tab;
}

void ChatScreen::_showChannel(const std::string& channel, bool isClanChannel) {
    if (!_chatVisible) _movie->gotoAndStop("chat");
    if (!_chatUI) _chatUI = std::make_unique<ChatUI>(*this, find("chat"));
    _chatUI->init(channel, isClanChannel);
    _chatVisible = true;
}

void ChatScreen::_showClanJoinUI() {
    _chatVisible = false;
    _movie->gotoAndStop("join");
    if (_chatUI) _chatUI->leave();
    if (!_clanJoinUI) _clanJoinUI = std::make_unique<ClanJoinUI>(*this, find("guild_join"));
    _clanJoinUI->init();
}

// Somebody has come, gone or risen; perhaps the player himself, whatever he was doing here.
void ChatScreen::onClanChanged() {
    if (_activeTab != SocialTab::Guild) return;
    if (ClanManager::instance()->userHasClan() == _chatVisible) {
        if (_chatVisible) _chatUI->onClanChanged();
        return;
    }
    destroyChildren(); // they are about that clan, or about finding one
    setActiveTab(_activeTab);
}

void ChatScreen::onUpdate(float dt) {
    if (_chatVisible)
        _chatUI->onUpdate(dt);
    else if (_clanJoinUI)
        _clanJoinUI->onUpdate(dt);
}

void ChatScreen::onNavFocusAdded() {
    MainHudTopWrapper::show(*this, HubLoop::Global, {.backButton = false, .mode = MainHudTopWrapper::Mode::SUB_LRG});
}

} // namespace ZOL
