// Runs the battles that clients report again, with the same simulation: a result counts only when it comes out as they
// say.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Fix64.h"
#include "core/Text.h"
#include "defs/UnitClassIdentifier.h"
#include "rules/BattleResult.h"
#include "rules/MatchInfo.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace ZOLCore {
class BattleMode;
}

namespace ZOLBattle {
class BattleMapDef;
}

namespace localserver {

class ContentStore;
struct Definitions;
struct LiveSpending;

// What the server knows of a battle without being told.
struct ExpectedBattle {
    std::string id;       // of this very battle: its verdict holds for no other
    std::string player;   // who reports it
    std::string scenario; // empty: any
    std::optional<std::int64_t> seed;
    std::optional<ZOLBattle::MatchUserInfo> opponent; // none: the computer, with what the scenario gives it
    // What the attacker has: the player himself, unless it is a live battle. None: nothing depends on the battle.
    struct Own {
        std::string mission; // of the campaign; empty: none
        std::vector<ZOLCore::UnitClassIdentifier> cards;
        std::int64_t vehicleXP = 0;
        QuenCore::Fix64 rubberBand;
        QuenCore::ArrayRef opponentLevels; // of the mission
    };
    std::optional<Own> own;
    std::optional<ZOLBattle::MatchInfo> live; // both sides and all that they did, as the server has kept it
};

// Called again and again while a battle runs: others may have their turn then.
using Pause = std::function<void()>;

// What is wrong with a battle's report ("verify" of its end); none: the battle went as it says. An error may be without
// words, so only none means that.
using Fault = std::optional<std::string>;

class Referee {
public:
    Referee(const ContentStore& content, const Definitions& definitions)
        : content_(content), definitions_(definitions) {}

    // `result`: none for a battle that isn't over. `course`: gets what makes it this very battle, whatever else a
    // report may say of it; empty where several may be played alike.
    Fault faultIn(
        const QuenCore::ASObject& report, const ExpectedBattle& expected, const ZOLBattle::BattleResult* result,
        const Pause& pause = [] {}, std::string* course = nullptr) const;

private:
    void rerun(const QuenCore::ASObject& report, const ExpectedBattle& expected, const ZOLBattle::BattleResult* result,
               const Pause& pause, std::string* course) const;
    std::string textOf(const std::string& path) const;

    const ContentStore& content_;
    const Definitions& definitions_;
};

// A player of a live battle may send nothing but his own cards on the field, and not to the other's side of the map:
// all else is an error. Gives those that he can have played: each once, and for no more energy than can have come in
// until this frame.
QuenCore::ArrayRef playedCards(const QuenCore::Value& frames, const ZOLBattle::MatchUserInfo& player,
                               const ZOLCore::BattleMode& mode, const ZOLBattle::BattleMapDef& map, std::int64_t frame,
                               LiveSpending& spent, const Definitions& definitions);

} // namespace localserver
