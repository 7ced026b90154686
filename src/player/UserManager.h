// The signed-in player: login, the account on this device and its links to outside identities, name, one-time flags.
#pragma once

#include "client/VexoSingleton.h"
#include "core/Joint.h"
#include "core/Listeners.h"
#include "core/Promise.h"
#include "defs/RewardSet.h"
#include "net/Gateway.h"
#include "net/UserSettings.h"
#include "player/User.h"

namespace ZOL {

class RewardContext;

class UserManager : public ClientCore::VexoSingleton<UserManager>, public UserSettings {
public:
    // Never null after the managers' start.
    inline static std::shared_ptr<User> user;
    static const std::shared_ptr<ShooterUser>& shUser() { return user->shUser; }
    static BattleCards& cards() { return *user->battleCards; }

    // ---- what the login needs from the application
    // The servers' addresses, after a change of the environment.
    inline static Joint<void()> initEnvironment{"UserManager.initEnvironment"};
    // "reqUpdateMsg", "url", "heading", "btnTitle"
    inline static Joint<void(const ASObject& reply)> onClientReqUpdate{"UserManager.onClientReqUpdate"};
    // The player's on the outside game service; empty: not signed in.
    inline static Joint<std::string()> gameServiceId{"UserManager.gameServiceId"};
    enum class AccountChoice { Current = 0, Linked = 1, Cancel = 2 };
    using OnAccountChoice = std::function<void(AccountChoice)>;
    // Asks once which of two accounts this device goes on with. Closing the question counts as Cancel.
    inline static Joint<void(const ObjectRef& current, const ObjectRef& linked, const OnAccountChoice& onChoice)>
        chooseAccount{"UserManager.chooseAccount",
                      [](const auto&, const auto&, const auto& onChoice) { onChoice(AccountChoice::Cancel); }};
    // After every login: the whole reply, and whether the account is new.
    inline static Joint<void(const ASObject& reply, bool isNew)> onLogin{"UserManager.onLogin"};

    // The server has counted something for the player's quests.
    inline static Joint<void(const ASObject& data)> onQuestData{"UserManager.onQuestData"};

    static constexpr const char* kPushDeviceTokenKey = "devTokenGCM"; // where the push token is stored
    static constexpr std::int32_t kPushPlatformID = 3;                // by which the server knows whom to push through

    void Init() override;
    void postInit(); // once the game data is there

    // ---- login. Resolved when the player is signed in. Where the server says no, the player reads why, and the
    // promise stays pending.
    PromisePtr login();

    // ---- links to outside identities. `clear` takes the identity away from another account.
    PromisePtr connectFacebook(bool clear);
    void disconnectFacebook();
    bool _hasFBAccount() const;
    bool _hasLocalAccount() const { return !_getLocalAccountUserID().empty(); }
    bool _hasLoginSecret() const { return !_getLoginSecret().empty(); }
    PromisePtr connectGoogle(const std::string& id, bool clear); // resolves with the reply, also with a refusal
    void disconnectGoogle();
    bool _hasGoogleccount() const;
    PromisePtr connectService(const std::string& service, const std::string& id, bool clear); // likewise
    void disconnectService(const std::string& service);
    void setLocalAccountFromFB(const std::string& userID, const std::string& fbID, const std::string& secret);
    void setLocalAccountFromGoogle(const std::string& userID, const std::string& googleID, const std::string& secret);

    // The accounts used on this device, in the environment in use.
    ArrayRef getUserAccountList() const { return _userAccountList; }
    bool addUserToAccountList(const std::string& userID); // false when it is there already
    void removeUserFromAccountList(const std::string& userID);

    // ---- names
    // Resolves with null when the name is free, else with other names; rejected when it can't be had at all.
    PromisePtr checkName(const std::string& name, bool getOptions);
    PromisePtr getUserIDByName(const std::string& name);
    // Rejected with other names, or with null.
    PromisePtr setName(const std::string& name);
    Listeners<const std::string&> onNameChanged;

    // A one-time flag; false when it was set before.
    bool setCookie(const std::string& cookie);
    inline static Joint<void(const std::string& cookie)> onCookieSet{"UserManager.onCookieSet"}; // the server has it

    // ---- team level
    static const TeamLevel* getTeamInfo();
    static TeamLevel::TeamLevelDisplayInfo getTeamDisplayInfo();

