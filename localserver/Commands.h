// What the server does for each command.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Chance.h"
#include "core/Date.h"
#include "localserver/Accounts.h"
#include "localserver/BattleMaps.h"
#include "localserver/ContentStore.h"
#include "localserver/Leaderboards.h"
#include "localserver/LiveMatches.h"
#include "localserver/NewKeys.h"
#include "localserver/Referee.h"

#include <any>
#include <chrono>
#include <deque>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

// A wrong request: unknown command, missing or malformed argument. The client reports it and starts anew.
struct BadRequest {
    std::string text;
};
// A well-formed request for something impossible.
struct Refused {
    std::string text;
};

// So long may a call be on its way, in seconds: what the player could do when he made it counts all the same.
constexpr std::int64_t kOnItsWay = 600;
// So far may the clock of whoever signs a request be from the server's, in ms.
constexpr std::int64_t kClockTolerance = 600'000;

// The answer depends on another player: the command is undone and comes again when something has happened, until it may
// wait no longer.
struct NotYet {};

// Long work that needs nothing of the accounts comes first: the command is undone, and comes again with its result.
struct Aside {
    std::function<std::any(const Pause&)> work;
};

// What a login leaves behind until the next one.
struct Session {
    std::string account;
    std::string former;        // sessions that were thrown out, the last one first
    std::string proof;         // that has opened it, until somebody has used it: whoever didn't get its id asks again
    std::int64_t changed = 0;  // when the client made the latest request that has changed something; ms
    std::int64_t restored = 0; // requests of until then were answered before the server was started anew; ms
    // The table of that with which it began, if there is another now: then only late requests count, from before.
    std::string formerContent;
    // When the store has something else than the client knows. Server time in ms.
    std::int64_t storeValidUntil = std::numeric_limits<std::int64_t>::max();
    // The same for his quests: until midnight, or until he has done something that one of them may count.
    std::int64_t questsValidUntil = std::numeric_limits<std::int64_t>::max();
    std::int64_t heard = 0; // when it was last used; ms
    // When the client has made the present request, by his clock (0: none yet), and the one before, or has logged in;
    // ms. What he sends now he did after that: calls wait for the answer to those before. A clock that is ahead doesn't
    // make it later than it was heard.
    std::int64_t sent = 0, sentBefore = 0;
    std::int64_t waits = 0; // requests that have waited for another player: only the last one may
};

struct Definitions;

// Whoever could guess its seed, as by the time of the server's start, would know what the next crate holds.
QuenCore::Chance unforeseenChance();

struct Server {
    Accounts& accounts;
    ContentStore& content;
    Leaderboards leaderboards;
    BattleMaps maps;
    std::map<std::string, Session> sessions; // by session id; those that rest stand with their accounts

    bool hasTestShop = false;     // takes purchases for real money for which nobody has paid
    bool isForDevelopers = false; // lets players change their accounts as they like
    bool isHurried = false;       // scripts play faster than the clock

    // What the client calls the things that the request makes, by type, in their order.
    std::map<std::string, std::deque<std::string>> newIds = {};

    // The account's earlier session ends. `proof`: the login's, see Session.
    std::string openSession(const std::string& account, const std::string& proof);
    // After a rest or a restart players go on as if nothing had happened, as long as the content is the same. Else
    // the reason why not: a newer session has thrown it out, there is new content, or nobody knows it.
    const char* restoreSession(const std::string& id, const std::string& account);
    // With its account, so that it outlives the server.
    void keepSession(const std::string& id);
    static constexpr const char* kSessionSection = "session"; // of the account; no client sees it
    // Read when first needed.
    const Definitions& definitions();
    // Whether he may write a line there; then it is counted. By the clock: a channel's own times run ahead where much
    // happens.
    bool mayWrite(const std::string& account, const std::string& channel);

    std::int64_t minute = 0;               // when the present one began; ms
    std::map<std::string, int> lines = {}; // written in it, by account and by account and channel
    NewKeys newKeys = {};
    std::shared_ptr<const Definitions> definitionsRead = {};
    LiveMatches liveMatches = {};
    QuenCore::Chance chance = unforeseenChance();
    // Judges reported battles. None: all of them count.
    std::function<Fault(const QuenCore::ASObject& report, const ExpectedBattle&, const ZOLBattle::BattleResult*,
                        const Pause&, std::string* course)>
        referee = {};
    std::string newAccounts = "default.jsn";         // the template of their records, in resets/
    std::map<std::string, std::string> replays = {}; // the name of each account's latest recorded battle
};

