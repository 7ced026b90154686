#include "localserver/Gateway.h"

#include "core/Convert.h"
#include "core/Date.h"
#include "core/Digest.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "core/Utf.h"
#include "localserver/Definitions.h"
#include "localserver/Form.h"
#include "net/ServerKeys.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <optional>

namespace localserver {

using namespace QuenCore;

namespace {

constexpr std::chrono::seconds kLongestWait{25}; // for another player; clients ask again after 30
constexpr int kMostWaiting = 400;                // at once: each keeps a thread
constexpr std::int32_t kMaxCalls = 50'000;       // a client sends all that it has queued at once
constexpr std::size_t kMostIds = 10'000;         // new ones in a request; a client makes a few with each press
constexpr std::size_t kMaxSession = 8192;        // characters

// What one request may cost. Others are served after each turn; beyond the rest its calls get an error.
using Clock = std::chrono::steady_clock;
constexpr std::chrono::seconds kMostTime{30};      // of work
constexpr std::int64_t kMostWritten = 64 << 20;    // bytes
constexpr std::size_t kMostAnswered = 4 << 20;     // likewise
constexpr std::size_t kMostKept = 32 << 20;        // of all replies
constexpr int kMostPresent = 450;                  // requests, as long as anybody has several of them
constexpr std::size_t kLongRequest = 1 << 20;      // characters; hardly a hunt is longer
constexpr std::size_t kLongOfStrangers = 32 << 10; // likewise; they hardly tell more than who they are
constexpr int kMostLogins = 1;
// Results end with the time at which they are sent. Until then their text has a letter there that JSON never has.
constexpr std::string_view kTime = "\1", kEnd = ",\"serverTime\":\1}";
constexpr const char *kLogin = "user/login", *kBattleEnd = "battle/endcabattle";
// Who has his turns beside the accounts. Those that were made in a crowd have theirs together.
constexpr const char *kStrangers = "", *kNewcomers = "newcomers", *kCrowd = "crowd", *kServer = "server";

// Ends a request that must come again. No Error: what is done aside would take it for one of its own.
struct Over {};

ObjectRef sessionError(const char* text) { return ASObject::make({{"error", text}, {"session_error", 1}}); }

// These carry another player's id, or none.
bool namesSender(std::string_view command) {
    return command != "user/getpublicuserdetails" && command != "clan/getclaninfo" && !command.starts_with("logger/") &&
           !command.starts_with("stats/");
}

void forEntries(const Value& list, const std::function<void(const std::string& key, const Value& value)>& visit) {
    for (std::int32_t i = 0; list.isArray() && i + 1 < list.array()->length(); i += 2)
        visit(list.array()->get(i).ToString(), list.array()->get(i + 1));
}

// Who proves that he owns an account doesn't wait for those who begin one.
std::string ownerIn(const Accounts& accounts, const Form& login) {
    const auto text = [&login](const char* name) {
        const auto found = login.find(name);
        return found == login.end() ? std::string() : found->second;
    };
    const std::string account = text("userID");
    return accounts.isOwner(account, text("loginValue"), text("loginHash")) ? account : kNewcomers;
}

// They change the account or everybody's maps, run whole battles for nothing, or are live ones, which players don't
// have. Those that need no session only report something.
bool isForDevelopers(std::string_view name, const Command& command) {
    const std::string lower = Strings::toLower(name);
    const auto isOf = [&](const char* group) { return lower.starts_with(group); };
    return command.needsSession && (isOf("debug/") || isOf("battle/debug") || isOf("battle/editor") ||
                                    isOf("battle/verify") || isOf("battle/hack"));
}

} // namespace

struct Gateway::Request {
    struct Part {
        std::string command;
        Form arguments;
    };
    std::vector<Part> parts; // the single calls of a batch, or the request itself
    bool isBatch = false;
    std::vector<std::string> ids; // the client's new ones
    bool needsSession = false;
    std::string session; // empty: none
    std::string sender;  // for whom it has its turn: an account; strangers share theirs, and so do newcomers
    std::string member;  // who of those that share it

