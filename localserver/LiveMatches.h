// Battles that two players fight at the same time. The server pairs them, keeps the battle's clock and puts what both
// do into one order. No client goes beyond the frame that it has been told, so whatever comes in takes effect after
// that.
#pragma once

#include "core/ASArray.h"
#include "core/Fix64.h"
#include "rules/MatchInfo.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace ZOLCore {
class BattleScenario;
}

namespace localserver {

// What a player of a live battle has put on the field.
struct LiveSpending {
    QuenCore::Fix64 energy;
    std::set<std::int32_t> cards; // each one gets a new number when it comes into the hand again
};

class LiveMatches {
public:
    struct Match {
        bool isOf(const std::string& player) const { return info._atkID == player || info._opID == player; }
        std::size_t side(const std::string& player) const { return info._opID == player; }
        const ZOLBattle::MatchUserInfo& fighter(const std::string& player) const {
            return side(player) == 0 ? info._atkUserInfo : info._opUserInfo;
        }

        ZOLBattle::MatchInfo info;
        bool ready[2] = {false, false}; // the attacker and the other one
        bool left[2] = {false, false};  // for another match
        std::int64_t heard = 0;         // when a player has last called; ms
        LiveSpending spent[2];
    };
    using MatchPtr = std::shared_ptr<Match>;

    // Null while nobody else looks for a battle: the player waits then until he is found, or gives up.
    MatchPtr find(ZOLBattle::MatchUserInfo player, const ZOLCore::BattleScenario& scenario, std::int64_t now);
    void giveUp(const std::string& player) { waiting_.erase(player); }

    MatchPtr of(const std::string& player, const std::string& battleID) const; // null: it isn't his
    MatchPtr lastOf(const std::string& player) const;                          // null: he has had none
    void end(const MatchPtr& match) { std::erase(matches_, match); }

    // Whether the battle has begun: both are ready.
    static bool getReady(Match& match, const std::string& player, std::int64_t now);
    static std::int64_t framesAt(const Match& match, std::int64_t now); // since it began
    // Moves the clock on and adds what the player did (his action frames).
    static void update(Match& match, const std::string& player, const QuenCore::ASArray* actions, std::int64_t now);

private:
    struct Waiting {
        ZOLBattle::MatchUserInfo user;
        QuenCore::Text map, scenario;
        std::int64_t since = 0;
        bool isFound = false; // he has a match, and hasn't heard of it yet
    };
    std::map<std::string, Waiting> waiting_;
    void leave(const std::string& player); // his last one, in which the other may still fight
    std::vector<MatchPtr> matches_;        // at most one that a player hasn't left
};

} // namespace localserver
