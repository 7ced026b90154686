// The protocol between client and server: signed requests, batches, sessions, repeated requests.
#pragma once

#include "localserver/Commands.h"
#include "localserver/Form.h"
#include "localserver/Turns.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <string_view>

namespace localserver {

class Gateway {
public:
    // `sessionSecret` signs the requests; the client has the same.
    Gateway(Accounts& accounts, ContentStore& content, std::string sessionSecret);

    // The reply to the body of a POST to "gateway/" + command. Empty when it must come again: others are served first.
    std::string answer(const std::string& command, const std::string& body);

    // Whether a request may wait for another player. When it may no longer, those that do are answered at once, and
    // long ones have some seconds to end. Then they are sent away, as in a crowd, and go on when they come again.
    void letWait(bool isAllowed);
    // Gives new accounts the records of resets/NAME.jsn, which must exist. "seasoned" has seen all first tutorials.
    void setTemplate(const std::string& name);
    // For tests: reported battles aren't run again.
    void believeAllBattles();
    void hurry();            // scripts play faster than the clock
    void openTestShop();     // purchases for real money count without any
    void openToDevelopers(); // they may change their accounts as they like: all of "debug/"
    // For tests: from now on every request is answered by this text and "maintain". Empty: normal again.
    void setMaintenance(std::string text);

private:
    struct Request;
    using RequestPtr = std::shared_ptr<Request>;
    using Lock = std::unique_lock<Turns::Turn>;

    // `account`: who has sent it, by his session; empty for strangers. Until the last copy has gone.
    std::shared_ptr<const void> enter(const std::string& account, std::size_t size);
    bool isCrowdedFor(const Request& request);
    std::string replyTo(const Request& request);
    void remember(const std::string& digest, const RequestPtr& request);
    void forgetOld();
    // Gives the request its session's id, if it has one. Returns the error when it needs another, else null.
    const char* findSession(Request& request, const QuenCore::Value& sender);
    // Answers its calls, some at a time: others have their turn in between.
    std::string process(Request& request, Lock& lock);
    void workAside(Request& request);
    void answerSome(Request& request);
    bool answerNext(Request& request); // false: it must wait, and nothing of it has happened
    void wait(Request& request, Lock& lock);
    bool mayWait(const Request& request, const Session* session) const;
    bool isOver() const { return std::chrono::steady_clock::now() > end_.load(); }
    void updateQuests(Request& request); // of who sends it, if the client's are old
    // What the command says, or why it doesn't.
    QuenCore::ObjectRef run(Request& request, const std::string& command, const Form& arguments, Session* session);
    Session* sessionOf(const Request& request); // null: it has none, or a login has ended it
    bool isSigned(const QuenCore::Value& session) const;
    std::int64_t now(); // never runs backwards

    std::mutex reading_;                 // long requests, one at a time: others need the processors and the memory
    std::mutex strangerReading_;         // likewise, for those who have no account yet
    std::mutex entering_;                // of the next two
    std::map<std::string, int> present_; // requests under way, by account; a long one counts as several
    int allPresent_ = 0;
    Turns turns_;                          // at all but what is done aside
    std::condition_variable_any answered_; // a request
    std::condition_variable_any met_;      // players of a live battle
    Server server_;
    std::set<std::string> forgotten_; // commands that nobody records, each told once
    std::string sessionSecret_, maintenance_;
    std::int64_t lastNow_ = 0;
    bool isWaitingAllowed_ = true;
    int waiting_ = 0; // requests, for another player
    // The server's: what is at work then fails. Any thread may ask.
    std::atomic<std::chrono::steady_clock::time_point> end_{std::chrono::steady_clock::time_point::max()};

    // What takes long is done while others are served, in turns. Reported battles run again with data of their own.
    Turns aside_; // never locked together with the other
    std::shared_ptr<const Definitions> judgesDefinitions_;

    // A lost reply is asked for again with the same body, which must not be applied twice; and what has failed on its
    // way goes on when it comes again.
    std::map<std::string, RequestPtr> requests_; // by the digest of command and body
    // Those that no thread is at work on. When they are too many, those go that were for whoever has most.
    struct Remembered {
        struct Entry {
            std::string digest;
            std::int64_t since; // ms
            std::size_t size;
        };
        std::deque<Entry> entries;
        std::size_t size = 0;
    };
    void forgetOldest(Remembered& sender);
    std::map<std::string, Remembered> remembered_; // by sender
    std::size_t rememberedSize_ = 0;
    std::int64_t tidied_ = 0; // ms
};

} // namespace localserver
