// The battle and the hunt that a player has begun. They stand with his account, so that they outlive the server.
#pragma once

#include "localserver/Commands.h"

namespace localserver {

class UnderWay {
public:
    static constexpr const char* kSection = "underWay"; // of the account; no client sees it
    enum Kind { Battle, Hunt };

    explicit UnderWay(const Call& call);

    // Whatever else of the kind was going on is over.
    void begin(Kind kind, const QuenCore::ObjectRef& what);
    // Ends it: nothing else counts as its end. An empty object when there is none.
    QuenCore::ObjectRef take(Kind kind);
    static std::int64_t beginningOf(const QuenCore::ASObject& what); // ms

    // Whether so many seconds can have been played since it began. A bad line may have held the report or the beginning
    // back; but no second counts for two battles.
    bool hasTimeFor(const QuenCore::ASObject& what, std::int64_t played);

private:
    void save() const;

    const Server& server_;
    const std::string account_;
    const QuenCore::ObjectRef record_;
};

} // namespace localserver
