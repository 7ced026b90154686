#include "app/HubChat.h"
#include "app/joints/Joints.h"
#include "net/UserManager.h"
#include "ui/MainHudTopWrapper.h"

namespace ZOL::Joints {

void fillSocial() {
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