// What the server adds to a reply for parts of the game that haven't asked.
struct News {
    QuenCore::ArrayRef messages = QuenCore::ASArray::make(); // {"t", "d"}
    QuenCore::ObjectRef extra = QuenCore::ASObject::make();  // by kind

    bool isEmpty() const { return messages->length() == 0 && extra->size() == 0; }
    // Joined with what is there of the kind: lists of "entries" go on, other keys are replaced.
    void add(std::string_view kind, const QuenCore::ObjectRef& data);
    void tell(const char* type, const QuenCore::Value& data) {
        messages->push(QuenCore::ASObject::make({{"t", type}, {"d", data}}));
    }
};

class Call {
public:
    Call(Server& server, Session* session, std::map<std::string, std::string> arguments, bool mayWait = false,
         std::vector<std::any> results = {})
        : server(server), session(session), mayWait(mayWait), arguments_(std::move(arguments)),
          results_(std::move(results)) {}

    // A missing argument is a BadRequest, as is one that doesn't read as asked.
    const std::string& text(const std::string& name) const;
    std::string name(const std::string& argument) const; // an id or name: 1 to 128 characters, none of them control
    // One that others will read: without what would colour it or fill it in, what nobody sees, and needless blanks.
    std::string newName(const std::string& argument) const; // it may be empty
    std::int64_t number(const std::string& name) const;
    std::int64_t timeOf(const std::string& argument) const; // s, when the client made the call: about now
    // Everybody waits while it is read: a BadRequest for a text that is longer than any client's.
    static constexpr std::size_t kLongestJson = 64 << 10;
    QuenCore::Value json(const std::string& name) const;
    // Before a name that the player has chosen becomes a key; see NewKeys.h.
    void expectKey(std::string_view name) const;
    bool has(const std::string& name) const { return arguments_.contains(name); }

    const std::string& account() const { return session->account; }
    std::string newId(const std::string& type); // of the next thing that is made
    // Something that quests count (QuestDefs::kDeeds), ever since the account began.
    void countDeed(const char* deed, std::int64_t times = 1) const;
    // Does what takes long while others are served, the account's other requests among them: what the result is about
    // may have changed by then. `work` may not touch the server's state or the call.
    template<class Result>
    Result aside(std::function<Result(const Pause&)> work) {
        if (nextResult_ == results_.size()) throw Aside{std::move(work)};
        return std::any_cast<Result>(results_[nextResult_++]);
    }
    Fault faultIn(const QuenCore::ObjectRef& report, const ExpectedBattle& expected,
                  const std::optional<ZOLBattle::BattleResult>& result, std::string* course = nullptr);

    Server& server;
    Session* session;   // null before the login
    const bool mayWait; // it can throw NotYet
    News news;

private:
    std::map<std::string, std::string> arguments_;
    std::vector<std::any> results_; // of what was done aside
    std::size_t nextResult_ = 0;
};

struct Command {
    const char* name; // in lower case; a trailing "*" stands for any ending
    bool needsSession;
    QuenCore::Value (*handle)(Call&);
};

// Null for a command that the server doesn't know. Case doesn't count.
const Command* findCommand(std::string_view name);
// It is answered "ok" and gone at the next login.
bool isForgotten(const Command& command);

// Counts and opens the player's quests anew, and tells him what has changed.
void updateQuests(Call& call);

// What the store's changing groups have for the account, as the login tells it. The session knows then until when.
QuenCore::ObjectRef storeOf(Server& server, const std::string& account, Session& session);

inline constexpr const char* kTocPath = "toc_0_and.jsn"; // of the table that came with the game

QuenCore::Value ok(); // {"ret":"ok","res":"ok"}

// The channels that the player can read, as clients ask for them.
QuenCore::Value channelsOf(Server& server, const std::string& account);
// What a login tells of his clan and his channels.
void addClan(Server& server, const std::string& account, QuenCore::ASObject& login);

// Text from outside; none when it is malformed, or nested deeper than any client nests.
std::optional<QuenCore::Value> parseJson(std::string_view text);
std::optional<QuenCore::Value> parseJson(std::string_view text, std::int64_t& newKeys); // see Json::decode
std::optional<QuenCore::Value> parseJsonAsLists(std::string_view text);                 // see Json::decodeAsLists

// The tables of the groups, first match wins. A new one is a line in that file.
#define TABLE(name) extern const std::vector<Command> name;
#include "localserver/CommandTables.inc"
#undef TABLE

} // namespace localserver
