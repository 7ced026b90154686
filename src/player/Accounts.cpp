#include "client/Devices.h"
#include "client/Shell.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "platform/engine/Preferences.h"
#include "player/Social.h"
#include "player/UserManager.h"

namespace ZOL {

namespace Preferences = engine::Preferences;

device::SocialNetwork& socialNetwork() {
    static device::SocialNetwork network(ClientCore::mainThread());
    return network;
}

// ---- accounts used on this device

void UserManager::_refreshUserAccountList() {
    _userAccountList = ASArray::make();
    if (!Preferences::has(_accountListKey)) return;
    try {
        const Value list = Json::decode(Preferences::getText(_accountListKey));
        if (list.isArray()) _userAccountList = list.as<ArrayRef>();
    } catch (const Error& error) {
        Log::Error("the list of accounts is damaged: " + error.text());
    }
}

bool UserManager::addUserToAccountList(const std::string& userID) {
    if (_userAccountList->contains(userID)) return false;
    _userAccountList->push(userID);
    Preferences::set(_accountListKey, Json::encode(_userAccountList));
    return true;
}

void UserManager::removeUserFromAccountList(const std::string& userID) {
    if (_userAccountList->remove(userID)) Preferences::set(_accountListKey, Json::encode(_userAccountList));
}

void UserManager::setLocalAccountFromFB(const std::string& userID, const std::string& fbID, const std::string& secret) {
    Log::Info("changing account to: " + userID);
    _setLocalAccountUserID(userID);
    Preferences::set(_facebookKey, fbID);
    Preferences::set(_loginSecret, secret);
    Preferences::save();
}

void UserManager::setLocalAccountFromGoogle(const std::string& userID, const std::string& googleID,
                                            const std::string& secret) {
    Log::Info("changing account to: " + userID);
    _setLocalAccountUserID(userID);
    Preferences::set(_googleKey, googleID);
    Preferences::set(_loginSecret, secret);
    Preferences::save();
}

// ---- social network

PromisePtr UserManager::connectFacebook(bool clear) {
    const DeferredPtr done = Deferred::create();
    const auto token = socialNetwork().currentAccessToken();
    if (!token) return done->reject();
    Gateway::instance()->callAsUser(
        "user/connectFacebook",
        {{"facebookID", token->userId},
         {"clearExisting", clear},
         {"fb_access_token", token->text}}, // an id alone proves nothing
        [=, this](GatewayCall&, const Value& reply) {
            if (reply.isObject())
                _onFacebookConnect(*reply.object(), done);
            else
                done->reject();
        },
        [=](GatewayCall&, const Value&) { done->reject(); });
    return done;
}

void UserManager::_onFacebookConnect(const ASObject& reply, const DeferredPtr& done) {
    if (!reply.hasOwnProperty("fail")) {
        Preferences::set(_facebookKey, reply.get("facebookID").ToString());
        done->resolve();
        return;
    }
    if (reply.get("fail") != Value("existing_account") || !reply.get("remoteAccount").isObject()) {
        done->reject();
        return;
    }
    const ObjectRef other = reply.get("remoteAccount").as<ObjectRef>();
    chooseAccount(reply.get("currentAccount").as<ObjectRef>(), other, [=, this](AccountChoice choice) {
        if (choice == AccountChoice::Cancel) {
            done->reject();
        } else if (choice == AccountChoice::Linked) {
            const auto token = socialNetwork().currentAccessToken();
            setLocalAccountFromFB(other->get("user").ToString(), token ? token->userId : "",
                                  other->get("secret").ToString());
            Shell::resetGame();
        } else {
            connectFacebook(true)->done([done] { done->resolve(); })->fail([done] { done->reject(); });
        }
    });
}

void UserManager::disconnectFacebook() {
    if (!_hasFBAccount()) return;
    Gateway::instance()->callAsUser("user/logoutFacebook", {{"facebookID", Preferences::getText(_facebookKey)}});
    Preferences::remove(_facebookKey);
}

bool UserManager::_hasFBAccount() const { return !Preferences::getText(_facebookKey).empty(); }
bool UserManager::_hasGoogleccount() const { return !Preferences::getText(_googleKey).empty(); }

// ---- others

PromisePtr UserManager::connect(const std::string& command, CallArgs args, const char* idKey,
                                const std::string& storedUnder) {
    return ask(command, std::move(args), [=](const ASObject& reply, Deferred& done) {
        if (!reply.hasOwnProperty("fail")) Preferences::set(storedUnder, reply.get(idKey).ToString());
        done.resolve(Value(reply.shallowClone()));
    });
}

PromisePtr UserManager::connectGoogle(const std::string& id, bool clear) {
    return connect("user/connectGoogle", {{"googleID", id}, {"clearExisting", clear}}, "googleID", _googleKey);
}

void UserManager::disconnectGoogle() {
    Gateway::instance()->callAsUser("user/logoutGoogle", {});
    Preferences::remove(_googleKey);
}

PromisePtr UserManager::connectService(const std::string& service, const std::string& id, bool clear) {
    return connect("user/connectService", {{"service", service}, {"serviceID", id}, {"clearExisting", clear}},
                   "serviceID", _buildServiceKey(service));
}

void UserManager::disconnectService(const std::string& service) {
    Gateway::instance()->callAsUser("user/logoutService", {{"service", service}});
    Preferences::remove(_buildServiceKey(service));
}

} // namespace ZOL
