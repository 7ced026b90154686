#include "localserver/Gateway.h"

#include "core/Convert.h"
#include "core/Date.h"
#include "core/Digest.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "localserver/Form.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <optional>

namespace localserver {

using namespace QuenCore;

namespace {

constexpr std::int64_t kTenMinutes = 600'000;
constexpr std::chrono::seconds kLongestWait{25}; // for another player; clients give up after a minute
constexpr std::int32_t kMaxCalls = 50'000;       // a client sends all that it has queued at once
constexpr std::size_t kMaxSession = 8192;        // characters

ObjectRef sessionError(const char* text) { return ASObject::make({{"error", text}, {"session_error", 1}}); }

// These carry another player's id, or none.
bool namesSender(std::string_view command) {
    return command != "user/getpublicuserdetails" && command != "clan/getclaninfo" && !command.starts_with("logger/") &&
           !command.starts_with("stats/");
}

// They change the account, or everybody's maps. Those that need no session only report something.
bool isForDevelopers(std::string_view name, const Command& command) {
    const std::string lower = Strings::toLower(name);
    const auto isOf = [&](const char* group) { return lower.starts_with(group); };
    return command.needsSession && (isOf("debug/") || isOf("battle/debug") || isOf("battle/editor"));
}

} // namespace

struct Gateway::Request {
    struct Part {
        std::string command;
        Form arguments;
    };
    std::vector<Part> parts; // the single calls of a batch, or the request itself
    bool isBatch = false;
    bool mayWait = false;
    ObjectRef ids; // the client's new ids, confirmed
    std::map<std::string, std::deque<std::string>> newIds;
    std::string session; // empty: none
    mutable News news;

