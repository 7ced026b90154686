// The protocol between client and server: signed requests, batches, sessions, repeated requests.
#pragma once

#include "localserver/Commands.h"
#include "localserver/Form.h"
#include "localserver/Turns.h"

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
    // long ones fail: they go on when they come again.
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

    std::shared_ptr<const void> enter(const std::string& sender); // until the last copy has gone
    std::string repeatedReply(const std::string& digest);         // empty for a new request
    void keep(const std::string& sender, const std::string& digest, const QuenCore::ObjectRef& reply, std::size_t size);
    void forgetOld();
    // Gives the request its session's id, if it has one. Returns the error when it needs another, else null.
    const char* findSession(Request& request, const QuenCore::Value& sender);
    // Answers its calls, some at a time: others have their turn in between.
    QuenCore::ObjectRef process(Request& request, Lock& lock);
    void judge(Request& request);
    void answerSome(Request& request);
    bool answerNext(Request& request); // false: it must wait, and nothing of it has happened
    void wait(Request& request, Lock& lock);
    bool mayWait(const Request& request, const Session* session) const;
    void updateQuests(Request& request); // of who sends it, if the client's are old
    // What the command says, or why it doesn't.
    QuenCore::ObjectRef run(Request& request, const std::string& command, const Form& arguments, Session* session);
    Session* sessionOf(const Request& request); // null: it has none, or a login has ended it
    bool isSigned(const QuenCore::Value& session) const;
    std::int64_t now(); // never runs backwards

    std::mutex reading_;                   // long requests, one at a time: read, they are far larger
    std::mutex entering_;                  // of the next one
    std::map<std::string, int> present_;   // requests under way, by sender
    Turns turns_;                          // at all but the judges'
    std::condition_variable_any answered_; // a request
    std::condition_variable_any met_;      // players of a live battle
    Server server_;
    std::set<std::string> forgotten_; // commands that nobody records, each told once
    std::string sessionSecret_, maintenance_;
    std::int64_t lastNow_ = 0;
    bool isWaitingAllowed_ = true;
    int waiting_ = 0; // requests, for another player

    // Reported battles run again while others are served, in turns and with data of their own.
    Turns judging_; // never locked together with the other
    std::shared_ptr<const Definitions> judgesDefinitions_;

    // A lost reply is asked for again with the same body, which must not be applied twice.
    struct Kept {
        std::int64_t time;
        QuenCore::ObjectRef reply; // null: its sender has had more than all others since then
    };
    struct Replies {
        std::deque<std::pair<std::string, std::size_t>> latest; // digests and sizes
        std::size_t size = 0;
    };
    void forgetOldest(Replies& replies);
    std::map<std::string, Kept> kept_;       // by the digest of command and body
    std::map<std::string, Replies> replies_; // of those that are still there, by sender
    std::size_t keptSize_ = 0;
    std::int64_t tidied_ = 0;                    // ms
    std::map<std::string, RequestPtr> underWay_; // by digest: repeated before its answer, or after a failure
};

} // namespace localserver
