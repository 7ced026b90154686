#include "app/Game.h"
#include "app/joints/Joints.h"
#include "defs/CommonDefs.h"
#include "hub/HubChat.h"
#include "platform/movie/StageHost.h"
#include "player/UserManager.h"
#include "social/ChatManager.h"
#include "social/ClanManager.h"
#include "social/FriendsManager.h"
#include "social/MailManager.h"
#include "social/Profanity.h"
#include "social/screens/ChatScreen.h"
#include "social/screens/PlayerInfoScreen.h"
#include "ui/BadWords.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <ranges>

namespace ZOL::Joints {

using ZolCore::Clan::ClanManager;

namespace {

// Of the channel that the player has used last.
std::optional<HubChat::Message> newestMessage() {
    constexpr std::size_t kMostLetters = 48; // more would be shrunk into the line
    const auto messages = ChatManager::instance()->getChatMessages(ChatManager::instance()->getLastChannel());
    if (!messages) return std::nullopt;
    for (const ChatMessagePtr& message : *messages | std::views::reverse)
        if (!message->isSystemMessage)
            return HubChat::Message{LocaleManager::fromPlayer(message->name),
                                    UIUtil::getClampedString(LocaleManager::fromPlayer(message->msg), kMostLetters)};
    return std::nullopt;
}

} // namespace

void fillSocial() {
    Game::makeManagers.add([](ClientCore::Globals& globals) {
        ChatManager* chat = globals.createSingleton<ChatManager>();
        chat->onLastChannelUpdated.add([chat] { HubChat::onMessage(chat->hasUnread()); });
        globals.createSingleton<FriendsManager>();
        globals.createSingleton<MailManager>();
        ClanManager* clans = globals.createSingleton<ClanManager>();
        clans->onClanChanged.add([] { // its name stands below the player's, and the line of chat may lead to it now
            if (auto* bar = MainHudTopWrapper::instance()) bar->refreshAvatar();
            HubChat::onMessage(false);
        });
        globals.createSingleton<Profanity>();
    });
    Game::updateModes.add([](float dt) {
        if (!CommonDefs::instance()) return; // the game starts over
        ChatManager::instance()->onUpdate(dt);
        ClanManager::instance()->onUpdate(dt);
    });
    hideBadWords = [](const std::string& text) {
        const Profanity* words = Profanity::instance(); // none when the game starts over
        return words ? words->filterBadWords(text) : text;
    };
    ChatManager::onBanned = [told = std::weak_ptr<PopupScreen>()](const std::string& reason) mutable {
        if (!told.expired()) return; // he has gone on writing, and each of those lines is refused, too
        // The Return key would send the refused line again.
        ScreenManager::instance()->mainClip()->stage()->setFocus(nullptr);
        told = PopupScreen::showMessage(LocaleManager::text("banned_chat_header"), LocaleManager::text(reason), {},
                                        PopupScreen::kShowOKButton);
    };
    HubChat::newest = newestMessage;
    HubChat::usualTab = [] {
        return UserManager::user->clanID.empty() ? HubChat::SocialTab::Local : HubChat::SocialTab::Guild;
    };
    HubChat::open = [](HubChat::SocialTab tab, BaseScreen& parent, HubScreen&) {
        ChatScreen::factory(tab, &parent);
        return true;
    };
    HubChat::switchTo = ChatScreen::TrySetToSocialTab;
    HubChat::close = ChatScreen::TryCloseChatScreen;
    MainHudTopWrapper::clanName = [] {
        const auto& clan = ClanManager::instance()->currentClanInfo;
        return clan ? LocaleManager::fromPlayer(clan->details.name) : std::string();
    };
    MainHudTopWrapper::openPlayerInfo = PlayerInfoScreen::factory;
}

} // namespace ZOL::Joints
