#include "social/FriendsManager.h"

#include "core/ASArray.h"
#include "core/Reflect.h"
#include "player/UserManager.h"

namespace ZOL {

DESCRIBE(FriendsManager::Friend, FIELD(name), FIELD(user));

void FriendsManager::add(const Value& friendData) {
    if (!friendData.isObject()) return;
    Friend added;
    Json::reflectJson(*friendData.object(), added);
    const std::string id = added.user;
    friends.put(id, std::move(added));
}

void FriendsManager::setFriendInfo(const ASArray& friendArray) {
    for (const Value& friendData : friendArray) add(friendData);
}

const FriendsManager::Friend* FriendsManager::getFriendByName(std::string_view name) const {
    for (const auto& [id, known] : friends)
        if (known.name == name) return &known;
    return nullptr;
}

PromisePtr FriendsManager::addFriendByName(const std::string& name) {
    const DeferredPtr done = Deferred::create();
    if (getFriendByName(name)) return done->reject(Value("Friend already added"));
    Gateway::instance()->callAsUser(
        "friends/addFriendByName", {{"friendName", name}},
        [=, this](GatewayCall&, const Value& reply) {
            const Value result = reply.isObject() ? reply.object()->get("res") : Value();
            if (result != Value("ok") || !reply.object()->get("friend").isObject()) {
                done->reject(reply.isObject() ? reply.object()->get("reason") : Value());
                return;
            }
            add(reply.object()->get("friend"));
            done->resolve(reply.object()->get("friend").object()->get("user"));
        },
        [=](GatewayCall&, const Value&) { done->reject(); });
    return done;
}

} // namespace ZOL
