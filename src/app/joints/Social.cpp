#include "app/Game.h"
#include "app/joints/Joints.h"
#include "hub/HubChat.h"
#include "net/UserManager.h"
#include "social/FriendsManager.h"
#include "social/Profanity.h"
#include "ui/MainHudTopWrapper.h"

namespace ZOL::Joints {

void fillSocial() {
    Game::makeManagers.add([](ClientCore::Globals& globals) {
        globals.createSingleton<FriendsManager>();
        globals.createSingleton<Profanity>();
    });
    leaveOut(HubChat::newest);
    HubChat::usualTab = [] {
        return UserManager::user->clanID.empty() ? HubChat::SocialTab::Local : HubChat::SocialTab::Guild;
    };
    HubChat::open = [](auto, BaseScreen&, HubScreen&) {
        tellNotOpen();
        return false;
    };
    leaveOut(HubChat::switchTo);
    leaveOut(HubChat::close);
    leaveOut(MainHudTopWrapper::clanName);
    MainHudTopWrapper::openPlayerInfo = [](const auto&...) { tellNotOpen(); };
}

} // namespace ZOL::Joints
