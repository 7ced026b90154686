#include "localserver/Commands.h"

#include "core/Convert.h"
#include "core/Digest.h"
#include "core/Errors.h"
#include "core/FunctionRef.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Seeds.h"
#include "core/Strings.h"
#include "core/Utf.h"
#include "localserver/Definitions.h"
#include "localserver/ErrorReports.h"
#include "net/ServerKeys.h"

#include <algorithm>
#include <random>

namespace localserver {

using namespace QuenCore;

namespace {

constexpr std::size_t kLongestName = 128;

Value plainOk(Call&) { return ok(); }
Value yes(Call&) { return true; }
Value printError(Call& call) {
    Log::Warn("a client reports: " + Json::encode(Utf::cut(call.text("message"), 1000))); // control characters escaped
    keepReport(call);
    return ok();
}
Value notAvailable(Call&) { return ASObject::make({{"res", "fail"}, {"reason", "not available"}}); }

// Answers that never change. What is none of these isn't recorded yet: it is answered "ok" and forgotten.
const std::vector<Command> fixedAnswers = {
    {"chat/createchannel", true, notAvailable},
    {"friends/*", true, notAvailable},
    {"mail/getmessagecontent", true, notAvailable},
    {"mail/getmessages", true,
     [](Call&) -> Value {
         return ASObject::make({{"res", "ok"}, {"messages", ASArray::make()}});
     }},
    {"mail/markmessagesread", true, yes},
    {"mail/deletemessages", true, yes},
    {"battle/editor*", true,
     [](Call&) -> Value {
         return ASObject::make({{"ret", "not available"}});
     }},
    {"battle/debug*", true,
     [](Call&) -> Value {
         return ASObject::make({{"ret", "not available"}});
     }},
    // Telemetry is dropped, also before a login.
    {"logger/logerror", false, printError},
    {"logger/*", false, plainOk},
    {"stats/*", false, plainOk},
    {"debug/log*", false, plainOk},
    {"debug/uploadscreenshottodump", false, plainOk},
    // Everything else of the modules that the game has.
    {"activities/*", true, plainOk},
    {"battle/*", true, plainOk},
    {"battlepvp/*", true, plainOk},
    {"chat/*", true, plainOk},
    {"city/*", true, plainOk},
    {"debug/*", true, plainOk},
    {"inventory/*", true, plainOk},
    {"items/*", true, plainOk},
    {"leaderboard/*", true, plainOk},
    {"mail/*", true, plainOk},
    {"quests/*", true, plainOk},
    {"shooter/*", true, plainOk},
    {"store/*", true, plainOk},
    {"user/*", true, plainOk},
};

// The reader itself goes some hundred deep and no further.
bool isDeeper(const Value& value, int levels) {
    const auto reaches = [levels](const Value& inner) { return isDeeper(inner, levels - 1); };
    if (value.isArray()) return levels == 0 || std::ranges::any_of(*value.array(), reaches);
    if (!value.isObject()) return false;
    return levels == 0 || std::ranges::any_of(*value.object(), [&](const auto& entry) { return reaches(entry.value); });
}

bool matches(std::string_view pattern, std::string_view name) {
    return pattern.ends_with('*') ? name.starts_with(pattern.substr(0, pattern.size() - 1)) : pattern == name;
}

} // namespace

const Command* findCommand(std::string_view name) {
    const std::string lower = Strings::toLower(name);
    for (const std::vector<Command>* table : {
#define TABLE(name) &name,
#include "localserver/CommandTables.inc"
#undef TABLE
             &fixedAnswers}) {
        const auto found =
            std::ranges::find_if(*table, [&](const Command& entry) { return matches(entry.name, lower); });
        if (found != table->end()) return &*found;
    }
    return nullptr;
}

bool isForgotten(const Command& command) { return command.needsSession && command.handle == plainOk; }

static std::optional<Value> parse(std::string_view text, FunctionRef<Value(std::string_view)> decode) {
    constexpr int kMaxDepth = 64;
    try {
        const Value value = decode(text);
        return isDeeper(value, kMaxDepth) ? std::nullopt : std::optional(value);
    } catch (const Error&) {
        return std::nullopt;
    }
}

std::optional<Value> parseJson(std::string_view text) {
    return parse(text, [](std::string_view json) { return Json::decode(json); });
}
std::optional<Value> parseJson(std::string_view text, std::int64_t& newKeys) {
    return parse(text, [&](std::string_view json) { return Json::decode(json, newKeys); });
}
std::optional<Value> parseJsonAsLists(std::string_view text) { return parse(text, Json::decodeAsLists); }

Value ok() { return ASObject::make({{"ret", "ok"}, {"res", "ok"}}); }

void News::add(std::string_view kind, const ObjectRef& data) {
    constexpr const char* kEntries = "entries";
    const Value& known = extra->get(kind);
    if (!known.isObject()) {
        extra->put(kind, data);
        return;
    }
    for (const auto& [key, value] : *data) {
        const Value& list = known.object()->get(key);
        if (key == kEntries && list.isArray() && value.isArray())
            for (const Value& entry : *value.array()) list.array()->push(entry);
        else
            known.object()->put(key, value);
    }
}

Chance unforeseenChance() {
    std::random_device random;
    const std::int64_t upper = random(), lower = random();
    return Chance(std::uint64_t(newSeed(upper << 32 | lower)));
}

std::string Server::openSession(const std::string& account, const std::string& proof) {
    constexpr std::size_t kRemembered = 8;
    const ObjectRef kept = accounts.section(account, kSessionSection);
    const std::string last = kept->get("id").ToString(), id = accounts.newSession(account);
    sessions.erase(last);
    const std::int64_t now = Date::currentTimeMillis();
    sessions[id] = {.account = account,
                    .former = (last + kept->get("former").ToString()).substr(0, kRemembered * id.size()),
                    .proof = proof,
                    .heard = now};
    return id;
}

void Server::keepSession(const std::string& id) {
    const Session& session = sessions.at(id);
    accounts.store(session.account, kSessionSection,
                   ASObject::make({{"id", id},
                                   {"former", session.former},
                                   {"toc", session.formerContent.empty() ? content.tableName() : session.formerContent},
                                   {"proof", session.proof},
                                   {"time", session.changed},
                                   {"heard", session.heard},
                                   {"store", session.storeValidUntil},
                                   {"quests", session.questsValidUntil}}));
}

const char* Server::restoreSession(const std::string& id, const std::string& account) {
    const ObjectRef kept = accounts.section(account, kSessionSection);
    if (id.empty()) return ZOL::Server::kSession_ErrorSessionInvalid;
    if (kept->get("id") != Value(id)) {
        // Only a whole one is looked up: else strangers could find it out letter by letter.
        const bool wasThrownOut =
            accounts.isSession(id, account) && kept->get("former").ToString().find(id) != std::string::npos;
        return wasThrownOut ? ZOL::Server::kSession_ErrorSessionExpire : ZOL::Server::kSession_ErrorSessionInvalid;
    }
    const std::string toc = kept->get("toc").ToString();
    const std::int64_t time = kept->getLong("time", 0);
    sessions[id] = {.account = account,
                    .former = kept->get("former").ToString(),
                    .proof = kept->get("proof").ToString(),
                    .changed = time,
                    .restored = time,
                    .formerContent = toc == content.tableName() ? "" : toc,
                    .storeValidUntil = kept->getLong("store", 0),
                    .questsValidUntil = kept->getLong("quests", 0),
                    .heard = kept->getLong("heard", 0),
                    .sent = time};
    return nullptr;
}

// Beside somebody who never stops writing nobody would hear the others.
bool Server::mayWrite(const std::string& account, const std::string& channel) {
    constexpr std::int64_t kMinute = 60'000;
    constexpr int kMostThere = 30, kMost = 60;
    const std::int64_t now = Date::currentTimeMillis();
    if (now < minute || now >= minute + kMinute) { // the clock may have been wrong
        minute = now;
        lines.clear();
    }
    int &all = lines[account], &there = lines[account + ' ' + channel];
    if (all == kMost || there == kMostThere) return false;
    all++, there++;
    return true;
}

const Definitions& Server::definitions() {
    if (!definitionsRead) definitionsRead = std::make_shared<const Definitions>(content);
    return *definitionsRead;
}

void Call::countDeed(const char* deed, std::int64_t times) const {
    const ObjectRef deeds = server.accounts.section(account(), "deeds");
    deeds->put(deed, deeds->getLong(deed, 0) + times);
    server.accounts.store(account(), "deeds", deeds);
    session->questsValidUntil = 0;
}

Fault Call::faultIn(const ObjectRef& report, const ExpectedBattle& expected,
                    const std::optional<ZOLBattle::BattleResult>& result, std::string* course) {
    if (!server.referee) return std::nullopt;
    struct Verdict {
        std::string battle;
        Fault fault;
        std::string course;
    };
    const auto verdict =
        aside<Verdict>([referee = server.referee, report, expected, result](const Pause& pause) -> Verdict {
            Verdict verdict{.battle = expected.id};
            verdict.fault = referee(*report, expected, result ? &*result : nullptr, pause, &verdict.course);
            return verdict;
        });
    if (course) *course = verdict.course;
    return verdict.battle == expected.id ? verdict.fault : Fault("another one has begun while it was judged");
}

const std::string& Call::text(const std::string& name) const {
    const auto found = arguments_.find(name);
    if (found == arguments_.end()) throw BadRequest{"argument \"" + name + "\" is missing"};
    return found->second;
}

static bool isName(const std::string& text) {
    const bool control = std::ranges::any_of(text, [](unsigned char c) { return c < 32 || c == 127; });
    return !text.empty() && !control && Utf::length(text) <= kLongestName;
}

std::string Call::name(const std::string& argument) const {
    if (!isName(text(argument))) throw BadRequest{"argument \"" + argument + "\" is no name"};
    return text(argument);
}

std::string Call::newName(const std::string& argument) const {
    const std::string sent = name(argument);
    std::string plain;
    for (std::size_t at = 0; at < sent.size();) {
        const char32_t letter = Utf::next(sent, at);
        if (Strings::isWhiteSpace(letter) && !plain.empty() && !plain.ends_with(' ')) plain += ' ';
        if (Strings::isVisible(letter) && std::u32string_view(U"[]{}").find(letter) == std::u32string_view::npos)
            Utf::append(plain, letter);
    }
    return std::string(Strings::trimEnd(plain));
}

std::string Call::newId(const std::string& type) {
    std::deque<std::string>& ids = server.newIds[type];
    if (ids.empty()) throw BadRequest{"the request has no new id of type " + type};
    if (!isName(ids.front())) throw BadRequest{"the new id is no name"};
    const std::string id = ids.front();
    ids.pop_front();
    return id;
}

std::int64_t Call::number(const std::string& name) const {
    try {
        return Convert::toInt64(Value(text(name)));
    } catch (const Error&) {
        throw BadRequest{"argument \"" + name + "\" is no number"};
    }
}

std::int64_t Call::timeOf(const std::string& argument) const {
    const std::int64_t now = Date::currentTimeSecs();
    return std::clamp(number(argument), now - kOnItsWay, now + kOnItsWay);
}

Value Call::json(const std::string& name) const {
    if (text(name).size() > kLongestJson) throw BadRequest{"argument \"" + name + "\" is too long"};
    const std::optional<Value> value = server.newKeys.read(account(), text(name));
    if (!value) throw BadRequest{"argument \"" + name + "\" is no JSON, or has too many new keys"};
    return *value;
}

void Call::expectKey(std::string_view name) const {
    if (!server.newKeys.mayAdd(account(), name)) throw BadRequest{"too many new keys"};
}

} // namespace localserver