    // How far its answer has come. What fails is undone and comes again.
    struct Progress {
        std::size_t done = 0; // parts
        std::string results;  // their texts
        std::vector<News> news;
        std::map<std::string, std::deque<std::string>> newIds;
    } progress;
    bool isDone() const { return progress.done == parts.size(); }
    std::string reply;    // empty before it is done
    bool isTaken = false; // a thread is at work on it
    std::int64_t since = 0;

    std::int64_t time = 0; // when the client made it; ms
    std::chrono::nanoseconds worked{};
    std::int64_t written = 0;
    int refused = 0; // calls

    // For another player, if it has come to that.
    bool isWaiting = false;
    std::optional<Clock::time_point> waitsUntil; // all of its calls together
    std::int64_t wait = 0;                       // its number among those of the session
    // What the next part needs to be done aside, and what came out of it until now.
    std::function<std::any(const Pause&)> aside;
    std::vector<std::any> results;

    bool read(const std::string& command, const Form& form); // false when it is malformed
    bool readBatch(const Form& form);                        // likewise
    bool readCalls(const Value& list);                       // likewise
    const Part* login() const;                               // null: it has none
    std::map<std::string, std::string> confirmedIds() const;
};

bool Gateway::Request::read(const std::string& command, const Form& form) {
    isBatch = command == "batch";
    const bool isWellFormed = isBatch ? readBatch(form) : true;
    if (!isBatch) parts.push_back({command, form});
    needsSession = std::ranges::any_of(parts, [](const Part& part) {
        const Command* known = findCommand(part.command);
        return known && known->needsSession;
    });
    return isWellFormed;
}

const Gateway::Request::Part* Gateway::Request::login() const {
    const auto found = std::ranges::find(parts, kLogin, &Part::command);
    return found == parts.end() ? nullptr : &*found;
}

bool Gateway::Request::readBatch(const Form& form) {
    const auto json = [&form](const char* name) {
        const auto found = form.find(name);
        return found == form.end() ? Value() : parseJsonAsLists(found->second).value_or(Value());
    };
    if (!readCalls(json("calls"))) return false;
    forEntries(json("guids"), [&](const std::string& type, const Value& group) {
        for (std::int32_t i = 0; group.isArray() && i < group.array()->length() && ids.size() <= kMostIds; i++) {
            ids.push_back(group.array()->get(i).ToString());
            progress.newIds[type].push_back(ids.back());
        }
    });
    return ids.size() <= kMostIds;
}

bool Gateway::Request::readCalls(const Value& list) {
    if (!list.isArray() || list.array()->length() > kMaxCalls) return false;
    for (const Value& call : *list.array()) {
        if (!call.isArray() || !Json::entry(call, "method").isText()) return false;
        const Value parameters = Json::entry(call, "params"); // name, value, name, value
        if (parameters.isArray() && parameters.array()->length() > 2 * kMostFields) return false;
        Form arguments;
        forEntries(parameters, [&](const std::string& name, const Value& values) {
            const bool isSingle = values.isArray() && values.array()->length() > 0;
            arguments[name] = isSingle ? values.array()->get(0).ToString() : values.ToString();
        });
        const auto text = [&call](const char* key) { return Json::entry(call, key).ToString(); };
        parts.push_back({Strings::toLower(text("endpoint") + "/" + text("method")), std::move(arguments)});
    }
    return std::ranges::count(parts, kLogin, &Part::command) <= kMostLogins;
}

// The client's ids are adopted; unique items lose their mark. They are no keys of an object: those stay in memory.
std::map<std::string, std::string> Gateway::Request::confirmedIds() const {
    constexpr std::size_t kLongest = 64; // as it is written in the reply; a client's have up to 40 letters there
    std::map<std::string, std::string> confirmed;
    for (const std::string& id : ids)
        if (Json::encode(id).size() <= kLongest) confirmed.emplace(id, id.starts_with("t_") ? id.substr(2) : id);
    return confirmed;
}

Gateway::Gateway(Accounts& accounts, ContentStore& content, std::string sessionSecret)
    : server_{accounts, content, Leaderboards(accounts.database()), {accounts.database(), content}, {}, {}},
      sessionSecret_(std::move(sessionSecret)) {
    server_.referee = [this](const ASObject& report, const ExpectedBattle& expected,
                             const ZOLBattle::BattleResult* result, const Pause& pause, std::string* course) {
        if (!judgesDefinitions_) judgesDefinitions_ = std::make_shared<const Definitions>(server_.content);
        return Referee(server_.content, *judgesDefinitions_).faultIn(report, expected, result, pause, course);
    };
}

void Gateway::setTemplate(const std::string& name) {
    server_.newAccounts = name + ".jsn";
    if (!server_.content.has("resets/" + server_.newAccounts)) throw ArgumentError("there is no template " + name);
}

void Gateway::believeAllBattles() { server_.referee = {}; }

void Gateway::hurry() { server_.isHurried = true; }
void Gateway::openTestShop() { server_.hasTestShop = true; }
void Gateway::openToDevelopers() { server_.isForDevelopers = true; }

void Gateway::setMaintenance(std::string text) {
    Turns::Turn turn(turns_, kServer);
    const std::lock_guard lock(turn);
    maintenance_ = std::move(text);
}

void Gateway::letWait(bool isAllowed) {
    {
        Turns::Turn turn(turns_, kServer);
        const std::lock_guard lock(turn);
        isWaitingAllowed_ = isAllowed;
        constexpr std::chrono::seconds kToFinish{3};
        end_ = isAllowed ? Clock::time_point::max() : Clock::now() + kToFinish;
    }
    met_.notify_all();
}

std::int64_t Gateway::now() { return lastNow_ = std::max(lastNow_, Date::currentTimeMillis()); }

bool Gateway::isSigned(const Value& session) const {
    std::string text;
    for (const char* key : {"userID", "session", "toc", "time", "tocpath"})
        text += Json::entry(session, key).ToString();
    return equalInConstantTime(Json::entry(session, "token").ToString(), Util::MD5Hash(text + sessionSecret_));
}

// Reading and judging the text needs no lock: it may be long.
std::string Gateway::answer(const std::string& method, const std::string& body) {
    const std::string command = Strings::toLower(method);
    std::unique_lock<std::mutex> reading;
    if (body.size() > kLongRequest) reading = std::unique_lock(reading_);
    const auto form = parseForm(body);
    const bool hasSession = form && form->contains("session") && form->at("session").size() <= kMaxSession;
    const Value sender = hasSession ? parseJsonAsLists(form->at("session")).value_or(Value()) : Value();
    if (!sender.isArray()) return Json::encode(sessionError(ZOL::Server::kSession_ErrorEmptyObj));
    if (!isSigned(sender)) {
        Log::Warn("a request is signed with another secret than this server's");
        return Json::encode(sessionError(ZOL::Server::kSession_ErrorInvalidSig));
    }
    const std::string user = Json::entry(sender, "userID").ToString();
    const bool isPlayer = server_.accounts.isSession(Json::entry(sender, "session").ToString(), user);
    const std::string account = isPlayer ? user : kStrangers;
    // Strangers may be many, and what they send grows as it is read: a long one is read alone, others come again.
    std::unique_lock alone(strangerReading_, std::defer_lock);
    if (!isPlayer && body.size() > kLongOfStrangers && !alone.try_lock()) return {};
    const auto place = enter(account, body.size());
    if (!place) return {};
    const std::string digest = Util::toHex(Util::hmacSha256(command, body));
    const auto read = std::make_shared<Request>();
    const bool isWellFormed = read->read(command, *form);
    if (reading) reading.unlock();
    const Request::Part* login = read->login();
    read->sender = login ? ownerIn(server_.accounts, login->arguments) : account;
    read->member = read->sender;
    if (server_.accounts.isOfCrowd(read->member)) read->sender = kCrowd;

    std::vector<Request::Part> done; // it may take long to forget them: others have their turn then
    Turns::Turn turn(turns_, read->sender, read->member);
    Lock lock(turn);
    if (isOver()) return {};
    if (!maintenance_.empty()) return Json::encode(ASObject::make({{"error", maintenance_}, {"maintain", 1}}));
    forgetOld();
    const RequestPtr request = requests_.try_emplace(digest, read).first->second;
    answered_.wait(lock, [&] { return !request->isTaken; }); // it was repeated before its answer
    if (!request->reply.empty()) return replyTo(*request);
    const char* error = isWellFormed ? findSession(*request, sender) : nullptr;
    if (!isWellFormed || error) {
        requests_.erase(digest);
        // The empty list marks the server's own answer: else the client would take it for a stranger's and ask again.
        const ObjectRef malformed = ASObject::make({{"error", "malformed batch"}, {"results", ASArray::make()}});
        return Json::encode(error ? sessionError(error) : malformed);
    }
    if (request != read) request->parts = std::move(read->parts);
    request->isTaken = true;
    const auto release = [&](const void*) {
        if (!lock.owns_lock()) lock.lock();
        request->isTaken = false;
        done.swap(request->parts); // they come again with the request
        remember(digest, request);
        answered_.notify_all();
    };
    const std::unique_ptr<const void, decltype(release)> taken(request.get(), release);
    try {
        request->reply = process(*request, lock);
    } catch (const Over&) {
        return {};
    }
    return replyTo(*request);
}

// Null when so many requests of the account are under way that it is no player: each keeps a thread, and others need
// some. The fewer are left, the fewer it may have; but one is never too many, nor is who has no session yet. A player's
// long one counts as several: it fills the memory until its turn.
std::shared_ptr<const void> Gateway::enter(const std::string& account, std::size_t size) {
    constexpr int kShare = 22;                // of what is left, so 20 when nobody else is there
    constexpr std::size_t kForOne = 16 << 10; // characters
    constexpr std::size_t kMostPlaces = 10;   // so it may be repeated while the server is still at work on it
    const int places = account.empty() ? 1 : static_cast<int>(std::min(1 + size / kForOne, kMostPlaces));
    const std::lock_guard lock(entering_);
    int& present = present_[account];
    if (!account.empty() && present > 0 && present > (kMostPresent - allPresent_) / kShare) return nullptr;
    present += places;
    allPresent_++;
    return {this, [this, account, places](const void*) {
                const std::lock_guard lock(entering_);
                allPresent_--;
                if ((present_[account] -= places) == 0) present_.erase(account);
            }};
}

// Strangers take no room from accounts.
bool Gateway::isCrowdedFor(const Request& request) {
    const std::lock_guard lock(entering_);
    const auto strangers = present_.find(kStrangers);
    const bool isStranger = request.sender == kStrangers;
    return allPresent_ - (isStranger || strangers == present_.end() ? 0 : strangers->second) > kMostPresent;
}

// A client's clock may be ten minutes ahead: its requests count for twice as long.
void Gateway::forgetOld() {
    constexpr std::int64_t kMinute = 60'000;
    const std::int64_t oldest = now() - 2 * kClockTolerance;
    if (now() < tidied_ + kMinute) return;
    tidied_ = now();
    for (auto& [sender, all] : remembered_)
        while (!all.entries.empty() && all.entries.front().since < oldest) forgetOldest(all);
    std::erase_if(remembered_, [](const auto& entry) { return entry.second.entries.empty(); });
    std::erase_if(server_.sessions, [oldest](const auto& entry) { return entry.second.heard < oldest; });
}

// If it comes again after all, its session doesn't take it any more.
void Gateway::forgetOldest(Remembered& sender) {
    const Remembered::Entry& oldest = sender.entries.front();
    const auto found = requests_.find(oldest.digest);
    if (found != requests_.end() && !found->second->isTaken && found->second->since == oldest.since) {
        if (Session* session = sessionOf(*found->second))
            session->restored = std::max(session->restored, found->second->time);
        requests_.erase(found);
    }
    sender.size -= oldest.size;
    rememberedSize_ -= oldest.size;
    sender.entries.pop_front();
}

void Gateway::remember(const std::string& digest, const RequestPtr& request) {
    constexpr std::size_t kLeast = 1000; // that even a short one takes
    request->results.clear();
    if (!request->reply.empty()) {
        request->progress = {}, request->ids.clear();
        request->progress.results.shrink_to_fit(), request->ids.shrink_to_fit(), request->reply.shrink_to_fit();
    }
    const std::size_t size = kLeast + request->reply.size() + request->progress.results.size();
    request->since = now();
    Remembered& all = remembered_[request->sender];
    all.entries.push_back({digest, request->since, size});
    all.size += size;
    rememberedSize_ += size;
    while (rememberedSize_ > kMostKept) {
        // Whoever has had much for long: a lost reply is asked for within a minute.
        const auto most = std::ranges::max_element(remembered_, {}, [time = now()](const auto& entry) {
            const std::int64_t age = time - entry.second.entries.front().since + 1;
            return static_cast<std::int64_t>(entry.second.size) * age;
        });
        forgetOldest(most->second);
        if (most->second.entries.empty()) remembered_.erase(most);
    }
}

std::string Gateway::replyTo(const Request& request) {
    return Strings::replaceAll(request.reply, kTime, std::to_string(now()));
}

const char* Gateway::findSession(Request& request, const Value& sender) {
    const std::string id = Json::entry(sender, "session").ToString();
    const char* error =
        server_.sessions.contains(id) ? nullptr : server_.restoreSession(id, Json::entry(sender, "userID").ToString());
    const auto session = server_.sessions.find(id);
    if (session == server_.sessions.end()) return request.needsSession ? error : nullptr;
    if (!request.needsSession && !request.isBatch) { // a report, which overtakes the others
        request.session = id;
        return nullptr;
    }
    std::int64_t time = 0;
    try {
        time = Convert::toInt64(Json::entry(sender, "time"));
    } catch (const Error&) { // no number: as old as can be
    }
    const bool foreign = Json::entry(sender, "userID").ToString() != session->second.account;
    // By the clock itself: once that was ahead, now() waits for it, and clients don't.
    const std::int64_t present = Date::currentTimeMillis();
    Session& known = session->second;
    // However late: who had no line sends it when he is back. But they come in their order, so what is older than the
    // latest has been there before, or has come in another one since; unless that was from a clock that was wrong.
    const std::int64_t last = present + kClockTolerance;
    const bool isTooOld = request.needsSession && time < known.sent && known.sent <= last;
    if (foreign || isTooOld || time <= known.restored || time > last) return ZOL::Server::kSession_ErrorSessionInvalid;
    if (!known.formerContent.empty() && time > present - kClockTolerance)
        return request.needsSession ? ZOL::Server::kSession_ErrorTOCUpdate : nullptr;
    request.session = id;
    request.time = time;
    if (request.needsSession && known.sent != time) {
        known.sentBefore = known.sent == 0 ? known.heard : std::min(known.sent, known.heard);
        known.sent = time;
    }
    known.heard = present;
    return nullptr;
}

Session* Gateway::sessionOf(const Request& request) {
    const auto found = server_.sessions.find(request.session);
    return found == server_.sessions.end() ? nullptr : &found->second;
}

std::string Gateway::process(Request& request, Lock& lock) {
    for (answerSome(request); !request.isDone(); answerSome(request)) {
        if (request.isWaiting) {
            wait(request, lock);
            continue;
        }
        // It goes on when it comes again; but a server that starts anew has forgotten it.
        if (isOver() || (isCrowdedFor(request) && !request.aside)) throw Over();
        lock.unlock();
        if (request.aside)
            workAside(request);
        else
            lock.mutex()->goOn();
        lock.lock();
    }
    const std::string& results = request.progress.results;
    if (!request.isBatch) return results;
    const ObjectRef more = ASObject::make();
    if (request.needsSession && !request.ids.empty()) more->put("guids", Value::box(request.confirmedIds()));
    News all;
    for (const News& news : request.progress.news) {
        for (const Value& message : *news.messages) all.messages->push(message);
        for (const auto& [type, data] : *news.extra) all.add(type, data.as<ObjectRef>());
    }
    if (all.messages->length() > 0) more->put("messages", all.messages);
    if (all.extra->size() > 0) more->put("extraCallData", all.extra);
    return "{\"results\":[" + results + (more->size() > 0 ? "]," + Json::encode(more).substr(1) : "]}");
}

// Others are served meanwhile. Those who have long work as well have their turns in between.
void Gateway::workAside(Request& request) {
    Turns::Turn turn(aside_, request.sender, request.member);
    const std::lock_guard lock(turn);
    auto start = WorkClock::now();
    const auto count = [&] { request.worked += WorkClock::now() - start; };
    const auto expectTime = [this] {
        if (isOver()) throw Over();
    };
    expectTime();
    request.results.push_back(std::exchange(request.aside, {})([&] {
        count();
        turn.unlock();
        turn.goOn();
        turn.lock();
        expectTime();
        start = WorkClock::now();
    }));
    count();
}

void Gateway::answerSome(Request& request) {
    const auto start = Clock::now();
    const auto workedBefore = WorkClock::now();
    Database& database = server_.accounts.database();
    const std::int64_t written = database.written();
    const Request::Progress before = request.progress;
    std::map<std::string, Session> sessions; // what they were
    if (const Session* own = sessionOf(request)) sessions.emplace(request.session, *own);
    // A login ends the account's session on another device, too.
    for (const Request::Part& part : request.parts) {
        const auto account = part.command == kLogin ? part.arguments.find("userID") : part.arguments.end();
        if (account == part.arguments.end()) continue;
        std::ranges::copy_if(server_.sessions, std::inserter(sessions, sessions.end()),
                             [&](const auto& entry) { return entry.second.account == account->second; });
    }
    server_.newIds = request.progress.newIds;
    // What a player sees drawn, as a duel's seed, would tell him what comes next. Scripts meet the same each time.
    if (!server_.isHurried) server_.chance = unforeseenChance();
    try {
        database.transaction([&] {
            if (before.done == 0) updateQuests(request); // what is done now counts for today's
            while (!request.isDone() && answerNext(request) && Clock::now() - start < Turns::kLength) {
            }
            const bool isAnythingDone = request.progress.done > before.done;
            if (Session* own = sessionOf(request); own && isAnythingDone) {
                const bool isFirst = !std::exchange(own->proof, "").empty(), hasChanged = database.written() > written;
                if (hasChanged) own->changed = request.time;
                if (hasChanged || isFirst) server_.keepSession(request.session);
            }
            if (!request.isDone()) return;
            updateQuests(request);
            Session* latest = sessionOf(request);
            if (!latest || !request.isBatch || now() < latest->storeValidUntil) return;
            request.progress.news.emplace_back().add("storeData", storeOf(server_, latest->account, *latest));
        });
    } catch (...) { // nothing of it has happened, and it comes again
        request.progress = before;
        request.aside = {}; // that of a later part, perhaps
        request.isWaiting = false;
        for (auto& [id, session] : sessions) server_.sessions[id] = std::move(session);
        throw;
    }
    request.progress.newIds = server_.newIds;
    request.worked += WorkClock::now() - workedBefore;
    request.written += database.written() - written;
}

bool Gateway::answerNext(Request& request) {
    const Request::Part& part = request.parts[request.progress.done];
    Session* own = sessionOf(request);
    const std::optional<Session> before = own ? std::optional(*own) : std::nullopt;
    try {
        request.isWaiting = false;
        const std::string result = Json::encode(run(request, part.command, part.arguments, own));
        if (request.progress.done++ > 0) request.progress.results += ',';
        request.progress.results.append(result, 0, result.size() - 1).append(kEnd);
        request.results.clear();
        return true;
    } catch (const NotYet&) {
        request.isWaiting = true;
        if (!request.waitsUntil) request.waitsUntil = Clock::now() + kLongestWait;
    } catch (Aside& needed) {
        request.aside = std::move(needed.work);
    }
    if (own) *own = *before;
    return false;
}

// Until another player has done something. Whoever looks again from the same session takes the place of this one.
void Gateway::wait(Request& request, Lock& lock) {
    if (Session* own = sessionOf(request); own && request.wait == 0) {
        request.wait = ++own->waits;
        met_.notify_all();
    }
    waiting_++;
    met_.wait_until(lock, *request.waitsUntil);
    waiting_--;
}

bool Gateway::mayWait(const Request& request, const Session* session) const {
    if (!isWaitingAllowed_ || waiting_ > kMostWaiting) return false;
    if (!request.waitsUntil || request.wait == 0) return true;
    return session && session->waits == request.wait && Clock::now() < *request.waitsUntil;
}

void Gateway::updateQuests(Request& request) {
    Session* own = sessionOf(request);
    if (!request.isBatch || !own || now() < own->questsValidUntil) return;
    Call call(server_, own, {});
    localserver::updateQuests(call);
    request.progress.news.push_back(call.news);
}

ObjectRef Gateway::run(Request& request, const std::string& command, const Form& arguments, Session* session) {
    ObjectRef result = ASObject::make();
    // It may name what was asked for, and that may be as long as the request.
    const auto shortened = [](std::string_view reason) { return Utf::cut(reason, 1000); };
    const auto logSome = [&](void (*log)(std::string_view), const std::string& why) {
        constexpr int kMostLogged = 20; // of a request
        if (request.refused++ < kMostLogged) log(Json::encode(shortened(command + ": " + why)));
    };
    try {
        if (request.results.empty() && (request.worked > kMostTime || request.written > kMostWritten ||
                                        request.progress.results.size() > kMostAnswered))
            throw BadRequest{"the request asks for too much"};
        const Command* known = findCommand(command);
        if (!known) throw BadRequest{"unknown command " + command};
        constexpr std::size_t kMostTold = 500, kLongestName = 100; // some groups take any name
        if (isForgotten(*known) && command.size() <= kLongestName && forgotten_.size() < kMostTold &&
            forgotten_.insert(Strings::toLower(command)).second)
            Log::Info(Json::encode(command + ": answered, but not recorded"));
        if (known->needsSession && !session) throw BadRequest{"the session has ended"};
        if (isForDevelopers(command, *known) && !server_.isForDevelopers)
            throw BadRequest{"this server isn't for developers"};
        const auto sender = arguments.find("userID");
        if (known->needsSession && namesSender(command) && sender != arguments.end() &&
            sender->second != session->account) {
            throw BadRequest{"the sender isn't who is logged in"};
        }
        // His first victory may be on its way. Whoever is refused starts anew, and the login tells him why.
        if (known->needsSession && command != kBattleEnd && !server_.accounts.hasRoomFor(session->account))
            throw BadRequest{"the server's disk is full"};
        Call call(server_, session, arguments, mayWait(request, session), request.results);
        // A refused call changes nothing; the others stand.
        server_.accounts.database().savepoint([&] { result->put("data", known->handle(call)); });
        if (!call.news.isEmpty()) request.progress.news.push_back(call.news);
        if (command.starts_with("battle/hack")) met_.notify_all(); // somebody may have waited for him
    } catch (const BadRequest& wrong) {
        logSome(Log::Warn, wrong.text);
        result->put("error", shortened(wrong.text));
    } catch (const Refused& refusal) {
        logSome(Log::Warn, refusal.text);
        result->put("data", ASObject::make({{"fail", shortened(refusal.text)}}));
    } catch (const Error& failure) {
        logSome(Log::Error, failure.text());
        if (!server_.accounts.database().isInTransaction()) throw; // what comes next would be kept, and come again
        result->put("error", "the server failed");
    }
    return result;
}

} // namespace localserver