    bool read(const std::string& command, const Form& form); // false when it is malformed
    bool readCalls(const Value& list);                       // likewise
    void confirmIds(const ASObject& groups);
};

bool Gateway::Request::read(const std::string& command, const Form& form) {
    isBatch = command == "batch";
    if (!isBatch) {
        parts.push_back({command, form});
        return true;
    }
    const auto json = [&form](const char* name) {
        const auto found = form.find(name);
        return found == form.end() ? Value() : parseJson(found->second).value_or(Value());
    };
    if (!readCalls(json("calls"))) return false;
    if (const Value groups = json("guids"); groups.isObject()) confirmIds(*groups.object());
    return true;
}

bool Gateway::Request::readCalls(const Value& list) {
    if (!list.isArray() || list.array()->length() > kMaxCalls) return false;
    for (const Value& entry : *list.array()) {
        if (!entry.isObject()) return false;
        const ASObject& call = *entry.object();
        Form arguments;
        if (call.get("params").isObject()) {
            for (const auto& [name, values] : *call.get("params").object()) {
                const bool single = values.isArray() && values.array()->length() > 0;
                arguments[std::string(name)] = single ? values.array()->get(0).ToString() : values.ToString();
            }
        }
        parts.push_back({Strings::toLower(call.get("endpoint").ToString() + "/" + call.get("method").ToString()),
                         std::move(arguments)});
    }
    return true;
}

// The client's ids are adopted; unique items lose their mark.
void Gateway::Request::confirmIds(const ASObject& groups) {
    ids = ASObject::make();
    for (const auto& [type, group] : groups) {
        if (!group.isArray()) continue;
        for (const Value& id : *group.array()) {
            const std::string text = id.ToString();
            ids->put(text, text.starts_with("t_") ? text.substr(2) : text);
            newIds[std::string(type)].push_back(text);
        }
    }
}

Gateway::Gateway(Accounts& accounts, ContentStore& content, std::string sessionSecret)
    : server_{accounts, content, Leaderboards(accounts.database()), {accounts.database(), content}, {}, {}},
      sessionSecret_(std::move(sessionSecret)) {
    server_.referee = [this](const ASObject& report, const ExpectedBattle& expected,
                             const ZOLBattle::BattleResult* result) {
        return Referee(server_.content, server_.definitions()).faultIn(report, expected, result);
    };
}

void Gateway::setTemplate(const std::string& name) {
    server_.newAccounts = name + ".jsn";
    if (!server_.content.has("resets/" + server_.newAccounts)) throw ArgumentError("there is no template " + name);
}

void Gateway::believeAllBattles() { server_.referee = {}; }

void Gateway::openTestShop() { server_.hasTestShop = true; }
void Gateway::openToDevelopers() { server_.isForDevelopers = true; }

void Gateway::setMaintenance(std::string text) {
    const std::lock_guard lock(mutex_);
    maintenance_ = std::move(text);
}

void Gateway::letWait(bool isAllowed) {
    {
        const std::lock_guard lock(mutex_);
        isWaitingAllowed_ = isAllowed;
    }
    somethingHappened_.notify_all();
}

std::int64_t Gateway::now() { return lastNow_ = std::max(lastNow_, Date::currentTimeMillis()); }

std::string Gateway::answer(const std::string& command, const std::string& body) {
    const auto end = std::chrono::steady_clock::now() + kLongestWait;
    std::unique_lock lock(mutex_);
    for (bool isInTime = true;; isInTime = somethingHappened_.wait_until(lock, end) != std::cv_status::timeout) {
        try {
            const std::string text =
                Json::encode(reply(Strings::toLower(command), body, isInTime && isWaitingAllowed_));
            somethingHappened_.notify_all();
            return text;
        } catch (const NotYet&) { // what it has changed in the database is undone
        }
    }
}

bool Gateway::isSigned(const ASObject& session) const {
    std::string text;
    for (const char* key : {"userID", "session", "toc", "time", "tocpath"}) text += session.get(key).ToString();
    return equalInConstantTime(session.get("token").ToString(), Util::MD5Hash(text + sessionSecret_));
}

ObjectRef Gateway::reply(const std::string& command, const std::string& body, bool mayWait) {
    if (!maintenance_.empty()) return ASObject::make({{"error", maintenance_}, {"maintain", 1}});
    const auto form = parseForm(body);
    const bool hasSession = form && form->contains("session") && form->at("session").size() <= kMaxSession;
    const Value sessionValue = hasSession ? parseJson(form->at("session")).value_or(Value()) : Value();
    if (!sessionValue.isObject()) return sessionError("kErrorEmptySession");
    const ASObject& sender = *sessionValue.object();
    if (!isSigned(sender)) return sessionError("kErrorInvalidSig");

    const std::string digest = Util::toHex(Util::hmacSha256(command, body));
    if (const ObjectRef given = repeatedReply(digest)) return given;

    Request request;
    request.mayWait = mayWait;
    if (!request.read(command, *form)) return ASObject::make({{"error", "malformed batch"}});
    if (const char* error = findSession(request, sender)) return sessionError(error);
    ObjectRef answer = process(request);
    kept_[digest] = {now(), answer};
    return answer;
}

ObjectRef Gateway::repeatedReply(const std::string& digest) {
    // A client's clock may be ten minutes ahead: its requests count for twice as long.
    std::erase_if(kept_, [this](const auto& entry) { return entry.second.time + 2 * kTenMinutes < now(); });
    const auto seen = kept_.find(digest);
    if (seen == kept_.end()) return nullptr;
    ObjectRef reply = seen->second.reply;
    if (const ASArray* results = reply->get("results").array()) {
        for (const Value& result : *results) result.object()->put("serverTime", now());
    } else {
        reply->put("serverTime", now());
    }
    return reply;
}

const char* Gateway::findSession(Request& request, const ASObject& sender) {
    const std::string id = sender.get("session").ToString();
    const auto session = server_.sessions.find(id);
    if (session == server_.sessions.end()) {
        const bool needed = std::ranges::any_of(request.parts, [](const Request::Part& part) {
            const Command* known = findCommand(part.command);
            return known && known->needsSession;
        });
        if (!needed) return nullptr;
        return server_.replaced.contains(id) ? "kErrorSessionExpire" : "kErrorSessionInvalid";
    }
    std::int64_t time = 0;
    try {
        time = Convert::toInt64(sender.get("time"));
    } catch (const Error&) { // no number: as old as can be
    }
    const bool foreign = sender.get("userID").ToString() != session->second.account;
    // By the clock itself: once that was ahead, now() waits for it, and clients don't.
    const std::int64_t present = Date::currentTimeMillis();
    if (foreign || time < present - kTenMinutes || time > present + kTenMinutes) return "kErrorSessionInvalid";
    request.session = id;
    return nullptr;
}

ObjectRef Gateway::process(const Request& request) {
    ArrayRef results = ASArray::make();
    server_.newIds = request.newIds;
    const std::map<std::string, Session> before = server_.sessions;
    try {
        server_.accounts.database().transaction([&] {
            updateQuests(request); // what is done now counts for today's
            for (const Request::Part& part : request.parts) results->push(run(request, part.command, part.arguments));
            updateQuests(request);
            const auto found = server_.sessions.find(request.session);
            if (found != server_.sessions.end() && request.isBatch && now() >= found->second.storeValidUntil)
                request.news.add("storeData", storeOf(server_, found->second.account, found->second));
        });
    } catch (...) { // nothing of it has happened, and it comes again
        server_.sessions = before;
        throw;
    }
    if (!request.isBatch) return results->get(0).as<ObjectRef>();
    ObjectRef answer = ASObject::make({{"results", results}});
    if (request.ids) answer->put("guids", request.ids);
    if (request.news.messages->length() > 0) answer->put("messages", request.news.messages);
    if (request.news.extra->size() > 0) answer->put("extraCallData", request.news.extra);
    return answer;
}

void Gateway::updateQuests(const Request& request) {
    const auto found = server_.sessions.find(request.session);
    if (!request.isBatch || found == server_.sessions.end() || now() < found->second.questsValidUntil) return;
    Call call(server_, &found->second, {});
    localserver::updateQuests(call);
    for (const auto& [type, data] : *call.news.extra) request.news.add(type, data.as<ObjectRef>());
}

ObjectRef Gateway::run(const Request& request, const std::string& command, const Form& arguments) {
    ObjectRef result = ASObject::make();
    try {
        const Command* known = findCommand(command);
        if (!known) throw BadRequest{"unknown command " + command};
        if (isForgotten(*known) && forgotten_.insert(Strings::toLower(command)).second)
            Log::Info(Json::encode(command + ": answered, but not recorded"));
        const auto found = server_.sessions.find(request.session); // a login of the same batch has ended it
        Session* session = found == server_.sessions.end() ? nullptr : &found->second;
        if (known->needsSession && !session) throw BadRequest{"the session has ended"};
        if (isForDevelopers(command, *known) && !server_.isForDevelopers)
            throw BadRequest{"this server isn't for developers"};
        const auto sender = arguments.find("userID");
        if (known->needsSession && namesSender(command) && sender != arguments.end() &&
            sender->second != session->account) {
            throw BadRequest{"the sender isn't who is logged in"};
        }
        Call call(server_, session, arguments, request.mayWait);
        // A refused call changes nothing; the others stand.
        server_.accounts.database().savepoint([&] { result->put("data", known->handle(call)); });
        for (const Value& message : *call.news.messages) request.news.messages->push(message);
        for (const auto& [type, data] : *call.news.extra) request.news.add(type, data.as<ObjectRef>());
    } catch (const BadRequest& wrong) {
        Log::Warn(Json::encode(command + ": " + wrong.text));
        result->put("error", wrong.text);
    } catch (const Refused& refusal) {
        Log::Warn(Json::encode(command + ": " + refusal.text));
        result->put("data", ASObject::make({{"fail", refusal.text}}));
    } catch (const Error& failure) {
        Log::Error(command + ": " + failure.text());
        if (!server_.accounts.database().isInTransaction()) throw; // what comes next would be kept, and come again
        result->put("error", "the server failed");
    }
    result->put("serverTime", now());
    return result;
}

} // namespace localserver
