// Seeded battles of all modes, played on several threads and each run again: tables of how they went.
#pragma once

#include "battle/tools/PlayedBattle.h"

#include <vector>

namespace ZOLBattle {

struct ManyOptions {
    int battles = 0, threads = 4;
    bool fixedBots = false; // else the player's bots take turns
    bool rerun = true;
};

// Whether all were equal when run again. The scenarios take turns, and the seeds go up from that of the set-up.
bool playMany(const BattleGame& game, const std::vector<std::string>& scenarios, const BattleSetup& setup,
              const ManyOptions& options);

// Cards played, kills and damage of each, the strongest first, and what it does for one energy.
void printCards(const PlayedBattle::Cards& cards, double battles, ZOLCore::DataSet& data);

} // namespace ZOLBattle
