// A mission of the shooter that has been played, or not.
#pragma once

#include "core/ASObject.h"
#include "core/Pack.h"
#include "shooter/defs/ShootReplay.h"

#include <string>
#include <vector>

// A recording as clients make it: a frame with the gear and the hits, another with the result.
struct PlayedHunt {
    std::string user, campaign;
    bool won = true;
    std::vector<std::string> weapons = {"w1"};
    std::int32_t kills = 12;
    std::vector<std::string> medals = {};

    QuenCore::Bytes record() const {
        ZOL::ShootSeq sequence;
        sequence.userID = user;
        sequence.campaignID = campaign;
        ZOL::ShootFrame first{.actions = {ZOL::ShootAction_RegisterTargetType{"roamer"},
                                          ZOL::ShootAction_CreateTarget{},
                                          ZOL::ShootAction_Init{.equippedWeapons = weapons}},
                              .states = {{3, ZOL::SFix::One}}};
        const ZOL::SFix blast(250000.0f); // takes a long number
        for (std::int32_t i = 0; i < kills; i++) first.hits.push_back({1, 3, blast, 7, true, 0});
        ZOL::ShootFrame last{.time = ZOL::SFix::One};
        for (const std::string& medal : medals) last.actions.emplace_back(ZOL::ShootAction_Medal{medal});
        last.actions.emplace_back(ZOL::ShootAction_EndResult{.didWin = won,
                                                             .stars = 7,
                                                             .statDelta = {{12, 10, kills, 1, 2, 3, 4}},
                                                             .timeTaken = 31,
                                                             .lossReason = won ? "" : "OutOfTime"});
        sequence.frames = {first, last};
        sequence.encode();
        return sequence.buffer().toArray();
    }
    // As the end of a mission sends it.
    QuenCore::ObjectRef report() const {
        const QuenCore::Bytes bytes = record();
        return QuenCore::ASObject::make({{"data", QuenCore::Util::Base64encodeToString(bytes, true, true)},
                                         {"length", std::to_string(bytes.size())}});
    }
};
