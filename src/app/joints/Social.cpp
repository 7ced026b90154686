#include "app/Game.h"
#include "app/joints/Joints.h"
#include "defs/CommonDefs.h"
#include "hub/HubChat.h"
#include "net/UserManager.h"
#include "social/ChatManager.h"
#include "social/ClanManager.h"
#include "social/FriendsManager.h"
#include "social/Profanity.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/PopupScreen.h"

#include <ranges>

namespace ZOL::Joints {

using ZolCore::Clan::ClanManager;

namespace {

// Of the channel that the player has used last.
std::optional<HubChat::Message> newestMessage() {
    const auto messages = ChatManager::instance()->getChatMessages(ChatManager::instance()->getLastChannel());
    if (!messages) return std::nullopt;
    for (const ChatMessagePtr& message : *messages | std::views::reverse)
        if (!message->isSystemMessage)
            return HubChat::Message{LocaleManager::fromPlayer(message->name),
                                    Profanity::instance()->filterBadWords(LocaleManager::fromPlayer(message->msg))};
    return std::nullopt;
}

} // namespace

void fillSocial() {
    Game::makeManagers.add([](ClientCore::Globals& globals) {
        globals.createSingleton<ChatManager>();
        globals.createSingleton<FriendsManager>();
        globals.createSingleton<ClanManager>();
        globals.createSingleton<Profanity>();
    });
    Game::updateModes.add([](float dt) {
        if (!CommonDefs::instance()) return; // the game starts over
        ChatManager::instance()->onUpdate(dt);
        ClanManager::instance()->onUpdate(dt);
    });
    ChatManager::onBanned = [](const std::string& reason) {
        PopupScreen::showMessage(LocaleManager::text("banned_chat_header"), reason, {}, PopupScreen::kShowOKButton);
    };
    HubChat::newest = newestMessage;
    HubChat::usualTab = [] {
        return UserManager::user->clanID.empty() ? HubChat::SocialTab::Local : HubChat::SocialTab::Guild;
    };
    HubChat::open = [](auto, BaseScreen&, HubScreen&) {
        tellNotOpen();
        return false;
    };
    leaveOut(HubChat::switchTo);
    leaveOut(HubChat::close);
    MainHudTopWrapper::clanName = [] {
        const auto& clan = ClanManager::instance()->currentClanInfo;
        return clan ? LocaleManager::fromPlayer(clan->details.name) : std::string();
    };
    MainHudTopWrapper::openPlayerInfo = [](const auto&...) { tellNotOpen(); };
}

} // namespace ZOL::Joints