    // ---- rewards, without a call to the server: it has sent them, or it counts the same. `rewardContext`: what took
    // part and gains by it; null: nothing did.
    using TeamLevels = std::vector<const TeamLevel*>;
    static constexpr const char* kTeamLevelUpScreenID = "teamLevelUp"; // and the place among those reached at once
    void applyRewardSummary(const RewardSummary& rewardSummary, const RewardContext* rewardContext);
    // Leaves it to the caller to show the team levels reached, lowest first.
    void applyRewardSummary(const RewardSummary& rewardSummary, TeamLevels& levelUpsOut,
                            const RewardContext* rewardContext);
    // For fixed rewards, to which the team level adds its bonus. One with anything to be drawn is refused.
    void applyRewardSet(const RewardSet& rewards, const RewardContext* rewardContext);
    // A leaderboard's prize. `guidList` names what the server has made for it.
    void applyRewardSummaryGuidObj(const RewardSummary& rewardSummary, const ASObject* guidList,
                                   const RewardContext* rewardContext);
    // A fixed reward with the bonus of the team level that has this experience. None when something has to be drawn.
    static std::optional<RewardSummary> deterministicExpandRewardSet(const RewardSet& rewardSet, std::int64_t teamXP);
    // For previews: what the reward could bring the player, with all that may come out of its tables (amount −1).
    static RewardSet expandTestPossibleRewardAllTables(const RewardSet& rewardSet);
    void onTeamLevelUp(std::int32_t newLevel);
    // Villagers among the rewards, by their ids: they wait at the city's gate.
    inline static Joint<void(const ASObject& villagerData)> awardVillagers{"UserManager.awardVillagers"};
    // Tells the player of his new level.
    inline static Joint<void(const TeamLevel&, const std::string& popupID)> showTeamLevelUp{
        "UserManager.showTeamLevelUp"};

    // ---- items. `loop` is the mode in which it happens: "ca", "sh" or "cs". What can't be afforded is offered for
    // sale; a rejected promise and false mean that nothing has changed.
    PromisePtr purchaseItem(const std::string& itemNameFull, std::int32_t count, const std::string& loop);
    bool sellItems(const ASMap<std::string, std::int64_t>& items, const std::string& loop);
    // Uses them up for their rewards. `doServerSideOnly`: the record has changed already.
    bool consumeItemsBatch(const ObjectRef& items, bool doServerSideOnly, const std::string& loop);
    PromisePtr purchaseSoftCurrencyWithHard(std::int64_t softAmount, CurrencySet::CurrencyType softType);

    // For push notifications. Sent when it is a new one, after the login if need be.
    void setDeviceToken(const std::string& token);

    // The link of the social network that has opened the game; empty when none has.
    inline static std::string facebookAppLinkUrl;

    struct LaunchParams {
        std::string launchMissionID;
        bool overrideScreenLaunch = false;

        REFLECTED(LaunchParams);
    } launchParams;

private:
    void finishLogin(GatewayCall& call, const ObjectRef& reply, std::int64_t callStartTime, const DeferredPtr& done);
    void _onLoginSuccess(GatewayCall& call, const ObjectRef& reply, std::int64_t callStartTime,
                         const DeferredPtr& done);
    void chooseLinkedAccount(GatewayCall& call, const ObjectRef& reply, std::int64_t callStartTime,
                             const DeferredPtr& done);
    void _onFacebookConnect(const ASObject& reply, const DeferredPtr& done);
    PromisePtr connect(const std::string& command, CallArgs args, const char* idKey, const std::string& storedUnder);
    PromisePtr ask(const std::string& command, CallArgs args, std::function<void(const ASObject&, Deferred&)> onReply);

    std::string _getLocalAccountUserID() const;
    void _setLocalAccountUserID(const std::string& userID);
    std::string _getLoginSecret() const;
    std::string _buildLoginHash(const std::string& userID, const std::string& loginValue) const;
    std::string _buildServiceKey(const std::string& service) const { return _curEnvironment + '_' + service; }
    void _refreshUserAccountList();

    ArrayRef _userAccountList = ASArray::make();
    inline static std::string _pendingDeviceToken; // came before the login; outlives the game in progress
};

} // namespace ZOL
