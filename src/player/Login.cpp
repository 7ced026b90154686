/*
 * Logs this device's account in and builds the session from the reply. login sends the stored id
 * with a hash and details of the device, and _onLoginSuccess picks one way on: a message to the
 * player, another environment, a choice between two accounts, or finishLogin. Changing the
 * environment or the account starts login again and ties the new promise to the first one.
 * finishLogin sets the clock, session and environment values before it loads the player, and tells
 * onLogin last. The user id, login secret and push token are kept in Preferences between runs.
 */
#include "client/DeviceSettings.h"
#include "client/Devices.h"
#include "client/Shell.h"
#include "client/Util.h"
#include "core/Digest.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "core/WhileAlive.h"
#include "net/ServerClock.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Preferences.h"
#include "player/AnalyticsManager.h"
#include "player/Social.h"
#include "player/StatTracker.h"
#include "player/UserManager.h"

namespace ZOL {

namespace Preferences = engine::Preferences;

DESCRIBE(UserManager::LaunchParams, FIELD(launchMissionID), FIELD(overrideScreenLaunch));

// The user object exists from here on but has no data until finishLogin calls initData, so a user
// that is not null does not mean a player who is logged in. postInit relies on it being there.
void UserManager::Init() {
    user = std::make_shared<User>();
    getCurrentEnvironment();
    _refreshUserAccountList();
}

void UserManager::postInit() {
    user->postInit();
    Gateway::instance()->addExtraCallDelegate(Gateway::kExtraCall_QuestData, [](const ASObject* data) {
        if (data) onQuestData(*data);
    });
}

// ---- the account on this device

std::string UserManager::_getLocalAccountUserID() const { return Preferences::getText(_userIDKey); }

void UserManager::_setLocalAccountUserID(const std::string& userID) {
    Preferences::set(_userIDKey, userID);
    addUserToAccountList(userID);
    // Saved last, after the account list has been updated too.
    Preferences::save();
}

std::string UserManager::_getLoginSecret() const { return Preferences::getText(_loginSecret); }

// Proves that this device owns the account. Without a secret there is none yet: the server makes one.
std::string UserManager::_buildLoginHash(const std::string& userID, const std::string& loginValue) const {
    // login must send the same loginValue beside the hash, or the server could not work out the
    // same one. The order of the three parts matters for the same reason.
    const std::string secret = _getLoginSecret();
    return secret.empty() ? "" : QuenCore::Util::MD5Hash(userID + secret + loginValue);
}

// ---- login

PromisePtr UserManager::login() {
    // Passed on through each step of the login, so the first caller waits on one promise even when
    // login runs again in between.
    const DeferredPtr done = Deferred::create();
    const std::string userID = _getLocalAccountUserID();
    // The time makes the hash differ from one login to the next.
    const std::string loginValue = std::to_string(Date::currentTimeMillis());
    const auto token = socialNetwork().currentAccessToken();
    const std::string gameServiceId = UserManager::gameServiceId();
    // A service the player does not use is sent as null, not as an empty text.
    const ObjectRef extraInfo = ASObject::make({{"gameservice", gameServiceId.empty() ? Value() : gameServiceId},
                                                {"gameservice_type", "googleplay"},
                                                {"facebook", token ? Value(token->userId) : Value()},
                                                {"fb_access_token", token ? Value(token->text) : Value()},
                                                {"entry", "standard"}});
    // The variable holds JSON as text; it is decoded so that it travels as part of extraInfo, and
    // left out when it is not set.
    if (const Value& flags = KVR::envVars().get("build_flags"); flags.isText())
        extraInfo->put("build_flags", Json::decode(flags.text()));

    const std::int64_t start = ClientCore::Util::getTimeMS();
    Gateway::instance()->call("user/login",
                              {{"userID", userID},
                               {"extensions", DeviceSettings::getTextureExtensions()},
                               {"profileSettings", Json::encode(DeviceSettings::getProfileSettings())},
                               {"loginHash", _buildLoginHash(userID, loginValue)},
                               {"loginValue", loginValue},
                               {"locale", getLanguage()},
                               {"extraInfo", extraInfo}},
                              [=, this](GatewayCall& call, const Value& result) {
                                  _onLoginSuccess(call, result.as<ObjectRef>(), start, done);
                              });
    return done;
}

// The first key that matches decides, so a ban wins over everything else in the reply. The ban,
// "reqUpdateMsg" and "fail" branches hand over to a message or handler and do not settle the
// promise.
void UserManager::_onLoginSuccess(GatewayCall& call, const ObjectRef& reply, std::int64_t callStartTime,
                                  const DeferredPtr& done) {
    if (!reply) throw FormatError("the login's reply is no object");
    const auto text = [&](const char* key) { return reply->get(key).ToString(); };
    if (reply->hasOwnProperty("ban")) {
        Shell::onFatalError({.message = text("ban"), .showRestart = true, .title = Shell::text("banned")});
    } else if (reply->hasOwnProperty("environment")) {
        // The environment is switched completely before login runs again, because login reads the
        // stored account afresh.
        KVR::envVars().put("kEnvironment", text("environment"));
        changeCurrentEnvironment(text("environment"));
        _refreshUserAccountList();
        initEnvironment();
        login()->done([done] { done->resolve(); })->fail([done] { done->reject(); });
    } else if (reply->hasOwnProperty("reqUpdateMsg")) {
        onClientReqUpdate(*reply);
    } else if (reply->hasOwnProperty("fail")) {
        Shell::onFatalError({.message = text("fail"), .showRestart = true});
    } else if (reply->get("linkedAccount").isObject()) {
        chooseLinkedAccount(call, reply, callStartTime, done);
    } else {
        finishLogin(call, reply, callStartTime, done);
    }
}

// The player answers later, when the network callback may long be over. So the lambda holds the
// reply by reference count and the call through shared_from_this; finishLogin still needs the
// call's server time.
void UserManager::chooseLinkedAccount(GatewayCall& call, const ObjectRef& reply, std::int64_t callStartTime,
                                      const DeferredPtr& done) {
    const ObjectRef linked = reply->get("linkedAccount").as<ObjectRef>();
    using Choice = AccountChoice;
    chooseAccount(reply->get("userDetails").as<ObjectRef>(), linked,
                  [=, this, kept = call.shared_from_this()](Choice choice) {
                      if (choice == Choice::Linked) {
                          const auto token = socialNetwork().currentAccessToken();
                          // The linked account takes the place of the local one, and the reply at
                          // hand belongs to the other account, so a new login is needed. The
                          // Facebook id is empty when there is no token by then.
                          setLocalAccountFromFB(linked->get("user").ToString(), token ? token->userId : "",
                                                linked->get("secret").ToString());
                          login()
                              ->done([=, this] {
                                  // Connects only once the new login is through, and before the
                                  // first caller is told.
                                  connectFacebook(true);
                                  done->resolve();
                              })
                              ->fail([done] { done->reject(); });
                          return;
                      }
                      // Without this _onLoginSuccess would take the same branch and ask the player
                      // again.
                      reply->delete_("linkedAccount");
                      _onLoginSuccess(*kept, reply, callStartTime, done);
                      // A choice that is neither Linked nor Current goes on with the login but
                      // connects nothing.
                      if (choice == Choice::Current) connectFacebook(true);
                  });
}

void UserManager::finishLogin(GatewayCall& call, const ObjectRef& reply, std::int64_t callStartTime,
                              const DeferredPtr& done) {
    const ASObject& r = *reply;
    // Checked before anything is changed, so such a reply leaves the former session's values as
    // they were.
    if (!r.get("userDetails").isObject()) throw KeyNotFoundError("the login's reply has no \"userDetails\"");
    // The reply names a user ID only for a new account; otherwise the stored one holds.
    StatTracker::setUserId(r.get("userID").isText() ? r.get("userID").ToString() : _getLocalAccountUserID());
    Gateway& gateway = *Gateway::instance();
    // realTime counts seconds, so 12.5 becomes 12500 to match the start time in milliseconds.
    const auto latency = std::int64_t(engine::Clock::realTime() * 1000) - callStartTime;
    ServerClock::setServerTime(call.serverTime, latency);
    // Without a "sessionID" the id is set to an empty text, whereas a missing "dataSet" leaves the
    // gateway's value alone.
    gateway.setGameSessionID(r.get("sessionID").isText() ? r.get("sessionID").ToString() : "");
    if (r.hasOwnProperty("dataSet")) gateway.setDataSet(r.getInteger("dataSet", 0));
    ASObject& environment = KVR::envVars();
    // Null is stored on purpose when the text is missing: it overwrites what an earlier login may
    // have left under that key.
    const auto textOrNull = [&r](const char* key) { return r.get(key).isText() ? r.get(key) : Value(); };
    environment.put("tocpath", textOrNull("tocPath"));
    environment.put("toc", textOrNull("toc"));
    environment.put("platform", r.get("platform"));
    DeviceSettings::deviceCategory = textOrNull("quality").ToString(); // none when the server names none
    Log::Info("Login platform is: " + r.get("platform").ToString());
    // The server's "params" are copied after this and may overwrite the keys set above, such as
    // "toc" or "platform".
    if (r.get("params").isObject())
        for (const auto& [key, value] : *r.get("params").object()) environment.put(key, value);

    // The next login builds its hash from this secret. It is set before _setLocalAccountUserID,
    // whose save then covers both for a new account. A reply without one keeps the stored secret.
    if (r.get("user").isObject() && r.get("user").object()->get("loginSecret").isText())
        Preferences::set(_loginSecret, std::string(r.get("user").object()->get("loginSecret").text()));
    user->initData(reply);
    // Must follow initData, which fills in the user that the id is read from.
    gateway.setUserID(user->userID());

    const bool isNew = r.get("userID").isText();
    if (isNew) {
        _setLocalAccountUserID(r.get("userID").ToString());
        Log::Info("Created new user account ID: '" + r.get("userID").ToString() + "'");
    } else {
        Log::Info("Logged in user ID: '" + _getLocalAccountUserID() + "'");
    }
    AnalyticsManager::onUserIDLoad(isNew);
    // The id is known now, so a token that came too early can be sent. exchange empties the field
    // before the call; clearing it afterwards could wipe a token that setDeviceToken had put back.
    if (!_pendingDeviceToken.empty()) setDeviceToken(std::exchange(_pendingDeviceToken, {}));
    // Listeners of onLogin run before those who wait for the promise.
    onLogin(r, isNew);
    done->resolve();
}

// Sends the push token to the server unless it is the one already stored. The former token goes
// along as "ptoken".
void UserManager::setDeviceToken(const std::string& token) {
    if (token.empty()) return;
    const std::string former = Preferences::getText(kPushDeviceTokenKey);
    if (former == token) return;
    // Before the login there is no id to register it for. Only the latest token is kept, and
    // finishLogin sends it.
    if (!user || user->userID().empty()) {
        _pendingDeviceToken = token;
        return;
    }
    Gateway::instance()->callBackground(
        "user/setDeviceToken",
        {{"userID", user->userID()}, {"type", kPushPlatformID}, {"token", token}, {"ptoken", former}},
        [](GatewayCall& call, const Value& result) {
            // Stored only after the server's "ok", so a call that failed is repeated when the same
            // token is set again.
            if (result.isObject() && result.object()->get("ret") == Value("ok"))
                Preferences::set(kPushDeviceTokenKey, call.getArgSlow("token").ToString());
        },
        [](GatewayCall&, const Value& result) { Log::Info(result); });
}

} // namespace ZOL
