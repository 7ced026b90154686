// The player's clan, and all that he can do about clans. Promises are settled when the state here has changed; the
// reason of a refusal is in the log.
#pragma once

#include "client/VexoSingleton.h"
#include "core/Listeners.h"
#include "core/Promise.h"
#include "net/GatewayCall.h"
#include "social/ClanInfo.h"

#include <functional>

namespace ZOL {
class ChatMessage;
}

namespace ZolCore::Clan {

class ClanManager : public ClientCore::VexoSingleton<ClanManager> {
public:
    void Init() override;
    void onUpdate(float dt);

    void initLogin(const ASObject& login); // the player's record, as it came

    PromisePtr createClan(const std::string& name, const std::string& desc, ClanPrivacy privacy,
                          const std::string& region, const std::string& crest);
    PromisePtr joinClan(const std::string& clanID);
    PromisePtr debugJoinClan(const std::string& clanName); // for the makers; asks where one must ask
    PromisePtr requestJoinClan(const std::string& clanID);
    PromisePtr leaveClan();
    PromisePtr answerJoinRequest(std::int64_t timestamp, bool isApproved); // the time of the request's message
    PromisePtr changeClanSettings(const std::string& newDesc, ClanPrivacy newPrivacy, const std::string& newRegion,
                                  const std::string& crest);
    PromisePtr promoteMember(const ClanMember& member) { return changeMember("clan/promoteMember", member); }
    PromisePtr demoteMember(const ClanMember& member) { return changeMember("clan/demoteMember", member); }
    PromisePtr kickMember(const ClanMember& member) { return changeMember("clan/kickMember", member); }
    // Any clan; null when it can't be had.
    void getClanInfo(const std::string& clanID, const std::function<void(const ClanInfoPtr&)>& onInfo);
    PromisePtr refreshClan(); // the player's own

    // Lists of clans come to all who listen.
    void searchClans(const std::string& searchString, std::int32_t page);
    void getSuggestedClans(std::int32_t page); // those of the last minute again
    Listeners<const ASObject&> onClanSearchReturned;

    ClanPermissions permissions() const; // the player's
    bool userHasClan() const { return currentClanInfo != nullptr; }
    Listeners<> onClanChanged; // he has another one, none any more, or something in it is new: whoever did it

    std::string currentClanID; // empty: he has none
    ClanInfoPtr currentClanInfo;
    ClanMemberPtr thisMember;
    std::vector<std::string> pendingJoinRequests; // clans that he has asked

private:
    using OnReply = std::function<void(const ObjectRef& reply, std::int64_t time)>; // the server's, ms
    PromisePtr send(const std::string& command, ZOL::CallArgs args, OnReply onSuccess);
    PromisePtr changeMember(const char* command, const ClanMember& member);
    void tellFound(const std::string& searchString, const ASObject& clans);
    void readRequests(const ASObject& reply); // those that nobody has answered yet
    void storeClanInfo(const ClanInfoPtr& clanInfo);
    void becomeMember(const ObjectRef& reply, std::int64_t time);
    void forgetClan();
    void onSystemMessage(const ZOL::ChatMessage& message);
    void followClan();

    std::string _lastSearch; // empty: suggestions
    ObjectRef _cachedSuggestedClans;
    std::int64_t _lastSuggestedClanSearch = 0; // ms
    std::int64_t _clanCacheTime = 0;           // ms; what has happened until then is in currentClanInfo
    std::int64_t _latestNews = 0;              // ms
    bool _isFollowing = false;                 // the answer is on its way
    float _pollTimer = 0;                      // s
};

} // namespace ZolCore::Clan
