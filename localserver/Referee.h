// Runs the battles that clients report again, with the same simulation: a result counts only when it comes out as they
// say.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Fix64.h"
#include "core/Text.h"
#include "defs/UnitClassIdentifier.h"
#include "rules/BattleResult.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace localserver {

class ContentStore;
struct Definitions;

// What the server knows of a battle without being told.
struct ExpectedBattle {
    std::string player;   // who reports it
    std::string scenario; // empty: any
    std::optional<std::int64_t> seed;
    std::optional<std::vector<ZOLCore::UnitClassIdentifier>> opponentCards;
    // What the player has. None: a live battle's players come from the server.
    struct Own {
        std::vector<ZOLCore::UnitClassIdentifier> cards;
        std::int64_t vehicleXP = 0;
        QuenCore::Fix64 rubberBand;
        QuenCore::ArrayRef opponentLevels; // of the mission
    };
    std::optional<Own> own;
    QuenCore::ArrayRef actions; // of a live battle, as the server has kept them; null: the client's word counts
};

class Referee {
public:
    Referee(const ContentStore& content, const Definitions& definitions)
        : content_(content), definitions_(definitions) {}

    // What is wrong with the report ("verify" of a battle's end); empty when the battle went as it says. `result`: none
    // for a battle that isn't over.
    std::string faultIn(const QuenCore::ASObject& report, const ExpectedBattle& expected,
                        const ZOLBattle::BattleResult* result) const;

private:
    void rerun(const QuenCore::ASObject& report, const ExpectedBattle& expected,
               const ZOLBattle::BattleResult* result) const;
    std::string textOf(const std::string& path) const;

    const ContentStore& content_;
    const Definitions& definitions_;
};

} // namespace localserver
