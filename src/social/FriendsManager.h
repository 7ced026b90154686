// The player's friends: the login brings them, and he adds others by their names.
#pragma once

#include "client/VexoSingleton.h"
#include "core/ASMap.h"
#include "core/Promise.h"
#include "core/Reflected.h"

#include <string>

namespace ZOL {

using namespace QuenCore;

class FriendsManager : public ClientCore::VexoSingleton<FriendsManager> {
public:
    struct Friend {
        std::string name, user; // the second one is the id

        REFLECTED(Friend);
    };
    ASMap<std::string, Friend> friends; // by user id

    void setFriendInfo(const ASArray& friendArray);
    const Friend* getFriendByName(std::string_view name) const; // null when there is none
    // Resolves with the friend's user id; rejected with the reason.
    PromisePtr addFriendByName(const std::string& name);

private:
    void add(const Value& friendData);
};

} // namespace ZOL
