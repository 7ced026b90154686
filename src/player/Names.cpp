/*
 * Asks the server about player names and changes them, sets cookies, and reads the team level. The
 * name calls go through ask, which turns a reply into a promise. setName changes the local user
 * only once the server agrees, while setCookie changes it at once and reports later. The team
 * getters give empty values while settings or player are missing.
 */
#include "core/Log.h"
#include "defs/CommonDefs.h"
#include "player/UserManager.h"

namespace ZOL {

namespace {

// Compared with the reply's "reason": only this refusal passes on the "options".
const Value kUnavailable("name unavailable");

// Null, with a warning, before there are settings and a player.
std::shared_ptr<CommonDefs> settingsOfUser() {
    // The shared pointer keeps the settings alive while the caller reads from them.
    std::shared_ptr<CommonDefs> defs = CommonDefs::instance();
    if (UserManager::user && defs) return defs;
    Log::Warn("Trying to grab user basic info wile not available");
    return nullptr;
}

} // namespace

// onReply gets object replies only and must settle the Deferred on every path, as ask does nothing
// after calling it. Any other reply, or a failed call, rejects with null.
PromisePtr UserManager::ask(const std::string& command, CallArgs args,
                            std::function<void(const ASObject&, Deferred&)> onReply) {
    const DeferredPtr done = Deferred::create();
    Gateway::instance()->callAsUser(
        command, std::move(args),
        [=](GatewayCall&, const Value& reply) {
            if (reply.isObject())
                onReply(*reply.object(), *done);
            else
                done->reject(Value());
        },
        [=](GatewayCall&, const Value&) { done->reject(Value()); });
    return done;
}

PromisePtr UserManager::checkName(const std::string& name, bool getOptions) {
    // A free name resolves with null and a taken one with the "options", so callers must look at
    // the value. Other refusals reject.
    return ask("user/checkUniqueName", {{"name", name}, {"getOptions", getOptions}},
               [](const ASObject& reply, Deferred& done) {
                   if (reply.get("res") == Value("ok"))
                       done.resolve(Value());
                   else if (reply.get("reason") == kUnavailable)
                       done.resolve(reply.get("options"));
                   else
                       done.reject();
               });
}

PromisePtr UserManager::getUserIDByName(const std::string& name) {
    return ask("user/getUserIDByName", {{"name", name}}, [](const ASObject& reply, Deferred& done) {
        if (reply.get("res") == Value("ok"))
            done.resolve(reply.get("userID"));
        else
            done.reject();
    });
}

PromisePtr UserManager::setName(const std::string& name) {
    return ask("user/setName", {{"name", name}}, [this](const ASObject& reply, Deferred& done) {
        if (reply.get("res") == Value("ok")) {
            // Takes the name from the reply, not the argument, and sets it before onNameChanged so
            // that listeners find it in place.
            user->name = reply.get("name").ToString();
            onNameChanged(user->name);
            done.resolve();
        } else {
            // Unlike in checkName, a taken name rejects here, with the "options" as the reason.
            done.reject(reply.get("reason") == kUnavailable ? reply.get("options") : Value());
        }
    });
}

bool UserManager::setCookie(const std::string& cookie) {
    if (user->hasCookie(cookie)) return false;
    // Added before the server answers, so a second call with the same cookie returns false and
    // sends nothing. True means newly added here; onCookieSet follows with the reply.
    user->addCookie(cookie);
    Gateway::instance()->callAsUser("user/setCookie", {{"cookie", cookie}},
                                    [cookie](GatewayCall&, const Value&) { onCookieSet(cookie); });
    return true;
}

const TeamLevel* UserManager::getTeamInfo() {
    // Shared stand-by level, so the result is never null and callers need no check. It belongs to
    // this function or the settings' side, not to the caller.
    static const TeamLevel none;
    const std::shared_ptr<CommonDefs> defs = settingsOfUser();
    const TeamLevel* level = defs ? user->getTeamLevel() : nullptr;
    return level ? level : &none;
}

TeamLevel::TeamLevelDisplayInfo UserManager::getTeamDisplayInfo() {
    const std::shared_ptr<CommonDefs> defs = settingsOfUser();
    if (!defs) return {};
    // Worked out from the team XP and the list of levels, not from the level that getTeamInfo
    // returns.
    return TeamLevel::getTeamLevelDisplayInfo(user->teamXP(), defs->teamLevels);
}

} // namespace ZOL
